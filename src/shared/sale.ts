import { formatAmount } from './amount.ts'

// What a sale on account comes to. A purchase is rounded otherwise. Rates are whole percents of the price; 100 is no discount.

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
