import { formatAmount } from './amount.ts'

/** How the number of a row was changed that others may change, too. Without either it counts as it is. */
export interface Recount {
  /** So many more, or fewer, than there are now. */
  by?: number
  /** It was typed in place of this one. */
  from?: number
}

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
