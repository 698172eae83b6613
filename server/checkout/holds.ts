import { formatAmount } from '#shared/amount.ts'
import type { Context } from '../http/serve.ts'
import { refuse } from '../kit/refuse.ts'
import type { Booking } from '../ledger/booking.ts'
import { kinds } from '../ledger/kinds.ts'
import type { LedgerMember } from '../ledger/ledger.ts'
import { piecesOf } from '../ledger/stock.ts'

// From the moment at which the server has prepared a sale, what the customer pays for and with is hers, until there is a
// bill or she has taken too long. A till is not in its own way: its cashier knows what has become of the last customer.

/** Seconds that she has. */
const patience = 300

export interface Reserved {
  store: number
  booking: Booking
  /** The rows of the cart that she pays for. */
  rows: number[]
  /** What else is sold only once, such as the fuel that a pump shows. */
  once?: string
}

/** The sales that customers are paying for at other tills. One whose cart was emptied is off. */
export function salesElsewhere({ db, session, now }: Context) {
  return db.sql.all`SELECT store, data FROM snapshots WHERE at > ${now - patience} AND session <> ${session}
    AND NOT EXISTS (SELECT 1 FROM bills WHERE snapshot = snapshots.id)
    AND NOT EXISTS (SELECT 1 FROM json_each(data, '$.rows') WHERE value NOT IN (SELECT id FROM cart_rows))`
    .map(({ store, data }): Reserved => ({ ...JSON.parse(String(data)), store: Number(store) }))
}

/** Refuses what somebody else is just paying for. */
export function checkReserved({ rows, once }: Pick<Reserved, 'rows' | 'once'>, context: Context) {
  const isSame = (other: Reserved) => other.rows.some((id) => rows.includes(id)) || (once !== undefined && other.once === once)
  if (salesElsewhere(context).some(isSame)) refuse('另一台收银机正在收这笔款，请先核对，以免重复收款')
}

/** What the store's customers at other tills take off the shelf. */
export function reservedStock(context: Context) {
  return piecesOf(salesElsewhere(context).flatMap(({ store, booking }) =>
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

/** What a member can spend here; with the rest she is just paying elsewhere. */
export function purseOf({ id, money, points }: LedgerMember, context: Context) {
  const sales = salesElsewhere(context)
  const spent = spentOf(id, sales)
  return {
    money: formatAmount(money - spent.money),
    points: formatAmount(points - spent.points),
    coupons: sales.flatMap(({ booking }) => booking.member?.id === id ? booking.usedCoupon ?? [] : []),
  }
}

/** Refuses to take what a member has, but is just paying with elsewhere. */
export function checkPurse(member: LedgerMember, account: 'money' | 'points', taken: number, context: Context) {
  if (taken <= member[account] && taken > purseOf(member, context)[account]) refuse('该会员正在另一台收银机付款，请稍后再试')
}
