/*
 * Fills the demo shop with member day rules and with purchases made under them. open stores the
 * rules, and history goes through the past 35 days, asks which rule holds for each level and lets
 * some of its members buy. buy settles a purchase as the checkout would and books it, after moving
 * the shared desk to the time and store of the purchase.
 */
import { openCheckout } from '#shared/checkout.ts'
import { chooseMemberDay } from '#shared/settlement.ts'
import type { MemberDayRule } from '#store/hyryx.ts'
import { byMemberDay, memberDayRules } from '../../checkout/offers.ts'
import type { LedgerMember } from '../../ledger/ledger.ts'
import type { Demo, DemoShop } from '../demo.ts'

export const memberDays: Demo = {
  open({ shared, levels }) {
    const [gold, yearCard] = [{ phr_level_id: levels[2]!, phr_level_name: '金卡会员' }, { phr_level_id: levels[3]!, phr_level_name: '茶友年卡' }]
    // The type tells how phr_day is read: a day of the week for '1', a day of the month for '2'.
    const [weekly, monthly] = [{ phr_status: '1', phr_type: '1' }, { phr_status: '1', phr_type: '2' }]
    shared('memberDayRule', { ...gold, ...weekly, phr_name: '金卡会员日', phr_day: '3', phr_discount_proportion: '85', phr_integral_multiple: '2' })
    shared('memberDayRule', { ...yearCard, ...weekly, phr_name: '年卡周日', phr_day: '7', phr_discount_proportion: '90', phr_integral_multiple: '1.5' })
    shared('memberDayRule', { ...yearCard, ...monthly, phr_name: '年卡茶会日', phr_day: '18', phr_discount_proportion: '80', phr_integral_multiple: '1' })
    // The status must come after the spread of monthly, whose '1' it replaces.
    shared('memberDayRule', { ...gold, ...monthly, phr_name: '月末三倍积分', phr_day: '31', phr_discount_proportion: '100', phr_integral_multiple: '3', phr_status: '-1' })
  },

  /** Five weeks in which some have come on their days. */
  history(shop) {
    const { db, desk, ledger, at, random, members, levels } = shop
    const guests = members().slice(0, 400).map((id) => ledger.member(id))
    // Counts from the oldest day down to yesterday, so purchases are booked day by day; today
    // stays free of them.
    for (let daysAgo = 35; daysAgo > 0; daysAgo--) {
      for (const level of levels) {
        const invited = guests.filter((member) => member.level === level)
        // One lookup serves the whole level, with its first member standing for the others. Only
        // the first rule found is used.
        const [rule] = memberDayRules({ db, store: desk.store, now: at(daysAgo, 10), scene: 'quickConsume', member: invited[0] })
        // Without a rule nobody is gone through; otherwise about three in ten of the level come
        // that day.
        for (const member of rule ? invited : []) if (random() < 0.3) buy(shop, member, rule!, at(daysAgo, 10))
      }
    }
  },
}

function buy({ db, desk, ledger, random, stores }: DemoShop, member: LedgerMember, rule: MemberDayRule, opening: number) {
  const { created } = db.sql.get`SELECT created FROM members WHERE id = ${member.id}`!
  // Nobody buys before she has become a member.
  if (Number(created) > opening) return
  // Some moment within ten hours of opening. It has to be set before booking, as does the store.
  desk.now = opening + Math.floor(random() * 10 * 3600)
  // The remainder keeps each member with one store: of 3 stores, member 7 gets the one at index 1.
  desk.store = stores[member.id % stores.length]!
  // A whole amount from 20 to 79.
  const amount = 20 + Math.floor(random() * 60)
  const paid = chooseMemberDay(openCheckout({ scene: 'quickConsume', amount, member: member.id }), rule)
  // due is the amount before the member day, and the payment is what remains after its discount.
  // Points are booked in two parts, those for the money paid and those added by the rule, so each
  // keeps its own note.
  ledger.book({
    kind: 'quickConsume', member, due: amount, dayDiscount: paid.hyryxPaymentCount, payments: [{ key: 'wxPay', value: paid.sc_realMoneyCount }],
    points: [{ amount: paid.sc_realMoneyCount, note: '消费赠送' }, { amount: paid.hyryxGiveIntegral, note: byMemberDay }], data: { day: rule },
  })
}
