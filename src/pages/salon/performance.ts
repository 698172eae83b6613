/*
 * Words a settlement's period and a label's way of earning for display.
 */
import { formatAmount } from '#shared/amount.ts'
import { formatTime } from '#blocks/time.ts'
import { showMoney } from '#blocks/units.ts'
import type { Settlement } from '#store/reward.ts'

/**
 * The start comes first. Both ends are shown to the minute, so periods that differ only in seconds
 * read alike.
 */
export const periodOf = ({ prr_start_time, prr_end_time }: Pick<Settlement, 'prr_start_time' | 'prr_end_time'>) =>
  [prr_start_time, prr_end_time].map((time) => formatTime(time, 'YYYY-MM-DD HH:mm')).join(' - ')

/** How a label earns: an amount each time, or a percentage. */
export const ruleOf = (mode: unknown, price: unknown, proportion: unknown) =>
  Number(mode) === 1 ? `固定金额 ${showMoney(price)}/次` : `抽成比例 ${formatAmount(proportion)}%`
