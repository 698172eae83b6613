import { formatAmount } from '#shared/amount.ts'
import { NEVER } from '#shared/time.ts'
import { now } from '#base/clock.ts'
import { formatDate } from '#blocks/time.ts'
import type { Id } from '#store/operation.ts'

/** A line of a package as all kinds of packages show it. */
export interface PackagePart {
  name: string
  specification?: string
  /** Pieces, uses or minutes. */
  amount: number | string
  /** Of one. */
  price: number | string
}

/** What it costs outside of the package. */
export const worthOf = ({ amount, price }: PackagePart) => formatAmount(formatAmount(price) * formatAmount(amount))

/** For ever (1), for a number of periods of a kind (2), from a first to a last day (3). */
export interface Validity {
  kind: Id
  start: number | string
  end: number | string
}

/** Days are stored as their beginning in Greenwich. */
export function storedValidity({ kind, start, end }: Validity) {
  if (Number(kind) === 1) return [now(), NEVER] as const
  if (Number(kind) === 2) return [start, end] as const
  return [dayOf(start), dayOf(end)] as const
}

const dayOf = (second: number | string) => String(Date.parse(formatDate(second)) / 1000)

export const validityWords = { after: '购买后', dates: (first: string, last: string) => `${first}--${last}` }
