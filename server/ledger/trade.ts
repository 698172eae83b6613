import { refunds } from '#shared/returns.ts'
import type { Database, Row } from '../kit/database.ts'
import { refuse } from '../kit/refuse.ts'
import { hundredths, yuan } from './amounts.ts'
import type { Booking, Line, Settlement } from './booking.ts'
import { kinds } from './kinds.ts'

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

export function settle({ sql }: Database, payment: number, { kind, party, settles = [] }: Booking) {
  for (const { document, amount } of settles) {
    const { open } = sql.get`SELECT open FROM documents WHERE id = ${document} AND party = ${party ?? 0} AND kind = ${kinds[kind]?.pays ?? ''}` ?? refuse('单据不存在')
    const paid = hundredths(amount)
    if (paid > Number(open)) refuse('还款金额不能大于欠款金额')
    sql.run`INSERT INTO settlements (payment, document, before, amount) VALUES (${payment}, ${document}, ${open!}, ${paid})`
    sql.run`UPDATE documents SET settled = settled + ${paid} WHERE id = ${document}`
  }
}

/** The lines of a document, with the quantity and the amount that has come back of each. */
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
    quantity: line.returning, listPrice: yuan(line.list_price), price: yuan(line.price), cost: yuan(line.cost), total: given[index]!, origin: line.id, data: JSON.parse(line.data),
  })).filter(({ quantity }) => quantity)
}

/** Refuses goods that are not of that document, or more than are left of it. */
export function checkReturned(db: Database, { origin = 0, lines = [] }: Booking) {
  const back = lines.filter((line) => line.origin)
  if (!back.length) return
  const sold = linesOf(db, origin)
  for (const line of back) {
    const { quantity, returned } = sold.find(({ id }) => id === line.origin) ?? refuse(`${line.name}不在原单据中`)
    if (returned > quantity) refuse(`${line.name}的退货数量超过了可退的数量`)
  }
}
