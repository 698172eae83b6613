import type { Kind, Sale } from '#shared/checkout.ts'
import { latestOf, paymentsHere, type Payment } from '#base/unbooked.ts'
import { openDialog } from '#blocks/dialog.ts'
import QvCheckout from './QvCheckout.vue'
import UnbookedDialog from './UnbookedDialog.vue'

interface Options {
  kind?: Kind
  /** The payment by code that a sale taken up again was left with. */
  earlier?: Payment
  /** Why the sale has to be paid for again. */
  reason?: string
}

/**
 * Opens the checkout over the page. Gives what was paid, "later" when the customer may still be charged, or nothing when
 * nobody has paid. What is given stays remembered until `forgetPayment`: `useBill` makes the bill of it.
 */
export const takePayment = (sale: Sale, options: Options = {}) => openDialog<Payment | 'later'>(QvCheckout, { sale, ...options })

/**
 * Asks about each payment that the page has not booked yet, and hands over those that the cashier deals with now. It goes
 * before any new sale (`next`); false when the cashier doesn't go on to that.
 */
export async function settleEarlier(settle: (payment: Payment) => unknown, { next = false, kind }: { next?: boolean; kind?: Kind } = {}) {
  for (const earlier of paymentsHere()) {
    // Perhaps nothing is to be given back.
    if (next && earlier.settledBy && earlier.undecided) continue
    const now = await openDialog<boolean>(UnbookedDialog, { payment: earlier, next })
    if (now === undefined) return false
    const known = latestOf(earlier)
    if (!now || !known) continue
    const payment = known.undecided ? await takeUp(known, kind) : known
    if (!payment) return false
    if (payment !== 'later') await settle(payment)
  }
  return true
}

function takeUp(earlier: Payment, kind?: Kind) {
  const { scene, amount, member_id: member, payload, refused: reason } = earlier
  return takePayment({ scene, amount, member, payload }, { kind, earlier, reason })
}
