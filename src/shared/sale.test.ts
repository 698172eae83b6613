/*
 * Checks the sums of a sale on account against tables: those of a line, of the whole document, and
 * of money received later.
 */
import { expect, test } from 'vitest'
import { repaymentSums, saleLine, saleSums } from './sale.ts'

// In the last case 0.045 × 0.9 is 0.0405, so the total is 0.04. Rounding 0.045 to 0.05 first, as a
// purchase does, would end in 0.05.
test.each([
  [{ price: 9.99, quantity: 3, rate: 85 }, { total: 25.47, discount: 4.5, discountedPrice: 8.49 }],
  [{ price: 12.5, quantity: 1.5, rate: 100 }, { total: 18.75, discount: 0, discountedPrice: 12.5 }],
  [{ price: 8, quantity: 2, rate: 0 }, { total: 0, discount: 16, discountedPrice: 0 }],
  // Rounded once, at the end.
  [{ price: 0.09, quantity: 0.5, rate: 90 }, { total: 0.04, discount: 0, discountedPrice: 0.08 }],
])('a line of $price × $quantity at $rate %', (line, sums) => expect(saleLine(line)).toEqual(sums))

// The payment is not cut to what is due: 150 for 100 leaves -50 owed.
test.each([
  ['all is paid at once', 0.3, { rate: 100 }, { discount: 0, due: 0.3, paid: 0.3, owed: 0 }],
  ['nothing is paid', 25.47, { rate: 85, paid: 0 }, { discount: 3.82, due: 21.65, paid: 0, owed: 21.65 }],
  ['more is paid than is due', 100, { rate: 100, paid: 150 }, { discount: 0, due: 100, paid: 150, owed: -50 }],
])('a sale of which %s', (_, subtotal, header, sums) => expect(saleSums(subtotal, header)).toEqual(sums))

// 0.1 at 35 % gives 0.03, because the rate is divided by 100 first.
test.each([
  ['two sales', ['100', '50.5'], 90, { due: 150.5, discount: 15.05, paid: 135.45 }],
  ['sales whose sum is no exact number', [0.1, 0.2], 100, { due: 0.3, discount: 0, paid: 0.3 }],
  ['cents', ['99.99'], 33, { due: 99.99, discount: 66.99, paid: 33 }],
  ['half a cent, which a purchase would round up', [0.1], 35, { due: 0.1, discount: 0.07, paid: 0.03 }],
  ['everything given as a discount', [200], 0, { due: 200, discount: 200, paid: 0 }],
])('money received for %s', (_, amounts, rate, sums) => expect(repaymentSums(amounts, rate)).toEqual(sums))
