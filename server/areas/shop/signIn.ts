import * as commonHome from '#store/commonHome.ts'
import type { Settings } from '#store/commonSettings.ts'
import * as jwt from '#store/jwt.ts'
import { openPayment } from '../../checkout/paymentMethods.ts'
import { accountByPassword, changePassword, closeSession, openSession, rightSignature, type Account } from '../../http/accounts.ts'
import { reply, serve, serveOpen, type PublicContext } from '../../http/serve.ts'
import type { Database } from '../../kit/database.ts'
import { text } from '../../kit/input.ts'
import { appId, merchant, mobileSite } from '../../kit/merchant.ts'
import { picture, pictureFolder } from '../../kit/pictures.ts'
import { refuse } from '../../kit/refuse.ts'
import { settingsOf } from '../../kit/settings.ts'
import { readStore } from '../../kit/stores.ts'
import { agreements } from './agreements.ts'
import { firstQuickMenu, rights, roleMenu } from './menu.ts'

const freeTries = 5
const longestWait = 60

/** Wrong passwords in a row, by account and by where they come from, so that nobody can lock the others out. */
const tries = new Map<string, { wrong: number; next: number }>()

/** Each wrong password, whatever the account, uses up seconds of its address; it may be this many ahead. */
const ahead = 60
const secondsOfTry = 3
const usedUp = new Map<string, number>()

/** The last sign-in under way from each address. */
const last = new Map<string, Promise<unknown>>()

// One after the other: whoever tries many passwords at once keeps only herself waiting, and none is tried uncounted.
serveOpen(jwt.login, (form, context) => {
  const { address } = context
  const session = Promise.resolve(last.get(address)).then(() => signIn(form, context))
  const ended = session.catch(() => {}).finally(() => last.get(address) === ended && last.delete(address))
  last.set(address, ended)
  return session
})

async function signIn(form: Parameters<typeof jwt.login>[0], { db, now, address }: PublicContext) {
  const username = text(form.username, 50)
  const password = text(form.password, 200)
  const who = `${address} ${username}`
  const { wrong, next } = tries.get(who) ?? { wrong: 0, next: 0 }
  const used = Math.max(usedUp.get(address) ?? 0, now)
  const wait = Math.max(next, used - ahead) - now
  if (wait > 0) refuse(`密码错误次数过多，请${wait}秒后再试`)
  if (!rightSignature(text(form.sign, 50), username, password, appId)) refuse('登录信息校验失败，请更新应用后重试')

  const account = await accountByPassword(db, username, password)
  if (!account) {
    for (const counted of [tries, usedUp]) if (counted.size > 10_000) counted.clear()
    const pause = wrong < freeTries - 1 ? 0 : Math.min(2 ** (wrong - freeTries + 2), longestWait)
    tries.set(who, { wrong: wrong + 1, next: now + pause })
    usedUp.set(address, used + secondsOfTry)
    refuse('账号或密码错误')
  }
  tries.delete(who)
  return { ...openSession(db, account.id, now), user_id: account.id, id: account.id, username, name: account.name, keeps_numbers: true }
}

serve(jwt.logout, (_, { db, session }) => closeSession(db, session))

serve(commonHome.setUserInfo, ({ id, password, confirmPassword }, { db, account, session }) => {
  if (text(id) !== String(account.id)) refuse('您无权修改该账号', 403)
  const chosen = text(password, 200, '密码') || refuse('请输入新密码')
  if (chosen !== text(confirmPassword, 200, '密码')) refuse('两次输入密码不一致')
  changePassword(db, { account: account.id, session, password: chosen })
})

serve(jwt.getAppLocal, ({ user_id }, { db, account, store }) => {
  if (text(user_id) !== String(account.id)) refuse('您无权查看该账号', 403)
  return {
    store_local: {
      storeInfo: readStore(db, store),
      storeBaseConfig: withoutPasswords(settingsOf(db, store, 'consume_base')),
      storeMemberConfig: withoutPasswords(settingsOf(db, store, 'member_level')),
      storeErpConfig: { erp_depotStatus: settingsOf(db, store, 'erp_erp').erp_erp_depotStatus },
      openPayment,
    },
    // Pictures lie under the address by which the app itself was reached.
    system_local: { attach_url: pictureFolder, systemInfo: { site_url: mobileSite, lbs_qq_key: '' } },
    header_local: { store_id: store, ...merchant },
    apply_local: { copyright: { sy_code: '1' }, env: { frontend: {}, frontendLog: 0 } },
    plugins_local: { openPlugins: ['hyryx', 'qvcoupon', 'paidreg', 'Direr'] },
    account_content: quickMenuOf(account),
    role_info: roleMenu(),
    account_info: accountInfo(db, account),
    auth_data: rights(),
    manageStoreCount: account.stores.length,
  }
})

/** The initial password of member cards is for the settings page alone. */
const withoutPasswords = (settings: Settings) => Object.fromEntries(Object.entries(settings).filter(([name]) => !/password/i.test(name)))

function accountInfo(db: Database, { name, username, picture: id }: Account) {
  return { name, username, avatarImage: picture(db, id) }
}

export const quickMenuOf = ({ id, extend }: Account) => ({ wechat_fast_menu: JSON.stringify(firstQuickMenu()), ...extend, relation_user_id: id })

serveOpen(jwt.getAppOrElectronOem, () => ({
  site_code: 's',
  copyright: {
    title: '门店收银',
    loginBgData: { base_url: process.env.VITE_LOGIN_BACKGROUND ?? '' },
    loginLogoData: { base_url: process.env.VITE_LOGIN_LOGO ?? '' },
    ...agreements,
  },
}))

// This server always serves the build that belongs to it.
serveOpen(jwt.getCloudUrl, () => reply(200, '已是最新版本'))
