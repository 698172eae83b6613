/*
 * Drives the checkout in a browser, from the amount on the quick sale page to the receipt, with
 * payments that are split, refused, lost or left hanging. A journey acts through the page and then
 * compares the receipt, the rows in the database and often what server.check() returns. The server
 * is steered from the test: next() queues what happens to coming requests of one operation, where
 * 'drop' loses the answer after the work was done and 'lose' the request before it. Direct SQL
 * plays the customer's phone. Amounts are yuan on the page and hundredths in the tables, so ¥85 is
 * stored as 8500.
 */
import { expect } from 'vitest'
import * as commonConsume from '#store/commonConsume.ts'
import * as components from '#store/components.ts'
import * as deductMoney from '#store/deductMoney.ts'
import * as goodsManage from '#store/goodsManage.ts'
import * as quickConsume from '#store/quickConsume.ts'
import { signIn } from '../server/testing.ts'
import { journey, type App } from './app.ts'
import { pressTwice } from './screen.ts'
import { charging, payCash, readCard, receipt, scan, stepAside } from './till.ts'

/**
 * Stops one tap short of the checkout dialog, with member 10001 read and the amount typed. The
 * detour over '/' makes a second call within one journey leave the sale page and enter it again.
 */
async function charge(app: App, amount: string) {
  await app.open('/')
  await app.open('/service/quickconsume')
  await readCard(app, '10001')
  await app.type('消费金额', amount)
}

journey('splits a payment over stored value, points and cash', async (app) => {
  await charge(app, '530')
  await app.tap('结账')
  await app.tap('储值支付')
  // Her card holds ¥500, so stored value covers that much of the 530 and leaves 30 to the next way
  // of paying. Five of those go to points, which leaves 25.
  await app.see('¥30')
  await app.tap('积分支付')
  await app.type('积分支付', '5')
  await app.field('积分支付').blur()
  await app.see('¥25')
  // She pays the rest in cash after all.
  await app.tap('银行卡支付')
  await app.tap('现金支付')
  // Only the open ¥25 is booked as cash, whatever is handed over: 100 - 25 = 75 is change.
  await app.type('实收现金', '100')
  await app.tap('确认')
  await app.tap('结 账')
  // [^]* also runs over line breaks, so the pattern fixes the order of the lines and leaves open
  // what stands between them.
  expect(await receipt(app)).toMatch(/应收金额 : ¥530.00[^]*现金支付 ¥25.00[^]*储值支付 ¥500.00[^]*积分支付 ¥5.00[^]*找零 ¥75.00/)
  expect(app.server.db.sql.get`SELECT money / 100.0 money, points / 100.0 points FROM members WHERE card = '10001'`).toEqual({ money: 0, points: 2025 })
  expect(app.server.check()).toEqual([])
})

journey('a tap on the name of a way of paying is a tap on this one, also on the smallest phone', async (app) => {
  await charge(app, '50')
  await app.tap('结账')
  const methods = app.page.getByRole('group', { name: '支付方式' })
  // allInnerTexts() takes what is there at that moment and doesn't wait. Without this line the
  // list of names could be empty, and the loop would check nothing.
  await methods.getByText('其他支付').waitFor()
  const names = await methods.getByRole('button').allInnerTexts()
  // A trial click makes Playwright's checks, among them that nothing else would receive the tap,
  // but doesn't press. So no way of paying gets chosen, and a name that is covered at this width
  // makes the journey fail.
  for (const name of names) await methods.getByText(name, { exact: true }).click({ trial: true })
}, { width: 320, height: 640 })

