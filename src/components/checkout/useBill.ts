import { onBeforeUnmount, onMounted, toValue, watch, type MaybeRefOrGetter } from 'vue'
import { Loading } from 'quasar'
import { formatAmount } from '#shared/amount.ts'
import { useBusy } from '#blocks/busy.ts'
import { outcomeOf } from '#blocks/call.ts'
import { openDialog } from '#blocks/dialog.ts'
import { notify } from '#base/notify.ts'
import { showMoney } from '#blocks/units.ts'
import { printReceipts } from '#components/print/printing.ts'
import type { PaymentResult } from '#store/components.ts'
import type { Fields, Id, Reply } from '#store/operation.ts'
import { forgetPayment, isRemembered, paymentsHere, type Payment } from '#base/unbooked.ts'
import { bringUp, takePayment } from './takePayment.ts'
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
  onBooked: () => void
}

/**
 * Carries a sale from "结账" to the printed receipt. What was paid is kept until the server has made the bill, and is
 * offered for booking when the page opens again.
 */
export function useBill({ scene, amount, member, payload, submit, texts, onBooked }: Options) {
  const { busy, oneAtATime } = useBusy()
  let onScreen = true
  /** Since when the page shows its sale, in milliseconds. */
  let since = Date.now()
  watch([() => formatAmount(toValue(amount)), () => toValue(member)], () => (since = Date.now()), { flush: 'sync' })

  onMounted(() => {
    if (paymentsHere().length) oneAtATime(bookEarlier)
  })
  onBeforeUnmount(() => (onScreen = false))

  async function bookEarlier() {
    for (const earlier of paymentsHere()) {
      const payment = await bringUp(earlier)
      if (payment) await book(payment)
    }
  }

  /** Submits the same payment until there is a bill or the cashier leaves it for later. */
  async function book(payment: Payment) {
    const booked = new AbortController()
    let printing: Promise<void> | undefined

    async function ask() {
      const outcome = await outcomeOf((async () => submit(payment.result))())
      if (outcome.state !== 'done') return outcome
      // A slow answer may come after the payment was submitted again, and both tell of the same bill.
      if (isRemembered(payment)) {
        forgetPayment(payment)
        finishSale(payment)
        printing = printReceipts(outcome.data?.printTemplateData)
      }
      booked.abort()
      return outcome
    }

    let again: boolean | undefined = true
    while (again) {
      Loading.show({ message: '正在结账,请稍后...' })
      const outcome = await Promise.race([ask(), silence()])
      Loading.hide()
      const reason = outcome.message || '账单没有生成'
      again = !booked.signal.aborted && (await openDialog<true>(UnbookedDialog, { payment, reason }, booked.signal))
    }
    return booked.signal.aborted ? { printing } : undefined
  }

  /** An earlier payment leaves alone what the page has been filled with since, be it for the same amount. */
  function finishSale(payment: Payment) {
    const due = formatAmount(toValue(amount))
    const isOnPage = since <= payment.at && due === payment.amount && (Number(toValue(member)) || 0) === Number(payment.member_id)
    if (due && !isOnPage) return notify.ok('成功', `${payment.methods} ${showMoney(payment.amount)} 已入账`, { timeout: 5000 })
    notify.ok(texts.title ?? '成功', texts.done, { timeout: 5000 })
    if (onScreen) onBooked()
  }

  return {
    /** Whether a sale is being paid for or booked. */
    busy,

    /** True once the sale is booked and its receipts are printed; the next sale needn't wait for the printer. */
    async checkOut() {
      const bill = await oneAtATime(async () => {
        const sale = { scene, amount: toValue(amount), member: toValue(member), payload: payload?.() }
        const payment = await takePayment(sale)
        return payment && book(payment)
      })
      await bill?.printing
      return Boolean(bill)
    },
  }
}

const silence = () => new Promise<{ state: 'failed'; message: string }>((resolve) => {
  setTimeout(() => resolve({ state: 'failed', message: '服务器还没有回答，账单可能已经生成。重新入账不会重复记账。' }), PATIENCE)
})
