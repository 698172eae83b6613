import type { Kind, Sale } from '#shared/checkout.ts'
import { latestOf, paymentsHere, type Payment } from '#base/unbooked.ts'
import { openDialog } from '#blocks/dialog.ts'
import QvCheckout from './QvCheckout.vue'
import { isForSame } from './leftGoods.ts'
import type { Begun } from './settling.ts'
import type { Fields, Id } from '#store/operation.ts'
import UnbookedDialog from './UnbookedDialog.vue'
import type { Opened } from './useCheckout.ts'

interface Options extends Omit<Opened, 'sale'> {
  /** Told when the server doesn't sell what is on the page as it stands there. */
  onChanged?: (begun: Begun) => unknown
}

/**
 * Opens the checkout over the page. Gives what was paid, "later" when the customer may still be charged, or nothing when
 * nobody has paid. What is given stays remembered until `forgetPayment`: `useBill` makes the bill of it.
 */
export const takePayment = (sale: Sale, options: Options = {}) => openDialog<Payment | 'later'>(QvCheckout, { sale, ...options })

/** For whom the next sale is. */
interface Next extends Pick<Opened, 'charged'> {
  member?: Id
  payload?: Fields
  /** Told when an earlier sale to the same member has changed: what is on the page is that sale now. */
  onChanged?: (begun: Begun) => unknown
}

interface Earlier {
  next?: Next
  kind?: Kind
  /** Told of a payment whose bill has come while the cashier was asked about it. */
  onBilled?: (payment: Payment) => unknown
}

/**
 * Asks about each payment that the page has not booked yet, and hands over those that the cashier deals with now. It goes
 * before any new sale (`next`); false when the cashier doesn't go on to that.
 */
export async function settleEarlier(settle: (payment: Payment) => unknown, { next, kind, onBilled }: Earlier = {}) {
  for (const earlier of paymentsHere()) {
    if (earlier.result.buffer_id === next?.charged?.result.buffer_id) continue
    // Perhaps nothing is to be given back.
    if (next && earlier.settledBy && earlier.undecided) continue
    const isPart = isForSame(earlier, next?.payload)
    const whose = next && (isPart || isSameMember(earlier, next.member) ? 'same' : 'other')
    // Where the server has made the bill, nothing is to be asked.
    const now = Boolean(earlier.bill) || await openDialog<boolean>(UnbookedDialog, { payment: earlier, next: whose })
    if (now === undefined) return false
    const known = latestOf(earlier)
    if (now && !known) onBilled?.(earlier)
    if (!now || !known) continue
    const payment = known.undecided ? await takeUp(known, { kind, onChanged: whose === 'same' ? next?.onChanged : undefined }) : known
    if (!payment || (payment === 'later' && isPart)) return false
    if (payment !== 'later') await settle(payment)
  }
  return true
}

export const isSameMember = ({ member_id }: Payment, member: Id = 0) => Number(member) > 0 && String(member) === String(member_id)

function takeUp(charged: Payment, options: Options) {
  const { scene, amount, member_id: member, customer, payload, chosen, refused: reason } = charged
  return takePayment({ scene, amount, member, customer, payload }, { ...options, charged, chosen, reason })
}
