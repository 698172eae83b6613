/*
 * Works the counter in a browser: goods sold by bar code, orders held and taken up again,
 * recharges, and deductions of stored value and points. Scans and taps go through the page, while
 * next() and held promises decide whether and when answers arrive, and page.route alters cart
 * requests on their way. Two questions run through the journeys: whose goods are in the cart, a
 * guest's, a member's or a held order's, and whether one action has one effect though it is
 * repeated or its answer is lost. Expected numbers build on earlier steps of the same journey, so
 * moving a step means working out the later ones again.
 */
import { expect } from 'vitest'
import * as commonConsume from '#store/commonConsume.ts'
import { cardReader } from '#store/components.ts'
import * as deductMoney from '#store/deductMoney.ts'
import { openLedger } from '../server/ledger/ledger.ts'
import { App, journey } from './app.ts'
import { press, pressTwice } from './screen.ts'
import { payCash, readCard, receipt, scan, stepAside } from './till.ts'

/**
 * Dividing by 100.0 instead of 100 keeps the fraction: 9950 gives 99.5, where whole-number
 * division would give 99.
 */
const balances = ({ server }: App, card: string) =>
  server.db.sql.get`SELECT money / 100.0 money, points / 100.0 points FROM members WHERE card = ${card}`

journey('sells to a guest by bar code', async (app) => {
  await app.open('/service/consume')
  await app.tap('关闭')
  await scan(app, '6910000070')
  await app.row('桂花糕').see('¥8')
  await app.row('桂花糕').type('数量', '2')
  await scan(app, '6910000011')
  await app.row('桂花乌龙').see('¥16')
  // Three decimals are too many for a price and for a quantity, and x is no number. The message
  // names the field and repeats what was typed.
  for (const [field, wrong] of [['商品单价 ¥', '15.555'], ['商品单价 ¥', 'x'], ['数量', '1.234']] as const) {
    await app.row('桂花乌龙').type(field, wrong)
    await app.tap('结账')
    await app.see(`${field} ${wrong}`)
  }
  await app.row('桂花乌龙').type('商品单价 ¥', '15')
  await app.row('桂花乌龙').tap('增加')
  // The refused 1.234 never became the quantity: 增加 goes from 1 to 2, and 2 × 15 = 30.
  await app.row('桂花乌龙').see('¥30')
  await payCash(app, '50')
  // The next customer's goods are scanned while the question is still open.
  await app.see('是否打印小票?')
  await scan(app, '6910000080')
  await app.row('绿豆糕').see('¥6')
  // 2 × 8 + 2 × 15 = 46, and 50 - 46 = 4. The piece that was scanned during the question belongs
  // to the next sale and must stay out of this total.
  expect(await receipt(app)).toMatch(/桂花糕\n  2 × ¥8.00[^]*桂花乌龙 中杯\n  2 × ¥15.00[^]*应收金额 : ¥46.00[^]*找零 ¥4.00/)
  await app.see('共 1 件')
  expect(app.server.check()).toEqual([])
})

