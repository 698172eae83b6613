/*
 * Creates a discount day for one member level and follows its effect through the shop. A recharge
 * stays at full price, a purchase is reduced, and the reduction then has to turn up on the
 * receipt, in the rule's records, on the bill and in the charts. The rule is made for the day on
 * which the test runs, since it would not apply otherwise.
 */
import { expect } from 'vitest'
import { journey } from './app.ts'
import { press } from './screen.ts'
import { payCash, readCard, receipt } from './till.ts'

journey('gives members a day, on which they pay less for what they buy, but not for a recharge', async (app) => {
  const { page, server } = app
  const today = new Date()
  await app.open('/plugins/hyryx/rule')
  await app.tap('添加')
  // The list's search has the same name.
  await app.see('新增营销规则')
  await app.type('规则名称', '邻里日')
  await app.choose('会员级别', '普通会员')
  // There is no eighth weekday, and 85.555 has too many decimals. The two mistakes are reported
  // one after the other, the day first.
  await app.type('请输入周几', '8')
  await app.type('折扣百分比', '85.555')
  await app.type('积分倍数', '2')
  await app.tap('保存')
  await app.seeInWindow('请输入正确的日期')
  // `getDay` gives 0 for Sunday, which the form counts as 7.
  await app.type('请输入周几', String(today.getDay() || 7))
  await app.tap('每月')
  expect(await app.field('请输入每月几号').inputValue()).toBe('')
  await app.type('请输入每月几号', String(today.getDate()))
  await app.tap('保存')
  await app.seeInWindow('请输入正确的折扣百分比格式')
  await app.type('折扣百分比', '80')
  await app.tap('保存')
  await app.row('邻里日').see(`每月${today.getDate()}号`)

  await app.open('/service/rechargemoney')
  await readCard(app, '10002')
  await app.type('充值金额', '100')
  await payCash(app, '100')
  expect(await receipt(app)).toContain('实收金额 : ¥100.00')
  await app.open('/service/quickconsume')
  await readCard(app, '10002')
  await app.type('消费金额', '50')
  await app.tap('结账')
  await app.see('1 个可用：邻里日')
  await app.choose('会员日', /^邻里日/)
  await app.tap('现金支付')
  await app.type('实收现金', '40')
  await app.tap('确认')
  await app.tap('结 账')
  // 80 percent of ¥50 is ¥40, so ¥10 is taken off. `[^]*` also matches across line breaks.
  expect(await receipt(app)).toMatch(/实收金额 : ¥40.00[^]*会员日优惠 -¥10.00/)

  await app.open('/plugins/hyryx/record')
  // ¥40 paid, times the factor 2 of the rule, makes 80 points.
  await app.row('邻里日').see('80积分')
  const { code } = server.db.sql.get`SELECT code FROM bills ORDER BY id DESC`!
  await app.open('/set/invoice/index')
  await press(app.row(String(code)).root.getByRole('button', { name: String(code) }))
  await page.getByText('会员日营销优惠', { exact: true }).locator('..').getByText('-¥10', { exact: true }).waitFor()

  await app.open('/plugins/hyryx/charts')
  await app.tap('今天')
  await app.choose('按营销规则', '邻里日')
  for (const row of ['陆一鸣 1', '普通会员 1', '陆一鸣 ¥10', '陆一鸣 80']) await page.getByRole('row', { name: row }).waitFor()
  await app.see('¥40')
  expect(server.check()).toEqual([])
})
