/*
 * Runs send and addressOf against a stubbed fetch and checks addresses, headers, retries and what
 * the user is told. Session and store come from records, which stands in for localStorage and is
 * refilled before each test. Fake timers let time-outs of minutes and pauses between attempts pass
 * at once.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { now } from '#base/clock.ts'
import { outcomeOf } from '#blocks/call.ts'
import type { Request } from '#store/operation.ts'
import { addressOf, send } from './http.ts'

/**
 * vi.mock is lifted above the imports, so what its factories use has to be made in vi.hoisted,
 * which is lifted too.
 */
const notices = vi.hoisted(() => [] as string[])
vi.mock('quasar', () => ({ LoadingBar: { start() {}, stop() {} } }))
// fail gives back nothing here, so attempt hands undefined to finally, which accepts it.
vi.mock('#base/notify.ts', () => ({ notify: { fail: (message: string) => void notices.push(message) } }))
const asked = vi.hoisted(() => vi.fn<() => void>())
vi.mock('./signInAgain.ts', () => ({ askToSignIn: asked }))
vi.mock('#base/settings.ts', () => ({ settings: { server: 'https://server', updateServer: 'https://updates' } }))

const records: Record<string, string> = {}
const fetched = vi.fn<typeof fetch>()
const request: Request = { method: 'GET', path: 'v3/member/read', repeatable: true }
const done = (data: unknown = 1) => Response.json({ code: 200, message: 'OK', data })

// Only these two records are restored; a test that adds another key has to remove it itself.
beforeEach(() => {
  vi.useFakeTimers()
  vi.stubGlobal('fetch', fetched.mockReset())
  vi.stubGlobal('localStorage', { getItem: (key: string) => records[key] ?? null })
  notices.length = 0
  records.app_user_info = '{"access_token":"T","user_id":7}'
  records.app_header_local = '{"store_id":2,"apply_id":"A1","lib_id":3}'
  // Vitest runs a function returned from beforeEach as the clean-up after the test.
  return () => vi.useRealTimers()
})

const headers = (call = 0) => fetched.mock.calls[call]![1]!.headers
const identity = { Client: 'app', 'Androidapp-Token': 'T', UserId: '7' }
const store = { StoreId: '2', ApplyId: 'A1', LibId: '3' }

// Only slashes at the very start of the placed path are trimmed, so a leading slash behind A1
// stays double. The authorize path goes without A1 but keeps the store headers; the update path
// loses both and changes server.
test.each([
  ['v3/member/read', 'https://server/A1/v3/member/read', { ...identity, ...store }],
  ['/v3/file/images', 'https://server/A1//v3/file/images', { ...identity, ...store }],
  ['/oauth/authorize/android-app-local', 'https://server/oauth/authorize/android-app-local', { ...identity, ...store }],
  ['oauth/v1/app-update', 'https://updates/oauth/v1/app-update', identity],
])('%s is sent to %s', async (path, address, expected) => {
  fetched.mockResolvedValue(done())
  await send({ ...request, path })
  expect(fetched.mock.calls[0]![0]).toBe(address)
  expect(headers()).toEqual(expected)
})

test('an answer tells the time', async () => {
  const tomorrow = Date.now() + 86_400_000
  fetched.mockResolvedValue(Response.json({ code: 200 }, { headers: { date: new Date(tomorrow).toUTCString() } }))
  await send(request)
  // HTTP dates carry whole seconds, hence the tolerance.
  expect(Math.abs(now() - tomorrow / 1000)).toBeLessThan(2)
})

// A null list becomes empty only because page is there. The code '07' stays text, since its name
// is not that of an id.
test.each([
  [{ list: null, page: { totalCount: 0 } }, { list: [], page: { totalCount: 0 } }],
  [{ list: [{ id: '7', store_id: 2, code: '07' }], page: {} }, { list: [{ id: 7, store_id: 2, code: '07' }], page: {} }],
  [null, null],
])('whatever a server leaves out of %j, pages find lists and comparable ids', async (data, expected) => {
  fetched.mockResolvedValue(Response.json({ code: 200, message: '', data }))
  expect((await send(request)).data).toEqual(expected)
})

test('before sign-in a request names neither user nor store', async () => {
  delete records.app_user_info
  delete records.app_header_local
  fetched.mockResolvedValue(done())
  await send({ ...request, path: '/oauth/x' })
  expect(fetched.mock.calls[0]![0]).toBe('https://server/oauth/x')
  expect(headers()).toEqual({ Client: 'app' })
})

// The path has a question mark already, so the parameters follow an ampersand. Null is left out,
// while an empty text is sent.
test('lists travel in brackets, behind what the path asks already', () => {
  expect(addressOf({ path: 'v3/x?id=4', query: { ids: ['a', 'b&c'], none: null, empty: '' } }))
    .toBe(`https://server/A1/v3/x?id=4&${new URLSearchParams([['ids[]', 'a'], ['ids[]', 'b&c'], ['empty', '']])}`)
})

/** How often a request is sent when each attempt ends the same way. */
async function attempts(answer: () => Promise<Response>, way: Partial<Request>) {
  // A real fetch rejects when its signal aborts; the race imitates that, so an answer that never
  // comes ends by the time-out.
  fetched.mockImplementation((_, init) => Promise.race([
    answer(),
    new Promise<Response>((_resolve, reject) => init!.signal!.addEventListener('abort', () => reject(new Error('aborted')))),
  ]))
  // Not awaited yet: the request can only finish once the timers below have run.
  const outcome = outcomeOf(send({ ...request, method: 'POST', ...way }))
  await vi.runAllTimersAsync()
  expect((await outcome).state).toBe('failed')
  return fetched.mock.calls.length
}

