/*
 * Follows a package from refused saves to its deletion, and checks that goods held by a package of
 * minutes cannot be deleted. The calls go through the handlers of one shared test shop. The second
 * test relies on a room and a package that the shop already has.
 */
import { expect, test } from 'vitest'
import * as components from '#store/components.ts'
import * as goodsManage from '#store/goodsManage.ts'
import * as goodsPackage from '#store/goodsPackage.ts'
import { openTestShop } from '../../testShop.ts'

const { call } = await openTestShop()

test('a package keeps its lines, whoever changes it', async () => {
  const { data: { list: [tea] } } = await call(components.getListData, { text: '明前龙井', page: 1, pageSize: 10 })
  const line = (gpd_goodsNumber: unknown, specification_id: unknown = tea!.children![1]!.id) =>
    ({ id: '', goods_id: tea!.id, specification_id, gpd_goodsName: '明前龙井', gpd_goodsNumber }) as goodsPackage.GoodsPackageLine
  const save = (fields: Partial<goodsPackage.GoodsPackage>, lines: goodsPackage.GoodsPackageLine[], id = 0) =>
    call(goodsPackage.addData, { id, goodsPackageDataForm: { goo_name: '雨前茶礼', goo_price: '300', ...fields }, goodsPackageData: lines })
  const listed = async () => (await call(goodsPackage.getListData, { text: '雨前', page: 1, pSize: 10 })).data.list

  for (const [lines, message] of [[[], /请选择商品/], [[line(0)], /请填写明前龙井的数量/], [[line(1, 0)], /没有选择规格/]] as const) {
    expect((await save({}, [...lines])).message).toMatch(message)
  }
  expect((await save({ goodsTypeId: tea!.goodsTypeId }, [line(1)])).message).toBe('茶叶不是套餐商品的分类')
  // The quantity is checked only after the goods were written, so the empty list also shows that a
  // refused save is undone as a whole.
  expect(await listed()).toEqual([])

  await save({}, [line(2), line(1)])
  const id = Number((await listed())[0]!.id)
  // A change through the ordinary goods handler sends no lines, and those of the package have to
  // stay.
  await call(goodsManage.addData, { id, goo_price: '310' })
  const { goodsPackageDetail, goo_price } = (await call(goodsPackage.getItemData, id)).data
  // One specification may stand in two lines. They keep their order, and 2 × 318 gives 636.
  expect([goo_price, ...goodsPackageDetail!.map(({ specificationName, gpd_priceSubtotal }) => [specificationName, gpd_priceSubtotal])])
    .toEqual([310, ['100克', 636], ['100克', 318]])

  expect((await call(goodsPackage.delData, { id })).code).toBe(200)
  expect((await call(goodsPackage.getItemData, id)).code).toBe(400)
})

test('what is sold in minutes stays as long as the package', async () => {
  const { data: { list: [room] } } = await call(components.getListData, { text: '小包间', page: 1, pageSize: 10 })
  // Goods on sale are refused before any package is looked for, so the room goes into the bin
  // first.
  await call(goodsManage.allupdate, [{ id: room!.id, goo_status: 2 }])
  expect((await call(goodsManage.delData, [room!.id])).message).toBe('套餐【小包间10小时】包含小包间，不能删除')
})
