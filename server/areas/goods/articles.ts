import { formatAmount } from '#shared/amount.ts'
import { GOODS_REFUSED } from '#store/components.ts'
import type { Database, Row } from '../../kit/database.ts'
import { refuse } from '../../kit/refuse.ts'

/** 1 goods that are kept in stock, 2 services, 3 packages of goods. */
export type GoodsKind = 1 | 2 | 3

/** What one picks or scans: goods, or one of their specifications. */
export interface Article {
  goods: number
  specification: number
  name: string
  specificationName: string
  code: string
  kind: GoodsKind
  isOnSale: boolean
  price: number
  cost: number
  /** What a package holds. */
  parts: (Article & { quantity: number })[]
  /** What members pay: a percentage of the price, a price of its own, or both. */
  levels: { level: number; discount: number; price: number }[]
}

/** Goods that are sold in specifications are nothing without one. */
export function articleOf(db: Database, goods: number, specification: number): Article | undefined {
  const { sql } = db
  const row: Row | undefined = sql.get`SELECT * FROM goods WHERE id = ${goods} AND status <> 0`
  const own: Row | undefined = row?.specified ? sql.get`SELECT * FROM specifications WHERE id = ${specification} AND goods = ${goods}` : row
  if (!row || !own) return
  const id = row.specified ? specification : 0
  return {
    goods, specification: id, name: row.name, specificationName: own.title ?? '', code: own.code, kind: row.kind, isOnSale: row.status === 1,
    price: own.price / 100, cost: own.cost / 100,
    parts: row.kind === 3 ? partsOf(db, goods) : [],
    levels: row.level_pricing === 1 ? levelsOf(db, goods, 0) : row.level_pricing === 2 && id ? levelsOf(db, goods, id) : [],
  }
}

const levelsOf = ({ sql }: Database, goods: number, specification: number) =>
  sql.all`SELECT level, discount / 100.0 discount, price / 100.0 price FROM level_prices WHERE goods = ${goods} AND specification = ${specification}` as Row[] as Article['levels']

const partsOf = (db: Database, goods: number) =>
  db.sql.all`SELECT goods, specification, quantity / 100.0 quantity FROM package_parts JOIN goods part ON part.id = goods
    WHERE package = ${goods} AND kind <> 3 ORDER BY package_parts.id`.flatMap((part: Row) => {
    const article = articleOf(db, part.goods, part.specification)
    return article ? [{ ...article, quantity: Number(part.quantity) }] : []
  })

/** What a bar code stands for among what is on sale; where it fits several, their prices may differ, and the cashier has to choose. */
export function articleWithCode(db: Database, code: string) {
  const found: Row[] = db.sql.all`SELECT goods, specifications.id specification FROM specifications JOIN goods ON goods.id = goods
    WHERE specifications.code = ${code} AND status = 1 AND specified = 1
    UNION ALL SELECT id, 0 FROM goods WHERE code = ${code} AND status = 1 AND specified = 0 LIMIT 2`
  if (found.length > 1) refuse('这个条码对应多个商品或规格，请点“选择商品”选取', GOODS_REFUSED)
  if (found[0]) return articleOf(db, found[0].goods, found[0].specification)
  const specified = db.sql.get`SELECT id, name FROM goods WHERE code = ${code} AND status = 1 AND specified = 1`
  if (!specified) return
  const isReady = db.sql.get`SELECT 1 FROM specifications WHERE goods = ${specified.id!}`
  refuse(isReady ? `${specified.name}按规格销售，请点“选择商品”选取` : `${specified.name}还没有规格，请先在商品列表中填写规格信息`, GOODS_REFUSED)
}

/** What a bar code stands for in the recycle bin, with its article unless it is only sold by specification. Two at most. */
export function offSaleWithCode(db: Database, code: string) {
  const found: Row[] = db.sql.all`SELECT goods, specifications.id specification, name FROM specifications JOIN goods ON goods.id = goods
    WHERE specifications.code = ${code} AND status = 2 AND specified = 1
    UNION ALL SELECT id, 0, name FROM goods WHERE code = ${code} AND status = 2 LIMIT 2`
  return found.map(({ goods, specification, name }) => ({ name, article: articleOf(db, goods, specification) }))
}

/** What a member of a level pays, or without one a guest: never more than a guest. */
export function priceFor({ price, levels }: Article, level: unknown) {
  const own = levels.find((each) => each.level === level)
  const prices = own ? [own.price, formatAmount(price * own.discount / 100)].filter(Boolean) : []
  return Math.min(price, ...prices)
}
