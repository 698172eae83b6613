/*
 * Takes useRecordForm through reading, typing, saving, leaving and coming back, with neither a
 * page nor a server. Most tests open a form with tagForm, whose `read` and `save` are spies that a
 * test can replace, let the first read end with `settled`, type into `form.record` and save. They
 * then look at what `save` was given, what the user was told and whether backTo was called. The
 * last two send through the real operation.ts over a transport of their own. The mocks and the
 * global stubs are shared by all tests.
 */
import { computed, createApp, effectScope } from 'vue'
import { matchedRouteKey, routeLocationKey } from 'vue-router'
import { beforeEach, expect, test, vi } from 'vitest'
import { notify } from '#base/notify.ts'
import { keepsNumbers } from '#base/session.ts'
import { post, save, useTransport } from '#store/operation.ts'
import { backTo } from '../navigate.ts'
import { useRecordForm } from './recordForm.ts'

// Vitest moves these calls above the imports, so the form gets the mocks as well. keepsNumbers
// returns undefined until a test gives it a value.
vi.mock('../navigate.ts', () => ({ backTo: vi.fn() }))
vi.mock('#base/session.ts', () => ({ keepsNumbers: vi.fn() }))
vi.mock('#base/notify.ts', () => ({ notify: { ok: vi.fn(), fail: vi.fn() } }))
// Forgets the calls of the test before, which toHaveBeenCalledOnce and the `not` checks would
// otherwise count. The state in the `history` stub is not cleared by this.
beforeEach(() => vi.clearAllMocks())
vi.stubGlobal('location', { hash: '#/tag' })
vi.stubGlobal('history', { state: {}, replaceState: (state: object) => Object.assign(history, { state }) })

interface Tag {
  id?: number
  name: string
}
const refused = { code: 400, message: '名称已存在', data: null }
const stored = { code: 200, message: '', data: { id: 7, name: '常客', colour: 'red' } }

/**
 * Id 0 opens a new record, 7 an existing one. By default both reading and saving answer with
 * `stored`.
 */
function tagForm(id: number | undefined, { read = async () => stored as any, save = async () => stored as any } = {}) {
  const calls = { read: vi.fn(read), save: vi.fn(save) }
  const form = useRecordForm({ id, noun: '标签', blank: (): Tag => ({ name: '' }), next: 'tags', ...calls })
  return { form, ...calls }
}
/**
 * A timer runs after the promise steps that are already waiting, so a read that answers at once
 * has reached the form by then.
 */
const settled = () => new Promise((resolve) => setTimeout(resolve))

test('a new record begins blank and is saved without reading anything', async () => {
  const { form, read, save } = tagForm(0)
  form.record.name = '新客'
  await form.save()
  expect(read).not.toHaveBeenCalled()
  // The second argument is what the record was before she typed, here the blank one.
  expect(save).toHaveBeenCalledWith({ name: '新客' }, { name: '' })
  expect(notify.ok).toHaveBeenCalledWith('成功', '新增标签成功', expect.anything())
  expect(backTo).toHaveBeenCalledWith('tags')
})

test('a record is saved with all that was read, edited or not, and with what it was', async () => {
  const { form, save } = tagForm(7)
  await settled()
  form.record.name = '老顾客'
  await form.save()
  // The colour is in neither `blank` nor Tag, yet it has to go back with the rest.
  expect(save).toHaveBeenCalledWith({ id: 7, name: '老顾客', colour: 'red' }, stored.data)
})

test('what was neither read nor typed is not saved', async () => {
  const save = vi.fn(async () => stored)
  const form = useRecordForm({ id: 7, read: async () => stored, blank: () => ({ name: '', colour: '', sort: '0', days: 3, note: '' }), save, next: 'tags' })
  await settled()
  // What was read wins over the blank values, which fill in only the fields that the reply lacks.
  expect(form.record).toEqual({ ...stored.data, sort: '0', days: 3, note: '' })
  form.record.days = 5
  await form.save()
  // Of the three filled in, only `days` is sent, since it went from 3 to 5; `sort` and `note` stay
  // out.
  expect(save).toHaveBeenCalledWith({ ...stored.data, days: 5 }, stored.data)
})

test('what another has changed meanwhile is saved as she left it, and shown where it is in the way', async () => {
  let now: any = stored
  // Reads through the variable, so that saving, which reads again, finds what `now` holds by then.
  const { form, save } = tagForm(7, { read: async () => now })
  await settled()
  form.record.name = '老顾客'
  now = { ...stored, data: { ...stored.data, colour: 'blue' } }
  // The check sees the merged record: her name with the other's blue. It stops the saving, but the
  // form keeps the blue.
  await form.save({ check: ({ colour }: any) => colour === 'blue' && '颜色已停用' })
  expect(notify.fail).toHaveBeenCalledWith('注意', '颜色已停用')
  expect([save.mock.calls.length, form.saving, form.record]).toEqual([0, false, { id: 7, name: '老顾客', colour: 'blue' }])
  await form.save()
  // The record to compare with is the one read last, not the one the form was opened with.
  expect(save).toHaveBeenCalledWith({ id: 7, name: '老顾客', colour: 'blue' }, now.data)
})

