import { expect, test } from 'vitest'
import { saleLine, saleSums } from './sale.ts'

test.each([
  [{ price: 9.99, quantity: 3, rate: 85 }, { total: 25.47, discount: 4.5, discountedPrice: 8.49 }],
  [{ price: 12.5, quantity: 1.5, rate: 100 }, { total: 18.75, discount: 0, discountedPrice: 12.5 }],
  [{ price: 8, quantity: 2, rate: 0 }, { total: 0, discount: 16, discountedPrice: 0 }],
  // Rounded once, at the end.
  [{ price: 0.09, quantity: 0.5, rate: 90 }, { total: 0.04, discount: 0, discountedPrice: 0.08 }],
])('a line of $price × $quantity at $rate %', (line, sums) => expect(saleLine(line)).toEqual(sums))

test.each([
  ['all is paid at once', 0.3, { rate: 100 }, { discount: 0, due: 0.3, paid: 0.3, owed: 0 }],
  ['nothing is paid', 25.47, { rate: 85, paid: 0 }, { discount: 3.82, due: 21.65, paid: 0, owed: 21.65 }],
  ['more is paid than is due', 100, { rate: 100, paid: 150 }, { discount: 0, due: 100, paid: 150, owed: -50 }],
])('a sale of which %s', (_, subtotal, header, sums) => expect(saleSums(subtotal, header)).toEqual(sums))
