/*
 * Tests `useSettings` with plain functions in place of a server: when changes are sent, what the
 * page shows meanwhile and which answer counts. `shop` holds each answer to a change until the
 * test gives it, and `settled` lets the promises that are due run first. The queue of changes
 * belongs to the module and is shared by all tests, so one left unanswered would hold up those
 * after it.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { effectScope } from 'vue'
import { notify } from '#base/notify.ts'
import { useSettings } from './settings.ts'

// Vitest lifts this above the imports, so the code under test gets these mocks too.
vi.mock('#base/notify.ts', () => ({ notify: { ok: vi.fn(), fail: vi.fn() } }))
beforeEach(() => vi.clearAllMocks())

const refused = { code: 400, message: '请输入 1 到 100 之间的数', data: null }

/** A server whose answers to a change come when they are given. */
function shop() {
  const stored: Record<string, any> = { share: '80', open: '0' }
  const sent: { change: Record<string, any>; answer: (accept?: boolean) => Promise<void> }[] = []
  const settings = useSettings({
    // A copy, so that what changes in `stored` later shows only after another read.
    read: async () => ({ code: 200, message: '', data: { ...stored } }),
    write: (change) => new Promise((resolve) => sent.push({
      change,
      async answer(accept = true) {
        // Stored only with the answer: a read before that still gives the old value.
        if (accept) Object.assign(stored, change)
        resolve(accept ? { code: 200, message: '', data: null } : refused)
        await settled()
      },
    })),
  })
  return { settings, stored, sent }
}
/**
 * A timer fires after the promise callbacks already queued, and those they queue in turn.
 */
const settled = () => new Promise((resolve) => setTimeout(resolve))

test('a change shows at once; when it is refused, the stored value comes back with the reason', async () => {
  const { settings, sent } = shop()
  await settled()
  settings.set('share', '500')
  await settled()
  expect(settings.values.share).toBe('500')
  await sent[0]!.answer(false)
  expect(settings.values.share).toBe('80')
  expect(notify.fail).toHaveBeenCalledWith('失败', refused.message)
})

test('the newest value is stored last, however slow the answers are', async () => {
  const { settings, stored, sent } = shop()
  await settled()
  for (const value of ['1', '0', '1', '0']) settings.set('open', value)
  settings.set('share', '50')
  await settled()
  // Five changes, one request: a save takes the value there is at its turn, so the first already
  // sends the last `0`, and `share` waits for its answer.
  expect(sent.map(({ change }) => change)).toEqual([{ open: '0' }])
  settings.set('open', '1')
  await sent[0]!.answer()
  await sent[1]!.answer()
  expect(settings.values).toEqual({ open: '1', share: '50' })
  await sent[2]!.answer()
  // `0`, `1` and the share. The other saves in the queue find nothing left to store under their
  // name and send nothing.
  expect(sent).toHaveLength(3)
  expect(settings.values).toEqual(stored)
  expect(stored).toEqual({ open: '1', share: '50' })
})

test('what the server made of a change is shown', async () => {
  const { settings, stored, sent } = shop()
  await settled()
  settings.set('open', '1')
  await settled()
  // Stands for a server that empties one setting when another changes; only the read after the
  // save can show it.
  stored.share = ''
  await sent[0]!.answer()
  expect(settings.values).toEqual({ open: '1', share: '' })
})

test('an answer from before the last change does not undo it on the screen', async () => {
  const reads: ((open: string) => void)[] = []
  const settings = useSettings({
    read: () => new Promise((resolve) => reads.push((open) => resolve({ code: 200, message: '', data: { open } }))),
    write: async () => ({ code: 200, message: '', data: null }),
  })
  await settled()
  reads[0]!('0')
  for (const open of ['1', '0']) {
    settings.set('open', open)
    await settled()
  }
  // The read after the second change is answered before the one after the first, whose `1` is out
  // of date by then and must be dropped.
  reads[2]!('0')
  reads[1]!('1')
  await settled()
  expect(settings.values).toEqual({ open: '0' })
})

test('settings that could not be read say why and can be read again', async () => {
  let reply: any = refused
  const settings = useSettings({ read: async () => reply, write: async () => refused })
  await settled()
  expect([settings.state, settings.reason]).toEqual(['failed', refused.message])
  // An accepted answer without data counts as no settings, not as a failure.
  reply = { code: 200, message: '', data: null }
  await settings.reload()
  expect([settings.state, settings.values]).toEqual(['ready', {}])
})

test('a change without an answer keeps no other page waiting, which shows it once it is stored', async () => {
  // Lets the three seconds for which a page waits for a save pass at once.
  vi.useFakeTimers()
  const page = shop()
  await vi.runAllTimersAsync()
  page.settings.set('open', '1')
  const other = useSettings({ read: async () => ({ code: 200, message: '', data: { ...page.stored } }), write: async () => refused })
  await vi.runAllTimersAsync()
  expect([other.state, other.values.open, page.settings.values.open]).toEqual(['ready', '0', '1'])
  // `answer` waits for a timer itself and would never end with the fake ones.
  vi.useRealTimers()
  await page.sent[0]!.answer()
  // The other page had read `0` before the change was stored, and reads again by itself once the
  // queue is done.
  expect([other.values.open, page.settings.values.open]).toEqual(['1', '1'])
})

test('what is changed last on a page that is left is stored, and not read again', async () => {
  const read = vi.fn(async () => ({ code: 200, message: '', data: { open: '0' } }))
  const write = vi.fn(async () => ({ code: 200, message: '', data: null }))
  // The scope plays the page: stopping it tells `useSettings` that the page was left.
  const page = effectScope()
  const settings = page.run(() => useSettings({ read, write }))!
  await settled()
  page.stop()
  settings.set('open', '1')
  await settled()
  // The one read is that of the start. The queue doesn't depend on the scope, so the change is
  // still written.
  expect([write.mock.calls, read.mock.calls.length]).toEqual([[[{ open: '1' }]], 1])
})
