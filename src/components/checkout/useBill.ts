import { nextTick, onBeforeUnmount, onMounted, provide, ref, toValue, watch, type InjectionKey, type MaybeRefOrGetter, type Ref } from 'vue'
import { formatAmount } from '#shared/amount.ts'
import { otherCosts, type Sale } from '#shared/checkout.ts'
import { notify } from '#base/notify.ts'
import { isCharging, paymentsHere, type Payment } from '#base/unbooked.ts'
import { useBusy } from '#blocks/busy.ts'
import { holdKeys } from '#blocks/keys.ts'
import { printReceipts } from '#components/print/printing.ts'
import type { PaymentResult } from '#store/components.ts'
import type { Fields, Id, Reply } from '#store/operation.ts'
import { tellLate, whileSelling } from './lateBills.ts'
import { tellWhatIsOwed } from './leftGoods.ts'
import type { Begun } from './settling.ts'
import { makeBill, type Bill } from './makeBill.ts'
import { isSameMember, settleEarlier, takePayment } from './takePayment.ts'
import { doneText, payerOf } from './texts.ts'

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
  /** Leaves the page once nothing on it is to be paid for, such as that of a table for that of all tables: after the receipt. */
  next?: () => unknown
}

/** What a page shows of the sales before, by LastSales.vue. */
interface LastSales {
  /** What the last customer gets back, until the next sale begins. */
  change?: Ref<number>
  /** Deals with the payments that were taken here. Without it, those of all pages are shown, and lead there. */
  bookEarlier?: () => void
}
export const lastSales: InjectionKey<LastSales> = Symbol('last sales')

/** What the last customer gets back. It goes with the cashier to the page that follows a sale. */
const change = ref(0)

/** A code that was charged before the sale has changed may have paid for what was on the page then. */
const isFor = (sale: Sale, { amount, payload }: Payment) =>
  amount === formatAmount(sale.amount) && JSON.stringify(payload) === JSON.stringify(sale.payload)

/** Lets a page that follows a sale (`next`) show what is still owed to customers, by LastSales.vue. */
export function useLastSales() {
  provide(lastSales, { change })
  onBeforeUnmount(() => (change.value = 0))
}

/**
 * Carries a sale from "结账" to the printed receipt. What was paid is kept until the server has made the bill, and is
 * offered for booking when the page opens again.
 */
