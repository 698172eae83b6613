import { computed, onMounted, ref, shallowRef, watch, type Ref } from 'vue'
import { formatAmount } from '#shared/amount.ts'
import { snapshotOf, type Checkout, type Kind, type Sale } from '#shared/checkout.ts'
import { choicesOf, isOwnMeans, obstacle, payCodeEntry, toCollect, type Chosen } from '#shared/settlement.ts'
import { notify } from '#base/notify.ts'
import { keepsNumbers } from '#base/session.ts'
import { changeCharge, forgetPayment, here, isCharging, keepPayment, latestOf, paidFor, replacePayment, unbookedPayments, type Payment } from '#base/unbooked.ts'
import { useBusy } from '#blocks/busy.ts'
import { outcomeOf } from '#blocks/call.ts'
import { openDialog } from '#blocks/dialog.ts'
import { holdKeys } from '#blocks/keys.ts'
import { memberName } from '#blocks/member.ts'
import { useOnce } from '#blocks/once.ts'
import { ALREADY_PAID, buffer, giveUp, SALE_CHANGED } from '#store/components.ts'
import type { Id } from '#store/operation.ts'
import PayCodeDialog from './PayCodeDialog.vue'
import { waysText } from './texts.ts'

interface Options {
  sale: Sale
  kind: Kind
  /** The sale, where the server has refused its bill. */
  paidAnew?: Id
  /** A charge that was made for it before and may still go through. */
  charged?: Payment
  checkout: Ref<Checkout>
  open: Ref<boolean>
  /** The server does not take the payment as it stands. */
  onRefused: (reason: string) => void
  /** It does not sell what is on the page as it stands there. */
  onChanged: (begun: Begun) => void
  /** The checkout is over: paid, or "later" when the customer may still be charged. */
  onEnd: (payment: Payment | 'later') => void
}

/** What the cashier goes on with once the page shows what has changed. What is sold then, the page says alone. */
export interface Begun {
  chosen: Chosen
  /** Her code was charged before that, and may still pay. */
  charged?: Payment
}

