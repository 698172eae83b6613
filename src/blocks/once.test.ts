/*
 * Runs `useOnce` against two simulated servers and checks the numbers that requests carry, the
 * `earlier` note on replies and how often the user is asked. `line` remembers numbers, which leads
 * through `sendNumbered`; `forgetfulServer` turns `keepsNumbers` off, which leads through
 * `sendKnowingly`. Several `useOnce` calls over one `storage()` act as several pages or windows:
 * each has its own map, and only the stored list is shared. `storage` has to be stubbed before the
 * first request that is stored, and `location` before a `useOnce` with a name is made.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { keepsNumbers } from '#base/session.ts'
import { ask, post, save, useTransport, type Reply, type Request } from '#store/operation.ts'
import { outcomeOf } from './call.ts'
import { confirm } from './confirm.ts'
import { useOnce } from './once.ts'

vi.mock('#base/session.ts', () => ({ keepsNumbers: vi.fn(() => true) }))
// `askToWait` keeps what `fail` returns and calls it once the answer is there, so this has to give
// back a function.
vi.mock('#base/notify.ts', () => ({ notify: { fail: () => () => {} } }))
vi.mock('./confirm.ts', () => ({ confirm: vi.fn() }))

const make = post<{ total: number }>('make')
const tag = save<{ id?: number; name: string }>('tag/')
const look = ask<void>('look')

afterEach(() => {
  vi.unstubAllGlobals()
  // `forgetfulServer` turns this to false, which would send the next test with `line` through
  // `sendKnowingly`.
  vi.mocked(keepsNumbers).mockReturnValue(true)
})

/** What all windows of the till share. It takes so many characters. */
function storage(room = Infinity) {
  const records = new Map<string, string>()
  vi.stubGlobal('localStorage', {
    getItem: (key: string) => records.get(key) ?? null,
    setItem(key: string, text: string) {
      // Text no longer than what the key already holds is taken even with `room` at 0.
      // `dropStored` relies on that when it writes a shorter list to a full storage.
      if (text.length > Math.max(state.room, records.get(key)?.length ?? 0)) throw new Error('QuotaExceededError')
      records.set(key, text)
    },
  })
  // Handed to the test, which may change `room` between two writes; `setItem` reads it anew each
  // time.
  const state = { room, records }
  return state
}

/** Whether the next answers arrive, and what the next requests wait for. The server knows each number only once. */
function line() {
  const state = { isLost: false, before: undefined as Promise<void> | undefined }
  const sent: Request[] = []
  const done = new Map<string, number>()
  useTransport(async ({ ...request }) => {
    sent.push(request)
    // Read as the request arrives: clearing `before` afterwards lets newer requests through while
    // this one still waits.
    await state.before
    const { number, attempt } = request
    const repeated = done.has(number!)
    // Comes before the loss below, so a lost answer means that the work was done. The attempt that
    // arrived first is kept, and later ones with the same number are told of it.
    if (!repeated) done.set(number!, attempt!)
    if (state.isLost) throw new Error('网络连接失败')
    return { code: 200, message: '', data: null, ...(repeated && { repeated, attempt: done.get(number!) }) }
  })
  return { state, numbers: () => sent.map(({ number }) => number), sent }
}

test('until it is done, what is asked for again has the same number, also when it was changed', async () => {
  const { state, numbers } = line()
  const { once } = useOnce()
  state.isLost = true
  await expect(once(() => make({ total: 5 }))).rejects.toThrow()
  state.isLost = false
  // The repeat is sent as attempt 1 and the server names attempt 0, so `earlier` is `tries[0]`,
  // whose words are the same. This success drops the number, and the next call begins without a
  // history.
  expect((await once(() => make({ total: 5 }))).earlier).toMatchObject({ isSame: true })
  expect((await once(() => make({ total: 5 }))).earlier).toBeUndefined()
  const [first, second, third] = numbers()
  expect([first, first === second, second === third]).toEqual([expect.stringMatching(/^[0-9a-f]{32}$/), true, false])
})

