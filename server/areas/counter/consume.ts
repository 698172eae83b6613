import { formatAmount } from '#shared/amount.ts'
import { customersCart, idsOf, rowsIn, rowsToPay, type Cart, type CartRow } from '../../checkout/carts.ts'
import { reservedStock } from '../../checkout/holds.ts'
import type { Sold } from '../../checkout/scenes.ts'
import type { Context } from '../../http/serve.ts'
import { whole } from '../../kit/input.ts'
import type { Fields } from '../../kit/records.ts'
import { refuse } from '../../kit/refuse.ts'
import { totalOf } from '../../ledger/amounts.ts'
import type { Line, StockChange } from '../../ledger/booking.ts'
import type { LedgerMember } from '../../ledger/ledger.ts'
import { stockOf } from '../../ledger/stock.ts'
import { articleOf, priceFor, type Article } from '../goods/articles.ts'

/** Goods in the cart. What they cost follows the goods and the member, unless the cashier has set a price. */
export interface Chosen {
  goods: number
  specification: number
  quantity: number
  price?: number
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

/** A package is billed by its parts, which share its price in proportion to their own. */
function linesOf(row: Priced): Line[] {
  const { goods, specification, name, specificationName, code, quantity, price: listPrice, charged: price, cost, total, parts } = row
  if (!parts.length) return [{ goods, specification, name, specificationName, code, quantity, listPrice, price, cost, total }]
  // Parts that cost nothing alone have a price in a package.
  const worth = parts.map((part) => part.price * part.quantity || 1e-6)
  const whole = worth.reduce((sum, each) => sum + each, 0)
  let [counted, billed] = [0, 0]
  return parts.map((part, index) => {
    counted += worth[index]!
    const share = formatAmount(total * counted / whole - billed)
    billed = formatAmount(billed + share)
    return {
      goods: part.goods, specification: part.specification, name: part.name, specificationName: part.specificationName, code: part.code,
      quantity: formatAmount(quantity * part.quantity), listPrice: part.price, price, cost: part.cost, total: share,
      package: { id: goods, name, price: listPrice, quantity: part.quantity },
    }
  })
}

/** What leaves the shelf. Services are on none, and packages are made of their parts. */
function piecesOf(rows: Priced[]) {
  const pieces = new Map<string, Required<Omit<StockChange, 'depot'>>>()
  const take = ({ kind, goods, specification, name, specificationName }: Article, quantity: number) => {
    if (kind !== 1) return
    const key = `${goods} ${specification}`
    const amount = formatAmount((pieces.get(key)?.amount ?? 0) - quantity)
    pieces.set(key, { goods, specification, name: [name, specificationName].filter(Boolean).join(' '), amount })
  }
  for (const row of rows) {
    take(row, row.quantity)
    for (const part of row.parts) take(part, row.quantity * part.quantity)
  }
  return pieces
}

/** Refuses what the shelf doesn't hold, or holds for a customer who is just paying at another till. */
export function checkStock(rows: Priced[], context: Context) {
  const reserved = reservedStock(context)
  for (const { goods, specification, name, amount } of piecesOf(rows).values()) {
    const left = stockOf(context.db, context.store, goods, specification)
    if (left + amount < 0) refuse(`${name}库存不足，只剩${left}`)
    const others = reserved.filter((other) => other.goods === goods && other.specification === specification)
    if (formatAmount(others.reduce((rest, other) => rest + other.amount, left + amount)) < 0) refuse(`${name}只剩${left}，另一位顾客正在付款`)
  }
}

/** The cart of a held order, or with 0 the open one of a customer. */
export const cartNamed = (held: number, member: number, context: Context): Cart =>
  held ? { scene: 'consume', owner: `held ${held}` } : customersCart('consume', member, context)

export function consumeSale({ goodsData, consumehangup_id }: Fields, context: Context, member?: LedgerMember): Sold {
  const payer = member?.id ?? 0
  const rows = rowsToPay<Chosen>(cartNamed(whole(consumehangup_id), payer, context), goodsData, context)
  const priced = priceRows(rows, payer, context)
  if (priced.length < rows.length) refuse('购物车中有商品已被删除，请刷新后重新结账')
  checkStock(priced, context)
  return {
    due: totalOf(priced),
    lines: priced.flatMap(linesOf),
    stock: [...piecesOf(priced).values()],
    rows: idsOf(rows),
  }
}

/** A held order lasts until everything in it is billed. */
export function endHeldOrder({ consumehangup_id }: Fields, context: Context) {
  const held = whole(consumehangup_id)
  if (held && !rowsIn(cartNamed(held, 0, context), context).length) {
    context.db.sql.run`DELETE FROM records WHERE id = ${held} AND kind = 'heldOrder' AND store = ${context.store}`
  }
}
