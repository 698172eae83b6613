/*
 * Takes one test shop's cards of uses and of minutes through the operations that the pages call,
 * and reads the lists again to see what is left or owed. The shop is opened once, so bookings
 * carry over from test to test and their order matters; the clock goes back to noon before each.
 * Where a test needs cards of its own it books them through the ledger, and overtime is paid
 * through settle and paid. Expected amounts are the minutes beyond what the cards hold, times the
 * card's price.
 */
import { beforeEach, describe, expect, test, vi } from 'vitest'
import { NEVER } from '#shared/time.ts'
import * as components from '#store/components.ts'
import * as deductCount from '#store/deductCount.ts'
import * as deductDuration from '#store/deductDuration.ts'
import { checkOffCard } from '../../demo/fill.ts'
import type { NewUses } from '../../ledger/booking.ts'
import { paid, settle, tillLedger } from '../../testing.ts'
import { openTestShop, receiptOf } from '../../testShop.ts'
import { cardWith, overLimit } from './useCards.ts'

const member = 1
/**
 * Months count from 0, so this is 15 May 2030, local time. It is in milliseconds, while timers and
 * card dates are in seconds.
 */
const noon = new Date(2030, 4, 15, 12).getTime()

const { server, call } = await openTestShop()
server.db.sql.run`UPDATE sessions SET expires = ${NEVER}`
beforeEach(() => setTime(noon))
/**
 * Only Date is faked, so real timers still run and nothing that awaits one hangs.
 */
const setTime = (now: number) => vi.useFakeTimers({ now, toFake: ['Date'] })
const billCount = () => Number(server.db.sql.get`SELECT count(*) count FROM bills`!.count)

describe('uses', () => {
  const cards = async () => (await call(deductCount.getListData, { mId: member, type: 'manage' })).data
  // Sends the listed cards with the uses named for their goods, or 0. The counts the list was read
  // with go along, which is how an old list is recognised.
  const use = async (list: deductCount.CountCard[], uses: Record<string, number>) =>
    call(deductCount.addinvoice, { mId: member, deductCountList: list.map((card) => ({ ...card, mrc_deductcount: uses[card.mrc_goodsName] ?? 0 })) })

  test('are taken once, as far as the period allows, and the good ones whatever the others', async () => {
    server.db.sql.run`UPDATE cards SET ends = ${NEVER} WHERE unit = 'count'`
    const list = await cards()
    const [course, massage] = [list.find(({ mrc_goodsName }) => mrc_goodsName === '茶艺体验课')!, list.find(({ mrc_goodsName }) => mrc_goodsName === '肩颈舒缓')!]
    expect(course).toMatchObject({ mrc_count: 6, mrc_limitTime: 4, mrc_limitCount: 2 })

    expect((await use([course, course], { 茶艺体验课: 2 })).message).toBe('同一张卡不能重复提交')
    // 3 is more than the month's 2, so the course is refused by name, while the massage in the
    // same request still loses 1.
    const first = await use(list, { 茶艺体验课: 3, 肩颈舒缓: 1 })
    expect(first.data.errorArray).toEqual(['茶艺体验课本月最多使用2次，还可使用2次'])
    expect(first.data.printTemplateData![0]!.templet_content).toContainEqual({ f: 'appendTextList', c: ['  -1次', `剩余${Number(massage.mrc_count) - 1}`] })
    // Nobody knows whether the answer arrived: the same list takes nothing more.
    expect((await use(list, { 肩颈舒缓: 1 })).data.errorArray).toEqual([expect.stringMatching(/余量已变为/)])
    expect((await cards()).find(({ id }) => id === massage.id)!.mrc_count).toBe(Number(massage.mrc_count) - 1)
  })

  test('are checked off by the card\'s code until the period\'s are gone', async () => {
    const check = async (uses: unknown) => (await call(deductCount.timecardcheck, { mark_code: checkOffCard, deductcount: uses as number })).code
    const limit = async (currentCount: number) => {
      const { data } = await call(deductCount.getCheckCountCard, { mark_code: checkOffCard })
      return (await call(deductCount.getLimitCount, { record_id: data.id, mrc_limitTime: 4, mrc_limitCount: 2, currentCount })).data
    }
    expect((await call(deductCount.getCheckCountCard, { mark_code: '1' })).code).toBe(400)
    // The awaits run from left to right, each after the effects of the one before: 1.5 and 0 are
    // no number of uses, 3 is over the month's 2, 2 fits and uses it up, and the last 1 finds
    // nothing left.
    expect([await check(1.5), await check(0), await check(3), await check(2), await check(1)]).toEqual([400, 400, 400, 200, 400])
    expect(await limit(1)).toEqual({ status: 1, msg: '本月最多使用2次，还可使用0次' })
    const { db } = server
    // Undoing the latest document, the check-off of 2, makes room for 2 again within the month. It
    // is only rehearsed: the refusal on 31 May below shows that those uses still count.
    db.transaction(() => db.rehearse(() => {
      tillLedger(db, 0).undo(Number(db.sql.get`SELECT max(id) id FROM documents`!.id))
      const card = cardWith('code', checkOffCard, 'count', { db })!
      expect(overLimit(card, 2, { db, now: Math.floor(Date.now() / 1000) })).toBeUndefined()
    }))
    // The period is the calendar month: in the last second of May the 2 uses still count, and one
    // second later, in June, 2 more are free.
    setTime(new Date(2030, 4, 31, 23, 59, 59).getTime())
    expect(await check(1)).toBe(400)
    setTime(new Date(2030, 5, 1).getTime())
    expect(await limit(2)).toEqual({})
    expect([await check(2), await check(1)]).toEqual([200, 400])
  })
})

