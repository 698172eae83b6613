/*
 * Fills the demo shop with coupons and a past for them. First open stores each offer as a coupon
 * record; history then looks these up by title, issues some to members, and checks off part of
 * those that give points or money. That order is required, since a title without a record makes
 * history fail.
 */
import type { Coupon } from '#store/qvCoupon.ts'
import { recordsOf } from '../../kit/records.ts'
import { couponsToUse } from '../../ledger/coupons.ts'
import type { Demo } from '../demo.ts'

const day = 86400
const [discount, voucher, gift, together, benefit, points, money] = [1, 2, 3, 4, 5, 6, 7]

/** What the store sends to members, with the days from and to which a coupon of fixed dates is good. */
const offers: (Partial<Coupon> & { days?: [from: number, to: number] })[] = [
  { cou_title: '生日积分礼', cou_sub_title: '到店核销，积分到账', cou_type: points, cou_give_integral: 200 },
  { cou_title: '老友储值红包', cou_sub_title: '核销后可抵扣消费', cou_type: money, cou_give_balance: 10 },
  { cou_title: '桂花糕七折', cou_type: discount, cou_rebate: 70 },
  { cou_title: '新春满100减20', cou_sub_title: '春节前后可用', cou_type: voucher, cou_fill: 100, cou_minus: 20, days: [7, 50] },
  { cou_title: '秋茶品鉴会入场券', cou_type: benefit, cou_extra: '二楼茶室，免费品鉴三款秋茶', days: [-60, -10] },
  { cou_title: '双人下午茶', cou_type: together, cou_extra: '现泡清茶两杯配茶点一份，到店付39元', cou_couponProperty: 4, cou_use_amount: 9 },
  { cou_title: '开业纪念杯', cou_type: gift, cou_extra: '赠纪念杯一只', cou_status: -1, days: [-200, -100] },
]

export const coupons: Demo = {
  open({ shared, desk: { now }, wares }) {
    const cake = wares.find(({ name }) => name === '桂花糕')
    for (const [index, { days = [0, 365], ...offer }] of offers.entries()) {
      // The offer is spread last, so its own values replace these defaults. Days starting at 0
      // give a validity counted from receipt, and others give fixed dates: [7, 50] starts 7 days
      // from now and ends after 50.
      shared('coupon', {
        cou_sort: 10 + index, cou_quantity: 300, cou_get_limit: 1, cou_color: '#3f6f5f', cou_status: 1, cou_description: '每单限用一张', cou_sub_title: '',
        cou_rebate: '', cou_fill: '', cou_minus: '', cou_extra: '', cou_give_integral: '', cou_give_balance: '', cou_couponProperty: 7, cou_donate: 2,
        cou_dateType: days[0] ? 1 : 2, cou_startTime: now + days[0] * day, cou_endTime: now + days[1] * day, cou_startDay: 1, cou_endDay: 1,
        bindProperty: { goodsList: offer.cou_type === discount && cake ? [{ goodsId: cake.goods, specId: cake.specification, goodsName: cake.name, specificationName: cake.sizeName, goodsPrice: cake.price }] : [] },
        ...offer,
      })
    }
  },

  history({ db, desk, ledger, at, members, random }) {
    const named = (title: string) => recordsOf(db, 'coupon', 0, { cou_title: title })[0]!.id
    for (const member of members()) {
      for (const { cou_title, cou_couponProperty, cou_status, days } of offers) {
        // Leaves out offers with their own status or property, so the memorial cup and the tea for
        // two are not handed out here. Of the rest, a member gets each with a chance of one in
        // five.
        if (cou_status || cou_couponProperty || random() < 0.8) continue
        // The tasting ran from day -60 to day -10, so it takes the fixed 30, while other offers
        // draw from 2 to 26.
        desk.now = at(days && days[1] < 0 ? 30 : 2 + Math.floor(random() * 25), 10)
        ledger.issueCoupon(named(cou_title!), member)
      }
    }
    // Bought, and not taken yet.
    for (let count = 0; count < 5; count++) ledger.issueCoupon(named('双人下午茶'))

    // These bookings go straight to the ledger, so the amounts are repeated by hand and have to
    // match cou_give_integral and cou_give_balance in the offers above.
    const gifts = new Map([[named('生日积分礼'), { points: 200 }], [named('老友储值红包'), { money: 10 }]])
    for (const member of members()) {
      desk.now = at(1 + Math.floor(random() * 14), 10) + Math.floor(random() * 10 * 3600)
      for (const { id, coupon } of couponsToUse(db, member, desk.now)) {
        if (gifts.has(coupon) && random() < 0.5) ledger.book({ kind: 'couponCheck', member: ledger.member(member), usedCoupon: id, ...gifts.get(coupon) })
      }
    }
  },
}
