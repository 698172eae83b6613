import { formatAmount } from '#shared/amount.ts'
import type { Goods, Specification } from '#store/goodsManage.ts'
import type { GoodsPackageLine } from '#store/goodsPackage.ts'
import type { Database } from '../../kit/database.ts'
import { list, text } from '../../kit/input.ts'
import { picture } from '../../kit/pictures.ts'
import { stockOf } from '../../ledger/stock.ts'
import { findRecord, recordsOf, type Field, type Fields, type Stored } from '../../kit/records.ts'

/** 1 goods that are kept in stock, 2 services, 3 packages of goods. */
export type GoodsKind = 1 | 2 | 3

const searched: Field<'goods'>[] = ['goo_name', 'goo_code', 'goo_pinYin', 'goo_nick']

/** The goods that a filter of the pickers and lists leaves. */
export function findGoods(db: Database, store: number, filter: Fields) {
  const wanted = text(filter.text, 50).toLowerCase()
  const kinds = list(filter.kinds).map(String)
  const types = text(filter.goodsTypeId) && typesBelow(db, Number(filter.goodsTypeId))
  const status = text(filter.status) || '1'
  const barCodes = new Set(wanted && recordsOf(db, 'specification').filter(({ sl_barCode }) => sl_barCode === wanted).map(({ goods_id }) => goods_id))
  return recordsOf(db, 'goods', store)
    .filter((goods) => String(goods.goo_status) === status
      && (!kinds.length || kinds.includes(String(goods.goo_goodsOrService)))
      && (!types || types.has(Number(goods.goodsTypeId)))
      && (!wanted || barCodes.has(goods.id) || searched.some((field) => String(goods[field] ?? '').toLowerCase().includes(wanted))))
    .toSorted((a, b) => Number(a.goo_sort) - Number(b.goo_sort))
}

/** Goods as the pages read them, with their specifications and what the store has of them. */
export function showGoods(db: Database, store: number, goods: Stored<'goods'>): Goods {
  const children = specificationsOf(db, goods.id).map((specification) => ({ ...specification, gn_number: stockOf(db, store, goods.id, specification.id) }))
  return {
    ...goods,
    coverImage: picture(db, goods.goo_cover_image),
    goodsType: findRecord(db, 'goodsType', goods.goodsTypeId),
    goodsUnit: findRecord(db, 'goodsUnit', goods.goodsUnit_id),
    gn_number: children.length ? children.reduce((sum, { gn_number }) => sum + gn_number, 0) : stockOf(db, store, goods.id),
    ...(children.length && { children }),
  }
}

function specificationsOf({ sql }: Database, goods: number) {
  return sql.all`SELECT id, data FROM records WHERE kind = 'specification' AND data ->> 'goods_id' = ${goods} ORDER BY id`
    .map(({ id, data }) => ({ ...JSON.parse(String(data)), id }) as Specification & { id: number })
}

/** What one picks or scans: goods without specifications, or one specification. */
export interface Article {
  goods: number
  specification: number
  name: string
  specificationName: string
  code: string
  kind: GoodsKind
  price: number
  cost: number
  /** What a package holds. */
  parts: GoodsPackageLine[]
  /** The prices of the member levels. */
  levels: LevelPrice[]
}

/** A percentage of the price, a price of its own, or both: the lower one counts, and 0 or nothing is none. */
export interface LevelPrice {
  level_id: number
  spe_id: number
  mlp_discount?: number | string
  mlp_price?: number | string
}

/** Goods have a specification exactly when they come in several. */
export function articleOf(db: Database, store: number, goodsId: unknown, specificationId: unknown): Article | undefined {
  const goods = findRecord(db, 'goods', goodsId, store)
  if (!goods) return
  const specifications = specificationsOf(db, goods.id)
  const specification = specifications.find(({ id }) => id === Number(specificationId))
  if (specifications.length && !specification) return
  // Level prices are set for the goods (1) or for each specification (2).
  const priced = { 1: 0, 2: specification?.id ?? 0 }[Number(goods.goo_discountType)]
  return {
    goods: goods.id,
    specification: specification?.id ?? 0,
    name: goods.goo_name,
    specificationName: specification?.sl_title ?? '',
    code: (specification ? specification.sl_barCode : goods.goo_code) ?? '',
    kind: Number(goods.goo_goodsOrService) as GoodsKind,
    price: formatAmount(specification ? specification.sl_sellingPrice : goods.goo_price),
    cost: formatAmount(specification ? specification.sl_warehousingPrice : goods.goo_purchasePrice),
    parts: goods.goodsPackageDetail ?? [],
    levels: (goods.levelPrices ?? []).filter(({ spe_id }: LevelPrice) => spe_id === priced),
  }
}

/** What a bar code stands for. The codes of specifications come first. */
export function articleWithCode(db: Database, store: number, code: string) {
  const specifications = db.sql.all`SELECT id, data ->> 'goods_id' goods FROM records WHERE kind = 'specification' AND data ->> 'sl_barCode' = ${code}`
  const goods = db.sql.all`SELECT id goods, 0 id FROM records WHERE kind = 'goods' AND data ->> 'goo_code' = ${code}`
  for (const found of [...specifications, ...goods]) {
    const article = isOnSale(db, found.goods) && articleOf(db, store, found.goods, found.id)
    if (article) return article
  }
}

export const isOnSale = (db: Database, goods: unknown) => String(findRecord(db, 'goods', goods)?.goo_status) === '1'

/** What a member of a level pays, or without one a guest. */
export function priceFor({ price, levels }: Article, level: unknown) {
  const own = levels.find(({ level_id }) => level_id === level)
  const prices = [formatAmount(own?.mlp_price), formatAmount(price * formatAmount(own?.mlp_discount) / 100)].filter(Boolean)
  return prices.length ? Math.min(...prices) : price
}

function typesBelow(db: Database, id: number) {
  const types = recordsOf(db, 'goodsType')
  const found = new Set([id])
  let size
  do {
    size = found.size
    for (const type of types) if (found.has(Number(type.gt_pid))) found.add(type.id)
  } while (found.size > size)
  return found
}
