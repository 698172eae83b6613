import { refunds } from '#shared/returns.ts'
import type { Database, Row } from '../kit/database.ts'
import { refuse } from '../kit/refuse.ts'
import { hundredths, yuan } from './amounts.ts'
import type { Booking, Line, Settlement } from './booking.ts'
import { kinds } from './kinds.ts'
import type { Books } from './ledger.ts'

// Business on account: who owes what, and what comes back.

/** What a supplier or customer owes or is owed, in all. The amount from before the books has gone as far as payments went beyond the documents that they paid. */
export function debtOf({ sql }: Database, party: number, opening: number) {
  const { open, beyond } = sql.get`SELECT
    coalesce(sum(iif(kind IN ('erpIn', 'erpSale'), max(open, 0), 0)), 0) open,
    coalesce(sum(iif(kind IN ('erpPayment', 'erpRepayment'), due - (SELECT coalesce(sum(amount), 0) FROM settlements WHERE payment = documents.id), 0)), 0) beyond
    FROM documents WHERE party = ${party}`!
  return yuan(Number(open) + Math.max(hundredths(opening) - Number(beyond), 0))
}

/** What an amount pays of what is owed, the oldest documents first. */
export function oldestFirst({ sql }: Database, party: number, amount: number): Settlement[] {
  let left = hundredths(amount)
  const owed = sql.all`SELECT id, open FROM documents WHERE party = ${party} AND kind IN ('erpIn', 'erpSale') AND open > 0 ORDER BY id`
  return owed.flatMap(({ id, open }) => {
    const paid = Math.min(Number(open), left)
    left -= paid
    return paid ? [{ document: Number(id), amount: yuan(paid) }] : []
  })
}

/** An earlier document that one of this kind, store and party may refer to. */
function earlier({ db: { sql }, desk }: Books, { kind, party }: Booking, id: number) {
  const document = sql.get`SELECT id, open FROM documents WHERE id = ${id} AND store = ${desk.store} AND party IS ${party ?? null} AND kind = coalesce(${kinds[kind].of ?? null}, kind)`
  return (document ?? refuse('原单据不存在')) as { id: number; open: number }
}

/** Pays what a payment says of earlier documents. */
export function settle(books: Books, payment: number, booking: Booking) {
  const { sql } = books.db
  const { settles = [], due = 0 } = booking
  if (settles.reduce((sum, { amount }) => sum + hundredths(amount), 0) > hundredths(due)) refuse('付款金额少于所付单据的金额')
  for (const { document, amount } of settles) {
    const { open } = earlier(books, booking, document)
    const paid = hundredths(amount)
    if (paid > open) refuse('还款金额不能大于欠款金额')
    sql.run`INSERT INTO settlements (payment, document, before, amount) VALUES (${payment}, ${document}, ${open}, ${paid})`
    sql.run`UPDATE documents SET settled = settled + ${paid} WHERE id = ${document}`
  }
}

/** The lines of a document as its table has them, with the quantity and the amount that has come back of each. */
export function linesOf({ sql }: Database, document: number): Row[] {
  return sql.all`SELECT lines.*, coalesce(back.quantity, 0) returned, coalesce(back.total, 0) refunded FROM lines
    LEFT JOIN (SELECT lines.origin, sum(quantity) quantity, sum(total) total FROM documents JOIN lines ON lines.document = documents.id
      WHERE documents.origin = ${document} AND state <> 3 GROUP BY lines.origin) back ON back.origin = lines.id
    WHERE lines.document = ${document} ORDER BY lines.id`
}

/** Lines that take goods of a document back: so many of each line, at what they give back. */
export function returnedLines(db: Database, document: number, wanted: { id: number; quantity: number }[]): Line[] {
  const { discount } = db.sql.get`SELECT rule_discount + coupon_discount + day_discount + rounding discount FROM documents WHERE id = ${document}`!
  const lines = linesOf(db, document).map((line) => ({ ...line, returning: wanted.find(({ id }) => id === line.id)?.quantity ?? 0 }) as Row)
  const given = refunds(lines.map(({ total, quantity, returned, refunded, returning }) =>
    ({ total: yuan(total), quantity: yuan(quantity), returned: yuan(returned), refunded: yuan(refunded), returning })), yuan(discount))
  return lines.map((line, index): Line => ({
    goods: line.goods, specification: line.specification, name: line.name, specificationName: line.specification_name, code: line.code, depot: line.depot ?? undefined,
    quantity: line.returning, moved: line.moved ? line.returning : 0, listPrice: yuan(line.list_price), price: yuan(line.price), cost: yuan(line.cost), total: given[index]!, origin: line.id, data: JSON.parse(line.data),
  })).filter(({ quantity }) => quantity)
}

/** Refuses to take back what the earlier document doesn't have, or more than is left of it. */
export function checkReturned(books: Books, booking: Booking) {
  const back = (booking.lines ?? []).filter(({ origin }) => origin)
  if (!back.length) return
  const sold = linesOf(books.db, earlier(books, booking, booking.origin ?? 0).id)
  for (const line of back) {
    const { quantity, returned } = sold.find(({ id }) => id === line.origin) ?? refuse(`${line.name}不在原单据中`)
    if (returned > quantity) refuse(`${line.name}的退货数量超过了可退的数量`)
  }
}
