/*
 * Tests what staff earn by paid bills and how settlements close it, in one shop that is opened
 * once for all tests. Bills go straight into the ledger at chosen times, while staff, labels and
 * settlements go through the store calls. As the tests share a database, each hires people of its
 * own and finds their figures by name, id or a stretch of time that no other test uses.
 */
import { describe, expect, test, vi } from 'vitest'
import { addCash } from '#shared/settlement.ts'
import * as quickConsume from '#store/quickConsume.ts'
import * as reward from '#store/reward.ts'
import type { Booking, Line } from '../../ledger/booking.ts'
import { paid, settle, tillLedger } from '../../testing.ts'
import { openTestShop } from '../../testShop.ts'

const { server: { db }, call } = await openTestShop()

/**
 * Taken once, so that bills and periods relate to the same second.
 */
const now = Math.floor(Date.now() / 1000)
const member = { id: 1, card: '10001', name: '沈清禾' }
const [course, tea, seat] = [900_001, 900_002, 900_003]
/**
 * The total is below two times 100, so a percentage of the total can be told from one of the list
 * price: 12.5 percent give 22.5 here, not 25.
 */
const dough: Line = { goods: course, name: '手工点心课', quantity: 2, moved: 0, listPrice: 100, price: 100, total: 180 }
const other: Line = { goods: tea, name: '清茶', quantity: 1, moved: 0, listPrice: 20, price: 20, total: 20 }

/** Somebody in a position of her own that earns 5 for a card and 2 percent. */
async function hire(name: string) {
  await call(reward.setPositionData, { prp_name: name, prp_open_card_reward: '5', prp_consume_reward: '2' })
  // The first position of that name is taken, so each hire needs a new name.
  const position = Number((await call(reward.getAllPositionData, undefined)).data.find(({ prp_name }) => prp_name === name)!.id)
  await call(reward.setUserData, { pru_name: name, pru_telephone: '13900001111', position_id: position })
  const { id } = (await call(reward.getUser, { name })).data.list[0]!
  return { id: Number(id), position }
}

/** A label for the course and the seat, with the amount or the percentage that it gives. */
async function bindLabel(staff: number, rule: Partial<reward.Label>) {
  await call(reward.setData, { prl_label_name: `${staff}号标签`, ...rule, rewardBindUser: [{ prl_user_id: staff, user: { pru_name: '', pru_telephone: '' } }] })
  // `setData` passes no goods on, so they are written into the stored record. The label's name
  // carries the staff id, which makes it findable here.
  db.sql.run`UPDATE records SET data = json_set(data, '$.goods', json(${JSON.stringify([course, seat])})) WHERE kind = 'rewardLabel' AND data ->> 'prl_label_name' = ${`${staff}号标签`}`
}

/**
 * The time is a parameter, so a test can book before or after `now` without moving the clock.
 */
const book = (booking: Booking, at = now) => db.transaction(() => tillLedger(db, at).book(booking)).id
const undo = (bill: number) => db.transaction(() => tillLedger(db, now).undo(bill))
/**
 * Amounts are stored in hundredths: 2250 reads as 22.5. The order by id is the order in which they
 * were earned.
 */
const earned = (document: number) => db.sql.all`SELECT scheme, amount / 100.0 amount FROM earnings WHERE document = ${document} ORDER BY id`.map(({ scheme, amount }) => [scheme, amount])

