import { formatAmount } from '#shared/amount.ts'
import { paymentMethods, type PaymentMethod } from '#shared/paymentMethods.ts'
import type { Paged } from '#store/operation.ts'
import type { Database } from '../../kit/database.ts'
import { page, type PageQuery } from '../../kit/input.ts'
import { allOf, type Condition } from '../../kit/lists.ts'

/** From the first second to the first after it. */
interface Span {
  start: number
  end: number
}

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

/** What rankings call a member. */
export const memberName = `iif(members.status = 0, '已删除会员', members.called)`

type Each<Amounts, Result> = { [Index in keyof Amounts]: Result }

export const sumsOf = (db: Database, days: Span[], counted: Counted) => sumsTogether(db, days, counted, [counted.amount])[0]

/** Several amounts of the same rows, which are read only once: in a year there are many. */
export function sumsTogether<const Amounts extends readonly string[]>(
  db: Database, days: Span[], { from, at, conditions }: Omit<Counted, 'amount'>, amounts: Amounts,
) {
  const [matching, ...values] = allOf(conditions)
  const sums = new Map(db.prepare(`SELECT day.key day, ${totalsOf(amounts)} FROM json_each(?) day CROSS JOIN ${from}
    WHERE ${at} >= day.value ->> 'start' AND ${at} < day.value ->> 'end' AND ${matching} GROUP BY day.key`)
    .all(JSON.stringify(days), ...values).map((row) => [row.day, row]))
  return amounts.map((_, index) => days.map((_, day) => formatAmount(sums.get(day)?.[`sum${index}`]))) as Each<Amounts, number[]>
}

export const rankingOf = (db: Database, days: Span[], ranked: Ranked, query: PageQuery) => rankTogether(db, days, ranked, [ranked.amount], [query])[0]

/** A ranking by each of the amounts, the largest sums first. */
export function rankTogether<const Amounts extends readonly string[]>(
  db: Database, days: Span[], { from, at, conditions, by, name }: Omit<Ranked, 'amount'>, amounts: Amounts, queries: Each<Amounts, PageQuery>,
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

/** The money that came in with bills, in all or in one way. */
export function incomeOf(store: number, way?: PaymentMethod): Counted {
  const methods = paymentMethods.filter((method) => method.income && (!way || method === way)).map(({ key }) => key)
  return {
    from: 'bills JOIN payments ON payments.document = bills.id', at: 'bills.at', amount: 'payments.amount / 100.0',
    conditions: [['bills.store = ? AND bills.state = 1 AND payments.method IN (SELECT value FROM json_each(?))', store, JSON.stringify(methods)]],
  }
}
