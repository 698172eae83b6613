/*
 * Runs sales of uses, minutes and packages from the cart to the finished card, through the same
 * calls that the pages make. The tests share one shop and one member, so cards pile up from test
 * to test and the order matters: the first two expect no earlier card of their unit. The last one
 * moves the clock forward and has to stay last.
 */
import { expect, test, vi } from 'vitest'
import { NEVER } from '#shared/time.ts'
import * as addCount from '#store/addCount.ts'
import * as addDuration from '#store/addDuration.ts'
import * as addGroupCount from '#store/addGroupCount.ts'
import * as addGroupDuration from '#store/addGroupDuration.ts'
import * as components from '#store/components.ts'
import * as deductCount from '#store/deductCount.ts'
import * as goodsCount from '#store/goodsCount.ts'
import type { Fields } from '#store/operation.ts'
import { paid, settle } from '../../testing.ts'
import { openTestShop, receiptOf } from '../../testShop.ts'

const { server, call } = await openTestShop()

const poor = 2
const goodsOf = async (text: string) => (await call(components.getListData, { text, page: 1, pageSize: 10 })).data.list[0]!
/**
 * The amount is what the customer believes is due, so a test can pass a wrong one. Number is there
 * because a page's total may be text.
 */
const buy = (scene: string, amount: unknown, payload: Fields) => settle(call, { scene, amount: Number(amount), member: poor, payload })
/**
 * Reads the table itself, so unlike the pages' lists it includes cards that are used up.
 */
const cardsOf = (unit: string) => server.db.sql.all`SELECT name, remaining, ends, limit_period period, limit_count times FROM cards WHERE member = ${poor} AND unit = ${unit}`

test('uses are sold at the server\'s price, on the terms of their line', async () => {
  const { id: goods_id } = await goodsOf('肩颈舒缓')
  // Claims a price of 1 for an article that costs 98; the cart has to answer with 98.
  const line = { recharge_type: 1, member_id: poor, goods_id, mrc_goodsName: '', spe_id: 0, mrc_count: 1, mrc_price: 1, mrc_totalPrice: 1, mrc_limitTime: 1, mrc_limitCount: 0, mrc_expiryTimeType: 1, mrc_timeRuleOne: '1', mrc_timeRuleTwo: '1' }
  expect((await call(addCount.addShoppingCart, { mId: poor, goodsData: [line] })).data).toBe(1)
  const lines = async () => (await call(addCount.getListData, { mId: poor })).data
  const [stored] = await lines()
  expect(stored).toMatchObject({ mrc_price: 98, mrc_totalPrice: 98 })

  // stored is read once and never refreshed, so each change is sent from a page that has fallen
  // behind.
  const change = (fields: Partial<addCount.CountLine> & { edited?: string[] }) => call(addCount.putnumber, { shoppingCartProductInfo: { ...stored!, ...fields } })
  await change({ mrc_count: 5 })
  // stored still says 1 use. Since edited names just the two limit fields, the 5 from the change
  // before must survive.
  await change({ mrc_limitTime: '4', mrc_limitCount: 2, edited: ['mrc_limitTime', 'mrc_limitCount'] })
  // Typed on another device.
  expect(await lines()).toMatchObject([{ mrc_count: 5, mrc_limitTime: '4', mrc_limitCount: 2 }])
  const sell = async (amount: number) => buy('addCount', amount, { goodsData: await lines() })
  // Kind 3 takes the last field as the end itself, here a second ago. The cart accepts it and the
  // sale refuses it. The amount is right, 3 × 98 = 294, so the date is the sole obstacle.
  await change({ mrc_count: '3', mrc_expiryTimeType: '3', mrc_timeRuleTwo: Math.floor(Date.now() / 1000) - 1 })
  expect((await sell(294)).message).toMatch(/有效期已过/)
  // The validity is back to that of stored, so what is refused now is a monthly limit without a
  // number.
  await change({ mrc_count: '3', mrc_limitTime: '4', mrc_limitCount: '0' })
  expect((await sell(294)).message).toMatch(/限制次数/)
  expect((await change({ mrc_count: '3', mrc_limitTime: '4', mrc_limitCount: '2', mrc_expiryTimeType: '2', mrc_timeRuleOne: '3', mrc_timeRuleTwo: '3' })).data).toBeTruthy()
  // 3 would be the sum at the page's price of 1; the server insists on 294.
  expect((await sell(3)).code).toBe(components.SALE_CHANGED)
  const bill = await call(addCount.addinvoice, paid((await sell(294)).data.id))
  expect(receiptOf(bill)).toEqual(expect.arrayContaining(['肩颈舒缓', '  +3次 × ¥98.00 剩余3', '应收金额 : ¥294.00']))
  const inThreeMonths = new Date()
  inThreeMonths.setMonth(inThreeMonths.getMonth() + 3)
  const [card] = cardsOf('count')
  expect(card).toMatchObject({ remaining: 3, period: 4, times: 2 })
  // The slack is for short months: setMonth rolls over, so 30 November plus three months lands in
  // early March, not at the end of February.
  expect(Math.abs(Number(card!.ends) - inThreeMonths.getTime() / 1000)).toBeLessThan(4 * 86400)
  // Paying has taken the line out of the cart.
  expect(await lines()).toEqual([])
})

