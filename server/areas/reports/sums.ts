import { formatAmount } from '#shared/amount.ts'
import type { Database } from '../../kit/database.ts'
import type { PageQuery } from '../../kit/input.ts'
import { allOf, pageOfRows, type Condition } from '../../kit/lists.ts'
import type { Day } from './days.ts'

/** What a report adds up: the amounts of rows, each at its time. */
export interface Counted {
  from: string
  at: string
  amount: string
  conditions: Condition[]
}

export interface Ranked extends Counted {
  /** Whose amounts are compared, and what they are called. */
  by: string
  name: string
}

export function sumsOf(db: Database, days: Day[], { from, at, amount, conditions }: Counted) {
  const [matching, ...values] = allOf(conditions)
  const sums = new Map(db.prepare(`SELECT day.key day, total(${amount}) sum FROM json_each(?) day CROSS JOIN ${from}
    WHERE ${at} >= day.value ->> 'start' AND ${at} < day.value ->> 'end' AND ${matching} GROUP BY day.key`)
    .all(JSON.stringify(days), ...values).map(({ day, sum }) => [day, sum]))
  return days.map((_, index) => formatAmount(sums.get(index)))
}

/** The largest sums come first. */
export function rankingOf(db: Database, days: Day[], { from, at, amount, conditions, by, name }: Ranked, query: PageQuery) {
  const { rows, page } = pageOfRows(db, { columns: `${name} name, total(${amount}) sum`, from, group: by, order: `sum DESC, ${by}` }, [
    [`${at} >= ? AND ${at} < ?`, days[0]!.start, days.at(-1)!.end],
    ...conditions,
  ], query)
  return { list: rows.map((row) => ({ name: String(row.name), sum: formatAmount(row.sum) })), page }
}