/**
 * Makes a new response for each call, as a body can be read only once.
 */
const status = (code: number) => async () => new Response('', { status: code })
const noConnection = async () => Promise.reject(new TypeError('Failed to fetch'))
const noAnswer = () => new Promise<Response>(() => {})

// Four is the first attempt plus three retries. 429 and 503 mean the request was not taken, so
// even a booking is repeated. A time-out has status 0 and counts as an answer for harmless
// requests; no connection and unreadable replies have no status and end at once.
test.each([
  ['HTTP 500', status(500), 4, 1],
  ['HTTP 429', status(429), 4, 4],
  ['HTTP 503', status(503), 4, 4],
  ['a time-out', noAnswer, 4, 1],
  ['no connection', noConnection, 1, 1],
  ['an unreadable reply', async () => new Response('<html>'), 1, 1],
])('after %s a harmless request is sent %i times, one that books something %i times', async (_, answer, harmless, booking) => {
  expect(await attempts(answer, { repeatable: true })).toBe(harmless)
  // Each retry is announced before its pause, and the last failure is thrown without a notice.
  expect(notices.length).toBe(harmless - 1)
  fetched.mockReset()
  expect(await attempts(answer, { repeatable: false })).toBe(booking)
})

// The retry after a lost request gives up isKept, so a second loss ends it: two attempts, not
// four.
test('a lost request with a number is sent once more where the server knows numbers', async () => {
  const numbered = { repeatable: false, number: 'a1' }
  expect(await attempts(noConnection, numbered)).toBe(1)
  records.app_user_info = '{"access_token":"T","user_id":7,"keeps_numbers":true}'
  fetched.mockClear()
  expect(await attempts(noConnection, numbered)).toBe(2)
  // Both carry the same number, by which the server can tell that they are one request.
  expect(fetched.mock.calls.map(([address]) => address)).toEqual(Array(2).fill('https://server/A1/v3/member/read?request=a1'))
})

test.each([true, false])('numbers, and fields that go with them, are sent where the server keeps numbers: %s', async (keeps_numbers) => {
  records.app_user_info = JSON.stringify({ access_token: 'T', keeps_numbers })
  fetched.mockResolvedValue(done())
  await send({ method: 'POST', path: 'v3/x', repeatable: false, number: 'a1', attempt: 1, extras: ['edited'], body: { recount: 1, rows: [{ id: 1, edited: ['name'] }] } })
  const [address, init] = fetched.mock.calls[0]!
  expect(address).toBe(`https://server/A1/v3/x${keeps_numbers ? '?request=a1&attempt=1' : ''}`)
  // The field named in extras is dropped at any depth, here inside a row; recount is not named
  // there and stays either way.
  expect(JSON.parse(String(init!.body))).toEqual({ recount: 1, rows: [{ id: 1, ...keeps_numbers && { edited: ['name'] } }] })
})

test('ids are numbers for the pages, however they come, and other texts stay as they are', async () => {
  // A text is converted only if the number turns back into the same text: '012' would become 12,
  // and the twenty digits of trade_id would lose their last ones.
  const data = { id: '7', list: [{ store_id: '0', goodsId: '12', parent_id: '', link_id: '12,35', open_id: '012', trade_id: '42000012345678901234', code: '7' }] }
  fetched.mockResolvedValue(done(data))
  expect((await send(request)).data).toEqual({ id: 7, list: [{ ...data.list[0], store_id: 0, goodsId: 12 }] })
})

test('a second attempt a second later can succeed, with the identity of the first', async () => {
  fetched.mockResolvedValueOnce(new Response('', { status: 503 })).mockResolvedValueOnce(done())
  const reply = send(request)
  await vi.advanceTimersByTimeAsync(999)
  expect(fetched).toHaveBeenCalledTimes(1)
  // Address and headers are built once before the first attempt, so a store record that vanishes
  // during the pause changes nothing.
  delete records.app_header_local
  await vi.advanceTimersByTimeAsync(1)
  expect((await reply).data).toBe(1)
  expect(fetched.mock.calls[1]![0]).toBe(fetched.mock.calls[0]![0])
  expect(headers(1)).toEqual(headers(0))
})

test('a refusal with a known code is told to the user and reaches the caller', async () => {
  // The refusal is in the body of an HTTP 200, so it counts as a reply and is not repeated; the
  // notice has its own wording, not the server's.
  fetched.mockResolvedValue(Response.json({ code: 403, message: '没有权限', data: null }))
  expect(await send(request)).toMatchObject({ code: 403, message: '没有权限' })
  expect(notices).toEqual(['对不起，您暂无权限！'])
})

test('a late answer to an ended session tells the next one nothing', async () => {
  fetched.mockImplementation(async () => {
    // The token changes while the answer is on its way, so send finds another session than it
    // started with and skips the code.
    records.app_user_info = '{"access_token":"T2","user_id":7}'
    return Response.json({ code: 401, message: '', data: null })
  })
  expect((await send(request)).code).toBe(401)
  // send does not wait for the import of signInAgain.ts, so the check has to.
  await vi.dynamicImportSettled()
  // Relies on no earlier test answering 401, as asked is not cleared in beforeEach.
  expect(asked).not.toHaveBeenCalled()
  fetched.mockResolvedValue(Response.json({ code: 401, message: '', data: null }))
  await send(request)
  await vi.dynamicImportSettled()
  expect(asked).toHaveBeenCalledOnce()
})
