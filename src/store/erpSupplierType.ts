/*
 * Binds the operations on supplier types: a paged list, view, save and delete, plus an unpaged
 * list.
 */
import { get, getAll, removeOne, save, view, type Id, type Paged } from './operation.ts'

export interface SupplierType {
  id: Id
  gst_name: string
}

export const getData = get<{ text?: string; pageIndex?: number; pSize?: number }, Paged<SupplierType>>('v3/erp-supplier-type')
export const getItem = view<SupplierType>('v3/erp-supplier-type/view')
export const setData = save<Partial<SupplierType>>('v3/erp-supplier-type/')
export const delAll = removeOne('v3/erp-supplier-type/alldel')
/**
 * Lives under erp-supplier, not erp-supplier-type, so it does not share the others' prefix.
 */
export const getListTypeData = getAll<void, SupplierType>('v3/erp-supplier/lists')
