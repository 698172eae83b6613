/*
 * Checks which calendar day dayOf gives a moment.
 */
import { expect, test } from 'vitest'
import { dayOf } from './dayTimes.ts'

test('a time that is listed after a later one belongs to the night that follows, unless the shop has long been open again', () => {
  const dayAt = (hour: number, minute: number, times: string[]) => new Date(dayOf(new Date(2026, 4, 2, hour, minute).getTime() / 1000, times) * 1000).getDate()
  const late = ['18:00', '23:30', '00:30', '01:00']
  // Both 00:30 and 01:00 follow 23:30 in the list, so the night lasts through 01:00 and 01:01 is
  // the new day.
  expect([dayAt(0, 10, late), dayAt(1, 0, late), dayAt(1, 1, late), dayAt(23, 30, late)]).toEqual([1, 1, 2, 2])
  // 10:00 follows a later time, too, but is past MORNING.
  expect([dayAt(0, 30, ['00:30', '18:00']), dayAt(10, 0, ['18:00', '10:00']), dayAt(0, 30, [])]).toEqual([2, 2, 2])
})
