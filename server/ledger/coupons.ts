import type { CouponGoods } from '#store/qvCoupon.ts'
import type { Database, Row } from '../kit/database.ts'

/** The coupons that a member can still use, what ends first before the rest. */
export function couponsToUse({ sql }: Pick<Database, 'sql'>, member: number, now: number) {
  return sql.all`SELECT * FROM held_coupons WHERE member = ${member} AND state = 2 AND starts <= ${now} AND ends > ${now} ORDER BY ends, id`
    .map((row) => ({ id: Number(row.id), coupon: Number(row.coupon), name: String(row.name), terms: termsOf(row) }))
}

/** What a coupon that was given out is good for, and when, whatever has become of its kind since. */
export const termsOf = ({ goods, starts, ends }: Row) =>
  ({ cou_dateType: 1, cou_startTime: Number(starts), cou_endTime: Number(ends), bindProperty: { goodsList: JSON.parse(goods) as CouponGoods[] } })
