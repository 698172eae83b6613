/*
 * Types a supplier with its contacts and binds the supplier endpoints to operations that callers
 * invoke later. The paged list, the view and the save share the Supplier shape, while
 * getSupplierList takes no input and yields suppliers without paging.
 */
import { askAll, get, removeOne, save, view, type Id, type Paged } from './operation.ts'

export interface Supplier {
  id: Id
  gs_supplierName: string
  gs_supplierNumber: string
  gs_supplierTypeId: Id
  gs_supplierPayable: number | string
  gs_supplierPrepayments: number | string
  gs_supplierAppreciationTax: number | string
  /** Province, city, district and detail joined by "-". */
  gs_supplierAddress: string
  gs_supplierNote: string
  contacts: SupplierContact[]
}

export interface SupplierContact {
  /** 0 until it is stored. */
  id: Id
  name: string
  phone: string
  telephone: string
  primary: number | string
}

export const getListData = get<{ text?: string; pageIndex?: number; pSize?: number }, Paged<Supplier>>('v3/erp-supplier')
/**
 * Partial accepts a supplier with fields left out, so the compiler does not notice a missing name.
 */
export const setData = save<Partial<Supplier>>('v3/erp-supplier/')
export const getItemData = view<Supplier>('v3/erp-supplier/view')
export const delAll = removeOne('v3/erp-supplier/alldel')
export const getSupplierList = askAll<void, Supplier>('v3/erp-supplier/supp')
