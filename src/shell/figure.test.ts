/*
 * Pins the strict lower bound of the bands, the rounding, and the 0 shown for unusable input.
 */
import { expect, test } from 'vitest'
import { shortAmount } from './figure.ts'

test.each([
  [123456, '1.23 十万'],
  [10000, '10000'],
  [10000.5, '1 万'],
  ['250000000', '2.5 亿'],
  [12.345, '12.35'],
  [-20000, '-20000'],
  [undefined, '0'],
  ['无', '0'],
])('%s is shown as %s', (value, text) => expect(shortAmount(value)).toBe(text))
