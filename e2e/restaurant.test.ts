/*
 * Plays whole visits at the restaurant's tables and at the fast food counter in a browser, and
 * holds the outcome against the page, the text of the receipt and rows read by SQL from the
 * server's database. The journeys share an App that pairs a page with a server, and change that
 * server's data directly where something has to happen behind the page's back. `server.next`
 * prepares how a coming call of a store function goes, so it has to stand before the tap that
 * causes the call. A promise given to it as `after` holds the answer until the journey resolves
 * it, which fixes an order of events that would otherwise race.
 */
import { expect } from 'vitest'
import * as consumeOrder from '#store/consumeOrder.ts'
import * as fastfood from '#store/fastfood.ts'
import { stockOf } from '../server/ledger/stock.ts'
import { tillLedger } from '../server/testing.ts'
import { App, journey } from './app.ts'
import { press, pressTwice, Screen } from './screen.ts'
import { charging, payCash, readCard, receipt, scan, stepAside } from './till.ts'

const board = '/canyin/consume-order/index'

/** The bills of the restaurant, the newest first. */
const bills = ({ server }: App) =>
  server.db.sql.all`SELECT kind, name, real / 100.0 paid FROM bills WHERE kind IN ('consumeorder', 'fastfood') ORDER BY id DESC`

/**
 * Starts on the board with a table that offers 开台, and returns once the ordering page names the
 * table and its four guests, so a caller can add dishes at once. No 负责人 is chosen here, so the
 * waiter still has to be picked when such an order is sent.
 */
async function openTable(app: App, table: string) {
  await app.open(board)
  await app.row(table).tap('开台')
  await app.tap('4')
  await app.tap('确定')
  await app.see(`${table} / 4人`)
}

/** Goes on to the bill of who has no card. */
async function billGuest(app: App) {
  // Expects a page that offers 结账 and closes the question for a card, so the bill goes on without
  // a member. The button is looked up inside the dialog, so a 关闭 elsewhere can't be pressed
  // instead. Callers go on with payCash or a second 结账.
  await app.tap('结账')
  await app.see('会员读卡')
  await press(app.page.getByRole('dialog').getByRole('button', { name: '关闭' }))
}

/** A colleague with a phone of her own. */
async function colleague({ page, server }: App) {
  // A page of the same browser context shares cookies and local storage with the first one, and
  // both use the same server, so what one phone orders can show up on the other.
  const other = new App(await page.context().newPage(), server)
  await other.start({})
  return other
}

