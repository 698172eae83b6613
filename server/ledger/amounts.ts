import { formatAmount, sumOf } from '#shared/amount.ts'
import { refuse } from '../kit/refuse.ts'

// Amounts and quantities are yuan and pieces outside the books, and whole hundredths in the tables.

/** Sums of larger amounts could not be read back exactly. */
export const largest = 1e8

export function hundredths(amount: number | undefined) {
  const exact = formatAmount(amount)
  return Math.abs(exact) < largest ? Math.round(exact * 100) : refuse('金额或数量过大')
}

export const yuan = (amount: unknown) => Number(amount) / 100

/** What lines come to. */
export const totalOf = (lines: readonly { total: number }[]) => sumOf(lines.map(({ total }) => total))

/** Splits a total by what the parts are worth. Those that cost nothing alone have a price in a package. */
export function sharesOf(total: number, worth: number[]) {
  const parts = worth.map((each) => each || 1e-6)
  const whole = parts.reduce((sum, each) => sum + each, 0)
  let [counted, shared] = [0, 0]
  return parts.map((part) => {
    counted += part
    const share = formatAmount(total * counted / whole - shared)
    shared = formatAmount(shared + share)
    return share
  })
}
