/*
 * Changes how many pieces of a record are held and logs the change. The starting quantity comes
 * from the record passed in, so callers read it just before; the log row and the new quantity are
 * both worked out from it.
 */
import type { StoredGoods } from '#store/hyjc.ts'
import type { Database } from '../../kit/database.ts'
import { changeRecord, type Stored } from '../../kit/records.ts'
import { refuse } from '../../kit/refuse.ts'

declare module '../../kit/records.ts' {
  interface Kinds {
    storedGoods: StoredGoods
  }
}

/** Stores more of a member's goods or, with an amount below 0, takes some out. */
export function moveGoods(db: Database, { id, phr_name, phr_quantity }: Stored<'storedGoods'>, amount: number, { note = '', now }: { note?: string; now: number }) {
  const before = Number(phr_quantity)
  // Both limits are tested before the first write. Taking out everything is allowed: 2 - 2 = 0
  // passes, 2 - 3 doesn't.
  if (before + amount < 0) refuse(`【${phr_name}】数量不足，现在剩余${before}`)
  if (before + amount > 1_000_000_000) refuse('数量过大')
  db.sql.run`INSERT INTO storage_changes (record, before, amount, note, at) VALUES (${id}, ${before}, ${amount}, ${note}, ${now})`
  changeRecord(db, 'storedGoods', { id, phr_quantity: before + amount })
}
