/*
 * Books purchases, sales, recharges, gifts and withdrawals through the real ledger on one test
 * shop, and compares stock, debts, balances and earnings with amounts worked out by hand. Each
 * booking gets a ledger of its own inside a transaction, with the same fixed moment as its
 * present. The shop is opened once, so what a test leaves booked is there for the next, and
 * several tests start from stock or bills that earlier ones left. The last group damages the books
 * on purpose, to show which faults the tables refuse and which the audit reports.
 */
import { afterEach, describe, expect, test, vi } from 'vitest'
import * as commonHome from '#store/commonHome.ts'
import * as commonSettings from '#store/commonSettings.ts'
import { catchUp } from '../kit/due.ts'
import { addRecord, recordsOf } from '../kit/records.ts'
import { moveRow } from '../kit/rows.ts'
import { openTestShop } from '../testShop.ts'
import { checkLedger } from './audit.ts'
import type { Booking, Line } from './booking.ts'
import { couponsToUse } from './coupons.ts'
import { earningsOf } from './earnings.ts'
import { openLedger, whenPaid, type Ledger } from './ledger.ts'
import { homeDepot, stockOf } from './stock.ts'
import { debtOf, linesOf, oldestFirst, returnedLines } from './trade.ts'

/**
 * With no members asked for here, the tests work with the members, depots, suppliers and customers
 * that the shop already has, and look most of them up instead of fixing their ids.
 */
const { server, call } = await openTestShop({ members: 0 })
const { db } = server
const store = 1
const goods = 1e6
/**
 * Whole seconds, taken once. Due dates are written relative to it, so "due now" and "due a second
 * later" stay exact however long the tests run.
 */
const now = Math.floor(Date.now() / 1000)
db.sql.run`INSERT INTO goods (id, kind, name, created) VALUES (${goods}, 1, '茶壶', ${now})`

/**
 * The work must be synchronous and do all its booking before it returns, as the transaction ends
 * with it. Whatever it throws passes on to the caller, which the refusal tests rely on.
 */
const booked = <Result>(work: (ledger: Ledger) => Result) => db.transaction(() => work(openLedger(db, { store, account: { id: 1 }, now })))
const book = (booking: Booking) => booked((ledger) => ledger.book(booking)).id
/**
 * The total follows from quantity and price unless `more` overrides it, as it is spread last. So a
 * line of no goods can still cost something: line(0, 0, { total: 100 }) makes a debt of 100
 * without touching the stock.
 */
const line = (quantity: number, price: number, more: Partial<Line> = {}): Line => ({ goods, name: '茶壶', quantity, listPrice: price, price, total: quantity * price, ...more })
/**
 * The tables hold hundredths of a yuan while bookings are written in yuan, so an open 8000 is
 * compared as 80.
 */
const openOf = (id: number) => Number(db.sql.get`SELECT open FROM documents WHERE id = ${id}`!.open) / 100
/**
 * Left in hundredths, unlike the amounts of a booking: 110 yuan more is 110_00 here, and points
 * are counted the same way.
 */
const memberOf = (id: number) => db.sql.get`SELECT money, points, growth FROM members WHERE id = ${id}`
const income = async () => (await call(commonHome.getIndexCount, undefined)).data.summaryCommon.todayIncome

/**
 * The order matters below: a sale without a chosen depot is expected to empty the first of them
 * before it touches the second.
 */
const [front, back] = recordsOf(db, 'depot', store).map(({ id }) => id) as [number, number]
const supplier = recordsOf(db, 'supplier', store)[0]!.id
const customer = recordsOf(db, 'customer', store).at(-1)!.id
const member = { id: 1, card: '10001', name: '沈清禾' }

