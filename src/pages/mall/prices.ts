/*
 * Lists the parts of an exchange price above zero, money first, and joins them where one text is
 * wanted; where there are none, the money stands alone, so the list is never empty.
 */
import { formatAmount } from '#shared/amount.ts'
import { showMoney, storeUnits } from '#blocks/units.ts'
import type { ExchangePrice } from '#store/jfExchange.ts'

/** All that is paid together: ¥28, 500积分, 50储值. */
export function pricesOf({ price, point, saving }: ExchangePrice) {
  const { points, balance } = storeUnits()
  const others = [[point, points], [saving, balance]].flatMap(([amount, unit]) => formatAmount(amount) > 0 ? `${formatAmount(amount)}${unit}` : [])
  return formatAmount(price) > 0 || !others.length ? [showMoney(price), ...others] : others
}

export const priceText = (price: ExchangePrice) => pricesOf(price).join(' + ')
