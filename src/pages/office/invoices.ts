import type { RecordText } from '#blocks/list.ts'
import { formatTime } from '#blocks/time.ts'
import { showMoney } from '#blocks/units.ts'
import type { Id } from '#store/operation.ts'
import type { InvoicedBill } from '#store/receipt.ts'

/** The bills that were ticked for an invoice which is made by now. */
export const invoiced = new Set<Id>()

export const buyerKinds = [
  { value: '1', label: '个人/事业单位' },
  { value: '2', label: '单位' },
]

export const buyerKind = (type: unknown) => buyerKinds.find(({ value }) => value === String(type))?.label

/** A bill as one chooses it for an invoice. Some lists know no more of it than its number and amount. */
export function billText(bill: InvoicedBill): RecordText {
  const heading = bill.sc_memberName || bill.sc_consumeTypeName || bill.sc_invoiceCode
  return {
    heading,
    figure: showMoney(bill.sc_realMoneyCount),
    state: Number(bill.sc_refund_type) > 0 ? ['已撤单', 'negative'] : undefined,
    lines: [['', heading === bill.sc_invoiceCode ? '' : bill.sc_invoiceCode], ['', formatTime(bill.created_at, 'YYYY-MM-DD HH:mm')]],
    more: [['', bill.sc_memberName && bill.sc_consumeTypeName], ['备注：', bill.sc_note]],
  }
}
