import { randomInt } from 'node:crypto'
import { walletOf } from '#shared/settlement.ts'
import type { Database } from '../kit/database.ts'
import { whenDue } from '../kit/due.ts'
import { refuse } from '../kit/refuse.ts'
import { billStamp } from '../kit/times.ts'
import { openLedger } from '../ledger/ledger.ts'
import { patience } from './holds.ts'

// Stands in for the payment service that charges a customer by the code on her phone.

/** Stands for a payment in the customer's own app: she has confirmed it by the time that anybody asks. */
export const inApp = 'app'

/** Codes that show what can happen, some after a number of inquiries; every other code pays at once. */
const payCodes = new Map([
  [inApp, { state: 'pending', inquiries: 1 }],
  ['2222', { state: 'pending', inquiries: 3 }],
  ['3333', { state: 'refused', inquiries: 0 }],
  ['4444', { state: 'pending', inquiries: Number.MAX_SAFE_INTEGER }],
  ['5555', { state: 'promised', inquiries: 0 }],
])

/** Seconds until the notice of a promised payment comes. */
const notice = 20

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
  closeCharge({ sql }, snapshot)

  const { state, inquiries } = payCodes.get(payCode) ?? { state: 'paid', inquiries: 0 }
  const code = `${billStamp(now)}${randomInt(1e7, 1e8)}`
  const method = charged.method === 'scanCode' ? walletOf(payCode) : charged.method
  const due = now + (state === 'promised' ? notice : patience)
  if (state !== 'refused') sql.run`INSERT INTO pay_orders (code, snapshot, method, amount, state, inquiries, at, due)
    VALUES (${code}, ${snapshot}, ${method}, ${Math.round(amount * 100)}, ${state}, ${inquiries}, ${now}, ${due})`
  return { code, snapshot, method, state } as PayOrder
}

/** The customer could still confirm a charge that nobody waits for any more. */
export function closeCharge({ sql }: Pick<Database, 'sql'>, snapshot: number) {
  sql.run`UPDATE pay_orders SET state = 'closed' WHERE snapshot = ${snapshot} AND state = 'pending'`
}

export function settledOrder({ sql }: Pick<Database, 'sql'>, snapshot: number) {
  return sql.get`SELECT code, snapshot, method, state FROM pay_orders WHERE snapshot = ${snapshot} AND state IN ('paid', 'promised')` as unknown as PayOrder | undefined
}

/** Asks after an order of the store. */
export function inquire({ sql }: Database, code: string, store: number) {
  if (!sql.get`SELECT 1 FROM pay_orders JOIN snapshots ON snapshots.id = snapshot WHERE code = ${code} AND store = ${store}`) refuse('支付订单不存在')
  sql.run`UPDATE pay_orders SET inquiries = inquiries - 1, state = iif(inquiries = 1, 'paid', state) WHERE code = ${code} AND state = 'pending'`
  return sql.get`SELECT code, snapshot, method, state FROM pay_orders WHERE code = ${code}` as unknown as PayOrder
}

/** The service gives notice that a promised payment has come in. What nobody has confirmed is closed, as its sale is no longer held. */
whenDue('pay_orders', `state IN ('pending', 'promised')`, ({ code, snapshot, state }, db, now) => {
  if (state === 'pending') return closeCharge(db, Number(snapshot))
  db.sql.run`UPDATE pay_orders SET state = 'paid' WHERE code = ${code}`
  const bill = db.sql.get`SELECT id, store, operator FROM bills WHERE snapshot = ${snapshot}`
  if (bill) openLedger(db, { store: Number(bill.store), account: { id: Number(bill.operator) }, now }).confirm(Number(bill.id))
})