journey("charges a member her level's price for what was chosen before, holds the order and takes it up again", async (app) => {
  const { server } = app
  await app.open('/service/consume')
  await readCard(app, '10002')
  await scan(app, '6910000080')
  await app.row('绿豆糕').see('¥6')
  // This sends the member away but not her goods: the 绿豆糕 stays in her cart and turns up again
  // when her card is read below.
  await app.tap('重置')
  await app.see('共 0 件')
  await scan(app, '6910000131')
  await app.row('明前龙井').see('¥168')
  await scan(app, '6910000070')
  await app.row('桂花糕').see('¥8')
  await app.tap('读卡')
  await readCard(app, '10002')
  await app.see('陆一鸣')
  await app.row('绿豆糕').see('¥6')
  // A wrong card: what its member left last time stays hers.
  await app.tap('换卡')
  await readCard(app, '10001')
  await app.gone('绿豆糕')
  await app.row('明前龙井').see('¥150')
  await app.row('桂花糕').tap('增加')
  // What the guest had chosen has moved on to card 10001, at her level's price: 150 + 2 × 8 = 166.
  await app.see('¥166')
  // The order is held and the answer lost, and the page still has to arrive at an empty cart.
  server.next(commonConsume.addhang, 'drop')
  await app.tap('挂单')
  await app.page.getByRole('dialog').getByRole('textbox').fill('忘带钱包')
  await app.tap('确定')
  await app.see('共 0 件')

  await scan(app, '6910000011')
  await app.row('桂花乌龙').see('¥16')
  await app.tap('挂单列表')
  await app.row('忘带钱包').tap('去结账')
  await app.see('沈清禾')
  await app.see('¥166')
  await app.tap('结账')
  await app.tap('储值支付')
  await app.tap('结 账')
  expect(await receipt(app)).toMatch(/1 × ¥150.00[^]*2 × ¥8.00[^]*储值支付 ¥166.00[^]*储值 : 334/)
  // This was scanned before the held order was taken up. It waited through that sale and comes
  // back after it.
  await app.row('桂花乌龙').see('¥16')
  expect(balances(app, '10001')).toMatchObject({ money: 334 })

  await scan(app, '10001')
  await app.see('沈清禾')
  await app.tap('挂单')
  await app.page.getByRole('dialog').getByRole('textbox').fill('下午来取')
  const held = Promise.withResolvers<void>()
  server.next(commonConsume.addhang, { after: held.promise })
  const holding = app.page.waitForRequest(/addhang/)
  await app.tap('确定')
  await holding
  // The next guest's goods don't wait for that.
  await scan(app, '6910000080')
  held.resolve()
  await app.row('绿豆糕').see('¥6')
  // Her membership ends while the order is held. The goods must not be stuck with it, so they are
  // sold as a guest's, and her name stays off the receipt.
  server.db.sql.run`UPDATE members SET ends = 1 WHERE card = '10001'`
  await app.tap('挂单列表')
  await app.row('下午来取').tap('去结账')
  await app.see('挂单的商品已取出，按非会员结账')
  await app.row('桂花乌龙').see('¥16')
  await payCash(app, '16')
  expect(await receipt(app)).not.toContain('沈清禾')
  expect(server.check()).toEqual([])
})

