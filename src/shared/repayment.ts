import { formatAmount } from './amount.ts'

/** What a customer pays of what is due, in all or for each sale. What a supplier is paid is rounded otherwise. The rate is a whole percent; 100 is no discount. */
export function repaymentSums(amounts: readonly unknown[], rate: number) {
  const due = formatAmount(amounts.reduce<number>((sum, amount) => sum + formatAmount(amount), 0))
  const paid = formatAmount(due * (rate / 100))
  return { due, discount: formatAmount(due - paid), paid }
}
