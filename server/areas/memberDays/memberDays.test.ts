/*
 * Takes member day rules through a test shop: what a rule needs to be saved, when the checkout
 * offers it, and what bills, records and the report keep of it. Paying takes two steps, settle and
 * then quickSetData, which lets a test change the day or the balance in between. The tests share
 * one database, so rules saved by one are still there for the next.
 */
import { expect, test, vi } from 'vitest'
import type { Checkout } from '#shared/checkout.ts'
import { addCash, addPayment, chooseMemberDay, stillDue } from '#shared/settlement.ts'
import * as components from '#store/components.ts'
import * as deductMoney from '#store/deductMoney.ts'
import * as hyryx from '#store/hyryx.ts'
import * as invoice from '#store/invoice.ts'
import * as memberLevel from '#store/memberLevel.ts'
import * as quickConsume from '#store/quickConsume.ts'
import { paid, settle, signIn, tillLedger } from '../../testing.ts'
import { openTestShop } from '../../testShop.ts'

const { server, call } = await openTestShop()
const { db } = server

const member = 1
const level = Number(db.sql.get`SELECT level FROM members WHERE id = ${member}`!.level)
/**
 * Day 7 of a week is Sunday. At 80 percent a bill of 100 comes to 80, and double points on those
 * 80 make 160.
 */
const rule = { phr_name: '会员日', phr_type: 1, phr_day: 7, phr_level_id: level, phr_discount_proportion: 80, phr_integral_multiple: 2 }

/**
 * Date alone is faked, so real timers keep running. The faked clock stands still until it is set
 * again, so what is booked after this carries exactly the given time.
 */
function goTo(time: string) {
  vi.useFakeTimers({ now: new Date(time), toFake: ['Date'] })
  return signIn(server)
}

test.each([
  ['a day that no week has', { phr_day: 8 }, '请输入正确的日期'],
  ['a day that no month has', { phr_type: 2, phr_day: 32 }, '请输入正确的日期'],
  ['a day that is none', { phr_day: '1.5' }, '请输入正确的日期'],
  ['nothing to pay', { phr_discount_proportion: 0 }, '请输入正确的折扣百分比格式'],
  ['more to pay', { phr_discount_proportion: 100.5 }, '请输入正确的折扣百分比格式'],
  ['no level', { phr_level_id: '' }, '会员级别不能为空'],
])('a rule with %s is refused', async (_, wrong, message) => {
  expect(await call(hyryx.setRuleData, { ...rule, ...wrong })).toMatchObject({ code: 400, message })
})

test('the checkout offers the rules of the day to members of their level, but not for a recharge', async () => {
  const others = (await call(memberLevel.getAllData, undefined)).data.find(({ id }) => id !== level)!
  // The last two are Sunday rules as well, so they would turn up on 5 January if the status or the
  // level were ignored.
  const rules = { 周日: {}, 周一: { phr_day: 1 }, 五号: { phr_type: 2, phr_day: 5 }, 月末: { phr_type: 2, phr_day: 31 }, 关闭: { phr_status: -1 }, 别人: { phr_level_id: others.id } }
  for (const [phr_name, change] of Object.entries(rules)) expect((await call(hyryx.setRuleData, { ...rule, ...change, phr_name })).code).toBe(200)
  // 5 January 2031 is both a Sunday and a fifth, so two rules meet. A rule for the 31st doesn't
  // move to 28 February, though that month ends there.
  for (const [time, consumeType, names] of [
    ['2031-01-05T00:00', 'quickConsume', ['周日', '五号']],
    ['2031-01-05T23:59', 'rechargeMoney', []],
    ['2031-01-06T12:00', 'consume', ['周一']],
    ['2031-01-31T12:00', 'consume', ['月末']],
    ['2031-02-28T12:00', 'consume', []],
  ] as const) {
    const { data } = await (await goTo(time))(components.checkout, { member_id: member, consumeType, return_param: {} })
    expect(data.other_settle_config!.hyryxRuleData!.map(({ phr_name }) => phr_name)).toEqual(names)
  }
})

