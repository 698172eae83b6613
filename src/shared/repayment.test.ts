/*
 * Checks `repaymentSums` against a table: the sum is rounded before the rate is applied, so 0.1
 * and 0.2 make 0.3, and the discount is what the payment leaves.
 */
import { expect, test } from 'vitest'
import { repaymentSums } from './repayment.ts'

test.each([
  ['two sales', ['100', '50.5'], 90, { due: 150.5, discount: 15.05, paid: 135.45 }],
  ['sales whose sum is no exact number', [0.1, 0.2], 100, { due: 0.3, discount: 0, paid: 0.3 }],
  ['cents', ['99.99'], 33, { due: 99.99, discount: 66.99, paid: 33 }],
  ['half a cent, which a purchase would round up', [0.1], 35, { due: 0.1, discount: 0.07, paid: 0.03 }],
  ['everything given as a discount', [200], 0, { due: 200, discount: 200, paid: 0 }],
])('%s', (_, amounts, rate, sums) => expect(repaymentSums(amounts, rate)).toEqual(sums))
