import type { MemberCard } from './memberList.ts'
import { ask, change, get, save, type Id, type Paged } from './operation.ts'

/** What the sub card may use of the main card. */
export interface CardLink {
  id: Id
  zml_member_id: Id
  zml_son_member_id: Id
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
export const getItemData = get<{ id: Id }, CardLink & { member: MemberCard; sonMember: MemberCard }>('zfk/v1/link/view')
export const getMainCardItemData = get('zfk/v1/link/view-main')
export const getMemberData = ask('zfk/v1/link/view-member')
export const setData = save<Partial<CardLink>>('zfk/v1/link/')
export const delAll = change<Id[]>('zfk/v1/link/alldel')
export const getRecordListData = get<CardFilter & { startTime?: number; endTime?: number }, Paged<CardLinkUse>>('zfk/v1/link/record')
