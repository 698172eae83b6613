import { beforeEach, expect, test, vi } from 'vitest'
import { confirm } from '#blocks/confirm.ts'
import { openDialog } from '#blocks/dialog.ts'
import { printReceipts } from '#components/print/printing.ts'
import { clearAllStorage, writeRecord } from '#base/storage.ts'
import type { PaymentResult } from '#store/components.ts'
import { keepPayment, unbookedPayments, type Payment } from '#base/unbooked.ts'
import QvCheckout from './QvCheckout.vue'
import UnbookedDialog from './UnbookedDialog.vue'
import { useBill } from './useBill.ts'

vi.mock('quasar', () => ({ Dialog: {}, Notify: { create: vi.fn() }, Loading: { show: vi.fn(), hide: vi.fn() } }))
vi.mock('#device/index.ts', () => ({ device: {} }))
vi.mock('#blocks/confirm.ts', () => ({ confirm: vi.fn() }))
vi.mock('#components/print/printing.ts', () => ({ printReceipts: vi.fn(async () => {}) }))
vi.mock('#blocks/dialog.ts', () => ({ openDialog: vi.fn() }))
// A page that is open from the start.
vi.mock('vue', async (original) => {
  return { ...await original<object>(), onMounted: (run: () => void) => run(), onBeforeUnmount: () => {} }
})

const done = { code: 200, message: 'OK', data: { printTemplateData: ['receipt'] } }
const refused = { code: 400, message: '储值余额不足', data: null }
let buffer = 0
/** What the cashier does in the next question about a payment without a bill. */
const answers: (true | undefined)[] = []
const asked: (string | undefined)[] = []
let checkouts = 0

beforeEach(() => {
  const stored = new Map<string, string>()
  vi.stubGlobal('localStorage', {
    getItem: (key: string) => stored.get(key) ?? null,
    setItem: (key: string, value: string) => stored.set(key, value),
    clear: () => stored.clear(),
  })
  vi.stubGlobal('location', { hash: '#/consume?id=1' })
  vi.clearAllMocks()
  answers.length = asked.length = checkouts = 0
  vi.mocked(openDialog).mockImplementation(async (dialog, props: any, closed) => {
    if (dialog === UnbookedDialog) {
      asked.push(props.reason)
      return answers.length ? answers.shift() : new Promise((resolve) => closed?.addEventListener('abort', () => resolve(undefined)))
    }
    expect(dialog).toBe(QvCheckout)
    checkouts++
    const payment: Payment = {
      page: '/consume', scene: props.sale.scene, amount: Number(props.sale.amount), member_id: 0, methods: '现金支付', at: Date.now(),
      result: { buffer_id: ++buffer, type: 1, sc_wechatPaymentCount: 0, nowNeedPayCode: {}, sc_invoiceCode: '' },
    }
    keepPayment(payment)
    return payment as never
  })
})

function page(...replies: (object | Error | Promise<object>)[]) {
  const sale = { amount: '50.0' }
  const submitted: unknown[] = []
  async function submit({ buffer_id }: PaymentResult) {
    submitted.push(buffer_id)
    const reply = await replies.shift()
    if (reply instanceof Error) throw reply
    return reply as typeof done
  }
  const reset = vi.fn(() => (sale.amount = ''))
  const texts = { done: '结账成功' }
  const { checkOut } = useBill({ scene: 'consume', amount: () => sale.amount, submit, texts, onBooked: reset })
  return { sale, submitted, reset, checkOut }
}
const settled = () => vi.waitFor(() => expect(unbookedPayments()).toEqual([]))

test('what was paid is submitted until there is a bill, after one checkout', async () => {
  const { checkOut, submitted, reset } = page(refused, new Error('网络连接失败'), done)
  answers.push(true, true)
  const [booked, second] = await Promise.all([checkOut(), checkOut()])
  expect([booked, second, checkouts]).toEqual([true, false, 1])
  expect(submitted).toEqual([buffer, buffer, buffer])
  expect(asked).toEqual(['储值余额不足', '网络连接失败'])
  expect(reset).toHaveBeenCalledOnce()
  expect(vi.mocked(printReceipts).mock.calls).toEqual([[['receipt']]])
  expect(unbookedPayments()).toEqual([])
})

test('a payment left for later comes before the next checkout, which only another customer gets', async () => {
  const { checkOut, submitted } = page(refused, refused, done)
  answers.push(undefined, undefined)
  await checkOut()
  vi.mocked(confirm).mockResolvedValue(false)
  expect(await checkOut()).toBe(false)
  expect(checkouts).toBe(1)

  answers.push(undefined, undefined)
  vi.mocked(confirm).mockResolvedValue(true)
  await checkOut()
  expect([checkouts, submitted, unbookedPayments().length]).toEqual([2, [buffer - 1, buffer], 2])
})

test('a page that opens again books what was paid and leaves the next sale alone, be it for the same amount', async () => {
  answers.push(undefined)
  await page(new Error('网络连接失败')).checkOut()
  clearAllStorage()
  await new Promise((resolve) => setTimeout(resolve, 2))

  answers.push(true)
  const { submitted, reset, sale } = page(done)
  await settled()
  expect([submitted, reset.mock.calls.length, sale.amount]).toEqual([[buffer], 0, '50.0'])
})

test('another store is not offered the payment', async () => {
  answers.push(undefined)
  await page(refused).checkOut()
  writeRecord('app_header_local', { store_id: 2, apply_id: 1, lib_id: 1 })
  page()
  expect(asked).toHaveLength(1)
})

test('an answer that comes late books the sale once', async () => {
  vi.useFakeTimers()
  const late = Promise.withResolvers<object>()
  const { checkOut, reset } = page(late.promise)
  const booked = checkOut()
  await vi.advanceTimersByTimeAsync(20_000)
  expect(asked).toHaveLength(1)
  late.resolve(done)
  expect(await booked).toBe(true)
  expect(reset).toHaveBeenCalledOnce()
  vi.useRealTimers()
})
