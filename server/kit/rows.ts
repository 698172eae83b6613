import type { Database, Value } from './database.ts'

/** Writes the given columns of a table's row, of a new one without an id, and leaves the others as they are. */
export function saveRow({ prepare }: Database, table: string, id: number | undefined, row: Record<string, Value>) {
  const names = Object.keys(row)
  const { lastInsertRowid } = id
    ? prepare(`UPDATE ${table} SET ${names.map((name) => `${name} = ?`).join(', ')} WHERE id = ?`).run(...Object.values(row), id)
    : prepare(`INSERT INTO ${table} (${names.join(', ')}) VALUES (${names.map(() => '?').join(', ')})`).run(...Object.values(row))
  return id ?? Number(lastInsertRowid)
}
