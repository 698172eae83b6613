// How long cards, packages, levels and coupons are valid and how often they may be used, in words.
import { NEVER } from '#shared/time.ts'
import { now } from '#base/clock.ts'
import type { CountPackage } from '#store/goodsCount.ts'
import type { TimePackage } from '#store/goodsTiming.ts'
import type { MemberLevel } from '#store/memberLevel.ts'
import type { Coupon } from '#store/qvCoupon.ts'
import { formatTime } from './time.ts'

type Kind = 'forever' | 'dates' | 'period'
const kindsOfPackage: Record<string, Kind> = { 1: 'forever', 2: 'period', 3: 'dates' }
const kindsOfLevel: Record<string, Kind> = { 1: 'forever', 2: 'dates', 3: 'period' }
const kindsOfCoupon: Record<string, Kind> = { 1: 'dates', 2: 'period' }

const periods: Record<string, string> = { 1: '年', 2: '季度', 3: '月', 4: '周', 5: '天' }
const cycles: Record<string, string> = { 2: '年', 3: '季度', 4: '月', 5: '周', 6: '天' }

interface Words {
  /** Stands before a number of periods: from when they count. */
  after?: string
  /** How dates are written. */
  mask?: string
  dates?: (first: string, last: string) => string
}

/** Ends the words for what nobody can use any more. */
export const OVER = '（已过期）'
const overSince = (end: unknown) => Number(end) <= now() ? OVER : ''

/** For a kind "period", the start is a number and the end the kind of period. */
function validity(kind: Kind | undefined, start: unknown, end: unknown, { after = '领取后', mask = 'YYYY-MM-DD', dates = (first, last) => `${first} 至 ${last}` }: Words) {
  if (kind === 'forever') return '永久有效'
  if (kind === 'dates') return Number(end) ? dates(formatTime(start, mask), formatTime(end, mask)) + overSince(end) : ''
  return kind ? `${after}${start}${periods[String(end)] ?? ''}内有效` : ''
}

/** Only levels that are sold end. */
export function levelValidity(level: Pick<MemberLevel, 'mcl_time_type' | 'mcl_start_time' | 'mcl_end_time'> & { mcl_type?: string }, words: Words = {}) {
  if (level.mcl_type === 'default') return ''
  const dates = (first: string, last: string) => `从 ${first} 到 ${last}有效`
  return validity(kindsOfLevel[level.mcl_time_type], level.mcl_start_time, level.mcl_end_time, { dates, ...words })
}

export function countPackageValidity(item: Pick<CountPackage, 'grp_timeType' | 'grp_startTime' | 'grp_endTime'>, words: Words = {}) {
  return validity(kindsOfPackage[item.grp_timeType], item.grp_startTime, item.grp_endTime, words)
}

export function timePackageValidity(item: Pick<TimePackage, 'gtg_time_type' | 'gtg_time_start' | 'gtg_time_end'>, words: Words = {}) {
  return validity(kindsOfPackage[item.gtg_time_type], item.gtg_time_start, item.gtg_time_end, words)
}

export function couponValidity(coupon: Partial<Pick<Coupon, 'cou_dateType' | 'cou_startTime' | 'cou_endTime' | 'cou_startDay' | 'cou_endDay'>>) {
  const kind = kindsOfCoupon[String(coupon.cou_dateType)]
  if (kind === 'dates') return `${formatTime(coupon.cou_startTime)} 至 ${formatTime(coupon.cou_endTime)}${overSince(coupon.cou_endTime)}`
  // Coupons name the quarter in short.
  return validity(kind, coupon.cou_startDay, coupon.cou_endDay, {}).replace('季度', '季')
}

/** The end of a card. */
export function expiry(seconds: unknown, mask?: string) {
  return Number(seconds) >= NEVER ? '永久有效' : formatTime(seconds, mask)
}

/** How many uses a cycle allows, by what was chosen before: none would make a card that can't be used. Cycle 1 has no limit. */
export const limitIn = (cycle: unknown, times: unknown) => Number(cycle) === 1 ? 0 : Number(times) || 1

/** How often a card may be used: so many times in each cycle. In short, for packages that are offered. */
export function useLimit(cycle: unknown, times: unknown) {
  const name = cycles[String(cycle)]
  return name ? `使用限制为${times}次/${name}` : '无限制'
}

/** The same for the cards that a member has or buys. */
export function useRule(cycle: unknown, times: unknown) {
  return Number(cycle) === 1 ? '不限制规定时间使用次数' : `使用限制为每${cycles[String(cycle)] ?? '天'}可使用${times}次`
}
