import type { Customer } from './erpCustomer.ts'
import type { Purchase } from './erpIn.ts'
import { get, getAll, post, type Id, type Paged } from './operation.ts'

export interface Receipt {
  receipt_code?: string
  client_id: Id
  /** 1 for sales, 2 other. */
  err_type: number | string
  err_receivable: number | string
  err_discount_rate: number | string
  err_discount_money: number | string
  err_money: number | string
  err_description: string
}

/** One for sales has a row for each of them. */
export interface ReceiptRow extends Receipt {
  id: Id
  ecp_name: string
  gii_inventoryInCode?: string
  err_pay_back?: number | string
  err_last_remainder?: number | string
  created_at: number
  /** The sales that another receipt paid, with what is still owed of them. */
  repaymentRecord?: { invoice?: { gii_inventoryInCode: string }; err_pay_back: number | string; err_last_remainder: number | string }[]
}

/** A purchase or a sale of which something is owed. */
export type OpenDocument = Omit<Purchase, 'goodssupplier_id' | 'supplier'> & { gii_foldClause: number | string }

export type RepaidSale = OpenDocument & { err_pay_back: number | string }

export const getReceiptList = get<{ startTime?: Id; endTime?: Id; receipt?: string; clientId?: Id; payTypeId?: Id; page?: number; pSize?: number }, Paged<ReceiptRow>>('v3/erp-repayment')
export const getClientList = getAll<void, Customer>('v3/erp-repayment/page')
export const setReceiptData = post<{ receipt: Receipt; record?: RepaidSale[] }>('v3/erp-repayment/create')
/** What a customer still owes, with the `inventoryType` 5, or a supplier is owed, with 1. */
export const getSalesList = get<{
  inventoryType: Id
  inventoryCode?: string
  clientId?: Id
  searchQuery?: string
  supplierId?: Id
  page?: number
  pSize?: number
}, Paged<OpenDocument>>('v3/erp-repayment/invoice')
