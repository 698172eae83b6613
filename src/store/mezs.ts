/*
 * Binds the calls for gift packages that depend on an amount, and the list of bills that brought
 * such gifts. Names aren't translated, so callers use the server's.
 */
import type { Bill } from './invoice.ts'
import type { MemberLevel } from './memberLevel.ts'
import { ask, get, post, removeOne, save, type Id, type Paged } from './operation.ts'
import type { GiftData, Gifts } from './qvCoupon.ts'

export interface FullAmountGift {
  id: Id
  pmp_name: string
  pmp_status: number | string
  pmp_level_id: Id
  pmp_min_limit_amount: number | string
  pmp_max_limit_amount: number | string
  pmp_give_balance: number | string
  pmp_give_integral: number | string
  level?: MemberLevel
  created_at: number
}

/** A bill that has brought gifts. */
export interface GiftBill extends Bill {
  pmr_real_pay_amount: number | string
  package?: Pick<FullAmountGift, 'pmp_name'>
}

export const getListData = get<{ name?: string; status?: Id; page?: number; pSize?: number }, Paged<FullAmountGift & Gifts>>('mezs/v1/config')
/**
 * The package is nested in `package` with the gifts beside it, whereas a row of `getListData` has
 * both in one object.
 */
export const getItemData = get<{ id: Id }, Gifts & { package: FullAmountGift }>('mezs/v1/config/view')
/**
 * An edit has to carry the package's `id` at the top level of the payload; without it, a new
 * package is created.
 */
export const setData = save<Partial<FullAmountGift> & GiftData>('mezs/v1/config/')
export const delAll = removeOne('mezs/v1/config/alldel')
export const ademo = post('mezs/v1/config/demo')
export const getRecordList = ask<{ userId?: Id; searchSerm?: string; memberText?: string; payStatus?: Id; created_at?: number; updated_at?: number; pageIndex?: number; pSize?: number }, Paged<GiftBill>>('mezs/v1/config/recordlist')
