/*
 * Follows recharge packages from saving to the last instalment. The first tests cover which
 * packages can be saved, offered and sold, and that a sale fails if the page shows an outdated
 * gift. The others move the clock to see instalments arrive, or stop once the recharge or the
 * member is gone.
 */
import { expect, test, vi } from 'vitest'
import { NEVER } from '#shared/time.ts'
import * as components from '#store/components.ts'
import * as memberList from '#store/memberList.ts'
import * as rechargeMoney from '#store/rechargeMoney.ts'
import * as rechargePackages from '#store/rechargePackages.ts'
import { paid, settle, signIn, tillLedger } from '../../testing.ts'
import { openTestShop } from '../../testShop.ts'

const { server, call } = await openTestShop()

/**
 * Gives 20 in money over three instalments a month apart, and 5 points without instalments, so
 * these come at once.
 */
const offer = {
  rp_name: '分三月赠送', rp_money: 100, rp_give_money: 20, rp_return_give_money_phase: 3, rp_give_money_rule_number: '1', rp_give_money_rule_cycle: 'moth',
  rp_give_points: 5, rp_start_time: 1, rp_end_time: NEVER,
} as const

// An end equal to the start is refused too, and 1001 is the first count above the limit.
test.each([
  ['that ends before it begins', { rp_start_time: 2000, rp_end_time: 2000 }, '结束时间必须晚于开始时间'],
  ['that never had an end', { rp_end_time: 0 }, '结束时间必须晚于开始时间'],
  ['with more instalments than are credited', { rp_return_give_points_phase: 1001 }, '分期上账最多1000期'],
])('a package %s is refused', async (_, wrong, message) => {
  expect(await call(rechargePackages.setData, { ...offer, ...wrong })).toMatchObject({ code: 400, message })
})

// Start and end are hours from now; undefined stands for a package without an end.
test.each([
  ['before its time', 1, 2, false],
  ['in its time', -1, 1, true],
  ['after its time', -2, -1, false],
  ['that has no end', -1, undefined, true],
])('a package %s is offered and sold only as it should be', async (_, start, end, isSold) => {
  const at = (hours: number) => Math.floor(Date.now() / 1000) + hours * 3600
  const { data: { id } } = await call(rechargePackages.setData, { ...offer, rp_start_time: at(start), rp_end_time: end === undefined ? NEVER : at(end) })
  expect((await call(rechargePackages.getAllData, undefined)).data.some((each) => each.id === id)).toBe(isSold)
  // A package outside its time is refused at settling already, before anything is paid.
  expect((await settle(call, { scene: 'rechargeMoney', amount: 100, member: 2, payload: { packageData_id: id } })).code).toBe(isSold ? 200 : components.SALE_CHANGED)
})

test('a package that gives something else by now is not sold as the page still shows it', async () => {
  const { data: { id } } = await call(rechargePackages.setData, offer)
  // Sends the gift as the page shows it: money, points, and the number of instalments for each.
  const sell = (rechargeGiveMoney: string, moneyParts: unknown = offer.rp_return_give_money_phase) =>
    settle(call, { scene: 'rechargeMoney', amount: 100, member: 2, payload: { packageData_id: id, rechargeGiveMoney, rechargeGivePoint: '5', parts: [moneyParts, undefined] } })
  expect((await sell('20')).code).toBe(200)
  // Sends only the id and one figure; the points and instalments stay, as the last sale below
  // shows.
  await call(rechargePackages.setData, { id, rp_give_money: 2 })
  expect(await sell('20')).toMatchObject({ code: components.SALE_CHANGED, message: expect.stringContaining('赠送已变化') })
  // The amount is right here, but the page shows no instalments where the package has three.
  expect((await sell('2', 0)).code).toBe(components.SALE_CHANGED)
  expect((await sell('2')).code).toBe(200)
})

