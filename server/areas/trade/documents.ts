import type { Depot } from '#store/erpDepot.ts'
import { conditionsOf, type Filters } from '../../http/filters.ts'
import type { Context } from '../../http/serve.ts'
import type { Row } from '../../kit/database.ts'
import { amount, whole, type PageQuery } from '../../kit/input.ts'
import { pageOfRows, type Condition } from '../../kit/lists.ts'
import { findRecord } from '../../kit/records.ts'
import { refuse } from '../../kit/refuse.ts'
import { totalOf, yuan } from '../../ledger/amounts.ts'
import { linesOf, returnedLines } from '../../ledger/trade.ts'

// Purchases, sales on account and their returns, as their pages read them.

/** What later payments brought of it: their discount leaves no debt, but is no money. */
const later = `(SELECT total(round(amount * 1.0 * payments.real / payments.due)) FROM settlements JOIN documents payments ON payments.id = payment WHERE document = documents.id)`

const documents = {
  columns: `documents.*, documents.real + ${later} paid, origin.code origin_code, (SELECT total(quantity) FROM lines WHERE document = documents.id) pieces`,
  from: 'documents LEFT JOIN documents origin ON origin.id = documents.origin',
}

export function pageOfDocuments<Query extends PageQuery>(kind: string, query: Query, filters: Filters<Query>, context: Context, ...further: Condition[]) {
  const conditions = [...further, ...conditionsOf(query, filters, context)]
  return pageOfRows(context.db, { ...documents, order: 'documents.id DESC' }, [['documents.store = ?', context.store], ['documents.kind = ?', kind], ...conditions], query)
}

export function documentOf(kind: string, id: unknown, { db, store }: Context): Row {
  return db.prepare(`SELECT ${documents.columns} FROM ${documents.from} WHERE documents.id = ? AND documents.kind = ? AND documents.store = ?`).get(whole(id), kind, store)
    ?? refuse('单据不存在')
}

/** What both a purchase and a sale say. */
export const headerOf = ({ id, code, due, pieces, rule_discount, paid, open, note, at, data }: Row) => ({
  id, gii_inventoryInCode: code, gii_total: yuan(due), gii_totalPurchaseNum: yuan(pieces), gii_discountRate: JSON.parse(data).rate ?? 100,
  gii_discountAmount: yuan(rule_discount), gii_primarySupplement: yuan(paid), laterDiscount: yuan(due - rule_discount - paid - open), gii_foldClause: yuan(open),
  gii_note: note, created_at: at,
})

/** What both kinds of returns say. */
export const returnOf = ({ id, code, origin_code, due, pieces, open, at }: Row) => ({
  id, gii_inventoryInCode: code, gii_inventoryErpInCode: origin_code ?? '', gii_returnAmount: yuan(due), gii_returnQuantity: yuan(pieces),
  gii_settle_status: open > 0 ? 0 : 1, created_at: at,
})

export const depotOf = ({ db }: Context, { depot }: Row): Depot | undefined => depot ? findRecord(db, 'depot', depot) : undefined

/** A line's price, quantity and rate, from which follows what it was reduced by. */
export const termsOf = ({ list_price, quantity, data }: Row) => ({ price: yuan(list_price), quantity: yuan(quantity), rate: Number(JSON.parse(data).rate ?? 100) })

interface Returned {
  id: unknown
  /** So many had come back when the page read the document. */
  before: unknown
  quantity: unknown
}

/** Takes goods of a document back, unless some have come back since the page read it: then this return may be among them. */
export function takeBack(kind: 'erpOut' | 'erpSaleReturn', { id, party }: Row, returned: Returned[], { isPaid }: { isPaid: boolean }, { db, ledger }: Context) {
  const known = linesOf(db, id)
  const wanted = returned.map((line) => ({ id: whole(line.id), before: amount(line.before), quantity: amount(line.quantity) }))
  const hasChanged = known.some((line) => wanted.find((each) => each.id === line.id)?.before !== yuan(line.returned))
  if (hasChanged) refuse('该单据已有新的退货，请核对后再提交')
  const lines = returnedLines(db, id, wanted)
  if (!lines.length) refuse('请输入退货数量')
  const paid = isPaid ? totalOf(lines) : 0
  ledger.book({ kind, party, origin: id, lines, paid })
}