journey('serves a table from two phones until a member has paid for it, and gives it to the next guests', async (app) => {
  const { server, page } = app
  // The level decides the prices after the card is read: 桂花糕 costs 8 without a card and 7.60 for
  // this member further down.
  server.db.sql.run`UPDATE members SET level = (SELECT id FROM records WHERE kind = 'memberLevel' AND data ->> 'mcl_level_name' = '银卡会员') WHERE card = '10001'`
  await app.open(board)
  await app.row('6号桌').tap('开台')
  // Confirmed without a number of guests, the dialog has to stay and say what is missing where it
  // can be read without scrolling.
  await app.tap('确定')
  await app.seeInWindow('请输入就餐人数')
  await app.tap('4')
  await app.choose('请选择负责人', '周敏')
  await app.tap('确定')
  await app.see('6号桌 / 4人')
  // Two taps 200 milliseconds apart on one spot have to count as two cakes, even if the first one
  // changes what lies under the finger.
  await pressTwice(app.row('桂花糕').control('添加'))
  await app.row('桂花糕').see('2')

  const other = await colleague(app)
  await other.open(board)
  await other.row('6号桌').see('已开台')
  await other.row('6号桌').tap('加单')
  await other.row('桂花糕').see('2')
  await other.row('绿豆糕').tap('添加')
  await other.row('核桃酥').tap('添加')
  await other.tap('茶室服务')
  await other.row('现泡清茶').tap('选规格')
  await other.tap(/桂花乌龙/)
  await other.tap(/瓜子/)
  // The button is matched by a pattern because its name goes on with a price, as in the tap on ¥20
  // below. An option is still missing here, so this tap must add nothing.
  await other.tap(/加入购物车/)
  await other.seeInWindow('当前选项不可为空')
  await other.tap(/话梅/)
  await other.tap('加入购物车 ¥20')
  // Two 桂花糕, one 绿豆糕, one 核桃酥 and one tea make five.
  await other.see('数量 5')

  await page.bringToFront()
  await app.tap('购物车')
  await app.row('绿豆糕').tap('删除')
  await app.gone('绿豆糕')
  // Meanwhile a colleague takes more, which this phone doesn't show yet.
  const cakes = app.row('桂花糕').field('数量')
  // Writes the quantity straight into the cart's row, so the first phone goes on showing its old
  // number until it next hears from the server.
  const take = (quantity: number) => server.db.sql.run`UPDATE cart_rows SET data = json_set(data, '$.quantity', ${quantity}) WHERE data ->> '$.article.name' = '桂花糕'`
  take(4)
  // The phone still shows 2 while 4 are stored. Taking one away has to count from the stored
  // number, giving 3 and not 1.
  await app.row('桂花糕').tap('减少')
  await app.see('更改成功')
  await expect.poll(() => cakes.inputValue()).toBe('3')
  take(5)
  // A typed number replaces the stored one, unlike a tap on 减少, so it is refused while the phone
  // still believes in 3 and 5 are stored. The field then shows 5, and the same 2 typed again is
  // accepted.
  await app.row('桂花糕').type('数量', '2')
  await page.keyboard.press('Enter')
  await app.see('数量已由别人改为5，请核对后再改')
  await expect.poll(() => cakes.inputValue()).toBe('5')
  await app.row('桂花糕').type('数量', '2')
  await page.keyboard.press('Enter')
  await app.see('更改成功')
  await app.row('桂花糕').tap('备注')
  await app.type('菜品备注', '少糖')
  await app.tap('确定')
  await app.row('桂花糕').see('备注：少糖')
  // A new price is saved by the tap on something else in the cart, which counts.
  await app.row('桂花糕').type(/售价/, '7')
  await app.row('核桃酥').tap('增加')
  // Two cakes at 7 instead of 8 are 2 less. Together with the 2 of 核桃酥 below, this shows that
  // neither the price nor the tap that saved it got lost.
  await app.row('桂花糕').see('优惠：-¥2')
  await expect.poll(() => app.row('核桃酥').field('数量').inputValue()).toBe('2')
  // Puts price and quantity back, so the bill comes to 2 × 8 + 5 + 20 = 41. The tap on 减少 again
  // has to save the price as well.
  await app.row('桂花糕').type(/售价/, '8')
  await app.row('核桃酥').tap('减少')
  await expect.poll(() => app.row('核桃酥').field('数量').inputValue()).toBe('1')
  await app.tap('下单')
  // 周敏 was chosen when the table was opened and is already filled in, so the order can be
  // confirmed without picking anybody.
  await app.see('周敏')
  await app.tap('确定')
  await app.row('6号桌').see('已下单')

  await app.row('6号桌').tap('结账')
  await app.see('¥41')
  // Holds back the member's prices so that the state in between can be looked at. The check for a
  // disabled 结账 reads once without waiting, and would be a matter of luck if the answer could
  // arrive before it.
  const prices = Promise.withResolvers<void>()
  server.next(consumeOrder.getDeskSettleDetail, { after: prices.promise })
  await readCard(app, '10001')
  await app.see('沈清禾')
  expect(await app.control('结账').isDisabled()).toBe(true)
  prices.resolve()
  await app.row('桂花糕').see(/会员价：¥7.6/)
  // Two cakes at 7.60 are 15.20. The other 24.75 is 0.25 less than the 25 that 核桃酥 and the tea
  // cost without a card.
  await app.see('¥39.95')
  await app.tap('结账')
  await app.tap('储值支付')
  await app.tap('结 账')
  // `[^]*` also runs across line breaks, while the written `\n` and two spaces demand that
  // quantity and price stand right below the name of the dish.
  expect(await receipt(app)).toMatch(/桂花糕\n  2 × ¥7.60[^]*现泡清茶 桂花乌龙、话梅[^]*储值支付 ¥39.95/)
  await app.row('6号桌').see('未开台')
  // The newest bill comes first, so index 0 is the one just made.
  expect(bills(app)[0]).toEqual({ kind: 'consumeorder', name: '沈清禾', paid: 39.95 })
  await app.open('/set/invoice/index')
  await app.row('堂食点单').see('¥39.95')
  expect(server.check()).toEqual([])
})

