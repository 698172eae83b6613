import { randomInt } from 'node:crypto'
import { walletOf } from '#shared/settlement.ts'
import type { Database } from '../kit/database.ts'
import { whenDue } from '../kit/due.ts'
import { refuse } from '../kit/refuse.ts'
import { billStamp } from '../kit/times.ts'
import { openLedger } from '../ledger/ledger.ts'

// Stands in for the payment service that charges a customer by the code on her phone.

/** Stands for a payment in the customer's own app: she has confirmed it by the time that anybody asks. */
export const inApp = 'app'

/** Codes that show what can happen; every other code pays at once. */
const payCodes = new Map([
  [inApp, { state: 'pending', due: 1 }],
  ['2222', { state: 'pending', due: 3 }],
  ['3333', { state: 'refused', due: 0 }],
  ['4444', { state: 'pending', due: Number.MAX_SAFE_INTEGER }],
  ['5555', { state: 'promised', due: 20 }],
])

export interface PayOrder {
  code: string
  snapshot: number
  method: string
  state: 'pending' | 'promised' | 'paid' | 'closed' | 'refused'
}

/** Charges a snapshot's amount. Whoever has paid it, or has promised to, is not charged again. */
export function charge({ sql }: Database, charged: { snapshot: number; method: string; amount: number; payCode: string; now: number }) {
  const { snapshot, amount, payCode, now } = charged
  const settled = settledOrder({ sql }, snapshot)
  if (settled) return settled
  // The customer may still confirm an order that the cashier no longer waits for.
  sql.run`UPDATE pay_orders SET state = 'closed' WHERE snapshot = ${snapshot} AND state = 'pending'`

  const { state, due } = payCodes.get(payCode) ?? { state: 'paid', due: 0 }
  const code = `${billStamp(now)}${randomInt(1e7, 1e8)}`
  const method = charged.method === 'scanCode' ? walletOf(payCode) : charged.method
  const until = state === 'promised' ? now + due : due
  if (state !== 'refused') sql.run`INSERT INTO pay_orders (code, snapshot, method, amount, state, due, at) VALUES (${code}, ${snapshot}, ${method}, ${Math.round(amount * 100)}, ${state}, ${until}, ${now})`
  return { code, snapshot, method, state } as PayOrder
}

export function settledOrder({ sql }: Pick<Database, 'sql'>, snapshot: number) {
  return sql.get`SELECT code, snapshot, method, state FROM pay_orders WHERE snapshot = ${snapshot} AND state IN ('paid', 'promised')` as unknown as PayOrder | undefined
}

/** Asks after an order of the store. */
export function inquire({ sql }: Database, code: string, store: number) {
  if (!sql.get`SELECT 1 FROM pay_orders JOIN snapshots ON snapshots.id = snapshot WHERE code = ${code} AND store = ${store}`) refuse('支付订单不存在')
  sql.run`UPDATE pay_orders SET due = due - 1, state = iif(due = 1, 'paid', state) WHERE code = ${code} AND state = 'pending'`
  return sql.get`SELECT code, snapshot, method, state FROM pay_orders WHERE code = ${code}` as unknown as PayOrder
}

/** The service gives notice that a promised payment has come in. */
whenDue('pay_orders', `state = 'promised'`, ({ code, snapshot }, db, now) => {
  db.sql.run`UPDATE pay_orders SET state = 'paid' WHERE code = ${code}`
  const bill = db.sql.get`SELECT id, store, operator FROM bills WHERE snapshot = ${snapshot}`
  if (bill) openLedger(db, { store: Number(bill.store), account: { id: Number(bill.operator) }, now }).confirm(Number(bill.id))
})
