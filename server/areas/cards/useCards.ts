import type { Context } from '../../http/serve.ts'
import type { Row } from '../../kit/database.ts'
import { ids, records } from '../../kit/input.ts'
import { refuse } from '../../kit/refuse.ts'
import { dateTime, startOfPeriod } from '../../kit/times.ts'

/** Uses or minutes in a member's hands. */
export interface Card {
  id: number
  member: number
  goods: number
  specification: number
  name: string
  specification_name: string
  remaining: number
  /** In hundredths, of one. */
  price: number
  starts: number
  ends: number
  limit_period: number
  limit_count: number
  code: string
  timer_start: number
  timer_end: number
  overtime: number
}

type Unit = 'count' | 'minute'

/** What she still holds or owes, what ends first before the rest. */
export function cardsOf(member: number, unit: Unit, { db }: Context) {
  return db.sql.all`SELECT * FROM cards WHERE member = ${member} AND unit = ${unit} AND (remaining > 0 OR overtime > 0 OR timer_start > 0)
    ORDER BY ends, id` as Row[] as Card[]
}

export function cardWith(column: 'id' | 'code', value: string | number, unit: Unit, { db }: Pick<Context, 'db'>) {
  return db.prepare(`SELECT * FROM cards WHERE ${column} = ? AND unit = ?`).get(value, unit) as Row as Card | undefined
}

/** What a page tells of a member's cards, each with its card. */
export function rowsWithCards<Told>(rows: unknown, unit: Unit, member: { id: number }, context: Context) {
  const found = records<Told>(rows).map((row) => {
    const card = cardWith('id', ids(row)[0]!, unit, context)
    return card?.member === member.id ? { row, card } : refuse('会员没有这张卡')
  })
  // Each is judged by itself: together they could take more than a card allows.
  return new Set(found.map(({ card }) => card.id)).size === found.length ? found : refuse('同一张卡不能重复提交')
}

export const cardName = ({ name, specification_name }: Card) => [name, specification_name].filter(Boolean).join(' ')

const periods: Record<number, string> = { 2: '本年', 3: '本季度', 4: '本月', 5: '本周', 6: '今天' }

/** Why the period's limit doesn't allow so many more uses. */
export function overLimit({ id, limit_period, limit_count }: Card, uses: number, { db, now }: Pick<Context, 'db' | 'now'>) {
  if (limit_period === 1 || !limit_count) return
  const { used } = db.sql.get`SELECT coalesce(-sum(amount), 0) used FROM card_changes
    WHERE card = ${id} AND type = 3 AND at >= ${startOfPeriod(now, limit_period)} AND bill IN (SELECT id FROM bills WHERE state <> 3)`!
  const left = Math.max(limit_count - Number(used), 0)
  return uses > left ? `${periods[limit_period] ?? '今天'}最多使用${limit_count}次，还可使用${left}次` : undefined
}

/** Why nothing can be taken from a card. A session that a timer measures may outlast it. */
export function whyClosed({ starts, ends, timer_start }: Card, { now }: Context) {
  const moment = timer_start || now
  return ends <= moment ? '已过期' : starts > moment ? `从${dateTime(starts)}起可用` : undefined
}

/** Why so many uses can't be taken from a card. */
export function whyNotUsable(card: Card, uses: number, context: Context) {
  return whyClosed(card, context) ?? (uses > card.remaining ? `只剩${card.remaining}次` : overLimit(card, uses, context))
}
