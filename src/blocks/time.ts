import { shopTime } from '#base/clock.ts'

/** Shows Unix seconds in local time; nothing for no time. Masks are made of YYYY MM DD HH mm ss. */
export function formatTime(seconds: unknown, mask = 'YYYY-MM-DD HH:mm:ss') {
  const time = Number.parseInt(String(seconds), 10)
  if (!time) return ''
  const date = new Date(time * 1000)
  const parts: Record<string, number> = {
    YYYY: date.getFullYear(),
    MM: date.getMonth() + 1,
    DD: date.getDate(),
    HH: date.getHours(),
    mm: date.getMinutes(),
    ss: date.getSeconds(),
  }
  return mask.replace(/YYYY|MM|DD|HH|mm|ss/g, (part) => String(parts[part]).padStart(part.length, '0'))
}

/** To the minute, and with the year only when it isn't this one. */
export function shortTime(seconds: unknown) {
  const isThisYear = formatTime(seconds, 'YYYY') === formatTime(shopTime(), 'YYYY')
  return formatTime(seconds, isThisYear ? 'MM-DD HH:mm' : 'YYYY-MM-DD HH:mm')
}

export function formatDate(seconds: unknown) {
  return formatTime(seconds, 'YYYY-MM-DD')
}

/** An end is chosen to the minute, and that belongs to it. */
export const endOfMinute = (time: number) => time - time % 60 + 59

/** Unix seconds of a local time written "YYYY-MM-DD HH:mm"; undefined for an empty text. */
export function parseTime(text: string | undefined) {
  const time = Date.parse((text ?? '').trim().replace(' ', 'T').replace(/^(\d{4}-\d\d-\d\d)$/, '$1T00:00'))
  return Number.isNaN(time) ? undefined : Math.floor(time / 1000)
}
