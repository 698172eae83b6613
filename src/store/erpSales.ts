/*
 * Covers sales on account, from draft to return. Goods gather as draft lines through `addGoodsBuf`
 * and `addBufferData`, `getBufferList` reads them back, and `addInData` sends them as
 * `goodsSaleData` with the totals. A return starts from the sale and lines that `getInItemData`
 * gives, is sent by `setOutData` and can then be settled by `settleInvoice`.
 */
import type { Customer } from './erpCustomer.ts'
import type { Depot } from './erpDepot.ts'
import type { TradeDraftLine } from './erpIn.ts'
import { askAll, change, editing, get, post, put, save, view, type Edited, type Id, type Paged } from './operation.ts'

export interface Sale {
  id: Id
  gii_inventoryInCode: string
  client_id: Id
  client?: Customer
  gii_total: number | string
  gii_totalPurchaseNum: number | string
  gii_discountRate: number | string
  gii_discountAmount: number | string
  /** Paid with the sale, and in the meantime. */
  gii_primarySupplement: number | string
  /** What later payments took off, as far as the server says it. */
  laterDiscount?: number
  /** Still owed. */
  gii_foldClause: number | string
  gii_note: string
  created_at: number
  erpSaleDetail?: SaleLine[]
}

export interface SaleLine {
  id: Id
  goods_name: string
  spe_name?: string
  esd_goods_code: string
  depot?: Depot
  goods_price: number | string
  /**
   * What can still be returned is this less `retiredQuantity`: 10 sold and 3 returned leave 7.
   */
  esd_quantity: number | string
  esd_discount_ratio: number | string
  esd_discount_price: number | string
  esd_discount_after_price: number | string
  esd_sale_price: number | string
  esd_remarks?: string
  /** Returned before. */
  retiredQuantity: number | string
  totalReturnAmount: number | string
  /** Returned by one return. */
  esd_return_quantity?: number | string
  esd_return_amount?: number | string
}

export interface SaleReturn {
  id: Id
  gii_inventoryInCode: string
  gii_inventoryErpInCode?: string
  client?: Customer
  gii_returnAmount: number | string
  gii_returnQuantity: number | string
  gii_settle_status?: number | string
  created_at: number
  erpSaleDetail: SaleLine[]
}

/**
 * The fields of `Sale` are all optional here, but the amount and the draft lines must be given.
 */
type NewSale = Partial<Sale> & { salesAmount: number | string; goodsSaleData: TradeDraftLine[] }
type NewReturn = {
  goodsOutData: SaleLine[]
  gii_returnInvoiceId: Id
  gii_returnAmount: number | string
  gii_returnQuantity: number | string
  client_id: Id
  gii_inventoryErpInCode: string
  settleStatus: number | string
}

/** Adds goods by bar code, one or as many more, or as picked, each under its position. May reply with the number of new lines. */
export const addGoodsBuf = post<{ eb_goodsCashAmount: number; goodsCode?: string; more?: number; [position: number]: object }, number | null>('v3/erp-sale/addbuf')
export const getSalesList = get<{ inventoryInCode?: string; clientId?: Id; startTime?: Id; endTime?: Id; page?: number; pSize?: number }, Paged<Sale>>('v3/erp-sale/lists')
/**
 * Searches by `outInvoiceCode`, where `getSalesList` takes `inventoryInCode`.
 */
export const getOutList = get<{ outInvoiceCode?: string; clientId?: Id; startTime?: Id; endTime?: Id; page?: number; pSize?: number }, Paged<SaleReturn>>('v3/erp-sale/out-lists')
export const getGoodsData = get('v3/goods')
export const addInData = save<NewSale>('v3/erp-sale/')
export const getBufferList = askAll<void, TradeDraftLine>('v3/erp-sale/buttfer')
/**
 * `editing` is spread last, so a key it shares with the object would override the route names
 * before it.
 */
export const addBufferData = save<TradeDraftLine | Edited<TradeDraftLine>>('v3/erp-sale/', { create: 'addbuf', update: 'editbut', ...editing })
export const delBufferData = change<{ id: Id }>('v3/erp-sale/delbuf')
export const getInItemData = view<{ returnInvoice: Sale; dataItem: SaleLine[] }>('v3/erp-sale/outdata')
export const getClientList = get('v3/erp-sale/lists')
/**
 * Sends a bare list of ids, such as [3, 8], while `delBufferData` wraps its single id in an
 * object.
 */
export const delBufAll = change<Id[]>('v3/erp-sale/alldel')
/**
 * Marked as not repeatable because a return sent twice could be booked twice.
 */
export const setOutData = put<NewReturn>('v3/erp-sale/outadd', { repeatable: false })
/** Settles the returns with the given ids. */
export const settleInvoice = post<Id[]>('v3/erp-sale/settle')