test('where each is a thing of its own, another one has another number, the same one has not', async () => {
  const { state, numbers } = line()
  const { once } = useOnce({ byContent: true })
  state.isLost = true
  // The first 6 differs from the words of the last try and gets a new number; the second 6 finds
  // its own words there and keeps it.
  for (const total of [5, 6, 6]) await expect(once(() => make({ total }))).rejects.toThrow()
  const [five, six, again] = numbers()
  expect([five === six, six === again]).toEqual([false, true])
})

test('an answer says which of the changed requests it belongs to', async () => {
  const { state } = line()
  const { once } = useOnce()
  const total = (total: number) => once(() => make({ total })).then(({ earlier }) => earlier, () => 'lost')
  state.isLost = true
  expect([await total(5), await total(6)]).toEqual(['lost', 'lost'])
  state.isLost = false
  // 5, 6 and 6 went out under one number as attempts 0, 1 and 2. The server did attempt 0, so
  // `tries[0]` is told, though 6 was asked for last.
  expect(await total(6)).toMatchObject({ as: '{"total":5}', isSame: false })
  // From now on it is another one.
  expect(await total(6)).toBeUndefined()
})

test('what was changed after a refusal and done is no news, though its answer came only at the second try', async () => {
  // The refusal leaves the number with one try, so the second call is attempt 1. The answer names
  // attempt 1, too: it was this very call that was done, hence no `earlier`.
  const answers = [{ code: 400, message: '库存不足', data: null }, { code: 200, message: '', data: null, repeated: true, attempt: 1 }]
  useTransport(async () => answers.shift()!)
  const { once } = useOnce()
  await once(() => make({ total: 5 }))
  expect((await once(() => make({ total: 4 }))).earlier).toBeUndefined()
})

test('a record that is switched on, off and on again is changed three times', async () => {
  const { state, numbers } = line()
  const { once } = useOnce()
  state.isLost = true
  // Each name is compared with the last try only. The second 'on' follows 'off' and gets a new
  // number; the third follows 'on' and keeps it.
  for (const name of ['on', 'off', 'on', 'on']) await expect(once(() => tag({ id: 4, name }))).rejects.toThrow()
  const [, , on, onAgain] = numbers()
  expect([new Set(numbers()).size, on === onAgain]).toEqual([3, true])
})

test('opposite actions have a number each', async () => {
  const { state, numbers } = line()
  const { once } = useOnce()
  state.isLost = true
  // `about` is part of the key, so the third call finds the number of the first, although 'out'
  // was asked for in between.
  for (const about of ['', 'out', '']) await expect(once(() => make({ total: 5 }), { about })).rejects.toThrow()
  state.isLost = false
  await once(() => make({ total: 5 }), { about: 'out' })
  await once(() => make({ total: 5 }))
  const [into, out, intoAgain, outAgain, done] = numbers()
  expect([into === out, intoAgain === into, outAgain === out, done === into]).toEqual([false, true, true, true])
})

test('what one tap asks for has numbers of its own, and another change of a record is another one', async () => {
  const { state, numbers, sent } = line()
  const { once } = useOnce()
  state.isLost = true
  // `turn` tells the two `make` requests apart, whose path is the same. A second try therefore has
  // to ask in the same order to find its numbers again. `once` wants a single reply, so the first
  // is passed on.
  const both = (name: string) => once(() => Promise.all([make({ total: 1 }), make({ total: 2 }), tag({ id: 4, name }), look()]).then(([reply]) => reply))
  await expect(both('常客')).rejects.toThrow()
  await expect(both('老顾客')).rejects.toThrow()
  expect(sent.map(({ path }) => path).slice(0, 4)).toEqual(['make', 'make', 'tag/update?id=4', 'look'])
  const [one, two, changed, read, oneAgain, twoAgain, changedAgain] = numbers()
  expect(new Set([one, two, changed]).size).toBe(3)
  expect([read, oneAgain, twoAgain, changedAgain === changed]).toEqual([undefined, one, two, false])
})

