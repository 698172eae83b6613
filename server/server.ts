import { createServer, type IncomingMessage, type ServerResponse } from 'node:http'
import type { AddressInfo } from 'node:net'
import type { Operation, Reply } from '#store/operation.ts'
import { accountByToken, tokenHash } from './http/accounts.ts'
import { serveApp } from './http/app.ts'
import { checkLedger } from './ledger/audit.ts'
import { openDatabase, type Database } from './kit/database.ts'
import { catchUp } from './kit/due.ts'
import { openLedger } from './ledger/ledger.ts'
import { payloadOf } from './http/payload.ts'
import { pictureFolder, sendPicture } from './kit/pictures.ts'
import './areas.ts'
import { refuse, Refusal } from './kit/refuse.ts'
import { Answer, rules, type Rule } from './http/serve.ts'
import { merchant } from './kit/merchant.ts'

/** What happens to the next request for an operation, in tests. */
export type Fault =
  | 'refuse'
  /** The change is made, but its answer never arrives. */
  | 'drop'
  /** The connection breaks before anything is done. */
  | 'lose'
  | { delay: number }
  /** Nothing is done before that. */
  | { after: Promise<unknown> }
  /** An envelope with this code; nothing is done. */
  | { code: number; message?: string }
  /** An HTTP error; nothing is done. */
  | { status: number }

export interface Options {
  port?: number
  host?: string
  /** A file, or ':memory:'. */
  database?: string | Database
}

export type Server = Awaited<ReturnType<typeof startServer>>

export async function startServer({ port = 0, host = '127.0.0.1', database = ':memory:' }: Options = {}) {
  const db = typeof database === 'string' ? openDatabase(database) : database
  const routes = routeRules()
  const faults: { addresses: string[]; fault: Fault }[] = []
  const running = new Set<Promise<void>>()

  const server = createServer((request, response) => {
    const answered = respond(request, response).catch((error) => {
      logError(request, error)
      if (response.headersSent) response.destroy()
      else response.writeHead(500).end()
    }).finally(() => running.delete(answered))
    running.add(answered)
  })
  // A browser repeats a request on its own when an idle connection closes under it.
  server.keepAliveTimeout = 10 * 60_000

  async function respond(request: IncomingMessage, response: ServerResponse) {
    const url = URL.parse(request.url!.replace(/^\/+/, '/'), 'http://server')
    if (!url) return void response.writeHead(400).end()
    if (!url.pathname.startsWith('/api/')) return serveApp(request, response, url.pathname)
    if (url.pathname.startsWith(pictureFolder)) return sendPicture(db, response, url.pathname.slice(pictureFolder.length))

    const path = plainPath(url.pathname.slice('/api/'.length))
    const address = `${request.method} ${path}`
    const index = faults.findIndex(({ addresses }) => addresses.includes(address))
    const fault = index < 0 ? undefined : faults.splice(index, 1)[0]!.fault
    if (fault === 'lose') return breakOff(response)
    if (typeof fault === 'object' && 'status' in fault) return void response.writeHead(fault.status).end()
    if (typeof fault === 'object' && 'after' in fault) await fault.after
    if (typeof fault === 'object' && 'delay' in fault) await new Promise((resolve) => setTimeout(resolve, fault.delay))

    const answer = fault === 'refuse' ? failed(400, '操作失败，请稍后再试')
      : typeof fault === 'object' && 'code' in fault ? failed(fault.code, fault.message ?? '操作失败')
      : await answerRequest(request, url, routes.get(address))
    if (fault === 'drop') return breakOff(response)
    const text = JSON.stringify(answer)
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
      const context = rule.open ? everybody : { ...everybody, ...signedIn(db, request, now) }
      const payload = await payloadOf(request, url, rule.operation)
      return answerOf(rule.open ? await rule.handle(payload, context) : db.transaction(() => rule.handle(payload, context)))
    } catch (error) {
      if (error instanceof Refusal) return failed(error.code, error.message, error.data)
      logError(request, error)
      return isBadValue(error) ? failed(400, '提交的内容不正确') : failed(500, '服务器内部错误，请稍后再试')
    }
  }

  await new Promise<void>((resolve, reject) => {
    server.once('error', reject)
    server.listen(port, host, resolve)
  })

  return {
    url: `http://${host.includes(':') ? `[${host}]` : host}:${(server.address() as AddressInfo).port}`,
    db,
    /** What does not add up in the books: nothing. */
    check: () => checkLedger(db),
    /** Queues what happens to the next request for an operation. */
    next(operation: Operation<any, any>, fault: Fault) {
      faults.push({ addresses: addressesOf(operation), fault })
    },
    async close() {
      const closed = new Promise((resolve) => server.close(resolve))
      server.closeAllConnections()
      await Promise.all([closed, ...running])
      db.close()
    },
  }
}

function answerOf(result: unknown): Reply {
  return result instanceof Answer
    ? { code: result.code, message: result.message, data: result.data }
    : { code: 200, message: '操作成功', data: result ?? null }
}

const failed = (code: number, message: string, data: unknown = null): Reply => ({ code, message, data })

/** The headers have left, so that no browser takes the broken connection for one that was closed anyway and tries again. */
function breakOff(response: ServerResponse) {
  response.writeHead(200, { 'Content-Length': 100 })
  response.write(' ', () => response.destroy())
}

function addressesOf({ method, path, updatePath }: Operation<any, any>) {
  return [`${method} ${plainPath(path)}`, ...(updatePath ? [`PUT ${plainPath(updatePath)}`] : [])]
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
function plainPath(path: string) {
  const parts = path.split('/').filter(Boolean)
  return (parts[0] === merchant.apply_id ? parts.slice(1) : parts).join('/')
}

function signedIn(db: Database, request: IncomingMessage, now: number) {
  const header = (name: string) => String(request.headers[name] ?? '')
  const account = accountByToken(db, header('androidapp-token'), now)
  if (!account) refuse('您的登录信息已过期，请重新登录', 401)
  const agrees = (name: string, value: unknown) => ['', String(value)].includes(header(name))
  const store = Number(header('storeid') || account.stores[0])
  if (!agrees('userid', account.id) || !agrees('applyid', merchant.apply_id) || !agrees('libid', merchant.lib_id) || !account.stores.includes(store)) {
    refuse('您无权操作该门店', 403)
  }
  return { account, store, session: tokenHash(header('androidapp-token')), ledger: openLedger(db, { account, store, now }) }
}

/** A value of a kind that its column doesn't take. */
function isBadValue(error: unknown) {
  const { code, errcode } = error as { code?: string; errcode?: number }
  return code === 'ERR_INVALID_ARG_TYPE' || (code === 'ERR_SQLITE_ERROR' && (errcode! & 0xff) === 19)
}

function logError(request: IncomingMessage, error: unknown) {
  if (request.destroyed && !request.complete) return
  console.error(request.method, request.url?.split('?')[0], error)
}
