// The arithmetic of the checkout: what is due, what reduces it and who pays which part. A checkout is a value; every
// step gives the next one. The server counts again with the same functions.
import type {
  DiscountRule, HeldCoupon, PayConfig, PaymentEntry, PaymentMethod, Settlement, Snapshot,
} from '#store/components.ts'
import type { MemberDayRule } from '#store/hyryx.ts'
import type { StoreBaseConfig } from '#store/jwt.ts'
import type { Id } from '#store/operation.ts'
import type { Coupon } from '#store/qvCoupon.ts'
import { formatAmount, sumOf } from './amount.ts'
import { openCheckout, otherCosts, type Checkout, type Kind, type OfferedMethod, type Sale } from './checkout.ts'

/** Takes what the server offers for the sale. */
export function receive(checkout: Checkout, reply: Settlement, kind: Kind = 'cashier'): Checkout {
  const { memberInfo, discount_rule_config, other_settle_config: other } = reply
  const pay_config = reply.pay_config ?? {}
  const payment = reply.payment ?? []
  const userInfoList = other?.userInfoList ?? []
  const isOffered = userInfoList.some(({ id }) => String(id) === String(checkout.personnel_id))
  const common = { ...checkout, memberInfo: memberInfo ?? {}, pay_config, userInfoList, personnel_id: isOffered ? checkout.personnel_id : '' }
  if (kind === 'plugin') {
    return { ...common, paymentMethodData: payment.map(({ channel: _, ...method }) => ({ ...method, show_status: true })) }
  }
  const couponList = other?.couponList ?? []
  const offered = {
    ...common,
    discount_rule_config: discount_rule_config ?? [],
    couponList,
    zfkMainInfo: other?.zfkMainInfo ?? {},
    hyryxRuleData: other?.hyryxRuleData ?? [],
    paymentMethodData: payment.map((method) => ({ ...method, show_status: isUsable(method, common) })),
  }
  // What is no longer offered as it was chosen is chosen again.
  const { discountRule, hyryxDiscountValue: day, selectCoupon } = checkout
  let now = offered
  if (isGone(discountRule, offered.discount_rule_config)) now = chooseRule(now, null)
  if (isGone(day, offered.hyryxRuleData)) now = chooseMemberDay(now, null)
  const hasOtherRate = formatAmount(pay_config.pointUseCashSRatio) !== formatAmount(checkout.pay_config.pointUseCashSRatio)
  if (hasOtherRate && now.nowPaymentMethod.some(({ key }) => key === 'pointPay')) now = removePayment(now, 'pointPay')
  return payAsFarAsThere(isGone(selectCoupon, couponList) ? withCoupon(now) : now)
}

/** The member may have spent it elsewhere by now: the rest is still to pay. */
const payAsFarAsThere = (checkout: Checkout) => checkout.nowPaymentMethod.reduce((now, { key, value }) => {
  const limit = limitOf(now, key)
  return value > limit ? typeAmount(now, key, limit) : now
}, checkout)

/** Whether something was chosen that isn't offered any more, or with other terms. */
const isGone = (chosen: object | '' | undefined, offers: (object | '')[]) =>
  Boolean(chosen) && !offers.some((offer) => JSON.stringify(offer) === JSON.stringify(chosen))

/** Whether a rule, a coupon or points do something else by now than when they were chosen. */
export const hasOtherTerms = (chosen: Chosen, { discountRule, hyryxDiscountValue, selectCoupon, useDiscountPoint }: Checkout) =>
  isGone(chosen.discountRule, [discountRule]) || isGone(chosen.hyryxDiscountValue, [hyryxDiscountValue])
  || (selectCoupon !== '' && isGone(chosen.selectCoupon, [selectCoupon])) || formatAmount(chosen.useDiscountPoint) !== useDiscountPoint

function isUsable({ key }: PaymentMethod, { member_id, pay_config }: Checkout) {
  if (key === 'rechargePay') return member_id > 0 && balanceMayPay(pay_config)
  if (key === 'pointPay') return member_id > 0 && pointsMayPay(pay_config)
  return true
}

const isOn = (setting: unknown) => Number(setting) === 1
const isSet = (setting: unknown, ratio: unknown) => isOn(setting) && formatAmount(ratio) > 0
export const share = (amount: number, percentage: unknown) => formatAmount((amount * formatAmount(percentage)) / 100)
export const balanceMayPay = (config: PayConfig) => isSet(config.moneyCashSwitch, config.moneyCashRatio)
export const pointsMayPay = (config: PayConfig) =>
  isSet(config.pointCashSwitch, config.pointCashRatio) && isSet(config.pointUseCashSwitch, config.pointUseCashSRatio)

