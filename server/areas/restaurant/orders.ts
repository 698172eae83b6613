import { formatAmount } from '#shared/amount.ts'
import type { CartRow } from '../../checkout/carts.ts'
import type { Context } from '../../http/serve.ts'
import type { Database } from '../../kit/database.ts'
import { refuse } from '../../kit/refuse.ts'
import type { Line } from '../../ledger/booking.ts'
import { piecesOf, stockOf } from '../../ledger/stock.ts'
import { priceFor, type Article } from '../goods/articles.ts'
import { billLines, type Chosen } from '../goods/charged.ts'

/** A dish in the cart of a table or a till. It is billed as it was ordered, whatever has become of the article since. */
export interface Ordered {
  article: Article
  quantity: number
  options: { id: number; name: string; price: number }[]
  attributes: { id: number; name: string }[]
  /** Of one, with its options. */
  listPrice: number
  /** What one costs instead: as staff have set it, or for a time of the day. */
  price?: number
  isOffer?: boolean
  remarks: string
  /** How many of them the kitchen knows of, and who has told it. */
  ordered?: number
  orderedBy?: number
}

export type OrderedRow = CartRow<Ordered>

/** What the store's tables and tills have ordered and not paid for. */
export function openRows({ db, store, now }: Context): OrderedRow[] {
  return db.sql.all`SELECT * FROM cart_rows WHERE store = ${store} AND (scene = 'fastfood' AND session IN (SELECT token FROM sessions WHERE expires > ${now})
    OR scene = 'consumeorder' AND owner IN (SELECT 'seating ' || id FROM records WHERE kind = 'seating'))`
    .map(({ id, owner, data }) => ({ id: Number(id), owner: String(owner), data: JSON.parse(String(data)) }))
}

/** What a row costs a guest, or a member of a level. She pays what staff have set, else the lowest price. */
export function priced({ id, data }: OrderedRow, level?: unknown) {
  const { article, quantity, options, listPrice, price = listPrice, isOffer } = data
  const optionPrices = options.map((option) => priceFor({ ...article, price: option.price, levels: article.levels.map((own) => ({ ...own, price: 0 })) }, level))
  const own = options.length ? formatAmount(optionPrices.reduce((sum, each) => sum + each, 0)) : priceFor(article, level)
  const isHers = (data.price === undefined || isOffer === true) && own < price
  const charged = isHers ? own : price
  return {
    ...article, ...(options.length && { specificationName: options.map(({ name }) => name).join('、') }),
    id, quantity, price: listPrice, charged, total: formatAmount(charged * quantity),
    selling: price, hers: isHers ? own : 0, optionPrices: isHers ? optionPrices : [],
  }
}

export const linesOf = (row: OrderedRow, level?: unknown): Line[] => billLines(priced(row, level)).map((line) => ({ ...line, note: row.data.remarks, data: { orderedBy: row.data.orderedBy } }))

/** Dishes that nobody has paid for at their till as goods of the counter, at the price at which they were ordered. A late payment still finds them. */
export function asGoods(rows: OrderedRow[], { sql }: Database) {
  for (const row of rows) {
    const { goods, specification, quantity, charged, price: listPrice } = priced(row)
    const chosen: Chosen = { goods, specification, quantity, price: charged === listPrice && !row.data.options.length ? undefined : charged }
    sql.run`UPDATE cart_rows SET scene = 'consume', data = ${JSON.stringify(chosen)} WHERE id = ${row.id}`
  }
  return rows
}

/** Tells what the shelf holds beside all that tables have ordered, but for one row. */
export function shelfFor(row: number, context: Context) {
  const others = piecesOf(openRows(context).filter(({ id }) => id !== row).flatMap((other) => linesOf(other)))
  return ({ goods, specification }: Pick<Article, 'goods' | 'specification'>) => {
    const ordered = others.find((piece) => piece.goods === goods && piece.specification === specification)?.quantity ?? 0
    return Math.max(formatAmount(stockOf(context.db, context.store, goods, specification) - ordered), 0)
  }
}

export function checkShelf(row: OrderedRow, context: Context) {
  const leftOf = shelfFor(row.id, context)
  for (const { quantity, ...piece } of piecesOf(linesOf(row))) if (quantity > leftOf(piece)) refuse(`${piece.name}库存不足，只剩${leftOf(piece)}`)
}
