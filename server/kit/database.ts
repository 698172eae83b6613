import { createHash } from 'node:crypto'
import { globSync, readFileSync } from 'node:fs'
import { join } from 'node:path'
import { DatabaseSync, type SQLTagStore, type StatementSync } from 'node:sqlite'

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
  /** Within a transaction: what fails is logged and undone alone. Tells whether it was done. */
  attempt(work: () => unknown): boolean
  close(): void
}

/** The file holds no shop that can be worked with. */
export class Unusable extends Error {}

// Each subject has its tables in its folder; what stands later here may index the tables before it.
// Amounts, points and quantities are whole hundredths, times Unix seconds.
const folder = join(import.meta.dirname, '..')
const tables = ['ledger', 'kit', 'http', 'checkout', 'areas/*']
  .flatMap((part) => globSync(`${part}/tables.sql`, { cwd: folder }).toSorted().toReversed())
  .map((file) => readFileSync(join(folder, file), 'utf8')).join('')

/** The file keeps this sum of its tables, whatever they are commented with. */
const layout = createHash('sha256').update(tables.replace(/--.*|\s/g, '')).digest().readInt32BE()

/** Why the file can't be used, if so. A new one gets its tables. */
function faultOf(file: DatabaseSync) {
  const read = (pragma: string) => Object.values(file.prepare(`PRAGMA ${pragma}`).get()!)[0]
  try {
    file.exec('PRAGMA journal_mode = WAL; PRAGMA synchronous = FULL; PRAGMA foreign_keys = ON; PRAGMA cache_size = -65536')
    if (read('quick_check') !== 'ok') return 'is damaged'
    if (!file.prepare('SELECT 1 FROM sqlite_schema').get()) file.exec(`BEGIN; ${tables} PRAGMA user_version = ${layout}; COMMIT`)
    if (read('user_version') !== layout) return 'was made by another version'
    // One that can only be read says so now, and not at the first sale.
    file.exec(`PRAGMA user_version = ${layout}`)
  } catch (error) {
    // What SQLite says of a file that it can't read.
    if ([11, 26].includes((error as { errcode: number }).errcode & 0xff)) return 'is damaged'
    throw error
  }
}

/** Only who is alone with a file can give up the log that all who have it open share. */
function isInUse(file: DatabaseSync) {
  try {
    file.exec('PRAGMA journal_mode = DELETE')
    return false
  } catch (error) {
    return ((error as { errcode: number }).errcode & 0xff) === 5
  }
}

export function openDatabase(file: string): Database {
  const raw = new DatabaseSync(file, { timeout: 5000 })
  const fault = faultOf(raw)
  if (fault) {
    const error = isInUse(raw) ? new Error(`it ${fault}, and another server is using it`) : new Unusable(fault)
    raw.close()
    throw error
  }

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
    attempt(work) {
      raw.exec('SAVEPOINT attempt')
      try {
        work()
        raw.exec('RELEASE attempt')
        return true
      } catch (error) {
        // A full disk undoes the whole transaction.
        if (!raw.isTransaction) throw error
        raw.exec('ROLLBACK TO attempt; RELEASE attempt')
        console.error(error)
        return false
      }
    },
    close() {
      // Leaves one file that holds everything.
      raw.exec('PRAGMA wal_checkpoint(TRUNCATE)')
      raw.close()
    },
  }
}
