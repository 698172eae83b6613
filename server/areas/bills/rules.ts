/*
 * Serves the list of bills and the view of one bill, leaving the conditions and the shaping to
 * bills.ts.
 */
import * as invoice from '#store/invoice.ts'
import { serve } from '../../http/serve.ts'
import { ids, list, text } from '../../kit/input.ts'
import { pageOfRows } from '../../kit/lists.ts'
import { refuse } from '../../kit/refuse.ts'
import { billConditions, shownBill, wholeBill } from './bills.ts'

serve(invoice.getInvoiceList, (filter, { db, store }) => {
  const kinds = list(filter.sc_consumeType).map((kind) => text(kind, 50))
  // The bills are listed newest first, with the number deciding between those of the same time so
  // that pages keep a fixed order.
  const { rows, page } = pageOfRows(db, { from: 'bills', order: 'at DESC, id DESC' }, [
    ...billConditions(filter, store, 'bills'),
    kinds.length && ['kind IN (SELECT value FROM json_each(?))', JSON.stringify(kinds)],
  ], filter)
  return { list: rows.map((row) => shownBill(db, row)), page }
})

serve(invoice.getInvoiceView, ({ id }, { db, store, now }) => {
  // A bill of another store opens if it belongs to a member, because her own list shows what she
  // did in all stores.
  const bill = db.sql.get`SELECT * FROM bills WHERE id = ${ids(id)[0]!} AND (store = ${store} OR member IS NOT NULL)`
  return wholeBill(db, bill ?? refuse('单据不存在'), now)
})
