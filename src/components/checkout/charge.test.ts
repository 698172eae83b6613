import { beforeEach, expect, test, vi } from 'vitest'
import { useTransport, type Reply, type Request } from '#store/operation.ts'
import { forgetPayment, unbookedPayments, type Payment } from '#base/unbooked.ts'
import { charge, inquire } from './charge.ts'

const requests: { path: string; body: any; at: number }[] = []
const replies: (Partial<Reply> | Error)[] = []

beforeEach(() => {
  vi.useFakeTimers({ now: 0 })
  const stored = new Map<string, string>()
  vi.stubGlobal('localStorage', {
    getItem: (key: string) => stored.get(key) ?? null,
    setItem: (key: string, value: string) => stored.set(key, value),
  })
  requests.length = replies.length = 0
  useTransport(async ({ path, body }: Request) => {
    requests.push({ path, body, at: Date.now() })
    const reply = replies.shift() ?? { code: 100 }
    if (reply instanceof Error) throw reply
    return { code: 200, message: '', data: undefined, ...reply }
  })
})

const payment = (key = 'wxPay'): Payment => ({
  page: '/consume', scene: 'consume', amount: 50, member_id: 0, methods: '微信支付', at: 0,
  result: {
    buffer_id: 9, type: 1, sc_wechatPaymentCount: 0, nowNeedPayCode: { key, name: '微信支付', value: 50 }, sc_invoiceCode: '',
  },
})
const ordered = { code: 100, data: { order_no: 'A1' } }
const short = { code: 400, message: '余额不足' }

async function ordering(waiting = new AbortController()) {
  replies.unshift(ordered)
  const order = await charge(payment(), '134567') as Payment
  const answered = vi.fn()
  return { waiting, order, answered, verdict: inquire(order, waiting.signal, answered) }
}

test('a charge is asked after every three seconds, and only an answer about the payment ends that', async () => {
  replies.push({ code: 100 }, new Error('网络连接失败'), { code: 500 }, { code: 401 }, { code: 200, data: { is_async_notice: 'Y' } })
  const { verdict, answered } = await ordering()
  expect(unbookedPayments()).toMatchObject([{ undecided: true, result: { sc_invoiceCode: 'A1' } }])
  await vi.advanceTimersByTimeAsync(12_000)
  expect(requests.slice(1).map(({ at }) => at)).toEqual([0, 3000, 6000, 9000, 12_000])
  expect(requests[1]!.body).toEqual({ payKey: 'wxPay', order_no: 'A1', channelType: undefined })
  expect(answered.mock.calls.flat()).toEqual([true, false, false, false])
  expect(await verdict).toMatchObject({ undecided: false, result: { type: 0, sc_invoiceCode: 'A1' } })
  expect(unbookedPayments()).toMatchObject([{ undecided: false, result: { type: 0 } }])
})

test('the customer\'s code is never stored', async () => {
  const { order } = await ordering()
  expect(requests[0]!.body.auth_code).toBe('134567')
  expect(JSON.stringify([order, unbookedPayments()])).not.toContain('134567')
})

test.each([
  ['charge', [short], '余额不足'],
  ['charge, without a reason,', [{ code: 400 }], '发起微信支付失败'],
  ['inquiry', [ordered, short], '余额不足'],
  ['inquiry, without a reason,', [ordered, { code: 400 }], '验证微信支付订单失败'],
])('a payment refused by the %s is over', async (_, answers, refused) => {
  replies.push(...answers)
  const order = await charge(payment(), '1')
  const verdict = 'refused' in order ? order : await inquire(order, new AbortController().signal)
  expect(verdict).toEqual({ refused })
  expect(unbookedPayments()).toEqual([])
})

test.each([
  new Error('网络连接失败'),
  { code: 500 },
])('a charge that was not answered (%s) may have been made', async (answer) => {
  replies.push(answer)
  expect(await charge(payment(), '1')).toMatchObject({ undecided: true, result: { sc_invoiceCode: '' } })
  expect(unbookedPayments()).toHaveLength(1)
})

test('a cashier who leaves finds the charge again; one that she gave up stays gone', async () => {
  const first = await ordering()
  first.waiting.abort()
  expect(await first.verdict).toBeUndefined()
  expect(unbookedPayments()).toMatchObject([{ undecided: true }])

  replies.push({ code: 200 })
  const late = inquire(first.order, new AbortController().signal)
  forgetPayment(first.order)
  expect(await late).toMatchObject({ undecided: false })
  expect(unbookedPayments()).toEqual([])
})

test.each([
  ['13', { type: 1, sc_wechatPaymentCount: 50 }],
  ['28', { type: 2, sc_wechatPaymentCount: 0 }],
])('plug-ins learn the wallet of code %s', async (code, wallet) => {
  replies.push({ data: { order_no: 'A1', payKey: 'wallet' } }, { code: 200 })
  const order = await charge(payment('scanCode'), code) as Payment
  const paid = await inquire(order, new AbortController().signal)
  expect(paid).toMatchObject({ result: { ...wallet, nowNeedPayCode: { key: 'wallet', code_pay_status: true, value: 50 } } })
  expect(requests[1]!.body.payKey).toBe('wallet')
})
