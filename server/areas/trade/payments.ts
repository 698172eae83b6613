/*
 * Books payments to suppliers and from customers, and lists open documents and past payments. Both
 * `setReceiptData` handlers rename the fields of their side into one `Payment` and give it to
 * `book`, which checks the documents through `settlements`, works out due, discount and money, and
 * passes them to the ledger. The receipt lists read payments back through `pageOfPayments` and
 * take rate and type from the JSON that `book` stored. `sides` ties each kind of payment to the
 * kind of document it settles.
 */
import { paymentSums } from '#shared/purchase.ts'
import { repaymentSums } from '#shared/sale.ts'
import * as erpPayment from '#store/erpPayment.ts'
import * as erpRepayment from '#store/erpRepayment.ts'
import type { Id } from '#store/operation.ts'
import { conditionsOf, since, until, type Filters } from '../../http/filters.ts'
import { serve, type Context } from '../../http/serve.ts'
import type { Row } from '../../kit/database.ts'
import { amount, records, text, whole, type PageQuery } from '../../kit/input.ts'
import { pageOfRows } from '../../kit/lists.ts'
import { findRecord } from '../../kit/records.ts'
import { refuse } from '../../kit/refuse.ts'
import { yuan } from '../../ledger/amounts.ts'
import type { Settlement } from '../../ledger/booking.ts'
import { oldestFirst } from '../../ledger/trade.ts'
import { headerOf, pageOfDocuments } from './documents.ts'
import { rateOf } from './draft.ts'

// What suppliers are paid and customers pay: for certain documents (type 1), or an amount without any (type 2).

serve(erpRepayment.getSalesList, (query, context) => {
  // Type 1 lists purchases, any other value sales. `inventoryType` has done its work with that, so
  // it names no column, and the last condition keeps out documents with nothing left to pay.
  const { rows, page } = pageOfDocuments(Number(query.inventoryType) === 1 ? 'erpIn' : 'erpSale', query, {
    inventoryType: false, inventoryCode: ['documents.code'], searchQuery: ['documents.code'], clientId: 'documents.party', supplierId: 'documents.party',
  }, context, ['documents.open > 0'])
  return { list: rows.map(headerOf), page }
})

interface Payment {
  party: Id
  type: unknown
  due: unknown
  rate: unknown
  note: unknown
  /** The documents as the page read them, with what is paid of each. */
  documents: { id: Id; open: unknown; paid: unknown }[]
}

const sides = {
  erpPayment: { of: 'erpIn', sums: paymentSums },
  erpRepayment: { of: 'erpSale', sums: repaymentSums },
}

/**
 * Type 2 takes the typed amount as due; any other type counts as 1 and adds up what is paid of
 * each document. For example, 45 at a rate of 90 is 40.5 of money and 4.5 of discount. Only type 2
 * may have a rate of 0. A type 2 repayment is spread over the customer's oldest sales, while a
 * type 2 payment to a supplier settles no purchase.
 */
function book(kind: keyof typeof sides, { party: sent, type, due: typed, rate: percent, note, documents }: Payment, context: Context) {
  const { db, ledger } = context
  const party = whole(sent)
  const isOther = whole(type) === 2
  const settles = isOther ? [] : settlements(kind, documents, context)
  const rate = rateOf(percent, isOther ? 0 : 1)
  const { due, discount, paid } = sides[kind].sums(isOther ? [amount(typed)] : settles.map((each) => each.amount), rate)
  if (!due) refuse('请输入金额')
  ledger.book({
    kind, party, due, ruleDiscount: discount, paid, note: text(note, 500, '备注'), data: { rate, type: isOther ? 2 : 1 },
    settles: isOther && kind === 'erpRepayment' ? oldestFirst(db, party, due) : settles,
  })
}

/** A debt that has changed since the page read it may have been paid by this very payment, or by somebody else. */
function settlements(kind: keyof typeof sides, documents: Payment['documents'], { db, store }: Context): Settlement[] {
  if (!documents.length) refuse('请选择单据！')
  // Nothing is booked until all documents are checked, so two entries for one document would both
  // match the same open amount. A repeat has to be caught here.
  const seen = new Set<number>()
  return documents.map(({ id, open, paid }) => {
    const document = whole(id)
    // Kind and store belong to the lookup, so a payment to a supplier cannot settle a sale, nor a
    // document of another store.
    const now: Row | undefined = db.sql.get`SELECT code, open FROM documents WHERE id = ${document} AND kind = ${sides[kind].of} AND store = ${store}`
    if (!now || seen.has(document)) refuse('单据不存在或重复')
    if (yuan(now.open) !== amount(open)) refuse(`单据${now.code}的欠款已变为${yuan(now.open)}，请核对后再提交`)
    seen.add(document)
    // A part that is empty or 0 is refused. Whether it exceeds the debt is not looked at here:
    // 20.01 for a debt of 20 passes this step and is turned down later.
    return { document, amount: amount(paid) || refuse(`请输入单据${now.code}的还款金额`) }
  })
}

