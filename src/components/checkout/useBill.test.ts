/*
 * Runs the whole course of a sale through useBill, from the checkout to bill and receipt, with
 * dialogs, printer and server faked. A test queues what the cashier will answer in `answers` and
 * what the server will reply as arguments of `page` or `open`; both queues are used up in order.
 * Payments live in a fresh localStorage for each test, so what counts as earlier depends on when
 * keepPayment is called: before the page opens, the page itself starts asking, and afterwards it
 * is checkOut that comes upon the payment. Results are read from `seen`, `submitted`, the notices
 * and the payments still unbooked.
 */
import { ref } from 'vue'
import { beforeEach, expect, test, vi } from 'vitest'
import { notify } from '#base/notify.ts'
import { clearAllStorage, writeRecord } from '#base/storage.ts'
import { forgetPayment, here, keepPayment, paymentsHere, unbookedPayments, type Payment } from '#base/unbooked.ts'
import { openDialog } from '#blocks/dialog.ts'
import { printReceipts } from '#components/print/printing.ts'
import type { PaymentResult } from '#store/components.ts'
import PayCodeDialog from './PayCodeDialog.vue'
import QvCheckout from './QvCheckout.vue'
import UnbookedDialog from './UnbookedDialog.vue'
import { useBill } from './useBill.ts'

vi.mock('quasar', () => ({ Dialog: {}, Notify: { create: vi.fn() }, Loading: { show: vi.fn(), hide: vi.fn() } }))
vi.mock('#device/index.ts', () => ({ device: {} }))
vi.mock('#blocks/keys.ts', () => ({ holdKeys() {} }))
vi.mock('#components/print/printing.ts', () => ({ printReceipts: vi.fn(async () => {}) }))
vi.mock('#blocks/dialog.ts', () => ({ openDialog: vi.fn() }))
// A page that is open from the start.
const provided = vi.hoisted(() => ({ value: undefined as any }))
// useBill is called here outside a component, so the hooks are replaced: provide leaves its value
// in `provided`, where tests read the change. That variable comes from vi.hoisted because this
// factory runs before the ordinary constants of the module are set.
vi.mock('vue', async (original) => ({
  ...await original<object>(),
  // Runs at once, so a payment kept before `page` or `open` is asked about without a call of
  // checkOut.
  onMounted: (run: () => void) => run(),
  onBeforeUnmount: () => {},
  provide: (_: unknown, value: unknown) => (provided.value = value),
}))

/**
 * The two replies differ from `lost` in kind: these are returned by submit, while an Error is
 * thrown, as when no answer arrives.
 */
const done = { code: 200, message: 'OK', data: { printTemplateData: ['receipt'] } }
const refused = { code: 400, message: '储值余额不足', data: null }
const lost = new Error('网络连接失败')

/**
 * Counts up with each payment made by the helper below, so in an expectation `buffer` is the
 * number of the latest one.
 */
let buffer = 0
/** What the cashier answers, in turn. Without an answer the dialog stays open. */
const answers: unknown[] = []
/** The dialogs that she has seen, with why they were there. */
const seen: unknown[] = []

/**
 * The result is written after `more` and can't be overridden through it. A test that needs the
 * same payment in a later state spreads the object itself, which keeps its buffer_id; calling this
 * again would make another payment.
 */
const payment = (more: Partial<Payment> = {}): Payment => ({
  page: '/consume?id=1', scene: 'consume', amount: 50, member_id: 0, methods: '现金支付', at: Date.now(), ...more,
  result: { buffer_id: ++buffer, type: 1, sc_wechatPaymentCount: 0, nowNeedPayCode: {}, sc_invoiceCode: '' },
})

