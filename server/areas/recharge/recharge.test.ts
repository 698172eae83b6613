/*
 * Checks, on a shop database in a temporary folder, that gifts due are credited once each though
 * two connections run catchUp over the same rows and one row can't be booked. The rows go straight
 * into the table, and the member's balance before and after shows what was credited.
 */
import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, test, vi } from 'vitest'
import { fillShop } from '../../demo/fill.ts'
import { openDatabase } from '../../kit/database.ts'
import { catchUp } from '../../kit/due.ts'
import { checkLedger } from '../../ledger/audit.ts'
import '../../areas.ts'

test('gifts that fall due are credited once, a share at a time, though one fails and two servers are at it', () => {
  const folder = mkdtempSync(join(tmpdir(), 'shop-'))
  const [db, other] = [0, 1].map(() => openDatabase(join(folder, 'shop.sqlite'))) as [ReturnType<typeof openDatabase>, ReturnType<typeof openDatabase>]
  fillShop(db, { password: 'demo1234', members: 0 })
  const bill = db.sql.get`SELECT id, member FROM bills WHERE kind = 'rechargeMoney'`!
  const money = () => Number(db.sql.get`SELECT money FROM members WHERE id = ${bill.member!}`!.money)
  const before = money()
  db.transaction(() => {
    for (let number = 0; number < 250; number++) {
      // Amounts are in hundredths: number 0 asks for 1e12 and is the one that fails, the other 249
      // are for 1.00 each.
      db.sql.run`INSERT INTO instalments (bill, account, amount, number, total, due) VALUES (${bill.id!}, 'money', ${number ? 100 : 1e12}, ${number}, 250, ${number})`
    }
  })
  const failure = vi.spyOn(console, 'error').mockReturnValue()

  const now = Math.floor(Date.now() / 1000)
  // Before each transaction of the first connection the second one catches up, so rows already
  // picked may have been credited meanwhile.
  const overtaken = { ...db, transaction: <Result>(work: () => Result) => (catchUp(other, now), db.transaction(work)) }
  catchUp(overtaken, now)
  // 200 rows less the failing one; the next round brings the remaining 50.
  expect(money() - before).toBe(199 * 100)
  catchUp(db, now)
  expect(money() - before).toBe(249 * 100)
  expect(failure).toHaveBeenCalledOnce()
  expect(checkLedger(db)).toEqual([])

  for (const each of [other, db]) each.close()
  rmSync(folder, { recursive: true })
})
