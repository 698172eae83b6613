// Days and times as people write them.

export type MomentKind = 'date' | 'time' | 'datetime-local'

const day = /^(\d{4})(?:(\d\d)(\d\d)|[-/.年\s]+(\d\d?)[-/.月\s]+(\d\d?)日?)(?:[T\s]+|$|(?=\d{4}$))/
const time = /^(\d\d?)(?:[:时点\s]?(\d\d)分?|[时点])?(:\d\d)?$/

/**
 * Writes a moment as "2027-01-31 08:30", "2027-01-31" or "08:30"; undefined when it isn't whole, or there is no such day or time.
 * Without a time a day is meant from its beginning, as an end until its last minute.
 */
export function readMoment(text: string, kind: MomentKind, isEnd = false) {
  const written = text.normalize('NFKC').trim()
  if (!written) return ''
  if (kind === 'time') return readTime(written)
  const [start = '', year, ...monthAndDay] = day.exec(written) ?? []
  const date = [year, ...monthAndDay.filter(Boolean).map((part) => part!.padStart(2, '0'))].join('-')
  if (!year || year < '1900' || !isDay(date)) return
  const rest = written.slice(start.length)
  const clock = rest ? readTime(rest) : isEnd ? '23:59' : '00:00'
  return clock && (kind === 'date' ? date : `${date} ${clock}`)
}

function readTime(text: string) {
  const [, hour, minute = '00'] = time.exec(text) ?? []
  return hour && Number(hour) < 24 && Number(minute) < 60 ? `${hour.padStart(2, '0')}:${minute}` : undefined
}

/** 30 February would become a day in March. */
const isDay = (date: string) => new Date(`${date}T00:00Z`).toJSON()?.startsWith(date)
