/*
 * Builds packages of uses, of minutes and of goods through the forms, then sells each one at once
 * to prove that what was saved can be bought. The shared helpers pick goods with the scanner and
 * pay for a package in cash. Afterwards the receipt, the customer's cards or the stock in the
 * database are compared with what was entered. Each sale depends on the package saved just before
 * it.
 */
import { expect } from 'vitest'
import * as goodsCount from '#store/goodsCount.ts'
import { journey, type App } from './app.ts'
import { press } from './screen.ts'
import { payCash, readCard, receipt, scan } from './till.ts'

/** Chooses goods by their codes, with the scanner and Enter alone. */
async function choose(app: App, ...wanted: [code: string, name: string][]) {
  await app.tap('选择商品')
  await app.see('商品列表')
  for (const [code, name] of wanted) {
    await scan(app, code)
    // A scan moves the focus to the goods it found. Enter acts on whatever has the focus, so
    // pressing it sooner could choose something else.
    await app.page.locator(':focus', { hasText: name }).waitFor()
    await app.page.keyboard.press('Enter')
  }
  await app.tap('确认并关闭')
  await app.see(`成功添加${wanted.length}条商品`)
}

async function buy(app: App, path: string, name: string, price: string) {
  // The saved package has to stand in the list first; opening the next page earlier could cut off
  // the saving.
  await app.row(name).control('更多').waitFor()
  await app.open(path)
  await readCard(app, '10002')
  await app.tap('选择套餐')
  await app.row(name).control('选择').check()
  await app.tap('确认并关闭')
  await app.row(name).control('删除').waitFor()
  await payCash(app, price)
  return receipt(app)
}

journey('puts uses together, corrects the package and sells it at once', async (app) => {
  const { server } = app
  await app.open('/goods/count/add')
  await app.type('充次套餐名称', '舒缓品茗卡')
  await app.tap('相对时间')
  await app.type('购买后', '6')
  await app.choose('内有效', '月')
  await app.tap('保存')
  await app.seeInWindow('套餐售价是必填的')
  await app.type('充次套餐售价', '188')
  await app.tap('套餐基础')
  await app.tap('保存')
  await app.seeInWindow('请选择商品！')

  await choose(app, ['6920000200', '茶艺体验课'], ['6910000070', '桂花糕'])
  const cake = app.row('桂花糕')
  await cake.tap('增加')
  // One tap on 增加 makes two pieces, so the price shown is 2 × ¥8 = ¥16.
  await cake.see('参考价：¥16')
  await cake.type('次数', '0')
  await app.tap('保存')
  await app.seeInWindow('请输入正整数')
  await cake.type('次数', '3')
  await cake.choose('限制期限', '周')
  // The server refuses the next call to setData. The second tap on 保存 goes through without
  // anything being typed again, so the form must keep its entries.
  server.next(goodsCount.setData, 'refuse')
  await app.tap('保存')
  await app.see('操作失败，请稍后再试')
  await app.tap('保存')

  await app.row('舒缓品茗卡').see('购买后6月内有效')
  await app.row('舒缓品茗卡').tap(/舒缓品茗卡/)
  await app.tap('套餐详情')
  // Nobody typed this limit: choosing a period alone leaves it at 1.
  expect(await app.row('桂花糕').field('限制次数').inputValue()).toBe('1')
  await app.row('茶艺体验课').tap('删除')
  await app.see('共充次：3')
  await app.tap('保存')

  expect(await buy(app, '/service/addgroupcount', '舒缓品茗卡', '188')).toMatch(/桂花糕\n  \+3次/)
  expect(server.db.sql.get`SELECT remaining, limit_period, limit_count FROM cards WHERE name = '桂花糕'`).toEqual({ remaining: 3, limit_period: 5, limit_count: 1 })

  await app.open('/goods/count')
  await app.row('舒缓品茗卡').act('下架')
  await app.row('舒缓品茗卡').control('上架').waitFor()
  await app.row('现泡清茶5次卡').act('删除')
  await app.tap('确定')
  await app.see('【茶友年卡】赠送现泡清茶5次卡，不能删除')
})

journey('puts minutes together and sells them at once', async (app) => {
  await app.open('/goods/timing/addtiming')
  await app.type('充时套餐名称', '包间半日卡')
  await app.type('充时套餐售价', '168')
  await app.tap('套餐详情')
  await choose(app, ['6920000240', '小包间'])
  await app.tap('时效计算器')
  await app.type('数量', '4')
  await app.choose('单位', '时')
  await app.see('240 分钟')
  await app.see('总参考金额：¥192.00')
  await app.tap('保存')

  expect(await buy(app, '/service/addgroupduration', '包间半日卡', '168')).toMatch(/小包间\n  \+240分钟/)
  // ¥192 for 240 minutes is ¥0.80 a minute, stored as 80 hundredths. The card thus keeps the
  // reference price, not the ¥0.70 that ¥168 would give.
  expect(app.server.db.sql.get`SELECT price FROM cards WHERE remaining = 240`).toEqual({ price: 80 })
})

journey('puts goods together by scanning them and sells them at the till', async (app) => {
  const { db } = app.server
  // Quantities are stored in hundredths of a piece and may be spread over several rows, hence the
  // sum and the division.
  const stock = () => db.sql.get`SELECT sum(quantity) / 100 pieces FROM stock WHERE store = 1 AND goods = (SELECT id FROM goods WHERE name = '桂花糕')`!.pieces as number
  const before = stock()
  await app.open('/goods/package/add')
  await app.type('名称', '桂花糕三件装')
  expect(await app.field('助记码').inputValue()).toBe('GHGSJZ')
  await press(app.field('条码'))
  await scan(app, '6930000999')
  await app.choose('单位', '份')
  await app.tap('套餐详情')
  await app.type('套餐售价', '20')
  await choose(app, ['6910000070', '桂花糕'])
  await app.tap('增加')
  await app.tap('增加')
  // Two taps on 增加 make three pieces at ¥8. Selling one package must therefore take three from the
  // stock.
  await app.see('总参考金额：¥24.00')
  await app.tap('保存')
  await app.row('桂花糕三件装').see('6930000999')

  await app.open('/service/consume')
  await app.tap('关闭')
  await scan(app, '6930000999')
  await app.row('桂花糕三件装').see('¥20')
  await payCash(app, '20')
  expect(await receipt(app)).toContain('桂花糕三件装')
  expect(stock()).toBe(before - 3)
})
