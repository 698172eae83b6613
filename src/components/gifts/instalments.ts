import { formatAmount } from '#shared/amount.ts'
import { storeUnits } from '#blocks/units.ts'
import type { RechargePackage } from '#store/rechargePackages.ts'

/** What a recharge gives: how much, in how many parts, and how far apart these come. */
export const instalments = {
  money: { gift: 'rp_give_money', parts: 'rp_return_give_money_phase', every: 'rp_give_money_rule_number', cycle: 'rp_give_money_rule_cycle' },
  points: { gift: 'rp_give_points', parts: 'rp_return_give_points_phase', every: 'rp_give_points_rule_number', cycle: 'rp_give_points_rule_cycle' },
} as const

export const cycles = [
  { value: 'day', label: '天' }, { value: 'week', label: '周' }, { value: 'moth', label: '月' }, { value: 'season', label: '季度' }, { value: 'year', label: '年' },
]

/** When the gift arrives, unless it comes at once. */
export function planOf(offer: Partial<RechargePackage>, account: keyof typeof instalments) {
  const { gift, parts, every, cycle } = instalments[account]
  if (!(Number(offer[parts]) > 1)) return
  const { points, balance } = storeUnits()
  const unitOfTime = cycles.find(({ value }) => value === offer[cycle])?.label ?? ''
  const part = formatAmount(formatAmount(offer[gift]) / Number(offer[parts]))
  return `首期随充值到账，之后每 ${offer[every]} ${unitOfTime} 上账一期，每期${part}${account === 'money' ? balance : points}`
}