beforeEach(() => {
  const stored = new Map<string, string>()
  vi.stubGlobal('localStorage', {
    getItem: (key: string) => stored.get(key) ?? null,
    setItem: (key: string, value: string) => stored.set(key, value),
    clear: () => stored.clear(),
  })
  // Tests about a server that might bill twice write an empty record over this one.
  writeRecord('app_user_info', { keeps_numbers: true } as never)
  vi.stubGlobal('location', { hash: '#/consume?id=1' })
  vi.stubGlobal('history', {})
  vi.clearAllMocks()
  vi.spyOn(notify, 'ok')
  // Emptied in place, since the mock below and the tests share these arrays. Answers that a test
  // left unused would otherwise go to the next one.
  answers.length = seen.length = 0
  vi.mocked(openDialog).mockImplementation(async (dialog, props: any, closed) => {
    const name = new Map<unknown, string>([[QvCheckout, 'checkout'], [UnbookedDialog, 'unbooked'], [PayCodeDialog, 'code']]).get(dialog)
    seen.push(props.reason ? `${name}: ${props.reason}` : name)
    // An open dialog ends only when its signal is aborted, such as when a late bill settles the
    // question.
    if (!answers.length) return new Promise((resolve) => closed?.addEventListener('abort', () => resolve(undefined)))
    const answer = answers.shift()
    // An object stands for a payment just taken, so it is in storage before the caller gets it.
    // true, false, undefined and 'later' are passed on and keep nothing.
    if (typeof answer === 'object') keepPayment(answer as Payment)
    return answer as never
  })
})

type Replies = (object | Error | Promise<object>)[]

/** A page that sells something for 50, and what the server answers when it is asked for the bill. */
const page = (...replies: Replies) => open({}, ...replies)

/**
 * `more` is spread last and may replace any option. When it brings its own amount, the ref
 * returned here no longer feeds the page.
 */
function open(more: Partial<Parameters<typeof useBill>[0]>, ...replies: Replies) {
  const amount = ref('50.0')
  const submitted: unknown[] = []
  async function submit({ buffer_id }: PaymentResult) {
    // Noted before the reply is awaited, so a try that fails or never gets an answer counts, too.
    submitted.push(buffer_id)
    const reply = await replies.shift()
    if (reply instanceof Error) throw reply
    return reply as typeof done
  }
  const reset = vi.fn(() => void (amount.value = ''))
  const { checkOut } = useBill({ scene: 'consume', amount, submit, texts: { done: '结账成功' }, onBooked: reset, ...more })
  return { amount, submitted, reset, checkOut }
}
const told = () => vi.mocked(notify.ok).mock.calls.map(([, text]) => text)

// Both calls start together; the second gets false because the first is still at work. The same
// number goes out three times, and the page is emptied and the receipt printed only after the
// third.
test('what was paid is submitted until there is a bill, after one checkout', async () => {
  const { checkOut, submitted, reset } = page(refused, lost, done)
  answers.push(payment(), true, true)
  expect(await Promise.all([checkOut(), checkOut()])).toEqual([true, false])
  expect(submitted).toEqual([buffer, buffer, buffer])
  expect(seen).toEqual(['checkout', 'unbooked: 储值余额不足', 'unbooked: 网络连接失败'])
  expect(reset).toHaveBeenCalledOnce()
  expect(vi.mocked(printReceipts).mock.calls).toEqual([[['receipt'], undefined]])
  expect(unbookedPayments()).toEqual([])
})

test('the change is shown until the next sale begins', async () => {
  const { checkOut, amount } = page(done)
  answers.push(payment({ change: 34 }))
  await checkOut()
  expect([told(), provided.value.change.value]).toEqual([['结账成功，找零 ¥34'], 34])
  amount.value = '8'
  // The watcher on the amount clears the change, and it runs after the assignment rather than
  // within it, hence the wait.
  await vi.waitFor(() => expect(provided.value.change.value).toBe(0))
})

test('a payment that is only promised is told as such', async () => {
  const { checkOut } = page(done)
  const promised = payment()
  promised.result.type = 0
  answers.push(promised)
  await checkOut()
  expect(told()).toEqual(['结账成功，到账后自动完成'])
})