describe('a paid bill earns its staff member', () => {
  const cash = (value: number) => [{ key: 'cashPay', value }]
  const sold: Booking = { kind: 'consume', due: 200, payments: cash(200), lines: [dough, other] }
  // Spread twice in the case below, once with `paid` and once without; only the paid one counts as
  // sold.
  const minutes = { unit: 'minute', goods: seat, name: '临窗雅座', amount: 100, price: 1, ends: now + 86400 } as const
  const fixed = { prl_mode: '1', prl_label_price: '5' }
  const percent = { prl_mode: '2', prl_label_proportion: '12.5' }

  // On the bill of 200, 2 percent make 4, and two labelled pieces at 5 make 10. A coupon of 50
  // lowers the first to 2 percent of 150, which is 3, and leaves the 10 alone. With periods of 30
  // minutes, 100 minutes begin four of them and earn 20, while 50 minutes begin two and earn 10.
  test.each<[string, Booking, Partial<reward.Label>, unknown[]]>([
    ['an amount for each labelled piece, beside her percentage', sold, fixed, [['consume', 4], ['label', 10]]],
    ['a percentage of what labelled goods cost on the bill', sold, percent, [['consume', 4], ['label', 22.5]]],
    ['the percentage of what was paid after discounts', { ...sold, couponDiscount: 50, payments: cash(150) }, fixed, [['consume', 3], ['label', 10]]],
    ['an amount for each period begun of sold minutes, nothing for given ones', { kind: 'addDuration', member, payments: cash(100), cards: [{ ...minutes, paid: 100 }, minutes] }, fixed, [['consume', 2], ['label', 20]]],
    ['the same for minutes beyond a card', { kind: 'deductDuration', member, payments: cash(50), lines: [{ ...dough, quantity: 50, price: 1, total: 50 }] }, fixed, [['consume', 1], ['label', 10]]],
    ['nothing where nothing was paid', { ...sold, couponDiscount: 200, payments: [] }, fixed, []],
    ['nothing for a recharge', { kind: 'rechargeMoney', member, payments: cash(100) }, fixed, []],
    ['the reward for a card that was sold', { kind: 'Paidreg', member, payments: cash(100) }, fixed, [['card', 5]]],
  ])('%s', async (name, booking, label, expected) => {
    // Twenty characters are just enough to tell the cases apart: two of the names differ first in
    // the twentieth.
    const { id } = await hire(name.slice(0, 20))
    await bindLabel(id, label)
    expect(earned(book({ ...booking, staff: id }))).toEqual(expected)
  })
})

test('the checkout offers staff where the store wants it, and takes nobody else', async () => {
  const { id } = await hire('柜台')
  const sell = async (personnel_id: number) => settle(call, { scene: 'quickConsume', amount: 50, payload: { consumeAmount: 50 } }, (checkout) => ({ ...addCash(checkout, 50), personnel_id }))
  await call(quickConsume.quickSetData, paid((await sell(id)).data.id))
  // The position's 2 percent of 50 make 1.
  expect((await call(reward.consumRecord, { user_id: id })).data.list).toMatchObject([{ rcr_amount: 1, rcr_handle_amount: 50, sc_realMoneyCount: 50 }])

  const { info } = (await call(reward.getItemData, undefined)).data
  // With only 'consume' left, the quick sale no longer accepts anybody, though she is still on the
  // staff.
  expect((await call(reward.setItemData, { ...info!, mrc_open_serve: ['consume'] })).code).toBe(200)
  expect((await sell(id)).message).toContain('请重新选择')
  expect((await call(reward.setItemData, { ...info!, mrc_timing_convert: '半小时' })).code).toBe(400)
  // Puts the settings back, so that the next refusal can only come from her status, and later
  // tests find them unchanged.
  await call(reward.setItemData, info!)
  await call(reward.setUserData, { id, pru_status: 0 })
  expect((await sell(id)).message).toContain('请重新选择')
  // Her first sale has earned her something, and that keeps her from being deleted.
  expect((await call(reward.delUserData, [id])).message).toContain('已有绩效')
})

