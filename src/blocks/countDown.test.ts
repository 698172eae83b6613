/*
 * Runs splitTime over a table of durations and unit counts and compares the padded texts.
 */
import { expect, test } from 'vitest'
import { splitTime } from './countDown.ts'

const HOUR = 3_600_000

// 93,661.999 seconds lose their fraction and become 1 day, 2 hours, 1 minute and 1 second.
test.each([
  [26 * HOUR + 61_999, 4, ['01', '02', '01', '01']],
  [26 * HOUR + 61_999, 3, ['26', '01', '01']],
  [26 * HOUR + 61_999, 2, ['1561', '01']],
  [26 * HOUR + 61_999, 1, ['93661']],
  [2400 * HOUR, 4, ['100', '00', '00', '00']],
  [0, 2, ['00', '00']],
])('splits %i ms into %i units', (milliseconds, units, expected) => {
  expect(splitTime(milliseconds, units)).toEqual(expected)
})
