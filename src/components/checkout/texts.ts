import { formatAmount } from '#shared/amount.ts'
import { otherCosts } from '#shared/checkout.ts'
import { keepsNumbers } from '#base/session.ts'
import { latestOf, type Payment } from '#base/unbooked.ts'
import { formatTime } from '#blocks/time.ts'
import { showMoney, storeUnits } from '#blocks/units.ts'
import type { DiscountRule } from '#store/components.ts'
import type { Fields } from '#store/operation.ts'

export function ruleText({ ic_discount_ratio, ic_integral_ratio }: DiscountRule) {
  const { money, points } = storeUnits()
  return `折扣: ${formatAmount(ic_discount_ratio)} 折 ，${points}比例: 1${money} =${formatAmount(ic_integral_ratio)}${points}`
}

/** What a sale costs in points and stored value beside the money; mostly nothing. */
export function otherCostsText(payload: Fields = {}) {
  const { points, money } = otherCosts(payload)
  const units = storeUnits()
  return [points && points + units.points, money && units.balance + showMoney(money)].filter(Boolean).join('、')
}

/** Whose payment it is, and at which table she sits. */
export function payerOf({ customer, at, payload }: Payment) {
  const isToday = new Date(at).toDateString() === new Date().toDateString()
  return [payload?.deskName, customer || '非会员', formatTime(at / 1000, isToday ? 'HH:mm' : 'MM-DD HH:mm')].filter(Boolean).join(' ')
}

export const waysText = (ways: { name: string; value: number }[]) => ways.map(({ name, value }) => `${name} ${showMoney(value)}`).join('、')

/** What is at stake, by way of paying: of a charge that nobody knows of, or that is to be given back, only the part charged by code. */
export function takenOf({ undecided, settledBy, result: { nowNeedPayCode: entry }, methods, chosen, amount, payload }: Payment) {
  if (undecided || settledBy) return `${entry.name} ${showMoney(entry.value)}`
  const others = otherCostsText(payload)
  return [waysText(chosen?.nowPaymentMethod ?? [{ name: methods, value: amount }]), others].filter(Boolean).join(' + ')
}

export const paymentText = (payment: Payment) => `${payerOf(payment)} ${takenOf(payment)}`

/** What the cashier is told of a sale: of a payment that is only promised, that what she sold comes with the money. */
export function doneText({ result, undecided, change }: Payment, done: string) {
  return [done, result.type === 0 && !undecided && '到账后自动完成', change && `找零 ${showMoney(change)}`].filter(Boolean).join('，')
}

/** What the cashier is told while nobody knows whether there is a bill. */
export const lostBill = () => keepsNumbers()
  ? '服务器还没有回答，账单可能已经生成。重新入账不会重复记账。'
  : '服务器没有确认，账单可能已经生成。请先看单据列表，没有这笔账单再入账。'

/** Nobody knows whether there is a bill, and the server can't tell. */
export const mayBeBilled = (payment: Payment) => Boolean(latestOf(payment)?.asked) && !keepsNumbers()

/** What is wrong with a payment without a bill. */
export function stateOf(payment: Payment) {
  const { settledBy, refused, undecided } = payment
  if (settledBy) return undecided ? '可能重复' : '重复了'
  if (refused) return '没有成功'
  if (mayBeBilled(payment)) return '可能已入账'
  return undecided ? '还没有结果' : '还没有入账'
}
