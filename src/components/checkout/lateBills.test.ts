/*
 * Takes one undecided charge from the server's confirmation to its receipt while another sale is
 * still running. The payment must be kept before `followCharges` looks for it, and the open sale
 * then holds back the message and the print. Fake time drives that wait, and `unbookedPayments`
 * shows when the payment is let go.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { notify } from '#base/notify.ts'
import { keepPayment, unbookedPayments, type Payment } from '#base/unbooked.ts'
import { printReceipts } from '#components/print/printing.ts'
import type { Chosen } from '#shared/settlement.ts'
import { useTransport } from '#store/operation.ts'
import { followCharges, whileSelling } from './lateBills.ts'

vi.mock('quasar', () => ({ Notify: { create: vi.fn() } }))
vi.mock('#components/print/printing.ts', () => ({ printReceipts: vi.fn(async () => {}) }))

beforeEach(() => {
  vi.useFakeTimers({ now: Date.parse('2026-01-03 09:00') })
  const stored = new Map<string, string>()
  vi.stubGlobal('localStorage', { getItem: (key: string) => stored.get(key) ?? null, setItem: (key: string, value: string) => stored.set(key, value) })
})

test('a customer who confirms after she has stepped aside gets her receipt once the sale under way is over', async () => {
  const told = vi.spyOn(notify, 'ok')
  // Any other path comes back as its own template, so the printed data names the operation that
  // was asked.
  useTransport(async ({ path }) => ({
    code: 200, message: '', data: path.endsWith('verify') ? { is_async_notice: 'N', invoice_id: 7 } : { printTemplateData: [path] },
  }))
  const ways = [{ key: 'cashPay', name: '现金支付', value: 20 }, { key: 'wxPay', name: '微信支付', value: 40 }]
  // Of the ¥100, 40 were taken off.
  const payment: Payment = {
    page: '/consume', scene: 'consume', amount: 100, member_id: 1, customer: '沈清禾', methods: '现金支付、微信支付', change: 30, at: Date.parse('2026-01-02 08:40'), undecided: true,
    chosen: { nowPaymentMethod: ways, printInvoiceStatus: true } as Chosen,
    result: { buffer_id: 3, type: 1, sc_wechatPaymentCount: 0, nowNeedPayCode: ways[1]!, sc_invoiceCode: 'A1' },
  }
  keepPayment(payment)
  const sale = Promise.withResolvers<void>()
  whileSelling(() => sale.promise)
  followCharges()
  // A second round over the same charge must not lead to a second message or receipt.
  followCharges()
  await vi.advanceTimersByTimeAsync(10_000)
  expect([told.mock.calls, unbookedPayments().length]).toEqual([[], 1])
  sale.resolve()
  // The waiting loop looks again every 1000 ms, so the sale's end is noticed at its next look,
  // within this one second.
  await vi.advanceTimersByTimeAsync(1000)
  expect(told.mock.calls.map(([, text]) => text)).toEqual(['沈清禾 01-02 08:40 现金支付 ¥20、微信支付 ¥40 已入账，找零 ¥30'])
  expect([vi.mocked(printReceipts).mock.calls, unbookedPayments()]).toEqual([[[['v3/invoice/print'], 30, '沈清禾 01-02 08:40']], []])
})
