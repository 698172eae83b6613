/*
 * Defines the calls for invoicing bills and for keeping the titles that invoices are made out to.
 * getInvoiceList offers the bills, setRecordData sends the ids of the chosen ones together with
 * the invoice's own fields, and from then on the bills belong to getOpenInvoiceList and the
 * invoice to getReceiptList. setRecordInfo changes an existing record.
 */
import { askAll, get, post, put, removeOne, save, view, type Id, type Operation, type Paged } from './operation.ts'

export interface InvoiceTitle {
  id: Id
  prt_member_id: Id
  prt_type: number | string
  prt_name: string
  prt_identification_number: string
  prt_phone: string
  prt_email: string
  prt_bank: string
  prt_bank_number: string
  prt_address: string
  mem_memberCardNum?: string
  mem_memberName?: string
  mem_memberMobile?: string
}

/**
 * Carries the buyer's name, tax number and bank details in fields of its own and has no id of an
 * InvoiceTitle, so a title has to be copied over field by field, `prt_name` to `pr_title_name` for
 * one.
 */
export interface InvoiceRecord {
  id: Id
  pr_status: number | string
  pr_invoice_code: string
  pr_invoice_code_info: number | string
  pr_invoice_number: number | string
  pr_invoice_amount: number | string
  pr_total_amount: number | string
  pr_type: number | string
  pr_title_name: string
  pr_identification_number: string
  pr_phone: string
  pr_email: string
  pr_bank: string
  pr_bank_number: string
  pr_address: string
  pr_member_id: Id
  created_at: number
}

export interface InvoicedBill {
  id: Id
  sc_invoiceCode: string
  /** The money that came in with it. */
  sc_realMoneyCount: number | string
  sc_consumeTypeName?: string
  sc_memberName?: string
  created_at?: number | string
  sc_note?: string
  /** Above 0 for a cancelled bill. */
  sc_refund_type?: Id
}

interface InvoiceFilter {
  page?: number
  pSize?: number
  /** The first and the last moment, in Unix seconds. */
  created_at?: number
  /**
   * Closes the range that `created_at` opens, and is no time of change: one day starting at
   * 1700006400 ends at 1700092799.
   */
  updated_at?: number
  searchSerm?: string
  memberText?: string
  consumePayType?: string
  userId?: Id
  member_id?: Id
}

export interface BillsFilter extends InvoiceFilter {
  sc_consumeType?: string
}

/**
 * Pages with `pageIndex`, while the bill and receipt lists below take `page`.
 */
export const getListData = get<{ type?: Id; name?: string; nameParams?: string; nomember?: Id; pageIndex?: number; pSize?: number }, Paged<InvoiceTitle>>('receipt/v1/title')
export const getTitleList = askAll<{ nomember?: Id; member_id?: Id }, InvoiceTitle>('receipt/v1/title/lists')
export const getItemData = view<InvoiceTitle>('receipt/v1/title/view')
export const setData = save<Partial<InvoiceTitle>>('receipt/v1/title/')
export const delAll = removeOne('receipt/v1/title/alldel')

/** The bills that can still be invoiced. */
export const getInvoiceList = get<BillsFilter, Paged<InvoicedBill>>('receipt/v1/record')
/** The bills that have been invoiced. */
export const getOpenInvoiceList = get<BillsFilter, Paged<InvoicedBill>>('receipt/v1/record/openlist')
export const getReceiptList = get<InvoiceFilter & { payStatus?: Id }, Paged<InvoiceRecord>>('receipt/v1/record/receiptlist')
/**
 * Both the list and the `invoice` inside an entry are optional, so skip entries without a bill
 * when collecting them.
 */
export const getRecordItemData = view<InvoiceRecord & { record?: { invoice?: InvoicedBill }[] }>('receipt/v1/record/view')
export const setRecordData = post<{ itemData: Partial<InvoiceRecord>; invoiceListData: Id[] }>('receipt/v1/record/setrecord')

/**
 * Kept apart because it is used twice: the call appends the id, so id "12" is put to
 * receipt/v1/record/update?id=12 with the whole record as data, while the `path` property stays
 * without a query. Object.assign adds `method` and `path` to the function, which makes it fit
 * Operation.
 */
const recordUpdate = 'receipt/v1/record/update'
/** Only ever updates. */
export const setRecordInfo: Operation<Partial<InvoiceRecord> & { id: Id }, unknown> = Object.assign(
  (record: Partial<InvoiceRecord> & { id: Id }) => put<typeof record>(`${recordUpdate}?id=${Number.parseInt(String(record.id), 10)}`)(record),
  { method: 'PUT', path: recordUpdate } as const,
)
