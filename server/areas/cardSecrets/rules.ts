/*
 * Keeps the rules for card secrets, makes and lists their codes, and lets a code be looked up and
 * redeemed. serveGiftRule serves the rules themselves with the settings given here, and its result
 * is used to find the rule when codes are made. What a code holds, and whether it can still be
 * used, is decided in secrets.ts for both looking up and redeeming.
 */
import { isDeepStrictEqual } from 'node:util'
import * as kmjh from '#store/kmjh.ts'
import { memberCard } from '../../checkout/customers.ts'
import { serve } from '../../http/serve.ts'
import { text, whole } from '../../kit/input.ts'
import { pageOfRows } from '../../kit/lists.ts'
import { findRecord } from '../../kit/records.ts'
import { refuse } from '../../kit/refuse.ts'
import { serveGiftRule } from '../cards/giftRules.ts'
import { giftRecords, type GiftIds } from '../cards/gifts.ts'
import { levelWith } from '../levels/levels.ts'
import { findMember } from '../members/members.ts'
import { makeSecrets, redeem, secretWith } from './secrets.ts'

declare module '../../kit/records.ts' {
  // Merged into the Kinds of records.ts, so that findRecord and changeRecord know the fields of
  // this kind.
  interface Kinds {
    cardSecretRule: kmjh.CardSecretPackage & GiftIds & {
      /** What the codes up to the last one of that time were made with; oldest first. */
      earlier?: { last: number; sold: GiftIds['sold'] }[]
    }
  }
}

const rules = serveGiftRule({
  kind: 'cardSecretRule',
  nameOf: ({ pkp_name }) => pkp_name, level: 'pkp_member_level',
  list: kmjh.getListData, read: kmjh.getItemData, part: 'package', save: kmjh.addData, remove: kmjh.delAll,
  filters: { packageName: ['pkp_name'], packageType: 'pkp_type', packageStatus: 'pkp_status' },
  blank: { pkp_type: 1, pkp_status: 1 },
  needs: { pkp_name: '请输入名称' },
  numbers: ['pkp_selling_price', 'pkp_give_balance', 'pkp_give_integral'],
  // Gives a message when a rule may not be saved. For a stored rule the new status is put into the
  // stored copy before comparing, so opening or closing is the one difference that passes.
  wrong(rule, { db }) {
    const stored = findRecord(db, 'cardSecretRule', rule.id)
    // What the codes that are out there hold was promised.
    if (stored) return !isDeepStrictEqual({ ...stored, pkp_status: rule.pkp_status }, rule) && '卡密规则只能新增与删除，不能编辑'
    // Rules of type 1 may do without a level; those of another type need one that exists.
    return Number(rule.pkp_type) !== 1 && !findRecord(db, 'memberLevel', rule.pkp_member_level) && '请选择会员等级'
  },
  // Unused codes hold their rule in place, because secretWith refuses a code whose rule is gone.
  kept({ id }, { db }) {
    const { count } = db.sql.get`SELECT count(*) count FROM redeemed_secrets WHERE rule = ${id} AND at IS NULL`!
    return Boolean(count) && `还有${count}个卡密未使用，不能删除`
  },
})

serve(kmjh.setCardData, ({ cardNumber, pkl_package_id }, context) => {
  const rule = rules.find(pkl_package_id, context)
  if (Number(rule.pkp_status) !== 1) refuse('规则已关闭，不能生成卡密')
  // The limit follows the type of the stored rule, not the type that the request may carry.
  const most = Number(rule.pkp_type) === 1 ? 200 : 50
  const count = whole(cardNumber)
  if (count < 1 || count > most) refuse(`请输入1~${most}的整数`)
  makeSecrets(context.db, rule.id, count)
})

serve(kmjh.getCardListsData, (query, { db, now }) => {
  const { rows, page } = pageOfRows(db, { from: 'redeemed_secrets', order: 'id DESC' }, [['rule = ?', whole(query.packageId)]], query)
  return {
    list: rows.map(({ id, code, member, at }) => {
      // For an unused code this is null, so no member is sent. A used one keeps status 2 even if
      // its member is not found.
      const holder = at && findMember(db, { id: member })
      return { id, pkl_card_secret: code, pkl_status: at ? 2 : 1, updated_at: at, ...(holder && { member: memberCard(db, holder, now) }) }
    }),
    page,
  }
})

serve(kmjh.getMemberCardData, ({ cardSecret }, context) => {
  const { db, now } = context
  // Refuses an unknown, used or ended code just as redeeming would, and gives the rule with the
  // terms this code was made with.
  const { rule } = secretWith(context, cardSecret)
  const { pkp_member_level: level, sold } = rule
  return { package: { ...rule, level: findRecord(db, 'memberLevel', level) }, ...giftRecords(db, rule), ends: levelWith(db, level, now, sold)?.ends }
})

serve(kmjh.setMemberData, ({ pkl_card_secret, mem_memberMobile, mem_memberName }, context) => {
  const phone = text(mem_memberMobile, 20)
  // Eleven digits, the first a 1 and the second from 3 to 9: 13800000001 passes, 12800000001 does
  // not.
  if (!/^1[3-9]\d{9}$/.test(phone)) refuse('请填写正确的手机号')
  // A name is required even if the phone number is known, though redeem then keeps the name she
  // has.
  return { id: redeem(pkl_card_secret, { phone, name: text(mem_memberName, 50) || refuse('请输入昵称') }, context) }
})
