import type { Recount } from '#store/operation.ts'
import { formatAmount } from './amount.ts'

/** The new number; nothing when somebody typed it in place of one that is no longer there. */
export function recounted(now: unknown, typed: number, { by, from }: Recount) {
  if (by !== undefined) return formatAmount(formatAmount(now) + formatAmount(by))
  return from === undefined || formatAmount(from) === formatAmount(now) ? typed : undefined
}

/** Two changes, one after the other, as one. */
export function joined(first: Recount | undefined, next: Recount | undefined): Recount | undefined {
  if (first?.by === undefined || !next) return first ?? next
  if (next.by !== undefined) return { by: formatAmount(first.by + next.by) }
  return next.from === undefined ? {} : { from: formatAmount(next.from - first.by) }
}

export const recountedElsewhere = (now: unknown) => `数量已由别人改为${formatAmount(now)}，请核对后再改`