serve(erpPayment.setReceiptData, ({ receipt, record, ...sent }, context) => {
  if (whole((sent as { id?: Id }).id)) refuse('已保存的付款单不能修改')
  const { supplier_id, epr_type, epr_receivable, epr_discount_rate, epr_description } = records<erpPayment.Payment>([receipt])[0]!
  book('erpPayment', {
    party: supplier_id, type: epr_type, due: epr_receivable, rate: epr_discount_rate, note: epr_description,
    documents: records<erpPayment.PaidPurchase>(record).map(({ id, gii_foldClause, epr_pay_back }) => ({ id, open: gii_foldClause, paid: epr_pay_back })),
  }, context)
})

serve(erpRepayment.setReceiptData, ({ receipt, record }, context) => {
  const { client_id, err_type, err_receivable, err_discount_rate, err_description } = records<erpRepayment.Receipt>([receipt])[0]!
  book('erpRepayment', {
    party: client_id, type: err_type, due: err_receivable, rate: err_discount_rate, note: err_description,
    documents: records<erpRepayment.RepaidSale>(record).map(({ id, gii_foldClause, err_pay_back }) => ({ id, open: gii_foldClause, paid: err_pay_back })),
  }, context)
})

/** A payment for certain documents has a row for each. */
const payments = {
  columns: 'documents.*, paid.code paid_code, amount, before',
  from: `documents LEFT JOIN settlements ON payment = documents.id AND documents.data ->> 'type' = 1 LEFT JOIN documents paid ON paid.id = settlements.document`,
  order: 'documents.id DESC, paid.id',
}

/** The numbers of the documents that a row is about. */
const codes = `coalesce(paid.code, (SELECT group_concat(one.code) FROM settlements JOIN documents one ON one.id = document WHERE payment = documents.id))`

type PaymentQuery = PageQuery & { receipt?: string; payTypeId?: Id; startTime?: Id; endTime?: Id }

function pageOfPayments(kind: keyof typeof sides, query: PaymentQuery, party: Id | undefined, context: Context) {
  // `receipt` matches the number of the payment or of a document it settled. A type 1 row is
  // compared with its own document, so of a payment for two purchases only the matching row is
  // found. A type 2 row is compared with the joined numbers of all the sales it paid.
  const filters: Filters<PaymentQuery & { party?: Id }> = {
    party: 'documents.party', receipt: ['documents.code', codes], payTypeId: `documents.data ->> 'type'`, startTime: since('documents.at'), endTime: until('documents.at'),
  }
  return pageOfRows(context.db, payments, [['documents.store = ?', context.store], ['documents.kind = ?', kind], ...conditionsOf({ ...query, party }, filters, context)], query)
}

const termsOf = ({ data }: Row): { rate: number; type: number } => JSON.parse(data)

serve(erpPayment.getReceiptList, ({ supplierId, ...query }, context) => {
  const { rows, page } = pageOfPayments('erpPayment', query, supplierId, context)
  // A row for a purchase shows the debt as it was before the payment: 0.5 paid of 50.5 gives a
  // remainder of 50.5. Type 2 has no `paid_code`, so these fields are left out.
  const shown = (row: Row): erpPayment.PaymentRow => ({
    id: row.id, receipt_code: row.code, epr_type: termsOf(row).type, supplier_id: row.party, gs_supplierName: findRecord(context.db, 'supplier', row.party)!.gs_supplierName,
    epr_receivable: yuan(row.due), epr_discount_rate: termsOf(row).rate, epr_discount_money: yuan(row.rule_discount), epr_money: yuan(row.real),
    epr_description: row.note, created_at: row.at,
    ...(row.paid_code && { gii_inventoryInCode: row.paid_code, epr_pay_back: yuan(row.amount), epr_last_remainder: yuan(row.before) }),
  })
  return { list: rows.map(shown), page }
})

/**
 * The remainder here is what is left after the payment: 15 paid of 40 gives 25. The rows for
 * single sales show the debt before the payment instead.
 */
const paidSales = ({ id }: Row, { db }: Context) =>
  db.sql.all`SELECT code, amount, before - amount rest FROM settlements JOIN documents ON documents.id = document WHERE payment = ${id} ORDER BY document`
    .map(({ code, amount, rest }) => ({ invoice: { gii_inventoryInCode: String(code) }, err_pay_back: yuan(amount), err_last_remainder: yuan(rest) }))

serve(erpRepayment.getReceiptList, ({ clientId, ...query }, context) => {
  const { rows, page } = pageOfPayments('erpRepayment', query, clientId, context)
  // A repayment without chosen sales is one row: its whole due stands as paid back, and the sales
  // it was spread over are nested in `repaymentRecord`.
  const shown = (row: Row): erpRepayment.ReceiptRow => ({
    id: row.id, receipt_code: row.code, err_type: termsOf(row).type, client_id: row.party, ecp_name: findRecord(context.db, 'customer', row.party)!.ecp_name,
    err_receivable: yuan(row.due), err_discount_rate: termsOf(row).rate, err_discount_money: yuan(row.rule_discount), err_money: yuan(row.real),
    err_description: row.note, created_at: row.at,
    ...(row.paid_code
      ? { gii_inventoryInCode: row.paid_code, err_pay_back: yuan(row.amount), err_last_remainder: yuan(row.before) }
      : { err_pay_back: yuan(row.due), repaymentRecord: paidSales(row, context) }),
  })
  return { list: rows.map(shown), page }
})
