/*
 * Decides whether goods may be saved, moved between sale and bin, or deleted, and leaves most of
 * the writing to saveGoods.ts. A save from the goods or the package page runs through changeGoods,
 * which checks type, units and a change of kind before it writes goods, specifications and level
 * prices in that order. Goods that have been in stock stay as a row with status 0 when they are
 * deleted, because an undone sale can bring pieces back. The hook at the end then moves them into
 * the bin, which is status 2, while status 1 is on sale.
 */
import { levelsOf } from '#shared/goodsSpecifications.ts'
import * as components from '#store/components.ts'
import * as goodsManage from '#store/goodsManage.ts'
import type { Id } from '#store/operation.ts'
import { serve, type Context } from '../../http/serve.ts'
import type { Database, Row } from '../../kit/database.ts'
import { ids, list, records, text, whole } from '../../kit/input.ts'
import { findRecord } from '../../kit/records.ts'
import { refuse } from '../../kit/refuse.ts'
import { whenStocked } from '../../ledger/stock.ts'
import { goodsWith, isComplete, ofType, pageOfGoods, specificationsOf, wholeGoods, withText } from './goods.ts'
import { levelPricesIn } from './levelPrices.ts'
import { libraryPicture } from './library.ts'
import { packageWith } from './packageWith.ts'
import { saveGoods, saveLevelPrices, saveSpecifications, type SpecificationLine } from './saveGoods.ts'

// The pickers offer what is on sale and can be sold.
serve(components.getListData, (query, context) => pageOfGoods(query, { text: withText, type: 'kind' }, context, 1, isComplete))
serve(components.getGoodsMobileData, (query, context) => pageOfGoods(query, { text: withText, type: 'kind', goodsTypeId: ofType }, context, 1, isComplete))

serve(goodsManage.getListData, (query, context) =>
  pageOfGoods(query, { text: withText, goodsTypeId: ofType, goodsOrService: 'kind', type: 'status' }, context, whole(query.type) || 1))

serve(goodsManage.getItemData, (id, context) => {
  const row = goodsWith(context.db, id) ?? refuse('商品不存在或已被删除')
  return {
    goodsItem: wholeGoods(row, context),
    defuld: JSON.parse(row.value_groups),
    newSpeListArray: specificationsOf(row.id, context),
  }
})

serve(goodsManage.addData, (sent, context) => void changeGoods(sent, context))

export function changeGoods(sent: goodsManage.GoodsChange, { db, now }: Context) {
  const { selectRecordsArr, oldSpecificationLayoutData, goodsDiscount, ...fields } = sent
  const id = whole(sent.id)
  const before = id ? goodsWith(db, id) ?? refuse('商品不存在或已被删除') : undefined
  if (!before) fields.goo_name ??= ''
  // The type decides the kind, whatever was sent for it.
  if (whole(fields.goodsTypeId)) {
    const type = findRecord(db, 'goodsType', fields.goodsTypeId) ?? refuse('商品分类不存在或已被删除')
    fields.goo_goodsOrService = type.gt_goods_type
  }
  const rows = records<goodsManage.SpecificationRow>(selectRecordsArr)
  if (rows.length) fields.goo_size = 1
  // Many rows often share a unit, so each is looked up once; none at all counts as 0 and is passed
  // over.
  for (const unit of new Set([fields.goodsUnit_id, ...rows.map(({ unitId }) => unitId)].map(whole))) {
    if (unit && !findRecord(db, 'goodsUnit', unit)) refuse('计量单位不存在或已被删除')
  }
  // This has to come before the save, as it compares what was sent with the stock and packages of
  // the goods as they are.
  if (before) checkTurn(db, before, fields)

  const goods = saveGoods(db, id || undefined, { ...fields, ...picturesIn(db, fields) }, now)
  if (rows.length) saveSpecifications(db, goods, ...specificationsIn(rows, records(oldSpecificationLayoutData)))
  // The level prices come last, because levelPricesIn accepts only specifications that are already
  // stored.
  saveLevelPrices(db, goods, levelPricesIn(db, goods, records(goodsDiscount)))
  return goods
}

/** Those of the library stand in place of uploaded ones. */
function picturesIn(db: Database, { goo_loop_image, product_cover_image: cover, product_loop_image: details }: goodsManage.GoodsChange): Partial<goodsManage.Goods> {
  // Pictures are kept as ids with commas, so 3 and 5 become "3,5". Those of the library come later
  // in the spread and win over uploaded ones.
  return {
    ...(goo_loop_image !== undefined && { goo_loop_image: String(list(goo_loop_image).map((image) => text(image))) }),
    ...(text(cover) && { goo_cover_image: libraryPicture(db, cover) }),
    ...(list(details).length > 0 && { goo_loop_image: String(list(details).map((address) => libraryPicture(db, address))) }),
  }
}

