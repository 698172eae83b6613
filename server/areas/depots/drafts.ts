import { formatAmount } from '#shared/amount.ts'
import * as erpDepot from '#store/erpDepot.ts'
import { changeRow, dropRows, idsOf, putIn, rowsIn, rowsToPay, type Cart, type CartRow } from '../../checkout/carts.ts'
import { serve, type Context } from '../../http/serve.ts'
import { amount, ids, records, text, whole } from '../../kit/input.ts'
import type { Fields } from '../../kit/records.ts'
import { refuse } from '../../kit/refuse.ts'
import { setting } from '../../kit/settings.ts'
import { yuan } from '../../ledger/amounts.ts'
import { articleOf, articleWithCode, offSaleWithCode, type Article } from '../goods/articles.ts'

// Business on account and of stock is written line by line. Until the document is made, its lines wait in a draft: one for
// each account and kind of document.

export interface Drafted {
  goods: number
  specification: number
}

export interface DraftLine<Data> {
  id: number
  data: Data
  article: Article
}

export const draftOf = (kind: string, { account }: Context): Cart => ({ scene: kind, owner: `account ${account.id}` })

/** The lines with their goods; without those whose goods were deleted meanwhile. */
export const draftLines = <Data extends Drafted>(draft: Cart, context: Context) => withGoods(rowsIn<Data>(draft, context), context)

function withGoods<Data extends Drafted>(rows: CartRow<Data>[], { db }: Context): DraftLine<Data>[] {
  return rows.flatMap(({ id, data }) => {
    const article = articleOf(db, data.goods, data.specification)
    return article ? [{ id, data, article }] : []
  })
}

/** How many there are with so many more, or less where that is below 0. */
export function raised(number = 0, more: unknown) {
  const change = text(more, 20)
  return Math.max(0, formatAmount(number + (change.startsWith('-') ? -amount(change.slice(1)) : amount(change))))
}

/**
 * Puts in what a page names by `goodsCode`, or as picked, in a list or under numbers; gives how many that are. The same goods
 * stay in one line, unless `isSame` says that it is about others: `write` also gets what it says already, and how many more a
 * page says there are; what only corrects that needs the line.
 */
export function putGoods<Data extends Drafted>(
  draft: Cart, sent: object, context: Context, write: (article: Article, before?: Data, more?: unknown) => Data, isSame = (_: Data) => true,
) {
  const { more, corrects, ...named } = sent as Fields
  const articles = articlesNamed(named, draft, context)
  for (const article of articles) {
    const same = rowsIn<Data>(draft, context).find(({ data }) => data.goods === article.goods && data.specification === article.specification && isSame(data))
    if (!same && corrects) refuse(notListed)
    if (same) changeRow(same.id, write(article, same.data, more), context)
    else putIn(draft, write(article, undefined, more), context)
  }
  return articles.length
}

/** What is off sale may still lie there: it is counted and moved, but not traded. */
function withCode(code: string, { scene }: Cart, { db }: Context) {
  const article = articleWithCode(db, code)
  if (article) return article
  const [found = refuse('没有这个条码的商品，请先在商品列表添加'), other] = offSaleWithCode(db, code)
  const isTraded = scene !== 'erpCheck' && scene !== 'erpTurn'
  return (!isTraded && !other && found.article) || refuse(`${found.name}已下架，请先在商品回收站恢复`)
}

function articlesNamed({ goodsCode, ...picked }: Fields, draft: Cart, context: Context) {
  const { db } = context
  const rows = records<Fields>(Object.keys(picked).filter((name) => /^\d+$/.test(name)).map((name) => picked[name]))
  const articles = goodsCode === undefined
    ? rows.map(({ goods_id, id }) => articleOf(db, whole(goods_id), whole(id)) ?? refuse('商品不存在，或没有选择规格'))
    : [withCode(text(goodsCode, 50) || refuse('请输入条码'), draft, context)]
  const other = articles.find(({ kind }) => kind !== 1)
  if (other) refuse(`${other.name}不是实物商品，没有库存`)
  return articles.length ? articles : refuse('请选择商品')
}

/** Its document may have been made meanwhile. */
export const notListed = '该商品已不在清单中'

/** Changes a line that is still there. */
export function changeLine<Data extends Drafted>(draft: Cart, id: unknown, context: Context, change: (line: DraftLine<Data>) => Data) {
  const [line] = withGoods(rowsIn<Data>(draft, context, ids(id)), context)
  if (!line) refuse(notListed)
  changeRow(line.id, change(line), context)
}

/** Drops the lines with these ids, or all. */
export const dropLines = (draft: Cart, context: Context, wanted?: unknown) =>
  dropRows(idsOf(rowsIn(draft, context, wanted === undefined ? undefined : ids(wanted))), context)

/** Takes the lines that a page shows out of the draft, for their document: that can be made only once. */
export function takeLines<Data extends Drafted>(draft: Cart, shown: unknown, context: Context) {
  const rows = rowsToPay<Data>(draft, shown, context, '清单已变化，请核对后再提交')
  const lines = withGoods(rows, context)
  if (lines.length < rows.length) refuse('清单中有商品已被删除，请核对后再提交')
  dropRows(idsOf(rows), context)
  const shownWith = new Map(records<Fields>(shown).map((row) => [whole(row.id), row]))
  return lines.map((line) => ({ ...line, shown: shownWith.get(line.id) ?? {} }))
}

/** Whether the store lets one choose a depot; else each document takes what it needs wherever that lies. */
export const usesDepots = ({ db, store }: Context) => setting(db, store, 'erp_erp_depotStatus') === '1'

/** By its id, a line says of which draft it is. */
serve(erpDepot.getDepotGoodsStock, ({ depotId, bufferId }, { db, store }) => {
  const stock = db.sql.get`SELECT quantity FROM stock JOIN cart_rows ON goods = data ->> 'goods' AND specification = data ->> 'specification'
    WHERE cart_rows.id = ${whole(bufferId)} AND scene GLOB 'erp*' AND cart_rows.store = ${store} AND stock.store = ${store} AND depot = ${whole(depotId)}`
  return stock ? { id: whole(depotId), edn_number: yuan(stock.quantity) } : null
})
