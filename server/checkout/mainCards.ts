import { formatAmount } from '#shared/amount.ts'
import type { Context } from '../http/serve.ts'
import type { LedgerMember } from '../ledger/ledger.ts'
import { whyUnusable } from './customers.ts'
import { purseOf, otherSales, spentOf } from './holds.ts'

/** What a member may still use of another's stored value and points, whatever is there. */
export interface Loan {
  from: number
  money: number
  points: number
}

let loanOf: (member: Pick<LedgerMember, 'id'>, context: Context) => Loan | undefined = () => undefined

/** Lets a subject say whose card a member may pay with, and how far. */
export function whoLends(find: typeof loanOf) {
  loanOf = find
}

export const loanTo: typeof loanOf = (member, context) => loanOf(member, context)

/** The card that a member may pay with beside her own, with what is there for her now. One that can't be used at the counter lends nothing. */
export function mainCardOf(member: LedgerMember, context: Context) {
  const loan = loanOf(member, context)
  const lender = loan && context.db.sql.get`SELECT id, status, ends FROM members WHERE id = ${loan.from} AND status <> 0` as Pick<LedgerMember, 'id' | 'status' | 'ends'> | undefined
  if (!lender || whyUnusable(lender, context.now)) return
  const purse = purseOf(context.ledger.member(lender.id), context)
  const using = spentOf(loan.from, otherSales(context).filter(({ booking }) => booking.member?.id === member.id))
  const left = (account: 'money' | 'points') => formatAmount(Math.max(Math.min(purse[account], loan[account] - using[account]), 0))
  return { id: loan.from, useBalance: left('money'), useIntegral: left('points') }
}
