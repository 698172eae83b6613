import { formatAmount, sumOf } from './amount.ts'

// What a sale on account comes to and what is paid for it. A purchase is rounded otherwise. Rates are whole percents of the price; 100 is no discount.

export function saleLine({ price, quantity, rate }: { price: number; quantity: number; rate: number }) {
  const total = formatAmount(quantity * price * (rate / 100))
  return { total, discount: formatAmount(quantity * price - total), discountedPrice: formatAmount(rate / 100 * price) }
}

/** A customer may pay more than is due at once; then less than nothing is owed. */
export function saleSums(subtotal: number, { rate, paid }: { rate: number; paid?: number }) {
  const due = formatAmount(subtotal * (rate / 100))
  const payment = paid ?? due
  return { discount: formatAmount(subtotal - due), due, paid: payment, owed: formatAmount(due - payment) }
}

/** What the customer pays later of what is due, in all or for each sale. */
export function repaymentSums(amounts: readonly unknown[], rate: number) {
  const due = sumOf(amounts)
  const paid = formatAmount(due * (rate / 100))
  return { due, discount: formatAmount(due - paid), paid }
}
