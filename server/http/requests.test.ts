/*
 * Sends real operations to a test server through a transport that can lose answers or hold
 * requests back, and checks that money and points change exactly as often as the caller was told.
 * `useOnce` and `useBooking` drive the repeated attempts, and `doOnce` on the server answers a
 * number it has already booked with the stored reply, marked `repeated`. The tests share one shop,
 * so they compare balances with a reading taken at their start, while the stubbed `localStorage`
 * is emptied before each.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { notify } from '#base/notify.ts'
import { useOnce } from '#blocks/once.ts'
import { useBooking } from '#components/till/booking.ts'
import { setData } from '#store/deductMoney.ts'
import { setPointsData } from '#store/deductPoint.ts'
import { addChangeData, type StockTakeLine } from '#store/erpChange.ts'
import { login } from '#store/jwt.ts'
import { getItemData } from '#store/memberList.ts'
import { useTransport, type Reply, type Request } from '#store/operation.ts'
import { caller, send } from '../testing.ts'
import { openTestShop } from '../testShop.ts'

// Vitest hoists these mocks above the imports, so the modules under test load with them in place.
vi.mock('quasar', () => ({ Notify: { create: vi.fn(() => () => {}) } }))
vi.mock('#blocks/keys.ts', () => ({ holdKeys() {} }))
vi.mock('#components/print/printing.ts', () => ({ printReceipts: async () => {} }))

const { server, call } = await openTestShop()
const records = new Map<string, string>()
beforeEach(() => {
  records.clear()
  records.set('app_user_info', '{"keeps_numbers":true}')
  vi.stubGlobal('localStorage', { getItem: (key: string) => records.get(key) ?? null, setItem: (key: string, text: string) => records.set(key, text) })
})
const balance = async () => Number((await call(getItemData, 1)).data.mem_memberMoneyCount)
const deduct = (amount: number) => setData({ member_id: 1, sc_rechargePaymentCount: amount, sc_note: '' })

const deliver = (request: Request) => send(server.url, call.headers, request)

/** A line that loses answers and holds requests back. */
function badLine(seed: number) {
  const heldBack: Request[] = []
  // The product stays below 2^53 and so is exact. The same seed gives the same draws, provided
  // that they are made in the same order.
  const dice = () => (seed = (seed * 48_271) % 2_147_483_647) / 2_147_483_647
  async function lossy(request: Request): Promise<Reply<any>> {
    const luck = dice()
    // Below 0.5 the request reaches the server, but up to 0.15 its answer is lost. Between 0.5 and
    // 0.6 it is kept for later, and above that it never arrives. A draw of 0.1 thus books and
    // still rejects; 0.3 books and answers.
    const reply = luck < 0.5 ? await deliver(request) : undefined
    if (luck > 0.5 && luck < 0.6) heldBack.push(request)
    return reply && luck > 0.15 ? reply : Promise.reject(new Error('网络连接失败'))
  }
  return { heldBack, dice, lossy }
}

test('300 deductions over a bad line take what they should', async () => {
  const before = await balance()
  const { once } = useOnce()
  const { heldBack, lossy } = badLine(7)
  for (let done = 0; done < 300;) {
    useTransport(lossy)
    done += await once(() => deduct(1)).then(() => 1, () => 0)
  }
  for (const request of heldBack) expect((await deliver(request)).repeated).toBe(true)
  // Keeps the loop above from passing on an empty list. With 35% of attempts answered, 300
  // successes take about 860 attempts, of which some 86 are held back.
  expect(heldBack.length).toBeGreaterThan(20)
  expect(await balance()).toBe(before - 300)
})

