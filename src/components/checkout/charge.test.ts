/*
 * Runs charges and inquiries on a fake clock against a transport that hands out prepared replies
 * in order. A test queues its replies, starts a charge, moves the clock on and then looks at the
 * verdict, the logged requests and the payments still remembered as unbooked. The queue, the log
 * and the number of the sale are shared by all tests, so the hooks renew them before each one.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { clearAllStorage, writeRecord } from '#base/storage.ts'
import { forgetPayment, paidFor, replacePayment, unbookedPayments, type Payment } from '#base/unbooked.ts'
import { useTransport, type Reply, type Request } from '#store/operation.ts'
import { charge, connected, inquire } from './charge.ts'

const requests: { path: string; body: any; at: number }[] = []
/**
 * An Error is thrown like a failed request, and a promise holds the reply back until the test
 * resolves it.
 */
const replies: (Partial<Reply> | Error | Promise<Partial<Reply>>)[] = []

beforeEach(() => {
  vi.useFakeTimers({ now: 0 })
  // A new map for each test keeps remembered payments from reaching the next one.
  const stored = new Map<string, string>()
  vi.stubGlobal('localStorage', {
    getItem: (key: string) => stored.get(key) ?? null,
    setItem: (key: string, value: string) => stored.set(key, value),
    clear: () => stored.clear(),
  })
  requests.length = replies.length = 0
  useTransport(async ({ path, body }: Request) => {
    requests.push({ path, body, at: Date.now() })
    // With the queue empty the answer is code 100, which decides nothing, so a charge goes on
    // being asked after.
    const reply = await (replies.shift() ?? { code: 100 })
    if (reply instanceof Error) throw reply
    return { code: 200, message: '', data: undefined, ...reply }
  })
})

/** A charge of the customer's code. Each test sells something else. */
let sale = 0
// The pending charges in charge.ts are keyed by sale and time and outlive a test. With the same
// number, a new charge would get the promise of one that an earlier test left waiting.
beforeEach(() => void sale++)
const charged = (at = 0, key = 'wxPay'): Payment => ({
  page: '/consume', scene: 'consume', amount: 50, member_id: 0, methods: '微信支付', at, undecided: true,
  result: { buffer_id: sale, type: 1, sc_wechatPaymentCount: 0, nowNeedPayCode: { key, name: '微信支付', value: 50 }, sc_invoiceCode: '' },
})
const ordered = { code: 100, data: { order_no: 'A1' } }
const short = { code: 400, message: '余额不足' }
/**
 * The async form also lets promises settle between timers, which the loop of inquiries needs to go
 * on.
 */
const pass = (time: number) => vi.advanceTimersByTimeAsync(time)

// The first reply answers the charge, the other five the inquiries at 0, 3, 6, 9 and 12 seconds.
test('a charge is asked after every three seconds, and only an answer about the payment ends that', async () => {
  replies.push(ordered, { code: 100 }, new Error('网络连接失败'), { code: 500 }, { code: 401 }, { code: 200, data: { is_async_notice: 'Y' } })
  const verdict = charge(charged(), '134567')
  await pass(1)
  expect(unbookedPayments()).toMatchObject([{ undecided: true, result: { sc_invoiceCode: 'A1' } }])
  // This brings the clock to 3000, when the second inquiry fails and the connection counts as
  // lost.
  await pass(2999)
  expect(connected.value).toBe(false)
  await pass(9000)
  expect(requests.slice(1).map(({ at }) => at)).toEqual([0, 3000, 6000, 9000, 12_000])
  expect(requests[1]!.body).toEqual({ payKey: 'wxPay', order_no: 'A1', channelType: undefined })
  expect([await verdict, connected.value]).toEqual(['paid', true])
  // The type went from 1 to 0 because the reply had is_async_notice 'Y'.
  expect(unbookedPayments()).toMatchObject([{ undecided: false, result: { type: 0, sc_invoiceCode: 'A1' } }])
})

test('the customer\'s code is never stored', async () => {
  replies.push(ordered)
  charge(charged(), '134567')
  await pass(1)
  expect(requests[0]!.body.auth_code).toBe('134567')
  expect(JSON.stringify(unbookedPayments())).not.toContain('134567')
})

