/*
 * Builds the requests about goods tags and types what they send and answer. A tag's id from
 * getGoodsTagList leads to getBindListData, whose rows are goods that also carry the id of their
 * binding. Nothing is kept here between calls.
 */
import type { Goods } from './goodsManage.ts'
import { change, get, post, removeOne, save, view, type Id, type Paged } from './operation.ts'

export interface GoodsTag {
  id: Id
  gt_name: string
  gt_sort: number | string
  /** 1 on, 0 off. */
  gt_status: Id
  gt_hot_key: string
}

export interface BoundGoods extends Goods {
  /** The binding between the tag and the goods. */
  tabBindId: Id
}

export const getGoodsTagList = get<{ text?: string; page: number; pSize: number }, Paged<GoodsTag>>('v3/goods-tag')
export const addData = save<Partial<GoodsTag>>('v3/goods-tag/')
export const delData = removeOne('v3/goods-tag/alldel')
export const getItemData = view<GoodsTag>('v3/goods-tag/view')
export const getBindListData = get<{ goodsTagId: Id; searchValue?: string; page: number; pSize: number }, Paged<BoundGoods>>('v3/goods-tag/bind-list')
/**
 * Takes the tag as gtb_tag_id, where getBindListData takes it as goodsTagId, and whole Goods rows
 * rather than their ids.
 */
export const setBindData = post<{ gtb_tag_id: Id; bindGoodsData: Goods[] }, number>('v3/goods-tag/set-bind')
export const delBindData = change<Id[], number>('v3/goods-tag/del-bind-data')
export const getTagAllData = get('v3/goods-tag/lists')
