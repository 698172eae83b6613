import type { PaymentResult } from './components.ts'
import type { Printable } from './invoice.ts'
import { ask, getAll, post, save, type Id } from './operation.ts'

export interface OilGun {
  id: Id
  og_name: string
  oil_id: Id
  og_currentMoney: number | string
  og_currentStatus: number | string
}

export interface OilPrice {
  oilProduct?: { id: Id; op_name: string }
  /** 0 guest, 1 member, 2 special vehicle. */
  consumeClass: number | string
  /** 1 a price a litre, 2 a percentage of the amount. */
  nowPriceTpe: number | string
  owk_price: number | string
  sellingPrice: number | string
  pointRebate: number | string
}

/** Books what the checkout took. */
export const quickSetData = post<PaymentResult, Printable>('v3/oil-consume/create')
export const getOilGun = getAll<void, OilGun>('v3/oil-gun/lists')
export const setData = save<Partial<OilGun>, OilGun>('v3/oil-gun/')
export const getGundata = ask<{ id: Id; member_id: Id }, OilPrice>('v3/oil-gun/gundata')