/** Balance and points to pay with, from the main card where the cashier says so. What the sale itself costs of the member's own is not there for it. */
export function purseOf({ memberInfo, zfkMainInfo, return_param, ...checkout }: Checkout) {
  const also = otherCosts(return_param)
  return {
    balance: formatAmount(checkout.zfkUseMainBalanceStatus ? zfkMainInfo.useBalance : formatAmount(memberInfo.mem_memberMoneyCount) - also.money),
    points: formatAmount(checkout.zfkUseMainIntegralStatus ? zfkMainInfo.useIntegral : formatAmount(memberInfo.mem_memberPointsCount) - also.points),
  }
}

/** The points that may be used on one bill, unrounded: rounded up, they would be worth a cent too much. */
function usablePoints(checkout: Checkout) {
  const { pay_config: config, member_id } = checkout
  const { points } = purseOf(checkout)
  return member_id > 0 && points > 0 && pointsMayPay(config) ? (points * formatAmount(config.pointCashRatio)) / 100 : 0
}

/** The most that a method can pay of this bill. */
function limitOf(checkout: Checkout, key: string) {
  const { pay_config: config } = checkout
  if (key === 'rechargePay') {
    const { balance } = purseOf(checkout)
    return balance > 0 && balanceMayPay(config) ? Math.min(share(balance, config.moneyCashRatio), balance) : 0
  }
  if (key === 'pointPay') {
    const points = usablePoints(checkout)
    return points && formatAmount(points / formatAmount(config.pointUseCashSRatio))
  }
  return Infinity
}

/** What payments and reductions make together; it has to equal the amount due. */
export function counted({ nowPaymentMethod, ...checkout }: Checkout) {
  return sumOf([
    ...nowPaymentMethod.map(({ value }) => value),
    checkout.sc_rulePaymentCount, checkout.sc_couponPaymentCount, checkout.sc_rounding_amount, checkout.hyryxPaymentCount,
  ])
}

/** What is still to pay; below 0 when it is too much. */
export function stillDue(checkout: Checkout) {
  return formatAmount(checkout.sc_handleMoneyCount - counted(checkout))
}

export const isOwnMeans = ({ key }: Pick<PaymentEntry, 'key'>) => key === 'rechargePay' || key === 'pointPay'

/** What is paid otherwise than with points. */
export const moneyPaid = ({ nowPaymentMethod }: Pick<Checkout, 'nowPaymentMethod'>) =>
  sumOf(nowPaymentMethod.filter(({ key }) => key !== 'pointPay').map(({ value }) => value))

/** The money to take from the customer now. Stored value and points came in earlier. */
export function toCollect({ sc_realMoneyCount, nowPaymentMethod }: Checkout) {
  return formatAmount(sc_realMoneyCount - sumOf(nowPaymentMethod.filter(isOwnMeans).map(({ value }) => value)))
}

/** What the member doesn't have of what the sale costs beside the money. */
export function shortage({ return_param, memberInfo, storeBaseConfig: units }: Checkout) {
  const { points, money } = otherCosts(return_param)
  if (points > formatAmount(memberInfo.mem_memberPointsCount)) return `${units.consume_base_integralUnit || '积分'}不足`
  if (money > formatAmount(memberInfo.mem_memberMoneyCount)) return `${units.consume_base_balanceUnit || '储值'}不足`
}

/** Why the bill can't be settled as it stands. */
export function obstacle(checkout: Checkout): string | undefined {
  const missing = shortage(checkout)
  if (missing) return missing
  const rest = stillDue(checkout)
  if (rest > 0) return '还有金额未支付'
  if (rest < 0) return '汇总金额大于应付金额'
  if (checkout.sc_rounding_amount < 0 || checkout.nowPaymentMethod.some(({ value }) => !(value >= 0))) return '金额不正确'
  if (checkout.nowPaymentMethod.filter((entry) => needsPayCode(checkout, entry)).length > 1) return '刷卡支付只能选择一种'
  const excessive = checkout.nowPaymentMethod.find(({ key, value }) => value > limitOf(checkout, key))
  return excessive && `${excessive.name}超出可用金额`
}

