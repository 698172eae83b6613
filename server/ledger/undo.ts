/*
 * Cancels a bill by reading what was recorded under its id and booking the opposite sums, first
 * for the bills that refer to it, then for balances, cards and stock, and last for coupons,
 * earnings and instalments. Refusals can come after rows have been written, so the caller must
 * hold a transaction.
 */
import type { Row } from '../kit/database.ts'
import { refuse } from '../kit/refuse.ts'
import { yuan } from './amounts.ts'
import { changeBalance, changeCouponStock, writeCard } from './balances.ts'
import { voidEarnings } from './earnings.ts'
import type { Books } from './ledger.ts'
import { changeStock, openDepot } from './stock.ts'

/** Undoes a customer's bill, with all that goes on with it: everything goes back the way it came, or nothing does. */
export function undo(books: Books, bill: number) {
  const { db: { sql }, desk: { store } } = books
  // The state changes before anything else, so a second call for the same bill matches no row and
  // is refused.
  const { kind } = (sql.get`UPDATE documents SET state = 3 WHERE id = (SELECT id FROM bills WHERE id = ${bill} AND store = ${store} AND state IN (1, 4)) RETURNING kind`
    ?? refuse('该单据已撤单或不能撤单')) as Row
  for (const { id } of sql.all`SELECT id FROM bills WHERE origin = ${bill} AND state = 1 ORDER BY id DESC`) undo(books, Number(id))

  for (const { member, account, amount } of sql.all`SELECT member, account, sum(amount) amount FROM changes WHERE bill = ${bill} GROUP BY member, account` as Row[]) {
    changeBalance(books, account, { amount: -yuan(amount), source: '撤单' }, { member, bill, kind })
  }
  for (const { card, amount } of sql.all`SELECT card, sum(amount) amount FROM card_changes WHERE bill = ${bill} GROUP BY card` as Row[]) {
    if (amount) writeCard(books, { card, amount: -amount, type: 4 }, bill)
  }
  // Three pieces sold from depot 2 sum to -300 hundredths, so 3 return there, or to the home depot
  // if depot 2 is closed. Goods that came in must leave the depot they entered, and changeStock
  // refuses when it holds too few.
  for (const piece of sql.all`SELECT goods, specification, depot, sum(amount) amount,
      (SELECT trim(name || ' ' || specification_name) FROM lines WHERE document = ${bill} AND lines.goods = stock_changes.goods AND lines.specification = stock_changes.specification) name
    FROM stock_changes WHERE document = ${bill} GROUP BY goods, specification, depot` as Row[]) {
    const { goods, specification, name, depot } = piece
    changeStock(books, { goods, specification, name, depot: piece.amount < 0 ? openDepot(books, depot) : depot, amount: -yuan(piece.amount) }, bill)
  }

  if (sql.get`SELECT 1 FROM held_coupons WHERE given_by = ${bill} AND state = 3`) refuse('赠送的优惠券已使用，不能撤单')
  sql.run`DELETE FROM held_coupons WHERE given_by = ${bill}`
  // Coupons spent on this bill become usable again, and each counts once more in its coupon's
  // stock.
  for (const { id } of sql.all`UPDATE held_coupons SET state = 2, used = 0, bill = NULL WHERE bill = ${bill} RETURNING id`) changeCouponStock(books.db, Number(id), 1)
  voidEarnings(books.db, bill)
  sql.run`DELETE FROM instalments WHERE bill = ${bill} AND credited IS NULL`
}