test('what is done forgets its own number, not that of another page with the same words', async () => {
  storage()
  const { state, numbers } = line()
  const [money, points] = [useOnce({ lasting: true }), useOnce({ lasting: true })]
  const deduct = () => money.once(() => make({ total: 10 }), { about: '1 扣除成功' })
  state.isLost = true
  await expect(deduct()).rejects.toThrow()
  state.isLost = false
  // The words are equal, but the path is part of the key: this success takes only its own number
  // out of the shared list.
  await points.once(() => post('points')(), { about: '1 扣除成功' })
  expect((await deduct()).earlier).toMatchObject({ isSame: true })
  expect(numbers()[2]).toBe(numbers()[0])
})

test.each([false, true])('what another window did with the same number is no success here, and is known there (answer lost: %s)', async (isLost) => {
  storage()
  const { state } = line()
  const [here, there] = [useOnce({ lasting: true }), useOnce({ lasting: true })]
  const deduct = ({ once }: typeof here, total: number) => once(() => make({ total })).then(({ earlier }) => earlier ?? 'done', () => 'lost')
  const late = Promise.withResolvers<void>()
  state.before = late.promise
  const ten = deduct(here, 10)
  // The first request must already be waiting for `late` here. The other window then overtakes it
  // with the same number, found in the storage, as attempt 1.
  Object.assign(state, { before: undefined, isLost })
  expect(await deduct(there, 100)).toBe(isLost ? 'lost' : 'done')
  state.isLost = false
  late.resolve()
  // This was attempt 0, and the server names attempt 1, more than this window had made. So it was
  // done elsewhere, and the number stays for the window that may still need it.
  expect(await ten).toMatchObject({ isSame: false })
  // The tries are now 10 and 100, and the server did attempt 1, which is the 100.
  if (isLost) expect(await deduct(there, 100)).toMatchObject({ as: '{"total":100}', isSame: true })
  expect(await deduct(here, 10)).toBe('done')
})

test('with a full storage, what is done does not come back from there', async () => {
  const full = storage()
  const { state, numbers } = line()
  const { once } = useOnce({ lasting: true })
  const deduct = (about: string) => once(() => make({ total: 10 }), { about })
  state.isLost = true
  await expect(deduct('1')).rejects.toThrow()
  full.room = 0
  // The longer list doesn't fit, so this entry stays in the page's own map.
  await expect(deduct('2, whose words are longer')).rejects.toThrow()
  state.isLost = false
  expect((await deduct('1')).earlier).toBeDefined()
  expect((await deduct('1')).earlier).toBeUndefined()
  expect((await deduct('2, whose words are longer')).earlier).toBeDefined()
  // Five requests, three numbers: one for each of the two, and a new one for '1' after it was
  // done.
  expect(new Set(numbers()).size).toBe(3)
})

test('what another window has stored since holds over what this one had no room for', async () => {
  const full = storage()
  const { state, numbers } = line()
  const [here, there] = [useOnce({ lasting: true }), useOnce({ lasting: true })]
  state.isLost = true
  full.room = 0
  await expect(here.once(() => make({ total: 10 }))).rejects.toThrow()
  full.room = Infinity
  // `there` finds nothing stored and stores a new number. `here` still remembers its first one,
  // but `all()` spreads the stored entries last, so they win.
  for (const { once } of [there, here]) await expect(once(() => make({ total: 10 }))).rejects.toThrow()
  const [own, stored, again] = numbers()
  expect([own === stored, again === stored]).toEqual([false, true])
})

