import type { Customer } from './erpCustomer.ts'
import type { Sale } from './erpSales.ts'
import { get, type Id, type Paged, post } from './operation.ts'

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

export interface ReceiptRow extends Receipt {
  ecp_name: string
  gii_inventoryInCode?: string
  err_pay_back?: number | string
  err_last_remainder?: number | string
  created_at: number
  repaymentRecord?: { invoice?: Sale; err_pay_back: number | string; err_last_remainder: number | string }[]
}

export type RepaidSale = Sale & { err_pay_back: number | string }

export const getReceiptList = get<{ startTime?: Id; endTime?: Id; receipt?: string; clientId?: Id; payTypeId?: Id; page?: number; pSize?: number }, Paged<ReceiptRow>>('v3/erp-repayment')
export const getClientList = get<void, Customer[]>('v3/erp-repayment/page')
export const setReceiptData = post<{ receipt: Receipt; record?: RepaidSale[] }>('v3/erp-repayment/create')
/** The sales that a customer still owes; their `inventoryType` is 5. */
export const getSalesList = get<{ inventoryCode?: string; inventoryType: Id; clientId?: Id; page?: number; pSize?: number }, Paged<Sale>>('v3/erp-repayment/invoice')