journey('tells of what a member did not take the last time, and of nothing that belongs to the sale under way', async (app) => {
  const left = '购物车中有上次未结账的商品'
  const { server } = app
  // count() looks once and doesn't wait, so it is asked after the page has shown something that
  // comes with the cart.
  const isTold = () => app.page.getByText(left).count()
  await app.open('/service/consume')
  await scan(app, '6910000070')
  await app.see('共 1 件')
  await scan(app, '10001')
  await scan(app, '6910000080')
  await app.see('共 2 件')
  await app.page.reload()
  await readCard(app, '10001')
  await app.see('共 2 件')
  await scan(app, '10001')
  await app.see('共 2 件')
  // Both pieces belong to the sale under way. Neither the reload nor a second scan of the same
  // card turns them into something left from last time.
  expect(await isTold()).toBe(0)
  await app.tap('重置')
  await app.see('共 0 件')

  // The next time, her goods are scanned right after her card.
  await scan(app, '6910000080')
  await app.see('共 1 件')
  await scan(app, '10001')
  await scan(app, '6910000131')
  await app.see(left)
  // Two pieces from before the reset, one that was scanned before her card and one after it.
  await app.see('共 4 件')

  await app.open('/service/addduration')
  await readCard(app, '10001')
  await app.tap('选择商品')
  await app.row('小包间').tap('选择')
  await app.tap('确认并关闭')
  await app.row('小包间').control('删除').waitFor()
  expect(await isTold()).toBe(0)
  await app.tap('重置')
  await scan(app, '10001')
  // Now the 小包间 that was chosen before the reset is what she left.
  await app.see(left)

  // What a guest has left goes to whoever's card is read next.
  await app.open('/service/consume')
  await app.tap('关闭')
  await scan(app, '6910000080')
  await app.see('共 1 件')
  await app.page.reload()
  await app.see('会员读卡')
  await app.see('共 1 件')
  expect(await isTold()).toBe(0)
  await app.open('/service/addduration')
  await app.open('/service/consume')
  await scan(app, '10002')
  await app.see('陆一鸣')
  await app.see(left)
  await app.see('共 1 件')

  // Also where the next guest's goods are scanned while it is still being read.
  await app.tap('重置')
  await scan(app, '6910000080')
  await app.see('共 1 件')
  await app.open('/service/addduration')
  server.next(commonConsume.getShoppingCartList, { delay: 600 })
  await app.open('/service/consume')
  await app.tap('关闭')
  await scan(app, '6910000070')
  await app.see(left)
  await app.see('共 2 件')

  // And where a booking was paid for, or put off, before that.
  await app.open('/service/addduration')
  const { id } = server.db.sql.get`SELECT id FROM bookings WHERE member IS NOT NULL AND bill IS NULL`!
  await app.open(`/service/consume?reserveId=${id}`)
  await app.see('换卡')
  // The booking's piece alone. The guest's two are kept apart, so that they aren't paid for with
  // it, and come back after the reset.
  await app.see('共 1 件')
  await app.tap('重置')
  await app.see(left)
  await app.see('共 2 件')

  // Where the server makes no order of it, that would be paid for with the booking.
  await app.keepNumbers(false)
  await app.open('/service/addduration')
  await app.tap('关闭')
  await app.open(`/service/consume?reserveId=${id}`)
  await app.see(left)
  await app.see('共 2 件')
  await app.keepNumbers(true)
  await app.tap('关闭')

  // Who pays for her held order is still there for what else she has chosen, also when her payment comes later.
  await scan(app, '10002')
  // The guest's two pieces and the one that was left in this member's cart earlier.
  await app.see('共 3 件')
  await app.tap('挂单')
  await app.tap('确定')
  await app.see('共 0 件')
  await scan(app, '10002')
  await scan(app, '6910000080')
  await app.see('共 1 件')
  await app.tap('挂单列表')
  await app.tap('去结账')
  // These are the three held pieces. The 绿豆糕 that was scanned afterwards stays in her cart, and
  // the last message is about that one.
  await app.see('共 3 件')
  await app.tap('结账')
  await stepAside(app)
  await app.see('陆一鸣的购物车中还有未结账的商品')
})

journey('goods go with the right card, at the price that was typed, also where the server leaves them behind', async (app) => {
  const { server, page } = app
  await app.keepNumbers(false)
  // Cuts buffer_data out of the address, so that the server doesn't learn which goods go with the
  // card and the page has to bring them over itself.
  await page.route(/setcart/, (route) => route.continue({ url: route.request().url().replace(/&buffer_data[^&]*/g, '') }))
  await app.open('/service/consume')
  await app.tap('关闭')
  for (const [code, name] of [['6910000131', '明前龙井'], ['6910000070', '桂花糕']] as const) {
    await scan(app, code)
    await app.see(name)
  }
  await app.row('桂花糕').type('商品单价 ¥', '7')
  await app.row('桂花糕').tap('增加')
  // 168 + 2 × 7. The typed price stays through a change of card while the tea follows the level:
  // for 10001 it is 150 + 14 = 164.
  await app.see('¥182')
  await scan(app, '10002')
  await app.see('陆一鸣')
  await app.see('¥182')
  await scan(app, '10001')
  await app.see('沈清禾')
  await app.see('¥164')
  // Nor does she have to wait for a server that refuses it.
  await page.route(/setcart/, (route) => route.fulfill({ json: { code: 400, message: '参数错误', data: null } }))
  // Playwright asks the route that was added last first, so from here on setcart is answered with
  // 400 and doesn't reach the server.
  await scan(app, '10002')
  await app.see('陆一鸣')
  await app.see('¥182')
  // A single owner means that the goods left the carts they passed through. A copy with the guest
  // or member 1 would be sold twice.
  expect(server.db.sql.all`SELECT DISTINCT owner FROM cart_rows WHERE scene = 'consume' AND data ->> 'price' = 7`).toEqual([{ owner: 'member 2' }])
})

