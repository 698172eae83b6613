import { inject, onBeforeUnmount, onMounted, provide, ref, toValue, watch, type InjectionKey, type MaybeRefOrGetter, type Ref } from 'vue'
import { Loading } from 'quasar'
import { formatAmount } from '#shared/amount.ts'
import { useBusy } from '#blocks/busy.ts'
import { outcomeOf, type Outcome } from '#blocks/call.ts'
import { openDialog } from '#blocks/dialog.ts'
import { notify } from '#base/notify.ts'
import { showMoney } from '#blocks/units.ts'
import { printReceipts } from '#components/print/printing.ts'
import type { PaymentResult } from '#store/components.ts'
import type { Fields, Id, Reply } from '#store/operation.ts'
import { forgetPayment, isRemembered, paymentsHere, type Payment } from '#base/unbooked.ts'
import { isVerdict } from './charge.ts'
import PayCodeDialog from './PayCodeDialog.vue'
import { settleEarlier, takePayment } from './takePayment.ts'
import { paymentText } from './texts.ts'
import UnbookedDialog from './UnbookedDialog.vue'

/** Milliseconds after which the cashier may do something else than wait for the bill. */
const PATIENCE = 10_000

type Bill = { printTemplateData?: unknown } | null | undefined

interface Options {
  scene: string
  amount: MaybeRefOrGetter<number | string>
  member?: MaybeRefOrGetter<Id | undefined>
  payload?: () => Fields
  /** Makes the bill. An operation of the store as it is, or a function that adds what the page holds. */
  submit: (result: PaymentResult) => Promise<Reply<Bill>>
  /** The notice of success. */
  texts: { title?: string; done: string }
  /** The sale on the page is over: empties the page. */
  onBooked: () => unknown
  /** The customer steps aside, as her payment has no answer or no bill yet: makes room for the next one, unless onBooked does. */
  onLeft?: () => unknown
  /** Reads again what is sold, as an earlier bill may have taken part of it. */
  refresh?: () => Promise<unknown>
}

/** What a till shows of the sales before. */
interface LastSales {
  /** What the last customer gets back, until the next sale begins. */
  change: Ref<number>
  bookEarlier: () => void
}
const lastSales: InjectionKey<LastSales> = Symbol('last sales')
export const useLastSales = () => inject(lastSales, undefined)

/**
 * Carries a sale from "结账" to the printed receipt. What was paid is kept until the server has made the bill, and is
 * offered for booking when the page opens again.
 */
export function useBill({ scene, amount, member, payload, submit, texts, onBooked, onLeft = onBooked, refresh }: Options) {
  const { busy, oneAtATime } = useBusy()
  const change = ref(0)
  const hasBegun = () => Boolean(formatAmount(toValue(amount)) || toValue(member))
  watch(hasBegun, (begun) => begun && (change.value = 0))

  let onScreen = true
  const bookEarlier = () => oneAtATime(() => settleEarlier((payment) => book(payment)))
  provide(lastSales, { change, bookEarlier })
  onMounted(() => paymentsHere().length && bookEarlier())
  onBeforeUnmount(() => (onScreen = false))

  /**
   * Submits the same payment until there is a bill or the cashier leaves it for later. An earlier one leaves the page alone.
   * Gives the reason when nothing was paid in the end.
   */
  async function book(payment: Payment, isOnPage = false): Promise<{ reason?: string } | undefined> {
    const booked = new AbortController()
    let answered: Promise<void> | undefined
    let left = false

    async function ask() {
      const outcome = await outcomeOf((async () => submit(payment.result))())
      if (outcome.state !== 'done') return outcome
      // A slow answer may come after the payment was submitted again, and both tell of the same bill.
      if (isRemembered(payment)) {
        forgetPayment(payment)
        if (isOnPage && !left) finishSale(payment)
        else notify.ok('成功', `${paymentText(payment)} 已入账`, { timeout: 5000 })
        if (!left) answered = printReceipts(outcome.data?.printTemplateData, payment.change)
      }
      booked.abort()
      return outcome
    }

    while (!left) {
      Loading.show({ message: '正在结账,请稍后...' })
      const outcome = await Promise.race([ask(), silence()])
      Loading.hide()
      const reason = outcome.message || '账单没有生成'
      if (isOnPage && payment.byBalance && outcome.state === 'refused' && isVerdict(outcome.code)) {
        forgetPayment(payment)
        return { reason }
      }
      const again = !booked.signal.aborted && (await askAgain(payment, reason, booked.signal))
      if (booked.signal.aborted) {
        await answered
        return {}
      }
      if (again) payment = again
      else left = true
    }
    if (isOnPage) await leave()
  }

  function finishSale({ change: returned = 0 }: Payment) {
    notify.ok(texts.title ?? '成功', returned ? `${texts.done}，找零 ${showMoney(returned)}` : texts.done, { timeout: 5000 })
    if (!onScreen) return
    onBooked()
    change.value = returned
  }

  async function leave() {
    if (onScreen) await onLeft()
  }

  /** Everything earlier comes first; what is on the page is for somebody else. */
  async function makeWay() {
    let bills = 0
    const goesOn = await settleEarlier(async (payment) => (await book(payment)) && bills++, { next: true })
    if (!goesOn || !bills) return goesOn
    await refresh?.()
    return formatAmount(toValue(amount)) > 0
  }

  async function sell(reason?: string): ReturnType<typeof book> {
    const payment = await takePayment({ scene, amount: toValue(amount), member: toValue(member), payload: payload?.() }, { reason })
    if (payment === 'later') return void await leave()
    const bill = payment && (await book(payment, true))
    return bill?.reason ? sell(bill.reason) : bill
  }

  return {
    /** Whether a sale is being paid for or booked. */
    busy,

    /** True once the sale is booked. */
    checkOut: async () => Boolean(await oneAtATime(async () => (await makeWay()) && sell())),
  }
}

/** Gives the payment to submit again. The server must confirm what only the customer's phone has told. */
async function askAgain(payment: Payment, reason: string, signal: AbortSignal) {
  if (!payment.undecided) return (await openDialog<boolean>(UnbookedDialog, { payment, reason }, signal)) && payment
  const paid = await openDialog<Payment | 'later'>(PayCodeDialog, { payment, reason }, signal)
  return paid !== 'later' && paid
}

const silence = () => new Promise<Outcome<never>>((resolve) => {
  setTimeout(() => resolve({ state: 'failed', message: '服务器还没有回答，账单可能已经生成。重新入账不会重复记账。' }), PATIENCE)
})
