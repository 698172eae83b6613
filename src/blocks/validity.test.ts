/*
 * Checks the wording of validity periods and use limits with the clock held at 1 June 2026, so
 * that an end in January 2026 reads as expired and one in December does not. Kinds come both as
 * numbers and as numeric strings, because the tables under test are looked up by the string form
 * and must treat both alike.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { countPackageValidity, couponValidity, expiry, levelValidity, useLimit, useRule } from './validity.ts'

/**
 * A date with a time but no zone is parsed as local midnight, whereas the bare date would be
 * midnight in UTC.
 */
const day = (date: string) => new Date(`${date}T00:00`).getTime() / 1000

beforeEach(() => {
  vi.setSystemTime('2026-06-01')
  return () => vi.useRealTimers()
})

// For kind 3 the start is a count and the end picks the unit: '6' and '3' give six months, while 9
// names no unit and leaves only the number.
test.each([
  [1, 0, 0, '永久有效'],
  ['2', day('2025-01-01'), day('2026-01-01'), '从 2025-01-01 到 2026-01-01有效（已过期）'],
  ['2', day('2026-01-01'), day('2026-12-31'), '从 2026-01-01 到 2026-12-31有效'],
  [3, '6', '3', '领取后6月内有效'],
  [3, 6, 9, '领取后6内有效'],
  // A level that is not sold has no dates.
  ['2', undefined, undefined, ''],
  [undefined, 0, 0, ''],
])('level of kind %s, %s to %s', (mcl_time_type, mcl_start_time, mcl_end_time, text) => {
  expect(levelValidity({ mcl_time_type: mcl_time_type!, mcl_start_time: mcl_start_time!, mcl_end_time: mcl_end_time! })).toBe(text)
})

// Here 2 is a period and 3 a pair of dates, the reverse of levels.
test('packages number their kinds in an order of their own', () => {
  expect(countPackageValidity({ grp_timeType: '2', grp_startTime: 2, grp_endTime: 2 }, { after: '购买后' })).toBe('购买后2季度内有效')
  expect(countPackageValidity({ grp_timeType: 3, grp_startTime: day('2026-01-01'), grp_endTime: day('2026-12-31') })).toBe('2026-01-01 至 2026-12-31')
})

test('coupons', () => {
  const coupon = { cou_startTime: day('2026-01-01'), cou_endTime: day('2026-12-31'), cou_startDay: 7, cou_endDay: 5 }
  expect(couponValidity({ ...coupon, cou_dateType: 1 })).toBe('2026-01-01 00:00:00 至 2026-12-31 00:00:00')
  expect(couponValidity({ ...coupon, cou_dateType: 2 })).toBe('领取后7天内有效')
  expect(couponValidity({ ...coupon, cou_dateType: 2, cou_endDay: 2 })).toBe('领取后7季内有效')
})

// The limit itself already counts as endless; one second less is written as a date.
test('a card that never ends says so', () => {
  expect(expiry('2147457847')).toBe('永久有效')
  expect(expiry(2147457846)).toMatch(/^2038-01-/)
  expect(expiry(0)).toBe('')
})

test.each([[1, 3, '无限制'], ['2', 3, '使用限制为3次/年'], [6, '1', '使用限制为1次/天']])('use limit %s', (cycle, times, text) => {
  expect(useLimit(cycle, times)).toBe(text)
})

// An empty cycle falls back to the day, where useLimit would speak of no limit.
test.each([[1, 3, '不限制规定时间使用次数'], ['4', 2, '使用限制为每月可使用2次'], ['', 1, '使用限制为每天可使用1次']])('use rule %s', (cycle, times, text) => {
  expect(useRule(cycle, times)).toBe(text)
})
