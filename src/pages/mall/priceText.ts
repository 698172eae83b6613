/*
 * Builds one text from the parts of an exchange price above zero, joined with plus signs; where
 * there are none, the money is shown alone, so the text is never empty.
 */
import { formatAmount } from '#shared/amount.ts'
import { showMoney, storeUnits } from '#blocks/units.ts'
import type { ExchangePrice } from '#store/jfExchange.ts'

/** What is paid together: ¥20 + 200积分 + 50储值. */
export function priceText({ price, point, saving }: ExchangePrice) {
  const units = storeUnits()
  const others = ([[point, units.points], [saving, units.balance]] as const).flatMap(([amount, unit]) => formatAmount(amount) > 0 ? formatAmount(amount) + unit : [])
  return (formatAmount(price) > 0 || !others.length ? [showMoney(price), ...others] : others).join(' + ')
}
