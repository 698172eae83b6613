import { nextTick, onBeforeUnmount, onMounted, provide, ref, toValue, watch, type InjectionKey, type MaybeRefOrGetter, type Ref } from 'vue'
import { formatAmount } from '#shared/amount.ts'
import { notify } from '#base/notify.ts'
import { isCharging, paymentsHere, type Payment } from '#base/unbooked.ts'
import { useBusy } from '#blocks/busy.ts'
import { showMoney } from '#blocks/units.ts'
import { printReceipts } from '#components/print/printing.ts'
import type { PaymentResult } from '#store/components.ts'
import type { Fields, Id, Reply } from '#store/operation.ts'
import { inquire } from './charge.ts'
import { makeBill, type Bill } from './makeBill.ts'
import { settleEarlier, takePayment } from './takePayment.ts'
import { paymentText } from './texts.ts'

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

/** What a page shows of the sales before, by LastSales.vue. */
interface LastSales {
  /** What the last customer gets back, until the next sale begins. */
  change?: Ref<number>
  bookEarlier: () => void
}
export const lastSales: InjectionKey<LastSales> = Symbol('last sales')

/**
 * Carries a sale from "结账" to the printed receipt. What was paid is kept until the server has made the bill, and is
 * offered for booking when the page opens again.
 */
export function useBill({ scene, amount, member, payload, submit, texts, onBooked, onLeft = onBooked, refresh }: Options) {
  const { busy, oneAtATime } = useBusy()
  const change = ref(0)
  watch(() => Boolean(formatAmount(toValue(amount)) || toValue(member)), (hasBegun) => hasBegun && (change.value = 0))

  let onScreen = true
  const bookEarlier = () => oneAtATime(() => settleEarlier((payment) => book(payment)))
  provide(lastSales, { change, bookEarlier })
  onMounted(() => {
    for (const payment of paymentsHere()) if (isCharging(payment)) inquire(payment)
    if (paymentsHere().length) bookEarlier()
  })
  onBeforeUnmount(() => (onScreen = false))

  /** An earlier payment leaves the page alone, and so does one whose bill comes when the cashier has gone on. */
  async function book(payment: Payment, isOnPage = false) {
    const result = await makeBill(payment, {
      submit,
      isOnPage,
      onBill(bill, isLate) {
        if (isOnPage && !isLate) {
          finishSale(payment)
          // The next customer's goods are scanned while the question is still open. It lies over what the page opens for her.
          nextTick(() => printReceipts(bill?.printTemplateData, payment.change))
        } else {
          notify.ok('成功', `${paymentText(payment)} 已入账`, { timeout: 5000 })
          if (!isLate) return printReceipts(bill?.printTemplateData)
        }
      },
    })
    if (result === 'left' && isOnPage) await leave()
    return result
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

  /** Everything earlier comes first; what is on the page is for somebody else. False when that is not to be paid for now. */
  async function makeWay() {
    let bills = 0
    const goesOn = await settleEarlier(async (payment) => (await book(payment)) === 'billed' && bills++, { next: true })
    if (!goesOn || !bills) return goesOn
    await refresh?.()
    return formatAmount(toValue(amount)) > 0
  }

  async function sell(reason?: string): Promise<boolean> {
    const payment = await takePayment({ scene, amount: toValue(amount), member: toValue(member), payload: payload?.() }, { reason })
    if (payment === 'later') await leave()
    if (!payment || payment === 'later') return false
    const result = await book(payment, true)
    return typeof result === 'object' ? sell(result.refused) : result === 'billed'
  }

  return {
    /** Whether a sale is being paid for or booked. */
    busy,

    /** True once the sale is booked. */
    checkOut: async () => Boolean(await oneAtATime(async () => (await makeWay()) && sell())),
  }
}
