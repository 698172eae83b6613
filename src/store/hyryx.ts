/*
 * Builds the requests for discount and points rules, for the records of their use and for a report
 * on a period. Rules can be listed in pages, listed without any filter, read, saved and removed,
 * while records and report are only read here. The report can be narrowed to one rule by ruleId or
 * to one member level.
 */
import type { Analysis } from './commonCharts.ts'
import { ask, askAll, get, removeOne, save, type Id, type Paged } from './operation.ts'

export interface MemberDayRule {
  id: Id
  phr_name: string
  phr_status: number | string
  phr_type: number | string
  phr_day: number | string
  phr_discount_proportion: number | string
  phr_integral_multiple: number | string
  phr_level_id: Id
  phr_level_name: string
  created_at: number
}

export interface MemberDayUse {
  hr_invoice_code: string
  mem_memberName: string
  mem_memberCardNum: string
  mem_memberMobile: string
  hr_member_level_name: string
  /**
   * Amounts may arrive as text, so convert them before adding: '5' + 3 gives '53', not 8.
   */
  hr_handle_amount: number | string
  hr_real_amount: number | string
  hr_rule_name: string
  hr_discount_proportion: number | string
  hr_discount_amount?: number | string
  hr_integral_multiple?: number | string
  hr_give_integral?: number | string
  created_at: number
}

/** What there is nothing of may be missing. */
export interface MemberDayReport {
  analysisData?: Analysis<'memberQuantityData' | 'realAmountData' | 'discountAmountData' | 'giveIntegralData'>
  /** The id of a row is the number of times that the member took part. */
  listMemberJoin?: { hr_member_name: string; id: number }[]
  /**
   * Stands apart from listMemberJoin, and either may be missing without the other, so read the
   * total with a fallback. Don't key those rows by id: two members who took part 3 times each both
   * have id 3.
   */
  pageMemberJoin?: { totalCount: number }
  listLevel?: { memberLevelName: string; memberLevelQuantity: number }[]
  listDiscount?: { hr_member_name: string; hr_discount_amount: number | string }[]
  listIntegral?: { hr_member_name: string; hr_give_integral: number | string }[]
}

export const getRuleListData = get<{ ruleName?: string; memberLevel?: Id; ruleType?: Id; ruleStatus?: Id; page?: number; pSize?: number }, Paged<MemberDayRule>>('hyryx/v1/rule')
export const getHyryxRuleLists = askAll<void, MemberDayRule>('hyryx/v1/rule/lists')
export const getRuleItemData = get<{ id: Id }, MemberDayRule>('hyryx/v1/rule/view')
export const setRuleData = save<Partial<MemberDayRule>>('hyryx/v1/rule/')
export const delRuleAll = removeOne('hyryx/v1/rule/alldel')
export { getAllData } from './memberLevel.ts'

/**
 * The period's ends are numbers here but text in getHyryxChartsData, so one period needs
 * converting before it can serve both.
 */
export const getRecordListData = get<{ memberInfo?: string; startTime?: number; endTime?: number; recordRemarks?: string; page?: number; pSize?: number }, Paged<MemberDayUse>>('hyryx/v1/record')
/** The period's ends are dates such as 2024-05-31. */
export const getHyryxChartsData = ask<{ memberLevelId?: Id; ruleId?: Id; startTime: string; endTime: string; page?: number; pSize?: number }, MemberDayReport>('hyryx/v1/charts/charts')
