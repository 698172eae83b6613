import { formatAmount, sumOf } from '#shared/amount.ts'
import { shareMinutes } from '#shared/minutes.ts'
import type { TimeCard } from '#store/deductDuration.ts'
import type { Sold } from '../../checkout/scenes.ts'
import type { Context } from '../../http/serve.ts'
import type { Database } from '../../kit/database.ts'
import { whole } from '../../kit/input.ts'
import { refuse } from '../../kit/refuse.ts'
import type { CardChange } from '../../ledger/booking.ts'
import type { LedgerMember } from '../../ledger/ledger.ts'
import { cardName, rowsWithCards, whyClosed, type Card } from './useCards.ts'

// Time is taken from the cards of a service as far as they hold it. The rest is overtime: its card remembers it until it is paid for.

/** How long a session was that has ended. */
export const minutesTimed = ({ timer_start, timer_end }: Card) => timer_end ? Math.max(Math.ceil((timer_end - timer_start) / 60), 1) : 0

/** The cashier says how long it was. A timer that was forgotten counts for less, never for more. */
function stayOf(card: Card, row: TimeCard) {
  const minutes = whole(row.mtr_deduct_duration)
  return card.timer_end ? Math.min(minutes, minutesTimed(card)) : minutes
}

/** The clock ran on the wrong card: the cashier has set this very session to 0. */
export const isDropped = (card: Card, row: TimeCard) =>
  card.timer_end > 0 && whole(row.mrt_end_counting) === card.timer_end && !whole(row.mtr_deduct_duration)

/** Whether the page's list shows the card as it is. */
const isCurrent = (card: Card, row: TimeCard) => whole(row.mtr_duration) === card.remaining && whole(row.mtr_owed_duration) === card.overtime

type Use = ReturnType<typeof usesOf>[number]

/** What a page tells of a member's stay, and what each of her cards gives for it. */
export function usesOf(told: unknown, member: LedgerMember, context: Context) {
  const rows = rowsWithCards<TimeCard>(told, 'minute', member, context).map((each) => ({ ...each, service: cardName(each.card) }))
  const changed = rows.filter(({ card, row }) => !isCurrent(card, row))
  return shareMinutes(rows.map((each) => {
    const { card, row, service } = each
    // When a card of the service has changed since the page has read them, the minutes may have been taken already.
    const stale = changed.find((other) => other.card === card) ?? changed.find((other) => other.service === service)
    const stay = stale ? 0 : stayOf(card, row)
    return { ...each, stale: stale?.card, stay, held: whyClosed(card, context) ? 0 : card.remaining, used: card.overtime + stay }
  }))
}

export function takeMinutes({ card, row, stay, taken, beyond }: Use, context: Context): CardChange[] {
  // What costs nothing can't be paid for, and would be owed for ever.
  context.db.sql.run`UPDATE cards SET overtime = ${card.price ? beyond : 0} WHERE id = ${card.id}`
  if (stay || isDropped(card, row)) stopTimer(card.id, card.timer_start, context.db)
  return taken ? [{ card: card.id, amount: -taken, note: beyond ? `另有${beyond}分钟超时` : '' }] : []
}

/** A session that has begun since goes on. */
function stopTimer(id: number, start: number, { sql }: Database) {
  sql.run`UPDATE cards SET timer_start = 0, timer_end = 0 WHERE id = ${id} AND timer_start = ${start} AND timer_end > 0`
}

interface Excess {
  card: number
  start: number
  /** What is no longer owed. */
  minutes: number
}

/** Overtime is billed like a service. Minutes that the cards of the service still hold go with it. */
export function overtimeSale(told: unknown, context: Context, member: LedgerMember): Sold {
  const uses = usesOf(told, member, context)
  const excesses = uses.filter(({ beyond }) => beyond)
  if (!excesses.length) refuse('没有需要结算的超时')
  const settled = uses.filter(({ service, used, taken }) => (used || taken) && excesses.some((excess) => excess.service === service))
  const lines = excesses.map(({ card: { goods, specification, name, specification_name, price }, beyond }) => ({
    goods, specification, name: `${name}超时`, specificationName: specification_name,
    quantity: beyond, listPrice: price / 100, price: price / 100, total: formatAmount(beyond * price / 100),
  }))
  return {
    kind: 'deductDuration',
    due: sumOf(lines.map(({ quantity, price }) => quantity * price)),
    lines,
    cards: settled.flatMap(({ card: { id }, taken }) => taken ? [{ card: id, amount: -taken, atMost: true }] : []),
    once: `overtime ${member.id}`,
    // The card pays for what is owed before it pays for this stay.
    data: { overtime: settled.map(({ card, stay, beyond }): Excess => ({ card: card.id, start: stay && card.timer_start, minutes: Math.max(beyond, card.overtime) })) },
  }
}

export function settleOvertime(excesses: Excess[], { db }: Context) {
  for (const { card, start, minutes } of excesses) {
    db.sql.run`UPDATE cards SET overtime = max(overtime - ${minutes}, 0) WHERE id = ${card}`
    stopTimer(card, start, db)
  }
}