test('what is bought, moved, sold on account and sold at the counter adds up, and only the counter\'s is income', async () => {
  const [earned, owed, before] = [await income(), debtOf(db, customer, 0), memberOf(1)]
  // 10 at 20 make 200, less 20 discount and 100 paid leaves 80 open. No depot is given, so the
  // goods go to the home depot, from which the next two bookings take them.
  const purchase = book({ kind: 'erpIn', party: supplier, lines: [line(10, 20)], ruleDiscount: 20, paid: 100 })
  const sale = book({ kind: 'erpSale', party: customer, lines: [line(4, 30, { depot: front })], paid: 50 })
  book({ kind: 'erpTurn', lines: [line(5, 20, { depot: front, target: back })] })
  expect([openOf(purchase), openOf(sale), debtOf(db, customer, 0) - owed]).toEqual([80, 70, 70])
  // The front depot got 10, sold 4 and passed 5 on, which leaves 1; the back one holds the 5.
  expect([stockOf(db, store, goods, 0, front), stockOf(db, store, goods, 0, back)]).toEqual([1, 5])
  expect(await income()).toBe(earned)

  // Three are sold while the front depot has only 1, so the back one must give the rest. Of the 90
  // paid, the 40 from stored value were taken in when the member recharged, so today's income
  // rises by the 50 in cash alone.
  const bill = book({
    kind: 'consume', member, lines: [line(3, 30)], due: 90, payments: [{ key: 'rechargePay', value: 40 }, { key: 'cashPay', value: 50 }], points: 90,
  })
  expect(await income()).toBe(Number(earned) + 50)
  booked((ledger) => ledger.undo(bill))
  // Undoing has to return the goods to the depots that gave them, not all to the first one, and
  // the stored value and points with them.
  expect([stockOf(db, store, goods, 0, front), stockOf(db, store, goods, 0, back), memberOf(1), await income()]).toEqual([1, 5, before, earned])
  expect(() => booked((ledger) => ledger.undo(bill))).toThrow('该单据已撤单或不能撤单')
  // Business on account can't be undone, even if the bill is still valid; its goods come back by a
  // return document instead.
  expect(() => booked((ledger) => ledger.undo(sale))).toThrow('该单据已撤单或不能撤单')
  expect(checkLedger(db)).toEqual([])
})

test('a sale takes from the chosen depot first, and what that lacks from the others', async () => {
  const sold: number[][] = []
  for (const chosen of ['', back]) {
    await call(commonSettings.addErpSet, { erp_erp_defaultDepot: String(chosen) })
    // The rehearsal takes the sale back, so both rounds start from 1 in front and 5 at the back.
    // The setting is made outside it, and the back depot stays chosen after the loop.
    db.transaction(() => db.rehearse(() => {
      book({ kind: 'consume', lines: [line(2, 0)] })
      sold.push([stockOf(db, store, goods, 0, front), stockOf(db, store, goods, 0, back)])
    }))
  }
  // Two are sold each time. With nothing chosen, the front gives its 1 and the back the other,
  // leaving 0 and 4; with the back chosen, it gives both, leaving 1 and 3.
  expect(sold).toEqual([[0, 4], [1, 3]])
})