journey("serves the house's own tea in two sizes to a gold member at her discount, and counts it under the tables in the evening", async (app) => {
  const { server, page } = app
  await app.open('/set/integralset/index')
  await app.tap('添加')
  await app.see('新增积分折扣设置')
  await app.type('规则名称', '堂食金卡九折')
  await app.choose('业务类型', '堂食点单')
  await app.choose('会员(级别)', '金卡会员')
  // The percentage is what remains to be paid: 90 turns 68 into 61.20 below.
  await app.type('折扣百分比', '90')
  await app.type('积分换算比例', '1')
  await app.tap('保存')
  await app.row('堂食金卡九折').see('90%')

  await openTable(app, '7号桌')
  for (const size of ['大杯', '中杯']) {
    await app.row('桂花乌龙').tap('选规格')
    // Anchored at the start, as the name of the choice may go on after the size.
    await app.tap(new RegExp(`^${size}`))
    await app.tap(/^加入购物车/)
    // Waits until the choice of sizes is gone, or the next round could tap into a dialog that is
    // still closing.
    await app.gone('必选')
  }
  await app.row('桂花乌龙').see('2')
  // One large for 20 and one medium for 16. The menu counts both sizes in the one row of the tea,
  // while the cart has a row for each.
  await app.see('¥36')
  await app.tap('购物车')
  const [large, medium] = [app.row('大杯'), app.row('中杯')]
  await press(medium.field('数量'))
  await medium.type('数量', '3')
  await large.tap('备注')
  await app.type('菜品备注', '少冰')
  await app.tap('确定')
  await large.see('备注：少冰')
  // 20 + 3 × 16 = 68, so the typed quantity has counted although the next tap went to the note of
  // the other row.
  await app.see('¥68')
  await app.tap('下单')
  await app.choose('请选择下单人', '周敏')
  await app.tap('确定')

  await app.row('7号桌').tap('结账')
  await readCard(app, '10001')
  await app.see('沈清禾')
  await app.tap('结账')
  // The discount has to be on offer before its field is opened, since it depends on the level of
  // the member who was just read.
  await app.see(/堂食金卡九折/)
  await press(app.field('商家优惠'))
  await app.tap(/^堂食金卡九折/)
  await app.tap('现金支付')
  await app.type('实收现金', '100')
  await app.tap('确认')
  await app.tap('结 账')
  // The dishes keep their full prices on the receipt, as the discount applies to the whole sum: 68
  // × 0.9 = 61.20, and 100 in cash leaves 38.80.
  expect(await receipt(app)).toMatch(/桂花乌龙 大杯\n  1 × ¥20.00[^]*桂花乌龙 中杯\n  3 × ¥16.00[^]*找零 ¥38.80/)
  await app.row('7号桌').see('未开台')
  expect(bills(app)[0]).toEqual({ kind: 'consumeorder', name: '沈清禾', paid: 61.2 })

  await app.open('/set/charts/service')
  await app.tap('今天')
  // Takes the `dd` right after the `dt` with exactly this text, so the same sum under another kind
  // of sale wouldn't pass.
  await page.locator('dt:text-is("堂食点单") + dd').getByText('¥61.2', { exact: true }).waitFor()
  expect(server.check()).toEqual([])
})

journey('opens a table and sends its order to the kitchen by keyboard', async (app) => {
  const { keyboard } = app.page
  await app.open(board)
  await app.row('6号桌').tap('开台')
  await app.see('就餐人数')
  // Typed without pressing a field first, so the dialog itself has to have put the keyboard into
  // the number of guests. The `\n` is the Enter that confirms.
  await keyboard.type('4\n')
  await app.see('6号桌 / 4人')
  await app.row('桂花糕').tap('添加')
  await app.see('数量 1')
  await app.tap('下单')
  await app.see('绑定下单人')
  // Enter has to open the list of waiters from where the keyboard was led, since the next step
  // already picks a name from it.
  await keyboard.press('Enter')
  await app.tap('周敏')
  await app.tap('确定')
  await app.row('6号桌').see('已下单')
}, { width: 1280, height: 800 })

