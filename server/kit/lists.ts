import type { Database, Row, Value } from './database.ts'
import { page, type PageQuery } from './input.ts'

/** A condition of our own with the values for its question marks; a filter that isn't set is none. */
export type Condition = [condition: string, ...values: Value[]] | '' | 0 | false | undefined

/** As the database does it: only A to Z, so that what is sought compares with what its lower() gives. */
export const lower = (text: string) => text.replace(/[A-Z]+/g, (letters) => letters.toLowerCase())

/** What is set of these, as one condition. */
export function allOf(conditions: Condition[]): [condition: string, ...values: Value[]] {
  const set = conditions.filter((condition) => Array.isArray(condition))
  return [set.map(([condition]) => condition).join(' AND ') || 'true', ...set.flatMap(([, ...values]) => values)]
}

/** The same where one of them is enough. */
export function anyOf(conditions: Condition[]): [condition: string, ...values: Value[]] {
  const set = conditions.filter((condition) => Array.isArray(condition))
  return [`(${set.map(([condition]) => condition).join(' OR ') || 'false'})`, ...set.flatMap(([, ...values]) => values)]
}

interface Table {
  columns?: string
  from: string
  /** The column whose rows are put together. */
  group?: string
  order: string
}

/** One page of a table's rows, and how many there are. */
export function pageOfRows(db: Database, { columns = '*', from, group, order }: Table, conditions: Condition[], query: PageQuery) {
  const [matching, ...values] = allOf(conditions)
  const { size, index, skip } = page(query)
  const rows: Row[] = db.prepare(`SELECT ${columns} FROM ${from} WHERE ${matching} ${group ? `GROUP BY ${group}` : ''} ORDER BY ${order} LIMIT ? OFFSET ?`).all(...values, size, skip)
  // The last page tells how many there are.
  const isLast = rows.length < size && (rows.length > 0 || skip === 0)
  const totalCount = isLast ? skip + rows.length
    : Number(db.prepare(`SELECT count(${group ? `DISTINCT ${group}` : '*'}) count FROM ${from} WHERE ${matching}`).get(...values)!.count)
  return { rows, page: { pageIndex: index, pageSize: size, totalCount } }
}
