/*
 * Shortens an amount by the largest unit it exceeds, rounding before and after the division.
 */
import { formatAmount } from '#shared/amount.ts'

/**
 * Largest first, because find takes the first bound exceeded; exactly 10000 exceeds none and stays
 * whole.
 */
const bands = [
  [100_000_000, '亿'],
  [10_000_000, '千万'],
  [1_000_000, '百万'],
  [100_000, '十万'],
  [10_000, '万'],
] as const

/** A large amount in a few characters: 1.23 十万. */
export function shortAmount(value: unknown) {
  const amount = formatAmount(value)
  const band = bands.find(([bound]) => amount > bound)
  return band ? `${formatAmount(amount / band[0])} ${band[1]}` : String(amount)
}