journey('takes off a discount, a coupon and what is less than a yuan', async (app) => {
  await charge(app, '100.5')
  await app.tap('结账')
  // The order of the deductions shows in the numbers: ten percent of 100.50 is 10.05, which leaves
  // 90.45; the coupon takes 5.00, and rounding drops the last 0.45. With the coupon first, the
  // discount would be 9.55.
  await app.choose('商家优惠', /^金卡九折/)
  await app.choose('使用优惠券', /^满30减5/)
  await app.tap('抹角')
  await app.see('¥85')
  // Her card stays as it is: she pays by another one after all.
  await app.tap('储值支付')
  await app.tap('银行卡支付')
  await app.tap('结 账')
  expect(await receipt(app)).toMatch(/应收金额 : ¥100.50[^]*银行卡支付 ¥85.00/)
  // The first row is the newest bill, because of the descending order. It keeps the three
  // deductions apart: 10050 - 1005 - 500 - 45 = 8500.
  expect(app.server.db.sql.get`SELECT rule_discount, coupon_discount, rounding, real FROM bills ORDER BY id DESC`)
    .toEqual({ rule_discount: 1005, coupon_discount: 500, rounding: 45, real: 8500 })
  expect(app.server.check()).toEqual([])
})

journey('a code scanned while the amounts do not add up charges nobody, and says so', async (app) => {
  await charge(app, '35')
  await app.tap('结账')
  await app.tap('其他支付')
  await app.type('其他支付', '1000')
  await scan(app, '134567890123456789')
  await app.see('汇总金额大于应付金额，没有扣款')
  await app.tap('微信支付')
  await app.type('微信支付', '20')
  await scan(app, '134567890123456789')
  await app.see('还有金额未支付，没有扣款')
  await app.type('微信支付', '35')
  // The coupon comes after 35 was typed, and the amount to charge has to follow it: 35 - 5 = 30.
  await app.choose('使用优惠券', /^满30减5/)
  await scan(app, '134567890123456789')
  expect(await receipt(app)).toContain('微信支付 ¥30.00')
  // Three scans, one order: those with 1000 and with 20 against 35 due were stopped before
  // anything was charged.
  expect(app.server.db.sql.get`SELECT count(*) charges FROM pay_orders`).toEqual({ charges: 1 })
})

journey('charges the customer whose code it is, whoever comes next', async (app) => {
  const { server } = app
  await charge(app, '35')
  await app.tap('结账')
  await app.tap('微信支付')
  // The code 3333 is refused for lack of balance, while 4444 stays pending until the test settles
  // its order in the database.
  await scan(app, '3333')
  await app.see('顾客账户余额不足，支付失败')
  await app.type('微信支付', '4444')
  // The second tap meets nothing that leaves the payment.
  await pressTwice(app.control('结账'))
  await app.see('请顾客在手机上确认付款')
  await app.skip(3000)
  await app.tap('稍后处理')
  await app.see(/沈清禾 .* 微信支付 ¥35 还没有结果/)
  await app.gone('收银结账')
  // A browser that is killed has written its storage some seconds ago.
  await app.page.evaluate(() => localStorage.removeItem('app_unbooked_payments'))
  // The browser's own list is gone by now, so the reminder that is seen after the reload has to
  // come from the server.
  await app.page.reload()
  await app.see(/沈清禾 .* 微信支付 ¥35 还没有结果/)

  // The next customer buys for as much.
  await readCard(app, '10002')
  await app.type('消费金额', '35')
  await app.tap('结账')
  // A sale of the same amount as one without a result makes the page ask first, even though
  // another card was read.
  await app.see('上一笔收款还没有结果')
  await app.tap('是另一位顾客')
  await app.tap('现金支付')
  await app.type('实收现金', '50')
  await app.tap('确认')
  await app.tap('结 账')
  expect(await receipt(app)).toContain('找零 ¥15.00')
  await app.see('上一笔找零')

  // Her bill comes by itself, whichever page is open.
  await app.open('/')
  // confirm is a const declared further down. That works because the body of a journey runs after
  // the whole module has been evaluated.
  confirm(app)
  await app.skip(3000)
  await app.see(/沈清禾 .* 微信支付 ¥35 已入账/)
  expect(await receipt(app)).toContain('微信支付 ¥35.00')
  await app.gone(/微信支付 ¥35 还没有/)
  // Both sales are for 3500, so name and cash tell them apart: the 5000 must stand on the second
  // customer's bill and not slip into the one that was made later.
  expect(server.db.sql.all`SELECT name, cash_received cash FROM bills WHERE snapshot IS NOT NULL AND due = 3500`)
    .toEqual([{ name: '陆一鸣', cash: 5000 }, { name: '沈清禾', cash: 0 }])
  expect(server.check()).toEqual([])
})

