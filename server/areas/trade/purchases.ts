/*
 * Takes goods in from suppliers and sends them back. Lines gather in a draft, `addInData` books
 * them as a purchase, `getThData` reads that purchase with its lines, and `editOutAdd` books a
 * return from them, which stays unsettled until `settleInvoice` clears it. The lists turn ledger
 * rows into the fields of the page, with `lineOf` shared by purchases and returns.
 */
import { purchaseLine, purchaseSums } from '#shared/purchase.ts'
import * as erpIn from '#store/erpIn.ts'
import { since, until } from '../../http/filters.ts'
import { serve, type Context } from '../../http/serve.ts'
import type { Row } from '../../kit/database.ts'
import { ids, list, records, whole } from '../../kit/input.ts'
import { findRecord } from '../../kit/records.ts'
import { refuse } from '../../kit/refuse.ts'
import { yuan } from '../../ledger/amounts.ts'
import { linesOf } from '../../ledger/trade.ts'
import { depotOf, documentOf, headerOf, pageOfDocuments, returnOf, takeBack, termsOf } from './documents.ts'
import { tradeDraft } from './draft.ts'

/**
 * Goods are priced at their cost, and the least rate is 1, so a purchase cannot be discounted down
 * to nothing.
 */
const draft = tradeDraft({ kind: 'erpIn', line: purchaseLine, sums: purchaseSums, priceOf: ({ cost }) => cost, leastRate: 1 })

serve(erpIn.getBufferList, (_, context) => draft.read(context))
// A list of goods has no `id` of its own and goes to `add`, as does a line whose id is 0. `void`
// drops the result of a change, so only adding answers with data.
serve(erpIn.addBufferData, (sent, context) => 'id' in sent && whole(sent.id) ? void draft.change(sent, context) : draft.add(sent, context))
serve(erpIn.delBufferData, (id, context) => draft.drop(id, context))
// Without an id the whole draft is dropped, not a single line.
serve(erpIn.delAll, (_, context) => draft.drop(undefined, context))

serve(erpIn.addInData, ({ id, goodssupplier_id: party, gii_discountRate: rate, gii_primarySupplement: paid, gii_note: note, goodsInData: lines }, context) => {
  if (whole(id)) refuse('已入库的单据不能修改')
  draft.book({ party, rate, paid, note, lines }, context)
})

const supplierOf = ({ db }: Context, { party }: Row) => findRecord(db, 'supplier', party)

const shown = (row: Row, context: Context): erpIn.Purchase => ({ ...headerOf(row), goodssupplier_id: row.party, supplier: supplierOf(context, row) })

/**
 * Price and total are the stored amounts, but the discount is worked out again from the terms of
 * the line, with the same `purchaseLine` that the draft uses.
 */
const lineOf = (row: Row, context: Context): erpIn.PurchaseLine => {
  const terms = termsOf(row)
  return {
    id: row.id, giid_goodsName: row.name, giid_specificationName: row.specification_name, giid_goods_code: row.code, depot: depotOf(context, row),
    giid_goodsPrice: terms.price, giid_goodsNumber: terms.quantity, giid_goodsDiscountRate: terms.rate, giid_goodsFoldAmount: purchaseLine(terms).discount,
    giid_discountAfterAmount: yuan(row.price), giid_goodsCashAmount: yuan(row.total), retiredQuantity: yuan(row.returned), totalReturnAmount: yuan(row.refunded),
  }
}

serve(erpIn.getInMobileList, (query, context) => {
  const { rows, page } = pageOfDocuments('erpIn', query, {
    inventoryCode: ['documents.code'], supplierId: 'documents.party', startTime: since('documents.at'), endTime: until('documents.at'),
  }, context)
  return { list: rows.map((row) => shown(row, context)), page }
})

serve(erpIn.getThData, (id, context) => {
  const purchase = documentOf('erpIn', ids(id)[0], context)
  return { returnInvoice: shown(purchase, context), dataItem: linesOf(context.db, purchase.id).map((line) => lineOf(line, context)) }
})

serve(erpIn.editOutAdd, ({ gii_returnInvoiceId, goodsOutData }, context) => {
  // `retiredQuantity` goes along as the page saw it, so that a return made in the meantime is
  // noticed: once 2 of 3 are back, a page that still shows 0 returned is refused.
  const returned = records<erpIn.PurchaseLine>(goodsOutData).map(({ id, retiredQuantity: before, giid_returnNumber: quantity }) => ({ id, before, quantity }))
  takeBack('erpOut', documentOf('erpIn', gii_returnInvoiceId, context), returned, { isPaid: false }, context)
})

serve(erpIn.getOutMobileList, (query, context) => {
  const { rows, page } = pageOfDocuments('erpOut', query, {
    text: ['documents.code', 'origin.code'], supplierId: 'documents.party', startTime: since('documents.at'), endTime: until('documents.at'),
  }, context)
  const shownReturn = (row: Row): erpIn.PurchaseReturn => ({
    ...returnOf(row), supplier: supplierOf(context, row),
    outDetailData: linesOf(context.db, row.id).map((line) => ({ ...lineOf(line, context), giid_returnNumber: yuan(line.quantity), giid_returnAmount: yuan(line.total) })),
  })
  return { list: rows.map(shownReturn), page }
})

// Takes one or several returns. One that is already settled is refused, so a repeated request does
// not clear it twice.
serve(erpIn.settleInvoice, (sent, { ledger }) => list(sent).flatMap(ids).forEach(ledger.clear))
