/*
 * Works out what a cart at the counter costs, and tidies up held orders once they are billed. The
 * sale takes the chosen rows from the cart, prices them for the payer and checks the stock of the
 * resulting lines. It changes no order itself; that is left to the step that is handed the bill's
 * number.
 */
import { customersCart, idsOf, rowsIn, rowsToPay, type Cart } from '../../checkout/carts.ts'
import type { Sold } from '../../checkout/scenes.ts'
import type { Context } from '../../http/serve.ts'
import { whole } from '../../kit/input.ts'
import type { Fields } from '../../kit/records.ts'
import { refuse } from '../../kit/refuse.ts'
import { totalOf } from '../../ledger/amounts.ts'
import type { LedgerMember } from '../../ledger/ledger.ts'
import { billBooking } from '../appointments/bookings.ts'
import { billLines, checkStock, priceRows, type Chosen } from '../goods/charged.ts'

/** The cart of a held order, or with 0 the open one of a customer. */
export const cartNamed = (held: number, member: number, context: Context): Cart =>
  held ? { scene: 'consume', owner: `held ${held}` } : customersCart('consume', member, context)

export function consumeSale({ goodsData, consumehangup_id }: Fields, context: Context, member?: LedgerMember): Sold {
  const payer = member?.id ?? 0
  const rows = rowsToPay<Chosen>(cartNamed(whole(consumehangup_id), payer, context), goodsData, context)
  const priced = priceRows(rows, payer, context)
  // Rows whose goods are gone get no price and drop out. Without this comparison the rest would be
  // sold without a word about them.
  if (priced.length < rows.length) refuse('购物车中有商品已被删除，请核对后重新结账')
  const lines = priced.flatMap(billLines)
  checkStock(lines, context)
  return { due: totalOf(priced), lines, rows: idsOf(rows) }
}

export function endHeldOrder({ consumehangup_id }: Fields, context: Context, _: Fields, bill: number) {
  const held = whole(consumehangup_id)
  // With 0 the sale came from an open cart, and there is no order to end.
  if (!held) return
  billBooking(held, bill, context)
  endWhenEmpty(held, context)
}

/** A held order lasts until everything in it is billed. */
export function endWhenEmpty(held: number, context: Context) {
  // Rows that were not paid for keep the order alive. The owner of a held cart doesn't depend on
  // the member, so 0 will do here.
  if (!rowsIn(cartNamed(held, 0, context), context).length) {
    context.db.sql.run`DELETE FROM records WHERE id = ${held} AND kind = 'heldOrder' AND store = ${context.store}`
  }
}
