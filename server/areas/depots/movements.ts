/*
 * Serves the pages that list which document lines moved some goods, and one that lists the depots
 * where those goods lie now. For each listing of lines, `movements` gets a condition on the kind
 * of document and a function that names the columns as its page wants them; it adds the goods, the
 * store and the paging itself. The last operation reads the current stock and no documents.
 */
import * as erpNumber from '#store/erpNumber.ts'
import { serve, type Context } from '../../http/serve.ts'
import type { Row } from '../../kit/database.ts'
import { whole } from '../../kit/input.ts'
import { pageOfRows, type Condition } from '../../kit/lists.ts'
import { findRecord } from '../../kit/records.ts'
import { refuse } from '../../kit/refuse.ts'
import { yuan } from '../../ledger/amounts.ts'
import { nameOfKind } from '../../ledger/kinds.ts'
import { countedLine } from './counts.ts'

// The documents that moved an article, and where it lies now.

const ofKind = (kind: string): Condition => ['documents.kind = ?', kind]
/** What was sold at the tills, in bills of any kind. */
const sold: Condition = [`documents.kind NOT GLOB 'erp*' AND documents.kind <> 'returnGoods'`]

/** An undone bill has moved nothing in the end. */
function movements<Shown>(query: erpNumber.GoodsQuery, kind: Condition, { db, store }: Context, show: (line: Row) => Shown) {
  // The condition names the goods but no specification, so lines of different specifications come
  // in one list, the latest line first. The LEFT JOIN keeps lines of documents that have no
  // operator account; an inner join would lose them.
  const { rows, page } = pageOfRows(db, {
    columns: 'lines.*, documents.code number, documents.kind, at, accounts.name operator',
    from: 'lines JOIN documents ON documents.id = document LEFT JOIN accounts ON accounts.id = operator', order: 'lines.id DESC',
  }, [['goods = ? AND documents.store = ? AND state <> 3', whole(query.goodsId), store], kind], query)
  // These fields stand after the spread, so they win over fields of the same name from `show`.
  return { list: rows.map((line) => ({ ...show(line), id: line.id, created_at: line.at, user: { username: line.operator ?? '' } })), page }
}

/** The pages name a kind by a number. */
const kindOf = (named: Record<number, string>, type: unknown) => ofKind(named[whole(type)] ?? refuse('没有这种单据'))

// Type 1 lists `erpIn` and 2 `erpOut`; `kindOf` refuses another number before anything is queried.
serve(erpNumber.getItem, (query, context) => movements(query, kindOf({ 1: 'erpIn', 2: 'erpOut' }, query.type), context, (line) => ({
  gii_inventoryInCode: line.number, giid_goodsName: line.name, giid_specificationName: line.specification_name,
  giid_goodsNumber: yuan(line.quantity), giid_returnNumber: yuan(line.quantity),
})))

serve(erpNumber.getSale, (query, context) => movements(query, kindOf({ 5: 'erpSale', 6: 'erpSaleReturn' }, query.type), context, (line) => ({
  gii_inventoryInCode: line.number, goods_name: line.name, spe_name: line.specification_name, esd_quantity: yuan(line.quantity),
})))

serve(erpNumber.getChange, (query, context) =>
  movements(query, ofKind('erpCheck'), context, (line) => ({ gii_inventoryInCode: line.number, ...countedLine(line, context) })))

/**
 * Needs the aliases `number` and `kind` that `movements` selects from the document, not columns of
 * the line.
 */
const billOf = ({ number, kind }: Row) => ({ sc_invoiceCode: number, sc_consumeTypeName: nameOfKind(kind) })

serve(erpNumber.getConsum, (query, context) => movements(query, sold, context, (line) => ({
  ...billOf(line), cid_goo_name: line.name, cid_specificationName: line.specification_name, cid_goo_code: line.code, cid_consumeNumber: yuan(line.quantity),
})))

serve(erpNumber.getConsumeReturn, (query, context) => movements(query, ofKind('returnGoods'), context, (line) => ({
  ...billOf(line), rgd_goods_name: line.name, rgd_spe_name: line.specification_name, rgd_goods_code: line.code, rgd_return_quantity: yuan(line.quantity),
})))

serve(erpNumber.getGoodsDepotData, ({ goodsId, ...query }, { db, store }) => {
  // A depot that has run out keeps its stock row with a quantity of 0, so the condition leaves it
  // out.
  const { rows, page } = pageOfRows(db, { from: 'stock JOIN stocked USING (store, goods, specification)', order: 'specification, depot' }, [
    ['stock.store = ? AND goods = ? AND quantity > 0', store, whole(goodsId)],
  ], query)
  // The `!` relies on a depot with stock rows keeping its record: `kept` in rules.ts objects to
  // deleting one.
  return { list: rows.map((row) => ({ goo_name: row.name, sl_title: row.title, depot: findRecord(db, 'depot', row.depot)!, edn_number: yuan(row.quantity) })), page }
})