/** Brings up to date whatever follows from the choices made and from the payments. */
function derive(checkout: Checkout): Checkout {
  const { discountRule, hyryxDiscountValue: day, selectCoupon, pay_config: config, nowPaymentMethod: entries } = checkout
  const due = checkout.sc_handleMoneyCount
  const conversion = config.integralConvert ?? checkout.storeBaseConfig.consume_base_integralConvert ?? ''
  const convert = conversion === '' ? 1 : positive(conversion)
  const paidBy = (key: string) => formatAmount(entries.find((entry) => entry.key === key)?.value)
  const [balancePaid, pointsPaid] = [paidBy('rechargePay'), paidBy('pointPay')]
  const times = (ratio: unknown, amount: number) => formatAmount(positive(ratio) * amount)

  // Each is counted on what is due, and together they take no more than that.
  const byRule = discountRule ? discount(due, discountRule.ic_discount_ratio) : 0
  const byDay = day ? Math.min(discount(due, day.phr_discount_proportion), formatAmount(due - byRule)) : 0
  const left = Math.max(formatAmount(due - byRule - byDay - checkout.sc_rounding_amount), 0)
  const byCoupon = selectCoupon ? Math.min(couponDiscount(due, selectCoupon), left) : 0
  const reductions = { sc_rulePaymentCount: byRule, hyryxPaymentCount: byDay, sc_couponPaymentCount: byCoupon }
  const real = formatAmount(due - checkout.sc_rounding_amount - sumOf(Object.values(reductions)))
  const totalAvailableAmount = entries.some(({ key }) => key === 'pointPay') ? formatAmount(usablePoints(checkout)) : 0
  return {
    ...checkout,
    ...reductions,
    // It would be used up for nothing.
    ...(selectCoupon && isForCheckout(selectCoupon.coupon) && !byCoupon && { selectCoupon: '' as const, useCouponId: 0 }),
    sc_realMoneyCount: real,
    ruleGiveIntegral: discountRule ? times(discountRule.ic_integral_ratio, real) : 0,
    hyryxGiveIntegral: day ? times(day.phr_integral_multiple, formatAmount(convert * real)) : 0,
    consumeGivePoint: isOn(config.pointSwitch) ? times(config.pointRatio, moneyPaid(checkout)) : 0,
    useDiscountMoney: balancePaid,
    useMoneyGivePoint: isOn(config.moneyGivePointSwitch) ? times(config.moneyGivePointRatio, convert * balancePaid) : 0,
    // Rounding up a third of a yuan must not spend points that nobody has.
    useDiscountPoint: Math.min(times(config.pointUseCashSRatio, pointsPaid), totalAvailableAmount),
    totalAvailableAmount,
    sc_change_amount: formatAmount(checkout.sc_real_payment_cash - paidBy('cashPay')),
  }
}

/** A rule that was stored badly takes nothing from the customer. */
const positive = (ratio: unknown) => Math.max(formatAmount(ratio), 0)

/** What is taken off where the customer pays a percentage. */
function discount(due: number, percentage: unknown) {
  const ratio = formatAmount(percentage)
  return ratio > 0 && ratio < 100 ? formatAmount(due - share(due, ratio)) : 0
}

/** What a coupon counts on: a sale, or of that only the goods that it is for. */
const amountFor = ({ goodsAmount }: HeldCoupon, due: number) => Math.min(goodsAmount ?? due, due)

function couponDiscount(due: number, held: HeldCoupon) {
  const { cou_type, cou_rebate, cou_minus } = held.coupon
  const amount = amountFor(held, due)
  const rebate = formatAmount(cou_rebate)
  // A coupon rounds what it takes off, a rule what is left to pay.
  if (Number(cou_type) === 1) return rebate > 0 && rebate < 100 ? share(amount, 100 - rebate) : 0
  return Number(cou_type) === 2 ? Math.min(formatAmount(cou_minus), amount) : 0
}

type Worth = Partial<Pick<Coupon, 'cou_type' | 'cou_rebate' | 'cou_fill' | 'cou_minus' | 'cou_extra' | 'bindProperty'>>

export function couponText({ cou_type, cou_rebate, cou_fill, cou_minus, cou_extra, bindProperty }: Worth) {
  if (!isForCheckout({ cou_type })) return cou_extra ?? ''
  const goods = [...new Set(bindProperty?.goodsList?.map(({ goodsName, specificationName }) => [goodsName, specificationName].filter(Boolean).join(' ')))]
  const worth = Number(cou_type) === 1 ? `${formatAmount(formatAmount(cou_rebate) * 0.1)}折` : `满${cou_fill}减${cou_minus}`
  return worth + (goods.length ? `，限${goods.slice(0, 2).join('、')}${goods.length > 2 ? `等${goods.length}种商品` : ''}` : '')
}

