import { shallowReactive } from 'vue'
import { Loading } from 'quasar'
import { keepsNumbers } from '#base/session.ts'
import { expectBill, forgetPayment, isRemembered, type Payment } from '#base/unbooked.ts'
import { outcomeOf, type Outcome } from '#blocks/call.ts'
import { openDialog } from '#blocks/dialog.ts'
import { holdKeys } from '#blocks/keys.ts'
import { withNumber } from '#blocks/once.ts'
import type { PaymentResult } from '#store/components.ts'
import type { Id, Reply } from '#store/operation.ts'
import { isVerdict } from './charge.ts'
import PayCodeDialog from './PayCodeDialog.vue'
import { lostBill, mayBeBilled } from './texts.ts'
import UnbookedDialog from './UnbookedDialog.vue'

/** Milliseconds after which the cashier may do something else than wait for the bill. */
const PATIENCE = 10_000

/** The sales whose bills are just on their way: nobody has to see to them. */
export const onTheirWay = shallowReactive(new Set<Id>())

export type Bill = { printTemplateData?: unknown } | null | undefined

interface Options {
  /** An operation of the store as it is, or a function that adds what the page holds. */
  submit: (result: PaymentResult) => Promise<Reply<Bill>>
  /** Told once of the bill, also when it comes after the cashier has left it for later. */
  onBill: (bill: Bill, isLate: boolean) => unknown
  /** The sale is still on the page and can be paid for in another way. */
  isOnPage: boolean
}

/**
 * Submits the same payment until there is a bill or the cashier leaves it for later. Where no money was taken, a refusal
 * ends it, too.
 */
export async function makeBill(payment: Payment, { submit, onBill, isOnPage }: Options): Promise<'billed' | 'left' | { refused: string }> {
  const billed = new AbortController()
  const { signal } = billed
  let finished: unknown
  let isLate = false

  async function ask() {
    const hasNone = expectBill(payment)
    const outcome = await outcomeOf(withNumber(() => submit(payment.result)))
    if (outcome.state === 'refused' && isVerdict(outcome.code)) hasNone()
    if (outcome.state !== 'done') return outcome
    // A slow answer may come after the payment was submitted again, and both tell of the same bill.
    if (isRemembered(payment)) {
      forgetPayment(payment)
      finished = onBill(outcome.data, isLate)
    }
    billed.abort()
    return outcome
  }

  let again: Payment | undefined = payment
  while (again && !signal.aborted) {
    payment = again
    onTheirWay.add(payment.result.buffer_id)
    Loading.show({ message: '正在结账,请稍后...' })
    const answer = Promise.race([ask(), silence()])
    // What is scanned or typed meanwhile is the next customer's.
    holdKeys(answer.then(({ state }) => state === 'done' && 'next'))
    const outcome = await answer
    Loading.hide()
    onTheirWay.delete(payment.result.buffer_id)
    if (signal.aborted) break
    const isLost = outcome.state === 'failed' && !keepsNumbers()
    const reason = isLost ? lostBill() : outcome.message || '账单没有生成'
    if (isOnPage && payment.byBalance && outcome.state === 'refused' && isVerdict(outcome.code) && !mayBeBilled(payment)) {
      forgetPayment(payment)
      return { refused: reason }
    }
    again = await askAgain(payment, reason, signal)
  }
  isLate = true
  await finished
  return signal.aborted ? 'billed' : 'left'
}

/** Gives the payment to submit again. The server must confirm what only the customer's phone has told. */
async function askAgain(payment: Payment, reason: string, signal: AbortSignal) {
  if (!payment.undecided) return (await openDialog<boolean>(UnbookedDialog, { payment, reason }, signal)) ? payment : undefined
  const paid = await openDialog<Payment | 'later'>(PayCodeDialog, { payment, reason }, signal)
  return paid === 'later' ? undefined : paid
}

const silence = () => new Promise<Outcome<never>>((resolve) => {
  setTimeout(() => resolve({ state: 'failed', message: lostBill() }), PATIENCE)
})