journey('makes one bill of a table whose answer was lost, and shows the change on the board', async (app) => {
  const { server } = app
  // Counted beforehand, so the check at the end doesn't depend on bills that the data may already
  // hold.
  const before = bills(app).length
  await openTable(app, '听雨')
  await app.row('蛋黄酥').tap('添加')
  await billGuest(app)
  // A refusal with a reason comes first: its text has to be shown, and the payment can be entered
  // again.
  server.next(consumeOrder.orderSetData, { code: 400, message: '打烊了' })
  await payCash(app, '10')
  await app.see('打烊了')
  // With 'drop' the server does its work but its answer is lost, so a bill may already exist while
  // the phone still offers 重新入账. The later attempt has to end at that same bill: the count grows
  // by one, and 10 for a dish of 9 leaves 1.00.
  server.next(consumeOrder.orderSetData, 'drop')
  server.next(consumeOrder.orderSetData, 'drop')
  await app.tap('重新入账')
  await app.tap('重新入账')
  expect(await receipt(app)).toContain('找零 ¥1.00')
  await app.row('听雨').see('未开台')
  await app.see('上一笔找零')
  expect(bills(app).length).toBe(before + 1)
  expect(server.check()).toEqual([])
})

journey('leaves on the table what was ordered while its guests paid, and bills what the shelf no longer holds', async (app) => {
  const { server, page } = app
  await openTable(app, '3号桌')
  await app.row('核桃酥').tap('添加')
  await app.see('数量 1')
  // Sells the whole stock of 核桃酥 past the browser, while one already lies on the table. The
  // quantity is read in the same transaction that books it, so nothing can change in between, and
  // the payment equals the total.
  server.db.transaction(() => {
    const goods = Number(server.db.sql.get`SELECT id FROM goods WHERE name = '核桃酥'`!.id)
    const quantity = stockOf(server.db, 1, goods)
    tillLedger(server.db).book({ kind: 'consume', lines: [{ goods, name: '核桃酥', quantity, listPrice: 5, price: 5, total: quantity * 5 }], payments: [{ key: 'cashPay', value: quantity * 5 }] })
  })
  await billGuest(app)
  await app.tap('结账')
  await app.tap('现金支付')

  const other = await colleague(app)
  await other.open(board)
  // The first phone is already asking for 5. The 6 added now must not slip into that payment,
  // though the table as a whole shows 11.
  await other.row('3号桌').tap('加单')
  await other.row('绿豆糕').tap('添加')
  await other.see('¥11')

  await page.bringToFront()
  await app.type('实收现金', '5')
  await app.tap('确认')
  await app.tap('结 账')
  // The dish is billed although the stock was sold out, and the receipt names the one that is
  // lacking.
  expect(await receipt(app)).toMatch(/核桃酥\n  1 × ¥5.00[^]*库存不足：核桃酥缺1/)
  await app.see('3号桌还有未结账的菜品')
  await app.row('3号桌').tap('加单')
  await app.see('数量 1')
  await app.tap('清台')
  // Only 绿豆糕 is left on the table, as 核桃酥 has been paid for.
  await app.see('¥6')
  await app.see('还没有付款，清台后不再收款。')
  // Another server clears the table whatever was ordered meanwhile.
  await app.keepNumbers(false)
  // Doubles the quantity while the question still shows ¥6. Confirming has to be refused then,
  // because the waiter agreed to give up 6 and not 12.
  server.db.sql.run`UPDATE cart_rows SET data = json_set(data, '$.quantity', 2) WHERE data ->> '$.article.name' = '绿豆糕'`
  // The button that opens the question has the same name, so this one is looked up inside the
  // dialog.
  const clear = () => press(page.getByRole('dialog').getByRole('button', { name: '清台' }))
  await clear()
  await app.see('桌上的菜品已变化，请核对后再清台')
  await app.tap('清台')
  await app.see('¥12')
  await clear()
  await app.row('3号桌').see('未开台')
  expect(server.check()).toEqual([])
})