journey('what a guest is still paying for is not sold to the next one, also after a reload', async (app) => {
  await app.open('/service/consume')
  await scan(app, '6910000080')
  await app.see('共 1 件')
  await app.tap('结账')
  await app.tap('微信支付')
  await scan(app, '4444')
  await charging(app)
  // Two in a row, as a single lost request could be made good by a repeat. The guest's goods then
  // can't be put aside as a held order at once, and the page offers to read again.
  for (let time = 0; time < 2; time++) app.server.next(commonConsume.addhang, 'lose')
  await app.page.reload()
  await app.tap('稍后处理')
  await app.see('重新读取')
  await scan(app, '6910000080')
  // One piece, not two: what is still being paid for has left the cart before the new scan counts.
  await app.see('共 1 件')
  expect(app.server.db.sql.all`SELECT data ->> 'chu_hangUpNote' note FROM records WHERE kind = 'heldOrder' ORDER BY id DESC LIMIT 1`).toEqual([{ note: '收款没有完成，请勿重复收款' }])
})

journey('a member who comes back before her bill was made pays once for what she had, and for what she takes now', async (app) => {
  await app.open('/service/consume')
  await readCard(app, '10001')
  await scan(app, '6910000080')
  await app.see('共 1 件')
  // The cash is taken but the bill is refused, which leaves a payment that still has to be booked.
  app.server.next(commonConsume.addinvoice, 'refuse')
  await payCash(app, '10')
  // Her card counts before the cart has been read again.
  for (let i = 0; i < 2; i++) app.server.next(commonConsume.getShoppingCartList, { delay: 1000 })
  await app.tap('稍后处理')
  await app.see('共 0 件')
  await scan(app, '10001')
  await scan(app, '6910000080')
  await app.see('共 1 件')
  await app.tap('结账')
  await app.see('上一笔收款还没有入账')
  // The earlier payment gets its bill from within the new checkout, and the dialog then goes on
  // with the second sale.
  await app.tap('入账')
  await receipt(app)
  await app.tap('现金支付')
  await app.type('实收现金', '10')
  await app.tap('确认')
  await app.tap('结 账')
  await receipt(app)
  // Quantities are hundredths as well, so 100 is one piece. Two lines with one piece each show
  // that the second bill doesn't sell the first one's goods again.
  expect(app.server.db.sql.all`SELECT quantity / 100 pieces FROM lines JOIN bills ON bills.id = document WHERE snapshot IS NOT NULL`).toEqual([{ pieces: 1 }, { pieces: 1 }])
  expect(app.server.check()).toEqual([])
})

journey('a question about a payment closes by itself when its bill comes, and what it has paid for is not sold again', async (app) => {
  const billed = Promise.withResolvers<void>()
  // The first sale gets no answer until billed resolves, so everything up to that line happens
  // while its outcome is unknown.
  app.server.next(quickConsume.quickSetData, { after: billed.promise })
  await charge(app, '35')
  await payCash(app, '35')
  await app.see('正在结账')
  await app.skip(10_000)
  await app.tap('稍后处理')
  await expect.poll(() => app.control('读卡').isEnabled()).toBe(true)
  await scan(app, '10001')
  await app.see('换卡')
  // The same member and the same amount again: the page can't tell a second purchase from a second
  // try, and asks.
  await app.type('消费金额', '35')
  await app.tap('结账')
  await app.see('上一笔收款还没有入账')
  billed.resolve()
  await app.see(/沈清禾 .* 现金支付 ¥35 已入账/)
  // 换卡 shows while a member is on the page. Once it is gone, the repeated sale has been cleared
  // away together with its question, and nobody can pay for it again.
  await app.gone('换卡')
  expect(await app.page.getByRole('dialog').count()).toBe(0)
  expect(app.server.check()).toEqual([])
})

