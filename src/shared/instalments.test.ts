/*
 * Checks that the last part evens out the rounding, upwards or downwards, even to 0.
 */
import { expect, test } from 'vitest'
import { instalments } from './instalments.ts'

test.each([
  [20, 3, [6.67, 6.67, 6.66]],
  [10, 3, [3.33, 3.33, 3.34]],
  [0.02, 3, [0.01, 0.01, 0]],
  [30, 1, [30]],
])('%d in %d', (gift, count, parts) => expect(instalments(gift, count)).toEqual(parts))
