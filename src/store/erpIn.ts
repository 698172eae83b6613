import type { Customer, CustomerGroup } from './erpCustomer.ts'
import type { Depot } from './erpDepot.ts'
import type { Supplier } from './erpSupplier.ts'
import { askAll, editing, get, post, remove, save, view, type Edited, type Id, type Paged } from './operation.ts'

/** A line of a purchase, or of a sale on account, that is being written. */
export interface TradeDraftLine {
  id: Id
  eb_goodsName: string
  eb_specificationName?: string
  /** Empty where the store keeps one depot only. */
  depot_id: Id
  /** What lies there. */
  depot_number?: number | string
  /** What there is of it in all, on a line that takes goods. */
  goodsNumber?: { gn_number: number | string }
  eb_goodsNumber: number | string
  eb_goodsPrice: number | string
  /** A whole percent; 100 is no discount. */
  eb_goodsDiscountRate: number | string
  eb_goodsFoldAmount: number | string
  eb_goodsCashAmount: number | string
  eb_discountAfterAmount: number | string
  eb_goodsNote?: string
}

export interface Purchase {
  id: Id
  gii_inventoryInCode: string
  goodssupplier_id: Id
  supplier?: Supplier
  gii_total: number | string
  gii_totalPurchaseNum: number | string
  gii_discountRate?: number | string
  gii_discountAmount?: number | string
  /** Paid with the purchase, and in the meantime. */
  gii_primarySupplement: number | string
  /** What later payments took off, as far as the server says it. */
  laterDiscount?: number
  /** Still owed. */
  gii_foldClause?: number | string
  gii_note?: string
  created_at: number
}

export interface PurchaseLine {
  id: Id
  giid_goodsName: string
  giid_specificationName?: string
  giid_goods_code?: string
  giid_goodsPrice?: number | string
  giid_goodsNumber: number | string
  giid_goodsCashAmount: number | string
  giid_goodsDiscountRate: number | string
  giid_goodsFoldAmount: number | string
  giid_discountAfterAmount?: number | string
  depot?: Depot
  /** Returned before. */
  retiredQuantity: number | string
  totalReturnAmount: number | string
  /** Returned now. */
  giid_returnNumber?: number | string
  returnAmount?: number | string
}

export interface PurchaseReturn {
  id: Id
  gii_inventoryInCode: string
  gii_inventoryErpInCode?: string
  supplier?: Supplier
  gii_returnQuantity: number | string
  gii_returnAmount: number | string
  gii_settle_status?: number | string
  created_at: number
  outDetailData: (PurchaseLine & { giid_returnAmount: number | string })[]
}

type NewPurchase = Partial<Purchase> & { goodsInData: TradeDraftLine[] }
type NewReturn = Partial<Purchase> & {
  id: Id
  gii_returnInvoiceId: Id
  gii_returnQuantity: number | string
  gii_returnAmount: number | string
  gii_inventoryErpInCode: string
  goodsOutData: PurchaseLine[]
}

export const getInList = get('v3/erp-in')
export const getOutList = get('v3/erp-out')
export const getGoodsData = get('v3/goods')
export const getGroupList = get('v3/erp-customer-group')
export const addInData = save<NewPurchase>('v3/erp-in/')
export const getBufferList = askAll<void, TradeDraftLine>('v3/erp-in/buttfer')
/** Adds goods by bar code, one or as many more, or as picked; or updates a line. An addition replies with the number of new lines. */
export const addBufferData = save<{ goodsCode: string; more?: number } | object[] | TradeDraftLine | Edited<TradeDraftLine>, number>('v3/erp-in/', { create: 'addbuf', update: 'editbut', ...editing })
export const setGroupData = save<Partial<CustomerGroup>>('v3/erp-customer-group/')
/** Deletes a draft line, not a purchase. */
export const delBufferData = remove('v3/erp-in/delete')
export const delGroupData = remove('v3/erp-customer-group/delete')
export const getInItemData = view('v3/erp-in/outdata')
export const getItemData = view<Customer>('v3/erp-customer/view')
export const getItemGroupData = view<CustomerGroup>('v3/erp-customer-group/view')
export const getListGroupData = get('v3/erp-customer-group/list')
export const getThData = view<{ returnInvoice: Purchase; dataItem: PurchaseLine[] }>('v3/erp-out/outdata')
export const editOutAdd = post<NewReturn>('v3/erp-out/outadd')
export const getInMobileList = get<{ inventoryCode?: string; supplierId?: Id; startTime?: Id; endTime?: Id; pageIndex?: number; pSize?: number }, Paged<Purchase>>('v3/erp-in/lists')
export const getOutMobileList = get<{ text?: string; supplierId?: Id; startTime?: Id; endTime?: Id; pageIndex?: number; pSize?: number }, Paged<PurchaseReturn>>('v3/erp-out/lists')
/** Empties the draft. */
export const delAll = post<void>('v3/erp-in/alldel')
/** Settles the returns with the given ids. */
export const settleInvoice = post<Id[]>('v3/erp-in/settle')