journey('says of a locked card only that it is one', async (app) => {
  app.server.db.sql.run`UPDATE members SET status = 3 WHERE card = '10002'`
  await app.open('/service/consume')
  await app.tap('关闭')
  await scan(app, '10002')
  // The anchors make the pattern cover the whole text, so any further detail about the card would
  // fail here.
  await app.see(/^该会员卡已禁用。?$/)
})

journey('drops a held order that was sold elsewhere', async (app) => {
  const { sql } = app.server.db
  await app.open('/service/consume')
  await app.tap('关闭')
  await scan(app, '6910000070')
  await app.row('桂花糕').see('¥8')
  await app.tap('挂单')
  await app.tap('确定')
  await app.see('共 0 件')

  await app.tap('挂单列表')
  await app.tap('去结账')
  await app.see('共 1 件')
  // Does what a sale at another till would do: the held order and its rows vanish while this page
  // still shows them. The next change of the cart has to find out.
  sql.run`DELETE FROM cart_rows`
  sql.run`DELETE FROM records WHERE kind = 'heldOrder'`
  await app.row('桂花糕').tap('增加')
  await app.see('该挂单已结账或已删除')
  await app.see('共 0 件')
  // A new sale has to go through, which it couldn't if the page still held on to the vanished
  // order.
  await scan(app, '6910000070')
  await payCash(app, '8')
  await receipt(app)
  expect(app.server.check()).toEqual([])
})

journey('a page that was left leaves alone what is being sold on the next one', async (app) => {
  const { server, page } = app
  const [added, billed] = [Promise.withResolvers<void>(), Promise.withResolvers<void>()]
  const asked: string[] = []
  page.on('request', (request) => asked.push(request.url()))
  await app.open('/service/consume')
  await app.tap('关闭')
  // The answer to this scan stays open while the page is left and entered again, so it arrives in
  // the middle of the next sale's payment.
  server.next(commonConsume.addShoppingCart, { after: added.promise })
  await scan(app, '6910000080')
  await app.open('/service/quickconsume')
  await app.open('/service/consume')
  await app.tap('关闭')
  await scan(app, '6910000070')
  await app.row('桂花糕').see('¥8')
  server.next(commonConsume.addinvoice, { after: billed.promise })
  await payCash(app, '20')
  await app.see(/正在结账/)
  // Nobody has to see to that.
  expect(await page.getByText('还没有入账').count()).toBe(0)
  const read = page.waitForResponse(/consume\/cart/)
  added.resolve()
  // The cart has been read again after the late answer before the bill is let through. That is
  // when the page that was left could interfere.
  await read
  billed.resolve()
  await receipt(app)
  // Such a request would have put goods aside as a held order while they were being paid for.
  expect(asked.filter((url) => url.includes(commonConsume.addhang.path))).toEqual([])
})

