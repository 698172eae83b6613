import type { Desk, DeskType } from './consumeOrder.ts'
import { get, getAll, save, view, type Id, type Paged } from './operation.ts'

/** A desk with its seats. */
type BookedDesk = Pick<Desk, 'id' | 'dp_name' | 'dp_dine_people_number'>

export interface DeskReservation {
  id: Id
  /** -1 when the desk is given on arrival. */
  drr_desk_id: Id
  drr_desk_type_id: Id
  /** Unix seconds; "HH:mm" beside `reserve_date` when saved. */
  drr_start_date: number | string
  drr_end_date: number | string
  /** The day in whose calendar it stands; after midnight that is the one before. */
  reserve_date?: string
  drr_people_name: string
  drr_people_mobile: string
  drr_remark?: string
  /** 1 waiting, 2 accepted, 3 done, 4 cancelled. */
  drr_status: number | string
  prd_cancel_remark?: string
  prd_settle_invoice_id?: Id
  desk?: BookedDesk
  carRecord?: { rdi_goo_name: string }[]
}

export interface DeskReservationConfig {
  id?: Id
  drc_status: number | string
  drc_today_limit: number | string
  drc_cancel_hour: number | string
  /** "1" Monday to "7" Sunday. */
  drc_week_limit: string[]
  drc_time_period: { start: string; end: string }[]
  drc_special_demand: { value: string }[]
  drc_loop_image: Id[]
  loopImage?: { id: Id; path: string }[]
  drc_description: string
}

type ReservationQuery = {
  deskId?: Id
  typeId?: Id
  status?: Id
  queryInfo?: string
  queryText?: string
  startTime?: Id | null
  endTime?: Id | null
  page?: number
  pSize?: number
}

export const getListData = get<void, DeskReservationConfig | null>('v3/reserve-order/config')
export const getReserveData = get<ReservationQuery, Paged<DeskReservation>>('v3/reserve-order')
export const setData = save<Partial<DeskReservation>>('v3/reserve-order/')
export const setConfigData = save<DeskReservationConfig>('v3/reserve-order/', { create: 'create-config', update: 'update-config' })
export const getItemData = view<DeskReservation>('v3/reserve-order/view')
export const getConfig = get<void, { reserveConfigInfo: DeskReservationConfig | null; deskTypeDataList: DeskType[] }>('v3/reserve-order/get-reserve-config')
/** The desks of an area; `lockStatus` is true for those still free. */
export const getReserveDeskPosition = getAll<{ desk_type_id: Id; reserve_date: string; reserve_time: string }, BookedDesk & { lockStatus: unknown }>('v3/reserve-order/get-reserve-desk-position')
export const getWeekReserveCount = get<{ start: string; end: string }>('v3/reserve-order/get-week-reserve-count')
export const getCurrentReserveDetail = getAll<{ calendarDate: string }, DeskReservation>('v3/reserve-order/get-current-reserve-detail')
export const getRecordInfo = view<DeskReservation>('v3/reserve-order/get-record-info')
export const changeRecordData = save<{ id: Id; drr_status: number | string }>('v3/reserve-order/', { create: 'change-record-data', update: 'change-record-data' })
