import { formatAmount } from './amount.ts'

/** A gift in equal parts; what rounding leaves over or takes too much is the last one's. */
export function instalments(gift: number, count: number) {
  let left = gift
  return Array.from({ length: count }, (_, index) => {
    const part = index + 1 < count ? Math.min(formatAmount(gift / count), left) : left
    left = formatAmount(left - part)
    return part
  })
}