journey('what is scanned right after a card is for her, however late the answers come', async (app) => {
  const { server, page } = app
  const [card, cart] = [Promise.withResolvers<void>(), Promise.withResolvers<void>()]
  await app.open('/service/consume')
  await app.see('会员读卡')
  server.next(cardReader, { after: card.promise })
  await scan(app, '10001')
  await scan(app, '6910000070')
  // Both scans came in before the card was answered. The goods have to wait for it and then go to
  // her.
  card.resolve()
  await app.see('沈清禾')
  await app.row('桂花糕').see('¥8')

  // Her goods have moved to the right card, and the page doesn't know it yet.
  await page.route(/setcart/, async (route) => {
    const response = await route.fetch()
    await cart.promise
    await route.fulfill({ response })
  })
  const moving = page.waitForRequest(/setcart/)
  await scan(app, '10002')
  await moving
  await scan(app, '6910000080')
  // Once resolved, the promise holds nothing back any more, so the route can stay for the rest of
  // the journey.
  cart.resolve()
  await app.see('陆一鸣')
  await app.row('绿豆糕').see('¥6')
  await app.row('桂花糕').see('¥8')

  // One more is wanted while the page still shows the guest's price.
  await app.tap('重置')
  await app.see('共 0 件')
  await scan(app, '6910000131')
  await app.row('明前龙井').see('¥168')
  const prices = Promise.withResolvers<void>()
  server.next(commonConsume.getShoppingCartList, { after: prices.promise })
  await scan(app, '10001')
  await app.see('沈清禾')
  await app.row('明前龙井').tap('增加')
  prices.resolve()
  // The tap came while 168 was on the page, and both pieces cost her price: 2 × 150.
  await app.row('明前龙井').see('¥300')

  // One more than with the piece that was scanned just now.
  const scanned = Promise.withResolvers<void>()
  server.next(commonConsume.addShoppingCart, { after: scanned.promise })
  await scan(app, '6910000131')
  await app.row('明前龙井').tap('增加')
  scanned.resolve()
  // Two pieces, the scanned one and the tap make 4 × 150. The tap has to add to what the scan
  // leads to, not to the 2 that is shown.
  await app.row('明前龙井').see('¥600')

  // What is typed counts all of them, though the page shows that number already.
  const last = Promise.withResolvers<void>()
  server.next(commonConsume.addShoppingCart, { after: last.promise })
  await scan(app, '6910000131')
  await app.row('明前龙井').type('数量', '4')
  await page.keyboard.press('Enter')
  last.resolve()
  await app.gone('¥750')
  // The scan would make it five, at ¥750, but the typed 4 is the final number.
  await app.row('明前龙井').see('¥600')
  await app.gone('正在更新…')

  // Also those of a tap that still waits for what was scanned.
  const read = Promise.withResolvers<void>()
  server.next(commonConsume.getShoppingCartList, { after: read.promise })
  await scan(app, '6910000131')
  await app.row('明前龙井').tap('增加')
  await app.row('明前龙井').type('数量', '5')
  await page.keyboard.press('Enter')
  read.resolve()
  // Scan and tap would make six. The typed 5 replaces both, so 5 × 150 = 750 is due.
  await payCash(app, '750')
  expect(await receipt(app)).toContain('5 × ¥150.00')
})

journey('recharges with a package and its gifts', async (app) => {
  await app.open('/service/rechargemoney')
  await readCard(app, '10002')
  const amounts = ['充值金额', '赠送金额'].map((name) => app.field(name))
  for (const field of amounts) await field.fill('234')
  await app.tap('结账')
  await app.tap('关闭')
  await app.gone('收银结账')
  // Whoever taps before the first digit types one more.
  for (const field of amounts) {
    // A press at the left edge puts the caret before the 2, and 234 becomes 1234. If the press
    // selected the text, only the 1 would remain.
    await press(field, { position: { x: 3, y: 20 } })
    await app.page.keyboard.type('1')
    await expect.poll(() => field.inputValue()).toBe('1234')
  }
  await app.tap('充值套餐')
  await app.row('充300送30').tap('¥300')
  await app.tap('固定面额')
  // The amount that the package has, too, is without gifts.
  await app.tap('300元')
  expect(await app.field('赠送金额').inputValue()).toBe('')
  await app.control('充值套餐').press('Enter')
  await app.row('充300送30').tap('¥300')
  // A card types nothing into the amount, nor does it keep the next Enter from the checkout, even if the scanner halts after its first key.
  await app.typeEvery(5, '1')
  await app.skip(50)
  await app.page.evaluate(() => Object.assign(testKeys, { now: testKeys.now - 920, pause: 5 }))
  await app.page.keyboard.type('0002\n')
  // A slow Enter by hand, in contrast to the scanner's quick one, opens the checkout.
  await app.typeEvery(100, '\n')
  await app.see('收银结账')
  await app.tap('关闭')
  await app.gone('收银结账')
  await app.page.keyboard.type('5\n')
  await app.see('金额已经选定，请先取消选择')
  // The owner gives less meanwhile.
  app.server.db.sql.run`UPDATE records SET data = json_set(data, '$.rp_give_money', 20) WHERE data ->> 'rp_name' = '充300送30'`
  await payCash(app, '300')
  await app.see('该充值套餐的赠送已变化，请重新选择')
  await app.row('充300送30').see('20')
  // The refused package is no longer chosen, so there is nothing to pay for. Picked again, it
  // gives 300 + 20 = 320.
  expect(await app.control('结账').isDisabled()).toBe(true)
  await app.row('充300送30').tap('¥300')
  await app.tap('结账')
  await app.tap('结 账')
  expect(await receipt(app)).toMatch(/赠送金额 ¥20.00[^]*储值 : 320/)
  expect(balances(app, '10002')).toMatchObject({ money: 320 })
  expect(app.server.check()).toEqual([])
})

