import type { Database, Row } from './database.ts'

interface Waiting {
  table: string
  waits: string
  work: (row: Row, db: Database, now: number) => void
}

const waiting: Waiting[] = []

/** Lets a subject do what falls due by time alone: its table says in `due` when a row's time comes, and the condition tells the rows that still wait. */
export function whenDue(table: string, waits: string, work: Waiting['work']) {
  waiting.push({ table, waits, work })
}

/** So many are done at once: a request that comes upon thousands must not wait for all. */
const share = 100
const hour = 3600

/** Does a share of what has fallen due. What fails is tried again in an hour and keeps nothing else waiting. */
export function catchUp(db: Database, now: number) {
  for (const { table, waits, work } of waiting) {
    const due = db.prepare(`SELECT rowid place, * FROM ${table} WHERE ${waits} AND due <= ? ORDER BY due LIMIT ${share}`)
    if (!due.get(now)) continue
    // Another server may be at it on the same file: only what is found within the transaction still waits.
    db.transaction(() => {
      for (const row of due.all(now)) {
        if (!db.attempt(() => work(row, db, now))) db.prepare(`UPDATE ${table} SET due = ? WHERE rowid = ?`).run(now + hour, row.place!)
      }
    })
  }
}