/** Takes something off a bill. Other coupons are checked off for what they say. */
export const isForCheckout = ({ cou_type }: Pick<Worth, 'cou_type'>) => [1, 2].includes(Number(cou_type))

/** A step that can't be taken; the checkout goes on from `after`. */
export class Refusal extends Error {
  readonly after: Checkout

  constructor(message: string, after: Checkout) {
    super(message)
    this.after = after
  }
}

const needsPayCode = ({ defaultNeedPayCode }: Checkout, { key, channel }: Pick<PaymentEntry, 'key' | 'channel'>) =>
  defaultNeedPayCode.includes(key) || channel === 'qvpay'

/** The payment that waits for the customer's code. */
export const payCodeEntry = (checkout: Checkout) =>
  checkout.nowPaymentMethod.find((entry) => entry.value > 0 && needsPayCode(checkout, entry))

/** Each wallet's codes begin with digits of their own. */
export const walletOf = (payCode: string) => payCode.startsWith('1') ? 'wxPay' : 'aliPay'

/** How a customer pays who shows her code. */
export function methodOfCode(checkout: Checkout, payCode: string) {
  if (!/^\d{16,24}$/.test(payCode)) return
  const charging = checkout.paymentMethodData.filter((method) => needsPayCode(checkout, method))
  return charging.find(({ key }) => key === walletOf(payCode)) ?? charging[0]
}

/** Adds a method, which pays as much of the rest as it can. */
export function addPayment(checkout: Checkout, method: OfferedMethod): Checkout {
  if (needsPayCode(checkout, method) && checkout.nowPaymentMethod.some((entry) => needsPayCode(checkout, entry))) {
    throw new Refusal('刷卡支付只能选择一种', checkout)
  }
  if (stillDue(checkout) < 0) throw new Refusal('汇总金额大于应付金额', checkout)
  const { key, name, channel } = method
  const entry = { value: Math.min(stillDue(checkout), limitOf(checkout, key)), name, key, channel }
  return derive({ ...checkout, nowPaymentMethod: [...checkout.nowPaymentMethod, entry] })
}

/** Cash pays what the others leave, as far as it goes; what was received beyond that is given back. */
function countCash(checkout: Checkout): Checkout {
  const { nowPaymentMethod: entries, sc_real_payment_cash: received } = checkout
  const counted = formatAmount(entries.find(({ key }) => key === 'cashPay')?.value)
  const value = Math.max(Math.min(formatAmount(stillDue(checkout) + counted), received), 0)
  return derive({ ...checkout, nowPaymentMethod: entries.map((entry) => (entry.key === 'cashPay' ? { ...entry, value } : entry)) })
}

/** Cash takes the place of what was counted before: a second tap must not count it twice. */
export function addCash(checkout: Checkout, received: number | string): Checkout {
  const others = removePayment(checkout, 'cashPay')
  const entry = { value: 0, name: '现金支付', key: 'cashPay' }
  return countCash({ ...others, sc_real_payment_cash: Math.max(formatAmount(received), 0), nowPaymentMethod: [...others.nowPaymentMethod, entry] })
}

/** Leaves something for the cash that the cashier takes: where all is paid, it takes the place of what was chosen last. Nobody has been charged for that yet. */
export function makeRoomForCash(checkout: Checkout): Checkout {
  if (stillDue(checkout) > 0) return checkout
  const last = checkout.nowPaymentMethod.at(-1)
  if (!last) throw new Refusal('没有需要支付的金额', checkout)
  return makeRoomForCash(removePayment(checkout, last.key))
}

/** Pays what is left. Where nothing is, the customer has changed her mind: it takes the place of what was chosen last. */
export function choosePayment(checkout: Checkout, method: OfferedMethod): Checkout {
  const last = checkout.nowPaymentMethod.at(-1)
  return last && stillDue(checkout) <= 0 ? choosePayment(removePayment(checkout, last.key), method) : addPayment(checkout, method)
}

export function removePayment(checkout: Checkout, key: string): Checkout {
  return countCash({
    ...checkout,
    nowPaymentMethod: checkout.nowPaymentMethod.filter((entry) => entry.key !== key),
    sc_real_payment_cash: key === 'cashPay' ? 0 : checkout.sc_real_payment_cash,
  })
}

