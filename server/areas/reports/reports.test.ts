/*
 * Books bills on two days in a test shop, straight through the ledger, then asks the reports for
 * those days and compares them with sums worked out by hand. The bookings run once, from top to
 * bottom, before the tests, and deductions come after the cards they draw on. All tests share
 * these bookings, so another one on either day can shift the figures that several of them expect.
 */
import { expect, test } from 'vitest'
import * as charts from '#store/commonCharts.ts'
import type { Booking } from '../../ledger/booking.ts'
import { openLedger } from '../../ledger/ledger.ts'
import { openTestShop } from '../../testShop.ts'

const { server: { db }, call } = await openTestShop({ members: 0 })

const [rich, poor] = [1, 2]
// Who has no nickname is told by her real name.
db.sql.run`UPDATE members SET name = '' WHERE id = ${poor}`
const paid = (value: number, key = 'cashPay') => [{ key, value }]
const line = (goods: number, quantity: number, price: number) => ({ goods, name: `第${goods}种`, quantity, moved: 0, listPrice: price, price, total: quantity * price })
const later = Date.parse('2030-01-01') / 1000
/**
 * A card calls its goods 课901 where a line says 第901种, so a ranking shows where it took the name
 * from.
 */
const uses = (amount: number, goods = 901) => ({ unit: 'count' as const, goods, name: `课${goods}`, amount, price: 10, ends: later })
const hours = { unit: 'minute' as const, goods: 903, name: '包间', amount: 120, price: 1, ends: later, byPackage: true }

/** Everything that a report tells happens on two days on which nothing else did, by the clock of the machine. */
function book(time: string, booking: Booking & { by?: number }, { store = 1, undone = false } = {}) {
  db.transaction(() => {
    // A date with a time but no offset is read as local time, just as daysOf builds its days. In
    // UTC the bookings at midnight could land on another day.
    const ledger = openLedger(db, { store, account: { id: 1 }, now: new Date(`2020-03-${time}`).getTime() / 1000 })
    const { id } = ledger.book({ ...booking, member: booking.by ? ledger.member(booking.by) : undefined })
    if (undone) ledger.undo(id)
  })
}
/**
 * The newest card of that unit. It is looked up while the arguments for book are worked out, so
 * the card must have been bought further up.
 */
const card = (member: number, unit: string) => Number(db.sql.get`SELECT max(id) id FROM cards WHERE member = ${member} AND unit = ${unit}`!.id)

// The first second of the first day; the next booking has the last second of the second day. Both
// must count. Of the stored value 300 are bought, and only the 30 on top count as given.
book('05T00:00:00', { kind: 'rechargeMoney', by: rich, payments: [...paid(100), ...paid(200, 'wxPay')], money: [{ amount: 300, bought: true }, { amount: 30 }], points: 300 })
book('06T23:59:59', { kind: 'rechargeMoney', by: poor, payments: paid(500), money: [{ amount: 500, bought: true }, { amount: 60 }] })
// Stored value pays 20.1 and cash 9.9, so the sale counts as 30 but brings an income of 9.9.
book('05T10:00', { kind: 'consume', by: rich, payments: [...paid(20.1, 'rechargePay'), ...paid(9.9)], points: 9.9, lines: [line(901, 2, 10), line(902, 1, 10)] })
book('06T10:00', { kind: 'consume', payments: paid(24), lines: [line(902, 3, 8)] })
// Lowers income by 8, yet the goods sold on this day stay at 3 for 24.
book('06T11:00', { kind: 'returnGoods', payments: paid(-8), lines: [line(902, 1, 8)] })
book('06T12:00', { kind: 'quickConsume', by: rich, payments: [{ key: 'pointPay', value: 5, points: 50 }] })
book('05T12:00', { kind: 'addCount', by: rich, payments: paid(50), cards: [uses(5)] })
book('06T13:00', { kind: 'addGroupCount', by: poor, payments: paid(70), cards: [uses(3), uses(4, 902)] })
book('06T14:00', { kind: 'addGroupDuration', by: rich, payments: paid(120), cards: [hours] })
book('06T15:00', { kind: 'deductCount', by: rich, cards: [{ card: card(rich, 'count'), amount: -2 }] })
book('06T16:00', { kind: 'deductDuration', by: rich, cards: [{ card: card(rich, 'minute'), amount: -45 }] })
book('06T17:30', { kind: 'oilConsume', payments: paid(80) })
book('06T18:00', { kind: 'Paidreg', by: poor, payments: paid(199) })
book('05T18:30', { kind: 'consumeorder', payments: paid(45), lines: [line(901, 1, 45)] })
book('06T19:00', { kind: 'deductMoney', by: rich, payments: paid(7, 'rechargePay') })
// With a row of its own, 902 goes by this name in the rankings, not by the 课902 on its card. 901
// keeps the name stored with the card or the line.
db.sql.run`INSERT INTO goods (id, kind, name, created) VALUES (902, 1, '第902种', 0)`
const { id: supplier } = db.sql.get`SELECT id FROM records WHERE kind = 'supplier' AND store = 1`!
// 10 at 4 less a discount of 4 make purchases of 36; the 10 paid play no part.
book('05T09:00', { kind: 'erpIn', party: Number(supplier), lines: [{ ...line(902, 10, 4), moved: 10 }], ruleDiscount: 4, paid: 10 })

