/*
 * Tries birthdayWithin with days, weeks and months by both calendars, above all where a month
 * lacks the day, a week crosses into the next month or a lunar month comes twice.
 */
import { expect, test } from 'vitest'
import { birthdayWithin } from './times.ts'

// 1 March 2027 is a Monday, so its week reaches 7 March, while 28 February still belongs to the
// week before.
test.each([
  ['day', '公历', 2, 29, '2028-02-29', true],
  ['day', '公历', 2, 29, '2028-02-28', false],
  ['day', '公历', 2, 29, '2027-02-28', true],
  ['week', '公历', 3, 1, '2027-02-28', false],
  ['week', '公历', 3, 7, '2027-03-01', true],
  ['month', '公历', 3, 31, '2027-03-01', true],
  // The mid-autumn festival.
  ['day', '农历', 8, 15, '2026-09-25', true],
  ['day', '农历', 8, 15, '2026-08-15', false],
  ['week', '农历', 8, 15, '2026-09-21', true],
  ['month', '农历', 8, 15, '2026-09-01', true],
  ['month', '农历', 8, 15, '2026-08-15', false],
  // The year ends with the 29th.
  ['day', '农历', 12, 30, '2026-02-16', true],
  // There are two sixth months.
  ['day', '农历', 6, 2, '2025-06-26', true],
  ['day', '农历', 6, 2, '2025-07-26', false],
])('the %s of a birthday by the calendar %s on %i-%i holds %s: %s', (span, calendar, month, day, date, expected) => {
  const member = { mem_memberBirthdayType: calendar === '农历' ? '2' : '1', mem_memberBirthdayMonth: String(month), mem_memberBirthdayDay: String(day) }
  // Without a zone the text is read as local time, by which birthdayWithin counts too.
  expect(birthdayWithin(member, span, new Date(`${date}T15:00`).getTime() / 1000)).toBe(expected)
})
