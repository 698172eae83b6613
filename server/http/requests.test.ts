import { expect, test, vi } from 'vitest'
import { useOnce } from '#blocks/once.ts'
import { setData } from '#store/deductMoney.ts'
import { getItemData } from '#store/memberList.ts'
import { useTransport, type Reply, type Request } from '#store/operation.ts'
import { send } from '../testing.ts'
import { openTestShop } from '../testShop.ts'

vi.mock('quasar', () => ({ Notify: { create: vi.fn() } }))

const { server, call } = await openTestShop()
const balance = async () => Number((await call(getItemData, 1)).data.mem_memberMoneyCount)
const deduct = (amount: number) => setData({ member_id: 1, sc_rechargePaymentCount: amount, sc_note: '' })

test('300 deductions over a line that loses answers and holds requests back take what they should', async () => {
  const before = await balance()
  const { once } = useOnce()
  const heldBack: Request[] = []
  let seed = 7
  const dice = () => (seed = (seed * 48_271) % 2_147_483_647) / 2_147_483_647

  const deliver = (request: Request) => send(server.url, call.headers, request)
  async function lossy(request: Request): Promise<Reply<any>> {
    const luck = dice()
    const reply = luck < 0.5 ? await deliver(request) : undefined
    if (luck > 0.5 && luck < 0.6) heldBack.push(request)
    return reply && luck > 0.15 ? reply : Promise.reject(new Error('网络连接失败'))
  }

  for (let done = 0; done < 300;) {
    useTransport(lossy)
    done += await once(() => deduct(1)).then(() => 1, () => 0)
  }
  for (const request of heldBack) expect((await deliver(request)).repeated).toBe(true)
  expect(heldBack.length).toBeGreaterThan(20)
  expect(await balance()).toBe(before - 300)
})

test('what got no answer before the holidays is not done again after them', async () => {
  const before = await balance()
  const { once } = useOnce()
  const deliver = (request: Request) => send(server.url, call.headers, request)
  useTransport((request) => deliver(request).then(() => Promise.reject(new Error('网络连接失败'))))
  await expect(once(() => deduct(1))).rejects.toThrow()
  vi.useFakeTimers({ now: Date.now() + 9 * 86_400_000, toFake: ['Date'] })
  useTransport(deliver)
  expect((await once(() => deduct(1))).repeated).toBe(true)
  expect(await balance()).toBe(before - 1)
  vi.useRealTimers()
})

test('what was refused is done the next time', async () => {
  const before = await balance()
  const { once } = useOnce()
  expect((await once(() => call(setData, { member_id: 1, sc_rechargePaymentCount: 100_000 }))).code).not.toBe(200)
  expect((await once(() => call(setData, { member_id: 1, sc_rechargePaymentCount: 1 }))).repeated).toBeUndefined()
  expect(await balance()).toBe(before - 1)
})
