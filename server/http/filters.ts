import { list, text, whole, type PageQuery } from '../kit/input.ts'
import { lower, type Condition } from '../kit/lists.ts'
import type { Context } from './serve.ts'

/**
 * How a filter narrows a list: by the column that it compares, by those that its text is searched in, or by a condition of
 * its own; `false` if it changes nothing.
 */
export type Filter<Column extends string> = Column | Column[] | false | OwnFilter<Column>
type OwnFilter<Column extends string> = (wanted: unknown, column: (name: Column) => string, context: Context) => Condition

export type NamesIn<Query> = Query extends unknown ? Exclude<keyof Query, keyof PageQuery> : never

/** A filter for everything that a list can be asked for. */
export type Filters<Query, Column extends string = string> =
  string extends NamesIn<Query> ? 'Say first in #store what the operation can be asked for.' : { [Name in NamesIn<Query>]: Filter<Column> }

/** A table's column knows its type; what JSON holds may be 1 or "1". */
const typed = (expression: string, type: 'TEXT' | 'INTEGER') => /^[\w.]+$/.test(expression) ? expression : `CAST(${expression} AS ${type})`

/** What a query asks for, as conditions. */
export function conditionsOf<Query, Column extends string>(
  query: Query, filters: Filters<Query, Column>, context: Context, column: (name: Column) => string = (name) => name,
): Condition[] {
  return Object.entries(filters as Record<string, Filter<Column>>).map(([name, filter]) => {
    const wanted = (query as Record<string, unknown> | undefined)?.[name]
    const values = list(wanted).map((value) => text(value)).filter(Boolean)
    if (!filter || !values.length) return
    if (typeof filter === 'function') return filter(wanted, column, context)
    if (typeof filter === 'string') return [`${typed(column(filter), 'TEXT')} IN (SELECT value FROM json_each(?))`, JSON.stringify(values)]
    return [`(${filter.map((each) => `instr(lower(${column(each)}), ?)`).join(' OR ')})`, ...filter.map(() => lower(values[0]!))]
  })
}

/** From this second on. */
export const since = <Column extends string>(name: Column): OwnFilter<Column> =>
  (wanted, column) => [`${typed(column(name), 'INTEGER')} >= ?`, whole(wanted)]

/** Up to and with this second. */
export const until = <Column extends string>(name: Column): OwnFilter<Column> =>
  (wanted, column) => [`${typed(column(name), 'INTEGER')} <= ?`, whole(wanted)]
