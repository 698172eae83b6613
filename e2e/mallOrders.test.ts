/*
 * Takes orders of the two malls through confirming, shipping, collection and cancelling, mostly as
 * a shop assistant with a scanner and a keyboard would. `orderedIn` puts the orders straight into
 * the server's database, and a colleague's client moves them on or reads them back. Many steps
 * press Enter on whatever has the focus, so the checks of where the focus is are part of the flow
 * and not decoration.
 */
import { expect } from 'vitest'
import { malls } from '#store/mall.ts'
import { getInvoiceList, setRecordData } from '#store/receipt.ts'
import { orderedIn } from '../server/areas/mall/testing.ts'
import { signIn } from '../server/testing.ts'
import { journey } from './app.ts'
import { readCard, scan } from './till.ts'

const { setData, getItem } = malls.wxmall.orders

journey('ships an order that a colleague is just shipping, too, and the next one although the answer is lost', async (app) => {
  const { server, page } = app
  const colleague = await signIn(server)
  const [first, second] = [orderedIn(server.db, 'wxmall'), orderedIn(server.db, 'wxmall')]
  await app.open('/wxmall/wxorder')
  await app.row(first.number).tap('确认订单')
  await app.tap('确定')
  await app.row(first.number).see('待发货')
  // Who leaves the order before the answer is there still sees in the list what came of it.
  server.next(setData, { delay: 1000 })
  await app.row(second.number).tap(new RegExp(second.number))
  await app.see('实付金额')
  await app.tap('确认订单')
  await app.tap('确定')
  await app.tap('关闭')
  await app.row(second.number).see('待发货')

  await app.row(first.number).tap('商品出库')
  await app.see('浙江省-杭州市-西湖区 山月路22号')
  // Sent without a waybill number on purpose: the dialog must refuse and stay open for the steps
  // that follow.
  await app.tap('提交')
  await app.seeInWindow('快递单号是必填的')
  await app.tap('中通速递')
  await app.choose('派送员', '小罗')
  await scan(app, '75310001')
  // The colleague ships the same order with another courier while the dialog is filled in. The
  // page's own submission then comes too late and must give way to SF1001.
  await colleague(setData, { id: first.id, state: 4, jol_courier_company: '顺丰速递', jol_courier_number: 'SF1001' })
  await app.tap('提交')
  await app.tap('确定')
  await app.see('状态已变化，请刷新后再试')
  await app.see('SF1001')
  await app.tap('关闭')
  await app.row(first.number).see('待收货')

  await app.row(second.number).tap('商品出库')
  await app.tap('中通速递')
  await scan(app, '75310002')
  // The answer to the shipping request gets lost, yet the page has to find out that the order went
  // out and report success.
  server.next(setData, 'drop')
  await page.keyboard.press('Enter')
  await app.see('确认提交物流信息')
  await page.keyboard.press('Enter')
  await app.see('订单出库成功')
  await app.row(second.number).see('待收货')
  // Read through the colleague's client, so the numbers come from the server: the first order
  // keeps the colleague's waybill, the second has the scanned one.
  const waybills = await Promise.all([first, second].map(async ({ id }) => (await colleague(getItem, id)).data.orderLogistics?.jol_courier_number))
  expect(waybills).toEqual(['SF1001', '75310002'])
  expect(server.check()).toEqual([])
})

journey('leads a parcel from step to step by scanner and keyboard', async (app) => {
  const { server, page } = app
  const [first, second] = [orderedIn(server.db, 'wxmall'), orderedIn(server.db, 'wxmall')]
  await app.open('/wxmall/wxorder')
  // The list has to show the other order first, or the later count of one would not prove that the
  // scan narrowed it.
  await app.row(second.number).see('待确认')

  await scan(app, first.number)
  await app.see('共 1 条')
  await app.row(first.number).ledTo('确认订单')
  await page.keyboard.press('Enter')
  await app.see('是否要确认订单')
  await page.keyboard.press('Enter')
  await app.row(first.number).ledTo('商品出库')
  // Scanning the same order again must neither press the focused button nor take the focus away
  // from it.
  await scan(app, first.number)
  await app.row(first.number).ledTo('商品出库')

  // On a slow terminal she is quicker than the dialog.
  await app.stopClock()
  await page.keyboard.press('Enter')
  // `attached` asks only that the text is in the document. With the clock stopped, the dialog need
  // not be visible yet.
  await page.getByText('配送地址').waitFor({ state: 'attached' })
  await page.clock.runFor(50)
  await app.choose('派送员', '小罗')
  await app.control('圆通速递').press('Enter')
  await scan(app, '75310001')
  // Courier and waybill were entered with 50 ms gone on the page's clock. Now the remaining timers
  // fire, and none of them may pull the focus away from 提交.
  await page.clock.runFor(1000)
  await page.clock.resume()
  await app.ledTo('提交')
  await page.keyboard.press('Enter')
  await app.see('确认提交物流信息')
  await page.keyboard.press('Enter')
  await app.row(first.number).see('待收货')

  // In the list of all orders, too, she stays with the one that she has moved.
  await app.tap('清空')
  await app.row(second.number).control('确认订单').press('Enter')
  await app.see('是否要确认订单')
  await page.keyboard.press('Enter')
  await app.row(second.number).ledTo('商品出库')
}, { width: 1280, height: 800 })

