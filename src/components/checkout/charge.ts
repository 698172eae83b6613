import { ref } from 'vue'
import { walletOf } from '#shared/settlement.ts'
import { changeCharge, failCharge, isOpen, isOurs, keepPayment, type Payment } from '#base/unbooked.ts'
import { inTime, isInDoubt } from '#blocks/call.ts'
import { scan, verify, type PaymentEntry } from '#store/components.ts'
import type { Reply } from '#store/operation.ts'

/** Milliseconds from one inquiry to the next, and until one counts as unanswered. */
const PAUSE = 3000
const PATIENCE = 15_000

/** Other codes speak of the request, not of the payment. */
export const isVerdict = (code: number) => ![0, 401, 403, 404, 422, 429, 500, 501].includes(code)

/** Unknown: only the customer's phone tells. What was paid is remembered as such. */
export type Verdict = 'paid' | 'unknown' | { refused: string }

/** Whether the last inquiry reached the payment. */
export const connected = ref(true)

const asked = new Map<string, Promise<Verdict>>()

/** However often somebody wants to know, a charge is sent once and asked after once at a time. */
function once({ at, result }: Payment, ask: () => Promise<Verdict>) {
  const key = `${result.buffer_id} ${at}`
  const verdict = asked.get(key) ?? ask().finally(() => asked.delete(key))
  asked.set(key, verdict)
  return verdict
}

/**
 * Charges the customer's code, and asks after the charge until the server has decided. It is remembered from before the
 * request on until the server says that it failed, whatever the cashier does meanwhile.
 */
export const charge = (payment: Payment, payCode: string) => once(payment, async () => {
  const { buffer_id, nowNeedPayCode: entry } = payment.result
  const { key = '', value = 0, channel } = entry
  keepPayment(payment)

  const { code, message, data } = await answerTo(scan({
    payKey: key, auth_code: payCode, total_fee: value, sc_consumeType: payment.scene, buffer_id, channelType: channel,
  }))
  if (code > 0 && code !== 100 && code !== 200 && !isInDoubt(code)) return refuse(payment, message || `发起${entry.name}失败`)
  if (!data?.order_no) return 'unknown'

  const result = { ...payment.result, sc_invoiceCode: data.order_no }
  if (key === 'scanCode') Object.assign(result, paidByWallet(entry, payCode, data.payKey))
  changeCharge(payment, { result })
  return ask({ ...payment, result })
})

/** Asks after a charge that was made before. */
export const inquire = (payment: Payment) => once(payment, () => ask(payment))

async function ask(payment: Payment): Promise<Verdict> {
  const { sc_invoiceCode: order_no, nowNeedPayCode: { key = '', name, channel } } = payment.result
  if (!order_no) return 'unknown'
  const isWanted = () => isOpen(payment) && isOurs(payment)
  const reply = await askAfter({ payKey: key, order_no, channelType: channel }, isWanted, (yes) => (connected.value = yes))
  if (!reply) return 'unknown'
  if (reply.code !== 200) return refuse(payment, reply.message || `验证${name}订单失败`)
  const type = reply.data?.is_async_notice === 'Y' ? 0 : payment.result.type
  changeCharge(payment, { undecided: false, bill: reply.data?.invoice_id, result: { ...payment.result, type } })
  return 'paid'
}

function refuse(payment: Payment, refused: string) {
  failCharge(payment, refused)
  return { refused }
}

/** Plug-ins charge every wallet by one method and learn here which one it was. */
function paidByWallet(entry: Partial<PaymentEntry>, payCode: string, payKey?: string) {
  const wechat = walletOf(payCode) === 'wxPay'
  return {
    type: wechat ? 1 : 2,
    sc_wechatPaymentCount: wechat ? entry.value : 0,
    nowNeedPayCode: { ...entry, key: payKey, payKey, code_pay_status: true },
  }
}

/** Gives the server's verdict on an order, or nothing once nobody wants it any more. `answered` is told of each inquiry that did not decide. */
export async function askAfter(order: Parameters<typeof verify>[0], isWanted: () => boolean, answered?: (yes: boolean) => void) {
  while (isWanted()) {
    const reply = await answerTo(inTime(verify(order), { patience: PATIENCE }))
    const decided = reply.code !== 100 && isVerdict(reply.code)
    answered?.(decided || reply.code === 100)
    if (decided) return reply
    await new Promise((resolve) => setTimeout(resolve, PAUSE))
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
