import { couponText } from '#shared/settlement.ts'
import { storeUnits } from '#blocks/units.ts'
import type { Coupon, Gifts } from '#store/qvCoupon.ts'

/** The gifts of a record while it is edited: a list that is missing is empty. */
export const giftsIn = ({ coupon, count, timing }: Gifts = {}): Required<Gifts> => ({ coupon: coupon ?? [], count: count ?? [], timing: timing ?? [] })

/** What a coupon brings its owner. */
export function couponWorth(coupon: Coupon) {
  const { points, balance } = storeUnits()
  if (Number(coupon.cou_type) === 6) return `兑换${coupon.cou_give_integral}${points}`
  if (Number(coupon.cou_type) === 7) return `兑换${coupon.cou_give_balance}${balance}`
  return couponText(coupon)
}
