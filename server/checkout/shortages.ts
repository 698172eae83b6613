import { formatAmount } from '#shared/amount.ts'
import { paymentMethods } from '#shared/paymentMethods.ts'
import type { Context } from '../http/serve.ts'
import type { Booking, Change, Payment } from '../ledger/booking.ts'
import { couponsToUse } from '../ledger/coupons.ts'
import { stockOf } from '../ledger/stock.ts'

/** What a member is given for paying, and for which of her payments. */
export type Earned = Change & { earnedBy?: keyof typeof payers }

const payers = {
  all: () => true,
  money: (key: string) => key !== 'pointPay',
  balance: (key: string) => key === 'rechargePay',
}

const isIncome = ({ key, value }: Payment) => value > 0 && paymentMethods.some((method) => method.key === key && method.income)

/**
 * What is paid for is billed, even when something that the customer was promised has gone elsewhere meanwhile: the shop
 * bears what is missing, and the bill says it. Whoever has handed over no money yet can be refused stored value, points
 * and coupons instead.
 */
export function asFarAsLeft(booking: Booking, context: Context): Booking {
  const { payments = [], member, usedCoupon, rounding = 0 } = booking
  const [stock, missing] = stockLeft(booking, context)
  const notes: unknown[] = [booking.note, missing.length && `库存不足：${missing.join('、')}`]
  const note = () => notes.filter(Boolean).join(' ')
  if (!member || !payments.some(isIncome)) return { ...booking, stock, note: note() }

  const taken = payments.map((payment) => purseLeft(payment, member.id, context))
  const short = formatAmount(payments.reduce((sum, { value }, index) => sum + value - taken[index]!.value, 0))
  const coupon = couponsToUse(context.db, member.id, context.now).find(({ id }) => id === usedCoupon)?.id
  notes.push(short && `储值或积分不足，少收${short}`, usedCoupon !== coupon && '优惠券已在别处使用或过期')

  const paid = (by: Payment[], earnedBy: keyof typeof payers) => by.reduce((sum, { key, value }) => sum + (payers[earnedBy](key) ? value : 0), 0)
  const earned = (changes: Booking['points']) => typeof changes === 'number' ? changes : changes?.map((change: Earned) => {
    const { amount, earnedBy } = change
    return earnedBy && amount ? { ...change, amount: formatAmount(amount * paid(taken, earnedBy) / paid(payments, earnedBy)) } : change
  })
  return {
    ...booking, stock, payments: taken, rounding: formatAmount(rounding + short), usedCoupon: coupon, note: note(),
    points: earned(booking.points), growth: earned(booking.growth),
  }
}

function stockLeft({ stock = [] }: Booking, { db, store }: Context) {
  const missing: string[] = []
  const taken = stock.map((piece) => {
    const { name, goods, specification, amount } = piece
    const short = Math.max(formatAmount(-amount - stockOf(db, store, goods, specification)), 0)
    if (short) missing.push(`${name}缺${short}`)
    return { ...piece, amount: formatAmount(amount + short) }
  })
  return [taken, missing] as const
}

function purseLeft(payment: Payment, member: number, { db }: Context): Payment {
  const { key, value, points = 0 } = payment
  const left = db.sql.get`SELECT money / 100.0 money, points / 100.0 points FROM members WHERE id = ${member}`!
  if (key === 'rechargePay') return { ...payment, value: Math.min(value, Number(left.money)) }
  if (key !== 'pointPay' || points <= Number(left.points)) return payment
  return { ...payment, value: formatAmount(value * Number(left.points) / points), points: Number(left.points) }
}
