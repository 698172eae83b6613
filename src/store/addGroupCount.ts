/*
 * Requests for a cart of packages with counted uses for a member. A package from getAllData goes
 * in through addShoppingCart and comes back as a row of getListData; addinvoice then exchanges the
 * checkout's PaymentResult for a Printable.
 */
import type { CountLine } from './addCount.ts'
import type { PaymentResult } from './components.ts'
import type { CountPackage, CountPackageLine } from './goodsCount.ts'
import type { Printable } from './invoice.ts'
import { change, get, getAll, post, save, type Id } from './operation.ts'

export interface CountPackageRow {
  id: Id
  member_id: Id
  package_id: Id
  package_name: string
  mrc_packageName?: string
  cpb_quantity: number | string
  rechargePackage: CountPackage
  rechargeCount: CountPackageLine[]
}

export const getCountPackageList = get('v3/add-group-count/lists')
/**
 * The reply brings its own totals: goodsData can be asked for by page, and adding up one page
 * would miss the other rows.
 */
export const getListData = get<{ mId: Id; page?: number; pSize?: number }, { goodsData: CountPackageRow[]; totalAmount: number | string; totalCount: number | string }>('v3/add-group-count')
export const addShoppingCart = save<{ id?: Id; member_id: Id; packageId: Id; grp_name: string; quantity: number; goodsData?: CountLine[] }>('v3/add-group-count/')
export const delList = change<{ mId: Id; id: Id; grp_name?: string }>('v3/add-group-count/alldel')
export const putnumber = change('v3/add-group-count/putnumber')
export const addinvoice = post<PaymentResult, Printable>('v3/add-group-count/manage-create')
export const getAllData = getAll<{ grp_property?: Id }, CountPackage>('v3/goods-count/alldata')
