import type { OilPrice } from '#store/serviceOilconsume.ts'
import { formatAmount } from './amount.ts'

export type FuelSale = ReturnType<typeof priceFuel>

/** What a customer pays for the amount that the pump shows. */
export function priceFuel(pumped: number, price: Pick<OilPrice, 'nowPriceTpe' | 'owk_price' | 'sellingPrice' | 'pointRebate'>) {
  const uniform = formatAmount(price.owk_price)
  const litres = uniform && formatAmount(pumped / uniform)
  // A price a litre is sent as it is, a rate with its points in hundredths; any other kind means neither.
  const scale = { 1: 1, 2: 100 }[Number(price.nowPriceTpe)]
  const own = scale ? formatAmount(formatAmount(price.sellingPrice) / scale) : 0
  const pointRatio = scale ? formatAmount(formatAmount(price.pointRebate) / scale) : 0

  const charged = scale === 100 ? pumped * own : own && own !== uniform ? litres * own : pumped
  // Only whole yuan are let off.
  const discount = Math.trunc(formatAmount(pumped - formatAmount(charged)))
  const payable = formatAmount(pumped - discount)
  return { uniform, litres, own, discount, payable, pointRatio, points: formatAmount(payable * pointRatio) }
}
