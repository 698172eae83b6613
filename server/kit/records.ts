import type { Database, Value } from './database.ts'
import { allOf, type Condition } from './lists.ts'

export type Fields = Record<string, any>

/**
 * What the records of each kind hold. Every subject adds its own:
 * `declare module '../../kit/records.ts' { interface Kinds { memberTag: MemberTag } }`
 */
export interface Kinds {}

export type KindName = keyof Kinds
export type Stored<Kind extends KindName> = Kinds[Kind] & { id: number; created_at: number }
export type Field<Kind extends KindName> = keyof Stored<Kind> & string

export const readRecord = <Kind extends KindName>({ id, created, data }: Fields): Stored<Kind> => ({ ...JSON.parse(data), id, created_at: created })

/** How SQL reads a field of a record. */
export const columnOf = (field: string) => ({ id: 'id', created_at: 'created' })[field] ?? `data ->> '${field}'`

/** The records that a store sees, its own and those that all stores share; without one, all. */
export const ofKind = (kind: KindName, store?: number): Condition[] => [['kind = ?', kind], store !== undefined && ['store IN (0, ?)', store]]

const having = (fields: Fields): Condition[] =>
  Object.entries(fields).map(([field, value]) => [`CAST(${columnOf(field)} AS TEXT) = ?`, String(value)])

export function selectRecords<Kind extends KindName>({ prepare }: Database, kind: Kind, conditions: Condition[], order = 'id'): Stored<Kind>[] {
  const [matching, ...values] = allOf([...ofKind(kind), ...conditions])
  return prepare(`SELECT id, created, data FROM records WHERE ${matching} ORDER BY ${order}`).all(...values).map(readRecord<Kind>)
}

/** The smallest sort number first, and with equal numbers the newest. */
export const sortedBy = (field: string) => `CAST(${columnOf(field)} AS REAL), id DESC`

/** The records of a kind that a store sees, if wished only those with certain values, or sorted by a number. */
export const recordsOf = <Kind extends KindName>(db: Database, kind: Kind, store = 0, fields: Partial<Stored<Kind>> = {}, order?: Field<Kind>) =>
  selectRecords(db, kind, [...ofKind(kind, store), ...having(fields)], order && sortedBy(order))

/** Whether any store has a record with these values. */
export function hasRecord<Kind extends KindName>({ prepare }: Database, kind: Kind, fields: Partial<Stored<Kind>>) {
  const [matching, ...values] = allOf([...ofKind(kind), ...having(fields)])
  return prepare(`SELECT 1 FROM records WHERE ${matching} LIMIT 1`).get(...values) !== undefined
}

/** A record; with a store, only if that sees it. */
export function findRecord<Kind extends KindName>({ sql }: Database, kind: Kind, id: unknown, store: Value = null): Stored<Kind> | undefined {
  const row = sql.get`SELECT id, created, data FROM records WHERE id = ${Number(id) || 0} AND kind = ${kind} AND store IN (0, coalesce(${store}, store))`
  return row && readRecord<Kind>(row)
}

export function addRecord<Kind extends KindName>({ sql }: Database, kind: Kind, data: Partial<Kinds[Kind]>, { store = 0, now }: { store?: number; now: number }) {
  return Number(sql.run`INSERT INTO records (kind, store, created, data) VALUES (${kind}, ${store}, ${now}, ${JSON.stringify(data)})`.lastInsertRowid)
}

/** Changes the given fields and leaves the others. */
export function changeRecord<Kind extends KindName>(db: Database, kind: Kind, changes: Partial<Kinds[Kind]> & { id: number }) {
  const { id, created_at: _, ...data }: Fields = { ...findRecord(db, kind, changes.id), ...changes }
  db.sql.run`UPDATE records SET data = ${JSON.stringify(data)} WHERE id = ${id} AND kind = ${kind}`
}
