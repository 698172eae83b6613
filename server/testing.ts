/*
 * Starts a filled shop on a database of its own and drives it over HTTP through the store's
 * operations. Signing in yields a `Call` that carries the headers of the session. With it `settle`
 * takes a sale from the checkout's offer to the stored snapshot, and `paid` shapes the result that
 * stands for its payment. The transport is shared by all callers, so a caller sets its own with
 * each call.
 */
import { openCheckout, snapshotOf, type Checkout, type Sale } from '#shared/checkout.ts'
import { credentialSignature } from '#shared/credentials.ts'
import { addCash, receive } from '#shared/settlement.ts'
import * as components from '#store/components.ts'
import * as jwt from '#store/jwt.ts'
import { useTransport, type Operation, type Reply, type Request } from '#store/operation.ts'
import { demoAccount, fillShop } from './demo/fill.ts'
import { openDatabase, type Database } from './kit/database.ts'
import { appId, merchant } from './kit/merchant.ts'
import { openLedger } from './ledger/ledger.ts'
import { startTestServer } from './testServer.ts'

export const password = 'demo1234'

/** A shop of its own for a test. */
export function startShop(options: { members?: number; database?: string } = {}) {
  const db = openDatabase(options.database ?? ':memory:')
  fillShop(db, { password, members: options.members ?? 5 })
  return startTestServer(() => db)
}

/** Books what no page of a test does, in the first store. */
export const tillLedger = (db: Database, now = Math.floor(Date.now() / 1000)) => openLedger(db, { store: 1, account: { id: 1 }, now })

type Call = <Payload, Data>(operation: Operation<Payload, Data>, payload: Payload) => Promise<Reply<Data>>

/** Calls operations as the app does. */
export function caller(url: string, headers: Record<string, string> = {}): Call {
  return (operation, payload) => {
    // Nothing is awaited between this and the operation, so the transport of another session can't
    // come between them.
    useTransport((request) => send(url, headers, request))
    return operation(payload)
  }
}

export async function send(url: string, headers: Record<string, string>, { method, path, query, body, number, attempt = 0 }: Request) {
  // Without a number neither parameter is sent. With one, the first try says `attempt=0`.
  const parameters = new URLSearchParams(number && { request: number, attempt: String(attempt) })
  for (const [key, value] of Object.entries(query ?? {})) {
    // `ids: [3, 4]` becomes `ids[]=3&ids[]=4`, and an empty list sends nothing. Null and undefined
    // are left out, but 0, false and an empty text are sent.
    if (Array.isArray(value)) for (const item of value) parameters.append(`${key}[]`, String(item))
    else if (value !== undefined && value !== null) parameters.append(key, String(value))
  }
  // Before the sign-in there is no ApplyId, so the login goes straight below `/api`.
  const prefix = headers.ApplyId && !path.endsWith('android-app-local') ? `/${headers.ApplyId}` : ''
  const address = `${url}/api${prefix}/${path}${path.includes('?') ? '&' : '?'}${parameters}`
  // For a form `fetch` writes the content type itself, because it has to name the boundary between
  // the parts.
  const isForm = body instanceof FormData
  const response = await fetch(address, {
    method,
    headers: { ...headers, ...(!isForm && { 'Content-Type': 'application/json' }) },
    body: isForm ? body : body === undefined ? undefined : JSON.stringify(body),
  })
  return await response.json() as Reply<any>
}

export function credentials(username: string, secret: string) {
  return { username, password: secret, sign: credentialSignature(username, secret, appId) }
}

/** Signs in and gives the way to call operations from then on, in one of the account's stores. */
export async function signIn({ url }: { url: string }, { username = demoAccount, secret = password, store = 1 } = {}) {
  const { data, message } = await caller(url)(jwt.login, credentials(username, secret))
  if (!data) throw new Error(message)
  const headers = { 'Androidapp-Token': data.access_token, UserId: String(data.user_id), StoreId: String(store), ApplyId: merchant.apply_id, LibId: String(merchant.lib_id) }
  // The result is a function that also carries `headers` and `user`, so a test can both call it
  // and read who is signed in.
  return Object.assign(caller(url, headers), { headers, user: data })
}

/** Goes through the checkout as the cashier does, up to the stored snapshot. Unless told otherwise, the customer pays in cash. */
export async function settle(call: Call, sale: Sale, choose = (checkout: Checkout) => addCash(checkout, sale.amount), forge: Partial<components.Snapshot> = {}) {
  const kind = sale.scene === 'paidreg' ? 'plugin' : 'cashier'
  // A forged `buffer_id` is already named here, so that the offer is asked for as that sale paid
  // anew.
  const request = { member_id: sale.member ?? 0, consumeType: sale.scene, return_param: sale.payload ?? {}, paidAnew: forge.buffer_id }
  const offer = await call(kind === 'plugin' ? components.checkoutPlugin : components.checkout, request)
  // A refused offer ends here with the server's code and message. The id 0 lets a caller read
  // `data.id` in either case.
  if (offer.code !== 200) return { ...offer, data: { id: 0 } }
  const checkout = choose(receive(openCheckout(sale, {}, kind), offer.data, kind))
  // `forge` is spread last and so wins over what the checkout worked out.
  return call(components.buffer, { ...snapshotOf(checkout, kind), ...forge })
}

/** What the checkout hands over when a snapshot is paid. */
export const paid = (snapshot: unknown) =>
  ({ buffer_id: snapshot as number, type: 1 as const, sc_wechatPaymentCount: 0, nowNeedPayCode: {}, sc_invoiceCode: '' })
