/*
 * Tries the settings operations through calls to a test shop, with a look into the database where
 * needed. The shop is opened once for all tests here, so what one test saves is still there for
 * the next.
 */
import { expect, test } from 'vitest'
import * as commonSettings from '#store/commonSettings.ts'
import * as invoice from '#store/invoice.ts'
import * as jwt from '#store/jwt.ts'
import { homeDepot } from '../../ledger/stock.ts'
import { openTestShop } from '../../testShop.ts'

const { server: { db }, call } = await openTestShop()

const { addSet, addErpSet } = commonSettings
const { addPrefix } = invoice
const consume = async () => (await call(commonSettings.getConsumeSet, { name: 'consume' })).data
const base = async () => (await call(commonSettings.getConsumeSet, { name: 'base' })).data

// Each row holds an operation, what is sent and the expected message; `%#` puts the row's index
// into the title. `erp_erp_depotStatus` does exist, but `addSet` takes no names of that group. In
// the last row the first prefix is fine and the second too long, so it also shows that nothing is
// saved in part.
test.each([
  [addSet, { consume_consume_pointRatio: '-1' }, '请输入 1 到 1000000 之间的数，最多两位小数'],
  [addSet, { consume_consume_moneyCashRatio: '100.01' }, '请输入 1 到 100 之间的数，最多两位小数'],
  [addSet, { consume_consume_moneyCashSwitch: 'yes' }, '请选择开启或关闭'],
  [addSet, { member_level_growRate: '-5' }, '请输入 0 到 1000000 之间的数，最多两位小数'],
  [addSet, { consume_base_moneySymbol: '￥'.repeat(200) }, '货币单位符号最多5个字'],
  [addSet, { consume_anything_new: '1' }, '没有这项设置'],
  [addSet, { constructor: '1' }, '没有这项设置'],
  [addSet, { erp_erp_depotStatus: '1' }, '没有这项设置'],
  [addSet, {}, '没有这项设置'],
  [addErpSet, { erp_erp_defaultDepot: homeDepot(db, 2) }, '仓库不存在或已被删除'],
  [addPrefix, { prefix_invoice_consume: 'A', prefix_invoice_erpIn: 'A'.repeat(11) }, '采购入库单据前缀最多10个字'],
])('refuses what is no such setting or can\'t be its value: %#', async (operation, settings, message) => {
  // The whole table is compared before and after, which would reveal a stray row as well as a
  // changed value.
  const stored = db.sql.all`SELECT * FROM settings`
  expect(await call(operation, settings as any)).toMatchObject({ code: 400, message })
  expect(db.sql.all`SELECT * FROM settings`).toEqual(stored)
})

test('an emptied setting is again what it was at first; what can\'t be a value counts as not chosen', async () => {
  await call(addSet, { consume_base_moneyUnit: '圆' })
  expect(await base()).toMatchObject({ consume_base_moneyUnit: '圆' })
  await call(addSet, { consume_base_moneyUnit: '' })
  expect(await base()).toMatchObject({ consume_base_moneyUnit: '元' })
  // Written straight into the table, because `addSet` refuses -1, as the first row above shows.
  // Reading then gives an empty text for it.
  db.sql.run`UPDATE settings SET value = '-1' WHERE name = 'consume_consume_pointRatio'`
  expect(await consume()).toMatchObject({ consume_consume_pointSwitch: '1', consume_consume_pointRatio: '' })
})

test('the app learns the units and switches with its cached records, and no password', async () => {
  await call(addSet, { consume_base_integralUnit: '茶豆' })
  await call(addErpSet, { erp_erp_depotStatus: '0', erp_erp_defaultDepot: '' })
  const { data } = await call(jwt.getAppLocal, { user_id: 1 })
  expect(data.store_local).toMatchObject({ storeBaseConfig: { consume_base_integralUnit: '茶豆' }, storeErpConfig: { erp_depotStatus: '0' } })
  // The text looked for is the default member card password declared in the settings. No test here
  // changes it, so it is the value that would turn up.
  expect(JSON.stringify(data)).not.toContain('305172')
})

test('keeps what a store says of itself, and nothing else that comes along', async () => {
  const { data: store } = await call(commonSettings.getData, undefined)
  // Sends the whole store as first read, with the changes laid over it, so unchanged fields travel
  // along too.
  const save = (changes: object) => call(commonSettings.setData, { ...store!, ...changes })
  expect(await save({ name: ' ' })).toMatchObject({ message: '商家名称是必填项' })
  expect(await save({ loop_image: [9999] })).toMatchObject({ message: '图片不存在，请重新上传' })
  expect(await save({ id: 2 })).toMatchObject({ message: '只能修改当前门店的信息' })
  expect(await save({ contact_people: '周店长', logo: '', loop_image: [], role: 'owner' })).toMatchObject({ code: 200 })
  const { data: saved } = await call(commonSettings.getData, undefined)
  expect(saved).toMatchObject({ name: store!.name, contact_people: '周店长', logo: '', loop_image: [], loopImage: [], address: store!.address })
  expect(saved).not.toHaveProperty('role')
})
