/*
 * Sets up gift rules and then books a purchase for each year card owner, in this order because a
 * rule gives its gifts at the moment a bill is paid.
 */
import type { Demo } from '../demo.ts'

export const fullAmount: Demo = {
  /** Owners of a year card have earned gifts by what they spent yesterday. */
  history({ db: { sql }, desk, ledger, at, shared, levels, coupons, members }) {
    const yearCard = levels[3]!
    const rule = { pmp_status: 1, pmp_level_id: yearCard, pmp_give_balance: 0, pmp_give_integral: 0 }
    // Up to 199.99, so that this range and the next, from 200, neither overlap nor leave a gap.
    shared('fullAmountGift', { ...rule, pmp_name: '年卡满50送积分', pmp_min_limit_amount: 50, pmp_max_limit_amount: 199.99, pmp_give_integral: 50 })
    shared('fullAmountGift', { ...rule, pmp_name: '年卡满200送好礼', pmp_min_limit_amount: 200, pmp_max_limit_amount: 99999, pmp_give_balance: 10, coupon: [{ id: coupons[2]! }] })
    shared('fullAmountGift', { ...rule, pmp_name: '周年庆满100送20', pmp_status: 0, pmp_level_id: '', pmp_min_limit_amount: 100, pmp_max_limit_amount: 99999, pmp_give_balance: 20 })

    for (const [index, id] of members().entries()) {
      const { level, created } = sql.get`SELECT level, created FROM members WHERE id = ${id}`!
      desk.now = at(1, 11) + index * 60
      if (level === yearCard && Number(created) < desk.now) {
        // Members 0, 3, 6 and so on spend 218 and reach the second rule; the others spend 68 and
        // get 50 points.
        ledger.book({ kind: 'quickConsume', member: ledger.member(id), payments: [{ key: 'wxPay', value: index % 3 ? 68 : 218 }] })
      }
    }
  },
}