describe('on account', () => {
  test('payments go to the oldest debts, and what is left to the opening amount', () => {
    const party = recordsOf(db, 'customer', store)[1]!.id
    const owed = debtOf(db, party, 0)
    const [first, second] = [100, 50].map((price) => book({ kind: 'erpSale', party, lines: [line(0, 0, { total: price })] })) as [number, number]
    // What the customer owed before comes first in the result, so only its last two entries are
    // known here: 100 clears the first sale, and the 20 left go to the second.
    const settles = oldestFirst(db, party, owed + 120)
    expect(settles.slice(-2)).toEqual([{ document: first, amount: 100 }, { document: second, amount: 20 }])
    // The discount settles debts like money: 12 off and owed + 108 paid together cover the owed +
    // 120 that is distributed.
    book({ kind: 'erpRepayment', party, settles, due: owed + 120, ruleDiscount: 12, paid: owed + 108 })
    // The last argument of debtOf is the opening amount, owed apart from any document: 30 still
    // open and 25 from the opening make 55.
    expect([openOf(first), openOf(second), debtOf(db, party, 25)]).toEqual([0, 30, 55])
    expect(() => book({ kind: 'erpRepayment', party, settles: [{ document: second, amount: 30.01 }], due: 30.01, paid: 30.01 })).toThrow('还款金额不能大于欠款金额')
    expect(() => book({ kind: 'erpRepayment', party, settles: [{ document: second, amount: 30 }], due: 29, paid: 29 })).toThrow('付款金额少于所付单据的金额')
    // Only 30 of the 40 belong to a document. The other 10 reduce the opening amount, so 25
    // becomes 15.
    book({ kind: 'erpRepayment', party, settles: [{ document: second, amount: 30 }], due: 40, paid: 40 })
    expect(debtOf(db, party, 25)).toBe(15)
  })

  test('goods go back at what they cost after all discounts, and no more than came; the debt stays', () => {
    // 4 at 25 less 10 make 90, so each piece cost 22.5, and after 30 paid 60 stay open.
    const purchase = book({ kind: 'erpIn', party: supplier, lines: [line(4, 25, { depot: back })], ruleDiscount: 10, paid: 30 })
    const [{ id }] = linesOf(db, purchase) as [{ id: number }]
    const giveBack = (quantity: number) => book({ kind: 'erpOut', party: supplier, origin: purchase, lines: returnedLines(db, purchase, [{ id, quantity }]) })
    const refund = giveBack(1)
    // The refund is a claim of its own on the supplier. It is not set off against the 60, which
    // stay owed until they are paid.
    expect([openOf(refund), openOf(purchase)]).toEqual([22.5, 60])
    booked((ledger) => ledger.clear(refund))
    expect(openOf(refund)).toBe(0)
    expect(() => booked((ledger) => ledger.clear(refund))).toThrow('该退货单已结清')
    // One of the four has already gone back, so 3.5 is more than the 3 that are left. Those 3 are
    // then worth 67.5.
    expect(() => giveBack(3.5)).toThrow(/退货数量/)
    expect(openOf(giveBack(3))).toBe(67.5)
  })

  test.each<[string, Partial<Booking>, RegExp]>([
    ['a depot without enough', { lines: [line(1e4, 1, { depot: back })] }, /^后仓的茶壶库存不足，只剩/],
    ['another store\'s depot', { lines: [line(1, 1, { depot: homeDepot(db, 2) })] }, /仓库不存在/],
    ['somebody who is no customer', { party: supplier }, /客户不存在/],
  ])('a sale is refused for %s', (_, wrong, message) => {
    expect(() => book({ kind: 'erpSale', party: customer, lines: [line(1, 1)], ...wrong })).toThrow(message)
  })
})

test('a count makes the stock what was counted', () => {
  const counted = (quantity: number, depot?: number) => book({ kind: 'erpCheck', lines: [line(quantity, 20, { depot })] })
  counted(7, back)
  expect(stockOf(db, store, goods, 0, back)).toBe(7)
  // Without a depot the count is for the whole store: the 7 just counted at the back don't stay
  // beside it, and the depots together hold 2.
  counted(2)
  expect(stockOf(db, store, goods)).toBe(2)
  // A count that finds what the books already say changes no stock, but it is still booked as a
  // document.
  expect(book({ kind: 'erpCheck', lines: [line(2, 20)] })).toBeGreaterThan(0)
})

describe('undoing a recharge', () => {
  const recharge = () => book({
    kind: 'rechargeMoney', member, payments: [{ key: 'wxPay', value: 100 }], money: [{ amount: 100, bought: true }, { amount: 5 }], growth: 100,
    coupons: [recordsOf(db, 'coupon')[0]!.id], cards: [{ unit: 'count', goods: 1, name: '课', amount: 3, price: 1, ends: now + 1e6 }],
    instalments: [{ account: 'money', amount: 5, number: 2, total: 3, due: now }, { account: 'money', amount: 5, number: 3, total: 3, due: now + 1e6 }],
  })

  test('takes back all that it gave, with what was credited since', async () => {
    const before = memberOf(1)
    const bill = recharge()
    // The answer is dropped; the request is made so that the instalment due at `now` is credited.
    // Then 100 bought, 5 given and 5 from that instalment make 110, while the one due later still
    // waits.
    await income()
    expect(Number(memberOf(1)!.money) - Number(before!.money)).toBe(110_00)
    booked((ledger) => ledger.undo(bill))
    expect(memberOf(1)).toEqual(before)
    // Instalments that still waited must go with the bill, or they would be credited later for a
    // recharge that no longer counts.
    expect(db.sql.get`SELECT count(*) count FROM instalments WHERE bill = ${bill} AND credited IS NULL`).toEqual({ count: 0 })
  })

  // Each case spends by a function, since the balance, the card and the coupon exist only once the
  // test has made its recharge. The uses ask for 1000 with `atMost`, which takes the 3 there are.
  test.each<[string, (bill: number) => Booking, string]>([
    ['its stored value', () => ({ kind: 'deductMoney', member, payments: [{ key: 'rechargePay', value: Number(memberOf(1)!.money) / 100 }] }), '储值余额不足'],
    ['its uses', (bill) => ({ kind: 'deductCount', member, cards: [{ card: Number(db.sql.get`SELECT card FROM card_changes WHERE bill = ${bill}`!.card), amount: -1000, atMost: true }] }), '剩余次数或时长不足'],
    ['its coupon', (bill) => ({ kind: 'quickConsume', member, due: 5, couponDiscount: 5, usedCoupon: Number(db.sql.get`SELECT id FROM held_coupons WHERE given_by = ${bill}`!.id) }), '赠送的优惠券已使用，不能撤单'],
  ])('changes nothing once %s is spent', (_, spend, message) => {
    const bill = recharge()
    book(spend(bill))
    // Read after the spending, not before the recharge: a refused undoing must leave the balances
    // as they are then, and the bill in state 1.
    const before = memberOf(1)
    expect(() => booked((ledger) => ledger.undo(bill))).toThrow(message)
    expect([memberOf(1), db.sql.get`SELECT state FROM bills WHERE id = ${bill}`]).toEqual([before, { state: 1 }])
  })
})

