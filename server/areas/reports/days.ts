import type { Days } from '#store/commonCharts.ts'
import { text } from '../../kit/input.ts'
import { refuse } from '../../kit/refuse.ts'

export interface Day {
  label: string
  /** The first second, and the first of the next day. */
  start: number
  end: number
}

const most = 3 * 366

/** The days from the first to the last, both whole, as the server's clock has them. */
export function daysOf({ startTime, endTime }: Days): Day[] {
  const [first, last] = [dayOf(startTime), dayOf(endTime)]
  if (last < first) refuse('结束日期不得早于开始日期')
  const isOneYear = first.getFullYear() === last.getFullYear()
  const days: Day[] = []
  for (const day = first; day <= last;) {
    if (days.length === most) refuse('最多统计三年')
    const label = [day.getFullYear(), day.getMonth() + 1, day.getDate()].map((part) => String(part).padStart(2, '0')).slice(isOneYear ? 1 : 0).join('-')
    const start = day.getTime() / 1000
    day.setDate(day.getDate() + 1)
    days.push({ label, start, end: day.getTime() / 1000 })
  }
  return days
}

function dayOf(value: unknown) {
  const [, year, month, day] = (/^(\d{4})-(\d\d)-(\d\d)$/.exec(text(value, 10)) ?? refuse('请选择日期')).map(Number)
  return new Date(year!, month! - 1, day)
}