// None of these counts.
const all = { by: rich, payments: paid(99), money: 1, points: 1, cards: [uses(9), hours] }
/**
 * Both are booked in five ways that must leave the figures alone: undone, in store 2, unpaid, a
 * second before the first day and in the first second after the last. They come after the
 * deductions, because they give the member newer cards, which the lookup by highest id would find
 * instead.
 */
const forgotten: Parameters<typeof book>[1][] = [{ kind: 'rechargeMoney', ...all }, { kind: 'consume', ...all, lines: [line(901, 99, 1)] }]
for (const booking of forgotten) {
  book('06T17:00', booking, { undone: true })
  book('06T17:00', booking, { store: 2 })
  book('06T17:00', { ...booking, unpaid: true })
  book('04T23:59:59', booking)
  book('07T00:00:00', booking)
}

const days = { startTime: '2020-03-05', endTime: '2020-03-06' }
const page = { page: 1, pSize: 10 }

// A case has the filter to add, the figure of each day and the ranking. Uses added, for one, are 5
// on the first day and 3 + 4 on the second, single top-ups and packages together.
test.each([
  ['uses added', charts.getChartsAddCountData, {}, { addCountData: [5, 7] }, [['课901', 8], ['第902种', 4]]],
  ['uses added of one of the goods', charts.getChartsAddCountData, { goodsId: 902 }, { addCountData: [0, 4] }, [['第902种', 4]]],
  ['uses deducted', charts.getChartsDeductCountData, {}, { deductCountData: [0, 2] }, [['课901', 2]]],
  ['minutes added', charts.getChartsAddTimingData, {}, { addTimingData: [0, 120] }, [['包间', 120]]],
  ['minutes deducted', charts.getChartsDeductTimingData, {}, { deductTimingData: [0, 45] }, [['包间', 45]]],
  ['points gained', charts.getChartsAddIntegralData, {}, { addIntegralData: [309.9, 0] }, [['沈清禾', 309.9]]],
  ['points spent', charts.getChartsConsumeIntegralData, {}, { consumeIntegralData: [0, 50] }, [['沈清禾', 50]]],
  ['stored value spent', charts.getChartsConsumeBalanceData, {}, { consumeBalanceData: [20.1, 7] }, [['沈清禾', 27.1]]],
  ['stored value given', charts.getChartsGiveBalanceData, {}, { giveBalanceData: [30, 60] }, [['陆一鸣', 60], ['沈清禾', 30]]],
  ['recharges', charts.getChartsRechargeMoneyData, { payType: 'noLimit' }, { rechargeMoney: [300, 500] }, [['陆一鸣', 500], ['沈清禾', 300]]],
  ['recharges in cash', charts.getChartsRechargeMoneyData, { payType: 'cashPay' }, { rechargeMoney: [100, 500] }, [['陆一鸣', 500], ['沈清禾', 100]]],
] as const)('%s: each day, in all and by whom', async (_, operation, filter, series, ranking) => {
  // The operations differ in the rows they answer with, so the type of one stands for them all.
  const { data: { analysisData, list, page: paging } } = await call(operation as typeof charts.getChartsAddCountData, { ...days, ...page, ...filter })
  const [first, second]: readonly number[] = Object.values(series)[0]!
  // Recharges can be filtered by way to pay and put their total in payData; the other reports use
  // totalData.
  const figures = 'payType' in filter ? 'payData' : 'totalData'
  expect(analysisData).toMatchObject({ ...series, xAxisData: ['03-05', '03-06'], [figures]: [{ title: '合计', amount: first! + second! }] })
  // Field names differ from report to report, so only the values are compared: first the name,
  // then the sum.
  expect(list!.map((row) => Object.values(row))).toEqual(ranking)
  expect(paging?.totalCount).toBe(ranking.length)
})

