/*
 * Plays the server's answers to the clock module while the device's clock is faked, and checks the
 * two times it then tells. All hours count from the same noon, at which the server mostly writes,
 * so a right result is near 0 however wrong the device is.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'

const hour = 3_600_000
const noon = Date.parse('2027-01-01T12:00:00Z')

beforeEach(() => {
  // The offset lives in the module. Without this, the import in `clockAfter` would bring along the
  // offset of the row before.
  vi.resetModules()
  vi.useFakeTimers()
})
afterEach(() => vi.useRealTimers())

/** Whole hours after noon: when an answer was asked for and came by the device's clock, and when it was written by the server's. */
async function clockAfter(...answers: [asked: number, came: number, written?: number][]) {
  const clock = await import('./clock.ts')
  for (const [asked, came, written] of answers) {
    vi.setSystemTime(noon + came * hour)
    clock.setClock(written === undefined ? null : new Date(noon + written * hour).toUTCString(), noon + asked * hour)
  }
  return { time: (clock.now() * 1000 - noon) / hour, shop: (clock.shopTime() * 1000 - noon) / hour }
}

test.each([
  ['a clock that is right', [[0, 0, 0]], 0, 0],
  ['one that is a day behind', [[-24, -24, 0]], 0, 0],
  ['one that is two days ahead', [[48, 48, 0]], 0, 0],
  ['one that began anew with an empty battery', [[-100_003, -100_003, 0]], 0, 0],
  ['one that was set by hand in a time zone far away', [[16, 16, 0]], 0, 16],
  ['an answer that waited while the device slept', [[0, 9, 0]], 9, 9],
  ['a clock that was put right', [[1, 1, 0], [0, 0, 0]], 0, 0],
  ['an answer that tells no time', [[1, 1]], 1, 1],
] as const)('%s', async (_, answers, time, shop) => {
  const clock = await clockAfter(...answers as unknown as [number, number, number?][])
  // Two digits allow 18 seconds. A clock 48 hours ahead is put right to within one second, since
  // an answer may have been written late in its second.
  expect(clock.time).toBeCloseTo(time, 2)
  expect(clock.shop).toBeCloseTo(shop, 2)
})
