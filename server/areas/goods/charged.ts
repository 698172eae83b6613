import { formatAmount } from '#shared/amount.ts'
import { changeRow, putIn, rowFor, type Cart, type CartRow } from '../../checkout/carts.ts'
import { reservedStock } from '../../checkout/holds.ts'
import type { Context } from '../../http/serve.ts'
import { amount } from '../../kit/input.ts'
import { refuse } from '../../kit/refuse.ts'
import { sharesOf } from '../../ledger/amounts.ts'
import type { Line } from '../../ledger/booking.ts'
import { onePiece, piecesOf, stockOf } from '../../ledger/stock.ts'
import { articleOf, priceFor, type Article } from './articles.ts'

// Goods on a customer's bill, whatever sells them.

/** Goods in the cart. What they cost follows the goods and the member, unless the cashier has set a price. */
export interface Chosen {
  goods: number
  specification: number
  quantity: number
  price?: number
}

export const quantityOf = (value: unknown) => amount(value) || refuse('数量必须大于0，不要的商品请删除')

/** The same goods go into the row that they have last come into. */
export function putGoods(chosen: Chosen, cart: Cart, context: Context) {
  const { goods, specification, quantity } = chosen
  const same = rowFor<Chosen>(cart, context, (data) => data.goods === goods && data.specification === specification)
  if (!same) return putIn(cart, { ...chosen, quantity: quantity === 1 ? onePiece(stockOf(context.db, context.store, goods, specification)) : quantity }, context)
  changeRow(same.id, { ...same.data, ...chosen, quantity: formatAmount(same.data.quantity + quantity) }, context)
  return same.id
}

export interface Priced extends Article {
  id: number
  quantity: number
  /** Of one, for this customer. */
  charged: number
  total: number
}

/** The rows as they stand on the bill of a member, or of a guest. Goods that were deleted meanwhile are left out. */
export function priceRows(rows: CartRow<Chosen>[], member: number, { db }: Context): Priced[] {
  const level = db.sql.get`SELECT level FROM members WHERE id = ${member}`?.level
  return rows.flatMap(({ id, data: { goods, specification, quantity, price } }) => {
    const article = articleOf(db, goods, specification)
    const charged = price ?? (article ? priceFor(article, level) : 0)
    return article ? [{ ...article, id, quantity, charged, total: formatAmount(charged * quantity) }] : []
  })
}

/** The lines that bill a row. A package is billed by its parts, which share its price in proportion to their own. */
export function billLines(row: Priced): Line[] {
  const { quantity, price: listPrice, charged: price, total, parts } = row
  if (!parts.length) return [{ ...articleLine(row), quantity, listPrice, price, total }]
  const shares = sharesOf(total, parts.map((part) => part.price * part.quantity))
  return parts.map((part, index) => ({
    ...articleLine(part), quantity: formatAmount(quantity * part.quantity), listPrice: part.price, price, total: shares[index]!,
    package: { id: row.goods, name: row.name, price: listPrice, quantity: part.quantity },
  }))
}

/** Services are on no shelf, nor is a package without its parts. */
const articleLine = ({ goods, specification, name, specificationName, code, cost, kind }: Article) =>
  ({ goods, specification, name, specificationName, code, cost, ...(kind !== 1 && { moved: 0 }) })

/** Refuses what the shelf doesn't hold, or holds for a customer who is just paying at another till. */
export function checkStock(lines: Line[], context: Context) {
  const reserved = reservedStock(context)
  for (const { goods, specification, name, quantity } of piecesOf(lines)) {
    const left = stockOf(context.db, context.store, goods, specification)
    const others = reserved.find((piece) => piece.goods === goods && piece.specification === specification)
    const free = Math.max(formatAmount(left - (others?.quantity ?? 0)), 0)
    if (quantity > free) refuse(others ? `${name}只剩${free}，另一位顾客正在付款` : `${name}库存不足，只剩${left}`)
  }
}
