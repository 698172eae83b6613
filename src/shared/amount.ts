/** Rounds to hundredths, halves up; what is blank or not a number counts as 0. */
export function formatAmount(value: unknown): number {
  const amount = typeof value === 'number' ? value : Number.parseFloat(String(value ?? ''))
  return Number.isFinite(amount) ? Math.round(amount * 100) / 100 : 0
}

/** What amounts add up to. */
export const sumOf = (amounts: readonly unknown[]) => formatAmount(amounts.reduce<number>((sum, amount) => sum + formatAmount(amount), 0))

/** What somebody earns by an amount. Counted in cents: 1.5 % of 19 yuan is 28.5 of them, which 0.285 falls short of. */
export const earnedOf = (amount: number, percentage: unknown) => Math.round(Math.round(amount * 100) * Math.round(formatAmount(percentage) * 100) / 10_000) / 100

/** Whether a text is an amount as one types it: no zeros before it and two decimals at most. */
export function isAmount(text: unknown) {
  return /^(0|[1-9]\d*)(\.\d{1,2})?$/.test(String(text ?? ''))
}
