/*
 * Reads stock levels, overall and by depot, the totals, and the history of one goods item through
 * purchases, sales, stock-takes and consumption. The history requests take a `GoodsQuery` and
 * reply with pages of `Booked` rows, which join a goods line with the document or bill it belongs
 * to. `setNumber` is the request that changes something: the warning limits of chosen goods.
 */
import type { StockTakeLine } from './erpChange.ts'
import type { Depot } from './erpDepot.ts'
import type { PurchaseLine } from './erpIn.ts'
import type { SaleLine } from './erpSales.ts'
import { change, get, type Id, type Paged } from './operation.ts'

/**
 * `setNumber` identifies goods by `main_goods_id` and `main_spe_id` together, so use the pair as
 * the key of a row, not the goods id alone.
 */
export interface StockNumber {
  main_goods_id: Id
  main_spe_id: Id
  goo_name: string
  sl_title?: string
  goo_code: string
  gt_name?: string
  goo_price: number | string
  gn_number: number | string
  depotName?: string
  depotNumber?: number | string
  gn_count_warning?: number | string
  gn_maturity_time?: number | string
}

/**
 * Calls its ids `goods_id` and `sepc_id`, so a row must be mapped to the `main_...` names before
 * it can go to `setNumber`.
 */
export interface DepotGoods {
  goods_id: Id
  /** 0 or empty for goods without specifications. */
  sepc_id?: Id
  goo_name: string
  sl_title?: string
  goo_nick?: string
  goo_code: string
  sl_barCode?: string
  goo_pinYin?: string
  goo_goodsOrService?: number | string
  goo_price?: number | string
  sl_sellingPrice?: number | string
  goo_purchasePrice?: number | string
  sl_warehousingPrice?: number | string
  edn_number: number | string
}

/**
 * The keys have to match the reply letter for letter, including both spellings, `comsumeNumber`
 * and `consumeMoney`.
 */
export interface StockTotals {
  goodsCount: number
  goodsNumber: number
  warningNumberCount: number
  warningTimeCount: number
  clientMoney: number
  supplierMoney: number
  inNumber: number
  inMoney: number
  saleNumber: number
  saleMoney: number
  comsumeNumber: number
  consumeMoney: number
  comsumeReturnNumber: number
  returnMoney: number
}

/**
 * `user` is optional, so guard before reading `username`.
 */
type Booked<Line> = Line & { id: Id; created_at: number; user?: { username: string } }
/**
 * Picked from `PurchaseLine`, so renaming one of these fields there fails at compile time here.
 */
type BoughtGoods = Pick<PurchaseLine, 'giid_goodsName' | 'giid_specificationName' | 'giid_goodsNumber' | 'giid_returnNumber'>
type TradedGoods = Pick<SaleLine, 'goods_name' | 'spe_name' | 'esd_quantity'>
type Document = { gii_inventoryInCode: string }
type Bill = { sc_invoiceCode: string; sc_consumeTypeName: string }
type SoldGoods = { cid_goo_name: string; cid_specificationName?: string; cid_goo_code: string; cid_consumeNumber: number | string }
type ReturnedGoods = { rgd_goods_name: string; rgd_spe_name?: string; rgd_goods_code: string; rgd_return_quantity: number | string }
export type GoodsQuery = { goodsId: Id; pageIndex?: number; pSize?: number }
type DepotQuery = { depotId: Id; text?: string; pageIndex?: number; pSize?: number }

/**
 * Pages with `page`, while requests built on `GoodsQuery` or `DepotQuery` use `pageIndex`.
 */
export const getListData = get<{ inType?: Id; goodsTypeId?: Id; text?: string; page?: number; pSize?: number }, Paged<StockNumber>>('v3/erp-number')
export const getDepotGoodsData = get<DepotQuery, Paged<DepotGoods>>('v3/erp-number/depot')
export const getNumber = get('v3/erp-number/number')
/** Counts the warnings under a rule, or without one for id 0. */
export const getWarningRules = get<{ id: Id }, Pick<StockTotals, 'warningNumberCount' | 'warningTimeCount'>>('v3/erp-number/rules')
/**
 * One request carries one set of limits for the whole list: a `gn_count_warning` of 5 with three
 * pairs in `numberData` applies to all three.
 */
export const setNumber = change<{ gn_maturity_time?: Id; gn_count_warning: number | string; numberData: Pick<StockNumber, 'main_goods_id' | 'main_spe_id'>[] }>('v3/erp-number/setnumber')
/** Purchases are of `type` 1, their returns of 2. */
export const getItem = get<GoodsQuery & { type: Id }, Paged<Booked<BoughtGoods & Document>>>('v3/erp-number/lists')
export const getTotal = get<void, StockTotals>('v3/erp-number/total')
/** Sales are of `type` 5, their returns of 6. */
export const getSale = get<GoodsQuery & { type: Id }, Paged<Booked<TradedGoods & Document>>>('v3/erp-number/salelist')
export const getChange = get<GoodsQuery, Paged<Booked<StockTakeLine & Document>>>('v3/erp-number/listc')
/**
 * The type demands `text` here, though `DepotQuery` leaves it optional.
 */
export const getConsum = get<GoodsQuery & { text: string }, Paged<Booked<SoldGoods & Bill>>>('v3/erp-number/listcon')
export const getReturn = get('v3/erp-number/listret')
export const getConsumeReturn = get<GoodsQuery & { text: string }, Paged<Booked<ReturnedGoods & Bill>>>('v3/erp-number/consume-return')
export const getGoodsDepotData = get<GoodsQuery, Paged<{ goo_name: string; sl_title?: string; depot: Depot; edn_number: number | string }>>('v3/erp-number/goods-depot')
export const getDepotGoods = get<DepotQuery, Paged<DepotGoods>>('v3/erp-number/depotgoods')
