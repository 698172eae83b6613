/*
 * Lists and saves payments to suppliers. The open purchases to choose from come through
 * `getBuyList`, which is `getSalesList` of erpRepayment.ts under another name.
 */
import type { OpenDocument } from './erpRepayment.ts'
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

/** A payment for purchases has a row for each of them. */
export interface PaymentRow extends Payment {
  id: Id
  gs_supplierName: string
  gii_inventoryInCode?: string
  epr_pay_back?: number | string
  /** The purchase's debt before this payment. */
  epr_last_remainder?: number | string
  created_at: number
}

/**
 * Adds to an open purchase the share of the payment that goes to it: 100 may be split as 60 and 40
 * over two purchases.
 */
export type PaidPurchase = OpenDocument & { epr_pay_back: number | string }

export const getReceiptList = get<{ startTime?: Id; endTime?: Id; receipt?: string; supplierId?: Id; payTypeId?: Id; page?: number; pSize?: number }, Paged<PaymentRow>>('v3/erp-payment')
export const setReceiptData = save<{ receipt: Payment; record?: PaidPurchase[] }>('v3/erp-payment/')
export { getSalesList as getBuyList } from './erpRepayment.ts'