/** Subjects react to what this test books only. */
let reacting: Parameters<typeof whenPaid>[0][] = []
// Registered once for the whole run, since the ledger keeps its listeners; the tests only exchange
// the list. Each reaction has an attempt of its own, so one that fails takes back its own bookings
// and the next still runs.
whenPaid((bill, desk) => reacting.forEach((react) => db.attempt(() => react(bill, desk))))
afterEach(() => (reacting = []))

test('a reaction to a paid bill that fails is undone alone', () => {
  const failure = vi.spyOn(console, 'error').mockReturnValue()
  const seen: unknown[] = []
  reacting = [
    (_, { ledger }) => {
      // Booked before the error on purpose: these 7 points must vanish with the reaction, so the
      // member gains just the 9 of the bill, which are 900 in the table.
      ledger.book({ kind: 'addPoints', member, points: 7 })
      throw new Error('no luck')
    },
    ({ level, real }) => seen.push([level, real]),
  ]
  const before = memberOf(1)
  book({ kind: 'quickConsume', member, payments: [{ key: 'cashPay', value: 9 }], points: 9 })
  expect(Number(memberOf(1)!.points) - Number(before!.points)).toBe(900)
  expect(seen).toEqual([[db.sql.get`SELECT level FROM members WHERE id = 1`!.level, 9]])
  expect(failure).toHaveBeenCalledOnce()
  failure.mockRestore()
})