/** A server that does whatever it is asked for, as often as it is. The answers may be late. */
function forgetfulServer(...answers: (Partial<Reply> | Promise<Partial<Reply>> | 'lost')[]) {
  vi.mocked(keepsNumbers).mockReturnValue(false)
  // The reset also clears the calls of earlier tests, which `asked` would count.
  vi.mocked(confirm).mockReset().mockResolvedValue(true)
  const state = { done: 0 }
  useTransport(async () => {
    // Counts what arrives, lost and refused requests included, so it shows whether anything was
    // sent.
    state.done++
    const answer = answers.shift() ?? {}
    if (answer === 'lost') throw new Error('网络连接失败')
    return { code: 200, message: '', data: null, ...await answer }
  })
  const { once } = useOnce({ lasting: true })
  const deduct = async (about = '沈清禾') => (await outcomeOf(once(() => make({ total: 10 }), { about, as: '扣除 ¥10' }))).state
  return { state, deduct, asked: () => vi.mocked(confirm).mock.calls.length }
}

test.each([
  ['no answer', ['lost'], 1],
  ['an error after it', [{ code: 500 }], 1],
  ['a refusal', [{ code: 400 }], 0],
  ['a refusal after no answer', ['lost', { code: 400 }], 2],
  ['success', [{}], 0],
] as const)('a server that knows no numbers is asked for it again after a question, where the last answer was %s', async (_, answers, questions) => {
  storage()
  const { state, deduct, asked } = forgetfulServer(...answers)
  // Uses up the listed answers. After 'lost', the 400 comes only after a first question, and it
  // says nothing about the try before: that doubt is put back and leads to the second question.
  for (const _ of answers) await deduct()
  expect([await deduct('陆一鸣'), state.done]).toEqual(['done', answers.length + 1])
  expect([await deduct(), state.done, asked()]).toEqual(['done', answers.length + 2, questions])
  // Now it is done.
  expect([await deduct(), asked()]).toEqual(['done', questions])
})

test('who leaves a form without an answer and fills it in anew is asked once, too, also after a reload', async () => {
  const { records } = storage()
  const { state, asked } = forgetfulServer('lost', { code: 400 })
  const fillIn = async (total: number) => {
    vi.stubGlobal('location', { hash: '#/payment' })
    // A new `useOnce` has an empty map, as after a reload, so what it knows comes from the
    // storage.
    await outcomeOf(useOnce({ name: '其他付款' }).once(() => make({ total })))
    return [state.done, asked()]
  }
  expect(await fillIn(10)).toEqual([1, 0])
  // Nothing of what was typed.
  expect(records.get('app_unanswered')).not.toContain('total')
  // 11 is refused, which puts the doubt about the first 10 back. The next 10 is asked about and
  // succeeds, and the last finds nothing to ask about.
  expect([await fillIn(11), await fillIn(10), await fillIn(10)]).toEqual([[2, 1], [3, 2], [4, 2]])
  expect(vi.mocked(confirm).mock.lastCall![0].title).toBe('“其他付款”可能已经成功')
  expect(records.get('app_unanswered')).toBe('[]')
})

test('who leaves a form without an answer is asked by any server; who stays in it, only where it would be done again', async () => {
  storage()
  vi.stubGlobal('location', { hash: '#/payment' })
  vi.mocked(confirm).mockReset().mockResolvedValue(true)
  const { state, numbers } = line()
  const pay = ({ once }: ReturnType<typeof useOnce>) => outcomeOf(once(() => make({ total: 10 })))
  const form = () => useOnce({ name: '其他付款' })
  state.isLost = true
  const left = form()
  await pay(left)
  // The form's own map still has the key, so the same number goes out without a question.
  await pay(left)
  expect(confirm).not.toHaveBeenCalled()
  state.isLost = false
  // The new form finds only the stored entry, so it asks; after the yes it sends a new number.
  await pay(form())
  expect(confirm).toHaveBeenCalledTimes(1)
  await pay(form())
  expect(confirm).toHaveBeenCalledTimes(1)
  const [first, again, anew] = numbers()
  expect([first === again, again === anew]).toEqual([true, false])
})

