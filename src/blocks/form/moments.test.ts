/*
 * Feeds readMoment with texts as people type them, for each kind of field, and compares the
 * written form or undefined.
 */
import { expect, test } from 'vitest'
import { readMoment } from './moments.ts'

test.each([
  ['2027 01 31', '2027-01-31 00:00'],
  ['20270131', '2027-01-31 00:00'],
  ['2027-1-3 8:05', '2027-01-03 08:05'],
  ['2027-01-31T08:30:59', '2027-01-31 08:30'],
  ['202701310830', '2027-01-31 08:30'],
  ['20270131 0830', '2027-01-31 08:30'],
  [' ２０２７年１月３１日 ８：３０ ', '2027-01-31 08:30'],
  ['2028/2/29 8点', '2028-02-29 08:00'],
  ['', ''],
])('reads %j', (text, moment) => {
  expect(readMoment(text, 'datetime-local')).toBe(moment)
  // The first ten characters are the day; an empty text stays empty.
  expect(readMoment(text, 'date')).toBe(moment.slice(0, 10))
})

test.each([
  '2027', '2027 01', '202701', '27 03 31', '90 05 01', '2027-2-30', '2027-13-01', '0207-01-31', '2027-01-31 24:00', '2027-01-31 8:3', '2027-01-31 8:', '2027-01-31 下午3:00',
  '2027-01-311', '明天',
])('takes %j for no moment', (text) => {
  // A wrong time spoils a plain date as well, because readMoment reads what follows the day
  // whatever the kind.
  expect([readMoment(text, 'datetime-local'), readMoment(text, 'date')]).toEqual([undefined, undefined])
})

test('an end without a time is the last minute of its day', () => {
  expect(readMoment('2027 01 31', 'datetime-local', true)).toBe('2027-01-31 23:59')
  expect(readMoment('2027 01 31 08:00', 'datetime-local', true)).toBe('2027-01-31 08:00')
})

// In 830 the pattern first takes 83 as the hour, finds no two digits for the minutes, and falls
// back to 8 and 30.
test.each([['8:30', '08:30'], ['0830', '08:30'], ['830', '08:30'], ['8', '08:00'], ['８：３０', '08:30'], ['25:00', undefined], ['8:', undefined], ['8:5', undefined]])('reads the time %j', (text, time) => {
  expect(readMoment(text, 'time')).toBe(time)
})
