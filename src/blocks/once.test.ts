import { beforeEach, expect, test, vi } from 'vitest'
import { notify } from '#base/notify.ts'
import { ask, post, save, useTransport, type Request } from '#store/operation.ts'
import { useOnce } from './once.ts'

vi.mock('#base/notify.ts', () => ({ notify: { fail: vi.fn() } }))
beforeEach(() => vi.clearAllMocks())

const make = post<{ total: number }>('make')
const tag = save<{ id?: number; name: string }>('tag/')
const look = ask<void>('look')

/** Whether the next answers arrive. The server knows each number only once. */
function line() {
  const state = { isLost: false }
  const sent: Request[] = []
  const done = new Set<string>()
  useTransport(async (request) => {
    sent.push(request)
    const repeated = done.has(request.number!)
    done.add(request.number!)
    if (state.isLost) throw new Error('网络连接失败')
    return { code: 200, message: '', data: null, ...(repeated && { repeated }) }
  })
  return { state, numbers: () => sent.map(({ number }) => number), sent }
}

test('until it is done, what is asked for again has the same number, also when it was changed', async () => {
  const { state, numbers } = line()
  const { once } = useOnce()
  state.isLost = true
  await expect(once(() => make({ total: 5 }))).rejects.toThrow()
  state.isLost = false
  await once(() => make({ total: 5 }))
  expect(notify.fail).not.toHaveBeenCalled()
  await once(() => make({ total: 5 }))
  const [first, second, third] = numbers()
  expect([first, first === second, second === third]).toEqual([expect.stringMatching(/^[0-9a-f]{32}$/), true, false])
})

test('where each is a thing of its own, another one has another number, the same one has not', async () => {
  const { state, numbers } = line()
  const { once } = useOnce({ byContent: true })
  state.isLost = true
  await expect(once(() => make({ total: 5 }))).rejects.toThrow()
  await expect(once(() => make({ total: 6 }))).rejects.toThrow()
  state.isLost = false
  await once(() => make({ total: 5 }))
  const [five, six, again] = numbers()
  expect([five === six, five === again]).toEqual([false, true])
  expect(notify.fail).not.toHaveBeenCalled()
})

test('she is told that what she changed after the first try was not saved', async () => {
  const { state } = line()
  const { once } = useOnce()
  state.isLost = true
  await expect(once(() => make({ total: 5 }))).rejects.toThrow()
  state.isLost = false
  await once(() => make({ total: 6 }))
  expect(notify.fail).toHaveBeenCalledWith('注意', expect.stringContaining('之后的更改没有保存'), expect.anything())
})

test('what she changed after a refusal was saved, though its answer came only at the second try', async () => {
  const answers = [{ code: 400, message: '库存不足', data: null }, { code: 200, message: '', data: null, repeated: true }]
  useTransport(async () => answers.shift()!)
  const { once } = useOnce()
  await once(() => make({ total: 5 }))
  await once(() => make({ total: 4 }))
  expect(notify.fail).not.toHaveBeenCalled()
})

test('what one tap asks for has numbers of its own, and another change of a record is another one', async () => {
  const { state, numbers, sent } = line()
  const { once } = useOnce()
  state.isLost = true
  const both = (name: string) => once(() => Promise.all([make({ total: 1 }), make({ total: 2 }), tag({ id: 4, name }), look()]).then(([reply]) => reply))
  await expect(both('常客')).rejects.toThrow()
  await expect(both('老顾客')).rejects.toThrow()
  expect(sent.map(({ path }) => path).slice(0, 4)).toEqual(['make', 'make', 'tag/update?id=4', 'look'])
  const [one, two, changed, read, oneAgain, twoAgain, changedAgain] = numbers()
  expect(new Set([one, two, changed]).size).toBe(3)
  expect([read, oneAgain, twoAgain, changedAgain === changed]).toEqual([undefined, one, two, false])
})