// The income of 1389.9 leaves out the 20.1 and 7 from stored value and the 5 paid with points, and
// is lowered by the 8 given back. Returns get no entry of their own, since their sum is below 0.
test('business is told by kind, in all ways to pay or in one', async () => {
  const business = async (payType: string) => (await call(charts.getChartsServiceData, { ...days, payType })).data
  expect(await business('noLimit')).toMatchObject({
    consume: [30, 24], quickConsume: [0, 5], rechargeMoney: [300, 500], addCount: [50, 0], addGroupCount: [0, 70], addDuration: [0, 0], addGroupDuration: [0, 120],
    // Income is money alone, of all kinds, less what customers got back.
    payData: Object.entries({
      收入: 1389.9, 消费收银: 54, 快速消费: 5, 会员充值: 800, 增加计次: 50, 套餐充次: 70, 增加计时: 0, 套餐充时: 120,
      // Whatever else brought something, the largest first.
      开卡营销: 199, 油品收银: 80, 堂食点单: 45, 储值扣费: 7,
    }).map(([title, amount]) => ({ title, amount })),
  })
  // Only the cash share of a bill is left: 9.9 of the sale of 30, and 100 of the recharge of 300.
  // Income falls by the 200 of wxPay.
  expect(await business('cashPay')).toMatchObject({
    consume: [9.9, 24], quickConsume: [0, 0], rechargeMoney: [100, 500], payData: expect.arrayContaining([{ title: '收入', amount: 1189.9 }]),
  })
  // Spending stored value brings no new money, so income is 0, though the kinds still tell what
  // was paid with it.
  expect(await business('balancePay')).toMatchObject({ payData: expect.arrayContaining([{ title: '收入', amount: 0 }, { title: '消费收银', amount: 20.1 }, { title: '储值扣费', amount: 7 }]) })
  expect((await call(charts.getChartsServiceData, { ...days, payType: 'shells' })).code).toBe(400)
})

test('goods are told by amount and by quantity, each ranking on a page of its own', async () => {
  const goods = { ...days, pageQuantity: 1, pSizeQuantity: 10, pageAmount: 2, pSizeAmount: 1 }
  // Sales are 20 + 10 + 45 = 75 on the first day and 24 on the second. By amount 901 leads with 65
  // to 34, so the second page of one row holds 902; by quantity 902 leads with 4 to 3.
  expect((await call(charts.getChartsGoodsData, goods)).data).toMatchObject({
    analysisData: { goodsPriceData: [75, 24], goodsQuantityData: [4, 3], inGoodsPriceData: [36, 0], totalData: [{ amount: 99 }, { amount: 7 }, { amount: 36 }] },
    listQuantity: [{ cid_goo_name: '第902种', cid_consumeNumber: 4 }, { cid_goo_name: '第901种', cid_consumeNumber: 3 }],
    listAmount: [{ cid_goo_name: '第902种', cid_totalPrice: 34 }],
    pageQuantity: { totalCount: 2 }, pageAmount: { totalCount: 2 },
  })
})

// Each case spoils one field of a good filter.
test.each([
  ['no day', { startTime: '' }, '请选择日期'],
  ['days the wrong way round', { startTime: '2020-03-07' }, '结束日期不得早于开始日期'],
  ['more days than anybody looks at', { startTime: '0001-01-01' }, '最多统计三年'],
])('%s is refused', async (_, wrong, message) => {
  expect(await call(charts.getChartsAddCountData, { ...days, ...page, ...wrong })).toMatchObject({ code: 400, message })
})