export function useBill({ scene, amount, member, payload, submit, texts, onBooked, onLeft = onBooked, refresh, next }: Options) {
  const { busy, oneAtATime } = useBusy()
  /** What was chosen at the checkout before the page showed that the sale had changed, for this customer alone. */
  let begun: Begun | undefined
  watch(() => String(toValue(member) ?? 0), () => (begun = undefined), { flush: 'sync' })
  watch(() => Boolean(formatAmount(toValue(amount)) || toValue(member)), (hasBegun) => {
    if (hasBegun) change.value = 0
    else begun = undefined
  }, { immediate: true })

  let onScreen = true
  const atWork = <Result>(task: () => Promise<Result>) => oneAtATime(() => whileSelling(task))
  const bookEarlier = () => atWork(async () => {
    const { bills } = await settleBefore()
    if (next && bills.length) await isLeftToSell(bills)
  })
  provide(lastSales, { change, bookEarlier })
  onMounted(() => {
    // Whoever has just ordered is not kept waiting, unless a reload has come between: 结账 asks, too.
    if (history.state?.isForNext) history.replaceState({ ...history.state, isForNext: false }, '')
    else if (paymentsHere().length) bookEarlier()
  })
  // What a late bill has taken is not to be sold again.
  watch(() => paymentsHere().length, (now, before) => now < before && !busy.value && (next ? isLeftToSell([]) : refresh?.()))
  onBeforeUnmount(() => {
    onScreen = false
    if (!next) change.value = 0
  })

  /** An earlier payment leaves the page alone, and so does one whose bill comes when the cashier has gone on. */
  async function book(payment: Payment, isOnPage = false) {
    const result = await makeBill(payment, {
      submit,
      isOnPage,
      onBill(bill, isLate) {
        if (isOnPage && !isLate) {
          finishSale(payment)
          // The next customer's goods are scanned while the question is still open. It lies over what the page opens for her.
          const printed = nextTick(() => printReceipts(bill?.printTemplateData, payment.change))
          return next && printed.then(goOn)
        } else {
          tellLate(payment)
          if (isLate) tellWhatIsOwed(payment)
          else return printReceipts(bill?.printTemplateData, payment.change, payerOf(payment))
        }
      },
    })
    if (result === 'left' && isOnPage) await leave()
    return result
  }

  function finishSale(payment: Payment) {
    tellWhatIsOwed(payment)
    notify.ok(texts.title ?? '成功', doneText(payment, texts.done), { timeout: 5000 })
    if (!onScreen) return
    onBooked()
    change.value = payment.change ?? 0
  }

  async function leave() {
    if (!onScreen) return
    const emptied = onLeft()
    // Only a page that is left waits for that: the next customer's card may come at once.
    if (next) await emptied
    goOn()
  }

  function goOn() {
    if (onScreen) next?.()
  }

  async function settleBefore(options?: Parameters<typeof settleEarlier>[1]) {
    const bills: Payment[] = []
    const onBilled = (payment: Payment) => bills.push(payment)
    const goesOn = await settleEarlier(async (payment) => (await book(payment)) === 'billed' && onBilled(payment), { ...options, onBilled })
    return { goesOn, bills }
  }

  /** Everything earlier comes first; what is on the page is for somebody else. False when that is not to be paid for now. */
  async function makeWay() {
    if (begun?.charged && !isCharging(begun.charged)) begun.charged = undefined
    const { goesOn, bills } = await settleBefore({ next: { member: toValue(member), payload: payload?.(), charged: begun?.charged, onChanged: readAgain } })
    return goesOn && (!bills.length || staysOnPage(bills))
  }

  /** Whether a customer is still to pay for something after earlier bills: she may have come back for what is paid now. */
  async function staysOnPage(bills: Payment[]) {
    const isLeft = await isLeftToSell(bills)
    if (!isLeft && !next) await onBooked()
    return isLeft
  }

  /** Whether earlier bills have left anything on the page. */
  async function isLeftToSell(bills: Payment[]) {
    await refresh?.()
    const due = formatAmount(toValue(amount))
    // An amount that was typed again for the same member is the same sale.
    const isPaid = !refresh && bills.some((bill) => isSameMember(bill, toValue(member)) && bill.amount === due)
    const isLeft = (due > 0 && !isPaid) || Object.values(otherCosts(payload?.() ?? {})).some(Boolean)
    if (!isLeft) goOn()
    return isLeft
  }

  function readAgain(now: Begun) {
    begun = now
    refresh?.()
    // What is typed while the checkout closes is for the page.
    holdKeys(new Promise((resolve) => watch(busy, () => resolve(true), { once: true })))
  }

  async function sell(options: Parameters<typeof takePayment>[1] = begun): Promise<boolean> {
    begun = undefined
    const sale = { scene, amount: toValue(amount), member: toValue(member), payload: payload?.() }
    const payment = await takePayment(sale, { ...options, onChanged: readAgain })
    if (payment === 'later') await leave()
    if (!payment || payment === 'later') return false
    if (options?.charged && !isFor(sale, payment)) {
      if ((await book(payment)) === 'billed') await staysOnPage([payment])
      return false
    }
    const result = await book(payment, true)
    if (typeof result === 'string') return result === 'billed'
    return sell({ chosen: payment.chosen, paidAnew: payment.result.buffer_id, reason: result.refused })
  }

  return {
    /** Whether a sale is being paid for or booked. */
    busy,

    /** True once the sale is booked. */
    checkOut: async () => Boolean(await atWork(async () => (await makeWay()) && sell())),
  }
}
