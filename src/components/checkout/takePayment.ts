import { confirm } from '#blocks/confirm.ts'
import { openDialog } from '#blocks/dialog.ts'
import { showMoney } from '#blocks/units.ts'
import type { Kind, Sale } from '#shared/checkout.ts'
import { isRemembered, keepPayment, paymentsHere, type Payment } from '#base/unbooked.ts'
import PayCodeDialog from './PayCodeDialog.vue'
import QvCheckout from './QvCheckout.vue'
import UnbookedDialog from './UnbookedDialog.vue'

/**
 * Opens the checkout over the page and gives what was paid, or nothing when the checkout was closed. A payment that was
 * not booked before comes first. What is given stays remembered until `forgetPayment`: `useBill` makes the bill of it.
 */
export async function takePayment(sale: Sale, { kind }: { kind?: Kind } = {}): Promise<Payment | undefined> {
  for (const earlier of paymentsHere()) {
    const payment = await bringUp(earlier)
    if (payment || (isRemembered(earlier) && !(await isAnotherCustomer(earlier)))) return payment
  }
  return openDialog<Payment>(QvCheckout, { sale, kind })
}

/** Asks what becomes of a payment without a bill; gives it when it is to be booked now. */
export async function bringUp(earlier: Payment): Promise<Payment | undefined> {
  if (!earlier.undecided) return (await openDialog<true>(UnbookedDialog, { payment: earlier })) && earlier
  const paid = await openDialog<Payment>(PayCodeDialog, { payment: earlier })
  if (paid) keepPayment(paid)
  return paid
}

const isAnotherCustomer = ({ amount, methods }: Payment) => confirm({
  title: '继续收款？',
  message: `${methods} ${showMoney(amount)} 还没有处理完。只有现在是另一位顾客时才继续，否则会重复收款。`,
  ok: '是另一位顾客',
  cancel: '返回',
})