// The page is open before the payment is kept, so checkOut is what asks. Both sums are 50, but
// without a member an equal sum does not make it the same sale, and the checkout still follows.
test('an earlier payment is settled by itself, and never takes the place of the sale on the page', async () => {
  const { checkOut, submitted, reset, amount } = page(done, done)
  const earlier = payment({ customer: '陆一鸣', at: Date.parse('2026-01-02 08:40') })
  keepPayment(earlier)
  const next = payment()
  answers.push(true, next)
  expect(await checkOut()).toBe(true)
  expect(seen).toEqual(['unbooked', 'checkout'])
  expect(submitted).toEqual([earlier.result.buffer_id, next.result.buffer_id])
  expect(told()).toEqual(['陆一鸣 01-02 08:40 现金支付 ¥50 已入账', '结账成功'])
  expect([reset.mock.calls.length, amount.value]).toEqual([1, ''])
})

test('what was paid at a till that a booking has opened is found there without it', () => {
  vi.stubGlobal('location', { hash: '#/consume?reserveId=5' })
  keepPayment(payment(here()))
  vi.stubGlobal('location', { hash: '#/consume' })
  expect(paymentsHere()).toHaveLength(1)
})

// Here the member and the sum of 50 both match and there is no refresh to tell what is left, so
// the earlier bill pays for the page: it is emptied and no checkout opens.
test('a member who comes back for the same sale pays for it once', async () => {
  const { checkOut, submitted, reset } = open({ member: 1 }, done)
  keepPayment(payment({ member_id: 1 }))
  answers.push(true)
  expect(await checkOut()).toBe(false)
  expect([seen, submitted, reset.mock.calls.length]).toEqual([['unbooked'], [buffer], 1])
})

test('a payment whose bill comes while its question is open has paid for what is on the page, and is not booked again', async () => {
  const { checkOut, submitted, reset } = open({ member: 1 })
  const earlier = payment({ member_id: 1 })
  keepPayment(earlier)
  // The payment is gone by the time the answer is true. Nothing may be submitted then, yet it has
  // to count among the bills, or the page would sell the same goods again.
  vi.mocked(openDialog).mockImplementationOnce(async () => {
    forgetPayment(earlier)
    return true as never
  })
  expect([await checkOut(), seen, submitted, reset.mock.calls.length]).toEqual([false, [], [], 1])
})

// With an amount of 0 nothing seems due after the earlier bill. The 100 points in the payload are
// what keeps the sale going.
test('an earlier bill does not end the sale of what costs points alone', async () => {
  const { checkOut } = open({ amount: 0, payload: () => ({ usePointsExchangePoint: 100 }) }, done, done)
  keepPayment(payment({ amount: 5, customer: '陆一鸣', at: Date.parse('2026-01-02 08:40'), payload: { usePointsExchangePoint: '80', usePointsExchangeMoney: 2 } }))
  answers.push(true, payment())
  expect(await checkOut()).toBe(true)
  expect(told()[0]).toBe('陆一鸣 01-02 08:40 现金支付 ¥5 + 80积分、储值¥2 已入账')
})

test('a page that is left after a sale is emptied at once, and left when the receipt was dealt with', async () => {
  const [next, receipt] = [vi.fn(), Promise.withResolvers<void>()]
  vi.mocked(printReceipts).mockReturnValueOnce(receipt.promise)
  const { checkOut, reset } = open({ next }, done)
  answers.push(payment())
  const sold = checkOut()
  await vi.waitFor(() => expect(printReceipts).toHaveBeenCalled())
  // The receipt is still pending: the page is already emptied, next has not been called, and
  // another checkOut gets false as the first is not over.
  expect([reset.mock.calls.length, next.mock.calls.length, await checkOut()]).toEqual([1, 0, false])
  receipt.resolve()
  expect([await sold, next.mock.calls.length]).toEqual([true, 1])
})

test('a page that was opened for an earlier payment alone is left once that has its bill, unless there is more to sell', async () => {
  // Another table's.
  keepPayment(payment({ page: '/consume?id=2' }))
  // With 0 left after refresh the page is left; with 8 it stays. `seen` grows over both rounds,
  // and the one payment that remains is that of the other table.
  for (const rest of [0, 8]) {
    keepPayment(payment())
    answers.push(true)
    const next = vi.fn()
    const { amount } = open({ next, refresh: async () => (amount.value = String(rest)) }, done)
    await vi.waitFor(() => expect(amount.value).toBe(String(rest)))
    expect([next.mock.calls.length, seen.length, unbookedPayments().length]).toEqual([rest ? 0 : 1, rest ? 2 : 1, 1])
  }
})

