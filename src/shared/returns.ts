import { formatAmount } from './amount.ts'

export interface ReturnedLine {
  total: number
  quantity: number
  /** What came back before, and what was given back for it. */
  returned: number
  refunded: number
  returning: number
}

/** What each line of a document gives back. The discount on the whole document comes off; all returns together never give back more than was due. */
export function refunds(lines: ReturnedLine[], discount: number) {
  const sum = (of: (line: ReturnedLine) => number) => lines.reduce((total, line) => total + of(line), 0)
  const due = 1 - discount / sum(({ total }) => total)
  let left = formatAmount(sum(({ total, refunded }) => total - refunded) - discount)
  return lines.map(({ total, quantity, returned, refunded, returning }) => {
    const refund = Math.min(Math.max(formatAmount((total * due - refunded) * returning / (quantity - returned)), 0), left)
    left = formatAmount(left - refund)
    return refund
  })
}
