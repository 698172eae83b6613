import { formatAmount } from '#shared/amount.ts'
import type { Paged } from '#store/operation.ts'
import type { Database } from '../../kit/database.ts'
import { page, type PageQuery } from '../../kit/input.ts'
import { allOf, type Condition } from '../../kit/lists.ts'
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

type Each<Amounts, Result> = { [Index in keyof Amounts]: Result }

export const sumsOf = (db: Database, days: Day[], counted: Counted) => sumsTogether(db, days, counted, [counted.amount])[0]

/** Several amounts of the same rows, which are read only once: in a year there are many. */
export function sumsTogether<const Amounts extends readonly string[]>(
  db: Database, days: Day[], { from, at, conditions }: Omit<Counted, 'amount'>, amounts: Amounts,
) {
  const [matching, ...values] = allOf(conditions)
  const sums = new Map(db.prepare(`SELECT day.key day, ${totalsOf(amounts)} FROM json_each(?) day CROSS JOIN ${from}
    WHERE ${at} >= day.value ->> 'start' AND ${at} < day.value ->> 'end' AND ${matching} GROUP BY day.key`)
    .all(JSON.stringify(days), ...values).map((row) => [row.day, row]))
  return amounts.map((_, index) => days.map((_, day) => formatAmount(sums.get(day)?.[`sum${index}`]))) as Each<Amounts, number[]>
}

export const rankingOf = (db: Database, days: Day[], ranked: Ranked, query: PageQuery) => rankTogether(db, days, ranked, [ranked.amount], [query])[0]

/** A ranking by each of the amounts, the largest sums first. */
export function rankTogether<const Amounts extends readonly string[]>(
  db: Database, days: Day[], { from, at, conditions, by, name }: Omit<Ranked, 'amount'>, amounts: Amounts, queries: Each<Amounts, PageQuery>,
) {
  const [matching, ...values] = allOf([[`${at} >= ? AND ${at} < ?`, days[0]!.start, days.at(-1)!.end], ...conditions])
  const rows = db.prepare(`SELECT ${name} name, ${totalsOf(amounts)} FROM ${from} WHERE ${matching} GROUP BY ${by}`).all(...values)
  return queries.map((query, index) => {
    const { size, index: pageIndex, skip } = page(query)
    const list = rows.map((row) => ({ name: String(row.name), sum: formatAmount(row[`sum${index}`]) })).sort((a, b) => b.sum - a.sum)
    return { list: list.slice(skip, skip + size), page: { pageIndex, pageSize: size, totalCount: list.length } }
  }) as Each<Amounts, Paged<{ name: string; sum: number }>>
}

const totalsOf = (amounts: readonly string[]) => amounts.map((amount, index) => `total(${amount}) sum${index}`).join(', ')
