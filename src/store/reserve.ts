import type { HeldOrder } from './commonConsume.ts'
import { askAll, change, get, getAll, save, view, type Id, type Paged } from './operation.ts'
import type { Staff } from './reward.ts'

export const statusObject: Record<Id, string> = { 1: '待确定', 2: '进行中', 3: '已到店', 4: '已取消' }

/** The salon's appointment settings, or a project that can be booked on its own. */
export interface ReserveProject {
  id?: Id
  prp_status: number | string
  prp_today_limit: number | string
  prp_cancel_hour: number | string
  prp_period: { time_hour_minute: string; limit_people_number: number | string }[]
  prp_cancel_reason: { reason: string }[]
  prp_fast_phrase: { phrase: string }[]
  prp_user_id?: Id
  prp_people_number?: number | string
  prp_time_start?: number | string
  prp_time_end?: number | string
  prp_detail?: string
  prp_name?: string
  prp_type?: Id
  prp_cover_image?: string
  prp_price?: number | string
  /** The days that can be booked, as "YYYY/MM/DD". */
  events?: string[]
  reserveTime?: { id: Id; rpt_time_start: number; rpt_time_end: number }[]
}

export interface ReserveType {
  id: Id
  prt_name: string
  prt_cover_image: string
}

export interface Appointment {
  id: Id
  prd_time_year: string
  prd_time_month: string
  prd_time_day: string
  prd_time_hour: string
  prd_time_minute: string
  prd_time_second: string
  prd_date: number | string
  prd_time_start: number | string
  prd_time_end: number | string
  prd_people_name: string
  prd_people_mobile: string
  prd_people_number?: number | string
  prd_remark: string
  /** 0 when the staff member is chosen on arrival. */
  prd_user_id: Id
  /** 1 waiting, 2 accepted, 3 done, 4 cancelled, 5 expired. */
  prd_status: number | string
  prd_pay_status?: Id
  prd_project_id?: Id
  prd_time_id?: Id
  prd_member_id?: Id
  prd_member_name?: string
  prd_member_mobile?: string
  prd_member_card_number?: string
  prd_cancel_remark?: string
  prd_settle_invoice_id?: Id
  user?: Pick<Staff, 'id' | 'pru_name'>
  project?: Pick<ReserveProject, 'id' | 'prp_name'>
  detailItem?: { rdi_goods_id: Id; rdi_goo_name: string }[]
}

type Goods = { id: Id; goo_name: string }

export interface ReserveOptions {
  reserveConfig: ReserveProject | null
  userData: (Pick<Staff, 'id' | 'pru_name' | 'coverImage'> & { goodsLinkArray: Goods[] })[]
  allGoodsData: Goods[]
}

export const setDetailData = save<Partial<Appointment> & { reserveItemData?: Id[]; limitPeopleNumber?: number | string }>('v3/reserve-detail/')
export const getReserveDetailData = get<{ status?: Id; text?: string; page?: number; pSize?: number }, Paged<Appointment>>('v3/reserve-detail')
export const getDetailItemData = view<Appointment>('v3/reserve-detail/view')
export const getReserveConfigData = get<void, ReserveOptions>('v3/reserve-detail/config-data')
export const getWeekReserveData = get('v3/reserve-detail/get-week-data')
export const getMemberReserveData = get('v3/reserve-detail/get-member-reserve')
export const getMemberReserveCount = get('v3/reserve-detail/get-reserve-count')
/** One project. */
export const getConfig = get<{ id: Id }, ReserveProject>('v3/reserve-config/get-item')
/** The salon's own settings. */
export const getItemData = get<void, ReserveProject | null>('v3/reserve-config/get-item')
export const delAll = change('v3/reserve-config/alldel')
export const getReserveTypeList = getAll<void, ReserveType>('v3/reserve-type/lists')
export const getReserveProjectList = askAll<{ type: Id }, ReserveProject>('v3/reserve-config/lists')
export const setData = save<ReserveProject>('v3/reserve-config/')
export const getWeekReserveCount = get<{ start: string; end: string }>('v3/reserve-detail/get-week-count')
export const getCurrentReserveDetail = getAll<{ year: Id; month: Id; day: Id }, Appointment>('v3/reserve-detail/curren-detail')
/** Puts what was booked, in the salon or with a table, into an order at the till: into the same one, however often it is asked for. `again`: by a till that already has it. */
export const takeToTill = change<{ id: Id; again?: boolean }, Pick<HeldOrder, 'id' | 'member_id' | 'chu_memberName'>>('v3/reserve-detail/take-to-till')
