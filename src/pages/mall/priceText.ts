import { formatAmount } from '#shared/amount.ts'
import { showMoney } from '#blocks/units.ts'
import { otherCostsText } from '#components/checkout/texts.ts'
import type { ExchangePrice } from '#store/jfExchange.ts'

/** What is paid together: ¥20 + 200积分、储值¥5. */
export function priceText({ price, point, saving }: ExchangePrice) {
  const others = otherCostsText({ usePointsExchangePoint: point, usePointsExchangeMoney: saving })
  return [(formatAmount(price) > 0 || !others) && showMoney(price), others].filter(Boolean).join(' + ')
}