test('a gift in three instalments is credited with the recharge and in the months after it', async () => {
  // The 31st is chosen because February 2031 has no such day: the second instalment must come on
  // the 28th.
  vi.useFakeTimers({ now: new Date(2031, 0, 31, 12), toFake: ['Date'] })
  const till = await signIn(server)
  const { data: { id: packageData_id } } = await till(rechargePackages.setData, offer)
  const { data } = await settle(till, { scene: 'rechargeMoney', amount: 100, member: 2, payload: { packageData_id } })
  await till(rechargeMoney.setData, paid(data.id))

  // Months count from 0, so 1 is February and 6 is July.
  const seen = async (month: number, day: number) => {
    vi.setSystemTime(new Date(2031, month, day, 12))
    const later = await signIn(server)
    const { data: { mem_memberMoneyCount: money, mem_memberPointsCount: points } } = await later(memberList.getItemData, 2)
    const { data: { list } } = await later(rechargePackages.getList, { receiptNum: '', cardNum: '', page: 1, pSize: 10 })
    return { money, points, postings: list.map((posting) => `${posting.rpr_give_money} ${posting.rpr_give_money_period}/${posting.rpd_give_money_period}`) }
  }
  // A third of 20 is 6.67 after rounding, credited with the recharge itself. The day before the
  // month is over nothing more has come.
  expect(await seen(1, 27)).toEqual({ money: 106.67, points: 5, postings: ['6.67 1/3'] })
  expect(await seen(1, 28)).toEqual({ money: 113.34, points: 5, postings: ['6.67 2/3', '6.67 1/3'] })
  // The last instalment takes what rounding left, 20 - 2 * 6.67 = 6.66, so the member ends with
  // exactly 120.
  expect(await seen(6, 1)).toEqual({ money: 120, points: 5, postings: ['6.66 3/3', '6.67 2/3', '6.67 1/3'] })

  // The newest posting comes first, so the third in the list is the one made with the recharge.
  const { data: { list: [last, , first] } } = await (await signIn(server))(rechargePackages.getList, { page: 1, pSize: 10 })
  // The first posting is the recharge bill itself, so both codes are the same.
  expect(first).toMatchObject({ rpr_invoice_code: first!.invoice_code, rpd_give_money: 20, rpr_give_points: 5, rpd_give_points: 5, member: { id: 2 } })
  // Later postings still name the recharge and its whole gift, but credit no points of their own.
  expect(last).toMatchObject({ invoice_code: first!.invoice_code, rpr_give_points: 0, rpd_give_points: 5 })
})

// Each case gets the recharge's bill and a signed-in till, and ends the gift in its own way.
test.each<[string, (bill: number, till: Awaited<ReturnType<typeof signIn>>) => unknown]>([
  ['its recharge is undone', (bill) => server.db.transaction(() => tillLedger(server.db).undo(bill))],
  ['its member is deleted for good', async (_, till) => {
    await till(memberList.setData, { id: 1, mem_memberStatus: 2 })
    expect((await till(memberList.delData, [1])).code).toBe(200)
  }],
])('no more of a gift is credited once %s', async (_, end) => {
  const till = await signIn(server)
  const { data: { id: packageData_id } } = await till(rechargePackages.setData, offer)
  const { data } = await settle(till, { scene: 'rechargeMoney', amount: 100, member: 1, payload: { packageData_id } })
  expect((await till(rechargeMoney.setData, paid(data.id))).code).toBe(200)
  // The newest bill is the recharge just paid.
  await end(Number(server.db.sql.get`SELECT max(id) id FROM bills`!.id), till)
  // A hundred days are enough for both remaining instalments to fall due.
  vi.useFakeTimers({ now: Date.now() + 100 * 86400_000, toFake: ['Date'] })
  const { data: { list } } = await (await signIn(server))(rechargePackages.getList, { receiptNum: '', cardNum: '', page: 1, pSize: 10 })
  // The first instalment came with the recharge and may stay; only later ones of this member would
  // be wrong.
  expect(list.filter(({ member, rpr_give_money_period }) => member?.id === 1 && Number(rpr_give_money_period) > 1)).toEqual([])
})
