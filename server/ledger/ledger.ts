import { randomInt } from 'node:crypto'
import { formatAmount } from '#shared/amount.ts'
import type { Database, Row } from '../kit/database.ts'
import { findRecord } from '../kit/records.ts'
import { refuse } from '../kit/refuse.ts'
import { setting } from '../kit/settings.ts'
import { after, billStamp } from '../kit/times.ts'
import { couponsToUse } from './coupons.ts'
import { kinds } from './kinds.ts'
import type { Booking, CardChange, Change, Gains, Line, Payment, StockChange } from './booking.ts'

// Amounts are yuan outside and whole hundredths in the tables.

/** Where, by whom and when something is booked. */
export interface Desk {
  store: number
  account: { id: number }
  now: number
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

/** Sums of larger amounts could not be read back exactly. */
const largest = 1e8

function hundredths(amount: number | undefined) {
  const exact = formatAmount(amount)
  return Math.abs(exact) < largest ? Math.round(exact * 100) : refuse('金额或数量过大')
}

const yuan = (amount: unknown) => Number(amount) / 100

const short = { money: '储值余额不足', points: '积分不足', growth: '成长值不足' }

export type Ledger = ReturnType<typeof openLedger>

/** A customer's bill when its payment is complete. */
export interface PaidBill {
  id: number
  kind: string
  /** The member's id, and the level that she had until then. */
  member?: number
  level?: number
  staff: number
  /** What was paid. */
  real: number
  gains: Gains
}

type Reaction = (bill: PaidBill, desk: Desk & { db: Database; ledger: Ledger }) => void

const reactions: Reaction[] = []

/** Lets a subject react to a paid bill. What fails is undone and logged, and the bill stands: the customer has paid. */
export function whenPaid(react: Reaction) {
  reactions.push(react)
}

/** The only way to write bills and whatever they change. Call it within a transaction: a refusal must undo everything. */
export function openLedger(db: Database, desk: Desk) {
  const { sql } = db

  function findMember(id: unknown): LedgerMember {
    const row = sql.get`SELECT * FROM members WHERE id = ${Number(id) || 0} AND status <> 0` ?? refuse('会员不存在')
    const { card, name, status, level, ends, money, points } = row as Record<string, any>
    return { id: Number(row.id), card: card ?? '', name, status, level, ends, money: yuan(money), points: yuan(points) }
  }

  function book(booking: Booking) {
    const payments = (booking.payments ?? []).filter(({ value }) => hundredths(value))
    const real = payments.reduce((sum, { value }) => sum + hundredths(value), 0)
    const [rule, coupon, day, rounding] = [booking.ruleDiscount, booking.couponDiscount, booking.dayDiscount, booking.rounding].map(hundredths)
    const due = booking.due === undefined ? real : hundredths(booking.due)
    if (due !== real + rule! + coupon! + day! + rounding!) refuse('付款金额与应付金额不符')

    const { money, points, growth, cards, coupons, instalments } = booking
    const gains: Gains = { money, points, growth, cards, coupons, instalments }
    const id = Number(sql.get`SELECT coalesce(max(id), 0) + 1 id FROM documents`!.id)
    const code = billCode(booking.kind, id)
    sql.run`INSERT INTO documents (id, code, kind, store, member, card, name, operator, staff, at, due, rule_discount, coupon_discount,
      day_discount, rounding, real, cash_received, cash_returned, state, note, snapshot, data)
      VALUES (${id}, ${code}, ${booking.kind}, ${desk.store}, ${booking.member?.id ?? null}, ${booking.member?.card ?? ''},
      ${booking.member?.name ?? ''}, ${desk.account.id}, ${booking.staff ?? 0}, ${desk.now}, ${due}, ${rule!}, ${coupon!}, ${day!}, ${rounding!},
      ${real}, ${hundredths(booking.cashReceived)}, ${hundredths(booking.cashReturned)}, ${booking.unpaid ? 4 : 1}, ${booking.note ?? ''},
      ${booking.snapshot ?? null}, ${JSON.stringify({ ...booking.data, ...(booking.unpaid && { gains }) })})`

    for (const payment of payments) takePayment(payment, booking, id)
    for (const line of booking.lines ?? []) addLine(id, line)
    for (const change of booking.stock ?? []) changeStock(change, booking.kind, id)
    if (booking.usedCoupon) useCoupon(booking.member?.id, booking.usedCoupon, id)
    if (!booking.unpaid) gain({ id, kind: booking.kind, member: booking.member?.id, staff: booking.staff ?? 0, real: yuan(real), gains })
    return { id, code }
  }

  function takePayment({ key, value, points = 0, order = '' }: Payment, { kind, member }: Booking, bill: number) {
    sql.run`INSERT INTO payments (document, method, amount, points, order_code) VALUES (${bill}, ${key}, ${hundredths(value)}, ${hundredths(points)}, ${order})`
    if (key === 'rechargePay') changeBalance(member?.id, 'money', { amount: -value }, kind, bill)
    if (key === 'pointPay') changeBalance(member?.id, 'points', { amount: -points, note: '积分支付' }, kind, bill)
  }

  /** The payment of an unpaid bill has been confirmed. */
  function confirm(id: number) {
    const bill = sql.get`SELECT kind, member, staff, real, data FROM bills WHERE id = ${id} AND state = 4` as Row | undefined
    if (!bill) return
    const { gains, ...data } = JSON.parse(bill.data)
    sql.run`UPDATE documents SET state = 1, data = ${JSON.stringify(data)} WHERE id = ${id}`
    gain({ id, kind: bill.kind, member: bill.member ?? undefined, staff: bill.staff, real: yuan(bill.real), gains })
  }

  function gain(paid: Omit<PaidBill, 'level'>) {
    const { id: bill, kind, member, gains } = paid
    const level = member && Number(sql.get`SELECT level FROM members WHERE id = ${member}`!.level)
    for (const account of ['money', 'points', 'growth'] as const) {
      const changes = gains[account] ?? []
      for (const each of typeof changes === 'number' ? [{ amount: changes }] : changes) changeBalance(member, account, each, kind, bill)
    }
    for (const card of gains.cards ?? []) changeCard(member, card, bill)
    for (const coupon of gains.coupons ?? []) giveCoupon(member, coupon, bill)
    for (const { account, amount, number, total, due } of gains.instalments ?? []) {
      if (amount) sql.run`INSERT INTO instalments (bill, account, amount, number, total, due) VALUES (${bill}, ${account}, ${hundredths(amount)}, ${number}, ${total}, ${due})`
    }
    for (const react of reactions) db.attempt(() => react({ ...paid, level }, { ...desk, db, ledger }))
  }

  function billCode(kind: string, id: number) {
    const prefix = setting(db, desk.store, `prefix_invoice_${kind}`) || kinds[kind]?.prefix || ''
    return `${prefix}${billStamp(desk.now)}${String(id % 10_000).padStart(4, '0')}`
  }

  function changeBalance(member: number | undefined, account: 'money' | 'points' | 'growth', { amount, source, note }: Change, kind: string, bill: number) {
    const difference = hundredths(amount)
    if (!difference) return
    if (!member) refuse('请先读取会员')
    const row = db.prepare(`UPDATE members SET ${account} = ${account} + ? WHERE id = ? AND ${account} + ? >= 0 RETURNING ${account} balance`)
      .get(difference, member, difference) ?? refuse(short[account])
    sql.run`INSERT INTO changes (member, account, amount, balance, bill, source, note, store, operator, at)
      VALUES (${member}, ${account}, ${difference}, ${row.balance!}, ${bill}, ${source ?? kinds[kind]?.name ?? kind}, ${note ?? ''},
      ${desk.store}, ${desk.account.id}, ${desk.now})`
  }

  function addLine(bill: number, line: Line) {
    sql.run`INSERT INTO lines (document, goods, specification, name, specification_name, code, quantity, list_price, price, cost, total,
      package, package_name, package_price, package_quantity, note)
      VALUES (${bill}, ${line.goods}, ${line.specification ?? 0}, ${line.name}, ${line.specificationName ?? ''}, ${line.code ?? ''},
      ${hundredths(line.quantity)}, ${hundredths(line.listPrice)}, ${hundredths(line.price)}, ${hundredths(line.cost)}, ${hundredths(line.total)},
      ${line.package?.id ?? 0}, ${line.package?.name ?? ''}, ${hundredths(line.package?.price)}, ${hundredths(line.package?.quantity)}, ${line.note ?? ''})`
  }

  function changeCard(member: number | undefined, change: CardChange, bill: number) {
    if (!member) refuse('请先读取会员')
    const card = 'card' in change ? change.card : cardFor(member, change)
    const { remaining } = sql.get`SELECT remaining FROM cards WHERE id = ${card} AND member = ${member}` ?? refuse('会员没有这张卡')
    const amount = 'atMost' in change ? Math.max(change.amount, -Number(remaining)) : change.amount
    if (amount === 0) return
    if (!Number.isInteger(amount) || amount >= largest) refuse('次数或时长不正确')
    const row = sql.get`UPDATE cards SET remaining = remaining + ${amount} WHERE id = ${card} AND remaining + ${amount} >= 0 RETURNING remaining`
      ?? refuse('剩余次数或时长不足')
    const type = 'card' in change ? 3 : change.byPackage ? 2 : 1
    sql.run`INSERT INTO card_changes (card, type, amount, remaining, bill, note, store, operator, at)
      VALUES (${card}, ${type}, ${amount}, ${row.remaining!}, ${bill}, ${change.note ?? ''}, ${desk.store}, ${desk.account.id}, ${desk.now})`
  }

  /** The card that already holds the same on the same terms, or an empty new one. */
  function cardFor(member: number, { unit, goods, specification = 0, name, specificationName = '', price, ends, limit }: Exclude<CardChange, { card: number }>) {
    const { period, count } = limit ?? { period: 1, count: 0 }
    const same = sql.get`SELECT id FROM cards WHERE member = ${member} AND unit = ${unit} AND goods = ${goods} AND specification = ${specification}
      AND ends = ${ends} AND limit_period = ${period} AND limit_count = ${count} AND price = ${hundredths(price)}`
    if (same) return Number(same.id)
    return Number(sql.run`INSERT INTO cards (member, unit, goods, specification, name, specification_name, remaining, price, ends,
      limit_period, limit_count, code, store, created)
      VALUES (${member}, ${unit}, ${goods}, ${specification}, ${name}, ${specificationName}, 0, ${hundredths(price)}, ${ends},
      ${period}, ${count}, ${checkOffCode()}, ${desk.store}, ${desk.now})`.lastInsertRowid)
  }

  function changeStock({ goods, specification = 0, depot = 0, amount }: StockChange, kind: string, bill: number) {
    const difference = hundredths(amount)
    if (!difference) return
    if (difference > 0) {
      sql.run`INSERT INTO stock (store, goods, specification, depot, quantity) VALUES (${desk.store}, ${goods}, ${specification}, ${depot}, 0) ON CONFLICT DO NOTHING`
    }
    const row = sql.get`UPDATE stock SET quantity = quantity + ${difference} WHERE store = ${desk.store} AND goods = ${goods}
      AND specification = ${specification} AND depot = ${depot} AND quantity + ${difference} >= 0 RETURNING quantity` ?? refuse('商品库存不足')
    sql.run`INSERT INTO stock_changes (store, goods, specification, depot, amount, quantity, document, source, operator, at)
      VALUES (${desk.store}, ${goods}, ${specification}, ${depot}, ${difference}, ${row.quantity!}, ${bill}, ${kind}, ${desk.account.id}, ${desk.now})`
  }

  function giveCoupon(member: number | undefined, id: number, bill: number) {
    const coupon = findRecord(db, 'coupon', id)
    if (!coupon) return
    const ends = String(coupon.cou_dateType) === '1' ? Number(coupon.cou_endTime) : after(desk.now, Number(coupon.cou_startDay), Number(coupon.cou_endDay))
    sql.run`INSERT INTO held_coupons (coupon, name, code, member, state, created, received, ends, given_by)
      VALUES (${id}, ${String(coupon.cou_title)}, ${checkOffCode()}, ${member ?? null}, 2, ${desk.now}, ${desk.now}, ${ends}, ${bill})`
  }

  function useCoupon(member: number | undefined, coupon: number, bill: number) {
    if (!couponsToUse(db, member ?? 0, desk.now).some(({ id }) => id === coupon)) refuse('优惠券已使用或已过期')
    sql.run`UPDATE held_coupons SET state = 3, used = ${desk.now}, bill = ${bill} WHERE id = ${coupon}`
  }

  const ledger = { member: findMember, book, confirm }
  return ledger
}

/** A number that is checked off by hand or by scanner, and that nobody can guess. */
const checkOffCode = () => String(randomInt(1e11, 1e12))
