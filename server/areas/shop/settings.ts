import * as commonSettings from '#store/commonSettings.ts'
import * as integralSet from '#store/integralSet.ts'
import * as invoice from '#store/invoice.ts'
import { kinds, nameKinds } from '../../ledger/kinds.ts'
import { text } from '../../kit/input.ts'
import { picture } from '../../kit/pictures.ts'
import { refuse } from '../../kit/refuse.ts'
import { serve } from '../../http/serve.ts'
import { declareSettings, saveSettings, settingsOf } from '../../kit/settings.ts'
import { readStore, storedStore } from '../../kit/stores.ts'
import { configuredScenes, paymentSettings } from '../../checkout/scenes.ts'

nameKinds({
  consumeorder: { name: '堂食点单', prefix: 'TD' },
  fastfood: { name: '快餐点单', prefix: 'KCD' },
})

declareSettings({
  ...paymentSettings('collectQrcode'),
  consume_consume_priceSwitch: '0',
  consume_base_integralPayVerify: '0',
  consume_base_balancePayVerify: '0',
  consume_base_integralConvert: '1',
  consume_base_balanceNoSecret: '0',
  consume_base_integralUnit: '积分',
  consume_base_balanceUnit: '储值',
  consume_base_moneyUnit: '元',
  consume_base_moneySymbol: '¥',
  consume_base_countUnit: '次',
  consume_base_memberCardPassword: '305172',
  member_level_upgradeStatus: '0',
  member_level_growRate: '1',
  member_level_defaultPassword: '305172',
  member_level_defaultMobile: '0',
  member_level_cardNumberLength: '11',
  member_level_cardNumberPrefix: '',
  member_level_cardNumberSuffix: '',
  erp_erp_depotStatus: '0',
  erp_erp_defaultDepot: '',
})

const group = (name: unknown, first: string) => /^\w+$/.test(text(name, 50)) ? `${first}_${name}` : refuse('缺少设置名称')

serve(commonSettings.getConsumeSet, ({ name }, { db, store }) => settingsOf(db, store, group(name, 'consume')))
serve(commonSettings.getParams, ({ name, group: first }, { db, store }) => settingsOf(db, store, group(name, text(first, 20) || 'member')))
serve(commonSettings.getErpSet, ({ name }, { db, store }) => settingsOf(db, store, group(name, 'erp')))

for (const [operation, pattern] of [
  [commonSettings.addSet, /^(consume|member)_[a-z]+_\w+$/i],
  [commonSettings.addErpSet, /^erp_erp_\w+$/],
  [invoice.addPrefix, /^prefix_invoice_\w+$/],
] as const) {
  serve(operation, (settings, { db, store }) => {
    const values = Object.entries(settings ?? {}).map(([name, value]) => [name, text(value, 200)] as const)
    if (!values.length || values.some(([name]) => !pattern.test(name))) refuse('没有这项设置')
    saveSettings(db, store, Object.fromEntries(values))
  })
}

serve(integralSet.getScene, () => configuredScenes().map(({ value, name }) => ({ value, lable: name })))

serve(invoice.getPrefixData, (_, { db, store }) => ({
  ...Object.fromEntries(Object.entries(kinds).map(([kind, { prefix }]) => [`prefix_invoice_${kind}`, prefix])),
  ...settingsOf(db, store, 'prefix_invoice'),
}))

serve(commonSettings.getData, (_, { db, store }) => readStore(db, store))

serve(commonSettings.setData, ({ id, logoData: _logo, loopImage: _loop, ...changes }, { db, store }) => {
  if (text(id) !== String(store)) refuse('只能修改当前门店的信息')
  if ('name' in changes && !text(changes.name, 255)) refuse('商家名称是必填项')
  if (changes.logo && !picture(db, changes.logo)) refuse('图片不存在，请重新上传')
  db.sql.run`UPDATE stores SET data = ${JSON.stringify({ ...storedStore(db, store), ...changes })} WHERE id = ${store}`
})
