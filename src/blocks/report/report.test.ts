/*
 * Checks which days `daysBack` gives and what `useReport` asks for after its filters change. The
 * second test holds the answers back and gives them out of order, to see which one the data keeps.
 */
import { nextTick } from 'vue'
import { afterEach, expect, test, vi } from 'vitest'
import type { Days } from '#store/commonCharts.ts'
import type { Reply } from '#store/operation.ts'
import { daysBack } from './days.ts'
import { useReport } from './report.ts'

afterEach(() => vi.useRealTimers())

test.each([
  ['2024-05-10', 0, '2024-05-10', '2024-05-10'],
  ['2024-05-10', 7, '2024-05-03', '2024-05-09'],
  ['2024-03-31', 30, '2024-03-01', '2024-03-30'],
  ['2024-03-01', 1, '2024-02-29', '2024-02-29'],
])('on %s the last %i days are %s to %s', (today, days, startTime, endTime) => {
  // Without a zone this is local time; so late, a date reckoned in UTC would be the next one west
  // of Greenwich.
  vi.useFakeTimers({ now: new Date(`${today}T23:30`) })
  expect(daysBack(days)).toEqual({ startTime, endTime })
})

interface Query extends Days {
  pageA: number
  pSizeA: number
  pageB: number
}

test('other days begin at the first pages, another page or size is that of its ranking, and the newest answer counts', async () => {
  const asked: Query[] = []
  const answers: (() => void)[] = []
  const { filters, data } = useReport((query: Query) => {
    asked.push(query)
    return new Promise<Reply<object>>((resolve) => answers.push(() => resolve({ code: 200, message: '', data: {} })))
  }, { pageA: 1, pSizeA: 10, pageB: 1 })

  for (const change of [{ pageA: 3, pageB: 2 }, { pageA: 1, pSizeA: 20 }, { startTime: '2024-01-01' }]) {
    Object.assign(filters, change)
    await nextTick()
  }
  // The new start day finds `pageB` at 2. It is first set back to 1, and only that change asks, so
  // there are four queries and not five.
  expect(asked.map(({ pageA, pSizeA, pageB }) => [pageA, pSizeA, pageB])).toEqual([[1, 10, 1], [3, 10, 2], [1, 20, 2], [1, 20, 1]])

  // The newest query is answered first; the older answer after it must not replace it.
  for (const late of [3, 1]) {
    answers[late]!()
    await new Promise((resolve) => setTimeout(resolve))
    expect(data.value?.asked).toEqual(asked[3])
  }
})