test('bills keep what a member day gave, and records and report tell of those that stand', async () => {
  const till = await goTo('2031-03-02T12:00')
  const { id } = (await till(hyryx.setRuleData, rule)).data as { id: number }
  // The Sunday rule of the test before fits this day too, so the rule is picked by its id.
  const choose = (checkout: Checkout) => chooseMemberDay(checkout, checkout.hyryxRuleData.find((each) => each.id === id)!)
  const prepare = (amount: number, pay: (checkout: Checkout) => Checkout) =>
    settle(till, { scene: 'quickConsume', amount, member, payload: { consumeAmount: amount } }, (checkout) => pay(choose(checkout)))
  const inCash = (checkout: Checkout) => addCash(checkout, stillDue(checkout))
  const book = async ({ data }: { data: { id: unknown } }) => {
    expect((await till(quickConsume.quickSetData, paid(data.id))).code).toBe(200)
    return Number(db.sql.get`SELECT max(id) id FROM bills`!.id)
  }

  await book(await prepare(100, inCash))
  // Had it counted, this bill would add 8 to what was paid and 2 to the discounts below.
  const undone = await book(await prepare(10, inCash))
  db.transaction(() => tillLedger(db).undo(undone))
  // Of 600 yuan she wants to pay 500 from her stored value, which is spent before the bill is made.
  const late = await prepare(750, (checkout) => inCash(addPayment(checkout, checkout.paymentMethodData.find(({ key }) => key === 'rechargePay')!)))
  // Sunday is over now, but the late payment was settled with Sunday's rule, and its booking must
  // still carry it.
  vi.setSystemTime(new Date('2031-03-03T00:00'))
  await till(deductMoney.setData, { member_id: member, sc_rechargePaymentCount: '500' })
  const last = await book(late)
  // Both bills are booked by now; if records read the present rule, they would show the new name
  // and 50 percent.
  expect((await till(hyryx.setRuleData, { id, phr_name: '新名字', phr_discount_proportion: 50 })).code).toBe(200)

  const kept = { hr_rule_name: '会员日', hr_member_level_name: '金卡会员', hr_discount_proportion: 80, hr_integral_multiple: 2, mem_memberCardNum: '10001' }
  const records = async (query: Parameters<typeof hyryx.getRecordListData>[0]) => (await till(hyryx.getRecordListData, query)).data.list
  const monday = new Date('2031-03-03T00:00').getTime() / 1000
  // 43,200 seconds before Monday is Sunday noon, the very time of the first bill, so the start is
  // inclusive. Of 750, 80 percent leaves 600: 150 are discount, 500 come from stored value, and
  // the 100 in cash are what counts as real and earns 200 points.
  expect(await records({ startTime: monday - 43_200 })).toMatchObject([
    { ...kept, hr_handle_amount: 750, hr_real_amount: 100, hr_discount_amount: 150, hr_give_integral: 200 },
    { ...kept, hr_handle_amount: 100, hr_real_amount: 80, hr_discount_amount: 20, hr_give_integral: 160 },
  ])
  expect(await records({ startTime: monday, memberInfo: '10002' })).toEqual([])
  expect((await till(invoice.getInvoiceView, { id: last })).data).toMatchObject({ hyryx: { hr_discount_amount: 150 } })

  const report = async (filter: object) => (await till(hyryx.getHyryxChartsData, { startTime: '2031-03-01', endTime: '2031-03-03', page: 1, pSize: 10, ...filter })).data
  // One member came on two days: she counts once in the total but on both days of the series, and
  // id holds her number of bills. 1 March has no bills and still gets its zeros.
  expect(await report({ ruleId: id, memberLevelId: level })).toEqual({
    analysisData: {
      totalData: [{ title: '参与会员人数', amount: 1 }, { title: '实收交易总额', amount: '¥180' }, { title: '折扣总额', amount: '¥170' }, { title: '赠送积分总额', amount: 360 }],
      xAxisData: ['03-01', '03-02', '03-03'],
      memberQuantityData: [0, 1, 1], realAmountData: [0, 80, 100], discountAmountData: [0, 20, 150], giveIntegralData: [0, 160, 200],
    },
    listMemberJoin: [{ hr_member_name: '沈清禾', id: 2, hr_discount_amount: 170, hr_give_integral: 360 }],
    pageMemberJoin: { totalCount: 1 },
    listLevel: [{ memberLevelName: '金卡会员', memberLevelQuantity: 1 }],
    listDiscount: [expect.objectContaining({ hr_member_name: '沈清禾', hr_discount_amount: 170 })],
    listIntegral: [expect.objectContaining({ hr_member_name: '沈清禾', hr_give_integral: 360 })],
  })
  expect((await report({ ruleId: id + 1 })).pageMemberJoin).toEqual({ totalCount: 0 })
})
