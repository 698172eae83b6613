import type { Database, Row } from '../kit/database.ts'
import { findRecord } from '../kit/records.ts'
import { refuse } from '../kit/refuse.ts'
import { moveRow } from '../kit/rows.ts'
import { hundredths, yuan } from './amounts.ts'
import { changeBalance, credit, issueCoupon, useCoupon, type Cause } from './balances.ts'
import type { Booking, CardChange, Gains, Line, Payment } from './booking.ts'
import { askFor, earn, type Earning, type Withdrawal } from './earnings.ts'
import { codeOf, kinds, type DocumentKind } from './kinds.ts'
import { linesByDepot, moveGoods } from './stock.ts'
import { checkReturned, settle } from './trade.ts'
import { undo } from './undo.ts'

/** Where, by whom and when something is booked. */
export interface Desk {
  store: number
  account: { id: number }
  now: number
}

export interface Books {
  db: Database
  desk: Desk
}

export interface LedgerMember {
  id: number
  card: string
  name: string
  status: number
  level: number
  ends: number
  money: number
  points: number
}

export type Ledger = ReturnType<typeof openLedger>

/** A customer's bill when its payment is complete. */
export interface PaidBill {
  id: number
  kind: DocumentKind
  /** The member's id, and the level that she had until then. */
  member?: number
  level?: number
  staff: number
  /** What was paid. */
  real: number
  /** She has consumed, not only topped up or been given something. */
  consumption: boolean
  lines: { id: number; goods: number; specification: number; name: string; quantity: number; total: number }[]
  /** What it gave. Uses and minutes that were sold say what was paid for them. */
  gains: Gains
}

type Reaction = (bill: PaidBill, desk: Desk & { db: Database; ledger: Ledger }) => void

const reactions: Reaction[] = []

/**
 * Lets a subject react to a paid bill, but for those that a reaction has made. What fails is undone and logged, and the bill
 * stands: the customer has paid. A sale is rehearsed before it is paid, so this runs twice.
 */
export function whenPaid(react: Reaction) {
  reactions.push(react)
}

/** What a bill takes is gone at once, also while its payment is only promised. */
const isUse = ({ amount }: CardChange) => amount < 0