journey('bills a payment that comes after the waiter went on, and leaves the new guests at that table alone', async (app) => {
  const { server } = app
  await openTable(app, '松风')
  await app.row('抹茶千层').tap('添加')
  await billGuest(app)
  await app.tap('结账')
  // Leaves the payment without a result, and the waiter goes back to the board. The table can then
  // be cleared and opened anew while the 26 are still pending.
  await stepAside(app)

  await app.row('松风').tap('加单')
  await app.tap('清台')
  await app.see('还没有付款，清台后不再收款。')
  await press(app.page.getByRole('dialog').getByRole('button', { name: '清台' }))
  await app.row('松风').see('未开台')
  await openTable(app, '松风')
  await app.row('绿豆糕').tap('添加')
  await app.see('数量 1')

  // The guest who has left confirms on her phone.
  server.db.sql.run`UPDATE pay_orders SET inquiries = 1 WHERE state = 'pending'`
  // The payment is only marked in the database, so the app has to ask for it again, and three
  // seconds on its clock give it the occasion.
  await app.skip(3000)
  await app.see(/微信支付 ¥26 已入账/)
  expect(await receipt(app)).toMatch(/抹茶千层[^]*微信支付 ¥26.00/)
  // Matching against a list of one also checks its length, so a payment billed twice would fail
  // here.
  expect(bills(app).filter((bill) => bill.paid === 26)).toMatchObject([{ kind: 'consumeorder' }])
  await app.open(board)
  await app.row('松风').see('已开台')
  await app.row('松风').tap('加单')
  // The new guests still owe for their own 绿豆糕, so the late bill has neither emptied nor freed
  // their table.
  await app.see('¥6')
  expect(server.check()).toEqual([])
})

journey('says which of two tables has paid late, and frees it on whichever page the waiter is', async (app) => {
  const { server, page } = app
  const tables = ['竹里', '听雨']
  for (const table of tables) {
    await openTable(app, table)
    await app.row('桂花糕').tap('添加')
    await billGuest(app)
    await app.tap('结账')
    await stepAside(app)
    await app.see(new RegExp(`${table} 非会员 .*还没有结果`))
  }
  /** The guests of a table confirm on their phone. */
  async function confirm(table: string) {
    // Rests on `snapshot` sorting the payments in the order of `tables`. For 听雨 the index is 1, so
    // `slice(1)` drops the first payment and the second is taken.
    const [order] = server.db.sql.all`SELECT code FROM pay_orders ORDER BY snapshot`.slice(tables.indexOf(table))
    server.db.sql.run`UPDATE pay_orders SET inquiries = 1 WHERE code = ${order!.code}`
    await app.skip(3000)
    // Both bills come to 8, so it is the name of the table in the dialog that tells them apart.
    await page.getByRole('dialog', { name: '是否打印小票?' }).getByText(`${table} 非会员`).waitFor()
    await app.tap('否')
    await app.row(table).see('未开台')
  }
  await app.tap(/听雨 非会员/)
  await app.tap('现在处理')
  await app.see('请顾客在手机上确认付款')
  // The later payment is confirmed first, with its page open. The one for 竹里 follows while the
  // question for a card is open, so both places have to notice it.
  await confirm('听雨')

  await app.row('竹里').tap('结账')
  await app.see('收款还没有结果')
  await app.tap('稍后处理')
  await app.see('会员读卡')
  await confirm('竹里')
  expect(bills(app).slice(0, 2)).toMatchObject([{ paid: 8 }, { paid: 8 }])
  expect(server.check()).toEqual([])
})

