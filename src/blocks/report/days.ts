import { shopTime } from '#base/clock.ts'
import type { Days } from '#store/commonCharts.ts'
import { formatDate } from '../time.ts'

/** The day that is so many days ago, written YYYY-MM-DD. */
export function dayAgo(days: number) {
  const date = new Date(shopTime() * 1000)
  date.setDate(date.getDate() - days)
  return formatDate(date.getTime() / 1000)
}

/** The last days before today, or with 0 today. */
export const daysBack = (number: number): Days => ({ startTime: dayAgo(number), endTime: dayAgo(number && 1) })
