/*
 * Settles sales that a member pays herself and checks the payload made from the result. Each goes
 * through `settleSelf` and `selfPayload` together, so the figures show the order in which
 * reductions, stored value, points and the pay channel take their parts.
 */
import { expect, test } from 'vitest'
import { selfPayload, settleSelf } from './selfPay.ts'

/**
 * At 10 points a yuan, the member's 200 points are worth 20 yuan.
 */
const config = {
  moneyCashSwitch: 1, moneyCashRatio: 100, pointCashSwitch: 1, pointCashRatio: 100, pointUseCashSwitch: 1, pointUseCashSRatio: 10,
}
const member = { id: 7, mem_memberCardNum: '', mem_memberName: '', mem_memberPointsCount: 200 }
const coupon = { id: 4, coupon: { cou_type: 2, cou_fill: 50, cou_minus: 30 } } as never

// The five figures add up to what is due. In the last case 100 less the rule's 10 leaves 90:
// stored value pays 50, points 20, the channel 20.
test.each([
  [{ due: 100, balance: 200, ratio: 90 }, { balance: true }, [10, 0, 90, 0, 0]],
  [{ due: 80, balance: 50, ratio: 100 }, { balance: true }, [0, 0, 50, 0, 30]],
  [{ due: 100, balance: 200, ratio: 90 }, { balance: true, points: true, coupon }, [10, 30, 60, 0, 0]],
  [{ due: 100, balance: 50, ratio: 90 }, { balance: true, points: true }, [10, 0, 50, 20, 20]],
])('%j, paid with %j', ({ due, balance, ratio }, chosen, [rule, byCoupon, byBalance, byPoints, byChannel]) => {
  const offer = {
    memberInfo: { ...member, mem_memberMoneyCount: balance },
    pay_config: config,
    discountRuleConfig: { id: 1, ic_name: '', ic_discount_ratio: ratio, ic_integral_ratio: 0 },
  }
  const sale = { scene: 'wxmall', amount: due, payload: { order: 3 } }
  expect(selfPayload(settleSelf(sale, offer, { points: false, coupon: null, ...chosen }))).toMatchObject({
    order: 3, member_id: 7, sc_handleMoneyCount: due, sc_rulePaymentCount: rule, sc_couponPaymentCount: byCoupon,
    useDiscountMoney: byBalance, sc_pointPaymentCount: byPoints, useDiscountPoint: byPoints! * 10, sc_realMoneyCount: byChannel,
  })
})

// The coupon's id must reach the payload even though its amount is 0.
test('a coupon for a gift goes along, though it takes nothing off', () => {
  const gift = { id: 6, coupon: { cou_type: 3, cou_extra: '送杯子' } } as never
  const checkout = settleSelf({ scene: 'wxmall', amount: 10 }, { memberInfo: member }, { balance: false, points: false, coupon: gift })
  expect(selfPayload(checkout)).toMatchObject({ useCouponId: 6, sc_couponPaymentCount: 0, sc_realMoneyCount: 10 })
})
