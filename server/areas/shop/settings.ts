/*
 * Declares the general settings with their defaults, and serves reading and saving them by group,
 * along with the store's own data. Settings are named by group, as in `consume_base_moneyUnit`:
 * reading asks for one such prefix, saving tests each name against the prefixes its operation
 * allows. The store's data is kept apart from them, as JSON in its row.
 */
import * as commonSettings from '#store/commonSettings.ts'
import * as integralSet from '#store/integralSet.ts'
import * as invoice from '#store/invoice.ts'
import { declarePaymentSettings, discountedScenes } from '../../checkout/scenes.ts'
import { serve } from '../../http/serve.ts'
import { list, text, whole } from '../../kit/input.ts'
import { picture } from '../../kit/pictures.ts'
import { refuse } from '../../kit/refuse.ts'
import { declareSettings, figure, onOff, saveSettings, settingsOf, words } from '../../kit/settings.ts'
import { readStore, storedStore } from '../../kit/stores.ts'

// What belongs to no other subject.
declarePaymentSettings('collectQrcode')
// `words` takes the default, the greatest length and the name used in messages.
declareSettings({
  consume_base_integralPayVerify: onOff(),
  consume_base_balancePayVerify: onOff(),
  consume_base_integralConvert: figure('1'),
  consume_base_balanceNoSecret: figure('0'),
  consume_base_integralUnit: words('积分', 10, '积分单位'),
  consume_base_balanceUnit: words('储值', 10, '储值单位'),
  consume_base_moneyUnit: words('元', 10, '货币单位'),
  consume_base_moneySymbol: words('¥', 5, '货币单位符号'),
  consume_base_countUnit: words('次', 10, '计次单位'),
  consume_base_memberCardPassword: words('305172', 20, '默认初始密码'),
})

/**
 * Joins the parts of a prefix: `base` with `consume` gives `consume_base`. An empty name fails the
 * pattern and is refused.
 */
const group = (name: unknown, first: string) => /^\w+$/.test(text(name, 50)) ? `${first}_${name}` : refuse('缺少设置名称')

serve(commonSettings.getConsumeSet, ({ name }, { db, store }) => settingsOf(db, store, group(name, 'consume')))
serve(commonSettings.getParams, ({ name, group: first }, { db, store }) => settingsOf(db, store, group(name, text(first, 20) || 'member')))
serve(commonSettings.getErpSet, ({ name }, { db, store }) => settingsOf(db, store, group(name, 'erp')))
serve(invoice.getPrefixData, (_, { db, store }) => settingsOf(db, store, 'prefix'))

for (const [operation, groups] of [
  [commonSettings.addSet, /^(consume|member)_/],
  [commonSettings.addErpSet, /^erp_/],
  [invoice.addPrefix, /^prefix_/],
] as const) {
  serve(operation, (settings, { db, store }) => {
    const names = Object.keys(settings ?? {})
    // `every` is true for an empty list, hence the separate test for no names. One foreign name
    // refuses the whole lot before anything is saved.
    if (!names.length || !names.every((name) => groups.test(name))) refuse('没有这项设置')
    saveSettings(db, store, settings)
  })
}

serve(integralSet.getScene, () => discountedScenes().map(({ value, name }) => ({ value, lable: name })))

serve(commonSettings.getData, (_, { db, store }) => readStore(db, store))

/** The texts of a store, with what messages call them and how long they may be. */
const texts: Partial<Record<keyof commonSettings.Store, [name: string, longest: number]>> = {
  name: ['商家名称', 255],
  contact_people: ['联系人', 50],
  contact_tel: ['联系电话', 20],
  contact_moblie: ['手机号', 20],
  lng: ['经度', 20],
  lat: ['纬度', 20],
  province: ['省', 50],
  province_code: ['省', 6],
  city: ['市', 50],
  city_code: ['市', 6],
  district: ['区', 50],
  district_code: ['区', 6],
  adcode: ['区', 6],
  address: ['详细地址', 255],
  description: ['商家简介', 500_000],
  urlsrc: ['链接', 255],
  trade_id: ['行业', 20],
}

serve(commonSettings.setData, (sent, { db, store }) => {
  if (text(sent.id) !== String(store)) refuse('只能修改当前门店的信息')
  const changes: Partial<commonSettings.Store> = {}
  for (const [field, [name, longest]] of Object.entries(texts) as [keyof typeof texts, [string, number]][]) {
    // Fields outside `texts` are passed over. `in` tells a field that was left out, which keeps
    // its value, from one that was emptied.
    if (field in sent) Object.assign(changes, { [field]: text(sent[field], longest, name) })
  }
  // A name that wasn't sent is undefined and passes.
  if (changes.name === '') refuse('商家名称是必填项')
  if ('logo' in sent) changes.logo = text(sent.logo)
  if ('loop_image' in sent) changes.loop_image = list(sent.loop_image).map(whole)
  // An empty logo becomes an empty array, which `flat` removes, so there is nothing to look up.
  // With logo `''` and images 3 and 4, just 3 and 4 are checked.
  if ([changes.logo || [], changes.loop_image ?? []].flat().some((id) => !picture(db, id))) refuse('图片不存在，请重新上传')
  db.sql.run`UPDATE stores SET data = ${JSON.stringify({ ...storedStore(db, store), ...changes })} WHERE id = ${store}`
})