/** Follows an amount while it is being typed; `checkAmount` puts it within its limits. */
export function typeAmount(checkout: Checkout, key: string, typed: unknown): Checkout {
  const value = Math.max(formatAmount(typed), 0)
  return countCash({ ...checkout, nowPaymentMethod: checkout.nowPaymentMethod.map((entry) => (entry.key === key ? { ...entry, value } : entry)) })
}

export function checkAmount(checkout: Checkout, key: string): Checkout {
  if (stillDue(checkout) < 0) throw new Refusal('汇总金额大于应付金额', typeAmount(checkout, key, 0))
  const value = formatAmount(checkout.nowPaymentMethod.find((entry) => entry.key === key)?.value)
  return typeAmount(checkout, key, Math.min(value, limitOf(checkout, key)))
}

/** Other reductions make another sum to pay, so the payments are chosen again. */
const unpaid = { nowPaymentMethod: [], sc_real_payment_cash: 0 }
const unrounded = { roundingType: 'none', sc_rounding_amount: 0 }

export function chooseRule(checkout: Checkout, rule: DiscountRule | null): Checkout {
  return derive({ ...checkout, ...unpaid, ...unrounded, discountRule: rule ?? '' })
}

export function chooseMemberDay(checkout: Checkout, rule: MemberDayRule | null): Checkout {
  return derive({ ...checkout, ...unpaid, ...unrounded, hyryxDiscountValue: rule ?? '' })
}

/** Whether a coupon would take something off the sale, if that is large enough for it. */
export const isOfUse = (selectCoupon: HeldCoupon, checkout: Checkout) => Boolean(derive({ ...checkout, selectCoupon }).selectCoupon)

/** Whether the sale is large enough for a coupon. */
export const isEnoughFor = (held: HeldCoupon, { sc_handleMoneyCount }: Checkout) =>
  Number(held.coupon.cou_type) !== 2 || amountFor(held, sc_handleMoneyCount) >= formatAmount(held.coupon.cou_fill)

/** The payments stay; of cash that was received more is given back. */
const withCoupon = (checkout: Checkout, selectCoupon: HeldCoupon | '' = '', useCouponId: Id = 0) =>
  countCash(derive({ ...checkout, selectCoupon, useCouponId }))

/** What was paid in full is so again: the payments that were chosen last make the difference. */
export function chooseCoupon(checkout: Checkout, held: HeldCoupon | null): Checkout {
  const payAll = (now: Checkout) => stillDue(checkout) ? now : now.nowPaymentMethod.reduceRight(
    (now, { key, value }) => typeAmount(now, key, Math.min(formatAmount(value + stillDue(now)), limitOf(now, key))), now)
  const without = () => payAll(withCoupon(checkout))
  if (!held) return without()
  if (!isEnoughFor(held, checkout) || !isOfUse(held, checkout)) throw new Refusal('本次消费不符合优惠券规则', without())
  return payAll(withCoupon(checkout, held, isForCheckout(held.coupon) ? held.id : 0))
}

/** The real amount before rounding. */
const unroundedAmount = (checkout: Checkout) => derive({ ...checkout, sc_rounding_amount: 0 }).sc_realMoneyCount

/** Drops what is below one yuan (jiao) or below one jiao (fen), or takes the rounding back. */
export function round(checkout: Checkout, roundingType: 'jiao' | 'fen' | 'none'): Checkout {
  const unit = { jiao: 100, fen: 10, none: 1 }[roundingType]
  const hundredths = Math.max(Math.round(unroundedAmount(checkout) * 100), 0)
  return derive({ ...checkout, ...unpaid, roundingType, sc_rounding_amount: (hundredths % unit) / 100 })
}

export function changePrice(checkout: Checkout, typed: number | string): Checkout {
  const price = formatAmount(typed)
  const before = unroundedAmount(checkout)
  if (price > before) throw new Refusal('改价后金额不得大于实付金额', checkout)
  if (price < 0) throw new Refusal('已超过结算金额', round(checkout, 'none'))
  return derive({ ...checkout, ...unpaid, roundingType: 'yuan', sc_rounding_amount: formatAmount(before - price) })
}

type Purse = 'zfkUseMainBalanceStatus' | 'zfkUseMainIntegralStatus'

