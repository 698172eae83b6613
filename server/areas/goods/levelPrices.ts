/*
 * Gives the prices that member levels pay for goods, as one line for each level or as a table of
 * specifications by levels, and turns the lines that the page sends back into rows for saving. The
 * table names its columns by type and level id, such as price_3, and levelPricesIn reads the same
 * names, so both have to change together. Levels come in their sort order, and a price that is not
 * set goes out as an empty text.
 */
import * as goodsManage from '#store/goodsManage.ts'
import { serve } from '../../http/serve.ts'
import type { Database, Row } from '../../kit/database.ts'
import { whole } from '../../kit/input.ts'
import { recordsOf } from '../../kit/records.ts'
import { specificationsOf } from './goods.ts'
import type { LevelPrice } from './saveGoods.ts'

const memberLevels = (db: Database) => recordsOf(db, 'memberLevel', 0, {}, 'mcl_sort')

/**
 * Both values are kept in hundredths. Dividing by 100.0 and not by 100 keeps the fraction, so 1950
 * gives 19.5.
 */
const pricesOf = ({ sql }: Database, goods: number): Row[] =>
  sql.all`SELECT level, specification, discount / 100.0 discount, price / 100.0 price FROM level_prices WHERE goods = ${goods}`

serve(goodsManage.getLevelPrice, ({ goods_id }, { db }) => {
  const prices = pricesOf(db, whole(goods_id)).filter(({ specification }) => !specification)
  return memberLevels(db).map(({ id, mcl_level_name }) => {
    const { discount, price } = prices.find(({ level }) => level === id) ?? {}
    return { level_id: id, level_name: mcl_level_name, mlp_discount: discount || '', mlp_price: price || '' }
  })
})

const columns = [['discount', '折扣'], ['price', '价格']] as const

serve(goodsManage.getLevelSpecPrice, ({ goods_id }, context) => {
  const prices = pricesOf(context.db, whole(goods_id))
  // Two levels give four fields: discount and price of the first, then those of the second.
  const fields = memberLevels(context.db).flatMap(({ id, mcl_level_name }) =>
    columns.map(([type, name]) => ({ level: id, type, field: `${type}_${id}`, headerName: `${name}：${mcl_level_name}` })))
  const cells = specificationsOf(whole(goods_id), context).map(({ id, sl_title }) => ({
    spe_id: id, spe: sl_title,
    cells: fields.map(({ level, type, field, headerName }) =>
      ({ spe_id: id, field, headerName, value: prices.find((each) => each.level === level && each.specification === id)?.[type] || '' })),
  }))
  return {
    columns: fields.map(({ field, headerName, type }) => ({ field, headerName, type, value: '' })),
    list: cells.map(({ cells, ...line }) => ({ ...line, ...Object.fromEntries(cells.map(({ field, value }) => [field, value])) })),
    columnDefData: cells.flatMap(({ cells }) => cells),
  }
})

/** A row is a level's with the prices of the goods, or a specification's with those of all levels. */
export function levelPricesIn(db: Database, goods: number, rows: (goodsManage.LevelPrice | goodsManage.LevelSpecPrice)[]): LevelPrice[] {
  if (!rows.length) return []
  const levels = memberLevels(db)
  const specifications = db.sql.all`SELECT id FROM specifications WHERE goods = ${goods}`.map(({ id }) => id)
  return rows.flatMap((row) => {
    // A level that was deleted in the meantime yields no row.
    if (!row.spe_id) return levels.filter(({ id }) => id === Number(row.level_id)).map(({ id }) => ({ level: id, discount: row.mlp_discount, price: row.mlp_price }))
    const specification = Number(row.spe_id)
    // One row spreads over all levels, and a specification of other goods yields nothing. A level
    // that the page did not know yet gets undefined for both values.
    return specifications.includes(specification)
      ? levels.map(({ id }) => ({ level: id, specification, discount: row[`discount_${id}`], price: row[`price_${id}`] })) : []
  })
}