describe('others earn by a bill', () => {
  const documents = () => Number(db.sql.get`SELECT count(*) count FROM documents`!.count)
  const pay = (more: Partial<Booking> = {}) => book({ kind: 'quickConsume', member, payments: [{ key: 'cashPay', value: 100 }], ...more })
  const poor = { id: 2, card: '10002', name: '陆一鸣' }
  const [agent, cashier] = recordsOf(db, 'staff', store).map(({ id }) => id) as [number, number]
  const state = (id: number) => db.sql.all`SELECT state FROM earnings WHERE document = ${id} ORDER BY id`.map((row) => row.state)

  test('500 gifts lie on one bill, and a bill that a reaction books sets off nothing', () => {
    const before = documents()
    reacting = Array.from({ length: 500 }, () => ({ id }, { ledger }) => ledger.give(id, { points: 1 }))
    const bill = pay()
    // Gifts are added to the bill itself, so 500 reactions make 500 changes but not one more
    // document.
    expect([documents() - before, db.sql.get`SELECT sum(amount) points FROM changes WHERE bill = ${bill} AND account = 'points'`]).toEqual([1, { points: 500_00 }])
    reacting = [(_, { ledger }) => ledger.book({ kind: 'Market', member: poor, points: 5 })]
    pay()
    // One document came from the first payment, one from the second and one from the reaction. If
    // the booked bill set off reactions too, it would call the same reaction again and the count
    // would go beyond 3.
    expect(documents() - before).toBe(3)
  })

  test('that a main card pays: undone, it has its money back, the gift is gone and what waits is void', () => {
    reacting = [
      ({ id, real, consumption }, { ledger }) => consumption && ledger.give(id, { points: 20, coupons: [recordsOf(db, 'coupon')[0]!.id] }, { gift: real }),
      ({ id, member: buyer, real }, { ledger }) => {
        ledger.earn({ scheme: 'market', earner: agent, member: buyer, document: id, tier: 1, base: real, amount: real * 0.15, due: now + 86_400 })
        ledger.earn({ scheme: 'partner', earner: agent, member: buyer, document: id, base: real, amount: 1, due: now })
        // An earning of nothing is not stored for this scheme, so this call adds no row to the
        // states compared below.
        ledger.earn({ scheme: 'partner', earner: agent, member: buyer, document: id, base: real, amount: 0, due: now })
      },
    ]
    const before = [memberOf(1), memberOf(2)]
    const bill = pay({ member: poor, staff: cashier, due: 100, payments: [{ key: 'rechargePay', value: 60, from: 1 }, { key: 'cashPay', value: 40 }] })
    // The 60 leave the first member's stored value, in hundredths 6000, while the buyer's own
    // stays as it was. The 20 points go to the buyer, not to the one whose card paid.
    expect([Number(before[0]!.money) - Number(memberOf(1)!.money), memberOf(2)!.money, Number(memberOf(2)!.points) - Number(before[1]!.points)]).toEqual([6000, before[1]!.money, 2000])
    // 15% of 100 is due tomorrow and waits in state 1, and the 1 due now is credited at once in
    // state 2. The first row is not written by these reactions.
    expect([state(bill), db.sql.get`SELECT data ->> 'gift' gift FROM bills WHERE id = ${bill}`]).toEqual([[1, 1, 2], { gift: 100 }])
    expect(earningsOf(db, 'market', agent)).toEqual({ credited: 0, waiting: 15, withdrawn: 0, available: 0 })

    booked((ledger) => ledger.undo(bill))
    // Voiding touches only what still waits, so both earnings in state 1 turn to -1 and the
    // credited one stays with its earner.
    expect([memberOf(1), memberOf(2), state(bill)]).toEqual([...before, [-1, -1, 2]])
    expect(db.sql.get`SELECT count(*) count FROM held_coupons WHERE given_by = ${bill}`).toEqual({ count: 0 })
  })

  test('what has been credited can be asked for, and is paid once', async () => {
    const bill = pay()
    booked((ledger) => ledger.earn({ scheme: 'fxzx', earner: agent, member: 1, document: bill, amount: 10, due: now + 1 }))
    const ask = (amount: number) => booked((ledger) => ledger.askFor({ scheme: 'fxzx', earner: agent, member: 2, amount, way: 'balance' }))
    // The 10 are due a second after `now`, so they only wait, and what waits can't be asked for.
    expect(() => ask(1)).toThrow('提现金额不能大于可提现金额')
    catchUp(db, now + 2)
    const before = Number(memberOf(2)!.money)
    const first = ask(6)
    // The open request for 6 already counts against the 10 credited, though nothing has been paid
    // out, so only 4 are left to ask for.
    expect(() => ask(5)).toThrow('提现金额不能大于可提现金额')
    const payOut = () => booked((ledger) => ledger.payOut(first))
    // A request starts in state 1 and must be moved to 2 before it can be paid. Paying moves it
    // on, so the second attempt is refused as well and the member gets the 6 once.
    expect(payOut).toThrow('状态已变化')
    db.transaction(() => moveRow(db, 'withdrawals', first, { from: 1, to: 2 }, { checked: now }))
    payOut()
    expect(payOut).toThrow('状态已变化')
    expect([Number(memberOf(2)!.money) - before, earningsOf(db, 'fxzx', agent)]).toEqual([600, { credited: 10, waiting: 0, withdrawn: 6, available: 4 }])
  })
})

test('a price in points and stored value is taken beside the money, also while the payment is only promised', () => {
  const before = memberOf(1)!
  const exchange = (unpaid: boolean) => book({ kind: 'jfmall', member, unpaid, lines: [line(1, 3, { moved: 0 })], also: { money: 5, points: 100 }, payments: [{ key: 'wxPay', value: 3 }], points: 7 })
  const [bill, promised] = [exchange(false), exchange(true)]
  // Both bills take their 5 yuan and 100 points at once, but only the paid one gives its 7 points:
  // 200 less 7 are 193.
  expect([Number(before.money) - Number(memberOf(1)!.money), Number(before.points) - Number(memberOf(1)!.points)]).toEqual([1000, 193_00])
  // `undo` is handed over without its ledger and gets the index as a second argument, so it must
  // not depend on `this` or give a second argument a meaning.
  booked((ledger) => [bill, promised].forEach(ledger.undo))
  expect(memberOf(1)).toEqual(before)
  expect(() => book({ kind: 'jfmall', member, also: { points: 1e6 } })).toThrow('积分不足')
})

