import { refuse } from './refuse.ts'

// What a request brings may be anything: text where a number belongs, a list, nothing at all.

/** Empty text, null and absent mean the same. */
export function text(value: unknown, longest = 5000, name = '提交的文字') {
  if (value === undefined || value === null) return ''
  if (typeof value === 'object' || typeof value === 'function') refuse('提交的内容不正确')
  const string = String(value).trim()
  return string.length <= longest ? string : refuse(`${name}过长，最多${longest}个字`)
}

/** A whole number from 0 on; what is left out is 0. */
export function whole(value: unknown) {
  const number = Number(text(value, 30))
  return Number.isSafeInteger(number) && number >= 0 ? number : refuse('提交的数字不正确')
}

/** A list of ids, however it was sent: one id, a list, or either under the name of id. */
export function ids(value: unknown): number[] {
  const inner = value && typeof value === 'object' && !Array.isArray(value) ? (value as { id?: unknown }).id : value
  const found = (Array.isArray(inner) ? inner : [inner]).map(whole)
  return found.length && !found.includes(0) ? [...new Set(found)] : refuse('请先选择要操作的记录')
}

/** A list, also when a single value came in its place. */
export function list(value: unknown): unknown[] {
  return Array.isArray(value) ? value : text(value) === '' ? [] : [value]
}

/** A list of records. */
export function records<Row = Record<string, unknown>>(value: unknown) {
  const found = list(value)
  return found.every((each) => each !== null && typeof each === 'object' && !Array.isArray(each)) ? found as Row[] : refuse('提交的内容不正确')
}

/** An amount or quantity of at least 0, with two decimals at most. */
export function amount(value: unknown) {
  const written = text(value, 20)
  if (!/^\d{0,10}(\.\d{1,2})?$/.test(written)) refuse('请输入正确的金额')
  return Number(written)
}

export interface PageOf {
  size: number
  index: number
  skip: number
}

/** Which page of a list is wanted, under the names that the pages use. */
export interface PageQuery {
  page?: unknown
  pageIndex?: unknown
  pSize?: unknown
  pageSize?: unknown
}

/** For lists that are asked for by `pageIndex` alone. */
export const byIndex = <Query>(query: Query) => ({ ...query, page: undefined })

export function page(query: PageQuery): PageOf {
  const size = Math.min(whole(query.pSize) || whole(query.pageSize) || 10, 1000)
  const index = whole(query.page) || whole(query.pageIndex) || 1
  return { size, index, skip: (index - 1) * size }
}
