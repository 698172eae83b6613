/** Cards, levels and packages that end at this second or later never end. */
export const NEVER = 2147457847

/** By the code of the unit in which time cards are worked out, from minutes to years. */
export const minutesIn: Record<string, number> = { 7: 1, 6: 60, 5: 1440, 4: 10080, 3: 43200, 2: 129600, 1: 525600 }