journey('says what was ordered for a table whose guests confirm late', async (app) => {
  const { server } = app
  await openTable(app, '竹里')
  await app.row('蛋黄酥').tap('添加')
  await billGuest(app)
  await app.tap('结账')
  await stepAside(app)
  await app.row('竹里').tap('加单')
  await app.row('绿豆糕').tap('添加')
  await app.see('¥15')
  server.db.sql.run`UPDATE pay_orders SET inquiries = 1 WHERE state = 'pending'`
  await app.skip(3000)
  await app.see('竹里还有未结账的菜品')
  // The table stands at 9 + 6 = 15, but the guests were asked for 9 before the second dish came,
  // and only that is billed.
  expect(await receipt(app)).toContain('微信支付 ¥9.00')

  // The same where the server takes long to make the bill.
  await openTable(app, '听雨')
  await app.row('蛋黄酥').tap('添加')
  await billGuest(app)
  const billed = Promise.withResolvers<void>()
  server.next(consumeOrder.orderSetData, { after: billed.promise })
  await payCash(app, '9')
  await app.see('正在结账')
  // After ten seconds of waiting the cashier can leave the payment with 稍后处理, although the server
  // hasn't answered.
  await app.skip(10_000)
  await app.tap('稍后处理')
  await app.row('听雨').tap('加单')
  await app.row('绿豆糕').tap('添加')
  await app.see('¥15')
  // Resolved only after 绿豆糕 lies on the table. Earlier, the bill would have found nothing else
  // there to report.
  billed.resolve()
  await app.see('听雨还有未结账的菜品')
})

journey('asks a table for all its dishes at once when the code for some of them is given up', async (app) => {
  const { server, page } = app
  await openTable(app, '竹里')
  await app.row('蛋黄酥').tap('添加')
  await billGuest(app)
  await app.tap('结账')
  await stepAside(app)
  await app.row('竹里').tap('加单')
  await app.row('绿豆糕').tap('添加')
  await app.see('¥15')
  await app.tap('结账')
  // Putting the question off must not drop it: the next 结账 asks about the same payment again.
  await app.tap('稍后处理')
  await press(page.getByRole('dialog').getByRole('button', { name: '关闭' }))
  await app.tap('结账')
  await app.see('上一笔收款还没有结果')
  // Nobody else can pay for what she is paying for.
  expect(await app.control('是另一位顾客').count()).toBe(0)
  // Giving up takes a second confirmation. Afterwards nothing is set aside for the old payment,
  // and one bill holds both dishes: 9 + 6 = 15.
  await app.tap('放弃…')
  await app.tap('放弃这笔收款')
  await app.tap('现金支付')
  await app.type('实收现金', '15')
  await app.tap('确认')
  await app.tap('结 账')
  expect(await receipt(app)).toMatch(/蛋黄酥[^]*绿豆糕[^]*现金支付 ¥15.00/)
  await app.row('竹里').see('未开台')
  expect(server.check()).toEqual([])
})

journey('reads the card of the next guest at the counter at once while the one before still has to pay', async (app) => {
  await app.open('/canyin/fastfood/add-order')
  await app.row('桂花糕').tap('添加')
  await billGuest(app)
  await app.tap('结账')
  await stepAside(app)
  await app.row('绿豆糕').tap('添加')
  await app.see('数量 1')
  await app.tap('结账')
  // The pending payment must not stand in the way of the card. The question about it comes with
  // the 结账 after that, and here it can be answered with another guest, unlike at a table.
  await readCard(app, '10001')
  await app.see('沈清禾')
  await app.tap('结账')
  await app.tap('是另一位顾客')
  await app.see('应付金额')
  // Whoever comes for that payment, or after a reload, is asked about it.
  await app.page.reload()
  await app.see('收款还没有结果')
})

journey('dishes that a guest is still paying for are not sold to the next one, also after a reload', async (app) => {
  await app.open('/canyin/fastfood/add-order')
  await app.row('桂花糕').tap('添加')
  await billGuest(app)
  await app.tap('结账')
  await app.tap('微信支付')
  await scan(app, '4444')
  await charging(app)
  // With 'lose' the call never reaches the server, so the cake being paid for isn't cleared from
  // the cart there.
  app.server.next(fastfood.clearCart, 'lose')
  // The address is changed before the reload, as a new hash alone wouldn't load the page anew.
  await app.page.evaluate(() => {
    location.hash = '/canyin/fastfood/add-order'
    location.reload()
  })
  await app.see('网络连接失败，请检查网络后重试')
  await app.row('桂花糕').tap('添加')
  // If the cake of the pending payment were still in the cart, this would be 2.
  await app.see('数量 1')
  await app.see(/微信支付 ¥8 还没有结果/)
})