describe('minutes', () => {
  const read = async () => (await call(deductDuration.getListData, { mId: member })).data[0]!
  const timer = async (moment: object) => (await call(deductDuration.putnumber, { id: (await read()).id, info: await read(), ...moment })).code
  const deduct = async (card: deductDuration.TimeCard) => call(deductDuration.addinvoice, { mId: member, deductTimeList: [card] })
  const overtime = (amount: number, card: deductDuration.TimeCard) => settle(call, { scene: 'addDuration', amount, member, payload: { deductTimeList: [card] } })

  beforeEach(() => {
    server.db.sql.run`UPDATE cards SET ends = ${NEVER} WHERE unit = 'minute'`
  })

  test('run by the clock; what the card doesn\'t hold is owed until it is paid for, once', async () => {
    expect(await read()).toMatchObject({ mtr_duration: 600, mtr_selling_price: 0.8, mtr_deduct_duration: 0 })
    expect(await timer({ mrt_end_counting: 1 })).toBe(400)
    expect(await timer({ mrt_start_counting: 1 })).toBe(200)
    // One second short of 610 minutes. A minute that has begun counts in full, so 609.98 becomes
    // 610.
    setTime(noon + (610 * 60 - 1) * 1000)
    expect(await timer({ mrt_end_counting: 1 })).toBe(200)
    const card = await read()
    expect(card).toMatchObject({ mrt_start_counting: noon / 1000, mtr_deduct_duration: 610 })

    // The 700 told is cut to the 610 timed. The card gives its 600, owes the other 10, and its
    // timer is cleared.
    expect((await deduct({ ...card, mtr_deduct_duration: 700 })).data.errorArray).toEqual([])
    expect(await read()).toMatchObject({ mtr_duration: 0, mtr_deduct_duration: 0, mtr_owed_duration: 10, mrt_start_counting: 0 })
    const bills = billCount()
    // Just the 10 owed are sent, and the card holds nothing to take, so no bill is written.
    await deduct(await read())
    expect(billCount()).toBe(bills)

    // The list as it stood before the minutes were taken, and as it stands now, cost the same.
    expect((await overtime(8, await read())).code).toBe(200)
    // The old row still says 600 held and 610 to take. As that no longer matches the card, usesOf
    // counts its stay as 0, which leaves the 10 owed: 10 × 0.80 = 8.
    const snapshot = await overtime(8, card)
    const bill = await call(deductDuration.addinvoiced, paid(snapshot.data.id))
    expect(receiptOf(bill)).toEqual(expect.arrayContaining(['消费方式 : 计时消费', '小包间超时', '  10 × ¥0.80 ¥8.00']))
    expect((await call(deductDuration.getListData, { mId: member })).data).toEqual([])
    expect((await overtime(8, card)).code).toBe(components.SALE_CHANGED)
  })

  // Books minutes for the member at 0.50 each, unless the terms say otherwise. Minutes with the
  // same end gather on one card, as the rows below show; another end makes a separate card.
  const hold = (amount: number, terms: Partial<NewUses> = {}) => {
    const { db } = server
    const card = { unit: 'minute' as const, goods: 1, name: '雅座', amount, price: 0.5, ends: NEVER, ...terms }
    const holder = { id: member, card: '10001', name: '沈清禾' }
    db.transaction(() => tillLedger(db).book({ kind: 'addDuration', member: holder, cards: [card] }))
  }
  const seat = async () => (await call(deductDuration.getListData, { mId: member })).data.find(({ mtr_goods_name }) => mtr_goods_name === '雅座')!

  test('that are owed count beside the present stay, whether a new card or the customer pays', async () => {
    hold(30)
    await deduct({ ...(await seat()), mtr_deduct_duration: 50 })
    hold(60)
    const card = await seat()
    expect(card).toMatchObject({ mtr_duration: 60, mtr_deduct_duration: 0, mtr_owed_duration: 20 })
    // The 20 owed and the 30 of this stay come off the 60 together, which leaves 10.
    await deduct({ ...card, mtr_deduct_duration: 30 })
    expect(await seat()).toMatchObject({ mtr_duration: 10, mtr_owed_duration: 0 })
    // Sent once more, it is no second stay.
    expect((await deduct({ ...card, mtr_deduct_duration: 30 })).data.errorArray).toEqual([expect.stringMatching(/余量已变为10/)])

    // 10 are held for a stay of 30, so 20 are owed. After the next 60, 20 + 50 = 70 stand against
    // 60: 10 beyond, at 0.50, make 5. Paying clears the whole debt of 20, not just those 10.
    await deduct({ ...(await seat()), mtr_deduct_duration: 30 })
    hold(60)
    const bill = await overtime(5, { ...(await seat()), mtr_deduct_duration: 50 })
    expect((await call(deductDuration.addinvoiced, paid(bill.data.id))).code).toBe(200)
    expect(await seat()).toBeUndefined()
  })

  test('that a card doesn\'t hold are taken from the others of its service, owed ones too, before anybody pays', async () => {
    const seats = async () => (await call(deductDuration.getListData, { mId: member })).data.filter(({ mtr_goods_name }) => mtr_goods_name === '雅座')
    const stay = (cards: deductDuration.TimeCard[], minutes: number) =>
      cards.map((card, index) => ({ ...card, mtr_deduct_duration: index ? 0 : minutes }))
    const deductAll = async (deductTimeList: deductDuration.TimeCard[]) => (await call(deductDuration.addinvoice, { mId: member, deductTimeList })).data.errorArray
    const settleAll = (amount: number, deductTimeList: deductDuration.TimeCard[]) => settle(call, { scene: 'addDuration', amount, member, payload: { deductTimeList } })
    const held = async () => (await seats()).map((card) => [card.mtr_duration, card.mtr_owed_duration])
    const day = noon / 1000 + 86_400
    hold(30, { ends: day })
    hold(60)
    const first = stay(await seats(), 50)
    // By itself the first card would leave 50 - 30 = 20 minutes to pay, which is 10. The second
    // card covers them, so there is no overtime to sell. Deducting instead takes 30 and 20, and 40
    // stay on the second.
    expect((await settleAll(10, first)).code).toBe(components.SALE_CHANGED)
    expect(await deductAll(first)).toEqual([])
    expect(await held()).toEqual([[40, 0]])
    expect(await deductAll(first)).toEqual([expect.stringMatching(/余量已变为/)])

    // Nothing is left: she owes 10, and buys minutes that end on another day.
    expect(await deductAll(stay(await seats(), 50))).toEqual([])
    // The debt stays on its own card until the next deduction. That one needs no new stay to take
    // the 10 from these 15.
    hold(15, { ends: day })
    expect(await held()).toEqual([[15, 0], [0, 10]])
    expect(await deductAll(await seats())).toEqual([])
    expect(await held()).toEqual([[5, 0]])

    // What both hold goes with what she pays for.
    hold(10)
    const last = stay(await seats(), 35)
    expect((await call(deductDuration.addinvoiced, paid((await settleAll(10, last)).data.id))).code).toBe(200)
    expect(await held()).toEqual([])
  })

  test('of a forgotten timer can be lowered, to none where it ran on the wrong card', async () => {
    hold(600)
    const time = (moment: object) => seat().then((info) => call(deductDuration.putnumber, { id: info.id, info, ...moment }))
    await time({ mrt_start_counting: 1 })
    const running = await seat()
    await time({ mrt_end_counting: 1 })
    // A page that shows it running knows nothing of its minutes.
    expect((await deduct(running)).code).toBe(400)
    // A told 0 together with the end of this very session clears the timer and takes nothing.
    // Without that end, isDropped would see a row that merely has no stay.
    expect((await deduct({ ...await seat(), mtr_deduct_duration: 0 })).data.errorArray).toEqual([])
    expect(await seat()).toMatchObject({ mtr_duration: 600, mrt_start_counting: 0 })

    await time({ mrt_start_counting: 1 })
    setTime(noon + 1020 * 60_000)
    await time({ mrt_end_counting: 1 })
    const card = await seat()
    expect(card.mtr_deduct_duration).toBe(1020)
    await deduct({ ...card, mtr_deduct_duration: 90 })
    expect(await seat()).toMatchObject({ mtr_duration: 510, mtr_owed_duration: 0, mrt_start_counting: 0 })
    // Uses up the 600 - 90 = 510 that are left, so that the next test finds only its own card by
    // this name.
    await deduct({ ...(await seat()), mtr_deduct_duration: 510 })
  })

  test('can be taken between their first and their last day only', async () => {
    const now = noon / 1000
    // Usable from 12:01 until 12:02. The first moment is included and the last is not; the clock
    // is set to exactly these two below.
    hold(30, { starts: now + 60, ends: now + 120 })
    const start = async () => call(deductDuration.putnumber, { id: (await seat()).id, info: await seat(), mrt_start_counting: 1 })
    expect((await seat()).unusable).toBe('从2030-05-15 12:01起可用')
    expect((await start()).message).toMatch(/起可用/)
    expect((await deduct({ ...(await seat()), mtr_deduct_duration: 10 })).data.errorArray).toEqual(['雅座从2030-05-15 12:01起可用'])
    setTime(noon + 60_000)
    expect((await deduct({ ...(await seat()), mtr_deduct_duration: 10 })).data.errorArray).toEqual([])

    // What has expired pays for nothing: the whole stay is overtime.
    setTime(noon + 120_000)
    expect(await seat()).toMatchObject({ mtr_duration: 20, unusable: '已过期' })
    const stay = { ...(await seat()), mtr_deduct_duration: 30 }
    // 5 would be the price if the 20 left still counted: (30 - 20) × 0.50. Expired minutes count
    // as none held, so all 30 are overtime, which makes 15, and the 20 stay on the card.
    expect((await overtime(5, stay)).code).toBe(components.SALE_CHANGED)
    expect((await call(deductDuration.addinvoiced, paid((await overtime(15, stay)).data.id))).code).toBe(200)
    expect((await seat()).mtr_duration).toBe(20)
  })

  test('that cost nothing are not owed', async () => {
    // 10 of the 20 minutes are beyond the card. At price 0 takeMinutes records no debt for them,
    // so the card is empty, owes nothing and leaves the list.
    hold(10, { name: '茶位', price: 0 })
    const tea = async () => (await call(deductDuration.getListData, { mId: member })).data.find(({ mtr_goods_name }) => mtr_goods_name === '茶位')
    expect((await deduct({ ...(await tea())!, mtr_deduct_duration: 20 })).data.errorArray).toEqual([])
    expect(await tea()).toBeUndefined()
  })
})