test('a charge that failed meanwhile leads back to the checkout of its own sale', async () => {
  const { checkOut, submitted } = page(done, done)
  const earlier = payment({ amount: 35, undecided: true, refused: '余额不足' })
  keepPayment(earlier)
  // true takes up the failed charge, the second answer pays for it at a checkout of its own, and
  // the third pays for the sale on the page.
  answers.push(true, { ...earlier, undecided: false, refused: undefined }, payment())
  await checkOut()
  expect(seen).toEqual(['unbooked', 'checkout: 余额不足', 'checkout'])
  expect(vi.mocked(openDialog).mock.calls.slice(1).map(([, { sale }]: any) => Number(sale.amount))).toEqual([35, 50])
  expect(submitted).toEqual([earlier.result.buffer_id, buffer])
})

// undefined is a dialog closed without a choice and ends the checkout; false goes on to the next
// sale. The earlier payment stays unbooked in both cases.
test.each([
  ['goes back', undefined, ['unbooked'], 1],
  ['serves another customer', false, ['unbooked', 'checkout'], 1],
])('a cashier who is asked about an earlier payment %s', async (_, answer, dialogs, left) => {
  const { checkOut } = page(done)
  keepPayment(payment())
  answers.push(answer, payment())
  await checkOut()
  expect([seen, unbookedPayments().length]).toEqual([dialogs, left])
})

// No onLeft is given, so onBooked empties the page in its place, without a notice of success.
test.each([
  ['without a bill', [payment(), false], [lost]],
  ['by a code without an answer', ['later'], []],
])('a sale that is left %s makes room on the page', async (_, given, replies) => {
  const { checkOut, reset } = page(...replies)
  answers.push(...given)
  expect(await checkOut()).toBe(false)
  expect([reset.mock.calls.length, told()]).toEqual([1, []])
})

test('a page that opens again books what was paid, also after signing out, and another store is not asked', async () => {
  keepPayment(payment())
  // Signing out clears the storage, but money that was taken must still find its bill.
  clearAllStorage()
  answers.push(true)
  const { submitted, reset } = page(done)
  await vi.waitFor(() => expect(unbookedPayments()).toEqual([]))
  expect([submitted, reset.mock.calls.length]).toEqual([[buffer], 0])

  keepPayment(payment())
  writeRecord('app_header_local', { store_id: 2, apply_id: 1, lib_id: 1 })
  page()
  expect(seen).toHaveLength(1)
})

test('an answer that comes late books the sale once, and leaves alone a page that the cashier went on with', async () => {
  vi.useFakeTimers()
  // In the first round the question is still open when the bill comes, which closes it and
  // finishes the sale. In the second the cashier has left the sale, so the page was emptied by
  // that, and the 8 typed since must survive the bill.
  for (const isWaiting of [true, false]) {
    const late = Promise.withResolvers<object>()
    const { checkOut, reset, amount } = page(late.promise)
    answers.push(payment(), ...isWaiting ? [] : [false])
    const booked = checkOut()
    await vi.advanceTimersByTimeAsync(20_000)
    if (!isWaiting) amount.value = '8'
    late.resolve(done)
    expect(await booked).toBe(isWaiting)
    await vi.advanceTimersByTimeAsync(1)
    expect([reset.mock.calls.length, amount.value, unbookedPayments()]).toEqual([1, isWaiting ? '' : '8', []])
  }
  vi.useRealTimers()
})

