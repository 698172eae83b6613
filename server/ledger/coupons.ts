import type { Database } from '../kit/database.ts'

/** The coupons that a member can still use, what ends first before the rest. */
export function couponsToUse({ sql }: Pick<Database, 'sql'>, member: number, now: number) {
  return sql.all`SELECT id, coupon, name FROM held_coupons WHERE member = ${member} AND state = 2 AND starts <= ${now} AND ends > ${now} ORDER BY ends, id`
    .map(({ id, coupon, name }) => ({ id: Number(id), coupon: Number(coupon), name: String(name) }))
}
