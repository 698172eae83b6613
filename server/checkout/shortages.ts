import { formatAmount } from '#shared/amount.ts'
import { paymentMethods } from '#shared/paymentMethods.ts'
import type { Context } from '../http/serve.ts'
import { refuse } from '../kit/refuse.ts'
import type { Booking, Change, Payment } from '../ledger/booking.ts'
import { couponsToUse } from '../ledger/coupons.ts'
import { kinds } from '../ledger/kinds.ts'
import { articleName, stockOf } from '../ledger/stock.ts'
import { loanTo, type Loan } from './mainCards.ts'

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
  const { lines, missing } = linesLeft(booking, context)
  const inStock = { ...booking, lines, note: joined(booking.note, missing.length && `库存不足：${missing.join('、')}`) }
  const { payments = [], member } = booking
  if (!member) return inStock
  const purses = openPurses(context, member.id, loanTo(member, context))
  if (payments.some(isIncome)) return paidAsFarAsLeft(inStock, member.id, purses, context)
  const isLent = (payment: Payment) => paymentLeft(payment, purses, member.id).value === payment.value
  return payments.every((payment) => !payment.from || isLent(payment)) ? inStock : refuse('主卡可用额度不足')
}

const joined = (...notes: unknown[]) => notes.filter(Boolean).join(' ')

/** With what the member still has of her stored value, points and coupon, and what she earns by that. */
function paidAsFarAsLeft(booking: Booking, member: number, purses: Purses, context: Context): Booking {
  const { payments = [], also, usedCoupon, rounding = 0 } = booking
  const price = also && { money: purses.take(member, 'money', also.money), points: purses.take(member, 'points', also.points) }
  const taken = payments.map((payment) => paymentLeft(payment, purses, member))
  const short = formatAmount(payments.reduce((sum, { value }, index) => sum + value - taken[index]!.value, 0))
  const coupon = couponsToUse(context.db, member, context.now).find(({ id }) => id === usedCoupon)?.id
  const note = joined(
    booking.note,
    short && `储值或积分不足，少收${short}`,
    price && (price.money !== (also.money ?? 0) || price.points !== (also.points ?? 0)) && `商城价格只收到储值${price.money}、积分${price.points}`,
    usedCoupon !== coupon && '优惠券已在别处使用或过期',
  )

  const paid = (by: Payment[], earnedBy: keyof typeof payers) => by.reduce((sum, { key, value }) => sum + (payers[earnedBy](key) ? value : 0), 0)
  const earned = (changes: Booking['points']) => typeof changes === 'number' ? changes : changes?.map((change: Earned) => {
    const { amount, earnedBy } = change
    return earnedBy && amount ? { ...change, amount: formatAmount(amount * paid(taken, earnedBy) / paid(payments, earnedBy)) } : change
  })
  return {
    ...booking, payments: taken, also: price, rounding: formatAmount(rounding + short), usedCoupon: coupon, note,
    points: earned(booking.points), growth: earned(booking.growth),
  }
}

/** The lines with as much as the shelf gives for them, and what it lacks. */
export function linesLeft({ kind, lines = [] }: Booking, { db, store }: Context) {
  const missing: string[] = []
  if (kinds[kind].stock !== 'out') return { lines, missing }
  const shelf = new Map<string, number>()
  const taken = lines.map((line) => {
    const { goods, specification = 0, quantity, moved = quantity } = line
    const article = `${goods} ${specification}`
    const held = shelf.get(article) ?? stockOf(db, store, goods, specification)
    const short = Math.max(formatAmount(moved - held), 0)
    if (short) missing.push(`${articleName(line)}缺${short}`)
    shelf.set(article, formatAmount(held - moved + short))
    return { ...line, moved: formatAmount(moved - short) }
  })
  return { lines: taken, missing }
}

/** Takes from a member's purse no more than it holds, and from that of another no more than she still lends, however often it is asked for. */
function openPurses({ db }: Context, own: number, loan?: Loan) {
  const purses = new Map<number, { money: number; points: number }>()
  /** Also that of a member who was deleted since she paid. */
  function read(member: number) {
    const { money, points } = db.sql.get`SELECT money / 100.0 money, points / 100.0 points FROM members WHERE id = ${member}` as { money: number; points: number }
    if (member === own) return { money, points }
    return loan?.from === member ? { money: Math.min(money, loan.money), points: Math.min(points, loan.points) } : { money: 0, points: 0 }
  }
  return {
    take(member: number, account: 'money' | 'points', wanted = 0) {
      const purse = purses.get(member) ?? read(member)
      purses.set(member, purse)
      const taken = Math.min(wanted, purse[account])
      purse[account] = formatAmount(purse[account] - taken)
      return taken
    },
  }
}

type Purses = ReturnType<typeof openPurses>

function paymentLeft(payment: Payment, purses: Purses, member: number): Payment {
  const { key, value, points = 0, from = member } = payment
  if (key === 'rechargePay') return { ...payment, value: purses.take(from, 'money', value) }
  if (key !== 'pointPay') return payment
  const left = purses.take(from, 'points', points)
  return left === points ? payment : { ...payment, value: formatAmount(value * left / points), points: left }
}