test.each([
  [10, 200, 'done', 1],
  [11, 200, 'dropped', 1],
  [10, 400, 'refused', 1],
  [11, 400, 'done', 2],
])('an answer that comes while a form asks whether to do it again is its own if it asks for the same: ¥%s after %s, %s', async (again, code, becomes, sent) => {
  storage()
  vi.stubGlobal('location', { hash: '#/payment' })
  const late = Promise.withResolvers<Partial<Reply>>()
  const { state } = forgetfulServer(late.promise)
  // Stays open until the abort, whose reason carries the body and reply of the first request.
  vi.mocked(confirm).mockImplementation((_, signal) => new Promise((resolve) => signal!.addEventListener('abort', () => resolve(false))))
  const pay = (total: number) => outcomeOf(useOnce({ name: '其他付款' }).once(() => make({ total })))
  const payments = [pay(10), pay(again)]
  late.resolve({ code })
  // The same amount takes over the reply, 200 or 400. Another amount is dropped after a 200, but
  // sent after a 400, since nothing was done.
  expect((await Promise.all(payments)).map((outcome) => outcome.state)).toEqual([code === 200 ? 'done' : 'refused', becomes])
  expect(state.done).toBe(sent)
})

test('the doubt about one member stays while the same is done for another', async () => {
  storage()
  const { asked } = forgetfulServer('lost')
  const store = async (hash: string) => {
    // Has to come first: `useOnce` reads the hash when it is made and puts it into its keys.
    vi.stubGlobal('location', { hash })
    await outcomeOf(useOnce({ name: '存取' }).once(() => make({ total: 1 })))
    return asked()
  }
  expect([await store('#/goods?id=1'), await store('#/goods?id=2'), await store('#/goods?id=1')]).toEqual([0, 0, 1])
})

test('nothing is sent after a no, and later that day she wants it once more', async () => {
  vi.useFakeTimers({ toFake: ['Date'] })
  storage()
  const { state, deduct, asked } = forgetfulServer('lost')
  await deduct()
  vi.mocked(confirm).mockResolvedValue(false)
  expect([await deduct(), state.done]).toEqual(['dropped', 1])
  expect(vi.mocked(confirm).mock.lastCall![0].title).toBe('“扣除 ¥10”可能已经成功')
  // 7200 seconds are more than the 3600 of `RETRIED`, so nothing is asked. The no hadn't renewed
  // the time, as `makeSure` throws before `keep`.
  vi.setSystemTime(Date.now() + 2 * 3_600_000)
  expect([await deduct(), state.done, asked()]).toEqual(['done', 2, 1])
  vi.useRealTimers()
})

test('an answer that takes too long is heard, and ends the question whether to do it again', async () => {
  vi.useFakeTimers()
  storage()
  const late = Promise.withResolvers<Partial<Reply>>()
  const { state } = forgetfulServer(late.promise)
  const { once } = useOnce({ lasting: true })
  const deduct = () => outcomeOf(once(() => make({ total: 10 })))
  const first = deduct()
  await vi.advanceTimersByTimeAsync(10_000)
  vi.mocked(confirm).mockImplementation((_, signal) => new Promise((resolve) => signal!.addEventListener('abort', () => resolve(false))))
  const second = deduct()
  // However long she thinks about it, nothing was sent that could be lost.
  await vi.advanceTimersByTimeAsync(20_000)
  late.resolve({})
  // Although the body is the same, `lasting` doesn't hand the reply over: the second call is
  // dropped, and `late` of the first tells the success.
  expect([await second, state.done]).toEqual([{ state: 'dropped', message: '' }, 1])
  expect(await first).toMatchObject({ state: 'failed', late: expect.any(Promise) })
  expect(await (await first as { late: unknown }).late).toMatchObject({ state: 'done' })
  vi.useRealTimers()
})