journey('deducts stored value and points until they do not suffice', async (app) => {
  await app.open('/service/deductmoney')
  await readCard(app, '10001')
  await app.type('扣除金额', '400.5')
  await app.tap('扣除')
  expect(await receipt(app)).toContain('储值 : 99.5')
  // The card that was read last is the customer's.
  await scan(app, '10002')
  await app.see('陆一鸣')
  await scan(app, '10001')
  await app.see('99.5')
  await app.tap('¥100')
  // 100 is more than the 99.5 left from 500 - 400.5, so nothing may be taken.
  await app.tap('扣除')
  await app.see(/储值余额不足/)

  await app.open('/service/deductpoint')
  await readCard(app, '10001')
  await app.type('变更积分', '1500')
  await app.tap('扣除')
  expect(await receipt(app)).toContain('积分 : 500')
  await scan(app, '10001')
  await app.see('500')
  await app.type('变更积分', '501')
  await app.tap('扣除')
  await app.see(/积分不足/)
  // The field still holds the 501 that was too much to deduct, so the balance becomes 500 + 501 =
  // 1001.
  await app.tap('增加')
  expect(await receipt(app)).toContain('积分 : 1001')
  expect(balances(app, '10001')).toEqual({ money: 99.5, points: 1001 })
  expect(app.server.check()).toEqual([])
})

journey('makes one bill of one payment, whatever happens to the answers', async (app) => {
  const { server } = app
  // last gets its value on the next line, so bills() may not be called before that.
  const bills = () => server.db.sql.get`SELECT count(*) bills, sum(real) / 100.0 paid FROM bills WHERE kind = 'consume' AND id > ${last}`
  const { last } = server.db.sql.get`SELECT max(id) last FROM bills`!
  await app.open('/service/consume')
  await app.tap('关闭')
  await scan(app, '6910000070')
  await app.row('桂花糕').see('¥8')
  server.next(commonConsume.addinvoice, { code: 400, message: '打烊了' })
  await payCash(app, '10')
  await app.see('打烊了')
  // The goods make room for the next guest's.
  await app.tap('稍后处理')
  // The paid goods have left the cart, but their payment is still open and has to outlast the
  // reload below.
  await app.see('共 0 件')
  await app.open('/')
  await app.page.reload()
  await app.tap(/还没有入账/)
  await app.see('收款还没有入账')
  server.next(commonConsume.addinvoice, 'drop')
  server.next(commonConsume.addinvoice, 'drop')
  await app.tap('入账')
  // The dropped requests have made the bill already. Two more presses must lead to that same bill:
  // one of ¥8, with 2 change.
  await pressTwice(app.control('重新入账'))
  expect(await receipt(app)).toContain('找零 ¥2.00')
  await app.tap('关闭')
  await app.tap('挂单列表')
  // The goods that made room must not be on offer as a held order once they have their bill.
  await app.see('暂无挂单')
  expect(bills()).toEqual({ bills: 1, paid: 8 })
  expect(server.check()).toEqual([])
})