test.each([
  ['refused', async () => refused, refused.message],
  ['lost', async () => { throw new Error('网络连接失败') }, '网络连接失败'],
  ['without a record', async () => ({ ...stored, data: null }), '记录不存在或已被删除'],
])('when reading again is %s, nothing is saved and everything typed is still there', async (_, fail, reason) => {
  // The first read has to succeed, or the form would never be ready; only the one that saving
  // makes fails.
  let read: () => Promise<any> = async () => stored
  const { form, save } = tagForm(7, { read: () => read() })
  await settled()
  form.record.name = '老顾客'
  read = fail
  await form.save()
  expect(notify.fail).toHaveBeenCalledWith('失败', reason)
  // Still `ready` and not `sent`, so the next save below can go through.
  expect([save.mock.calls.length, form.state, form.saving, form.sent, form.record.name]).toEqual([0, 'ready', false, false, '老顾客'])
  read = async () => stored
  await form.save()
  expect(save).toHaveBeenCalledWith({ ...stored.data, name: '老顾客' }, stored.data)
})

test('nothing is saved before the record has been read', async () => {
  let reply: any = refused
  const { form, save } = tagForm(7, { read: async () => reply })
  // The read is still on its way here, and saving returns without waiting for it.
  await form.save()
  await settled()
  expect([form.state, form.reason]).toEqual(['failed', '名称已存在'])
  await form.save()
  expect(save).not.toHaveBeenCalled()

  reply = stored
  form.reload()
  await settled()
  await form.save()
  // Once in all: neither of the two earlier attempts was kept to be sent later.
  expect(save).toHaveBeenCalledOnce()
})

test('a record that is no longer there is not taken for a new one', async () => {
  const { form } = tagForm(7, { read: async () => ({ code: 200, message: '操作成功', data: null }) })
  await settled()
  // The reply has code 200, so its own message 操作成功 can't serve as the reason.
  expect([form.state, form.reason]).toEqual(['failed', '记录不存在或已被删除'])
})

test.each([
  ['refused', async () => refused],
  ['lost', async () => { throw new Error('网络连接失败') }],
])('after a %s save everything typed is still there and can be saved again', async (_, save) => {
  const { form, save: saved } = tagForm(0, { save })
  form.record.name = '新客'
  await form.save()
  expect(notify.fail).toHaveBeenCalledOnce()
  expect(backTo).not.toHaveBeenCalled()
  expect([form.state, form.saving, form.record.name]).toEqual(['ready', false, '新客'])
  await form.save()
  expect(saved).toHaveBeenCalledTimes(2)
})

test('a second tap saves nothing, neither while the first is on its way nor after it', async () => {
  const { form, save } = tagForm(0)
  // Both begin before either has an answer. The third comes after success, when the form is still
  // there because backTo is a mock.
  await Promise.all([form.save(), form.save()])
  await form.save()
  expect(save).toHaveBeenCalledOnce()
})

test('only a page has its record in the address, not a dialog over it', async () => {
  // An app that is never mounted is enough to provide what the form injects.
  const app = createApp({})
  app.provide(routeLocationKey, { query: { id: '7' } } as any)
  const open = () => app.runWithContext(() => tagForm(undefined))
  // The address has id 7, but without matchedRouteKey, which a RouterView provides to its page,
  // the form doesn't take it.
  expect(open().form.isNew).toBe(true)
  app.provide(matchedRouteKey, computed(() => undefined))
  // The text '7' of the address arrives as a number.
  expect(open().read).toHaveBeenCalledWith(7)
})

test('what was typed before one left for what it needs is there when one comes back, once', () => {
  const { form } = tagForm(0)
  form.record.name = '新客'
  form.leave()
  // The forms open one after the other: the first takes what was kept, so the second begins blank.
  expect([0, 0].map((id) => tagForm(id).form.record.name)).toEqual(['新客', ''])
})

test('what was typed for one specification waits for that, not for another of the same goods', () => {
  const open = (id: string) => useRecordForm({ id, title: '预警', blank: () => ({ floor: 0 }), save: async () => stored })
  const form = open('7/1')
  form.record.floor = 5
  form.leave()
  // 7/2 is opened first, and must neither show the 5 nor use it up before 7/1 asks for it.
  expect(['7/2', '7/1'].map((id) => open(id).record.floor)).toEqual([0, 5])
})

