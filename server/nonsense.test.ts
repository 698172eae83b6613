/*
 * Calls the handlers directly, without HTTP, with a hundred rounds of made-up payloads. `pick`
 * draws from fixed lists, and `something` and `anything` call each other to build nested values
 * from them. A `Refusal` counts as a proper answer; every other error is collected, and the test
 * expects none.
 */
import { expect, test } from 'vitest'
import { logout } from '#store/jwt.ts'
import { rules, type Context } from './http/serve.ts'
import type { Fields } from './kit/records.ts'
import { Refusal } from './kit/refuse.ts'
import { openLedger } from './ledger/ledger.ts'
import { openTestShop } from './testShop.ts'

const { server: { db } } = await openTestShop()

/** The same in every run. */
let dice = 1
/**
 * The product stays below 2^53, so the sequence is exact and a failure can be repeated. From 1 the
 * first value is 48271, which takes index 1 of a list of five.
 */
const pick = <Item>(list: Item[]) => list[(dice = dice * 48271 % 2147483647) % list.length]!

const likely = [1, 2, 3, '1', '2', 5, 40, '10001', 'consume', 2147457847]
const nonsense = [null, [null], {}, 'x', '', -1, 1.5, 1e15, Number.MAX_SAFE_INTEGER, NaN, '9'.repeat(6000), 'constructor', [1, 1], true]
/**
 * Keys that stored records really have, so that the made-up fields hit names the handlers may
 * read.
 */
const names = db.sql.all`SELECT DISTINCT key FROM records, json_each(data)`.map(({ key }) => String(key))

function something(depth: number): unknown {
  const kind = pick([likely, likely, nonsense, 'record', 'list'])
  // Beyond depth 2 a record or list becomes undefined, which ends the recursion.
  return Array.isArray(kind) ? pick<unknown>(kind) : depth > 2 ? undefined : kind === 'list' ? [something(depth + 1), something(depth + 1)] : anything(depth + 1)
}

/** A record with a few fields, and something under every other name that it is asked for. */
function anything(depth = 0) {
  const fields: Fields = Object.fromEntries(Array.from({ length: 6 }, () => [pick(names), something(depth + 1)]))
  return new Proxy(fields, {
    // The value is kept when first read, so a handler that checks a field and then uses it sees
    // the same one twice.
    get: (_, name) => typeof name === 'symbol' ? undefined : name in fields ? fields[name] : fields[name] = something(depth + 1),
  })
}

test('whatever a request holds is answered or refused, and leaves the books in order', async () => {
  const now = Math.floor(Date.now() / 1000)
  const account = { id: 1, username: '', name: '', stores: [1, 2], extend: {}, picture: 0, member: 1 }
  const session = String(db.sql.get`SELECT token FROM sessions`!.token)
  const context: Context = { db, now, store: 1, account, session, ledger: openLedger(db, { store: 1, account, now }) }
  const failures = new Set<string>()
  for (let round = 0; round < 100; round++) {
    for (const { operation, handle } of rules.filter((rule) => rule.operation !== logout)) {
      try {
        // Turned into JSON as the server would do, so a result that can't be serialised is a
        // failure too.
        JSON.stringify(await db.transaction(() => handle(operation.byId ? pick(likely) : anything(), context)))
      } catch (error) {
        if (!(error instanceof Refusal)) failures.add(`${operation.path} ${(error as Error).stack}`)
      }
    }
  }
  expect([...failures]).toEqual([])
})
