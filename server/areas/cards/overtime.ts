import { formatAmount, sumOf } from '#shared/amount.ts'
import type { TimeCard } from '#store/deductDuration.ts'
import type { Sold } from '../../checkout/scenes.ts'
import type { Context } from '../../http/serve.ts'
import type { Database } from '../../kit/database.ts'
import { whole } from '../../kit/input.ts'
import { refuse } from '../../kit/refuse.ts'
import type { CardChange } from '../../ledger/booking.ts'
import type { LedgerMember } from '../../ledger/ledger.ts'
import { rowsWithCards, whyClosed, type Card } from './useCards.ts'

// Time is taken from a card as far as the card holds it. The rest is overtime: the card remembers it until it is paid for.

/** How long a session was that has ended. */
export const minutesTimed = ({ timer_start, timer_end }: Card) => timer_end ? Math.max(Math.ceil((timer_end - timer_start) / 60), 1) : 0

/** The cashier says how long it was. A timer that was forgotten counts for less, never for more. */
function stayOf(card: Card, row: TimeCard) {
  const minutes = whole(row.mtr_deduct_duration)
  return card.timer_end ? Math.min(minutes, minutesTimed(card)) : minutes
}

export const minutesHeld = (card: Card, context: Context) => whyClosed(card, context) ? 0 : card.remaining

/** The clock ran on the wrong card: the cashier has set this very session to 0. */
export const isDropped = (card: Card, row: TimeCard) =>
  card.timer_end > 0 && whole(row.mrt_end_counting) === card.timer_end && !whole(row.mtr_deduct_duration)

/** Whether the page's list shows the card as it is. */
export const isCurrent = (card: Card, row: TimeCard) => whole(row.mtr_duration) === card.remaining && whole(row.mtr_owed_duration) === card.overtime

export function takeMinutes(card: Card, row: TimeCard, context: Context): CardChange[] {
  const stay = stayOf(card, row)
  const minutes = card.overtime + stay
  const taken = Math.min(minutes, minutesHeld(card, context))
  // What costs nothing can't be paid for, and would be owed for ever.
  context.db.sql.run`UPDATE cards SET overtime = ${card.price ? minutes - taken : 0} WHERE id = ${card.id}`
  if (stay || isDropped(card, row)) stopTimer(card.id, card.timer_start, context.db)
  return taken ? [{ card: card.id, amount: -taken, note: minutes > taken ? `另有${minutes - taken}分钟超时` : '' }] : []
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

/** Overtime is billed like a service. Minutes that the card still holds go with it. */
export function overtimeSale(rows: unknown, context: Context, member: LedgerMember): Sold {
  const excesses = rowsWithCards<TimeCard>(rows, 'minute', member, context).flatMap(({ row, card }) => {
    // When the page's list is older than the card, the minutes have been taken since and what is left is owed.
    const stay = isCurrent(card, row) ? stayOf(card, row) : 0
    const held = minutesHeld(card, context)
    const minutes = card.overtime + stay - held
    return minutes > 0 ? [{ card, stay, held, minutes, price: card.price / 100 }] : []
  })
  if (!excesses.length) refuse('没有需要结算的超时')
  return {
    kind: 'deductDuration',
    due: sumOf(excesses.map(({ minutes, price }) => minutes * price)),
    lines: excesses.map(({ card: { goods, specification, name, specification_name }, minutes, price }) => ({
      goods, specification, name: `${name}超时`, specificationName: specification_name, quantity: minutes, listPrice: price, price, total: formatAmount(minutes * price),
    })),
    cards: excesses.flatMap(({ card: { id }, held }) => held ? [{ card: id, amount: -held, atMost: true }] : []),
    once: `overtime ${member.id}`,
    // The card pays for what is owed before it pays for this stay.
    data: { overtime: excesses.map(({ card, stay, minutes }): Excess => ({ card: card.id, start: stay && card.timer_start, minutes: Math.max(minutes, card.overtime) })) },
  }
}

export function settleOvertime(excesses: Excess[], { db }: Context) {
  for (const { card, start, minutes } of excesses) {
    db.sql.run`UPDATE cards SET overtime = max(overtime - ${minutes}, 0) WHERE id = ${card}`
    stopTimer(card, start, db)
  }
}
