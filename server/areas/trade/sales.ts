/*
 * Sells goods from the depots to customers and takes them back. The lines of the draft become a
 * sale in `addInData`, `getInItemData` reads that sale with its lines, and `setOutData` books what
 * the customer returns. A return is either paid out at once or cleared later by `settleInvoice`.
 * The lists turn the ledger rows of both kinds into the fields of the page.
 */
import { saleLine, saleSums } from '#shared/sale.ts'
import * as erpSales from '#store/erpSales.ts'
import { since, until } from '../../http/filters.ts'
import { serve, type Context } from '../../http/serve.ts'
import type { Row } from '../../kit/database.ts'
import { ids, list, records, text, whole } from '../../kit/input.ts'
import { findRecord } from '../../kit/records.ts'
import { refuse } from '../../kit/refuse.ts'
import { yuan } from '../../ledger/amounts.ts'
import { linesOf } from '../../ledger/trade.ts'
import { depotOf, documentOf, headerOf, pageOfDocuments, returnOf, takeBack, termsOf } from './documents.ts'
import { tradeDraft } from './draft.ts'

/**
 * Unlike the draft of a purchase, this one uses the selling price and lets the rate go down to 0,
 * so goods may be given away.
 */
const draft = tradeDraft({ kind: 'erpSale', line: saleLine, sums: saleSums, priceOf: ({ price }) => price, leastRate: 0, takes: true })

serve(erpSales.getBufferList, (_, context) => draft.read(context))
// A line without an id, or with 0, is new. Changing a line answers with no data.
serve(erpSales.addBufferData, (sent, context) => whole(sent.id) ? void draft.change(sent, context) : draft.add(sent, context))
serve(erpSales.delBufferData, ({ id }, context) => draft.drop(id, context))
// `sent` holds the ids of the lines to drop, so lines that the page did not name are left to the
// draft.
serve(erpSales.delBufAll, (sent, context) => draft.drop(sent, context))

serve(erpSales.addInData, ({ id, client_id: party, gii_discountRate: rate, gii_primarySupplement: paid, gii_note: note, goodsSaleData: lines }, context) => {
  // An id means that the sale is booked and has already changed stock and debt, so it must not
  // pass through the draft again.
  if (whole(id)) refuse('已出库的单据不能修改')
  draft.book({ party, rate, paid, note, lines }, context)
})

const customerOf = ({ db }: Context, { party }: Row) => findRecord(db, 'customer', party)

const shown = (row: Row, context: Context): erpSales.Sale => ({ ...headerOf(row), client_id: row.party, client: customerOf(context, row) })

/**
 * Lines of sales and of returns both go through here; for a return, `shownReturn` adds the
 * quantity and amount that came back.
 */
const lineOf = (row: Row, context: Context): erpSales.SaleLine => {
  const terms = termsOf(row)
  return {
    id: row.id, goods_name: row.name, spe_name: row.specification_name, esd_goods_code: row.code, depot: depotOf(context, row), esd_remarks: row.note,
    goods_price: terms.price, esd_quantity: terms.quantity, esd_discount_ratio: terms.rate, esd_discount_price: saleLine(terms).discount,
    esd_discount_after_price: yuan(row.price), esd_sale_price: yuan(row.total), retiredQuantity: yuan(row.returned), totalReturnAmount: yuan(row.refunded),
  }
}

serve(erpSales.getSalesList, (query, context) => {
  const { rows, page } = pageOfDocuments('erpSale', query, {
    inventoryInCode: ['documents.code'], clientId: 'documents.party', startTime: since('documents.at'), endTime: until('documents.at'),
  }, context)
  return { list: rows.map((row) => shown(row, context)), page }
})

serve(erpSales.getInItemData, (id, context) => {
  const sale = documentOf('erpSale', ids(id)[0], context)
  return { returnInvoice: shown(sale, context), dataItem: linesOf(context.db, sale.id).map((line) => lineOf(line, context)) }
})

serve(erpSales.setOutData, ({ gii_returnInvoiceId, goodsOutData, settleStatus }, context) => {
  // `before` is the returned quantity that the page knew, which shows whether another return came
  // in between.
  const returned = records<erpSales.SaleLine>(goodsOutData).map(({ id, retiredQuantity: before, esd_return_quantity: quantity }) => ({ id, before, quantity }))
  // Status 1 books the refund as paid straight away; with any other value the return waits to be
  // settled.
  takeBack('erpSaleReturn', documentOf('erpSale', gii_returnInvoiceId, context), returned, { isPaid: text(settleStatus) === '1' }, context)
})

serve(erpSales.getOutList, (query, context) => {
  // A return is found by its own number or by that of the sale it belongs to.
  const { rows, page } = pageOfDocuments('erpSaleReturn', query, {
    outInvoiceCode: ['documents.code', 'origin.code'], clientId: 'documents.party', startTime: since('documents.at'), endTime: until('documents.at'),
  }, context)
  const shownReturn = (row: Row): erpSales.SaleReturn => ({
    ...returnOf(row), client: customerOf(context, row),
    erpSaleDetail: linesOf(context.db, row.id).map((line) => ({ ...lineOf(line, context), esd_return_quantity: yuan(line.quantity), esd_return_amount: yuan(line.total) })),
  })
  return { list: rows.map(shownReturn), page }
})

serve(erpSales.settleInvoice, (sent, { ledger }) => list(sent).flatMap(ids).forEach(ledger.clear))