test('a sale that has changed is read again and gone on with: the same choices, and no question about the charge that waits for it', async () => {
  const refresh = vi.fn(async () => {})
  const { checkOut, submitted, reset } = open({ refresh }, done)
  // The charge is for 50 with no payload, just like the page, so the second checkOut books it as
  // the page's own sale.
  const begun = { chosen: {}, charged: payment({ undecided: true }) }
  vi.mocked(openDialog).mockImplementationOnce(async (_, { onChanged }: any) => {
    keepPayment(begun.charged)
    onChanged(begun)
    return undefined
  })
  expect([await checkOut(), refresh.mock.calls.length, reset.mock.calls.length, unbookedPayments().length]).toEqual([false, 1, 0, 1])
  answers.push({ ...begun.charged, undecided: false })
  expect([await checkOut(), seen, submitted]).toEqual([true, ['checkout'], [begun.charged.result.buffer_id]])
  expect(vi.mocked(openDialog).mock.lastCall![1]).toMatchObject(begun)
})

test('a code that pays after all for what was on the page before is billed, and what is there now is still to be sold', async () => {
  const { checkOut, amount, reset } = page(done)
  const charged = payment({ undecided: true, customer: '沈清禾', at: Date.parse('2026-01-02 08:40') })
  vi.mocked(openDialog).mockImplementationOnce(async (_, { onChanged }: any) => {
    keepPayment(charged)
    onChanged({ chosen: {}, charged })
    return undefined
  })
  await checkOut()
  // The charge was for 50 and the page now asks 80, so it is booked like an earlier payment: the
  // notice names the customer, and the page is not emptied.
  amount.value = '80'
  answers.push({ ...charged, undecided: false })
  expect(await checkOut()).toBe(false)
  expect([told(), amount.value, reset.mock.calls.length, unbookedPayments()]).toEqual([['沈清禾 01-02 08:40 现金支付 ¥50 已入账'], '80', 0, []])
})

// Nothing has to be given back for a payment by balance, so the cashier isn't asked about an
// unbooked payment but chooses again, with the refusal as the reason.
test('where no money was taken, a refused bill leads back to the checkout', async () => {
  const { checkOut, reset } = page(refused, done)
  answers.push(payment({ byBalance: true }), payment())
  expect(await checkOut()).toBe(true)
  expect([seen, reset.mock.calls.length]).toEqual([['checkout', 'checkout: 储值余额不足'], 1])
})

test('a refused bill may have been made by the try before, where the server would make another', async () => {
  writeRecord('app_user_info', {} as never)
  const { checkOut } = page(lost, refused)
  // Unlike in the test above, the first try got no answer and may have made a bill. The refusal of
  // the second doesn't rule that out, so the payment stays, still marked as asked.
  answers.push(payment({ byBalance: true }), true, false)
  expect(await checkOut()).toBe(false)
  expect([seen, unbookedPayments()]).toEqual([['checkout', expect.stringContaining('可能已经生成'), 'unbooked: 储值余额不足'], [expect.objectContaining({ asked: 1 })]])
})

test('a late refusal of the first try says nothing of the second', async () => {
  vi.useFakeTimers()
  writeRecord('app_user_info', {} as never)
  let refuse = (_: object) => {}
  const { checkOut } = page(new Promise((resolve) => (refuse = resolve)), new Promise(() => {}))
  answers.push(payment(), true)
  void checkOut()
  // By now the first try has been given up and the cashier has answered true, so the refusal
  // arrives while the second try is waiting. That one never gets a reply, which is why checkOut
  // isn't awaited.
  await vi.advanceTimersByTimeAsync(10_001)
  refuse(refused)
  await vi.advanceTimersByTimeAsync(5)
  vi.useRealTimers()
  expect(unbookedPayments()).toEqual([expect.objectContaining({ asked: 1 })])
})

test('a payment that only the cashier has seen can be charged again when the server knows of none', async () => {
  const { checkOut, submitted } = page({ ...refused, message: '付款尚未完成' }, done)
  const claimed = payment({ undecided: true })
  // The second answer is the same payment, now decided, so both submissions carry one number.
  answers.push(claimed, { ...claimed, undecided: false })
  expect(await checkOut()).toBe(true)
  expect([seen, submitted]).toEqual([['checkout', 'code: 付款尚未完成'], [buffer, buffer]])
})
