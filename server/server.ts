/*
 * Listens for HTTP requests and sends each to the app's files, a stored picture or the rule for an
 * operation. `respond` picks the way, and `answerRequest` checks the session, reads the payload
 * and runs the rule's handler in a transaction. Results and refusals alike become an envelope of
 * code, message and data. Starting and closing mirror each other: the database is opened after the
 * port is taken and closed after the last request is done.
 */
import { createServer, type IncomingMessage, type ServerResponse } from 'node:http'
import type { AddressInfo } from 'node:net'
import type { Operation, Reply } from '#store/operation.ts'
import { accountByToken, tokenHash } from './http/accounts.ts'
import { serveApp } from './http/app.ts'
import type { Database } from './kit/database.ts'
import { catchUp } from './kit/due.ts'
import { openLedger } from './ledger/ledger.ts'
import { payloadOf } from './http/payload.ts'
import { doOnce } from './http/requests.ts'
import { pictureFolder, sendPicture } from './kit/pictures.ts'
import './areas.ts'
import { refuse, Refusal } from './kit/refuse.ts'
import { Answer, rules, type Rule } from './http/serve.ts'
import { merchant } from './kit/merchant.ts'

export interface Options {
  port?: number
  host?: string
  /** Opens the shop, once the port is the server's own. */
  open: () => Database
  /** Is told why a request was refused. */
  log?: (line: string) => void
}

export async function startServer({ port = 0, host = '127.0.0.1', open, log = () => {} }: Options) {
  // Built before listening, so two rules with the same address stop the start at once.
  const routes = routeRules()
  const running = new Set<Promise<void>>()
  const server = createServer()
  // A browser repeats a request on its own when an idle connection closes under it.
  server.keepAliveTimeout = 10 * 60_000
  await new Promise<void>((resolve, reject) => {
    server.once('error', reject)
    server.listen(port, host, resolve)
  })

  // Runs in the same turn as the end of the wait above. As `open` is synchronous, no request can
  // come in before the listener below is attached.
  const db = open()
  server.on('request', (request, response) => {
    const answered = respond(request, response).catch((error) => {
      logError(request, error)
      // Once the headers have left, the status can't change any more, and only a broken connection
      // tells the client.
      if (response.headersSent) response.destroy()
      else response.writeHead(500).end()
    }).finally(() => running.delete(answered))
    running.add(answered)
  })

  async function respond(request: IncomingMessage, response: ServerResponse) {
    // Several leading slashes become one; otherwise `//etc/passwd` would be read as the host `etc`
    // with the path `/passwd`.
    const url = URL.parse(request.url!.replace(/^\/+/, '/'), 'http://server')
    if (!url) return void response.writeHead(400).end()
    if (!url.pathname.startsWith('/api/')) return serveApp(request, response, url.pathname)
    if (url.pathname.startsWith(pictureFolder)) return sendPicture(db, response, url.pathname.slice(pictureFolder.length))

    const address = addressOf(request.method!, url.pathname.slice('/api/'.length))
    const answer = await answerRequest(request, url, routes.get(address))
    if (answer.code >= 400) {
      const { userid, storeid } = request.headers
      log(`${new Date().toLocaleString('sv')} ${userid ? `${userid}@${storeid}` : 'nobody'} ${address} ${answer.code} ${answer.message}`)
    }
    const text = JSON.stringify(answer)
    // Refused operations are sent with status 200 too; clients have to look at `code`.
    response.writeHead(200, {
      'Content-Type': 'application/json; charset=utf-8',
      'Content-Length': Buffer.byteLength(text),
      'Cache-Control': 'no-store',
      'X-Content-Type-Options': 'nosniff',
    })
    response.end(text)
  }

  async function answerRequest(request: IncomingMessage, url: URL, rule: Rule | undefined): Promise<Reply> {
    try {
      if (!rule) return failed(404, '该功能暂未开放')
      const now = Math.floor(Date.now() / 1000)
      catchUp(db, now)
      const everybody = { db, now, address: request.socket.remoteAddress ?? '' }
      // Open rules need no session. They may be asynchronous and run outside the transaction used
      // below.
      if (rule.open) return answerOf(await rule.handle(await payloadOf(request, url, rule), everybody))
      const context = { ...everybody, ...signedIn(db, request, now) }
      // Read after the session is checked and before the transaction starts, so that none stays
      // open while a body arrives.
      const payload = await payloadOf(request, url, rule)
      // The handler has to return its result directly: `answerOf` doesn't wait, so a promise would
      // itself end up as the data.
      return db.transaction(() => doOnce(url, context, () => answerOf(rule.handle(payload, context))))
    } catch (error) {
      if (error instanceof Refusal) return failed(error.code, error.message, error.data)
      logError(request, error)
      return isBadValue(error) ? failed(400, '提交的内容不正确') : failed(500, '服务器内部错误，请稍后再试')
    }
  }

  return {
    url: `http://${host.includes(':') ? `[${host}]` : host}:${(server.address() as AddressInfo).port}`,
    db,
    http: server,
    async close() {
      // `close` takes no new connections but waits for the open ones, so these are cut. Handlers
      // may still be at work after that, and the database closes only when they are done.
      const closed = new Promise((resolve) => server.close(resolve))
      server.closeAllConnections()
      await Promise.all([closed, ...running])
      db.close()
    },
  }
}

