/*
 * Runs types and units of goods through the served calls of a test shop, and writes goods directly
 * with saveGoods where a rule depends on goods being there. The steps within a test build on one
 * another, so their order matters: what one call changes is what the next one meets.
 */
import { expect, test } from 'vitest'
import * as goodsManage from '#store/goodsManage.ts'
import * as goodsType from '#store/goodsType.ts'
import * as goodsUnit from '#store/goodsUnit.ts'
import { openTestShop } from '../../testShop.ts'
import { saveGoods } from './saveGoods.ts'

const { server: { db }, call } = await openTestShop()

test('a type and all below it are of one kind', async () => {
  const add = async (gt_name: string, gt_pid: unknown = 0) => (await call(goodsType.setData, { gt_name, gt_pid: String(gt_pid), gt_goods_type: '1' })).data.id
  const kindOf = async (id: number) => Number((await call(goodsType.getItem, id)).data.gt_goods_type)
  const change = async (id: number, fields: Partial<goodsType.GoodsType>) => (await call(goodsType.setData, { id, ...fields })).message
  const top = await add('茶艺')
  const middle = await add('入门课', top)
  const last = await add('亲子课', middle)

  await change(top, { gt_goods_type: '2' })
  expect([await kindOf(middle), await kindOf(last)]).toEqual([2, 2])
  // The parent is of kind 2 by now, so the 3 that is sent gives way to the parent's kind.
  await change(middle, { gt_goods_type: '3', gt_sort: '4' })
  expect(await kindOf(middle)).toBe(2)
  expect(await change(top, { gt_pid: last })).toBe('上级分类不能是该分类本身或它的子分类')
  expect((await call(goodsType.delData, top)).message).toBe('茶艺下还有子分类【入门课】，不能删除')
  // Leaving out the middle type takes the last one with it, since the tree reaches that only
  // through its parent.
  const parents = (await call(goodsType.getTreeList, { nowType: middle })).data
  expect(parents.find(({ id }) => id === top)!.child).toEqual([])

  // The goods hang two levels below the top, which shows that the check covers the whole branch.
  saveGoods(db, undefined, { goo_name: '亲子茶会', goo_goodsOrService: 2, goodsTypeId: last }, 0)
  expect(await change(top, { gt_goods_type: '1' })).toBe('茶艺下还有商品【亲子茶会】，不能更改属性')
  // An empty parent makes the type a top one, and it keeps the kind it had taken over.
  await change(middle, { gt_pid: '' })
  expect(await kindOf(middle)).toBe(2)
})

test('a pair of units is two records that come and go together', async () => {
  const names = async () => (await call(goodsManage.getUnit, { goodsType: 1 })).data.map(({ gu_name }) => gu_name)
  const known = await names()
  const pair = { gu_name: '箱', gu_is_many: '1', gu_goodsOrService: '1', gu_convert_proportion: '12' }
  expect((await call(goodsUnit.setData, pair)).message).toBe('请填写名称')
  const { id } = (await call(goodsUnit.setData, { ...pair, gu_small_name: '瓶' })).data
  // Without gu_small_name the small unit must stay as it is.
  await call(goodsUnit.setData, { id, gu_sort: '9', gu_is_many: '1' })
  await call(goodsUnit.setData, { ...pair, id, gu_small_name: '小瓶' })
  // Two records were saved, but the small one is not listed by itself.
  expect(await names()).toEqual([...known, '箱'])
  const { small, big } = (await call(goodsUnit.getItemData, id)).data.unitList!
  expect([big.gu_convert_proportion, small.gu_name]).toEqual(['12', '小瓶'])

  const goods = saveGoods(db, undefined, { goo_name: '气泡水', goo_goodsOrService: 1, goodsUnit_id: small.id }, 0)
  expect((await call(goodsUnit.delData, { params: { id } })).message).toBe('商品【气泡水】以小瓶为单位，不能删除')
  // Ending the pair would remove the small unit, which the goods still use.
  expect((await call(goodsUnit.setData, { ...pair, id, gu_is_many: '0' })).code).toBe(400)
  expect((await call(goodsUnit.getItemData, id)).data.smallUnit).toMatchObject({ gu_name: '小瓶' })
  db.sql.run`DELETE FROM goods WHERE id = ${goods}`
  expect((await call(goodsUnit.delData, { params: { id } })).code).toBe(200)
  expect(await names()).toEqual(known)
})