journey('hands over what customers in a queue have ordered, by scanner and keyboard', async (app) => {
  const { server, page } = app
  const colleague = await signIn(server)
  const orders = [orderedIn(server.db, 'wxmall', { collected: true }), orderedIn(server.db, 'wxmall', { collected: true })] as const
  // One call after the other, since each order has to pass state 3 before it reaches 4.
  for (const { id } of orders) for (const state of [3, 4] as const) await colleague(setData, { id, state })
  await app.open('/wxmall/wxorder')

  const found = (number: string) => app.row(number).ledTo('自取核销')

  // The first customer shows the code, the second one tells the number of the order first.
  await scan(app, orders[0].code)
  await found(orders[0].number)
  // The scanned code has already identified the customer, so a plain question follows. After a
  // scanned order number, further down, the code itself is asked for.
  await page.keyboard.press('Enter')
  await app.see('是否核销订单')
  await page.keyboard.press('Enter')
  await app.see('订单核销成功！')
  await app.row(orders[0].number).see('待评价')
  await app.tap('根据条件筛选')
  await app.choose('订单状态', '待付款')
  await app.gone(orders[0].number)
  // The filter has just hidden this order. A scan must find it all the same, even though its code
  // has been used.
  await scan(app, orders[0].code)
  await app.row(orders[0].number).see('待评价')

  await scan(app, orders[1].number)
  await found(orders[1].number)
  await page.keyboard.press('Enter')
  await app.see('自取订单核销')
  await page.keyboard.press('Enter')
  await app.see('请输入正确的核销码')
  // The first customer's code is a real one, but it belongs to another order and must not release
  // this one.
  await scan(app, orders[0].code)
  await app.see('请输入正确的核销码')
  await scan(app, orders[1].code)
  await app.see('订单核销成功！')
  await app.row(orders[1].number).see('待评价')
  expect(server.check()).toEqual([])
}, { width: 1280, height: 800 })

journey('cancels an order that was paid in money, points and stored value: all of it comes back, but for its invoice', async (app) => {
  const { server: { db, check } } = app
  const colleague = await signIn(app.server)
  // The member's money and points, and the pieces in stock over all articles. It is read before
  // the order, after it and after the cancelling.
  const owned = () => [db.sql.get`SELECT money, points FROM members WHERE id = 1`, db.sql.get`SELECT sum(quantity) pieces FROM stock`]
  const before = owned()
  orderedIn(db, 'jfmall', { name: '武夷岩茶' })
  // Without this check, an order that moved nothing would let the final comparison pass.
  expect(owned()).not.toEqual(before)
  const [bill] = (await colleague(getInvoiceList, {})).data.list
  const itemData = { pr_title_name: '沈清禾', pr_phone: '19900000001', pr_email: 'shen@example.com', pr_invoice_code_info: '033002300111', pr_invoice_number: '00000009' }
  await colleague(setRecordData, { itemData, invoiceListData: [bill!.id] })

  await app.open('/jfmall/record')
  await readCard(app, '10001')
  await app.tap('积分商城订单')
  await app.row('武夷岩茶').tap(/武夷岩茶/)
  await app.tap('取消订单')
  await app.see('退回 ¥26，500积分，50储值；发票 00000009 不会作废')
  await app.tap('确定')
  await app.see('订单取消成功！')
  await app.tap('关闭')
  await app.row('武夷岩茶').see('已取消')
  await app.tap('返回')
  await app.see('会员信息')
  await app.see('沈清禾')
  expect(owned()).toEqual(before)
  await app.open('/plugins/receipt/openRecord')
  // The invoice keeps the bill, which is now marked as withdrawn.
  await app.row(bill!.sc_invoiceCode).see('已撤单')
  expect(check()).toEqual([])
})