function answerOf(result: unknown): Reply {
  // A handler that returns nothing gives null, since an undefined `data` would vanish from the
  // JSON.
  return result instanceof Answer
    ? { code: result.code, message: result.message, data: result.data }
    : { code: 200, message: '操作成功', data: result ?? null }
}

const failed = (code: number, message: string, data: unknown = null): Reply => ({ code, message, data })

/** Every way to ask for an operation. */
export function addressesOf({ method, path, updatePath }: Operation<any, any>) {
  return [addressOf(method, path), ...(updatePath ? [addressOf('PUT', updatePath)] : [])]
}

function routeRules() {
  const routes = new Map<string, Rule>()
  for (const rule of rules) {
    for (const address of addressesOf(rule.operation)) {
      if (routes.has(address)) throw new Error(`${address} is answered twice`)
      routes.set(address, rule)
    }
  }
  return routes
}

/** Without the application's identifier, by which the platform tells its editions apart, and with single slashes. */
export function addressOf(method: string, path: string) {
  // Rules and requests both pass through here, so their spellings meet. With the identifier
  // `local`, GET and `/local//v3/nothing/` give `GET v3/nothing`.
  const parts = path.split('/').filter(Boolean)
  return `${method} ${(parts[0] === merchant.apply_id ? parts.slice(1) : parts).join('/')}`
}

function signedIn(db: Database, request: IncomingMessage, now: number) {
  const header = (name: string) => String(request.headers[name] ?? '')
  const account = accountByToken(db, header('androidapp-token'), now)
  if (!account) refuse('您的登录信息已过期，请重新登录', 401)
  // A header that is missing or empty agrees; one that is sent has to match.
  const agrees = (name: string, value: unknown) => ['', String(value)].includes(header(name))
  // Without a header it is the account's first store. Text that is no number becomes NaN, which
  // `includes` doesn't find among the stores, so it is refused.
  const store = Number(header('storeid') || account.stores[0])
  if (!agrees('userid', account.id) || !agrees('applyid', merchant.apply_id) || !agrees('libid', merchant.lib_id) || !account.stores.includes(store)) {
    refuse('您无权操作该门店', 403)
  }
  return { account, store, session: tokenHash(header('androidapp-token')), ledger: openLedger(db, { account, store, now }) }
}

/** A value of a kind that its column doesn't take. */
function isBadValue(error: unknown) {
  const { code, errcode } = error as { code?: string; errcode?: number }
  // Extended SQLite codes keep the basic code in their lowest byte: 2067 is 8 * 256 + 19 and so
  // counts as 19.
  return code === 'ERR_INVALID_ARG_TYPE' || (code === 'ERR_SQLITE_ERROR' && (errcode! & 0xff) === 19)
}

function logError(request: IncomingMessage, error: unknown) {
  // A client that left before its request was complete is no error worth logging. Otherwise the
  // query is cut off, so its values stay out of the log.
  if (request.destroyed && !request.complete) return
  console.error(request.method, request.url?.split('?')[0], error)
}