test('minutes are sold by the minute', async () => {
  const { id: rtb_goods_id } = await goodsOf('小包间')
  // The price is sent as 0, yet 120 minutes come to 96, which is 0.8 a minute. The two compute
  // fields play no part in that; they are stored for the page and must come back unchanged.
  const line = { rtb_recharge_type: 1, rtb_member_id: poor, rtb_goods_id, rtb_goods_name: '', rtb_spe_id: 0, rtb_selling_price: 0, rtb_subtotal_price: 0, rtb_duration_type: '2', rtb_duration_total: 120, rtb_time_compute_model: '6', rtb_time_compute_number: '2', rtb_expiry_time_type: 1, rtb_time_rule_start: '1', rtb_time_rule_end: '1' }
  await call(addDuration.addShoppingCart, { mId: poor, goodsData: [line] })
  const { data: goodsData } = await call(addDuration.getListData, { mId: poor })
  expect(goodsData).toMatchObject([{ rtb_subtotal_price: 96, rtb_time_compute_model: '6', rtb_time_compute_number: '2' }])
  expect((await call(addDuration.addinvoice, paid((await buy('addDuration', 96, { goodsData })).data.id))).code).toBe(200)
  expect(cardsOf('minute')).toMatchObject([{ name: '小包间', remaining: 120 }])
})

test('packages are counted in sets', async () => {
  const count = (await call(addGroupCount.getAllData, {})).data.find(({ grp_name }) => grp_name === '茶艺体验课5次卡')!
  const choose = (quantity: number) => call(addGroupCount.addShoppingCart, { member_id: poor, packageId: count.id, grp_name: '', quantity })
  await choose(1)
  // The second choice replaces the first: 2 sets make 10 uses and 796, where adding up would make
  // 15 uses. The refused 0 leaves the 2 sets alone.
  await choose(2)
  expect((await choose(0)).code).toBe(400)
  const { data } = await call(addGroupCount.getListData, { mId: poor })
  expect(data).toMatchObject({ totalAmount: 796, totalCount: 10, goodsData: [{ cpb_quantity: 2, package_name: '茶艺体验课5次卡' }] })
  const rechargeBufferData = data.goodsData.map(({ id }) => id)
  // The page still shows more than the packages hold by now.
  expect((await buy('addGroupCount', 796, { rechargeBufferData, uses: 12 })).message).toBe('购物车中套餐的内容已变化，请核对后重新结账')
  await call(addGroupCount.addinvoice, paid((await buy('addGroupCount', 796, { rechargeBufferData, uses: 10 })).data.id))
  // Looks for one card among several, as the first test has left a card for uses behind.
  expect(cardsOf('count')).toContainEqual(expect.objectContaining({ name: '茶艺体验课', remaining: 10 }))

  const time = (await call(addGroupDuration.getAllData, undefined)).data[0]!
  await call(addGroupDuration.addShoppingCart, { member_id: poor, packageId: time.id, gtg_name: '', quantity: 1 })
  const cart = (await call(addGroupDuration.getListData, { mId: poor })).data
  expect(cart).toMatchObject({ totalAmount: 398, totalTimeCount: 600 })
  // Sends whole lines where the sale above sent ids, and leaves out uses, so the contents aren't
  // compared.
  await call(addGroupDuration.addinvoice, paid((await buy('addGroupDuration', 398, { rechargeBufferData: cart.goodsData })).data.id))
  expect(cardsOf('minute')).toContainEqual(expect.objectContaining({ name: '小包间', remaining: 600 }))
  expect((await call(addGroupDuration.getListData, { mId: poor })).data.goodsData).toEqual([])
})

test('uses of a package with fixed dates wait for the first of them', async () => {
  const now = Math.floor(Date.now() / 1000)
  const { id: goods_id, goo_name: grc_goodsName } = await goodsOf('肩颈舒缓')
  // Valid from tomorrow until the day after, so the package can be sold before its uses can be
  // taken.
  const offer = { grp_name: '新春卡', grp_packagePrice: 100, grp_timeType: '3', grp_startTime: now + 86400, grp_endTime: now + 2 * 86400 }
  const line = { goods_id, spe_id: 0, grc_goodsName, grc_count: 2, grc_limitTime: 1, grc_limitCount: 0, grc_originalPrice: 50, grc_totalPrice: 100 }
  await call(goodsCount.setData, { recPackageInfo: offer, specNewsData: [line] })
  const { id: packageId } = (await call(addGroupCount.getAllData, {})).data.find(({ grp_name }) => grp_name === '新春卡')!
  const purchase = async () => {
    await call(addGroupCount.addShoppingCart, { member_id: poor, packageId, grp_name: '', quantity: 1 })
    const { goodsData } = (await call(addGroupCount.getListData, { mId: poor })).data
    await call(addGroupCount.addinvoice, paid((await buy('addGroupCount', 100, { rechargeBufferData: goodsData.map(({ id }) => id) })).data.id))
  }
  // The end time is what tells this package's card from those of the earlier tests.
  const held = async () => (await call(deductCount.getListData, { mId: poor, type: 'manage' })).data.filter(({ mrc_endTime }) => mrc_endTime === offer.grp_endTime)
  // Gives the reasons for refusal; an empty list means that the use was booked.
  const use = async () => (await call(deductCount.addinvoice, { mId: poor, deductCountList: [{ ...(await held())[0]!, mrc_deductcount: 1 }] })).data.errorArray

  await purchase()
  expect((await held())[0]!.unusable).toMatch(/起可用/)
  expect(await use()).toEqual([expect.stringMatching(/起可用/)])
  // Moves to the very second of the start, which already counts as open. Just Date is faked, so
  // real timers go on running.
  vi.useFakeTimers({ now: (now + 86400) * 1000, toFake: ['Date'] })
  // The jump of a day could outlast the login, so sessions are made to last.
  server.db.sql.run`UPDATE sessions SET expires = ${NEVER}`
  expect(await use()).toEqual([])
  await purchase()
  // 2 uses, less 1 taken, plus 2 bought again make 3. They stand on a single card, so the second
  // purchase has to top up the first one's card.
  expect(await held()).toMatchObject([{ mrc_count: 3 }])
})
