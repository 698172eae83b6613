import { LoadingBar } from 'quasar'
import { setClock } from '#base/clock.ts'
import { notify } from '#base/notify.ts'
import { keepsNumbers } from '#base/session.ts'
import { settings } from '#base/settings.ts'
import { readRecord } from '#base/storage.ts'
import type { Paged, Reply, Request } from '#store/operation.ts'

const TIMEOUT = 300_000
const RETRIES = 3
const PAUSE = 1000
const UNREADABLE = '服务器的答复无法读取'
const UPDATE_PATH = 'oauth/v1/app-update'
const PATHS_OF_NO_STORE = ['/oauth/authorize/android-app-local', '/api/v1/cloud-goods/get-code-data']

const IDS = /(^id|_id|Id)$/

const noticeOfCode = new Map([
  [403, '对不起，您暂无权限！'],
  [404, '对不起，您访问的接口不存在！'],
  [422, '对不起，系统发生故障，请稍后再试！'],
  [429, '对不起，您访问太频繁了，等等再试！'],
  [500, '对不起，内部服务器错误，请稍后再试！'],
  [501, '对不起，服务器发生故障，请稍后再试！'],
])

let isPageLeft = false

/** What is sent as the last thing outlives the page. */
export function watchLeaving() {
  addEventListener('pagehide', () => (isPageLeft = true))
  addEventListener('pageshow', () => (isPageLeft = false))
}

/** Sends one request to the server and gives its reply, whatever the code. Rejects when no reply came. */
export async function send(request: Request): Promise<Reply> {
  const token = sessionToken()
  const address = addressOf(request)
  const init = { method: request.method, ...contentOf(request) }
  LoadingBar.start()
  try {
    const isKept = Boolean(request.number) && keepsNumbers()
    const reply = await attempt(address, init, { repeatable: request.repeatable, isKept }, RETRIES)
    // Whoever has signed out or in again meanwhile is not concerned.
    if (sessionToken() === token) showCode(reply.code)
    return reply
  } finally {
    LoadingBar.stop()
  }
}

const sessionToken = () => readRecord('app_user_info')?.access_token

export function addressOf({ path, query, number, attempt }: Pick<Request, 'path' | 'query' | 'number' | 'attempt'>) {
  const header = readRecord('app_header_local')
  const forUpdate = path === UPDATE_PATH
  const placed = header && !forUpdate && !PATHS_OF_NO_STORE.includes(path) ? `${header.apply_id}/${path}` : path
  const parameters = queryOf({ ...query, ...keepsNumbers() && { request: number, attempt: attempt || undefined } })
  const separator = path.includes('?') ? '&' : '?'
  return `${forUpdate ? settings.updateServer : settings.server}/${placed.replace(/^\/+/, '')}${parameters && separator + parameters}`
}

/** Lists travel as key[]=a&key[]=b; what is missing is left out. */
function queryOf(query: Request['query']) {
  const parameters = new URLSearchParams()
  for (const [key, value] of Object.entries(query ?? {})) {
    if (Array.isArray(value)) for (const item of value) parameters.append(`${key}[]`, String(item))
    else if (value !== undefined && value !== null) parameters.append(key, String(value))
  }
  return parameters.toString()
}

function contentOf({ path, body, extras }: Request) {
  const session = readRecord('app_user_info')
  const store = path === UPDATE_PATH ? undefined : readRecord('app_header_local')
  const headers: Record<string, string> = { Client: 'app' }
  if (session?.access_token) {
    headers['Androidapp-Token'] = String(session.access_token)
    headers.UserId = String(session.user_id)
  }
  if (store) {
    headers.StoreId = String(store.store_id)
    headers.ApplyId = String(store.apply_id)
    headers.LibId = String(store.lib_id)
  }
  if (body === undefined || body === null) return { headers }
  if (body instanceof FormData) return { headers, body }
  headers['Content-Type'] = 'application/json'
  const unknown = keepsNumbers() ? [] : extras ?? []
  return { headers, body: JSON.stringify(body, (name, value) => unknown.includes(name) ? undefined : value) }
}

interface Repeatable {
  repeatable: boolean
  /** The server knows the request by its number: once more does no harm, whatever has become of the first. */
  isKept: boolean
}

async function attempt(address: string, init: RequestInit, { repeatable, isKept }: Repeatable, retries: number): Promise<Reply> {
  const { reply, status, message } = await fetchOnce(address, init)
  if (reply) return reply
  // 429 and 503 say that the server did not take the request; after anything else a write may already be booked.
  const wasTaken = status !== 429 && status !== 503
  const mayRepeat = !wasTaken || isKept || (repeatable && status !== undefined)
  if (!mayRepeat || retries === 0) throw new Error(message)
  const dismiss = notify.fail('对不起。请求超时，系统正在努力重试，请稍后！')
  await new Promise((resolve) => setTimeout(resolve, PAUSE))
  return attempt(address, init, { repeatable, isKept: isKept && !wasTaken }, retries - 1).finally(dismiss)
}

/** Status 0 stands for a time-out, no status for no connection or an unreadable reply. */
async function fetchOnce(address: string, init: RequestInit): Promise<{ reply?: Reply; status?: number; message: string }> {
  const abort = new AbortController()
  const timer = setTimeout(() => abort.abort(), TIMEOUT)
  const asked = Date.now()
  try {
    const response = await fetch(address, { ...init, signal: abort.signal, keepalive: isPageLeft })
    setClock(response.headers.get('date'), asked)
    if (response.ok) return { reply: completed(await response.json()), message: UNREADABLE }
    return { status: response.status, message: `服务器暂时无法处理请求（${response.status}）` }
  } catch (error) {
    if (abort.signal.aborted) return { status: 0, message: '请求超时，请稍后重试' }
    if (error instanceof SyntaxError) return { message: UNREADABLE }
    return { message: '网络连接失败，请检查网络后重试' }
  } finally {
    clearTimeout(timer)
  }
}

/** A page without rows may come without its list. */
function completed(reply: Reply): Reply {
  const data = reply.data as Partial<Paged<unknown>> | null | undefined
  if (data?.page) data.list ??= []
  return withNumericIds(reply)
}

/** Ids may come as text at one time and as numbers at another; pages compare them. */
function withNumericIds<Value>(value: Value): Value {
  for (const name in value) {
    const each: unknown = value[name]
    if (typeof each === 'object') withNumericIds(each)
    else if (typeof each === 'string' && IDS.test(name) && String(Number(each)) === each) value[name] = Number(each) as never
  }
  return value
}

function showCode(code: number) {
  const notice = noticeOfCode.get(code)
  if (notice) notify.fail(notice)
  else if (code === 401 && sessionToken()) import('./signInAgain.ts').then(({ askToSignIn }) => askToSignIn())
}