test('an order is paid for with its freight', () => {
  // The lines add up to 3 and the payment is 7.55; the audit accepts the bill because the freight
  // of 4.55 in its data makes up the difference.
  book({ kind: 'wxmall', member, lines: [line(1, 3, { moved: 0 })], payments: [{ key: 'wxPay', value: 7.55 }], data: { freight: 4.55 } })
  expect(checkLedger(db)).toEqual([])
})

test('a coupon can\'t be used before it begins', () => {
  const coupon = addRecord(db, 'coupon', { cou_title: '五月券', cou_dateType: 1, cou_startTime: now + 1000, cou_endTime: now + 2000 }, { now })
  booked((ledger) => ledger.issueCoupon(coupon, 1))
  const named = (at: number) => couponsToUse(db, 1, at).filter(({ name }) => name === '五月券')
  expect([now, now + 1500, now + 2500].map((at) => named(at).length)).toEqual([0, 1, 0])
  // Looking ahead finds the coupon's id, but the booking happens at `now`, before the coupon
  // begins, and must be refused by the ledger's own check.
  expect(() => book({ kind: 'couponCheck', member, usedCoupon: named(now + 1500)[0]!.id })).toThrow('优惠券')
})

describe('a fault in the books', () => {
  test.each([
    ['a bill that is not paid for', `UPDATE documents SET due = due + 100 WHERE kind = 'consume'`],
    ['a debt paid twice', `UPDATE documents SET settled = settled + open + 1 WHERE kind = 'erpIn' AND open > 0`],
    ['stock below nothing', `UPDATE stock SET quantity = -1`],
    ['a depot deleted with its stock', `DELETE FROM records WHERE kind = 'depot'`],
  ])('is refused by the tables: %s', (_, fault) => expect(() => db.transaction(() => db.prepare(fault).run())).toThrow(/constraint failed/))

  // These faults satisfy every constraint of the tables and show only when documents, lines and
  // stock changes are compared. The rehearsal takes each one back, so the next case starts from
  // sound books. An update that finds no row breaks nothing, so the cases need the bills booked by
  // the tests above.
  test.each([
    ['a debt was not settled by payments', `UPDATE documents SET settled = settled + open WHERE kind = 'erpIn' AND open > 0`],
    ['a payment went further than its amount, or to somebody else', `UPDATE documents SET party = ${supplier} WHERE kind = 'erpRepayment'`],
    ['more came back than there was', `UPDATE lines SET quantity = quantity * 100 WHERE origin IS NOT NULL`],
    ['a line moved something else than it says', `UPDATE lines SET quantity = quantity + 1 WHERE depot = ${back}`],
    // A sale that took 10 too many, a purchase in another depot, a transfer the wrong way round.
    ['the stock did not change as the lines say', `UPDATE stock_changes SET amount = amount - 10 WHERE document = (SELECT max(document) FROM stock_changes JOIN documents ON documents.id = document WHERE kind = 'consume' AND state = 1)`],
    ['the stock did not change as the lines say', `UPDATE lines SET depot = ${front} WHERE depot = ${back} AND document IN (SELECT id FROM documents WHERE kind = 'erpIn')`],
    ['the stock did not change as the lines say', `UPDATE lines SET depot = target, target = depot WHERE target IS NOT NULL`],
    ['an undone bill still gives or takes', `UPDATE documents SET state = 3 WHERE kind = 'consume'`],
    ['stock lies where no list shows it', `DELETE FROM goods WHERE id = ${goods}`],
    ['a gift was credited that nobody had promised, or twice', `UPDATE instalments SET credited = NULL`],
  ])('is found by the audit: %s', (name, fault) => db.transaction(() => db.rehearse(() => {
    db.prepare(fault).run()
    expect(checkLedger(db).join()).toContain(name)
  })))
})
