/*
 * Covers check-in rules with their gifts, the switch for the whole feature, and the records of
 * members who checked in. A rule is read by getList or getItem, named for display by ruleName and
 * written back through setRule.
 */
import { get, post, put, removeAll, save, view, type Id, type Paged } from './operation.ts'
import type { GiftData, Gifts } from './qvCoupon.ts'

export const rulesType = [
  { value: '1', label: '首次签到' },
  { value: '2', label: '每日签到' },
  { value: '3', label: '连续签到' },
  { value: '4', label: '累计签到' },
]

export interface CheckinRule {
  id: Id
  cr_sort: number | string
  cr_type: number | string
  cr_day: number | string
  cr_give_points: number | string
  cr_give_money: number | string
}

/** Tells a rule from others of its type. */
export function ruleName({ cr_type, cr_day }: Pick<CheckinRule, 'cr_type' | 'cr_day'>) {
  // cr_type may come as a number or as text while the options hold text, so 3 and '3' both have to
  // find the same label.
  const name = rulesType.find(({ value }) => value === String(cr_type))?.label
  // Only types 3 and 4 are told apart by their days: type 3 with cr_day 7 gives 连续签到7天, type 1
  // gives just 首次签到.
  return Number(cr_type) > 2 ? `${name}${cr_day}天` : String(name)
}

export interface Checkin {
  mem_memberCardNum: string
  mem_memberName: string
  mem_memberMobile: string
  created_at: number
}

export const getStatus = get<void, { checkin_checkin_checkin: Id }>('checkin/v1/checkin/switch')
export const setStatus = put<{ checkin_checkin_checkin: Id }>('checkin/v1/checkin/status')

export const getList = get<{ text?: Id; pageIndex?: number; pSize?: number }, Paged<CheckinRule & Gifts>>('checkin/v1/checkin')
/**
 * The rule is nested under checkinRuleInfo with the gifts beside it, whereas a row of getList
 * holds both on one level.
 */
export const getItem = view<Gifts & { checkinRuleInfo: CheckinRule }>('checkin/v1/checkin/view')
export const setRule = save<Partial<CheckinRule> & GiftData>('checkin/v1/checkin/')
export const delRule = removeAll('checkin/v1/checkin/alldel')

export const getCheckinList = get<{ startTime?: number; endTime?: number; search?: string; pageIndex?: number; pSize?: number }, Paged<Checkin>>('checkin/v1/checkin/signin')
export const getRecordList = get<void>('checkin/v1/checkin/record')
export const setRecord = post('checkin/v1/checkin/checkin')
export const getActivityList = get('checkin/v1/checkin/active')
export const getCountList = get('checkin/v1/checkin/count')
export const sendOut = post('checkin/v1/checkin/send')
