import { get, getAll, remove, save, view, type Id, type Paged } from './operation.ts'
import type { Picture } from './upload.ts'

export interface GoodsType {
  id: Id
  gt_name: string
  /** 1 goods, 2 services, 3 packages; a type shares it with the types below it. */
  gt_goods_type: Id
  gt_pid?: Id
  gt_sort?: number | string
  /** 1 on, 2 off. */
  gt_ifSetStore?: Id
  gt_description?: string
  gt_pictureUrl?: Id
  pictureUrl?: Picture
  goodsTypeOne?: GoodsType
  goodsTypeStore?: { store_id: Id }[]
}

export interface GoodsTypeNode extends GoodsType {
  pid?: Id
  child?: GoodsTypeNode[]
}

export const getData = get<{ text?: string; attribute?: Id; mode?: Id; page: number; pSize: number }, Paged<GoodsType>>('v3/goods-type')
export const getTreeList = getAll<{ goodsType?: Id | Id[]; nowType?: Id }, GoodsTypeNode>('v3/goods-type/tree')
export const getItem = view<GoodsType>('v3/goods-type/view')
/** Sent with the stores that the type belongs to, as they were read. */
export const setData = save<Partial<GoodsType> & { selectStoreData?: Id[] }>('v3/goods-type/')
export const delData = remove('v3/goods-type/delete')
export const getAllData = getAll<void, GoodsType>('v3/goods-type/lists')