/** From "结 账" to the payment. Whatever was charged on the way ends the checkout, also when the answer comes late. */
export function useSettling({ sale, kind, paidAnew = 0, charged, checkout, open, onRefused, onChanged, onEnd }: Options) {
  const { busy: settling, oneAtATime } = useBusy()
  const storing = ref(false)
  /** What the customer's code was charged for. It may still go through while she is about to pay in another way. */
  const charges = shallowRef(charged ? [charged] : [])
  const isWaiting = computed(() => charges.value.some(isCharging))
  /** The sale stays the same however often it is paid anew, so that the server can close the charge before. */
  const buffered = ref<Id>(charged?.result.buffer_id ?? paidAnew)
  /** Closes what is open over the checkout. */
  const over = new AbortController()
  let hasChanged = false
  /** A server without a code for that has refused: once the checkout is closed, the page shows whether it was the reason. */
  let mayHaveChanged = false
  let stored: { settled: Checkout; payment: Promise<Payment | undefined> } | undefined

  watch(() => charges.value.map(paidFor).find(Boolean), (paid) => paid && end(paid))
  onMounted(() => {
    if (isWaiting.value) oneAtATime(() => charge({ payment: charged! }))
  })

  const settle = (scanned?: string) => oneAtATime(async () => {
    const settled = checkout.value
    if (obstacle(settled)) return
    if (payCodeEntry(settled)) return charge({ payment: paymentFor(settled), prepare: (again) => prepare(settled, again), scanned })
    storing.value = true
    const prepared = prepare(settled)
    // What is scanned or typed from here on is the next customer's.
    holdKeys(prepared.then((payment) => payment !== undefined && 'next'))
    const payment = await prepared
    storing.value = false
    if (payment) end(payment)
  })

  /** The same sale is stored once: for that the server takes the money once. */
  function prepare(settled: Checkout, again = false) {
    if (again || stored?.settled !== settled) stored = { settled, payment: store(settled) }
    return stored.payment
  }

  async function store(settled: Checkout) {
    // Sent again after a lost answer, it must not hold twice what she pays with.
    const outcome = await outcomeOf(useOnce().once(() => buffer({ ...snapshotOf(settled, kind), buffer_id: buffered.value })))
    const id = outcome.state === 'done' ? outcome.data?.id : undefined
    if (Number(id) > 0) {
      const payment = paymentFor(settled, (buffered.value = id!))
      if (payCodeEntry(settled)) charges.value = [...charges.value, payment]
      return payment
    }
    stored = undefined
    const paid = outcome.state === 'refused' && outcome.code === ALREADY_PAID && charges.value.findLast(({ result }) => result.buffer_id === buffered.value)
    if (paid) return void changeCharge(paid, { undecided: false })
    const reason = (outcome.state !== 'done' && outcome.message) || '结账失败'
    if (outcome.state !== 'refused' || outcome.code !== SALE_CHANGED) {
      mayHaveChanged = outcome.state === 'refused' && !keepsNumbers() && !charged
      return void onRefused(reason)
    }
    hasChanged = true
    notify.fail('没有结账', reason, { timeout: 5000 })
    onChanged({ chosen: choicesOf(settled), charged: charges.value.filter(isCharging).map(latestOf).at(-1) })
    open.value = false
  }

  const paymentFor = (settled: Checkout, buffer_id: Id = 0): Payment => ({
    ...here(),
    scene: settled.sc_consumeType,
    amount: settled.sc_handleMoneyCount,
    member_id: settled.member_id,
    customer: memberName(settled.memberInfo) || sale.customer,
    payload: sale.payload,
    chosen: choicesOf(settled),
    methods: settled.nowPaymentMethod.map(({ name }) => name).join('、'),
    change: settled.sc_change_amount,
    byBalance: !toCollect(settled),
    at: Date.now(),
    result: { buffer_id, type: 1, sc_wechatPaymentCount: 0, nowNeedPayCode: payCodeEntry(settled) ?? {}, sc_invoiceCode: '' },
  })

  async function charge(dialog: { payment: Payment; prepare?: (again?: boolean) => Promise<Payment | undefined>; scanned?: string }) {
    const answer = await openDialog<Payment | 'later'>(PayCodeDialog, dialog, over.signal)
    if (answer === 'later') open.value = !isWaiting.value
    else if (answer) end(answer)
  }

  function end(paid: Payment) {
    if (!open.value) return
    over.abort()
    for (const other of charges.value) if (other.result.buffer_id !== paid.result.buffer_id) replacePayment(other, paid.methods)
    keepPayment(paid)
    onEnd(paid)
    const excess = excessOf(checkout.value, paid)
    // Stays until the cashier has read it: nothing else tells her.
    if (excess) notify.fail(`请退还顾客：${excess}`, `顾客已用${paid.result.nowNeedPayCode.name}付款`, { timeout: 24 * 3600_000 })
    open.value = false
  }

  /** Closed without a payment, the sale is still on the page, unless it was taken up again from an earlier customer. As it was, nobody can pay for one that has changed. */
  function close() {
    if (isWaiting.value && !hasChanged) onEnd('later')
    else if (!isWaiting.value && (!charged || hasChanged)) for (const payment of charges.value) if (!paidFor(payment)) forgetPayment(payment)
    if (over.signal.aborted) return
    if (mayHaveChanged && !isWaiting.value) onChanged({ chosen: choicesOf(checkout.value) })
    if (keepsNumbers()) letGo()
  }

  /** What the server holds for a sale that nobody pays is free at once, at other tills as well. */
  async function letGo() {
    await stored?.payment
    const buffer_id = buffered.value
    if (buffer_id && !unbookedPayments().some(({ result }) => result.buffer_id === buffer_id)) outcomeOf(giveUp({ buffer_id }))
  }

  return { buffered, settling, storing, isWaiting, over: over.signal, settle, close }
}

/** What the customer has given since a charge that went through after all. */
function excessOf(now: Checkout, { chosen }: Payment) {
  const others = now.nowPaymentMethod.filter((entry) => !isOwnMeans(entry) && entry !== payCodeEntry(now))
  const given = others.map(({ key, name }) => ({ name, value: formatAmount(givenBy(key, now) - (chosen ? givenBy(key, chosen) : 0)) }))
  return waysText(given.filter(({ value }) => value > 0))
}

const givenBy = (key: string, { nowPaymentMethod, sc_real_payment_cash: cash }: Checkout | Chosen) =>
  formatAmount(key === 'cashPay' ? cash : nowPaymentMethod.find((entry) => entry.key === key)?.value)
