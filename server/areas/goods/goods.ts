import type { Goods, Specification } from '#store/goodsManage.ts'
import type { Paged } from '#store/operation.ts'
import { conditionsOf, type Filters } from '../../http/filters.ts'
import type { Context } from '../../http/serve.ts'
import type { Database, Row } from '../../kit/database.ts'
import { text, whole, type PageQuery } from '../../kit/input.ts'
import { lower, pageOfRows, type Condition } from '../../kit/lists.ts'
import { picture } from '../../kit/pictures.ts'
import { findRecord, type Stored } from '../../kit/records.ts'
import { stockOf } from '../../ledger/stock.ts'

// Goods as the pages read them. What a till sells is in articles.ts, how they are written in saveGoods.ts.

export const goodsWith = ({ sql }: Database, id: unknown): Row | undefined => sql.get`SELECT * FROM goods WHERE id = ${Number(id) || 0} AND status <> 0`

/** A part of the name, short name, initials or bar code, or the whole bar code of a specification. */
export function withText(wanted: unknown): Condition {
  const sought = text(wanted, 50)
  return ['(instr(searched, ?) OR id IN (SELECT goods FROM specifications WHERE code = ?))', lower(sought), sought]
}

/** What is sold in specifications can't be sold before it has some. */
export const isComplete: Condition = ['(specified = 0 OR EXISTS (SELECT 1 FROM specifications WHERE specifications.goods = goods.id))']

/** A type, whose id takes the question mark, and those below it. */
export const typesFrom = `WITH RECURSIVE below (id) AS (
  VALUES (?) UNION SELECT records.id FROM records JOIN below ON CAST(data ->> 'gt_pid' AS INTEGER) = below.id WHERE kind = 'goodsType')
  SELECT id FROM below`

/** Of a type or one below it. */
export const ofType = (wanted: unknown): Condition => [`type IN (${typesFrom})`, whole(wanted)]

/** A page of the goods that a query asks for, among those on sale (1) or in the recycle bin (2). */
export function pageOfGoods<Query extends PageQuery>(
  query: Query, filters: Filters<Query>, context: Context, status = 1, ...further: Condition[]
): Paged<Goods> {
  const { rows, page } = pageOfRows(context.db, { columns: 'id', from: 'goods', order: 'sort, id DESC' }, [
    ['status = ?', status], ...conditionsOf(query, filters, context), ...further,
  ], query)
  return { list: rows.map(({ id }) => shownGoods(goodsWith(context.db, id)!, context)), page }
}

export function shownGoods(row: Row, { db, store }: Pick<Context, 'db' | 'store'>): Goods {
  const others: Partial<Goods> = JSON.parse(row.data)
  const children = row.specified ? specificationsOf(row.id, { db, store }) : undefined
  return {
    ...others,
    id: row.id, goo_name: row.name, goo_code: row.code, goo_nick: row.nickname, goo_pinYin: row.initials, goo_sort: row.sort,
    goo_goodsOrService: row.kind, goo_status: row.status, goo_size: row.specified, goo_discountType: row.level_pricing,
    goodsTypeId: row.type ?? '', goodsType: findRecord(db, 'goodsType', row.type),
    goodsUnit_id: row.unit ?? '', goodsUnit: unitWith(db, row.unit),
    goo_price: row.price / 100, goo_listPrice: row.list_price / 100, goo_purchasePrice: row.cost / 100,
    coverImage: picture(db, others.goo_cover_image),
    gn_number: children ? children.reduce((sum, { gn_number }) => sum + Number(gn_number), 0) : stockOf(db, store, row.id),
    ...(children && { children }),
  }
}

/** As the editors read goods: with the pictures of their details, too. */
export function wholeGoods(row: Row, context: Pick<Context, 'db' | 'store'>): Goods {
  const goods = shownGoods(row, context)
  return { ...goods, loopImage: String(goods.goo_loop_image ?? '').split(',').flatMap((id) => picture(context.db, id) ?? []) }
}

/** A unit of measure; a big one with the small one of its pair. */
export function unitWith(db: Database, id: unknown): Stored<'goodsUnit'> | undefined {
  const unit = findRecord(db, 'goodsUnit', id)
  const small = unit && findRecord(db, 'goodsUnit', unit.small_unit_id)
  return small ? { ...unit, smallUnit: small, unitList: { big: unit, small } } : unit
}

export function specificationsOf(goods: number, { db, store }: Pick<Context, 'db' | 'store'>) {
  return db.sql.all`SELECT * FROM specifications WHERE goods = ${goods} ORDER BY sort, id`.map((row: Row): Specification => {
    const stock = stockOf(db, store, goods, row.id)
    return {
      id: row.id, goods_id: goods, sl_title: row.title, sl_link_id: row.value_ids, sl_barCode: row.code, sl_unit: row.unit ?? '',
      sl_sellingPrice: row.price / 100, sl_markedPrice: row.list_price / 100, sl_warehousingPrice: row.cost / 100, sl_inventory: stock, gn_number: stock,
    }
  })
}