/** What lies on the shelf or in a package would be lost if goods turned into something else. */
function checkTurn(db: Database, { id, name, kind, specified }: Row, { goo_size = specified, goo_goodsOrService = kind }: Partial<goodsManage.Goods>) {
  // A field that was not sent counts as unchanged. If both change, the message names the
  // specifications.
  const turn = whole(goo_size) !== specified ? `${specified ? '关闭' : '启用'}商品规格` : whole(goo_goodsOrService) !== kind && '改变属性'
  if (!turn) return
  checkUse(db, { id, name }, turn)
  // Whoever cancels hers gets her money back, and the goods need a place.
  if (db.sql.get`SELECT 1 FROM orders JOIN lines ON document = bill WHERE goods = ${id} AND state = 2`) refuse(`商城有${name}的待确认订单，不能${turn}`)
}

function checkUse(db: Database, { id, name }: Row, action: string) {
  if (db.sql.get`SELECT 1 FROM stock WHERE goods = ${id} AND quantity > 0`) refuse(`${name}还有库存，不能${action}`)
  const holder = packageWith(db, id)
  if (holder) refuse(`套餐【${holder}】包含${name}，不能${action}`)
}

/** A row names each of its values by the id; one that is new has none yet and is known by its text. */
function specificationsIn(rows: goodsManage.SpecificationRow[], sent: goodsManage.SpecificationGroup[]): [goodsManage.SpecificationGroup[], SpecificationLine[]] {
  // New values are numbered -1, -2 and so on through all groups, so that no two share an id even
  // if the page began again at -1 in each group.
  let last = 0
  const groups = sent.map(({ mainValue, layoutItem }) => ({
    mainValue, layoutItem: records<{ id?: Id; itemValue: string }>(layoutItem).map(({ id, itemValue }) => ({ id: Number(id) > 0 ? whole(id) : --last, itemValue })),
  })).filter(({ layoutItem }) => layoutItem.length)
  // The order of the levels decides which of id_1 to id_3 belongs to which group, so the empty
  // groups have to be gone by now.
  const levels = levelsOf(groups)

  const lines = rows.map((row) => {
    const ids = [row.id_1, row.id_2, row.id_3].map(Number)
    const names = [row.name_1, row.name_2, row.name_3].map((name) => text(name))
    // The id is tried first, so a renamed value is still found. The text counts only for new
    // values, and a row that fits neither is refused.
    const values = levels.map(({ layoutItem }, level) =>
      (layoutItem.find(({ id }) => id === ids[level]) ?? layoutItem.find(({ id, itemValue }) => id < 0 && text(itemValue) === names[level])
        ?? refuse('规格已变化，请重新生成规格数据表')).id)
    const { standardBarCode: code, unitId: unit, standardSellingPrice: price, standardMarkedPrice: listPrice, standardStoragePrice: cost } = row
    return { values, code, unit, price, listPrice, cost }
  })
  return [groups, lines]
}

serve(goodsManage.allupdate, (changes, { db }) => {
  const changed = records<{ id: Id; goo_status: Id }>(changes).filter(({ id, goo_status }) => {
    const row = goodsWith(db, whole(id))
    // The id that saveGoods returns keeps the change in the list. Unknown goods and those that
    // have the status already give undefined and are not counted.
    if (row && row.status !== whole(goo_status)) return saveGoods(db, row.id, { goo_status }, 0)
  })
  return changed.length
})

/** Sent again after a lost answer, it finds nothing more to delete. */
serve(goodsManage.delData, (wanted, { db }) => {
  for (const row of ids(wanted).flatMap((id) => goodsWith(db, id) ?? [])) {
    if (row.status === 1) refuse(`${row.name}已恢复上架，不能删除`)
    checkUse(db, row, '删除')
    remove(row.id, db)
  }
})

/** What has lain on a shelf may have been sold and may still come back. */
function remove(id: number, { sql }: Database) {
  // A stock row counts even at zero, since it shows that there was stock once. Without one,
  // nothing can come back and the goods go entirely.
  if (!sql.get`SELECT 1 FROM stock WHERE goods = ${id}`) return sql.run`DELETE FROM goods WHERE id = ${id}`
  // Type and unit are let go, so that goods nobody sees do not keep them from being deleted.
  sql.run`UPDATE goods SET status = 0, type = NULL, unit = NULL WHERE id = ${id}`
  sql.run`UPDATE specifications SET unit = NULL WHERE goods = ${id}`
  sql.run`DELETE FROM tagged_goods WHERE goods = ${id}`
}

/** Goods that come back after they were deleted lie in the recycle bin again; a specification that was removed is there until it is sold. */
whenStocked(({ goods, specification, name }, { sql }) => {
  // A removed specification has no goods. It has to be attached again first, or the join below
  // would not find it.
  sql.run`UPDATE specifications SET goods = ${goods} WHERE id = ${specification} AND goods IS NULL`
  // Goods with specifications need one that is theirs, and goods without need none; otherwise no
  // row is found and the booking is refused.
  const row = sql.get`SELECT status FROM goods LEFT JOIN specifications ON goods = goods.id AND specifications.id = ${specification}
    WHERE goods.id = ${goods} AND kind = 1 AND specified = (specifications.id IS NOT NULL)` ?? refuse(`${name}已删除，或规格已改变，不能再入库`)
  // Only status 0 changes: goods on sale or in the bin stay where they are.
  if (!row.status) sql.run`UPDATE goods SET status = 2 WHERE id = ${goods}`
})