journey('whoever gives up a payment that has its bill is told so', async (app) => {
  await charge(app, '35')
  await app.tap('结账')
  await app.tap('现金支付')
  await app.type('实收现金', '35')
  await app.tap('确认')
  // One dropped answer is made good by a repeat, so it takes two to bring up the dialog. The bill
  // exists by then, and only the news of it is missing.
  app.server.next(quickConsume.quickSetData, 'drop')
  app.server.next(quickConsume.quickSetData, 'drop')
  await app.tap('结 账')
  await app.tap('放弃…')
  await app.see('放弃后不会生成账单。请退还顾客：现金支付 ¥35。')
  await app.tap('放弃这笔收款')
  await app.see(/顾客已经付款，单据\w+已生成/)
  expect(await receipt(app)).toContain('现金支付 ¥35.00')

  // Where the server can't tell, she looks for it.
  await app.page.evaluate(() => (localStorage.app_user_info = JSON.stringify({ ...JSON.parse(localStorage.app_user_info), keeps_numbers: false })))
  // With keeps_numbers false, a single dropped answer already stops the sale, and the page says
  // that it may have been booked instead of repeating it.
  await charge(app, '36')
  await app.tap('结账')
  await app.tap('现金支付')
  await app.type('实收现金', '36')
  await app.tap('确认')
  app.server.next(quickConsume.quickSetData, 'drop')
  await app.tap('结 账')
  await app.see('收款可能已入账')
  await app.tap('放弃…')
  await app.see('请先看单据列表。已有这笔账单，就不用退款；没有账单，请退还顾客：现金支付 ¥36。')
  // Such a server has no address for that.
  app.server.next(components.giveUp, { code: 404 })
  await app.tap('放弃这笔收款')
  // The 404 must neither keep the cashier in the dialog nor show as an error: the member leaves
  // the page all the same.
  await app.gone('沈清禾')
  expect(await app.page.getByText('访问的接口不存在').count()).toBe(0)
})

journey('whoever has to sign in again while a customer pays finds nothing over the page for that, and the payment after it', async (app) => {
  await charge(app, '35')
  await app.tap('结账')
  await app.tap('微信支付')
  await scan(app, '4444')
  await charging(app)
  // Ends all sessions, so that the next inquiry about the payment is the request that finds nobody
  // signed in.
  app.server.db.sql.run`UPDATE sessions SET expires = 1`
  await app.skip(3000)
  await app.see(/登录信息过期/)
  await app.tap('确定')
  await app.type('账号', 'demo')
  await app.type('密码', 'demo1234')
  await app.tap('我已阅读并同意')
  await app.tap('登录')
  // The lookahead passes over a shop whose name goes on with a full-width bracket, so that the
  // plain name is tapped.
  await app.tap(/山月茶点铺(?!（)/)
  await app.see(/微信支付 ¥35 还没有结果/)
})

journey('what was dealt with in another window is no longer to be dealt with in this one', async (app) => {
  await charge(app, '35')
  await app.tap('结账')
  await stepAside(app)
  await app.see(/微信支付 ¥35 还没有结果/)
  const other = await app.page.context().newPage()
  // A picture of the same origin shares localStorage with the app without starting the app a
  // second time.
  await other.goto(`${app.server.url}/brand/logo.svg`)
  await other.evaluate(() => localStorage.setItem('app_unbooked_payments', '[]'))
  await app.gone(/微信支付 ¥35 还没有结果/)
})

/** The customer confirms on her phone what has hung until now. */
const confirm = ({ server }: App) => server.db.sql.run`UPDATE pay_orders SET inquiries = 1 WHERE state = 'pending'`

