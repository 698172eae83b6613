/*
 * Answers the requests about invoices: which bills may go on one, what an existing one holds, and
 * how one is issued. Bills are read through billsWithIncome, so the lists, the refusals and the
 * totals rest on the same income. An invoice is issued either at once over chosen bills, stored
 * with pr_status 1, or by moving a requested one from 0 to 1. Until that move its amount is worked
 * out anew from the payments; from then on the stored amount stands.
 */
import * as receipt from '#store/receipt.ts'
import { since, until } from '../../http/filters.ts'
import { moveState, servePlain } from '../../http/plainRecords.ts'
import { serve, type Context } from '../../http/serve.ts'
import { ids, text, whole } from '../../kit/input.ts'
import { pageOfRows } from '../../kit/lists.ts'
import { changeRecord } from '../../kit/records.ts'
import { refuse } from '../../kit/refuse.ts'
import { billConditions } from '../bills/bills.ts'
import { amountLeft, billOnInvoice, billsWithIncome, canBeInvoiced, invoiceBills } from './invoices.ts'

/** The bills of this store, invoiced or not yet. */
function billsOf(query: receipt.BillsFilter, condition: string, { db, store }: Context) {
  const kind = text(query.sc_consumeType, 50)
  const { rows, page } = pageOfRows(db, { from: billsWithIncome, order: 'at DESC, id DESC' }, [
    ['bills.store = ?', store], ...billConditions(query, store, 'bills'), kind && ['bills.kind = ?', kind], [condition],
  ], query)
  return { list: rows.map(billOnInvoice), page }
}

/** Why the one bill with this number can't be invoiced. */
function whyNotInvoiced({ searchSerm }: receipt.BillsFilter, { db, store }: Context) {
  // The search leaves out canBeInvoiced, so that it finds the very bill which the list had to
  // drop. A second row means that the text fits several bills, and then no single reason would be
  // true.
  const { rows: [bill, other] } = pageOfRows(db, { from: billsWithIncome, order: 'id DESC' }, billConditions({ searchSerm }, store, 'bills'), {})
  if (!bill || other) return
  const { code, state, invoice, income } = bill
  // The first match wins: a bill that is both invoiced and cancelled is reported as invoiced.
  // Undefined remains for a bill that could be invoiced but was kept out by another filter, such
  // as its kind.
  return invoice ? `单据${code}已开过票`
    : state !== 1 ? `单据${code}${state === 3 ? '已撤单' : '还没有付款'}，不能开票`
    : income <= 0 ? `单据${code}没有可开票的金额：储值支付的部分在充值时开票，积分支付和已退的部分不开票`
    : undefined
}

serve(receipt.getInvoiceList, (query, context) => {
  const found = billsOf(query, canBeInvoiced, context)
  return { ...found, reason: found.list.length || !text(query.searchSerm) ? undefined : whyNotInvoiced(query, context) }
})
serve(receipt.getOpenInvoiceList, (query, context) => billsOf(query, 'bills.invoice IS NOT NULL', context))

const invoices = servePlain({
  kind: 'invoiceRecord', ownByStore: true,
  list: receipt.getReceiptList,
  filters: {
    searchSerm: ['pr_invoice_code', 'pr_invoice_code_info', 'pr_invoice_number'], memberText: ['pr_title_name', 'pr_email', 'pr_phone'],
    created_at: since('created_at'), updated_at: until('created_at'), payStatus: 'pr_status', consumePayType: false, userId: false, member_id: false,
  },
})

serve(receipt.getRecordItemData, (id, context) => {
  const invoice = invoices.read(id, context)
  const bills = context.db.prepare(`SELECT * FROM ${billsWithIncome} WHERE bills.invoice = ? ORDER BY id`).all(invoice.id)
  // The later spread overrides the stored amount while the invoice is still a request. One asked
  // for at 100 of which 30 has been paid back shows 70; one asked for at 50 stays at 50, since
  // amountLeft takes the smaller figure.
  return {
    ...invoice, record: bills.map((bill) => ({ invoice: billOnInvoice(bill) })),
    ...(!Number(invoice.pr_status) && { pr_total_amount: amountLeft(context.db, invoice) }),
  }
})

/** What stands on the printed invoice, zeros before it included. */
function printed({ pr_invoice_code_info, pr_invoice_number }: Partial<receipt.InvoiceRecord>) {
  const [code, number] = [text(pr_invoice_code_info), text(pr_invoice_number)]
  // Number turns '0000' into 0, which refuses a code of zeros alone, while the text itself is what
  // gets stored, so '00123' keeps its zeros.
  if (!/^\d{1,12}$/.test(code) || !Number(code)) refuse('请输入正确的发票代码,发票号码一般是10位或12位')
  if (!/^\d{1,8}$/.test(number) || !Number(number)) refuse('请输入正确的发票号码，发票号码一般是8位')
  return { pr_invoice_code_info: code, pr_invoice_number: number }
}

serve(receipt.setRecordData, ({ itemData: sent, invoiceListData }, context) => {
  const itemData = sent ?? {}
  const of = (field: keyof receipt.InvoiceRecord, needed = '') => text(itemData[field], 200) || (needed ? refuse(needed) : '')
  // Whatever is not '2' is stored as '1', and its identification number is emptied even if one was
  // sent.
  const isCompany = of('pr_type') === '2'
  // The arguments are worked out before the call, so a missing or malformed field is refused
  // before a record is added or a bill is marked.
  invoiceBills(context.db, context, ids(invoiceListData), {
    ...printed(itemData), pr_status: 1, pr_member_id: whole(itemData.pr_member_id), pr_total_amount: itemData.pr_total_amount, pr_type: isCompany ? '2' : '1',
    pr_title_name: of('pr_title_name', '请填写发票抬头'), pr_phone: of('pr_phone', '请填写收票人联系电话'), pr_email: of('pr_email', '请输入正确的邮箱'),
    pr_identification_number: isCompany ? of('pr_identification_number', '为确保开票成功请谨慎添加纳税人识别号') : '',
    pr_bank: of('pr_bank'), pr_bank_number: of('pr_bank_number'), pr_address: of('pr_address'),
  })
})

// The page sends the whole invoice back; of that, issuing it takes only its numbers.
serve(receipt.setRecordInfo, (invoice, context) => {
  const numbers = printed(invoice)
  const asked = moveState('invoiceRecord', invoice.id, 'pr_status', { from: [0], to: 1 }, context)
  // Zero is falsy, so a request whose bills have no money left ends in the refusal instead of an
  // invoice over nothing.
  const pr_total_amount = amountLeft(context.db, asked) || refuse('单据已撤单或退货，不能开票')
  changeRecord(context.db, 'invoiceRecord', { id: asked.id, ...numbers, pr_total_amount })
})
