import { NEVER } from '#shared/time.ts'
import { after } from '../../kit/times.ts'

// Something is valid for ever (1), for a number of periods (2) or from one moment until another (3).

/** The first moment; what can be used at once has none. */
export const startOf = (kind: unknown, start: unknown) => Number(kind) === 3 ? Number(start) || 0 : 0

export function endOf(kind: unknown, start: unknown, end: unknown, now: number) {
  return Number(kind) === 2 ? after(now, Number(start), Number(end)) : Number(kind) === 3 ? Number(end) : NEVER
}

export function validityFault(kind: unknown, start: unknown, end: unknown) {
  if (Number(kind) === 2) return !(Number.isInteger(Number(start)) && Number(start) > 0 && [1, 2, 3, 4, 5].includes(Number(end))) && '请填写有效期限'
  if (Number(kind) === 3) return !(Number(start) < Number(end)) && '开始时间不能大于等于结束时间！'
  return Number(kind) !== 1 && '请选择有效期'
}
