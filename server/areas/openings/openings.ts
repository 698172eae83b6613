/*
 * Works out what a package gives to a new member and what she owes for it. openingWith builds the
 * opening from the package, its level and the gifts of both. openingSale wraps it for a sale and
 * first compares it with what the page showed. The opening travels in the data of the sale until
 * the card is opened.
 */
import { formatAmount } from '#shared/amount.ts'
import type { Sold } from '../../checkout/scenes.ts'
import type { Context } from '../../http/serve.ts'
import type { Database } from '../../kit/database.ts'
import { findRecord, type Fields } from '../../kit/records.ts'
import { refuse } from '../../kit/refuse.ts'
import type { Booking } from '../../ledger/booking.ts'
import { gainsBy, giftsOf, together } from '../cards/gifts.ts'
import { giftsOfLevel, levelWith } from '../levels/levels.ts'

/** What a card is opened with. */
export interface Opening {
  /**
   * Zero for a package without a price, which can then be opened without a payment.
   */
  due: number
  level?: { id: number; ends: number }
  /** What its bill holds beside the payment. */
  gifts: Pick<Booking, 'money' | 'points' | 'cards' | 'coupons' | 'data'>
}

export function openingWith(db: Database, packageId: unknown, now: number): Opening {
  const offer = findRecord(db, 'cardPackage', packageId)
  if (!offer || String(offer.pp_status) !== '1') refuse('该开卡套餐已停止，请重新选择')
  const { id, pp_name: name, pp_member_level, pp_give_balance: money, pp_give_integral: points } = offer
  // The gifts of the level count only if the package says so; the level itself is given either
  // way.
  const equity = Number(offer.pp_is_level_equity) === 1 && findRecord(db, 'memberLevel', pp_member_level)
  // One expired gift, of the package or of the level, is enough to refuse the whole package.
  const [ended] = [offer, equity || {}].flatMap((giver) => giftsOf(db, giver, now).ended)
  if (ended) refuse(`该开卡套餐中的${ended}已过期，请选择其他套餐`)
  const ofLevel: Partial<ReturnType<typeof giftsOfLevel>> = equity ? giftsOfLevel(db, equity, now) : {}
  return {
    due: Number(offer.pp_type) === 2 ? formatAmount(offer.pp_selling_price) : 0,
    level: levelWith(db, pp_member_level, now),
    gifts: {
      ...together(gainsBy(db, offer, { money, points, note: name }, now), ofLevel),
      data: { package: { id, name }, ...ofLevel.data },
    },
  }
}

const promised = ['pp_give_balance', 'pp_give_integral', 'pp_member_level', 'pp_is_level_equity'] as const

/** Paid before the member exists: her card is opened with what the package gives. */
export function openingSale({ paidRegPackageId, ...shown }: Fields, { db, now }: Context): Sold {
  // This refuses a missing or stopped package, so the second lookup can rely on finding one.
  const opening = openingWith(db, paidRegPackageId, now)
  const offer = findRecord(db, 'cardPackage', paidRegPackageId)!
  // The customer has been told what the page showed.
  const isOther = (field: typeof promised[number]) => shown[field] !== undefined && formatAmount(shown[field]) !== formatAmount(offer[field])
  // Ids are compared as joined text in the order coupon, count, timing, so '4,7' and '7,4' count
  // as different.
  const gifts = [offer.coupon, offer.count, offer.timing].flatMap((given = []) => given.map(({ id }) => id))
  if (promised.some(isOther) || (shown.gifts !== undefined && String(shown.gifts) !== String(gifts))) refuse('该开卡套餐的赠送已变化，请重新选择')
  return { due: opening.due, data: { opening } }
}
