/*
 * Fills the demo shop with three rules for card secrets, codes for two of them, and the redemption
 * of some codes by known members.
 */
import type { Demo } from '../demo.ts'
import { makeSecrets, redeem } from './secrets.ts'

export const cardSecrets: Demo = {
  /** Sold at a fair, some of them redeemed since. */
  history({ db, desk, ledger, at, shared, levels, coupons, countPackages, members }) {
    // Defaults for the three rules; they are spread first, so what a rule names after them wins.
    const rule = { pkp_type: 1, pkp_status: 1, pkp_member_level: '', pkp_is_level_equity: -1, pkp_give_balance: 0, pkp_give_integral: 0 }
    const tea = shared('cardSecretRule', { ...rule, pkp_name: '茶博会储值卡100元', pkp_selling_price: '95', pkp_give_balance: 100, coupon: [{ id: coupons[0]! }] })
    shared('cardSecretRule', { ...rule, pkp_name: '中秋茶礼兑换', pkp_selling_price: '50', pkp_status: -1, pkp_give_integral: 100 })
    const yearCard = shared('cardSecretRule', {
      ...rule, pkp_name: '茶友年卡激活', pkp_selling_price: '199', pkp_type: 2, pkp_member_level: levels[3], pkp_give_integral: 200, count: [{ id: countPackages[2]!.id }],
    })
    makeSecrets(db, yearCard, 10)
    const codes = makeSecrets(db, tea, 30)
    for (const [index, id] of members().slice(0, 6).entries()) {
      // The time is set before desk is spread into the call below, so that redeem sees it; each
      // turn is 900 later than the one before.
      desk.now = at(2, 14) + index * 900
      const { phone, name, created } = db.sql.get`SELECT phone, name, created FROM members WHERE id = ${id}`!
      // A member whose card was opened later than this moment is passed over, and the code at her
      // index stays unused.
      if (Number(created) < desk.now) redeem(codes[index], { phone: String(phone), name: String(name) }, { db, ledger, ...desk })
    }
  },
}
