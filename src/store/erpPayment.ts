import type { Purchase } from './erpIn.ts'
import { get, type Id, type Paged, save } from './operation.ts'

export interface Payment {
  receipt_code?: string
  supplier_id: Id
  /** 1 for purchases, 2 other. */
  epr_type: number | string
  epr_receivable: number | string
  epr_discount_rate: number | string
  epr_discount_money: number | string
  epr_money: number | string
  epr_description: string
}

export interface PaymentRow extends Payment {
  gs_supplierName: string
  gii_inventoryInCode?: string
  epr_pay_back?: number | string
  /** The purchase's debt before this payment. */
  epr_last_remainder?: number | string
  created_at: number
}

export type PaidPurchase = Purchase & { epr_pay_back: number | string }

export const getReceiptList = get<{ startTime?: Id; endTime?: Id; receipt?: string; supplierId?: Id; payTypeId?: Id; page?: number; pSize?: number }, Paged<PaymentRow>>('v3/erp-payment')
export const setReceiptData = save<{ receipt: Payment; record?: PaidPurchase[] }>('v3/erp-payment/')
/** The purchases still owed to a supplier; their `inventoryType` is 1. */
export const getBuyList = get<{ searchQuery?: string; supplierId?: Id; inventoryType: Id; page?: number; pSize?: number }, Paged<Purchase>>('v3/erp-repayment/invoice')
