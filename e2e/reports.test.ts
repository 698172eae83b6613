/*
 * Compares what the bill list and the reports show with business done moments before. Bills and
 * uses are booked mostly by direct calls, in an order in which each use follows the purchase that
 * covers it, and the pages are then opened from the menu. Amounts that others may have added to
 * today are compared with an earlier reading, the rest with fixed numbers. At the end the clock is
 * moved on by a day to see the dates and the chart follow.
 */
import { expect } from 'vitest'
import { formatTime } from '#blocks/time.ts'
import { addPayment } from '#shared/settlement.ts'
import * as addCount from '#store/addCount.ts'
import * as addDuration from '#store/addDuration.ts'
import * as charts from '#store/commonCharts.ts'
import * as components from '#store/components.ts'
import * as deductCount from '#store/deductCount.ts'
import * as deductDuration from '#store/deductDuration.ts'
import * as deductMoney from '#store/deductMoney.ts'
import * as deductPoint from '#store/deductPoint.ts'
import * as quickConsume from '#store/quickConsume.ts'
import * as rechargeMoney from '#store/rechargeMoney.ts'
import { paid, settle, signIn } from '../server/testing.ts'
import { journey, type App } from './app.ts'
import { press } from './screen.ts'
import { payCash, readCard, receipt, scan } from './till.ts'

/**
 * The member with card 10002, whose cash sale at the till counts together with what is booked here
 * by id.
 */
const member = 2
const name = '陆一鸣'

async function openFromMenu(app: App, entry: string) {
  await app.open('/all-apply')
  await app.tap(entry)
}

journey('finds a bill by a part of its number, by the member and by the way of paying, opens it and prints it again', async (app) => {
  const { server, page } = app
  const call = await signIn(server)
  // The callback replaces the usual payment by blankPay, which the list shows as 银行卡支付, so that
  // the filter below has something to tell apart.
  const byCard = await settle(call, { scene: 'quickConsume', amount: 23, member, payload: { consumeAmount: 23 } }, (checkout) =>
    addPayment(checkout, checkout.paymentMethodData.find(({ key }) => key === 'blankPay')!))
  // Settling only takes the payment; the bill exists after this call, and its code can be read
  // then.
  await call(quickConsume.quickSetData, paid(byCard.data.id))
  const code = String(server.db.sql.get`SELECT code FROM bills ORDER BY id DESC`!.code)

  await openFromMenu(app, '单据列表')
  await app.type('单据号', code.slice(-8))
  await page.keyboard.press('Enter')
  await app.see('共 1 条')
  await app.row(code).act('补打小票')
  expect(await receipt(app)).toContain(code)
  // Switches off every printer of the store, so the same tap that has just printed must now
  // explain why it can't.
  server.db.sql.run`UPDATE records SET data = json_set(data, '$.cp_status', '0') WHERE kind = 'printer'`
  await app.row(code).act('补打小票')
  await app.see('门店还没有小票打印机')

  await app.tap('清空')
  await app.tap('根据条件筛选')
  await app.type('请输入会员卡号|电话号|姓名', name)
  await page.keyboard.press('Enter')
  await app.choose('请选择收款类型', '银行卡支付')
  // The last minute belongs to the time, too.
  const { at } = server.db.sql.get`UPDATE documents SET at = at - at % 60 + 30 WHERE code = ${code} RETURNING at`!
  // The field knows no seconds: a bill of 12:05:30 is searched with the end 12:05 and must still
  // be found.
  await app.type('结束日期', formatTime(at, 'YYYY-MM-DDTHH:mm'))
  await app.see('共 1 条')
  await app.row(code).see('¥23')
  await press(app.row(code).root.getByRole('button', { name: code }))
  await page.getByText('银行卡支付', { exact: true }).locator('..').getByText('¥23', { exact: true }).waitFor()
  await app.tap('返回')
  // Coming back from the bill, the list must keep its filters; without them it would hold far more
  // than one.
  await app.see('共 1 条')

  await app.tap('根据条件筛选')
  // That of the last field.
  await app.tap('清空')
  await app.choose('请选择消费方式', '积分明细')
  // The choice of 积分明细 lists points instead of money: ¥23 spent has brought 23 points.
  await app.row(code).see('+ 23')
  await app.tap('清空')
  await app.see(/共 \d{3,} 条/)
  // The last 清空 must have emptied the search field too, not only widened the list.
  expect(await app.field('请输入会员卡号|电话号|姓名').inputValue()).toBe('')
})

