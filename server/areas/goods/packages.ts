/*
 * Lists, reads, saves and deletes packages, which are goods of kind 3 with parts. Saving goes
 * through changeGoods, as for other goods, and then writes the parts under the id that it returns,
 * so the goods have to come first. Goods of another kind are refused on reading and passed over on
 * deleting.
 */
import { formatAmount } from '#shared/amount.ts'
import * as goodsPackage from '#store/goodsPackage.ts'
import { serve } from '../../http/serve.ts'
import { ids, records, text, whole } from '../../kit/input.ts'
import { findRecord } from '../../kit/records.ts'
import { refuse } from '../../kit/refuse.ts'
import { articleOf } from './articles.ts'
import { goodsWith, ofType, pageOfGoods, wholeGoods, withText } from './goods.ts'
import { changeGoods } from './rules.ts'
import { saveParts } from './saveGoods.ts'

// Packages are goods that hold others.

serve(goodsPackage.getListData, (query, context) => pageOfGoods(query, { text: withText, type: ofType }, context, 1, ['kind = 3']))

serve(goodsPackage.getItemData, (id, context) => {
  const row = goodsWith(context.db, id)
  if (row?.kind !== 3) refuse('套餐不存在或已被删除')
  // A subtotal is price times quantity, so 318 twice gives 636.
  const goodsPackageDetail = articleOf(context.db, row.id, 0)!.parts.map(({ goods, specification, name, specificationName, code, price, quantity }) => ({
    goods_id: goods, specification_id: specification, gpd_goodsGenre: specification ? 2 : 1, gpd_goodsName: name, specificationName,
    gpd_goodsBarcode: code, gpd_goodsPrice: price, gpd_packagePrice: price, gpd_goodsNumber: quantity, gpd_priceSubtotal: formatAmount(price * quantity),
  }))
  return { ...wholeGoods(row, context), goodsPackageDetail }
})

serve(goodsPackage.addData, ({ id, goodsPackageDataForm: fields, goodsPackageData }, context) => {
  const parts = records<goodsPackage.GoodsPackageLine>(goodsPackageData)
  if (!parts.length) refuse('请选择商品')
  if (!text(fields.goo_price)) refuse('请输入正确的价格')
  // A type that is not found passes here; changeGoods refuses it if an id was sent.
  const type = findRecord(context.db, 'goodsType', fields.goodsTypeId)
  if (type && Number(type.gt_goods_type) !== 3) refuse(`${type.gt_name}不是套餐商品的分类`)
  // Kind and size stand after the spread, so they win over the same fields of the form.
  const goods = changeGoods({ ...fields, id, goo_goodsOrService: 3, goo_size: 0 }, context)
  // A quantity of zero or none is refused with the name of the part.
  saveParts(context.db, goods, parts.map((part) => ({
    goods: whole(part.goods_id), specification: whole(part.specification_id), quantity: whole(part.gpd_goodsNumber) || refuse(`请填写${part.gpd_goodsName}的数量`),
  })))
})

serve(goodsPackage.delData, (named, { db }) => {
  for (const id of ids(named)) db.sql.run`DELETE FROM goods WHERE id = ${id} AND kind = 3`
})
