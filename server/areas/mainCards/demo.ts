/*
 * Fills the demo shop with linked main and sub cards, and with purchases that sub cards paid from
 * main ones. Each rule gets its own pair of members, and pairs whose rule has status 2 also get a
 * history.
 */
import type { Demo } from '../demo.ts'

/** How far each sub card may go, and what has become of the request. */
const rules = [
  { zml_status: 4, zml_is_share_integral: -1 },
  { zml_status: 3 },
  { zml_status: 2, zml_is_share_balance: -1, zml_is_share_integral: 2, zml_limit_integral_time: 1, zml_integral_amount: 500 },
  { zml_status: 1, zml_is_share_balance: 2, zml_limit_balance_time: 4, zml_balance_amount: 50 },
  { zml_status: 2 },
  { zml_status: 2, zml_is_share_balance: 2, zml_limit_balance_time: 3, zml_balance_amount: 200, zml_is_share_integral: -1 },
]

export const mainCards: Demo = {
  /** Families in which some pay with what others have. */
  history({ desk, ledger, at, shared, members }) {
    // Sorted by money, the richest comes first. Of twelve members, pair 0 is the first and the
    // last, pair 5 the two in the middle, so the ones who lend have the most.
    const byMoney = members().slice(0, 2 * rules.length).toSorted((a, b) => ledger.member(b).money - ledger.member(a).money)
    for (const [index, rule] of rules.entries()) {
      const [main, sub] = [byMoney[index]!, byMoney.at(-1 - index)!]
      // Each pair uses up two members: with seven, index 2 needs six and goes ahead, index 3 needs
      // eight and ends the work.
      if (2 * index + 2 > byMoney.length) return
      desk.now = at(20, 10) + index * 3600
      shared('cardLink', {
        zml_member_id: main, zml_son_member_id: sub, zml_is_share_balance: 1, zml_limit_balance_time: 1, zml_balance_amount: '',
        zml_is_share_integral: 1, zml_limit_integral_time: 1, zml_integral_amount: '', zml_is_share_count: 1, zml_is_share_timing: 1, zml_is_share_coupon: 1, ...rule,
      })
      if (rule.zml_status !== 2) continue
      for (const [daysAgo, value] of [[12, 18], [5, 26], [2, 12]] as const) {
        desk.now = at(daysAgo, 16) + index * 600
        const { money, points } = ledger.member(main)
        const payment = rule.zml_is_share_balance === -1 ? { key: 'pointPay', value: value / 10, points: value * 10 } : { key: 'rechargePay', value }
        // The balance is read again for each purchase, because the one before has lowered it. A
        // value of 18 paid in points becomes 1.8 for 180 points.
        if (payment.key === 'pointPay' ? points < value * 10 : money < value) continue
        ledger.book({ kind: 'quickConsume', member: ledger.member(sub), payments: [{ ...payment, from: main }] })
      }
    }
  },
}
