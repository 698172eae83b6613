import { formatAmount, sumOf } from './amount.ts'

// What a purchase comes to and what is paid for it. A sale on account is rounded otherwise. Rates are whole percents of the price; 100 is no discount.

export function purchaseLine({ price, quantity, rate }: { price: number; quantity: number; rate: number }) {
  const gross = formatAmount(price * quantity)
  const total = formatAmount(gross * (0.01 * rate))
  return { total, discount: formatAmount(gross - total), discountedPrice: formatAmount(price * (0.01 * rate)) }
}

/** At most what is due is paid at once; unless said otherwise, all of it. */
export function purchaseSums(subtotal: number, { rate, paid }: { rate: number; paid?: number }) {
  const discount = formatAmount(subtotal - subtotal * (0.01 * rate))
  const due = formatAmount(subtotal - discount)
  const payment = Math.min(paid ?? due, due)
  return { discount, due, paid: payment, owed: formatAmount(due - payment) }
}

/** What the supplier is paid later of what is due, in all or for each purchase. */
export function paymentSums(amounts: readonly unknown[], rate: number) {
  const due = sumOf(amounts)
  const paid = formatAmount(due * rate / 100)
  return { due, discount: formatAmount(due - paid), paid }
}
