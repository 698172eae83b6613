/*
 * Follows goods from saving to what the pages list and a till charges: search and types,
 * specifications that are edited, and the prices of levels. Goods are written straight through the
 * save functions and mostly read back through the served calls, so both sides have to agree on
 * ids, units and status.
 */
import { expect, test } from 'vitest'
import * as components from '#store/components.ts'
import * as goodsManage from '#store/goodsManage.ts'
import * as goodsType from '#store/goodsType.ts'
import { openTestShop } from '../../testShop.ts'
import { articleWithCode, priceFor } from './articles.ts'
import { saveGoods, saveLevelPrices, saveSpecifications } from './saveGoods.ts'

const { server: { db }, call } = await openTestShop()
const listed = async (filter: Partial<goodsManage.GoodsFilter>) =>
  (await call(goodsManage.getListData, { type: 1, page: 1, pSize: 100, ...filter })).data.list.map(({ goo_name }) => goo_name)

test('goods are found by what one knows of them, and in types above their own', async () => {
  // Parts of the name, the initials and the bar code each lead to the same goods.
  for (const text of ['玫瑰鲜', 'mgxh', '玫瑰', '6910000100']) expect(await listed({ text })).toEqual(['玫瑰鲜花饼'])
  expect(await listed({ text: '6910000132' })).toEqual(['明前龙井'])
  const { data: [drinks] } = await call(goodsType.getTreeList, { goodsType: [1] })
  const { data: type } = await call(goodsType.setData, { gt_name: '冷泡茶', gt_goods_type: '1', gt_pid: String(drinks!.id) })
  const id = saveGoods(db, undefined, { goo_name: '冷泡乌龙', goo_goodsOrService: 1, goodsTypeId: type.id, goo_price: '9.90', goo_sort: '+3' }, 0)
  // The goods belong to the new type only; the type above finds them because ofType also takes in
  // what lies below.
  expect(await listed({ goodsTypeId: drinks!.id })).toContain('冷泡乌龙')
  expect(await listed({ goodsTypeId: type.id })).toEqual(['冷泡乌龙'])
  expect((await call(goodsType.delData, type.id)).message).toBe('冷泡茶下还有商品【冷泡乌龙】，不能删除')

  // Status 2 is the recycle bin, which the list reads with type 2 instead of 1.
  saveGoods(db, id, { goo_status: 2 }, 0)
  expect(await listed({ text: '冷泡' })).toEqual([])
  expect((await call(goodsManage.getListData, { type: 2, page: 1, pSize: 10 })).data.list).toMatchObject([{ id, goo_price: 9.9, goo_sort: 3, goodsType: { gt_name: '冷泡茶' } }])
})

test('a specification stays what it was when values come and go beside it', async () => {
  // Negative ids stand for values that are not stored yet. The specifications refer to them, and
  // saving replaces them with real ones, which are read back from value_groups below.
  const sizes = { mainValue: '重量', layoutItem: [{ id: -1, itemValue: '50克' }, { id: -2, itemValue: '100克' }] }
  const years = { mainValue: '年份', layoutItem: [{ id: -3, itemValue: '新茶' }] }
  const id = saveGoods(db, undefined, { goo_name: '六安瓜片', goo_goodsOrService: 1, goo_discountType: 2 }, 0)
  const [small, large] = saveSpecifications(db, id, [sizes, years], [{ values: [-1, -3], code: '771', price: 60 }, { values: [-2, -3], code: '772', price: 110 }])
  // Stored in hundredths: 5500 is 55. It hangs on the specification's id, so it lasts only if that
  // id does.
  db.sql.run`INSERT INTO level_prices (goods, specification, level, price) VALUES (${id}, ${small!}, 2, 5500)`

  const { value_groups } = db.sql.get`SELECT value_groups FROM goods WHERE id = ${id}`!
  const [weight, year]: goodsManage.SpecificationGroup[] = JSON.parse(String(value_groups))
  const [light, fresh] = [Number(weight!.layoutItem[0]!.id), Number(year!.layoutItem[0]!.id)]
  weight!.layoutItem.pop()
  year!.layoutItem.push({ id: -1, itemValue: '陈茶' })
  // The groups have changed places and -1 now means another new value. The second row names the
  // values of the small one in reverse order, without code or price, and must still keep its id,
  // 771 and 60.
  const after = saveSpecifications(db, id, [year!, weight!], [{ values: [-1, light], code: '773', price: 80 }, { values: [fresh, light] }])
  expect(after[1]).toBe(small)
  expect(after).not.toContain(large)

  const { data: { list: [goods] } } = await call(components.getListData, { text: '瓜片', page: 1, pageSize: 10 })
  expect(goods!.children).toMatchObject([{ sl_title: '陈茶/50克', sl_barCode: '773' }, { id: small, sl_title: '新茶/50克', sl_barCode: '771', sl_sellingPrice: 60 }])
  expect(priceFor(articleWithCode(db, '771')!, 2)).toBe(55)

  const { data: { list: [stocked] } } = await call(components.getListData, { text: '明前龙井', page: 1, pageSize: 10 })
  // An empty list would remove the specification that still has stock.
  expect(() => saveSpecifications(db, Number(stocked!.id), [], [])).toThrow('规格50克还有库存，不能删除')
})

test('the lowest of a level\'s discount, its price and the usual price counts', () => {
  const id = saveGoods(db, undefined, { goo_name: '茶点', goo_code: '7712', goo_goodsOrService: 1, goo_price: 20, goo_discountType: 1 }, 0)
  saveLevelPrices(db, id, [{ level: 1, discount: '90.00', price: 19 }, { level: 2, price: 17 }, { level: 3, discount: 0, price: 0 }, { level: 5, price: 21 }])
  const article = articleWithCode(db, '7712')!
  // Level 1 pays 90% of 20, which is 18 and below its price of 19. Zeros count as not set, so
  // level 3 pays the usual 20, as do level 4 and a guest, who have no entry. Level 5's 21 is
  // capped at 20.
  expect([1, 2, 3, 4, 5, undefined].map((level) => priceFor(article, level))).toEqual([18, 17, 20, 20, 20, 20])
})
