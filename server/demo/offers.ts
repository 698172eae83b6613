/*
 * Writes the offers in the order in which they need each other: coupons and packages first, then
 * the card packages that refer to their ids, and last the discount rules of each store. Coupons
 * and packages are shared, rules belong to one store. What is returned is used by position
 * elsewhere, so the order of the lists matters.
 */
import type { Sold } from './goods.ts'
import type { Writer } from '../kit/writer.ts'

const day = 86400

/** What brings customers back: coupons, packages, gifts and discounts. */
export function addOffers({ desk: { now }, shared, ownTo }: Writer, { stores, levels, services }: { stores: number[]; levels: number[]; services: Sold[] }) {
  // Each coupon names only what sets it apart. It is spread last over the common values, so a
  // cou_fill of 30 wins over the 0 given there.
  const coupons = [
    { cou_title: '满30减5', cou_sub_title: '全场通用', cou_type: 2, cou_fill: 30, cou_minus: 5, cou_couponProperty: 6 },
    { cou_title: '九折券', cou_sub_title: '全场通用', cou_type: 1, cou_rebate: 90, cou_couponProperty: 6 },
    { cou_title: '桂花糕一份', cou_sub_title: '到店领取', cou_type: 3, cou_extra: '赠桂花糕一份', cou_couponProperty: 6 },
    { cou_title: '新客满20减3', cou_sub_title: '首次消费可用', cou_type: 2, cou_fill: 20, cou_minus: 3, cou_couponProperty: 1 },
  ].map((coupon, index) => shared('coupon', {
    cou_sort: index, cou_quantity: 500, cou_get_limit: 2, cou_color: '#c47f17', cou_status: 1, cou_dateType: 2, cou_startDay: 3, cou_endDay: 3,
    cou_rebate: 0, cou_fill: 0, cou_minus: 0, cou_extra: '', cou_give_integral: 0, cou_give_balance: 0, cou_description: '每单限用一张', ...coupon,
  }))

  // The name has to be that of a service in the catalogue, letter for letter, or reading its price
  // fails.
  const service = (name: string) => services.find((each) => each.name === name)!
  // Name, uses and price of the whole card. Their places are relied on: the regular buys the
  // first, the first known member the second, and the year card includes the third.
  const countPackages = ([['茶艺体验课', 5, 398], ['肩颈舒缓', 10, 880], ['现泡清茶', 5, 50]] as const).map(([name, uses, price]) => {
    const { goods, price: single } = service(name)
    // The line keeps what the uses would cost one by one, single price times uses, beside the
    // lower or equal price the package itself is sold for.
    const line = {
      goods_id: goods, spe_id: 0, grc_goodsName: name, grc_speName: '', grc_count: uses, grc_limitTime: '1', grc_limitCount: 0,
      grc_originalPrice: single, grc_totalPrice: single * uses,
    }
    const data = {
      grp_name: `${name}${uses}次卡`, grp_packagePrice: price, grp_status: '1', grp_property: 0, grp_timeType: '2', grp_startTime: 1, grp_endTime: '1',
      grp_content: '一年内有效，可与家人同享', rechargeDetail: [line],
    }
    // The data goes back along with the id, so that cards can be made from the package without
    // reading it again.
    return { ...data, id: shared('countPackage', data) }
  })

  const room = service('小包间')
  // The ten hours in the name are the 600 minutes below.
  const hours = {
    gtg_name: '小包间10小时', gtg_selling_price: 398, gtg_status: '1', gtg_time_type: '2', gtg_time_start: 6, gtg_time_end: '3', gtg_description: '半年内有效',
    detail: [{
      tgd_goods_id: room.goods, tgd_spe_id: 0, tgd_goods_name: room.name, tgd_spe_name: '', tgd_subtotal_price: room.price,
      tgd_time_compute_type: '1', tgd_time_compute_duration: 600, tgd_time_compute_model: '6', tgd_time_compute_number: 10,
    }],
  }
  const timePackage = { ...hours, id: shared('timePackage', hours) }

  // Valid from 90 days ago, so that recharges in the weeks just past fall within it. The package
  // below spreads this first and then sets its own 12 phases over the 0: 360 in 12 months is 30 a
  // month.
  const whole = { rp_start_time: now - 90 * day, rp_end_time: now + 700 * day, rp_return_phase: 1, rp_return_give_money_phase: 0, rp_return_give_points_phase: 0 }
  shared('rechargePackage', {
    ...whole, rp_name: '充2000送360，分12个月到账', rp_sort: 20, rp_status: 1, rp_money: 2000, rp_give_money: 360, rp_return_give_money_phase: 12,
    rp_give_money_rule_number: '1', rp_give_money_rule_cycle: 'moth', rp_give_points: 2000,
  })
  // Sorting by a hundredth of the amount gives 1, 3, 5 and 10, and the package for 2000 follows
  // with 20.
  for (const [paid, given, points] of [[100, 5, 0], [300, 30, 300], [500, 60, 500], [1000, 150, 1000]] as const) {
    shared('rechargePackage', { rp_name: `充${paid}送${given}`, rp_sort: paid / 100, rp_status: 1, rp_money: paid, rp_give_money: given, rp_give_points: points, ...whole })
  }

  // Only the coupon for new customers, the fourth, comes with the free card.
  shared('cardPackage', { pp_name: '免费开卡', pp_type: 1, pp_selling_price: '0', pp_status: 1, pp_member_level: '', pp_is_level_equity: -1, pp_give_balance: 0, pp_give_integral: 50, coupon: [{ id: coupons[3] }] })
  const yearCard = shared('cardPackage', {
    pp_name: '茶友年卡', pp_type: 2, pp_selling_price: '199', pp_status: 1, pp_member_level: levels[3], pp_is_level_equity: -1,
    pp_give_balance: 50, pp_give_integral: 200, coupon: [{ id: coupons[0] }, { id: coupons[1] }], count: [{ id: countPackages[2]!.id }],
  })

  for (const store of stores) {
    // Three rules for each of two scenes make six in a store. A level is written both as a key and
    // as an id, and the two must name the same level.
    for (const [scene, name] of [['consume', '消费收银'], ['quickConsume', '快速消费']] as const) {
      const rule = { ic_scenes_type: scene, ic_scenes_name: name, ic_birthday_sign: 'all', ic_birthday_type: '不限', ic_status: '1' }
      ownTo(store, 'discountRule', { ...rule, ic_sort: '1', ic_name: '银卡九五折', ic_level: `level_${levels[1]}`, ic_level_id: levels[1], ic_level_name: '银卡会员', ic_discount_ratio: '95', ic_integral_ratio: '0' })
      ownTo(store, 'discountRule', { ...rule, ic_sort: '2', ic_name: '金卡九折', ic_level: `level_${levels[2]}`, ic_level_id: levels[2], ic_level_name: '金卡会员', ic_discount_ratio: '90', ic_integral_ratio: '1' })
      ownTo(store, 'discountRule', { ...rule, ic_sort: '3', ic_name: '邻里九八折', ic_level: 'all', ic_level_id: 0, ic_level_name: '所有（散客及会员）', ic_discount_ratio: '98', ic_integral_ratio: '0' })
    }
  }
  return { coupons, countPackages, timePackage, yearCard }
}
