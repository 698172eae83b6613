/*
 * Checks what `refunds` gives back per line, with earlier returns and a document discount.
 */
import { expect, test } from 'vitest'
import { refunds } from './returns.ts'

const line = (total: number, quantity: number, returning: number, returned = 0, refunded = 0) => ({ total, quantity, returning, returned, refunded })

// Two lines of 0.55 less 0.11 leave 0.99. Each share is 0.495, so the first gets 0.5 and the
// second the 0.49 still left.
test.each<[string, Parameters<typeof refunds>, number[]]>([
  ['part of a line', [[line(49.95, 5, 2)], 0], [19.98]],
  ['the rest of it', [[line(49.95, 5, 3, 2, 19.98)], 0], [29.97]],
  ['thirds, which leave a cent to the last', [[line(10, 3, 1, 2, 6.66)], 0], [3.34]],
  ['a line of a document with a discount', [[line(60, 4, 1), line(40, 1, 0)], 10], [13.5, 0]],
  ['everything, though each line is rounded up', [[line(0.55, 1, 1), line(0.55, 1, 1)], 0.11], [0.5, 0.49]],
  ['what cost nothing', [[line(0, 2, 1)], 0], [0]],
  ['nothing, where all has come back', [[line(8, 1, 0, 1, 8)], 0], [0]],
])('%s', (_, [lines, discount], given) => expect(refunds(lines, discount)).toEqual(given))
