/*
 * Checks `paymentSums` with amounts typed as text or given as numbers and a rate in percent: the
 * discount is whatever the rounded payment leaves of the sum due.
 */
import { expect, test } from 'vitest'
import { paymentSums } from './payment.ts'

test.each([
  ['a discount', ['33.33'], 90, { due: 33.33, discount: 3.33, paid: 30 }],
  ['several purchases, one of them not typed yet', ['50.10', '.5', ' 30 ', ''], 85, { due: 80.6, discount: 12.09, paid: 68.51 }],
  ['half a cent, which goes up', ['0.01'], 50, { due: 0.01, discount: 0, paid: 0.01 }],
  ['another one, which a sale would round down', [0.1], 35, { due: 0.1, discount: 0.06, paid: 0.04 }],
  ['everything given as a discount', [80], 0, { due: 80, discount: 80, paid: 0 }],
])('%s', (_, amounts, rate, sums) => expect(paymentSums(amounts, rate)).toEqual(sums))
