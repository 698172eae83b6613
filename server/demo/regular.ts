/*
 * Tells the past of one member as a list of steps, each with the number of days ago. Nothing is
 * booked here: the caller runs the steps in order of time and sets the desk's time before each,
 * which the steps read only when they run. Later steps live on earlier ones, since cards, coupons
 * and stored value must be there before they are used.
 */
import { cardsIn, countOffer, timeOffer } from '../areas/cards/offers.ts'
import { promote } from '../areas/levels/levels.ts'
import { saveMember } from '../areas/members/members.ts'
import { openingWith } from '../areas/openings/openings.ts'
import { findRecord, recordsOf } from '../kit/records.ts'
import { couponsToUse } from '../ledger/coupons.ts'
import type { Stage } from './known.ts'

/** What a member who has long been coming has done: every page about her has something to show. */
export function storyOf(id: number, { db, ledger, desk, shop }: Stage) {
  const cookies = shop.wares.find(({ name }) => name === '核桃酥')!
  const paid = (value: number) => [{ key: 'wxPay', value }]
  const used = (unit: string, kind: 'deductCount' | 'deductDuration', amount: number) => {
    // Takes a card of hers by its unit alone, so one must have been bought by then: minutes at 120
    // days for use at 100, counts at 90 for use at 80.
    const card = db.sql.get`SELECT id FROM cards WHERE member = ${id} AND unit = ${unit}`!
    ledger.book({ kind, member: ledger.member(id), cards: [{ card: Number(card.id), amount: -amount }] })
  }
  // Puts 330 on her account, of which 300 are paid for and 30 a gift.
  const recharge = () => ledger.book({
    kind: 'rechargeMoney', member: ledger.member(id), payments: paid(300), money: [{ amount: 300, bought: true }, { amount: 30, note: '充值赠送' }], growth: 300, coupons: shop.coupons.slice(0, 2),
  })

  // The sums fit together. The recharge at 280 days brings 330, enough for the 280 taken from
  // stored value at 90 days; with 118 by wxPay that makes the 398 of the first count package.
  const story: [daysAgo: number, happen: () => unknown][] = [
    [300, () => {
      saveMember(db, id, {
        mem_memberWechat: 'nanzhi', mem_memberBirthdayType: '1', mem_memberBirthdayYear: '1990', mem_memberBirthdayMonth: '04', mem_memberBirthdayDay: '12',
        province: '浙江省', province_id: '330000', city: '杭州市', city_id: '330100', district: '西湖区', district_id: '330106', mem_memberDetailAddress: '山月路22号',
        mem_memberNote: '对花生过敏',
      }, desk)
      for (const tag of shop.tags.slice(0, 2)) db.sql.run`INSERT INTO member_tags (member, tag) VALUES (${id}, ${tag})`
      // Her gifts are worked out from the first card package on record, so the offers must have
      // been written before.
      const { gifts } = openingWith(db, recordsOf(db, 'cardPackage')[0]!.id, desk.now)
      ledger.book({ kind: 'Paidreg', member: ledger.member(id), ...gifts })
    }],
    [280, recharge],
    [200, () => promote({ ...desk, db, ledger }, id, findRecord(db, 'memberLevel', shop.levels[1])!)],
    [120, () => ledger.book({ kind: 'addGroupDuration', member: ledger.member(id), payments: paid(398), cards: cardsIn(timeOffer(shop.timePackage), desk.now) })],
    [100, () => used('minute', 'deductDuration', 90)],
    [90, () => ledger.book({ kind: 'addGroupCount', member: ledger.member(id), payments: [{ key: 'rechargePay', value: 280 }, ...paid(118)], cards: cardsIn(countOffer(shop.countPackages[0]!), desk.now) })],
    [80, () => used('count', 'deductCount', 2)],
    [40, recharge],
    [30, () => {
      // There has to be a coupon to use by now; the recharges before this step each brought two.
      const [held] = couponsToUse(db, id, desk.now)
      const { goods, specification, name, code, price, cost } = cookies
      // The sums are written out and not calculated: 7 pieces for 35, less 5 for the coupon, leave
      // 30 to pay, and 30 points. They agree with the catalogue as long as a piece costs 5.
      ledger.book({
        kind: 'consume', member: ledger.member(id), due: 35, couponDiscount: 5, usedCoupon: held!.id, payments: [{ key: 'rechargePay', value: 30 }],
        lines: [{ goods, specification, name, code, quantity: 7, listPrice: price, price, cost, total: 35 }],
        points: [{ amount: 30, note: '消费赠送' }], growth: 30,
      })
    }],
    [12, () => ledger.book({ kind: 'deductPoint', member: ledger.member(id), points: [{ amount: -50, note: '兑换茶杯' }] })],
  ]

  return story.map(([daysAgo, happen]) => ({ daysAgo, happen }))
}
