import { ref } from 'vue'
import { beforeEach, expect, test, vi } from 'vitest'
import { notify } from '#base/notify.ts'
import { setData } from '#store/deductMoney.ts'
import { useTransport } from '#store/operation.ts'
import { useBooking } from './booking.ts'

vi.mock('#base/notify.ts', () => ({ notify: { ok: vi.fn(), fail: vi.fn() } }))
vi.mock('#components/print/printing.ts', () => ({ printReceipts: async () => {} }))
beforeEach(() => vi.clearAllMocks())

function till({ keeps_numbers = true } = {}) {
  vi.stubGlobal('localStorage', { getItem: () => JSON.stringify({ keeps_numbers }) })
  const numbers: unknown[] = []
  const line = { isLost: false }
  useTransport(async ({ number }) => {
    numbers.push(number)
    if (line.isLost) throw new Error('网络连接失败')
    return { code: 200, message: '', data: {} }
  })
  const member = ref<number | undefined>(1)
  const [onBooked, readAgain] = [vi.fn(), vi.fn()]
  const { book } = useBooking({ customer: () => member.value, onBooked, readAgain })
  return { numbers, line, member, onBooked, readAgain, deduct: () => book(() => setData({ member_id: 1, sc_rechargePaymentCount: 10 }), { done: '扣除成功' }) }
}

test('a deduction without an answer keeps its number, also when her card is read again, and the next customer has another', async () => {
  const { numbers, line, member, onBooked, deduct } = till()
  line.isLost = true
  await deduct()
  expect(onBooked).not.toHaveBeenCalled()
  member.value = undefined
  member.value = 1
  await deduct()
  member.value = 2
  line.isLost = false
  await deduct()
  expect(onBooked).toHaveBeenCalledOnce()
  expect([numbers[0] === numbers[1], numbers[1] === numbers[2]]).toEqual([true, false])
})

test.each([
  [true, '不会重复', 0],
  [false, '请先核对', 1],
])('where the server knows numbers (%s), a lost deduction is told with "%s"', async (keeps_numbers, text, readings) => {
  const { line, deduct, readAgain } = till({ keeps_numbers })
  line.isLost = true
  await deduct()
  expect(notify.fail).toHaveBeenCalledWith('失败', expect.stringContaining(text), expect.anything())
  expect(readAgain).toHaveBeenCalledTimes(readings)
})
