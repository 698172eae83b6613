/*
 * Works out what a recharge costs and gives, from typed amounts or from a package, and credits the
 * later parts of a package's gifts as they fall due. rechargeSale hands the checkout the first
 * part of each gift and, where a gift is split, a plan of instalments. The handler passed to
 * whenDue then books those parts one by one.
 */
import { formatAmount } from '#shared/amount.ts'
import { instalments } from '#shared/instalments.ts'
import type { Cycle, RechargePackage } from '#store/rechargePackages.ts'
import type { Sold } from '../../checkout/scenes.ts'
import type { Context } from '../../http/serve.ts'
import type { Row } from '../../kit/database.ts'
import { whenDue } from '../../kit/due.ts'
import { amount, whole } from '../../kit/input.ts'
import { findRecord, type Fields } from '../../kit/records.ts'
import { refuse } from '../../kit/refuse.ts'
import { after } from '../../kit/times.ts'
import type { Instalment } from '../../ledger/booking.ts'
import { openLedger } from '../../ledger/ledger.ts'

/**
 * The keys have to match Cycle, 'moth' included; the numbers are what after() takes as its unit, 5
 * for days.
 */
const units: Record<Cycle, number> = { year: 1, season: 2, moth: 3, week: 4, day: 5 }

export const mostInstalments = 1000

/** Whether a recharge package is within its time. */
export const isRunning = ({ rp_start_time: start, rp_end_time: end }: RechargePackage, now: number) => Number(start) <= now && now < Number(end)

/** What a recharge package gives, at equal intervals. The first part is credited with the recharge. */
function instalmentsOf(offer: RechargePackage, account: 'money' | 'points', now: number): Instalment[] {
  // Empty, zero, negative or unreadable counts give 1, fractions are cut off and the limit holds:
  // 2.9 gives 2, 5000 gives 1000.
  const total = Math.min(Math.max(Math.floor(Number(offer[`rp_return_give_${account}_phase`])) || 1, 1), mostInstalments)
  const interval = Number(offer[`rp_give_${account}_rule_number`]) || 1
  // With an interval of 2 and three parts, they fall due 0, 2 and 4 units after now.
  return instalments(formatAmount(offer[`rp_give_${account}`]), total).map((amount, index) => ({
    account, total, amount, number: index + 1,
    due: after(now, interval * index, units[offer[`rp_give_${account}_rule_cycle`] ?? 'day'] ?? 5),
  }))
}

// Setting credited takes the row out of the condition, so it has to succeed or fail together with
// the booking; otherwise a part could be given twice.
whenDue('instalments', 'credited IS NULL', ({ id, bill, account, amount, number, total }, db, now) => {
  const { code, store, operator, member, card, name }: Row = db.sql.get`SELECT * FROM bills WHERE id = ${bill}`!
  const ledger = openLedger(db, { store, account: { id: operator }, now })
  // The row holds hundredths, the ledger takes whole units: 1050 is booked as 10.5.
  const gift = [{ amount: amount / 100, note: `${code} 第${number}/${total}期` }]
  const credited = ledger.book({ kind: 'instalment', origin: bill, member: { id: member, card, name }, [account]: gift })
  db.sql.run`UPDATE instalments SET credited = ${credited.id} WHERE id = ${id}`
})

const credited = (paid: number, given: number) => [{ amount: paid, bought: true }, { amount: given, note: '充值赠送' }]

/** Recharges a typed amount with typed gifts, or what a package says. */
export function rechargeSale({ packageData_id, rechargeGiveMoney, rechargeGivePoint, parts }: Fields, { db, now }: Context, _: unknown, asked: number): Sold {
  const chosen = whole(packageData_id)
  if (!chosen) {
    // Put as a negation so that NaN is refused along with zero and negative amounts.
    if (!(asked > 0)) refuse('请输入正确的金额')
    return { due: asked, money: credited(asked, amount(rechargeGiveMoney)), points: [{ amount: amount(rechargeGivePoint), note: '充值赠送' }] }
  }
  const offer = findRecord(db, 'rechargePackage', chosen)
  if (!offer || String(offer.rp_status) !== '1' || !isRunning(offer, now)) refuse('该充值套餐已停止，请重新选择')
  // The customer has been told what the page showed.
  const isOther = (shown: unknown, given: unknown) => shown !== undefined && formatAmount(shown) !== formatAmount(given)
  // Both phases are compared as one string, such as '3,1'. A caller that sends no parts skips this
  // check.
  const comesLater = parts !== undefined && String(parts) !== String([offer.rp_return_give_money_phase, offer.rp_return_give_points_phase])
  if (isOther(rechargeGiveMoney, offer.rp_give_money) || isOther(rechargeGivePoint, offer.rp_give_points) || comesLater) refuse('该充值套餐的赠送已变化，请重新选择')
  const paid = formatAmount(offer.rp_money)
  const money = instalmentsOf(offer, 'money', now)
  const points = instalmentsOf(offer, 'points', now)
  // One split gift is enough to put both in the plan: money in 12 parts and points in 1 make 13
  // rows, the first parts included.
  const isSplit = money.length > 1 || points.length > 1
  return {
    due: paid,
    money: credited(paid, money[0]!.amount),
    points: [{ amount: points[0]!.amount, note: '充值赠送' }],
    instalments: isSplit ? [...money, ...points] : [],
    data: { package: { id: offer.id, name: offer.rp_name } },
  }
}
