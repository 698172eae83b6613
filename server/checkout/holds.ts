import { formatAmount } from '#shared/amount.ts'
import type { Context } from '../http/serve.ts'
import type { Database } from '../kit/database.ts'
import { refuse } from '../kit/refuse.ts'
import type { Booking } from '../ledger/booking.ts'
import { kinds } from '../ledger/kinds.ts'
import type { LedgerMember } from '../ledger/ledger.ts'
import { piecesOf } from '../ledger/stock.ts'

// From the moment at which the server has prepared a sale, what the customer pays for and with is hers, until there is a
// bill or she has taken too long; she has as long again once her code is charged. Until then a till is not in its own way:
// its cashier knows what has become of the last customer, and so does who takes over from her.

/** Seconds that she has. */
export const patience = 300

/** A request that may be about a sale that is paid anew or charged: that is not in its own way. */
export type Paying = Context & { sale?: number }

export interface Reserved {
  store: number
  booking: Booking
  /** The rows of the cart that she pays for. */
  rows: number[]
  /** What else is sold only once, such as the fuel that a pump shows. */
  once?: string
}

/** The other sales that customers are paying for. One whose cart was emptied is off. */
export function otherSales({ db, session, now, sale = 0 }: Paying) {
  return db.sql.all`SELECT store, data FROM snapshots WHERE at > ${now - patience} AND id <> ${sale}
    AND (session IN (SELECT token FROM sessions WHERE token <> ${session}) OR EXISTS (SELECT 1 FROM pay_orders WHERE snapshot = snapshots.id AND state <> 'closed'))
    AND NOT EXISTS (SELECT 1 FROM documents WHERE snapshot = snapshots.id)
    AND (data ->> '$.rows[0]' IS NULL OR EXISTS (SELECT 1 FROM json_each(data, '$.rows') WHERE value IN (SELECT id FROM cart_rows)))`
    .map(({ store, data }): Reserved => ({ ...JSON.parse(String(data)), store: Number(store) }))
}

/** Refuses what somebody is just paying for. */
export function checkReserved({ rows, once }: Pick<Reserved, 'rows' | 'once'>, context: Paying) {
  const isSame = (other: Reserved) => other.rows.some((id) => rows.includes(id)) || (once !== undefined && other.once === once)
  if (otherSales(context).some(isSame)) refuse('这笔款正在收取，请先核对，以免重复收款')
}

/** Refuses what another sale has been billed for after the document that was the newest then: what lies in a cart is on one bill. */
export function checkUnbilled({ rows, newest }: Pick<Reserved, 'rows'> & { newest: number }, { sql }: Database) {
  const bill = sql.get`SELECT code FROM documents JOIN snapshots ON snapshots.id = snapshot JOIN json_each(snapshots.data, '$.rows') sold
    WHERE documents.id > ${newest} AND sold.value IN (SELECT value FROM json_each(${JSON.stringify(rows)}))`
  if (bill) refuse(`这些商品已在单据${bill.code}结账，请勿重复收款`)
}

/** What the store's other customers who are just paying take off the shelf. */
export function reservedStock(context: Paying) {
  return piecesOf(otherSales(context).flatMap(({ store, booking }) =>
    store === context.store && kinds[booking.kind].stock === 'out' ? booking.lines ?? [] : []))
}

/** What sales take from a member's purse: her own, and those of who pays with her card. */
export function spentOf(purse: number, sales: Reserved[]) {
  const spent = { money: 0, points: 0 }
  for (const { booking: { member, payments = [], also } } of sales) {
    if (member?.id === purse) {
      spent.money += also?.money ?? 0
      spent.points += also?.points ?? 0
    }
    for (const { key, value, points = 0, from = member?.id } of payments) {
      if (from !== purse) continue
      if (key === 'rechargePay') spent.money += value
      if (key === 'pointPay') spent.points += points
    }
  }
  return spent
}

/** What a member can spend; with the rest she is just paying for something else. */
export function purseOf({ id, money, points }: LedgerMember, context: Paying) {
  const sales = otherSales(context)
  const spent = spentOf(id, sales)
  // A till that has lost a sale and begun anew holds as much again.
  return {
    money: formatAmount(Math.max(money - spent.money, 0)),
    points: formatAmount(Math.max(points - spent.points, 0)),
    coupons: sales.flatMap(({ booking }) => booking.member?.id === id ? booking.usedCoupon ?? [] : []),
  }
}

/** Refuses to take what a member has, but is just paying with. */
export function checkPurse(member: LedgerMember, account: 'money' | 'points', taken: number, context: Context) {
  if (taken <= member[account] && taken > purseOf(member, context)[account]) refuse('该会员有一笔付款还没有完成，请稍后再试')
}
