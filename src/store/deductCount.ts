import type { Printable } from './invoice.ts'
import { ask, get, getAll, post, type Id } from './operation.ts'

/** The uses of one goods or service that a member has left. */
export interface CountCard {
  id: Id
  mrc_goodsName: string
  mrc_speName?: string
  mrc_count: number | string
  /** Unix seconds; from 2147457847 on it never ends. */
  mrc_endTime: number | string
  /** The period in which only so many uses are allowed: 1 none, 2 year, 3 quarter, 4 month, 5 week, 6 day. */
  mrc_limitTime: Id
  mrc_limitCount: number | string
  /** The uses to deduct now. */
  mrc_deductcount?: number
  /** Why nothing can be taken from it now. */
  unusable?: string
}

export const getListData = getAll<{ mId: Id; type?: 'manage' }, CountCard>('v3/deduct-count')
export const addinvoice = post<{ mId: Id; printInvoiceStatus?: boolean; deductCountList: CountCard[] }, Printable & { errorArray?: string[] }>('v3/deduct-count/addinvoice')
export const timecardcheck = post<{ mark_code: string; deductcount: number | string }>('v3/deduct-count/check')
export const getDelaylist = ask('v3/deduct-count/delaylist')
export const getCheckCountCard = ask<{ mark_code: string }, CountCard & { member?: string }>('v3/deduct-count/count-card')
export const getLimitCount = get<{ record_id: Id; mrc_limitTime: Id; mrc_limitCount: number | string; currentCount: number | string }, { status?: Id | boolean; msg?: string }>('v3/deduct-count/limit-count')