journey('deducts once when the button is tapped twice or the answer is lost', async (app) => {
  const { server } = app
  await app.open('/service/deductmoney')
  await readCard(app, '10001')
  await app.tap('¥100')
  // The delay keeps the first request open while the second press comes.
  server.next(deductMoney.setData, { delay: 300 })
  await pressTwice(app.control('扣除'))
  expect(await receipt(app)).toContain('储值 : 400')
  await scan(app, '10001')
  await app.see('400')
  await app.tap('¥100')
  server.next(deductMoney.setData, 'drop')
  await app.tap('扣除')
  expect(await receipt(app)).toContain('储值 : 300')

  // The balance changes, but by another till: neither request arrived. Nobody takes her place meanwhile.
  await scan(app, '10001')
  await app.see('300')
  await app.tap('¥100')
  server.next(deductMoney.setData, 'lose')
  server.next(deductMoney.setData, 'lose')
  await app.tap('扣除')
  const member = { id: 1, card: '10001', name: '沈清禾' }
  // Another till takes 100 through the ledger, from 300 to 200. The page must not take the lower
  // balance for a sign that its own lost request went through.
  server.db.transaction(() => openLedger(server.db, { store: 1, account: { id: 2 }, now: Math.floor(Date.now() / 1000) })
    .book({ kind: 'deductMoney', member, payments: [{ key: 'rechargePay', value: 100 }] }))
  await scan(app, '10002')
  await app.see('请稍后再扫')
  await app.see(/没有收到服务器的回答/)
  await app.see('沈清禾')
  // Also a card that comes in the same moment as the tap.
  server.next(deductMoney.setData, 'lose')
  server.next(deductMoney.setData, 'lose')
  await app.stopClock()
  await app.tap('扣除')
  await scan(app, '10002')
  await app.page.clock.resume()
  await app.see('请稍后再扫')
  await app.see(/没有收到服务器的回答/)
  await app.see('沈清禾')
  await app.tap('扣除')
  // 300 - 100 at the other till - 100 here. The four lost requests took nothing.
  expect(await receipt(app)).toContain('储值 : 100')

  // Both answers are lost, the cashier begins anew, and two others are served before she comes back.
  await scan(app, '10001')
  await app.see('沈清禾')
  await app.tap('¥100')
  // The first request takes the last 100, and neither answer arrives, so the cashier has reason to
  // believe that nothing happened.
  server.next(deductMoney.setData, 'drop')
  server.next(deductMoney.setData, 'drop')
  await app.tap('扣除')
  await app.see(/没有收到服务器的回答/)
  await app.tap('重置')
  for (const [card, name] of [['10003', '顾南枝'], ['10002', '陆一鸣'], ['10001', '沈清禾']] as const) {
    await scan(app, card)
    await app.see(name)
  }
  await app.tap('¥100')
  await app.tap('扣除')
  // The earlier deduction is recognised although the page was reset and two other cards were read
  // since. The balance of 0 comes from that first try.
  await app.see(/扣除 ¥100。这次没有重复操作/)
  expect(await receipt(app)).toContain('储值 : 0')
  expect(server.check()).toEqual([])
})

journey('sells the last pieces to one of two customers', async (app) => {
  const { server, page } = app
  const { last } = server.db.sql.get`SELECT quantity / 100 last FROM stock JOIN goods ON goods.id = stock.goods WHERE stock.store = 1 AND name = '桂花糕'`!
  // Takes a till up to the last tap with the whole stock in its cart, so both tills are ready to
  // pay before either of them sells.
  async function goToPay(till: App, card: string) {
    await till.open('/service/consume')
    await readCard(till, card)
    await scan(till, '6910000070')
    await till.row('桂花糕').type('数量', String(last))
    await till.tap('结账')
    await till.tap('银行卡支付')
  }
  await goToPay(app, '10001')
  const other = new App(await page.context().newPage(), server)
  await other.start({})
  await goToPay(other, '10002')
  await other.tap('结 账')
  await other.see('是否打印小票?')
  await page.bringToFront()
  await app.tap('结 账')
  // The stock sufficed when this cart was filled, so it is the final tap that has to notice that
  // the other till was faster.
  await app.see(/库存不足/)
  expect(server.check()).toEqual([])
})

journey('hears of an unknown code also on the page that she has gone on to', async (app) => {
  await app.open('/service/consume')
  await app.tap('关闭')
  const { promise: late, resolve: answer } = Promise.withResolvers<void>()
  app.server.next(commonConsume.addShoppingCart, { after: late })
  // Looks for the code in the request's body, so that the page is left after the scan was sent and
  // before it is answered.
  const asked = app.page.waitForRequest((request) => Boolean(request.postData()?.includes('99999')))
  await scan(app, '99999')
  await asked
  await app.open('/member/list')
  answer()
  await app.see('没有这个条码的商品')
})
