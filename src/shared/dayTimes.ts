// The times at which one can be booked, in the order in which a store lists them.

/** When a new day begins for who is still up. */
const MORNING = '06:00'

/** Whether a time of day belongs to the evening before: up to the last time that is listed after a later one. */
export function isOfNight(time: string, times: string[]) {
  const ofNight = times.filter((each, index) => each < MORNING && times.slice(0, index).some((other) => other > each))
  return ofNight.some((last) => time <= last)
}

/** The midnight at which the day began that a moment belongs to. */
export function dayOf(second: number, times: string[]) {
  const date = new Date(second * 1000)
  const time = [date.getHours(), date.getMinutes()].map((part) => String(part).padStart(2, '0')).join(':')
  return date.setHours(isOfNight(time, times) ? -24 : 0, 0, 0, 0) / 1000
}
