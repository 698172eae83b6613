/*
 * Checks the sums of a purchase against tables: those of a line, of the whole document, and of
 * what the supplier is paid later.
 */
import { expect, test } from 'vitest'
import { paymentSums, purchaseLine, purchaseSums } from './purchase.ts'

// In the second case 0.99 halved is 0.495, which goes up to 0.5 and leaves 0.49 as discount. Three
// times the discounted price of 0.17 would be 0.51, so the total must not be derived from it.
test.each([
  [{ price: 9.99, quantity: 3, rate: 85 }, { total: 25.47, discount: 4.5, discountedPrice: 8.49 }],
  [{ price: 0.33, quantity: 3, rate: 50 }, { total: 0.5, discount: 0.49, discountedPrice: 0.17 }],
  [{ price: 12.5, quantity: 2, rate: 100 }, { total: 25, discount: 0, discountedPrice: 12.5 }],
  // The price of them all is rounded before the discount.
  [{ price: 0.09, quantity: 0.5, rate: 90 }, { total: 0.05, discount: 0, discountedPrice: 0.08 }],
])('a line of $price × $quantity at $rate %', (line, sums) => expect(purchaseLine(line)).toEqual(sums))

// A missing `paid` means all that is due, while 0 stays 0.
test.each([
  ['all is paid at once', 25.47, { rate: 85 }, { discount: 3.82, due: 21.65, paid: 21.65, owed: 0 }],
  ['a part is paid', 100, { rate: 100, paid: 30 }, { discount: 0, due: 100, paid: 30, owed: 70 }],
  ['nothing is paid', 100, { rate: 90, paid: 0 }, { discount: 10, due: 90, paid: 0, owed: 90 }],
  ['more than is due is typed', 100, { rate: 90, paid: 150 }, { discount: 10, due: 90, paid: 90, owed: 0 }],
])('a purchase of which %s', (_, subtotal, header, sums) => expect(purchaseSums(subtotal, header)).toEqual(sums))

// 0.1 at 35 % gives 0.04, because the amount is multiplied by 35 before it is divided by 100.
test.each([
  ['a discount', ['33.33'], 90, { due: 33.33, discount: 3.33, paid: 30 }],
  ['several purchases, one of them not typed yet', ['50.10', '.5', ' 30 ', ''], 85, { due: 80.6, discount: 12.09, paid: 68.51 }],
  ['half a cent, which goes up', ['0.01'], 50, { due: 0.01, discount: 0, paid: 0.01 }],
  ['another one, which a sale would round down', [0.1], 35, { due: 0.1, discount: 0.06, paid: 0.04 }],
  ['everything given as a discount', [80], 0, { due: 80, discount: 80, paid: 0 }],
])('a payment of %s', (_, amounts, rate, sums) => expect(paymentSums(amounts, rate)).toEqual(sums))