export function useMainCard(checkout: Checkout, purse: Purse, on: 0 | 1): Checkout {
  const now = derive({ ...checkout, [purse]: on })
  const key = purse === 'zfkUseMainBalanceStatus' ? 'rechargePay' : 'pointPay'
  const entry = now.nowPaymentMethod.find((one) => one.key === key)
  // Chosen before, it paid as far as the other card went.
  const wentAllTheWay = entry && (!entry.value || entry.value === limitOf(checkout, key))
  return wentAllTheWay ? typeAmount(now, key, Math.min(formatAmount(entry.value + stillDue(now)), limitOf(now, key))) : now
}

export type Chosen = Pick<Snapshot, typeof choices[number]>

/** What `recount` needs of a checkout, and the amount that it was chosen for; never what is sold. */
const choices = [
  'sc_handleMoneyCount', 'nowPaymentMethod', 'discountRule', 'hyryxDiscountValue', 'selectCoupon', 'useCouponId',
  'zfkUseMainBalanceStatus', 'zfkUseMainIntegralStatus', 'roundingType', 'sc_rounding_amount', 'sc_real_payment_cash', 'sc_note', 'personnel_id',
  'printInvoiceStatus', 'useDiscountPoint',
] as const

/** What the cashier has chosen. */
export const choicesOf = (checkout: Chosen | Checkout) => Object.fromEntries(choices.map((name) => [name, checkout[name]])) as Chosen

/** Goes on from what was chosen, also when the sale costs something else by now: then the last payment takes what is left. */
export function chooseAgain(chosen: Chosen, sale: Sale, ...offer: [Settlement, StoreBaseConfig?, Kind?]): Checkout {
  if (chosen.sc_handleMoneyCount === formatAmount(sale.amount)) return payAsFarAsThere(recount(chosen, sale, ...offer))
  const { roundingType, nowPaymentMethod: entries } = chosen
  let now: Checkout
  try {
    now = recount({ ...chosen, ...unpaid, ...unrounded }, sale, ...offer)
  } catch (error) {
    throw error instanceof Refusal ? new Refusal(error.message, chooseAgain({ ...chosen, useCouponId: 0 }, sale, ...offer)) : error
  }
  if (roundingType === 'jiao' || roundingType === 'fen') now = round(now, roundingType)
  for (const entry of entries) {
    const { key, value } = entry
    const method = now.paymentMethodData.find((one) => one.key === key && one.show_status)
    if (!method || stillDue(now) <= 0) continue
    now = key === 'cashPay' ? addCash(now, chosen.sc_real_payment_cash) : addPayment(now, method)
    const isFixed = key !== 'cashPay' && entry !== entries.at(-1) && value < now.nowPaymentMethod.at(-1)!.value
    if (isFixed) now = typeAmount(now, key, value)
  }
  return now
}

/** Settles a sale again from what the server says now: only the choices are taken from before. */
export function recount(before: Chosen, sale: Sale, reply: Settlement, storeBaseConfig?: StoreBaseConfig, kind?: Kind) {
  const chosen = <Item extends { id: Id }>(list: Item[], id: unknown) =>
    list.find((item) => String(item.id) === String(id)) ?? ('' as const)
  // Cash takes the place of what was chosen last.
  const placeOf = ({ key }: PaymentEntry) => before.nowPaymentMethod.findIndex((one) => one.key === key)
  const offer = receive(openCheckout(sale, storeBaseConfig, kind), reply, kind)
  const checkout = chooseCoupon(offer, chosen(offer.couponList, before.useCouponId) || null)
  return derive({
    ...checkout,
    discountRule: chosen(offer.discount_rule_config, before.discountRule && before.discountRule.id),
    hyryxDiscountValue: chosen(offer.hyryxRuleData, before.hyryxDiscountValue && before.hyryxDiscountValue.id),
    zfkUseMainBalanceStatus: before.zfkUseMainBalanceStatus ?? 0,
    zfkUseMainIntegralStatus: before.zfkUseMainIntegralStatus ?? 0,
    roundingType: before.roundingType,
    sc_rounding_amount: formatAmount(before.sc_rounding_amount),
    sc_real_payment_cash: formatAmount(before.sc_real_payment_cash),
    nowPaymentMethod: offer.paymentMethodData.flatMap(({ key, name, channel, show_status }) => {
      const entry = before.nowPaymentMethod.find((one) => one.key === key)
      return entry && show_status ? [{ value: formatAmount(entry.value), name, key, channel }] : []
    }).sort((a, b) => placeOf(a) - placeOf(b)),
    sc_note: before.sc_note,
    personnel_id: chosen(offer.userInfoList, before.personnel_id) && before.personnel_id,
    printInvoiceStatus: before.printInvoiceStatus,
  })
}
