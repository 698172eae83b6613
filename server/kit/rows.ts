import type { Database, Value } from './database.ts'
import { refuse } from './refuse.ts'

/** Somebody else has moved it on meanwhile. */
export const stateChanged = '状态已变化，请刷新后再试'

/** Writes the given columns of a table's row, of a new one without an id, and leaves the others as they are. */
export function saveRow({ prepare }: Database, table: string, id: number | undefined, row: Record<string, Value>) {
  const names = Object.keys(row)
  const { lastInsertRowid } = id
    ? prepare(`UPDATE ${table} SET ${names.map((name) => `${name} = ?`).join(', ')} WHERE id = ?`).run(...Object.values(row), id)
    : prepare(`INSERT INTO ${table} (${names.join(', ')}) VALUES (${names.map(() => '?').join(', ')})`).run(...Object.values(row))
  return id ?? Number(lastInsertRowid)
}

/** Moves a row from one of the states that lead on. Whoever comes second is refused, and nothing else is written. */
export function moveRow(db: Database, table: string, id: number, { from, to }: { from: number | number[]; to: number }, columns: Record<string, Value> = {}, store?: number) {
  const names = Object.keys(columns)
  const { changes } = db.prepare(`UPDATE ${table} SET ${['state', ...names].map((name) => `${name} = ?`).join(', ')}
    WHERE id = ? AND state IN (SELECT value FROM json_each(?)) ${store === undefined ? '' : 'AND store = ?'}`)
    .run(to, ...Object.values(columns), id, JSON.stringify([from].flat()), ...(store === undefined ? [] : [store]))
  if (!changes) refuse(stateChanged)
}
