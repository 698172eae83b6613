import { scan, verify, type PaymentEntry } from '#store/components.ts'
import type { Reply } from '#store/operation.ts'
import { forgetPayment, isKept, keepPayment, type Payment } from '#base/unbooked.ts'

/** Milliseconds from one inquiry to the next, and until one counts as unanswered. */
const PAUSE = 3000
const PATIENCE = 15_000

/** Codes that speak of the inquiry, not of the payment. */
const noVerdict = [0, 401, 403, 404, 422, 429, 500, 501]

export interface Refused {
  refused: string
}

/** Told after each inquiry that did not decide. */
type Answered = (yes: boolean) => void

/**
 * Charges the customer's code. The payment is remembered from before the request on; it comes back undecided, without an
 * order number when the server did not answer.
 */
export async function charge(payment: Payment, payCode: string): Promise<Payment | Refused> {
  const { buffer_id, nowNeedPayCode: entry } = payment.result
  const { key = '', value = 0, channel } = entry
  const charged = { ...payment, at: Date.now(), undecided: true }
  keepPayment(charged)

  const { code, message, data } = await answerTo(scan({
    payKey: key, auth_code: payCode, total_fee: value, sc_consumeType: payment.scene, buffer_id, channelType: channel,
  }))
  if (code !== 100 && code !== 200 && code > 0 && code < 500) {
    if (isKept(charged)) forgetPayment(charged)
    return { refused: message || `发起${entry.name}失败` }
  }
  if (!data?.order_no) return charged

  const ordered = { ...charged, result: { ...charged.result, sc_invoiceCode: data.order_no } }
  if (key === 'scanCode') Object.assign(ordered.result, paidByWallet(entry, payCode, data.payKey))
  if (isKept(charged)) keepPayment(ordered)
  return ordered
}

/** Plug-ins charge every wallet by one method and learn here which one it was. */
function paidByWallet(entry: Partial<PaymentEntry>, payCode: string, payKey?: string) {
  const wechat = payCode.startsWith('1')
  return {
    type: wechat ? 1 : 2,
    sc_wechatPaymentCount: wechat ? entry.value : 0,
    nowNeedPayCode: { ...entry, key: payKey, payKey, code_pay_status: true },
  }
}

/** Asks after a charge until the server has decided, or until the cashier leaves. */
export async function inquire(payment: Payment, signal: AbortSignal, answered?: Answered): Promise<Payment | Refused | undefined> {
  const { sc_invoiceCode: order_no, nowNeedPayCode: { key = '', name, channel } } = payment.result
  const reply = await askAfter({ payKey: key, order_no, channelType: channel }, signal, answered)
  if (!reply) return
  if (reply.code !== 200) {
    if (isKept(payment)) forgetPayment(payment)
    return { refused: reply.message || `验证${name}订单失败` }
  }
  const type = reply.data?.is_async_notice === 'Y' ? 0 : payment.result.type
  const paid = { ...payment, undecided: false, result: { ...payment.result, type } }
  if (isKept(payment)) keepPayment(paid)
  return paid
}

/** Gives the server's verdict on an order, or nothing when the signal ends the waiting. */
export async function askAfter(order: Parameters<typeof verify>[0], signal: AbortSignal, answered?: Answered) {
  while (!signal.aborted) {
    const reply = await answerTo(Promise.race([verify(order), silence()]))
    if (reply.code !== 100 && !noVerdict.includes(reply.code)) return reply
    answered?.(reply.code === 100)
    await pause(signal)
  }
}

/** The reply of whatever code; code 0 stands for no answer. */
export async function answerTo<Data>(request: Promise<Reply<Data>>): Promise<Reply<Data | undefined>> {
  try {
    return await request
  } catch (error) {
    return { code: 0, message: error instanceof Error ? error.message : String(error), data: undefined }
  }
}

const silence = () => new Promise<never>((_, reject) => setTimeout(() => reject(new Error('no answer')), PATIENCE))

/** Waits for the next inquiry; a cashier who leaves ends it at once. */
function pause(signal: AbortSignal) {
  return new Promise<void>((resolve) => {
    const timer = setTimeout(resolve, PAUSE)
    const end = () => (clearTimeout(timer), resolve())
    if (signal.aborted) end()
    else signal.addEventListener('abort', end, { once: true })
  })
}
