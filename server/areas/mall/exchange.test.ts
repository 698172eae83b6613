import { expect, test } from 'vitest'
import { malls } from '#store/mall.ts'
import * as jfExchange from '#store/jfExchange.ts'
import { openTestShop } from '../../testShop.ts'

const { server: { db }, call } = await openTestShop()
const levelNamed = (name: string) => Number(db.sql.get`SELECT id FROM records WHERE kind = 'memberLevel' AND data ->> 'mcl_level_name' = ${name}`!.id)
const gold = levelNamed('金卡会员')

test('only what the mall and the shop sell is offered, by specification, at what the member pays', async () => {
  const offered = async (query = {}) => (await call(jfExchange.getGoodsList, { pSize: 100, level_id: gold, ...query })).data.list
  const names = async () => (await offered()).map(({ jg_name }) => jg_name)
  expect(await names()).toEqual(['茉莉花茶', '手剥山核桃', '九制话梅', '桂花糕', '武夷岩茶', '明前龙井'])

  const [tea] = await offered({ search: '茉莉' })
  expect(tea).toMatchObject({ price: 0, point: 600, saving: 0, children: [] })
  const [sized] = await offered({ search: '明前龙井' })
  expect(sized!.children.map(({ sl_title, price, point }) => [sl_title, price, point])).toEqual([['50克', 60, 900], ['100克', 60, 900]])
  expect(await offered({ search: sized!.children[0]!.sl_barCode })).toHaveLength(1)

  db.sql.run`UPDATE goods SET status = 2 WHERE id = ${Number(tea!.goods_id)}`
  await call(malls.jfmall.goods.setData, { id: sized!.id, jg_status: '2' })
  expect(await names()).toEqual(['手剥山核桃', '九制话梅', '桂花糕', '武夷岩茶'])
})