test('a settlement closes what is open in its period; again, it closes what stands by then', async () => {
  const { id, position } = await hire('结算')
  await bindLabel(id, { prl_mode: '1', prl_label_price: '10' })
  const period = { startTime: now - 1000, endTime: now }
  // Each sale earns 12: 2 percent of 100, and 10 by the label.
  const sell = (at: number) => book({ kind: 'consume', staff: id, member, payments: [{ key: 'cashPay', value: 100 }], lines: [{ ...dough, quantity: 1, total: 100 }] }, at)
  // These two lie exactly on the borders of the period, which belong to it. The next one is a
  // second too late and stays open.
  const [first, second] = [sell(now - 1000), sell(now)]
  sell(now + 1)
  book({ kind: 'Paidreg', staff: id, member, payments: [{ key: 'cashPay', value: 9 }] })

  const close = () => call(reward.setRecord, { position_id: position, ...period })
  const summary = async () => (await call(reward.getRecordList, { memberText: '结算' })).data.list.map((row) => [row.prr_open_card_number, row.prr_open_card_reward_amount, row.prr_consume_reward_amount])
  // Lists the single amounts behind the summary, which have to add up to it.
  const behind = async () => {
    const [cards, bills] = [await call(reward.openCardRecord, { user_id: id, ...period }), await call(reward.consumRecord, { user_id: id, ...period })]
    return [cards.data.list.map(({ omr_amount }) => omr_amount), bills.data.list.map(({ rcr_amount }) => rcr_amount)]
  }
  // In this list `prr_open_card_reward_amount` is the sum of open and settled label earnings, not
  // the reward for cards.
  const labels = async () => {
    const { prr_open_card_reward_amount: all, notSettleAmount: open, alreadyAmount: settled } = (await call(reward.getUserLabelList, { name: '结算' })).data.list[0]!
    return [all, open, settled]
  }
  expect(await labels()).toEqual([30, 30, 0])
  // Closing the same period again replaces its settlement, so the second round has to give one row
  // with the same sums.
  for (const _ of ['once', 'again']) {
    expect((await close()).code).toBe(200)
    expect([await summary(), await behind(), await labels()]).toEqual([[[1, 5, 24]], [[5], [12, 12]], [30, 10, 20]])
  }

  // An undone bill stays in the figures of its settlement until the period is closed again.
  undo(first)
  expect([await summary(), await behind()]).toEqual([[[1, 5, 24]], [[5], [12, 12]]])
  // Who has another position by then stays in it.
  await call(reward.setUserData, { id, position_id: (await hire('别处')).position })
  sell(now - 500)
  undo(second)
  // Closed anew, the period loses both undone sales and gains the one at `now - 500`, so 24
  // becomes 12. The label's 10 for the sale after the period are still open.
  await close()
  expect([await summary(), await behind(), await labels()]).toEqual([[[1, 5, 12]], [[5], [12]], [20, 10, 10]])
  expect((await call(reward.setRecord, { position_id: position, startTime: now - 9000, endTime: now - 8000 })).message).toContain('没有未结算')
  // Four sales leave two rows, as the undone ones are void.
  expect((await call(reward.getUserLabelRecord, { userId: id, name: '点心' })).data.list).toMatchObject([{ rlr_quantity: 1, rlr_label_single_price: 10, rlr_goods_selling_price: 100 }, {}])
})

