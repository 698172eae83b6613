import { paymentMethods } from '#shared/paymentMethods.ts'
import type { InvoicedBill, InvoiceRecord } from '#store/receipt.ts'
import type { Database, Row } from '../../kit/database.ts'
import { amount } from '../../kit/input.ts'
import { addRecord, changeRecord, findRecord, type Stored } from '../../kit/records.ts'
import { refuse } from '../../kit/refuse.ts'
import { billStamp } from '../../kit/times.ts'
import { yuan } from '../../ledger/amounts.ts'
import { nameOfKind } from '../../ledger/kinds.ts'

declare module '../../kit/records.ts' {
  interface Kinds {
    invoiceRecord: InvoiceRecord
  }
}

const earlier = paymentMethods.filter((method) => !method.income).map(({ key }) => `'${key}'`).join()

/**
 * Bills with the money that came in with them, less what customers had got back for goods by the time of the invoice: stored
 * value and points came in, and were invoiced, earlier.
 */
export const billsWithIncome = `(SELECT *, (SELECT coalesce(sum(amount), 0) FROM payments WHERE method NOT IN (${earlier}) AND document IN (
    SELECT documents.id UNION ALL SELECT id FROM documents back WHERE origin = documents.id AND kind = 'returnGoods' AND state = 1
      AND at <= coalesce((SELECT created FROM records WHERE id = documents.invoice), at))) income
  FROM documents WHERE kind NOT GLOB 'erp*') bills`

export const canBeInvoiced = 'bills.state = 1 AND bills.invoice IS NULL AND bills.income > 0'

export const billOnInvoice = ({ id, code, kind, name, at, note, income, state }: Row): InvoicedBill => ({
  id, sc_invoiceCode: code, sc_consumeTypeName: nameOfKind(kind), sc_realMoneyCount: yuan(income), sc_memberName: name, created_at: at, sc_note: note,
  sc_refund_type: state === 3 ? 1 : 0,
})

/** The number of the invoice that a bill stands on: the printed one, or that of the request for it. */
export function invoiceOf(db: Database, bill: number) {
  const invoice = findRecord(db, 'invoiceRecord', db.sql.get`SELECT invoice FROM documents WHERE id = ${bill}`?.invoice)
  return invoice && String(invoice.pr_invoice_number || invoice.pr_invoice_code)
}

/** Puts bills on a new invoice. It may be for less than has come in with them, not for more. */
export function invoiceBills(db: Database, { store, now }: { store: number; now: number }, bills: number[], invoice: Partial<InvoiceRecord>) {
  const found = db.sql.all`SELECT id, code FROM documents WHERE id IN (SELECT value FROM json_each(${JSON.stringify(bills)})) AND store = ${store}`
  const free = db.prepare(`SELECT id, income FROM ${billsWithIncome} WHERE id IN (SELECT value FROM json_each(?)) AND store = ? AND ${canBeInvoiced}`).all(JSON.stringify(bills), store)
  if (free.length < bills.length) {
    const codes = found.filter(({ id }) => !free.some((bill) => bill.id === id)).map(({ code }) => code)
    refuse(codes.length ? `单据${codes.join('、')}已开过票或已撤单，请先去掉` : '单据不存在')
  }
  const total = yuan(free.reduce((sum, { income }) => sum + Number(income), 0))
  const pr_total_amount = invoice.pr_total_amount === undefined ? total : amount(invoice.pr_total_amount)
  if (pr_total_amount > total) refuse(`发票金额不能超过单据金额${total}`)
  const id = addRecord(db, 'invoiceRecord', { ...invoice, pr_invoice_amount: total, pr_total_amount }, { store, now })
  changeRecord(db, 'invoiceRecord', { id, pr_invoice_code: `FP${billStamp(now)}${String(id % 10_000).padStart(4, '0')}` })
  db.sql.run`UPDATE documents SET invoice = ${id} WHERE id IN (SELECT value FROM json_each(${JSON.stringify(bills)}))`
  return id
}

/** What an invoice that was asked for is for by now: nothing that the customer has got back since. */
export function amountLeft(db: Database, { id, pr_total_amount }: Stored<'invoiceRecord'>) {
  const { income } = db.prepare(`WITH sold AS (SELECT id FROM documents WHERE invoice = ?)
    SELECT coalesce(sum(amount), 0) income FROM documents JOIN payments ON document = documents.id
    WHERE state = 1 AND method NOT IN (${earlier}) AND (documents.id IN sold OR kind = 'returnGoods' AND origin IN sold)`).get(id)!
  return Math.min(Number(pr_total_amount), yuan(income))
}
