import { formatAmount } from '#shared/amount.ts'
import { couponText } from '#shared/settlement.ts'
import type { RecordText } from '#blocks/list.ts'
import { formatTime } from '#blocks/time.ts'
import { storeUnits } from '#blocks/units.ts'
import { countPackageValidity, couponValidity, OVER, timePackageValidity } from '#blocks/validity.ts'
import type { Gifts, GivenCoupon, IssuedCoupon } from '#store/qvCoupon.ts'

/** The gifts of a record while it is edited: a list that is missing is empty. */
export const giftsIn = ({ coupon, count, timing }: Gifts = {}): Required<Gifts> => ({ coupon: coupon ?? [], count: count ?? [], timing: timing ?? [] })

/** What a coupon brings its owner. */
export function couponWorth(coupon: GivenCoupon) {
  const { points, balance } = storeUnits()
  if (Number(coupon.cou_type) === 6) return `兑换${coupon.cou_give_integral}${points}`
  if (Number(coupon.cou_type) === 7) return `兑换${coupon.cou_give_balance}${balance}`
  return couponText(coupon)
}

const states: Record<string, RecordText['state']> = { 1: ['未领取', 'muted'], 2: ['未使用', 'positive'], 3: ['已使用', 'muted'], 4: ['已过期', 'muted'] }

/** What lists say of a coupon that was given out. */
export const issuedText = (held: IssuedCoupon): RecordText => ({
  heading: held.coupon?.cou_title ?? held.cmd_type_name,
  lines: [['', held.cmd_verificationCode], ['到期 ', formatTime(held.cmd_activityendtime, 'YYYY-MM-DD HH:mm')]],
  more: [['领取 ', formatTime(held.cmd_memberreceivetime)], ['使用 ', formatTime(held.cmd_memberusetime)]],
  state: states[String(held.cmd_status)],
})

/** By name, with how long they are valid. */
function named(gifts: Gifts) {
  const { coupon, count, timing } = giftsIn(gifts)
  return [
    ...coupon.map((gift) => [gift.cou_title, couponValidity(gift)] as const),
    ...count.map((gift) => [gift.grp_name, countPackageValidity(gift)] as const), ...timing.map((gift) => [gift.gtg_name, timePackageValidity(gift)] as const),
  ]
}

/** What nobody gets any more. */
export const endedGifts = (gifts: Gifts) => named(gifts).flatMap(([name, validity]) => validity.endsWith(OVER) ? name : [])

/** What comes with the level that a rule puts a member on, where the rule says so. */
export const levelGift = (level: unknown, equity: unknown) => Number(level) > 0 && Number(equity) === 1 ? '会员级别权益' : ''

/** All that a rule gives, in a line: so much stored value, so many points, the names of the rest, and what comes with a level. Nobody gets what has ended. */
export function giftWords(gifts: Gifts, money: unknown, points: unknown, ofLevel = '') {
  const units = storeUnits()
  return [
    formatAmount(money) && `${formatAmount(money)}${units.balance}`,
    formatAmount(points) && `${formatAmount(points)}${units.points}`,
    ...named(gifts).map(([name, validity]) => validity.endsWith(OVER) ? name + OVER : name),
    ofLevel,
  ].filter(Boolean).join('，')
}
