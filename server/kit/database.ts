import { readFileSync } from 'node:fs'
import { DatabaseSync, type SQLTagStore, type StatementSync } from 'node:sqlite'

/** Rises with every change of a table that exists: older files can't be read then. */
const layout = 6

export type Value = string | number | null | Uint8Array
export type Row = Record<string, any>

export interface Database {
  /** sql.get`SELECT … WHERE id = ${id}`: values are always bound, never written into the statement. */
  sql: SQLTagStore
  /** For statements put together from parts of our own. */
  prepare(statement: string): StatementSync
  /** All or nothing; on the disk when it returns. */
  transaction<Result>(work: () => Result): Result
  /** Within a transaction: does something to see whether it can be done, and undoes it. */
  rehearse(work: () => unknown): void
  close(): void
}

export class OtherLayout extends Error {}

export function openDatabase(file: string): Database {
  const raw = new DatabaseSync(file, { timeout: 5000 })
  raw.exec('PRAGMA journal_mode = WAL; PRAGMA synchronous = FULL; PRAGMA foreign_keys = ON; PRAGMA cache_size = -65536')
  const version = raw.prepare('PRAGMA user_version').get()!.user_version
  if (version !== 0 && version !== layout) {
    raw.close()
    throw new OtherLayout(file)
  }
  raw.exec(readFileSync(new URL('schema.sql', import.meta.url), 'utf8'))
  raw.exec(`PRAGMA user_version = ${layout}`)

  const statements = new Map<string, StatementSync>()
  return {
    sql: raw.createTagStore(),
    prepare(text) {
      let statement = statements.get(text)
      if (!statement) statements.set(text, statement = raw.prepare(text))
      return statement
    },
    transaction(work) {
      if (raw.isTransaction) return work()
      raw.exec('BEGIN IMMEDIATE')
      try {
        const result = work()
        raw.exec('COMMIT')
        return result
      } catch (error) {
        if (raw.isTransaction) raw.exec('ROLLBACK')
        throw error
      }
    },
    rehearse(work) {
      raw.exec('SAVEPOINT rehearsal')
      try {
        work()
      } finally {
        raw.exec('ROLLBACK TO rehearsal; RELEASE rehearsal')
      }
    },
    close() {
      // Leaves one file that holds everything.
      raw.exec('PRAGMA wal_checkpoint(TRUNCATE)')
      raw.close()
    },
  }
}
