import { change, get, save, view, type Id, type Paged } from './operation.ts'

/** A unit of measure, or a pair of units that bears the name of the big one. */
export interface GoodsUnit {
  id: Id
  gu_name: string
  gu_sort?: number | string
  /** 1 goods, 2 services, 3 packages. */
  gu_goodsOrService?: Id
  /** 1 for a pair. */
  gu_is_many?: Id
  /** How many small units make a big one. */
  gu_convert_proportion?: number | string
  smallUnit?: GoodsUnit
  unitList?: { big: GoodsUnit; small: GoodsUnit }
}

export const getListData = get<{ text?: string; type?: Id; page: number; pSize: number }, Paged<GoodsUnit>>('v3/goods-unit')
export const setData = save<Partial<GoodsUnit> & { gu_small_name?: string; small_unit_id?: Id }>('v3/goods-unit/')
export const delData = change<{ params: { id: Id } }>('v3/goods-unit/alldel')
export const getItemData = view<GoodsUnit>('v3/goods-unit/view')
