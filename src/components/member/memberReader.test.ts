/*
 * Tests the member reader against a transport that holds each request open until the test answers
 * it. The order of replies is thus in the test's hands, so late, refused and failed ones can be
 * played through without real delays.
 */
import { expect, test, vi } from 'vitest'
import { watch } from 'vue'
import { notify } from '#base/notify.ts'
import { useTransport, type Reply, type Request } from '#store/operation.ts'
import { useMemberReader } from './memberReader.ts'

vi.mock('#base/notify.ts', () => ({ notify: { ok: vi.fn(), fail: vi.fn() } }))

/**
 * A timer runs only after the pending promise callbacks, so the reader has dealt with a reply
 * before the test looks at it.
 */
const settled = () => new Promise<void>((resolve) => setTimeout(resolve))

/** A server that answers when the test says so. */
function server() {
  // Requests stand in the order they were sent: `requests[1]` is the second one asked, whichever
  // is answered first.
  const open: { body: unknown; answer: (reply: Partial<Reply>) => Promise<void>; fail: () => Promise<void> }[] = []
  useTransport(({ body }: Request) => new Promise((resolve, reject) => {
    open.push({
      body,
      // The fields given replace those of a successful reply; a test that passes only `code: 400`
      // still gets the message 'OK'.
      answer: (reply) => (resolve({ code: 200, message: 'OK', data: undefined, ...reply }), settled()),
      fail: () => (reject(new Error('网络连接失败')), settled()),
    })
  }))
  return open
}

function readerWith(requests = server()) {
  const done = vi.fn<(member: unknown) => void>()
  return { requests, done, reader: useMemberReader({ done }) }
}

// The reply to 222 is turn 2 and counts. When that to 111 arrives, its turn 1 is no longer the
// newest, so it ends before `done`.
test('the newest number read decides, whichever reply comes last', async () => {
  const { requests, reader, done } = readerWith()
  reader.readNumber('111')
  reader.readNumber('222')
  await requests[1].answer({ data: { id: 2 } })
  await requests[0].answer({ data: { id: 1 } })
  expect(reader.member.value?.id).toBe(2)
  expect(done.mock.calls).toEqual([[{ id: 2 }]])
})

test('a reply that comes after the page was emptied brings no member back', async () => {
  const { requests, reader, done } = readerWith()
  reader.readId(5)
  reader.forget()
  await requests[0].answer({ data: { id: 5 } })
  expect(reader.member.value).toBeUndefined()
  expect(done).not.toHaveBeenCalled()
})

// Only a failed request puts the number back into the field; a refused one leaves it empty.
test('a refused number is told and gone, an unanswered one can be sent again', async () => {
  const { requests, reader } = readerWith()
  reader.readNumber('111')
  await requests[0].answer({ code: 400, message: '会员不存在' })
  expect([reader.number.value, reader.refusal.value]).toEqual(['', '会员不存在'])
  reader.readNumber('222')
  await requests[1].fail()
  expect([reader.number.value, reader.refusal.value]).toEqual(['222', '网络连接失败'])
})

test('a number that may be the code of goods is not shown as refused', async () => {
  const { requests, reader } = readerWith()
  const tell = vi.fn<(reason: string) => void>()
  const refusals: string[] = []
  // With a sync flush the watcher sees each change at once, so even a refusal that was shown and
  // cleared again straight away would be recorded.
  watch(reader.refusal, (shown) => refusals.push(shown), { flush: 'sync' })
  reader.readNumber('6910000070', tell)
  await requests[0].answer({ code: 400, message: '会员不存在' })
  expect([tell.mock.calls, refusals]).toEqual([[['会员不存在']], []])
})

// A number that is refused leaves member 1 in place, but readId(2) clears her before it asks, so a
// failure leaves nobody.
test('the screen never shows another member than the page goes on with', async () => {
  const { requests, reader } = readerWith()
  reader.readId(1)
  await requests[0].answer({ data: { id: 1 } })
  reader.readNumber('unknown')
  await requests[1].answer({ code: 400 })
  expect(reader.member.value?.id).toBe(1)
  reader.readId(2)
  await requests[2].fail()
  expect(reader.member.value).toBeUndefined()
})

test('only a card that was read is told: what a page says of its own member stays to be read', async () => {
  const { requests, reader } = readerWith()
  reader.readId(1)
  await requests[0].answer({ data: { id: 1 }, message: '读卡成功' })
  expect(notify.ok).not.toHaveBeenCalled()
  reader.readNumber('10001')
  await requests[1].answer({ data: { id: 1 }, message: '读卡成功' })
  expect(notify.ok).toHaveBeenCalledExactlyOnceWith('成功', '读卡成功')
})

// `Number('')` is 0, so the empty id stops at the same check as 0 and -3.
test('nothing is asked without an id', () => {
  const { requests, reader } = readerWith()
  for (const id of [0, -3, '']) reader.readId(id)
  expect(requests).toEqual([])
})
