import type { Depot } from './erpDepot.ts'
import { askAll, editing, get, post, remove, save, view, type Edited, type Id, type Paged } from './operation.ts'

export interface StockTakeDraftLine {
  id: Id
  goods_id: Id
  eb_specificationId?: Id
  eb_goods_code: string
  eb_goodsName: string
  eb_specificationName?: string
  /** What was booked when the goods were counted, or is booked now. */
  eb_goodsNumber: number | string
  /** What was counted, where the server keeps that. None until somebody has counted. */
  gic_number?: number
  gic_inventoryChangeType?: number | string
  gic_reason?: string
  depot_id?: Id
  depot_number?: number | string
}

/** When somebody counted, in Unix seconds by the server's clock. */
interface Counted {
  countedAt?: number
  /** The same for a single piece that was added or taken. */
  steppedAt?: number
}

export interface StockTakeLine extends Counted {
  id: Id
  goods_id: Id
  spe_id?: Id
  gic_goods_code: string
  gic_name: string
  gic_speName?: string
  /** All stock before the count. */
  gic_oldNumber: number | string
  gic_number: number | string
  gic_inventoryChangeType: number | string
  gic_reason?: string
  depot_id?: Id
  depot_number?: number | string
  depot?: Depot
  /** The depot's stock before the count. */
  gic_old_depot_number?: number | string
}

export interface StockTake {
  id: Id
  gii_inventoryInCode: string
  created_at: number
  changeDetailData: StockTakeLine[]
}

export const getList = get('v3/erp-change')
/** The lines of a stock-take. */
export const getItemData = get<{ id: Id; pageIndex?: number; pSize?: number }, Paged<StockTakeLine>>('v3/erp-change/lists')
export const getGoodsData = get('v3/goods/componentgoods')
export const addChangeData = save<{ id?: Id; checkData: StockTakeLine[] }>('v3/erp-change/', { extras: ['countedAt'] })
export const getBufferList = askAll<void, StockTakeDraftLine>('v3/erp-change/listin')
/** Adds goods by bar code, with how many more were counted, or as picked, each under its position; or keeps what was counted in a line. Adding replies with the number of new lines. */
export const addBufferData = post<{ goodsCode?: string; more?: number; corrects?: boolean; depot_id?: Id } & Counted | object[] | Edited<StockTakeDraftLine & Counted>, number>('v3/erp-change/cache', { extras: [...editing.extras, 'countedAt', 'steppedAt', 'depot_id'] })
/** Deletes a draft line, not a stock-take. */
export const delBufferData = remove('v3/erp-change/delete')
/** Empties the draft. */
export const delAll = post<void>('v3/erp-change/alldel')
export const getMobileLists = get<{ text?: string; pageIndex?: number; pSize?: number }, Paged<StockTake>>('v3/erp-change/mobile-lists')
/** A stock-take without its lines. */
export const getViewone = view<Omit<StockTake, 'changeDetailData'>>('v3/erp-change/view')
