import { expect, test, vi } from 'vitest'
import { notify } from '#base/notify.ts'
import { GOODS_REFUSED } from '#store/components.ts'
import { useTransport, type Reply, type Request } from '#store/operation.ts'
import { useMemberReader } from './memberReader.ts'

vi.mock('#blocks/keys.ts', () => ({ holdKeys() {} }))
vi.mock('#base/notify.ts', () => ({ notify: { ok: vi.fn(), fail: vi.fn() } }))

const settled = () => new Promise<void>((resolve) => setTimeout(resolve))

/** A server that answers when the test says so. */
function server() {
  const open: { body: unknown; answer: (reply: Partial<Reply>) => Promise<void>; fail: () => Promise<void> }[] = []
  useTransport(({ body }: Request) => new Promise((resolve, reject) => {
    open.push({
      body,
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

test.each([undefined, async () => undefined])('the newest number read decides, whichever reply comes last', async (otherwise) => {
  const requests = server()
  const done = vi.fn<(member: unknown) => void>()
  const reader = useMemberReader({ done, otherwise })
  reader.number.value = '111'
  reader.readNumber()
  reader.number.value = '222'
  reader.readNumber()
  await requests[1].answer({ data: { id: 2 } })
  await requests[0].answer({ data: { id: 1 } })
  expect(reader.member.value?.id).toBe(2)
  expect(done.mock.calls).toEqual([[{ id: 2 }]])
})

test('goods are taken, though the card that was shown after them is read first', async () => {
  const requests = server()
  const otherwise = vi.fn<() => Promise<undefined>>()
  const reader = useMemberReader({ otherwise })
  for (const number of ['6910000070', '10001']) {
    reader.number.value = number
    reader.readNumber()
  }
  await requests[1].answer({ data: { id: 1 } })
  await requests[0].answer({ code: 400 })
  expect(otherwise).toHaveBeenCalledExactlyOnceWith('6910000070', expect.anything())
  expect([reader.member.value?.id, reader.reading.value]).toEqual([1, false])
})

test('a code of goods that were refused is told of, though a card was shown meanwhile', async () => {
  const requests = server()
  const reader = useMemberReader({ otherwise: async () => undefined })
  const [code, card] = ['999', '10001'].map((number) => {
    reader.number.value = number
    return reader.readNumber({ onlyCard: true })
  })
  await requests[1].answer({ data: { id: 1 } })
  await requests[0].answer({ code: 400 })
  expect([await code, await card]).toEqual(['refused', 'done'])
})

test.each([
  ['未找到该会员 商品不存在', { reason: '商品不存在', code: 400 }],
  ['桂花糕已下架', { reason: '桂花糕已下架', code: GOODS_REFUSED }],
])('what is neither a card nor goods to sell is answered %s', async (refusal, noGoods) => {
  const requests = server()
  const reader = useMemberReader({ otherwise: async () => noGoods })
  reader.number.value = '13800000000'
  reader.readNumber()
  await requests[0].answer({ code: 400, message: '未找到该会员' })
  expect(reader.refusal.value).toBe(refusal)
})

test('a reply that comes after the page was emptied brings no member back', async () => {
  const { requests, reader, done } = readerWith()
  reader.readId(5)
  reader.forget()
  await requests[0].answer({ data: { id: 5 } })
  expect(reader.member.value).toBeUndefined()
  expect(done).not.toHaveBeenCalled()
})

test('a refused number is told and gone, an unanswered one can be sent again', async () => {
  const { requests, reader } = readerWith()
  reader.number.value = '111'
  reader.readNumber()
  await requests[0].answer({ code: 400, message: '会员不存在' })
  expect([reader.number.value, reader.refusal.value]).toEqual(['', '会员不存在'])
  reader.number.value = '222'
  reader.readNumber()
  await requests[1].fail()
  expect([reader.number.value, reader.refusal.value]).toEqual(['222', '网络连接失败'])
})

test('the screen never shows another member than the page goes on with', async () => {
  const { requests, reader } = readerWith()
  reader.readId(1)
  await requests[0].answer({ data: { id: 1 } })
  reader.number.value = 'unknown'
  reader.readNumber()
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
  reader.number.value = '10001'
  reader.readNumber()
  await requests[1].answer({ data: { id: 1 }, message: '读卡成功' })
  expect(notify.ok).toHaveBeenCalledExactlyOnceWith('成功', '读卡成功')
})

test('nothing is asked without a number or an id', () => {
  const { requests, reader } = readerWith()
  reader.readNumber()
  for (const id of [0, -3, '']) reader.readId(id)
  expect(requests).toEqual([])
})
