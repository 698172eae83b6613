import { formatAmount } from '#shared/amount.ts'
import { storeUnits } from '#blocks/units.ts'
import type { DiscountRule } from '#store/components.ts'

export function ruleText({ ic_discount_ratio, ic_integral_ratio }: DiscountRule) {
  const { money, points } = storeUnits()
  return `折扣: ${formatAmount(ic_discount_ratio)} 折 ，${points}比例: 1${money} =${formatAmount(ic_integral_ratio)}${points}`
}
