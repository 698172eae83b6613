import type { Database } from './database.ts'

export type Fields = Record<string, any>
export type Stored = Fields & { id: number; created_at: number }

const read = ({ id, created, data }: Fields): Stored => ({ ...JSON.parse(data), id, created_at: created })

/** The records of a kind that a store sees: its own and those that all stores share. */
export function recordsOf({ sql }: Database, kind: string, store = 0) {
  return sql.all`SELECT id, created, data FROM records WHERE kind = ${kind} AND store IN (0, ${store}) ORDER BY id`.map(read)
}

/** A record; with a store, only if that sees it. */
export function findRecord({ sql }: Database, kind: string, id: unknown, store: number | null = null): Stored | undefined {
  const row = sql.get`SELECT id, created, data FROM records WHERE id = ${Number(id) || 0} AND kind = ${kind} AND store IN (0, coalesce(${store}, store))`
  return row && read(row)
}

export function addRecord({ sql }: Database, kind: string, data: Fields, { store = 0, now }: { store?: number; now: number }) {
  return Number(sql.run`INSERT INTO records (kind, store, created, data) VALUES (${kind}, ${store}, ${now}, ${JSON.stringify(data)})`.lastInsertRowid)
}

/** Changes the given fields and leaves the others. */
export function changeRecord(db: Database, kind: string, changes: Fields & { id: number }) {
  const { id, created_at: _, ...data } = { ...findRecord(db, kind, changes.id), ...changes }
  db.sql.run`UPDATE records SET data = ${JSON.stringify(data)} WHERE id = ${id} AND kind = ${kind}`
}
