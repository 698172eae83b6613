import type { PaymentResult } from './components.ts'
import type { Printable } from './invoice.ts'
import { change, getAll, post, type Id } from './operation.ts'

/** The minutes of one service that a member has left. */
export interface TimeCard {
  id: Id
  mtr_goods_name: string
  mtr_spe_name?: string
  mtr_duration: number | string
  /** Unix seconds; from 2147457847 on it never ends. */
  mtr_end_time: number | string
  /** The price of a minute beyond those left. */
  mtr_selling_price: number | string
  /** The minutes to deduct now, and those that are still owed from before. */
  mtr_deduct_duration?: number | string
  mtr_owed_duration?: number | string
  mrt_start_counting?: number | string
  mrt_end_counting?: number | string
  /** Why nothing can be taken from it now. */
  unusable?: string
}

export const getListData = getAll<{ mId: Id }, TimeCard>('v3/deduct-duration')
export const addinvoice = post<{ mId: Id; printInvoiceStatus?: boolean; deductTimeList: TimeCard[] }, Printable & { errorArray?: string[] }>('v3/deduct-duration/addinvoice')
export const timecardcheck = post('v3/deduct-duration/check')
export const putnumber = change<{ id: Id; info: TimeCard; mrt_start_counting?: number | string; mrt_end_counting?: number | string }>('v3/deduct-duration/putnumber')
export const addinvoiced = post<PaymentResult, Printable>('v3/deduct-duration/addinvoiced')
