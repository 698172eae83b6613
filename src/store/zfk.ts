import type { MemberCard } from './memberList.ts'
import { ask, get, removeOne, save, type Id, type Paged } from './operation.ts'

/** What the sub card may use of the main card. */
export interface CardLink {
  id: Id
  zml_member_id: Id
  zml_son_member_id: Id
  /** 1 asked for, 2 agreed, 3 refused, 4 ended. */
  zml_status: number | string
  zml_is_share_balance: number | string
  zml_limit_balance_time: number | string
  zml_balance_amount: number | string
  zml_is_share_integral: number | string
  zml_limit_integral_time: number | string
  zml_integral_amount: number | string
  zml_is_share_count: number | string
  zml_is_share_timing: number | string
  zml_is_share_coupon: number | string
}

/** What the main card shares of its stored value or its points: nothing (-1), everything (1) or an amount in each year, quarter, month, week or day (2). */
export const shareOf = (link: CardLink, account: 'balance' | 'integral') => ({
  mode: Number(link[`zml_is_share_${account}`]), period: Number(link[`zml_limit_${account}_time`]), amount: link[`zml_${account}_amount`],
})

export interface LinkedMembers {
  member: MemberCard
  sonMember: MemberCard
}

export interface CardNames {
  mem_memberCardNum: string
  mem_memberName: string
  sonCardNum: string
  sonName: string
}

export interface CardLinkUse extends CardNames {
  zcl_invoice_code: string
  zcl_balance_amount: number | string
  zcl_integral_amount: number | string
  zcl_operating_behavior: string
  created_at: number
}

type CardFilter = { memberInfo?: string; sonMemberInfo?: string; page?: number; pSize?: number }

export const getListData = get<CardFilter, Paged<CardLink & CardNames>>('zfk/v1/link')
export const getItemData = get<{ id: Id }, CardLink & LinkedMembers>('zfk/v1/link/view')
export const getMainCardItemData = get('zfk/v1/link/view-main')
export const getMemberData = ask('zfk/v1/link/view-member')
export const setData = save<Partial<CardLink>>('zfk/v1/link/')
export const delAll = removeOne('zfk/v1/link/alldel')
export const getRecordListData = get<CardFilter & { startTime?: number; endTime?: number }, Paged<CardLinkUse>>('zfk/v1/link/record')
