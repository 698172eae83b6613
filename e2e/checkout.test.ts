import { expect } from 'vitest'
import { journey, type App } from './app.ts'
import { readCard, receipt } from './till.ts'

async function charge(app: App, amount: string) {
  await app.open('/service/quickconsume')
  await readCard(app, '10001')
  await app.type('消费金额', amount)
}

journey('splits a payment over stored value, points and cash', async (app) => {
  await charge(app, '530')
  await app.tap('结账')
  await app.tap('储值支付')
  await app.see('¥30')
  await app.tap('积分支付')
  await app.type('积分支付', '5')
  await app.field('积分支付').blur()
  await app.see('¥25')
  await app.tap('现金支付')
  await app.type('实收现金', '100')
  await app.tap('确认')
  await app.tap('结 账')
  expect(await receipt(app)).toMatch(/应付 ¥530.00[^]*现金支付 ¥25.00[^]*储值支付 ¥500.00[^]*积分支付 ¥5.00[^]*找零 ¥75.00/)
  expect(app.server.db.sql.get`SELECT money / 100.0 money, points / 100.0 points FROM members WHERE card = '10001'`).toEqual({ money: 0, points: 2025 })
  expect(app.server.check()).toEqual([])
})

journey('takes off a discount, a coupon and what is less than a yuan', async (app) => {
  await charge(app, '100.5')
  await app.tap('结账')
  await app.choose('商家优惠', /^金卡九折/)
  await app.choose('使用优惠券', /^满30减5/)
  await app.tap('抹角')
  await app.see('¥85')
  await app.tap('银行卡支付')
  await app.tap('结 账')
  expect(await receipt(app)).toMatch(/应付 ¥100.50[^]*银行卡支付 ¥85.00/)
  expect(app.server.db.sql.get`SELECT rule_discount, coupon_discount, rounding, real FROM bills ORDER BY id DESC`)
    .toEqual({ rule_discount: 1005, coupon_discount: 500, rounding: 45, real: 8500 })
  expect(app.server.check()).toEqual([])
})

journey('charges a code once, after one that was refused', async (app) => {
  const { server } = app
  await charge(app, '35')
  await app.tap('结账')
  await app.tap('微信支付')
  await app.tap('结 账')
  await app.see('输入付款码')
  await app.type('微信支付', '3333')
  await app.tap('结账')
  await app.see(/拒绝|失败|取消/)
  await app.type('微信支付', '2222')
  await app.tap('结账')
  await app.see('请顾客在手机上确认付款')
  await app.tap('稍后处理')

  // Left undecided, the order is asked after before anything new is charged.
  await app.tap('结账')
  await app.see('请顾客在手机上确认付款')
  for (let inquiry = 0; inquiry < 3; inquiry++) await app.skip(3000)
  expect(await receipt(app)).toContain('微信支付 ¥35.00')
  expect(server.db.sql.get`SELECT count(*) count FROM bills WHERE snapshot IS NOT NULL AND due = 3500`).toEqual({ count: 1 })
  expect(server.check()).toEqual([])
})
