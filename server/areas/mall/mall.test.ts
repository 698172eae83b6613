/*
 * Exercises putting goods into both malls, pricing them by member level and taking them out again,
 * through the operations declared in #store/mall.ts. One test shop is opened at the top and
 * shared, so what a test writes stays there for the tests after it; the groups therefore work on
 * different articles. The tests of written prices use jfmall alone.
 */
import { describe, expect, test } from 'vitest'
import { malls, type MallName } from '#store/mall.ts'
import { openTestShop } from '../../testShop.ts'

const { server: { db }, call } = await openTestShop()
const articleNamed = (name: string) => Number(db.sql.get`SELECT id FROM goods WHERE name = ${name}`!.id)
const entryNamed = async (mall: MallName, nameParams: string) => (await call(malls[mall].goods.getManageLists, { pageIndex: 1, nameParams })).data.list[0]!

test.each(['jfmall', 'wxmall'] as const)('an article is in the %s once, with its prices by level', async (mall) => {
  const { goods, prices } = malls[mall]
  const article = articleNamed('绿豆糕')
  expect((await call(goods.verifyGoods, { jfmallGoodsId: article })).code).toBe(200)
  // The 99 sold pieces sent here must not be kept: the entry read back below shows 0.
  const made = { goods_id: article, jg_name: '绿豆糕礼盒', jg_sell_number: 99 }
  expect((await call(goods.setData, made)).code).toBe(200)
  expect((await call(goods.setData, made)).message).toBe('商品已存在')
  expect((await call(goods.verifyGoods, { jfmallGoodsId: article })).message).toBe('商品已存在')

  const entry = await entryNamed(mall, '绿豆糕')
  expect(entry).toMatchObject({ jg_sell_number: 0, goo_size: 0, price: [] })
  const levels = (await call(prices.member.getLevelList, { goods_id: article })).data
  // Price id 0 means that the level has no price of its own yet; 6 is what the article itself
  // costs.
  expect(levels[2]).toMatchObject({ mcl_level_name: '金卡会员', goo_price: 6, price: { id: 0 } })
  const row = { goods_id: article, level_id: levels[2]!.id, spe_id: 0 }
  await call(prices.member.setData, { ...row, jmp_price: '4.5' })
  expect((await entryNamed(mall, '绿豆糕')).price).toEqual([{ level: '金卡会员', jmp_price: 4.5 }])
  await call(prices.member.setData, { ...row, jmp_price: '' })
  expect((await entryNamed(mall, '绿豆糕')).price).toEqual([])

  // Gives delData a price row to clear, since the member price was emptied just above.
  await call(prices.point.setData, { ...row, jpp_price: '30' })
  expect((await call(goods.delData, [entry.id])).code).toBe(200)
  expect(db.sql.get`SELECT count(*) count FROM mall_prices WHERE mall = ${mall} AND goods = ${article}`).toEqual({ count: 0 })
  // Somebody may still have its prices open.
  expect((await call(prices.point.setData, { ...row, jpp_price: '30' })).message).toBe('商品已从商城删除')
})

describe('prices', () => {
  const { point, member } = malls.jfmall.prices

  test('of one level for all specifications', async () => {
    const goods_id = articleNamed('明前龙井')
    const { level: [level], columnDefData } = (await call(point.getList, { goods_id })).data
    // Sets 333 and then empties it, comparing both times with the cells read before the first
    // change. The id of a cell is that of its level, so the replaced cells are those of one level
    // in all specifications.
    for (const [jpp_price, value] of [['333', 333], ['', undefined]] as const) {
      expect((await call(point.setAll, { goods_id, level_id: level!.id, jpp_price })).code).toBe(200)
      const after = (await call(point.getList, { goods_id })).data.columnDefData
      expect(after).toEqual(columnDefData.map((cell) => cell.id === level!.id ? { ...cell, value } : cell))
    }
  })

  // The kinds differ at zero: something may be free in money, but a price in points has to be more
  // than nothing. Leading zeros pass for money only.
  test.each([
    ['member', '0', true], ['member', '007', true], ['member', '12.555', false], ['member', '-1', false],
    ['point', '0.01', true], ['point', '12.50', true], ['point', '0', false], ['point', '0.00', false], ['point', '01', false], ['point', '1e3', false],
  ] as const)('in %s: %s is taken: %s', async (kind, price, isTaken) => {
    const row = { goods_id: articleNamed('九制话梅'), level_id: 1, spe_id: 0 }
    // The level_id 1 above merely fills the row. The id of an existing level replaces it, because
    // setData refuses a level it can't find.
    const level_id = (await call(member.getLevelList, row)).data[0]!.id
    const reply = await (kind === 'member' ? call(member.setData, { ...row, level_id, jmp_price: price }) : call(point.setData, { ...row, level_id, jpp_price: price }))
    expect(reply).toMatchObject(isTaken ? { code: 200 } : { code: 400, message: kind === 'member' ? '请输入正确的价格' : '请输入正确的积分' })
  })
})