for (const isPaid of [true, false]) {
  // In both runs 60.50 is rounded down to 60, with 20 in cash and 40 on the code that hangs. Back
  // at the till, the cashier changes to cash alone and types 70. If the code went through, the
  // bill keeps 40 + 20 and 70 - 20 = 50 goes back to the customer. If not, 60 is paid in cash and
  // 10 is change.
  journey(`a code that hangs and gives way to cash leaves one bill, gone through after all: ${isPaid}`, async (app) => {
    const { server } = app
    const { last } = server.db.sql.get`SELECT max(id) last FROM bills`!
    await charge(app, '60.5')
    await app.tap('结账')
    await app.tap('抹角')
    await app.tap('现金支付')
    await app.type('实收现金', '20')
    await app.tap('确认')
    await stepAside(app)

    // She is back, and no other customer.
    await expect.poll(() => app.control('读卡').isEnabled()).toBe(true)
    await scan(app, '10001')
    await app.see('换卡')
    await app.type('消费金额', '60.5')
    await app.tap('结账')
    await app.see('上一笔收款还没有结果')
    // What to do now stands on the right, as everywhere.
    expect((await app.page.getByRole('dialog').getByRole('button').allInnerTexts()).slice(-2)).toEqual(['返回', '现在处理'])
    await app.tap('现在处理')
    await app.skip(3000)
    await app.tap('重新收款')
    await app.tap('没有付款，重新收款')
    await app.tap('取消')
    await app.gone('输入付款码')
    // What was chosen and given is still there.
    await app.see('实付金额')
    await app.tap('微信支付')
    await app.see('¥40')
    await app.tap('现金支付')
    await app.tap('现金支付')
    await app.type('实收现金', '70')
    await app.tap('确认')
    // The till hasn't heard yet what the customer has just done, or not.
    const heard = Promise.withResolvers<void>()
    server.next(components.verify, { after: heard.promise })
    // Registered before the clock moves on, because waitForRequest doesn't report a request that
    // was sent earlier.
    const asked = app.page.waitForRequest(`**/${components.verify.path}*`)
    await app.skip(3000)
    await asked
    if (isPaid) {
      server.db.sql.run`UPDATE pay_orders SET state = 'paid' WHERE state = 'pending'`
      await app.tap('结 账')
      expect(await receipt(app)).toMatch(/抹零 -¥0.50[^]*微信支付 ¥40.00[^]*现金支付 ¥20.00/)
      await app.see('请退还顾客：现金支付 ¥50')
      await app.gone('沈清禾')
      heard.resolve()
    } else {
      // The refusal keeps the sale open until the held inquiry has been answered. Booking it again
      // must then go by cash alone.
      server.next(quickConsume.quickSetData, 'refuse')
      await app.tap('结 账')
      await app.see('收款还没有入账')
      const told = app.page.waitForResponse(`**/${components.verify.path}*`)
      heard.resolve()
      await told
      await app.tap('重新入账')
      expect(await receipt(app)).toMatch(/抹零 -¥0.50[^]*现金支付 ¥60.00[^]*找零 ¥10.00/)
    }
    // One row above the highest id from before the sale rules out a second bill, and 6000 is due
    // either way.
    expect(server.db.sql.all`SELECT real FROM bills WHERE id > ${last}`).toEqual([{ real: 6000 }])
    expect(server.check()).toEqual([])
  })
}

journey('a customer who pays nothing after all can spend at the next till what she was to pay with', async (app) => {
  const colleague = await signIn(app.server)
  const deduct = async () => (await colleague(deductMoney.setData, { member_id: 1, sc_rechargePaymentCount: '100' })).message
  await charge(app, '510')
  await app.tap('结账')
  // Of the 510, stored value takes all 500 and the code is to pay 10. As long as this payment is
  // open, the balance is spoken for, and the colleague's 100 is refused.
  await app.tap('储值支付')
  await app.tap('微信支付')
  await scan(app, '3333')
  await app.see('顾客账户余额不足，支付失败')
  expect(await deduct()).toMatch('还没有完成')
  await app.tap('取消')
  await app.tap('关闭')
  // Every poll really tries to deduct. Polling ends with the first success, so the 100 is taken
  // once.
  await expect.poll(deduct).toBe('操作成功')
})

/**
 * Counts the last minute only. Setting at to 0 takes an order out of the count.
 */
const paidOrders = ({ server }: App) => server.db.sql.all`SELECT amount FROM pay_orders WHERE state = 'paid' AND at > unixepoch() - 60`

