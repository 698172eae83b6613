/** Cards, levels and packages that end at this second or later never end. */
export const NEVER = 2147457847

/** By the code of the unit in which time cards are worked out, from minutes to years. */
export const minutesIn: Record<string, number> = { 7: 1, 6: 60, 5: 1440, 4: 10080, 3: 43200, 2: 129600, 1: 525600 }

/** The second after a number of years (1), quarters (2), months (3), weeks (4) or days (5) by the calendar. */
export function after(second: number, number: number, unit: number) {
  const date = new Date(second * 1000)
  const months = { 1: 12, 2: 3, 3: 1 }[unit]
  if (months) {
    const day = date.getDate()
    date.setMonth(date.getMonth() + number * months)
    // The 31st of a shorter month is its last day.
    if (date.getDate() !== day) date.setDate(0)
  } else {
    date.setDate(date.getDate() + number * (unit === 4 ? 7 : 1))
  }
  return Math.min(Math.floor(date.getTime() / 1000), NEVER)
}
