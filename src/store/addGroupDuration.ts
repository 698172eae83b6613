/*
 * Requests for a cart of packages with service time for a member, parallel to addGroupCount.ts but
 * with names of its own. The package's name is sent as gtg_name, the quantity comes back as
 * tpb_quantity, and the total is totalTimeCount.
 */
import type { PaymentResult } from './components.ts'
import type { TimePackage, TimePackageLine } from './goodsTiming.ts'
import type { Printable } from './invoice.ts'
import { change, get, getAll, post, save, type Id } from './operation.ts'

export interface TimePackageRow {
  id: Id
  member_id: Id
  package_id: Id
  package_name: string
  tpb_quantity: number | string
  rechargePackage: TimePackage
  rechargeCount: TimePackageLine[]
}

export const getCountPackageList = get('v3/add-group-duration/lists')
export const getListData = get<{ mId: Id; page?: number; pSize?: number }, { goodsData: TimePackageRow[]; totalAmount: number | string; totalTimeCount: number | string }>('v3/add-group-duration')
export const addShoppingCart = save<{ id?: Id; member_id: Id; packageId: Id; gtg_name: string; quantity: number }>('v3/add-group-duration/')
/**
 * The row to delete is named by shoppingCarId here, where the cart of counted packages uses id;
 * the two calls can't be swapped.
 */
export const delList = change<{ mId: Id; shoppingCarId: Id }>('v3/add-group-duration/alldel')
export const putnumber = change('v3/add-group-duration/putnumber')
export const addinvoice = post<PaymentResult, Printable>('v3/add-group-duration/addinvoice')
export const getAllData = getAll<void, TimePackage>('v3/timing/alldata')
