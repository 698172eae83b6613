import type { RecordText } from '#blocks/list.ts'
import { formatTime } from '#blocks/time.ts'
import { showMoney } from '#blocks/units.ts'
import type { InvoicedBill } from '#store/receipt.ts'

export const buyerKinds = [
  { value: '1', label: '个人/事业单位' },
  { value: '2', label: '单位' },
]

export const buyerKind = (type: unknown) => buyerKinds.find(({ value }) => value === String(type))?.label

/** A bill as one chooses it for an invoice. */
export const billText = (bill: InvoicedBill): RecordText => ({
  heading: bill.sc_memberName || bill.sc_consumeTypeName,
  figure: showMoney(bill.sc_realMoneyCount),
  lines: [['', bill.sc_invoiceCode], ['', formatTime(bill.created_at, 'YYYY-MM-DD HH:mm')]],
  more: [['', bill.sc_memberName && bill.sc_consumeTypeName], ['备注：', bill.sc_note]],
})