/** The only way to write documents and whatever they change. Call it within a transaction: a refusal must undo everything. */
export function openLedger(db: Database, desk: Desk) {
  const { sql } = db
  const books = { db, desk }
  let reacting = false

  function findMember(id: unknown): LedgerMember {
    const row = sql.get`SELECT * FROM members WHERE id = ${Number(id) || 0} AND status <> 0` ?? refuse('会员不存在')
    const { card, called, status, level, ends, money, points } = row as Record<string, any>
    return { id: Number(row.id), card: card ?? '', name: called, status, level, ends, money: yuan(money), points: yuan(points) }
  }

  function book(booking: Booking) {
    const { kind, member, party, lines = [], payments = [], staff = 0, also, money, points, growth, cards = [], coupons, instalments } = booking
    const partyKind = kinds[kind].party
    if (partyKind && !findRecord(db, partyKind, party, desk.store)) refuse(partyKind === 'supplier' ? '供货商不存在' : '客户不存在')
    const gains: Gains = { money, points, growth, cards: cards.filter((change) => !isUse(change)), coupons, instalments }
    const { id, code, real } = addDocument(booking, gains)

    const cause = { member: member?.id, bill: id, kind }
    for (const payment of payments) if (hundredths(payment.value)) takePayment(payment, cause, member?.name)
    for (const account of ['money', 'points'] as const) {
      if (also?.[account]) changeBalance(books, account, { amount: -also[account], note: '随单扣除' }, cause)
    }
    for (const line of lines) {
      for (const part of linesByDepot(books, kind, line)) addLine(id, part, moveGoods(books, kind, part, id))
    }
    checkReturned(books, booking)
    settle(books, id, booking)
    if (booking.usedCoupon) useCoupon(books, booking.usedCoupon, cause)
    credit(books, { cards: cards.filter(isUse) }, cause)
    if (!booking.unpaid && !partyKind) gain({ id, kind, member: member?.id, staff, real, gains })
    return { id, code }
  }

  /** Writes the document itself, if its amounts agree. What an unpaid one will give waits in it. */
  function addDocument({ kind, member, party, origin, lines = [], payments = [], staff = 0, also, ...booking }: Booking, gains: Gains) {
    const onAccount = kinds[kind].party && kinds[kind].stock
    const real = payments.reduce((sum, { value }) => sum + hundredths(value), hundredths(booking.paid))
    const [rule, coupon, day, rounding] = [booking.ruleDiscount, booking.couponDiscount, booking.dayDiscount, booking.rounding].map(hundredths)
    const due = booking.due !== undefined ? hundredths(booking.due) : onAccount ? lines.reduce((sum, { total }) => sum + hundredths(total), 0) : real
    if (!onAccount && due !== real + rule! + coupon! + day! + rounding!) refuse('付款金额与应付金额不符')

    const id = Number(sql.get`SELECT coalesce(max(id), 0) + 1 id FROM documents`!.id)
    const code = codeOf(db, { ...desk, kind, id })
    sql.run`INSERT INTO documents (id, code, kind, store, member, card, name, party, origin, operator, staff, at, due, rule_discount, coupon_discount,
      day_discount, rounding, real, cash_received, cash_returned, state, note, snapshot, data)
      VALUES (${id}, ${code}, ${kind}, ${desk.store}, ${member?.id ?? null}, ${member?.card ?? ''}, ${member?.name ?? ''}, ${party ?? null}, ${origin ?? null},
      ${desk.account.id}, ${staff}, ${desk.now}, ${due}, ${rule!}, ${coupon!}, ${day!}, ${rounding!},
      ${real}, ${hundredths(booking.cashReceived)}, ${hundredths(booking.cashReturned)}, ${booking.unpaid ? 4 : 1}, ${booking.note ?? ''},
      ${booking.snapshot ?? null}, ${JSON.stringify({ ...booking.data, also, ...(booking.unpaid && { gains }) })})`
    return { id, code, real: yuan(real) }
  }

  function takePayment({ key, value, points = 0, from, order = '' }: Payment, cause: Cause, name = '') {
    sql.run`INSERT INTO payments (document, method, amount, points, payer, order_code)
      VALUES (${cause.bill}, ${key}, ${hundredths(value)}, ${hundredths(points)}, ${from ?? null}, ${order})`
    const payer = { ...cause, member: from ?? cause.member }
    const by = from ? `副卡${name}` : ''
    if (key === 'rechargePay') changeBalance(books, 'money', { amount: -value, note: by }, payer)
    if (key === 'pointPay') changeBalance(books, 'points', { amount: -points, note: `${by}积分支付` }, payer)
  }

  /** The payment of an unpaid bill has been confirmed. */
  function confirm(id: number) {
    const bill = sql.get`SELECT kind, member, staff, real, data FROM bills WHERE id = ${id} AND state = 4` as Row | undefined
    if (!bill) return
    const { gains, ...data } = JSON.parse(bill.data)
    sql.run`UPDATE documents SET state = 1, data = ${JSON.stringify(data)} WHERE id = ${id}`
    gain({ id, kind: bill.kind, member: bill.member ?? undefined, staff: bill.staff, real: yuan(bill.real), gains })
  }

  function gain({ id, kind, member, gains, ...paid }: Omit<PaidBill, 'level' | 'consumption' | 'lines'>) {
    const level = member && Number(sql.get`SELECT level FROM members WHERE id = ${member}`!.level)
    credit(books, gains, { member, bill: id, kind })
    if (reacting) return
    const lines = sql.all`SELECT id, goods, specification, trim(name || ' ' || specification_name) name, quantity / 100.0 quantity, total / 100.0 total FROM lines WHERE document = ${id} ORDER BY id` as unknown as PaidBill['lines']
    const bill: PaidBill = { ...paid, id, kind, member, level, consumption: Boolean(kinds[kind].consumption), lines, gains }
    reacting = true
    try {
      for (const react of reactions) db.attempt(() => react(bill, { ...desk, db, ledger }))
    } finally {
      reacting = false
    }
  }

  /** Adds to what a bill gives, and to what is known of it. */
  function give(id: number, gains: Gains, data: object = {}) {
    const { kind, member, data: known } = (sql.get`SELECT kind, member, data FROM bills WHERE id = ${id} AND state = 1` ?? refuse('单据不存在或已撤单')) as Row
    credit(books, gains, { kind, member: member ?? undefined, bill: id })
    sql.run`UPDATE documents SET data = ${JSON.stringify({ ...JSON.parse(known), ...data })} WHERE id = ${id}`
  }

  function addLine(document: number, line: Line, moved: number) {
    sql.run`INSERT INTO lines (document, goods, specification, name, specification_name, code, depot, target, quantity, moved, list_price, price, cost, total,
      package, package_name, package_price, package_quantity, origin, note, data)
      VALUES (${document}, ${line.goods}, ${line.specification ?? 0}, ${line.name}, ${line.specificationName ?? ''}, ${line.code ?? ''},
      ${line.depot ?? null}, ${line.target ?? null}, ${hundredths(line.quantity)}, ${hundredths(moved)},
      ${hundredths(line.listPrice)}, ${hundredths(line.price)}, ${hundredths(line.cost)}, ${hundredths(line.total)},
      ${line.package?.id ?? 0}, ${line.package?.name ?? ''}, ${hundredths(line.package?.price)}, ${hundredths(line.package?.quantity)},
      ${line.origin ?? null}, ${line.note ?? ''}, ${JSON.stringify(line.data ?? {})})`
  }

  /** The refund that a return on account has left open is paid. */
  function clear(id: number) {
    const { changes } = sql.run`UPDATE documents SET settled = settled + open WHERE id = ${id} AND store = ${desk.store} AND kind IN ('erpOut', 'erpSaleReturn') AND open > 0`
    if (!changes) refuse('该退货单已结清')
  }

  /** Pays what was asked for and approved, once: to her stored value by a bill, otherwise outside the books. */
  function payOut(withdrawal: number) {
    const { way, member, amount } = sql.get`SELECT way, member, amount FROM withdrawals WHERE id = ${withdrawal}` ?? refuse('提现申请不存在')
    const bill = way === 'balance' ? book({ kind: 'take', member: findMember(member), money: [{ amount: yuan(amount), bought: true }] }).id : null
    moveRow(db, 'withdrawals', withdrawal, { from: 2, to: 3 }, { bill, ended: desk.now })
  }

  const ledger = {
    member: findMember,
    book,
    confirm,
    give,
    undo: (bill: number) => undo(books, bill),
    clear,
    /** Gives a coupon to a member, or issues its code for somebody who will take it. */
    issueCoupon: (coupon: number, member?: number) => issueCoupon(books, coupon, { member }),
    earn: (earning: Earning) => earn(books, earning),
    askFor: (withdrawal: Withdrawal) => askFor(books, withdrawal),
    payOut,
  }
  return ledger
}
