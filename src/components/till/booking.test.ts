/*
 * Loses or delays the server's answers to useBooking and checks what the cashier is told, whether
 * the page is emptied or read again, and how many deductions were really made. Every test builds
 * its own till, whose server and storage outlive the pages opened on it, so a second openPage acts
 * as a reload.
 */
import { ref } from 'vue'
import { beforeEach, expect, test, vi } from 'vitest'
import { notify } from '#base/notify.ts'
import { setData } from '#store/deductMoney.ts'
import { useTransport } from '#store/operation.ts'
import { useBooking } from './booking.ts'

vi.mock('#blocks/keys.ts', () => ({ holdKeys() {} }))
// Both return a function, because useBooking keeps it and calls it to take the notice away when it
// turns to the next customer.
vi.mock('#base/notify.ts', () => ({ notify: { ok: vi.fn(() => () => {}), fail: vi.fn(() => () => {}) } }))
vi.mock('#components/print/printing.ts', () => ({ printReceipts: async () => {} }))
beforeEach(() => vi.clearAllMocks())

function till({ keeps_numbers = true } = {}) {
  const records = new Map([['app_user_info', JSON.stringify({ keeps_numbers })]])
  vi.stubGlobal('localStorage', { getItem: (key: string) => records.get(key) ?? null, setItem: (key: string, text: string) => records.set(key, text) })
  /** What the server has done, by number, with the answer that it repeats. */
  const done = new Map<string, object>()
  const line = { isLost: false, before: undefined as Promise<void> | undefined }
  useTransport(async ({ number, attempt }) => {
    // Put together before the number is recorded: the first answer is a plain one, and a later
    // request under the same number is marked as repeated.
    const answer = { code: 200, message: '', data: {}, ...done.get(number!) }
    // Recorded before the line can break, so done.size counts the deductions made, answered or
    // not.
    if (!done.has(number!)) done.set(number!, { repeated: true, attempt })
    if (line.isLost) throw new Error('网络连接失败')
    await line.before
    return answer
  })
  const member = ref<number | undefined>(1)
  const [onBooked, readAgain] = [vi.fn(), vi.fn()]
  const openPage = () => useBooking({ customer: () => member.value, name: () => member.value && `会员${member.value}`, onBooked, readAgain })
  const deduct = (page: ReturnType<typeof openPage>, id: number, amount = 10) => {
    member.value = id
    // useBooking tells actions apart by customer and done. The amount is in neither, so ¥10 and
    // ¥100 for one member share a lost number.
    return page.book(() => setData({ member_id: id, sc_rechargePaymentCount: amount }), { done: '扣除成功', what: `扣除 ¥${amount}` })
  }
  return { done, line, member, onBooked, readAgain, openPage, deduct }
}

test('a deduction without an answer waits for its customer, whoever is served meanwhile, also after a reload', async () => {
  const { done, line, onBooked, readAgain, openPage, deduct } = till()
  const page = openPage()
  line.isLost = true
  await deduct(page, 1)
  line.isLost = false
  await deduct(page, 2)
  await deduct(page, 3)
  expect([done.size, onBooked.mock.calls.length]).toEqual([3, 2])
  vi.clearAllMocks()

  // What was done then is told, and that it isn't what is asked for now.
  await deduct(openPage(), 1, 100)
  // Still 3: the ¥100 went out under the number of the lost ¥10, and the server repeated that
  // answer. The page is read again, not emptied.
  expect([done.size, vi.mocked(notify.ok).mock.calls, onBooked.mock.calls, readAgain.mock.calls.length]).toEqual([3, [], [], 1])
  expect(notify.fail).toHaveBeenCalledWith('之前已经成功', expect.stringMatching(/:.. 扣除 ¥10。这次的“扣除 ¥100”没有执行/), expect.anything())
  // The lost one is settled now, for the first page too, so this is a fourth deduction.
  await deduct(page, 1, 100)
  expect([done.size, onBooked.mock.calls.length]).toEqual([4, 1])
})

test('what is asked for again at once is not done again, but hours later she wants it once more', async () => {
  // Timers stay real, so the awaits run on without being advanced.
  vi.useFakeTimers({ toFake: ['Date'] })
  const { done, line, onBooked, openPage, deduct } = till()
  const page = openPage()
  const loseOne = async () => {
    line.isLost = true
    await deduct(page, 1)
    line.isLost = false
  }
  await loseOne()
  await deduct(page, 1)
  expect([done.size, onBooked.mock.calls.length]).toEqual([1, 1])

  await loseOne()
  vi.setSystemTime(Date.now() + 5 * 3_600_000)
  await deduct(page, 1)
  expect(notify.fail).toHaveBeenLastCalledWith('之前已经成功', expect.stringContaining('这次的“扣除 ¥10”没有执行'), expect.anything())
  // After five hours the repeated answer still adds no deduction, but it no longer passes for this
  // one: onBooked stays at 1 until she is asked for again.
  expect([done.size, onBooked.mock.calls.length]).toEqual([2, 1])
  await deduct(page, 1)
  expect([done.size, onBooked.mock.calls.length]).toEqual([3, 2])
  vi.useRealTimers()
})

test.each([
  [true, '不会重复', 0],
  [false, '请先核对', 1],
])('where the server knows numbers (%s), a lost deduction is told with "%s"', async (keeps_numbers, text, readings) => {
  const { line, deduct, openPage, readAgain } = till({ keeps_numbers })
  line.isLost = true
  await deduct(openPage(), 1)
  expect(notify.fail).toHaveBeenCalledWith('没有确认', expect.stringContaining(text), expect.anything())
  expect(readAgain).toHaveBeenCalledTimes(readings)
})

test.each([
  ['she is still there', 1, 1],
  ['the next customer is', 2, 0],
])('where the server knows no numbers, a deduction whose answer comes after 13 seconds is told, and %s', async (_, next, emptied) => {
  vi.useFakeTimers()
  const { done, line, member, onBooked, openPage, deduct } = till({ keeps_numbers: false })
  line.before = new Promise((resolve) => setTimeout(resolve, 13_000))
  const deducted = deduct(openPage(), 1)
  await vi.advanceTimersByTimeAsync(10_000)
  // The page gives up after 10 seconds, though the deduction is already recorded.
  expect([await deducted, onBooked.mock.calls.length]).toEqual(['failed', 0])
  member.value = next
  await vi.advanceTimersByTimeAsync(3000)
  expect(notify.ok).toHaveBeenCalledWith('成功', expect.stringMatching(/^会员1 ..:.. 扣除 ¥10$/), expect.anything())
  // The late answer empties the page if member 1 is still there; for member 2 it is merely told.
  expect([done.size, onBooked.mock.calls.length]).toEqual([1, emptied])
  vi.useRealTimers()
})