test('whatever a bad line does to what is booked for several customers, each has what the page has said', async () => {
  const { heldBack, dice, lossy } = badLine(11)
  const members = [1, 2, 3, 4]
  const points = () => Promise.all(members.map(async (id) => Number((await call(getItemData, id)).data.mem_memberPointsCount)))
  const before = await points()
  const said = members.map(() => 0)
  const told = [vi.spyOn(notify, 'ok'), vi.spyOn(notify, 'fail')]
  // `customer` is a function, so an open page follows later changes of `member`.
  const openPage = () => useBooking({ customer: () => member, onBooked: () => {}, readAgain: () => {} })
  let member = 1
  let page = openPage()

  /** Reads what the page says, as the cashier does. */
  async function change(type: 1 | 2, amount: number) {
    for (const notices of told) notices.mockClear()
    const [name, opposite] = type === 1 ? ['增加', '扣除'] : ['扣除', '增加']
    const state = await page.book(() => setPointsData({ type, pointInput: amount, member_id: member }), { done: `${name}成功`, what: `${name} ${amount}积分` })
    const text = told.flatMap(({ mock }) => mock.calls).flat().join(' ')
    expect(text).not.toContain(opposite)
    // Without the success text, the notice may tell of an earlier change with another amount: ":05
    // 增加 2积分。" counts as 2 even if 3 was asked for now. No match counts as 0.
    const booked = text.includes(`${name}成功`) ? amount : Number(/:.. .. (\d+)积分。/.exec(text)?.[1] ?? 0)
    expect(booked > 0).toBe(state === 'done')
    said[members.indexOf(member)]! += type === 1 ? booked : -booked
    return state === 'done'
  }

  useTransport(lossy)
  for (let tap = 0; tap < 600; tap++) {
    if (dice() < 0.5) member = members[Math.floor(dice() * 4)]!
    if (dice() < 0.1) page = openPage()
    // The oldest goes first, so it can arrive after newer requests have been booked.
    if (dice() < 0.05 && heldBack.length) await deliver(heldBack.shift()!)
    await change(dice() < 0.5 ? 1 : 2, 1 + Math.floor(dice() * 3))
  }
  useTransport(deliver)
  // What is still open for her is answered first.
  for (member of members) for (const type of [1, 1, 2] as const) await change(type, 9)
  // Latecomers must add nothing, or the points would differ from what was said.
  for (const request of heldBack) await deliver(request)
  expect((await points()).map((now, index) => now - before[index]!)).toEqual(said)
  expect(records.get('app_unanswered')).toBe('[]')
})

test('what got no answer before the holidays is not done again after them', async () => {
  const before = await balance()
  const { once } = useOnce()
  useTransport((request) => deliver(request).then(() => Promise.reject(new Error('网络连接失败'))))
  await expect(once(() => deduct(1))).rejects.toThrow()
  // Only `Date` jumps nine days; real timers keep running for the requests.
  vi.useFakeTimers({ now: Date.now() + 9 * 86_400_000, toFake: ['Date'] })
  useTransport(deliver)
  expect((await once(() => deduct(1))).repeated).toBe(true)
  expect(await balance()).toBe(before - 1)
  vi.useRealTimers()
})

test('what was refused is done the next time', async () => {
  const before = await balance()
  const { once } = useOnce()
  // `doOnce` stores only answers with code 200, so this refusal leaves nothing to repeat.
  expect((await once(() => call(setData, { member_id: 1, sc_rechargePaymentCount: 100_000 }))).code).not.toBe(200)
  expect((await once(() => call(setData, { member_id: 1, sc_rechargePaymentCount: 1 }))).repeated).toBeUndefined()
  expect(await balance()).toBe(before - 1)
})

test('a stock-take of thousands of lines arrives, but nobody fills the memory without signing in', async () => {
  const sign = '盘点'.repeat(2 ** 18)
  // As JSON these lines come to about 2.7 MB, more than the 1.5 MiB of `sign` that is refused
  // without signing in.
  const checkData = Array.from({ length: 20_000 }, (_, index) => ({ id: index + 1, gic_name: `桂花糕${index}`, gic_number: 1, gic_reason: '整箱', gic_goods_code: '6910000070', gic_inventoryChangeType: 6 }))
  expect((await call(addChangeData, { checkData: checkData as StockTakeLine[] })).message).toBe('清单已变化，请核对后再提交')
  expect((await caller(server.url)(login, { username: '', password: '', sign })).message).toBe('提交的内容过大')
})
