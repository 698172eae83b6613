export { after } from '#shared/time.ts'

/** Midnight, in the time zone of the machine, before the given second. */
export function startOfDay(second: number) {
  return new Date(second * 1000).setHours(0, 0, 0, 0) / 1000
}

/** When the year (2), quarter (3), month (4), week (5) or else the day began that the second belongs to. */
export function startOfPeriod(second: number, period: number) {
  const date = new Date(startOfDay(second) * 1000)
  if (period === 5) date.setDate(date.getDate() - (date.getDay() + 6) % 7)
  const months = { 2: 12, 3: 3, 4: 1 }[period]
  if (months) date.setMonth(date.getMonth() - date.getMonth() % months, 1)
  return date.getTime() / 1000
}

function parts(second: number) {
  const date = new Date(second * 1000)
  return [date.getFullYear(), date.getMonth() + 1, date.getDate(), date.getHours(), date.getMinutes(), date.getSeconds()]
    .map((number) => String(number).padStart(2, '0'))
}

/** Such as 240531180509. */
export const billStamp = (second: number) => parts(second).join('').slice(2)

/** Such as 2024-05-31 18:05. */
export function dateTime(second: number) {
  const [year, month, day, hour, minute] = parts(second)
  return `${year}-${month}-${day} ${hour}:${minute}`
}

const lunar = new Intl.DateTimeFormat('en-u-ca-chinese', { month: 'numeric', day: 'numeric' })

/** By the calendar that somebody keeps her birthday by. A leap month of the Chinese one has no number: there are no birthdays in it. */
const monthAndDay = (date: Date, isLunar: boolean) => isLunar ? lunar.format(date).split('/').map(Number) : [date.getMonth() + 1, date.getDate()]

interface Birthday {
  mem_memberBirthdayType?: unknown
  mem_memberBirthdayMonth?: unknown
  mem_memberBirthdayDay?: unknown
}

/** Whether a member's birthday falls on this day, in this week (from Monday) or in this month. */
export function birthdayWithin({ mem_memberBirthdayType, mem_memberBirthdayMonth, mem_memberBirthdayDay }: Birthday, span: string, now: number) {
  const month = Number(mem_memberBirthdayMonth)
  const day = Number(mem_memberBirthdayDay)
  if (!month || !day) return false
  const first = new Date(span === 'month' ? startOfPeriod(now, 4) * 1000 : span === 'week' ? startOfPeriod(now, 5) * 1000 : now * 1000)
  const after = (days: number) => new Date(first.getFullYear(), first.getMonth(), first.getDate() + days)
  const length = span === 'month' ? new Date(first.getFullYear(), first.getMonth() + 1, 0).getDate() : span === 'week' ? 7 : 1
  const days = Array.from({ length: length + 1 }, (_, index) => monthAndDay(after(index), String(mem_memberBirthdayType) === '2'))
  // In a month without the day, the last one stands in.
  return days.slice(0, -1).some((each, index) => each[0] === month && (each[1] === day || each[1]! < day && days[index + 1]![0] !== month))
}
