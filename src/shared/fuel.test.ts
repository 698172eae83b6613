/*
 * Runs priceFuel on each kind of price; only the fields that a case names are compared.
 */
import { expect, test } from 'vitest'
import { priceFuel } from './fuel.ts'

// In the first case 200 / 7.50 gives 26.67 litres, which cost 192.02 at 7.20. Of the difference of
// 7.98 only 7 is let off, so 193 is due.
test.each([
  ['a price a litre, its discount cut to whole yuan', 200, { nowPriceTpe: 1, owk_price: '7.50', sellingPrice: '7.20', pointRebate: 1 }, { litres: 26.67, discount: 7, payable: 193, points: 193 }],
  ['the uniform price, whose litres were rounded', 100, { nowPriceTpe: '1', owk_price: 7.77, sellingPrice: '7.77', pointRebate: 0 }, { litres: 12.87, discount: 0, payable: 100, points: 0 }],
  ['a rate', 300, { nowPriceTpe: 2, owk_price: 8, sellingPrice: 95, pointRebate: 50 }, { own: 0.95, discount: 15, payable: 285, points: 142.5 }],
  ['a discount of 7 that binary numbers take for 6.99', 69.96, { nowPriceTpe: 2, owk_price: 8, sellingPrice: 90, pointRebate: 0 }, { discount: 7, payable: 62.96 }],
  ['neither', 50, { nowPriceTpe: 0, owk_price: 8, sellingPrice: 7, pointRebate: 1 }, { own: 0, discount: 0, payable: 50, points: 0 }],
])('%s', (_, pumped, price, sale) => {
  expect(priceFuel(pumped, price)).toMatchObject(sale)
})