test('what staff earn on the evening of a settlement is paid with the next one', async () => {
  const { id, position } = await hire('晚班')
  const [hour, day] = [3600, 86400]
  // The border between the days is set relative to `now`, so the outcome doesn't depend on the
  // hour at which the test runs.
  const midnight = now + 6 * hour
  const today = { position_id: position, startTime: midnight - day, endTime: midnight - 1 }
  const tomorrow = { position_id: position, startTime: midnight, endTime: midnight + day - 1 }
  const sell = (at: number) => book({ kind: 'quickConsume', staff: id, payments: [{ key: 'cashPay', value: 100 }] }, at)
  const settled = async () => (await call(reward.getRecordList, { memberText: '晚班' })).data.list.map((row) => [row.prr_start_time, row.prr_end_time, row.prr_consume_reward_amount])

  // Only `Date` is faked; real timers go on running for whatever waits on them.
  vi.useFakeTimers({ toFake: ['Date'], now: now * 1000 })
  sell(now - hour)
  // The period is cut off at the clock, so the answer names `now` and not midnight.
  expect((await call(reward.setRecord, today)).data).toEqual({ prr_end_time: now })
  sell(now + hour)
  expect(await settled()).toEqual([[today.startTime, now, 2]])

  const nextNoon = midnight + 12 * hour
  vi.setSystemTime(nextNoon * 1000)
  for (const _ of ['once', 'again']) {
    await call(reward.setRecord, tomorrow)
    // The new row starts with the sale at `now + hour`, which the first settlement had left, and
    // ends at the clock.
    expect(await settled()).toEqual([[now + hour, nextNoon, 2], [today.startTime, now, 2]])
  }
  // Today can be closed anew after tomorrow and takes nothing back from it, as that sale is
  // settled there. Only its end moves, from `now` to the last second of the day.
  await call(reward.setRecord, today)
  await call(reward.setRecord, tomorrow)
  expect(await settled()).toEqual([[now + hour, nextNoon, 2], [today.startTime, today.endTime, 2]])
  // The period as the list shows it has to lead back to the same earnings.
  expect((await call(reward.consumRecord, { user_id: id, startTime: now + hour, endTime: nextNoon })).data.list).toMatchObject([{ created_at: now + hour }])
  // Without labels she was settled, too.
  expect((await call(reward.getUserLabelList, { name: '晚班' })).data.list).toMatchObject([{ alreadyAmount: 0, lastSettleTime: nextNoon }])

  // Whoever serves on that evening for the first time, and elsewhere from the next day on, is paid there.
  vi.setSystemTime(now * 1000)
  const { id: other, position: elsewhere } = await hire('调岗')
  await call(reward.setUserData, { id: other, position_id: position })
  await call(reward.setRecord, today)
  book({ kind: 'quickConsume', staff: other, payments: [{ key: 'cashPay', value: 100 }] }, now + hour)
  await call(reward.setUserData, { id: other, position_id: elsewhere })
  vi.setSystemTime(nextNoon * 1000)
  // Her earning carries the position that it was made in. Through that position's last period, the
  // settlement elsewhere reaches the sale before midnight.
  expect((await call(reward.setRecord, { ...tomorrow, position_id: elsewhere })).code).toBe(200)
})

test('who changes position takes nothing from the colleagues that she leaves', async () => {
  const [{ id: leaving, position }, { id: staying }, { id: late }, { position: next }] = [await hire('升职'), await hire('留任'), await hire('夜班'), await hire('店长')]
  for (const id of [staying, late]) await call(reward.setUserData, { id, position_id: position })
  // Twenty days ahead, so that the last query, which goes by time alone, meets no earnings of
  // other tests.
  const [evening, day] = [now + 20 * 86400, 86400]
  const [today, tomorrow] = [evening - day / 2, evening + day / 2]
  const sell = (id: number, at: number) => book({ kind: 'quickConsume', staff: id, payments: [{ key: 'cashPay', value: 100 }] }, at)
  const close = (position_id: number, startTime: number) => call(reward.setRecord, { position_id, startTime, endTime: startTime + day - 1 })

  vi.useFakeTimers({ toFake: ['Date'], now: evening * 1000 })
  // Nothing is earned yet and the period isn't over, so the refusal asks to try again after its
  // end.
  expect((await close(position, today)).message).toContain('结束后重新生成')
  for (const id of [leaving, staying]) sell(id, evening)
  await close(position, today)
  // One second after the settlement: these two earnings fall into today but are left for the next
  // one.
  for (const id of [staying, late]) sell(id, evening + 1)

  vi.setSystemTime((tomorrow + day) * 1000)
  await call(reward.setUserData, { id: leaving, position_id: next })
  // Her settlement of today is made anew under the position that she had then, not under the next
  // one.
  await close(next, today)
  await close(position, tomorrow)
  // All four are settled: the two of the evening with today, and the two left over with tomorrow.
  expect(db.sql.all`SELECT earner, state FROM earnings WHERE at >= ${evening} ORDER BY id`.map((row) => ({ ...row }))).toEqual([leaving, staying, staying, late].map((earner) => ({ earner, state: 2 })))
})
