import type { HeldCoupon, MemberCheckout } from '#store/components.ts'
import type { StoreBaseConfig } from '#store/jwt.ts'
import { openCheckout, type Checkout, type Sale } from './checkout.ts'
import { addPayment, chooseCoupon, chooseRule, receive, stillDue } from './settlement.ts'

export interface Choices {
  balance: boolean
  points: boolean
  coupon: HeldCoupon | null
}

/** A member pays by herself: stored value and points take what the reductions leave, a pay channel the rest. */
export function settleSelf(sale: Sale, offer: MemberCheckout, choices: Choices, storeBaseConfig?: StoreBaseConfig): Checkout {
  const { memberInfo, pay_config, discountRuleConfig: rule } = offer
  const { balance, points, coupon } = choices
  let checkout = receive(openCheckout({ ...sale, member: memberInfo?.id }, storeBaseConfig), { memberInfo, pay_config })
  if (Number(rule?.id) > 0) checkout = chooseRule(checkout, rule!)
  checkout = chooseCoupon(checkout, coupon)
  for (const key of [balance && 'rechargePay', points && 'pointPay']) {
    if (key && stillDue(checkout) > 0) checkout = addPayment(checkout, { key, name: '', show_status: true })
  }
  return checkout
}

/** What is left for the pay channel. */
export const channelAmount = (checkout: Checkout) => Math.max(stillDue(checkout), 0)

/** What the server makes the member's bill from, over the page's own payload. */
export function selfPayload(checkout: Checkout) {
  const {
    return_param, sc_consumeType, member_id, sc_handleMoneyCount, sc_rulePaymentCount, ruleGiveIntegral, useDiscountMoney,
    useMoneyGivePoint, totalAvailableAmount, useDiscountPoint, sc_couponPaymentCount, selectCoupon, nowPaymentMethod,
  } = checkout
  return {
    ...return_param,
    sc_realMoneyCount: channelAmount(checkout),
    sc_pointPaymentCount: nowPaymentMethod.find(({ key }) => key === 'pointPay')?.value ?? 0,
    sc_consumeType, member_id, sc_handleMoneyCount, sc_rulePaymentCount, ruleGiveIntegral, useDiscountMoney,
    useMoneyGivePoint, totalAvailableAmount, useDiscountPoint, sc_couponPaymentCount,
    // Also of one that takes nothing off.
    useCouponId: selectCoupon ? selectCoupon.id : 0,
  }
}
