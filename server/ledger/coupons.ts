import type { CouponGoods } from '#store/qvCoupon.ts'
import type { Database, Row } from '../kit/database.ts'

/** The coupons that a member can still use, what ends first before the rest. */
export function couponsToUse({ sql }: Pick<Database, 'sql'>, member: number, now: number) {
  return sql.all`SELECT id, coupon, name, goods FROM held_coupons WHERE member = ${member} AND state = 2 AND starts <= ${now} AND ends > ${now} ORDER BY ends, id`
    .map((row) => ({ id: Number(row.id), coupon: Number(row.coupon), name: String(row.name), goods: goodsOf(row) }))
}

/** What a coupon that was given out is good for, whatever has become of its kind since. */
export const goodsOf = ({ goods }: Row): CouponGoods[] => JSON.parse(goods)
