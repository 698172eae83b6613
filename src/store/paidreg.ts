/*
 * Binds the calls for the packages a card is opened with, and for the settings that go with them.
 * Names aren't translated, and the id in the payload of `setData` decides between updating a
 * package and creating one.
 */
import type { MemberLevel } from './memberLevel.ts'
import { askAll, get, removeOne, save, type Id, type Paged } from './operation.ts'
import type { GiftData, Gifts } from './qvCoupon.ts'

export interface CardOpeningPackage {
  id: Id
  pp_name: string
  pp_type: number | string
  pp_selling_price: number | string
  pp_status: number | string
  pp_member_level: Id
  pp_is_level_equity: number | string
  pp_give_balance: number | string
  pp_give_integral: number | string
  level?: MemberLevel
  created_at: number
}

export const getList = get<{ name?: string; status?: Id; page?: number; pSize?: number }, Paged<CardOpeningPackage & Gifts>>('paidreg/v1/package')
/**
 * Unlike `getList`, this needs a status and gives a plain array without pages, which is empty when
 * the server sends null.
 */
export const getListData = askAll<{ status: Id }, CardOpeningPackage & Gifts>('paidreg/v1/package/lists')
export const getItemData = get<{ id: Id }, Gifts & { package: CardOpeningPackage }>('paidreg/v1/package/view')
export const setData = save<Partial<CardOpeningPackage> & GiftData>('paidreg/v1/package/')
export const delAll = removeOne('paidreg/v1/package/alldel')

export const getConfigListData = get('paidreg/v1/config')
export const setConfigData = save('paidreg/v1/config/')