journey('sells fast food to a guest for cash, with the cart beside the dishes', async (app) => {
  await app.open('/canyin/fastfood/add-order')
  // The same dish can stand in the menu and in the cart, so each gets a Screen of its own and a
  // row is looked up in the part that is meant.
  const [menu, cart] = [new Screen(app.page.getByRole('tabpanel')), new Screen(app.page.getByRole('complementary'))]
  // Put into the cart, but nobody hears of it: the next tap is for another one.
  for (let time = 0; time < 2; time++) app.server.next(fastfood.setDeskCarData, 'drop')
  await menu.row('桂花糕').tap('添加')
  await app.see(/没有收到回答/)
  await cart.see('桂花糕')
  await menu.row('桂花糕').tap('添加')
  // The first cake was stored although its answer was lost, so the second tap makes two.
  await app.see('数量 2')
  // From the price, Tab leads to how many there are, past what takes one of them.
  await press(cart.row('桂花糕').field(/售价/))
  await app.page.keyboard.press('Tab')
  await cart.row('桂花糕').ledTo('数量')
  // It hasn't arrived: the next tap is for the same one.
  for (let time = 0; time < 2; time++) app.server.next(fastfood.setDeskCarData, 'lose')
  await menu.row('蛋黄酥').tap('添加')
  await app.see(/没有收到回答/)
  await menu.row('蛋黄酥').tap('添加')
  // Two cakes and one 蛋黄酥. The first tap on it never arrived, so the second must not count as
  // another one.
  await app.see('数量 3')
  await cart.row('蛋黄酥').tap('删除')
  await app.see('数量 2')
  await menu.row('双人下午茶').tap('添加')
  await app.see('数量 3')
  await cart.see('双人下午茶')
  await billGuest(app)
  await payCash(app, '100')
  // 100 − 74 = 26.
  expect(await receipt(app)).toMatch(/双人下午茶[^]*快餐点单[^]*找零 ¥26.00/)
  await app.see('还没有点菜')
  await app.see('上一笔找零')
  expect(bills(app)[0]).toMatchObject({ kind: 'fastfood', paid: 74 })

  // A scanned size finds its tea, and is chosen: the keyboard goes on from there.
  const { keyboard } = app.page
  await menu.see('桂花糕')
  app.server.next(consumeOrder.getOrderFoodList, 'refuse')
  // The refusal is prepared for one call, and the same code is scanned twice. Either way the
  // keyboard has to end up at the tea's choice of sizes.
  for (const _ of [1, 2]) await scan(app, '6910000012')
  await app.ledTo('选规格')
  await keyboard.press('Enter')
  await app.ledTo('加入购物车 ¥20')
  // While its answer is lost, another size is ordered.
  for (let time = 0; time < 2; time++) app.server.next(fastfood.setDeskCarData, 'drop')
  await keyboard.press('Enter')
  await menu.row('桂花乌龙').tap('选规格')
  await app.tap(/^中杯/)
  await app.tap('加入购物车 ¥16')
  await cart.see('中杯')
  await cart.row('中杯').tap('删除')
  await cart.gone('中杯')
  // Deleting the medium size leaves the large one, which shows that it was stored despite the lost
  // answers and has a row of its own.
  await cart.see('大杯')
  // The next kind of dishes shows all that it has.
  await app.tap('糕点')

  // The next one is a member, whose prices take a moment, and the cashier has her hands on the keyboard.
  await menu.row('绿豆糕').tap('添加')
  await app.see('数量 2')
  await app.tap('结账')
  const prices = Promise.withResolvers<void>()
  app.server.next(fastfood.getDeskSettleDetail, { after: prices.promise })
  await readCard(app, '10001')
  prices.resolve()
  await app.see('沈清禾')
  // The keyboard has to get to 结账 although the prices were held back while the card was read, so
  // that Enter alone goes on to the payment.
  await app.ledTo('结账')
  await keyboard.press('Enter')
  await app.see('应付金额')
  expect(app.server.check()).toEqual([])
}, { width: 1280, height: 800 })
