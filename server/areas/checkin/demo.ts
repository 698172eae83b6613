/*
 * Gives the demo shop check-in rules and two weeks of check-ins. The rules are stored first and
 * kept at hand, then a member's days are walked from the oldest to the newest. That order matters,
 * because the total and the unbroken run are counted along the way and decide which rules pay out.
 */
import { saveSettings } from '../../kit/settings.ts'
import { gainsBy, together } from '../cards/gifts.ts'
import type { Demo } from '../demo.ts'

export const checkin: Demo = {
  /** Two weeks in which some members have checked in on most days. */
  history({ db, desk, ledger, at, random, shared, stores, coupons, members }) {
    for (const store of stores) saveSettings(db, store, { checkin_checkin_checkin: '1' })
    const rules = ([['1', 0, 20], ['2', 0, 2], ['3', 5, 15], ['4', 10, 30]] as const).map(([cr_type, days, points], cr_sort) => {
      const coupon = cr_type === '4' ? [{ id: coupons[0]! }] : []
      shared('checkinRule', { cr_sort, cr_type, cr_day: days || 2, cr_give_points: points, cr_give_money: 0, coupon })
      return { cr_type, days, points, coupon }
    })

    for (const member of members().slice(0, 12)) {
      const { created } = db.sql.get`SELECT created FROM members WHERE id = ${member}`!
      let [total, running] = [0, 0]
      for (let daysAgo = 14; daysAgo > 0; daysAgo--) {
        desk.now = at(daysAgo, 8) + Math.floor(random() * 7200)
        if (Number(created) > desk.now || random() < 0.25) {
          running = 0
          continue
        }
        total++
        running++
        // Type 1 pays on the first check-in alone, as -1 equals no rule's days. Type 2 pays each
        // time, type 3 whenever a run reaches 5, type 4 once at a total of 10.
        const counted: Record<string, number> = { 1: total === 1 ? 0 : -1, 2: 0, 3: running, 4: total }
        const earned = rules.filter(({ cr_type, days }) => counted[cr_type] === days)
          .map((rule) => gainsBy(db, rule, { money: 0, points: rule.points, note: '签到赠送' }, desk.now))
        ledger.book({ kind: 'checkin', member: ledger.member(member), ...together(...earned) })
      }
    }
  },
}