test.each([
  ['charge', [short], '余额不足'],
  ['charge, without a reason,', [{ code: 400 }], '发起微信支付失败'],
  ['inquiry', [ordered, short], '余额不足'],
  ['inquiry, without a reason,', [ordered, { code: 400 }], '验证微信支付订单失败'],
])('what the %s refuses is known as refused', async (_, answers, refused) => {
  replies.push(...answers)
  expect(await charge(charged(), '1')).toEqual({ refused })
  expect(unbookedPayments()).toMatchObject([{ refused }])
})

// Both charges are for one sale but differ in time, so each is sent. The first takes the held
// promise, the second is refused, and the first must stay listed until its late answer.
test('a charge is remembered while it has no answer, though another code was refused, and pays the sale when it comes late', async () => {
  const { promise, resolve } = Promise.withResolvers<object>()
  replies.push(promise, short, { code: 200 })
  const first = charge(charged(0), '1')
  expect(await charge(charged(5000), '2')).toEqual({ refused: '余额不足' })
  expect(unbookedPayments()).toMatchObject([{ at: 0, undecided: true }])
  resolve({ code: 200, data: { order_no: 'A1' } })
  expect(await first).toBe('paid')
  expect(paidFor(charged(5000))).toMatchObject({ at: 0, result: { sc_invoiceCode: 'A1' } })
})

// Without an order number there is nothing to ask after, so the verdict comes at once and the
// payment stays undecided.
test.each([
  new Error('网络连接失败'),
  { code: 500 },
])('a charge that was not answered (%s) may have been made', async (answer) => {
  replies.push(answer)
  expect(await charge(charged(), '1')).toBe('unknown')
  expect(unbookedPayments()).toMatchObject([{ undecided: true, result: { sc_invoiceCode: '' } }])
})

// The second inquiry, at 3000, decides after cash has replaced the charge: a paid one stays listed
// with settledBy, a refused one drops out.
test('what was paid in cash meanwhile is to be given back, but not what failed', async () => {
  for (const [reply, left] of [[{ code: 200 }, [{ undecided: false, settledBy: '现金支付' }]], [short, []]] as const) {
    const payment = charged(sale++)
    replies.push(ordered, { code: 100 }, reply)
    charge(payment, '1')
    await pass(1)
    replacePayment(payment, '现金支付')
    await pass(3000)
    expect(unbookedPayments()).toMatchObject(left)
    forgetPayment(payment)
  }
})

test('one that the cashier gave up, or that another store took, is not asked after', async () => {
  replies.push(ordered)
  charge(charged(), '1')
  await pass(1)
  writeRecord('app_header_local', { store_id: 2, apply_id: 1, lib_id: 1 })
  await pass(6000)
  // The charge and its first inquiry; the loop ends at the next turn because the payment belongs
  // to another store.
  expect(requests).toHaveLength(2)

  // The payment is read right after the clearing, so it has to outlive it. Two more inquiries
  // follow, at once and after three seconds, until it is forgotten: four requests in all.
  clearAllStorage()
  const verdict = inquire(unbookedPayments()[0]!)
  await pass(3000)
  forgetPayment(charged())
  await pass(6000)
  expect([await verdict, requests.length]).toEqual(['unknown', 4])
})

// Code 13 is booked as WeChat with type 1 and the full amount, code 28 as type 2 with 0 for
// WeChat. The inquiry then has to use the payKey from the reply instead of scanCode.
test.each([
  ['13', { type: 1, sc_wechatPaymentCount: 50 }],
  ['28', { type: 2, sc_wechatPaymentCount: 0 }],
])('plug-ins learn the wallet of code %s', async (code, wallet) => {
  replies.push({ data: { order_no: 'A1', payKey: 'wallet' } }, { code: 200 })
  expect(await charge(charged(0, 'scanCode'), code)).toBe('paid')
  expect(unbookedPayments()).toMatchObject([{ result: { ...wallet, nowNeedPayCode: { key: 'wallet', code_pay_status: true, value: 50 } } }])
  expect(requests[1]!.body.payKey).toBe('wallet')
})