journey('a price that was changed elsewhere shows on the page, and the cash that was typed still counts', async (app) => {
  await app.open('/service/consume')
  await readCard(app, '10002')
  await scan(app, '6910000070')
  await app.see('共 1 件')
  await app.tap('结账')
  await app.tap('现金支付')
  await app.type('实收现金', '20')
  await app.tap('确认')
  await app.see('¥12')
  const colleague = await signIn(app.server)
  const [row] = (await colleague(commonConsume.getShoppingCartList, { member_id: 2, consumehangup_id: 0 })).data
  // The row goes back with the fields it came with; buffer_id names the one to change, and the
  // price becomes 7 instead of 8.
  await colleague(commonConsume.addShoppingCart, { ...row!, buffer_id: row!.id, number_type: 'update', member_id: 2, chud_selling_price: 7 })
  await app.tap('结 账')
  await app.see('应付金额已变化，请重新结账')
  await app.gone('收银结账')
  await app.see('¥7')
  await app.tap('结账')
  // The 20 outlived the closed dialog, and the change is worked out anew: 20 - 7 = 13.
  await app.see('¥13')
  await app.tap('结 账')
  expect(await receipt(app)).toMatch(/应收金额 : ¥7.00[^]*现金支付 ¥7.00[^]*找零 ¥13.00/)

  // It changes again while a guest looks for her code.
  await scan(app, '6910000070')
  await app.see('共 1 件')
  await app.tap('结账')
  await app.tap('微信支付')
  await app.tap('结 账')
  await app.see('输入付款码')
  const { id } = app.server.db.sql.get`SELECT id FROM goods WHERE code = '6910000070'`!
  // Now the goods themselves get a new price, after the dialog has asked for the code. The scan
  // may not charge a price that she hasn't been shown.
  await colleague(goodsManage.addData, { id: Number(id), goo_price: 5 })
  await scan(app, '134567890123456789')
  await app.gone('收银结账')
  await app.see('¥5')
  await app.tap('结账')
  await app.tap('结 账')
  await scan(app, '134567890123456789')
  expect(await receipt(app)).toContain('微信支付 ¥5.00')
  expect(app.server.check()).toEqual([])
})

journey('a payment that is answered late ends the sale, whatever the cashier does meanwhile', async (app) => {
  for (const doSomethingElse of [
    async () => {},
    async () => {
      await app.tap('取消')
      await app.gone('输入付款码')
      await app.tap('微信支付')
      await app.tap('现金支付')
      await app.see('请输入实收现金')
    },
  ]) {
    await charge(app, '51')
    await app.tap('结账')
    await app.see('微信支付')
    const { promise, resolve } = Promise.withResolvers<void>()
    app.server.next(components.scan, { after: promise })
    const charged = app.page.waitForRequest(`**/${components.scan.path}*`)
    await scan(app, '134567890123456789')
    await app.see('微信支付正在结算')
    // Before that, the cashier can still take the code back.
    await charged
    await app.skip(3000)
    await app.tap('重新收款')
    await app.tap('没有付款，重新收款')
    await doSomethingElse()
    resolve()
    expect(await receipt(app)).toContain('微信支付 ¥51.00')
    await app.gone('请输入实收现金')
    expect(paidOrders(app)).toEqual([{ amount: 5100 }])
    // Without this, the next round would count the order of this one too.
    app.server.db.sql.run`UPDATE pay_orders SET at = 0`
  }

  // Where no answer came at all, another code tells what has become of the first.
  await charge(app, '51')
  await app.tap('结账')
  await app.see('微信支付')
  app.server.next(components.scan, 'drop')
  await scan(app, '134567890123456789')
  await app.see('微信支付没有收到结果')
  await app.skip(3000)
  await app.tap('没有付款，重新收款')
  await scan(app, '134567890123456789')
  expect(await receipt(app)).toContain('微信支付 ¥51.00')
  // The first code was charged although its answer was dropped. The second one finds that payment
  // and takes no money of its own.
  expect(paidOrders(app)).toEqual([{ amount: 5100 }])
  expect(app.server.check()).toEqual([])
})