/** Sells to the member, and uses up, what nobody else has bought today. */
async function doBusiness(app: App) {
  const call = await signIn(app.server)
  // Takes the payment and returns what the booking call of that scene needs; nothing is recharged
  // or added until that call is made.
  const buy = async (scene: string, amount: number, payload: object) => paid((await settle(call, { scene, amount, member, payload: { ...payload } })).data.id)
  // Takes the first hit, so the text has to be specific enough to name one article.
  const idOf = async (text: string) => (await call(components.getListData, { text, page: 1, pageSize: 10 })).data.list[0]!.id

  await call(rechargeMoney.setData, await buy('rechargeMoney', 2000, { rechargeGiveMoney: 700, rechargeGivePoint: 900 }))
  // Comes after the recharge, which supplies the money that is used here; the points below rely on
  // it in the same way.
  await call(deductMoney.setData, { member_id: member, sc_rechargePaymentCount: 1500 })
  await call(deductPoint.setPointsData, { member_id: member, type: 2, pointInput: 800 })

  const uses = { recharge_type: 1, member_id: member, goods_id: await idOf('手工点心课'), spe_id: 0, mrc_count: 1, mrc_limitTime: 1, mrc_limitCount: 0, mrc_expiryTimeType: 1 }
  await call(addCount.addShoppingCart, { mId: member, goodsData: [uses as addCount.CountLine] })
  // The lines are read back from the cart, not sent as they were typed, because booking wants them
  // in the stored form.
  await call(addCount.addinvoice, await buy('addCount', 128, { goodsData: (await call(addCount.getListData, { mId: member })).data }))
  const [course] = (await call(deductCount.getListData, { mId: member })).data
  await call(deductCount.addinvoice, { mId: member, deductCountList: [{ ...course!, mrc_deductcount: 1 }] })

  const minutes = { rtb_recharge_type: 1, rtb_member_id: member, rtb_goods_id: await idOf('临窗雅座'), rtb_spe_id: 0, rtb_duration_total: 120, rtb_expiry_time_type: 1 }
  await call(addDuration.addShoppingCart, { mId: member, goodsData: [minutes as addDuration.TimeLine] })
  await call(addDuration.addinvoice, await buy('addDuration', 60, { goodsData: (await call(addDuration.getListData, { mId: member })).data }))
  const [table] = (await call(deductDuration.getListData, { mId: member })).data
  // 45 of the 120 minutes are used, so that the reports of adding and of using show different
  // numbers.
  await call(deductDuration.addinvoice, { mId: member, deductTimeList: [{ ...table!, mtr_deduct_duration: 45 }] })
}

journey('finds the day\'s business in the reports that tell of it', async (app) => {
  const { server, page } = app
  const today = async (report: string) => {
    await openFromMenu(app, report)
    await app.tap('今天')
    // The old figures may stand there until the new ones have been read, so nothing is compared
    // while the report is busy.
    await page.locator('[aria-busy=false]').waitFor()
  }
  const figure = async (title: string) => Number((await page.getByRole('term').filter({ hasText: title }).locator('..').getByRole('definition').innerText()).replace('¥', ''))

  await today('业务消费')
  // Others have paid at the till today, too; only the difference of ¥16 belongs to this test.
  // Nobody else bought counts or minutes, hence the fixed 128 and 60.
  const before = await figure('消费收银')
  await app.open('/service/consume')
  await readCard(app, '10002')
  await scan(app, '6910000070')
  await app.row('桂花糕').type('数量', '2')
  await payCash(app, '20')
  await receipt(app)
  await doBusiness(app)

  await today('业务消费')
  expect([await figure('消费收银'), await figure('增加计次'), await figure('增加计时')]).toEqual([before + 16, 128, 60])
  server.next(charts.getChartsServiceData, 'refuse')
  await app.tap('储值支付')
  await app.tap('重新读取')
  // None of the counts was paid from a balance. The figure falls from 128 to 0 only when the
  // retried request carries the chosen way of paying.
  await expect.poll(() => figure('增加计次')).toBe(0)

  // The 1104 points are the 900 given with the recharge plus one for each yuan of the three sales:
  // 16, 128 and 60.
  for (const [report, row] of Object.entries({
    会员充值: `${name} ¥2000`, 储值赠送: `${name} ¥700`, 储值消费: `${name} ¥1500`, 获得积分: `${name} 1104`, 积分消费: `${name} 800`,
    会员充次: '手工点心课 1', 会员扣次: '手工点心课 1', 会员充时: '临窗雅座 120', 会员扣时: '临窗雅座 45',
  })) {
    await today(report)
    await page.getByRole('row', { name: row }).waitFor()
  }

  // A day makes no line, and after midnight today is another one.
  expect(await page.getByRole('slider').count()).toBe(0)
  const dayBefore = await app.field('结束时间').inputValue()
  await app.skip(86400_000)
  // Nobody touches the field: a page left open over midnight has to move on by itself.
  await expect.poll(() => app.field('结束时间').inputValue()).not.toBe(dayBefore)
  await app.tap('近一周')
  const lines = page.getByRole('slider')
  const chosen = () => lines.getAttribute('aria-valuetext')
  // A week has seven days, numbered from 0 to 6.
  await expect.poll(() => lines.getAttribute('aria-valuemax')).toBe('6')
  const last = await chosen()
  // A press in the middle of the chart must choose another day than the one chosen at first, and
  // the page must then name it.
  await press(lines, { position: { x: 180, y: 100 } })
  expect(await chosen()).not.toBe(last)
  await app.see(String(await chosen()))

  // The evening that was missed is a day alone.
  await app.type('开始时间', await app.field('结束时间').inputValue())
  await page.keyboard.press('Enter')
  // With start and end on the same day the chart has to disappear again.
  await lines.waitFor({ state: 'detached' })
})