test('what is saved after all, as the page of the link did not open, is not there in the next new record', async () => {
  const { form } = tagForm(0)
  form.record.name = '新客'
  form.leave()
  // Saving has to clear what leave() kept, or the next new record would begin with 新客.
  await form.save()
  expect(tagForm(0).form.record.name).toBe('')
})

test('nothing is saved while a field is wrong, nor before its pictures have arrived', async () => {
  const { form, save } = tagForm(0)
  let isRight = false
  form.checkedBy(async () => isRight)
  await form.save()
  isRight = true
  for (const picture of [undefined, { id: 3 }]) {
    // The first time round this shows that the wrong field stopped the saving, the second time
    // that an upload ending without a picture did.
    expect(save).not.toHaveBeenCalled()
    let arrive!: (picture: unknown) => void
    form.waitFor(new Promise((resolve) => (arrive = resolve)))
    // Not awaited yet: it can't end before `arrive` is called below.
    const saved = form.save()
    await settled()
    expect([form.waiting, save.mock.calls.length]).toEqual(['正在上传图片', 0])
    arrive(picture)
    await saved
  }
  expect(save).toHaveBeenCalledOnce()
})

test('a card that is scanned while saving waits for a wrong one is waited for, too', async () => {
  const { form, save } = tagForm(0)
  const [wrong, right] = [Promise.withResolvers<boolean>(), Promise.withResolvers<boolean>()]
  form.waitFor(wrong.promise)
  const saved = form.save()
  await settled()
  // Added when saving already waits for the first one, so a list of waits taken once at the start
  // would miss it.
  form.waitFor(right.promise)
  wrong.resolve(true)
  await settled()
  expect(save).not.toHaveBeenCalled()
  right.resolve(true)
  await saved
  expect(save).toHaveBeenCalledOnce()
})

test('a further button saves in its own way', async () => {
  const { form, save } = tagForm(0)
  const takeOut = vi.fn(async () => stored)
  // The check holds for a save of its own too, so `takeOut` is called once in all, by the next
  // line.
  await form.save({ check: () => '数量不足', save: takeOut })
  expect(notify.fail).toHaveBeenCalledWith('注意', '数量不足')
  await form.save({ save: takeOut, texts: () => ({ done: '取出成功' }) })
  expect([takeOut.mock.calls.length, save.mock.calls.length]).toEqual([1, 0])
  expect(notify.ok).toHaveBeenCalledWith('成功', '取出成功', expect.anything())
  expect(backTo).toHaveBeenCalledWith('tags')
})

test('an answer that comes late takes nobody away from another page', async () => {
  const page = effectScope()
  // Saving ends the scope of the page just before it answers. The user is still told, but backTo
  // must not be called.
  const { form } = page.run(() => tagForm(0, { save: async () => (page.stop(), stored) }))!
  await form.save()
  expect(notify.ok).toHaveBeenCalled()
  expect(backTo).not.toHaveBeenCalled()
})

test('what got no answer is saved anew when a colleague has changed it since', async () => {
  vi.mocked(keepsNumbers).mockReturnValue(true)
  const server = { id: 7, name: '常客' }
  const numbers: unknown[] = []
  useTransport(async ({ number, body }) => {
    // A number that was seen before changes nothing, like a server that does each numbered request
    // once.
    if (!numbers.includes(number)) Object.assign(server, body)
    // push gives the new length, so the first request is stored and only its answer gets lost.
    if (numbers.push(number) === 1) throw new Error('网络连接失败')
    return stored
  })
  // Each read gets a copy; otherwise the colleague's change would also alter what the form has
  // read.
  const form = useRecordForm({ id: 7, read: async () => ({ ...stored, data: { ...server } }), save: save<Tag>('tag/'), next: 'tags' })
  await settled()
  form.record.name = '老顾客'
  await form.save()
  server.name = '茶友'
  await form.save()
  // The body is the same as in the first try, so under the old number the server would skip it and
  // 茶友 would stay.
  expect(server.name).toBe('老顾客')
})

test('what others change in what is sent is no change of hers', async () => {
  vi.mocked(keepsNumbers).mockReturnValue(true)
  const answers = [{ code: 500 }, { code: 200, repeated: true, attempt: 0 }]
  useTransport(async () => ({ message: '', data: null, ...answers.shift()! }))
  const take = post<{ quantity: string; left: number }>('take')
  let left = 5
  // `left` goes out as 5 and then as 4, while the typed quantity stays '1'. That difference must
  // not count as a later change of hers.
  const form = useRecordForm({ id: 0, title: '取出', blank: () => ({ quantity: '1' }), typed: (typed) => typed, save: ({ quantity }) => take({ quantity, left: left-- }), next: 'goods' })
  await form.save()
  await form.save()
  // If it did count, call() would warn that later changes were not saved, instead of reporting
  // success.
  expect(notify.ok).toHaveBeenCalledWith('成功', '取出成功', expect.anything())
})