journey('what is typed while a customer pays is for the next one, and never a pay code', async (app) => {
  const { page, server } = app
  await charge(app, '80')
  await app.tap('结账')
  await app.tap('微信支付')
  const refused = Promise.withResolvers<void>()
  server.next(components.scan, { after: refused.promise })
  await scan(app, '3333')
  await app.see('微信支付正在结算')
  await page.keyboard.type('15')
  // With the clock stopped, the 7 and Enter arrive before the page's timers can run on after the
  // refusal. They must join the 15 to make 157 and not be sent as a pay code.
  await app.stopClock()
  refused.resolve()
  await app.see('顾客账户余额不足，支付失败')
  await page.keyboard.type('7\n')
  await page.clock.runFor(2000)
  await page.clock.resume()
  await app.see(/^157/)
  expect(await app.field('微信支付').inputValue()).toBe('')

  // A tap beside the dialog or on its buttons takes nothing back.
  await scan(app, '4444')
  await app.see('请顾客在手机上确认付款')
  await page.keyboard.type('15')
  await page.mouse.click(30, 400)
  await app.skip(3000)
  await app.tap('重新收款')
  await app.tap('继续等待')
  await page.keyboard.type('7')
  confirm(app)
  await app.skip(3000)
  await app.see('是否打印小票?')
  await expect.poll(() => app.page.getByLabel('消费金额').inputValue()).toBe('157')
  await app.tap('否')
  expect(server.db.sql.all`SELECT state FROM pay_orders`).toEqual([{ state: 'paid' }])

  // Until something is typed, the dialog's own buttons are reached by keys.
  await app.tap('结账')
  await app.tap('微信支付')
  await scan(app, '4444')
  await app.see('请顾客在手机上确认付款')
  await app.skip(3000)
  // Disabled, it would take no focus.
  await app.control('稍后处理').and(page.locator(':enabled')).focus()
  await page.keyboard.press('Tab')
  await app.ledTo('重新收款')
  await page.keyboard.press('Shift+Tab')
  // Shift+Tab has led back to 稍后处理, so Enter puts the payment aside. Its 157 is the amount that
  // was typed during the sale before.
  await page.keyboard.press('Enter')
  await app.see(/微信支付 ¥157 还没有结果/)
}, { width: 1280, height: 800 })

journey('leads through a sale by keyboard and scanner alone', async (app) => {
  const { page, server } = app
  for (const [method, wanted] of [['微信支付', '134567890123456789'], ['支付宝支付', '284567890123456789']]) {
    await charge(app, '51')
    // However slow the server is, the code is charged, once, and lands nowhere else.
    for (const operation of [components.checkout, components.buffer]) server.next(operation, { delay: 300 })
    await app.tap('结账')
    // No way of paying is tapped: the code alone decides, 134… for WeChat and 284… for Alipay.
    await scan(app, wanted!)
    await scan(app, wanted!)
    expect(await receipt(app)).toContain(`${method} ¥51.00`)
  }
  expect(paidOrders(app)).toHaveLength(2)

  await charge(app, '51')
  server.next(components.checkout, { delay: 300 })
  await app.tap('结账')
  await scan(app, '6910000070')
  await app.see('这不是付款码')
  await app.ledTo('微信支付')
  // The dialog is answered before it has quite opened.
  await app.control('现金支付').waitFor()
  // Enter, 6, 0 and Enter all come while the clock stands still, and runFor then lets the cash
  // dialog finish. If a key got lost, the change wouldn't be 60 - 51 = 9.
  await app.stopClock()
  await app.control('现金支付').press('Enter')
  await app.field('实收现金').press('6')
  await page.keyboard.type('0')
  await page.keyboard.press('Enter')
  await page.clock.runFor(1000)
  await page.clock.resume()
  await app.gone('请输入实收现金')
  server.next(components.buffer, { code: 400, message: '优惠规则已变化' })
  await page.keyboard.press('Enter')
  await app.see('优惠规则已变化')
  await app.ledTo('结 账')
  // Nobody hears that it was prepared: once more, it is the same sale.
  server.next(components.buffer, 'drop')
  await page.keyboard.press('Enter')
  expect(await receipt(app)).toContain('找零 ¥9.00')
  // One for each of the two scanned sales and one for the cash sale. Neither the refused attempt
  // nor the repeat after the dropped answer adds another.
  expect(server.db.sql.get`SELECT count(*) sales FROM snapshots WHERE scene = 'quickConsume'`).toEqual({ sales: 3 })
}, { width: 1280, height: 800 })
