import { expect } from 'vitest'
import * as commonConsume from '#store/commonConsume.ts'
import * as components from '#store/components.ts'
import * as consumeOrder from '#store/consumeOrder.ts'
import * as deductCount from '#store/deductCount.ts'
import * as deductDuration from '#store/deductDuration.ts'
import * as deductMoney from '#store/deductMoney.ts'
import { journey, type App } from './app.ts'
import { press, type Screen } from './screen.ts'
import { scan } from './till.ts'

/** Presses keys by their names; anything else is typed. */
async function type({ page }: App, ...keys: string[]) {
  for (const key of keys) await (/^[A-Z]/.test(key) ? page.keyboard.press(key) : page.keyboard.type(key))
}

const terminal = { width: 1280, height: 800 }
const phone = { width: 360, height: 740 }

for (const size of [terminal, phone]) {
  /** Waits until the next thing can be typed there. A touch screen's own keyboard stays closed, as she has another one. */
  const isNext = async (app: Screen, field: string) => {
    await app.ledTo(field)
    if (size === phone) expect(await app.field(field).evaluate((element) => (element as HTMLElement).inputMode)).toBe('none')
  }

  journey(`works at the counter by keyboard and scanner, in a window ${size.width} wide`, async (app) => {
    await app.open('/service/consume')
    // The question for a card takes goods, and the page takes cards.
    await app.see('会员读卡')
    await scan(app, '6910000070')
    await app.row('桂花糕').see('¥8')
    await type(app, '6910000011', 'Enter')
    await app.row('桂花乌龙').see('¥16')
    await scan(app, '10001')
    await app.see('沈清禾')
    await isNext(app, '商品条形码')
    // Whoever also clicks where the keys have led still replaces the number. Behind it, Tab leads past the bins.
    await type(app, 'ArrowDown')
    await isNext(app.row('桂花乌龙'), '数量')
    await press(app.row('桂花乌龙').field('数量'))
    await type(app, '2', 'Tab')
    await app.row('桂花乌龙').see('¥32')
    await isNext(app, '商品条形码')
    await type(app, 'ArrowDown')
    await type(app, '3', 'Enter')
    await app.row('桂花乌龙').see('¥48')
    await isNext(app, '商品条形码')
    // Whoever scans from within a row goes on where codes are typed.
    await press(app.row('桂花乌龙').field('数量'))
    await scan(app, '6910000070')
    await app.row('桂花糕').see('¥16')
    await isNext(app, '商品条形码')
    // A tap on it opens the screen's own keyboard, however often she was led there.
    await press(app.field('商品条形码'))
    expect(await app.field('商品条形码').evaluate((element) => (element as HTMLElement).inputMode)).not.toBe('none')
    // Enter doesn't add another one.
    await app.row('桂花糕').tap('增加')
    await app.row('桂花糕').see('¥24')
    const [added, offered] = [Promise.withResolvers<void>(), Promise.withResolvers<void>()]
    app.server.next(commonConsume.addShoppingCart, { after: added.promise })
    app.server.next(components.checkout, { after: offered.promise })
    // Who knows the way doesn't wait for a slow server.
    await scan(app, '6910000070')
    await type(app, 'Enter', 'Tab', 'Tab')
    added.resolve()
    await app.see('收银结账')
    await type(app, 'Enter', '100', 'Enter')
    offered.resolve()
    await app.see('现金找零')
    await type(app, 'Enter')
    await app.see('是否打印小票?')
    await type(app, 'Escape')
    await expect.poll(() => app.control('读卡').isEnabled()).toBe(true)
    // What she gets back stays in sight until the next customer comes.
    await app.see('上一笔找零')
    await app.see('¥20')
    await scan(app, '10002')
    await app.gone('上一笔找零')

    await app.open('/service/quickconsume')
    await app.see('会员读卡')
    const read = Promise.withResolvers<void>()
    app.server.next(components.cardReader, { after: read.promise })
    await scan(app, '10001')
    await type(app, '80')
    read.resolve()
    await app.see('沈清禾')
    await isNext(app, '消费金额')
    await expect.poll(() => app.field('消费金额').inputValue()).toBe('80')
    // What is typed after a fixed amount takes its place, also where the next card has led to the field.
    await app.tap('¥20')
    await type(app, '35')
    await app.tap('¥20')
    await scan(app, '10002')
    await app.see('陆一鸣')
    await isNext(app, '消费金额')
    const late = Promise.withResolvers<void>()
    app.server.next(components.checkout, { after: late.promise })
    await type(app, '50', 'Enter')
    await app.see('收银结账')
    await type(app, 'Tab', 'Tab', 'Tab')
    // The key comes up only where it has led to.
    await app.page.keyboard.down('Enter')
    late.resolve()
    await app.field('储值支付').waitFor()
    await app.page.keyboard.up('Enter')
    await expect.poll(() => app.field('储值支付').evaluate((element) => element === document.activeElement)).toBe(true)
    await type(app, 'Escape')
    await app.gone('收银结账')
    expect(await app.field('消费金额').inputValue()).toBe('50')
    // She has come back to correct the amount.
    await type(app, '60')
    await expect.poll(() => app.field('消费金额').inputValue()).toBe('60')

    await app.open('/service/deductmoney')
    await app.see('会员读卡')
    await type(app, 'Escape')
    await app.gone('会员读卡')
    await type(app, '50', 'Enter')
    await app.see('会员读卡')
    await type(app, '10001', 'Enter')
    await app.see('沈清禾')
    await isNext(app, '扣除金额')
    await type(app, '000', 'Enter')
    await app.see(/储值余额不足/)
    await expect.poll(() => app.control('扣除').isEnabled()).toBe(true)
    await type(app, '50', 'Enter')
    await app.see('是否打印小票?')
    // The next customer's card leaves the question to be answered by a key.
    await scan(app, '10002')
    await app.see('陆一鸣')
    await type(app, 'Enter')
    await expect.poll(() => app.receipts.length).toBe(1)
    expect(app.server.db.sql.get`SELECT money / 100.0 money FROM members WHERE card = '10001'`).toEqual({ money: 450 })
    expect(app.server.check()).toEqual([])
  }, size)
}

journey('waits with the keys until all is read that was scanned before them', async (app) => {
  await app.open('/service/consume')
  await app.see('会员读卡')
  const [read, added] = [1, 2].map(() => Promise.withResolvers<void>())
  app.server.next(components.cardReader, { after: read!.promise })
  await scan(app, '10001')
  await scan(app, '6910000070')
  await type(app, 'Enter', 'Tab', 'Enter')
  read!.resolve()
  await app.see('收银结账')
  await expect.poll(() => app.field('支付宝支付').inputValue()).toBe('8')
  await type(app, 'Escape')
  await app.gone('收银结账')

  // ↓ leads to what was scanned last, wherever it stands.
  app.server.next(commonConsume.addShoppingCart, { after: added!.promise })
  await scan(app, '6910000080')
  await scan(app, '6910000011')
  await scan(app, '6910000080')
  await type(app, 'ArrowDown', '5', 'Enter')
  added!.resolve()
  await app.row('绿豆糕').see('¥30')
  await app.row('桂花乌龙').see('¥16')
  await app.ledTo('商品条形码')
  // The next card may be shown on the page, too.
  await scan(app, '10002')
  await type(app, 'Enter')
  await app.see('收银结账')
  await app.page.getByRole('dialog').getByText('陆一鸣').waitFor()
  await app.see('¥54')
  await type(app, 'Escape')
  await app.gone('收银结账')

  // Nobody pays before it is known that something is missing, and what is scanned meanwhile counts.
  const refused = Promise.withResolvers<void>()
  app.server.next(commonConsume.addShoppingCart, { after: refused.promise })
  await scan(app, '99999')
  await app.tap('结账')
  await scan(app, '6910000070')
  refused.resolve()
  await app.see(/没有这个条码的商品/)
  await app.row('桂花糕').see('¥16')

  // Also while the question for a card is open, where every code may be one.
  await app.tap('重置')
  await app.see('共 0 件')
  await type(app, 'Enter')
  await app.see('会员读卡')
  const [cake, biscuit] = [1, 2].map(() => Promise.withResolvers<void>())
  app.server.next(components.cardReader, { after: cake!.promise })
  await scan(app, '6910000070')
  await type(app, 'ArrowDown', '2', 'Enter')
  cake!.resolve()
  await app.row('桂花糕').see('¥16')

  // What was scanned there stands before what was scanned after the card.
  await app.tap('读卡')
  app.server.next(components.cardReader, { after: biscuit!.promise })
  await scan(app, '6910000070')
  await scan(app, '10003')
  await scan(app, '6910000080')
  await type(app, 'ArrowDown', '3', 'Enter')
  biscuit!.resolve()
  await app.row('绿豆糕').see('¥17.1')
  await app.row('桂花糕').see('¥22.8')

  // Minutes are for the card that comes with her.
  await app.open('/service/deductduration')
  await app.see('会员读卡')
  const cards = Promise.withResolvers<void>()
  app.server.next(deductDuration.getListData, { after: cards.promise })
  await scan(app, '10001')
  await app.see('沈清禾')
  await type(app, '45', 'Enter', 'Enter')
  cards.resolve()
  await app.see('计时消费成功')
  expect(app.server.db.sql.get`SELECT remaining FROM cards WHERE name = '小包间' AND member = 1`).toEqual({ remaining: 555 })

  // So are uses for the card that is checked off by its code, and Enter for the dish that was scanned.
  const uses = () => app.server.db.sql.get`SELECT code, remaining FROM cards WHERE name = '肩颈舒缓' AND member = 1`!
  const { code, remaining } = uses()
  await app.open('/service/check')
  const found = Promise.withResolvers<void>()
  app.server.next(deductCount.getCheckCountCard, { after: found.promise })
  await scan(app, String(code))
  await type(app, '2', 'Enter', 'Enter')
  found.resolve()
  await app.see('核销成功')
  expect(uses().remaining).toBe(Number(remaining) - 2)

  await app.open('/canyin/fastfood/add-order')
  await app.see('桂花乌龙')
  const searched = Promise.withResolvers<void>()
  app.server.next(consumeOrder.getOrderFoodList, { after: searched.promise })
  await scan(app, '6910000070')
  await type(app, 'Enter')
  searched.resolve()
  await app.see('数量 1')
}, terminal)

journey('gives all that is scanned and typed its effect in its order, however late the answers come', async (app) => {
  const { page, server } = app
  // Scanned; in small letters typed by hand. U is unknown, K and L are cards.
  const codes: Record<string, string> = { A: '6910000070', B: '6910000080', C: '6910000090', U: '69999', K: '10001', L: '10002' }
  const rows = () => server.db.sql.all`SELECT data FROM cart_rows`.map(({ data }) => JSON.parse(String(data)))
    .map(({ goods, quantity }) => `${' ABC'[goods - 6]}${quantity}`).sort().join(' ')

  // Each begins with one A in the cart. The last code shows that nothing covers the page.
  for (const [typed, comesTo, customer] of [
    ['BU↓10⏎C', 'A1 B1 C1'],
    ['UB↓22⏎C', 'A1 B22 C1'],
    ['U⏎C', 'A1 C1'],
    ['U↓8⏎aC', 'A2 C1'],
    ['BBC↓3⏎bC', 'A1 B3 C4'],
    ['LBKC', 'A1 B1 C1', '沈清禾'],
  ] as const) {
    server.db.sql.run`DELETE FROM cart_rows`
    await (page.url().endsWith('/service/consume') ? page.reload() : app.open('/service/consume'))
    await app.see('会员读卡')
    await scan(app, codes.A!)
    await app.see('共 1 件')
    const answered = Promise.withResolvers<void>()
    server.next(commonConsume.addShoppingCart, { after: answered.promise })
    for (const sign of typed) {
      const code = codes[sign.toUpperCase()]
      if (code) await (sign in codes ? scan(app, code) : type(app, code, 'Enter'))
      else await type(app, { '↓': 'ArrowDown', '⏎': 'Enter' }[sign] ?? sign)
    }
    answered.resolve()
    await expect.poll(rows, { message: typed }).toBe(comesTo)
    if (typed.includes('U')) await app.see(/69999/)
    if (customer) await app.see(customer)
  }

  // A tap comes after what was typed before it.
  server.db.sql.run`DELETE FROM cart_rows`
  await page.reload()
  await app.see('会员读卡')
  await scan(app, codes.A!)
  await app.see('共 1 件')
  const added = Promise.withResolvers<void>()
  server.next(commonConsume.addShoppingCart, { after: added.promise })
  await scan(app, codes.B!)
  await type(app, 'ArrowDown', '5')
  await app.row('桂花糕').tap('增加')
  added.resolve()
  await expect.poll(rows).toBe('A2 B5')

  // The question for a card that she opens meanwhile isn't answered by goods.
  const arrived = Promise.withResolvers<void>()
  server.next(commonConsume.addShoppingCart, { after: arrived.promise })
  await scan(app, codes.C!)
  await app.tap('读卡')
  arrived.resolve()
  await app.see('共 8 件')
  expect(await app.control('关闭').isVisible()).toBe(true)
  await type(app, 'Escape')
  await app.gone('会员读卡')

  // An Enter that was pressed before the refusal could be read doesn't lead to the checkout, however late its turn comes.
  const [unknown, known] = [1, 2].map(() => Promise.withResolvers<void>())
  for (const { promise } of [unknown!, known!]) server.next(commonConsume.addShoppingCart, { after: promise })
  await scan(app, codes.U!)
  await scan(app, codes.C!)
  await type(app, 'Enter')
  unknown!.resolve()
  await app.see(/69999/)
  await scan(app, codes.C!)
  known!.resolve()
  await expect.poll(rows).toBe('A2 B5 C3')

  // What is scanned or typed while the bill is made is the next customer's, also if she taps impatiently.
  const billed = Promise.withResolvers<void>()
  server.next(commonConsume.addinvoice, { after: billed.promise })
  await app.tap('结账')
  await app.tap('现金支付')
  await type(app, '100', 'Enter', 'Enter')
  await app.see('正在结账')
  await scan(app, codes.B!)
  await page.mouse.click(600, 400)
  await type(app, codes.A!, 'Enter')
  billed.resolve()
  await expect.poll(rows).toBe('A1 B1')

  // Who begins anew doesn't wait, and what does is not for the next customer.
  await page.reload()
  await app.see('会员读卡')
  await scan(app, codes.A!)
  await app.see('共 3 件')
  const read = Promise.withResolvers<void>()
  server.next(components.cardReader, { after: read.promise })
  await scan(app, codes.K!)
  await scan(app, codes.C!)
  await type(app, 'Enter')
  await app.tap('重置')
  read.resolve()
  await app.see('没有读取，已经重置')
  await scan(app, codes.B!)
  await expect.poll(rows).toBe('A2 B2')

  // The end of a key that had to wait may come to another window. The next time it is pressed, it has its effect.
  await app.open('/service/deductmoney')
  await app.see('会员读卡')
  const seen = Promise.withResolvers<void>()
  server.next(components.cardReader, { after: seen.promise })
  await scan(app, codes.K!)
  await page.evaluate(() => addEventListener('keyup', (event) => event.stopImmediatePropagation(), { capture: true, once: true }))
  await type(app, 'Enter')
  seen.resolve()
  await app.ledTo('扣除金额')
  await app.control('¥100').focus()
  await type(app, 'Enter')
  await expect.poll(() => app.field('扣除金额').inputValue()).toBe('100')
}, terminal)

journey('answers by keys what is asked about a deduction, and goes on with the next customer', async (app) => {
  const { page, server } = app
  /** Nobody answers before it can have been read: with the time passes what waits for it. */
  async function answer(question: string, ...keys: string[]) {
    await app.see(question)
    await page.clock.runFor(2000)
    await type(app, ...keys)
    await app.gone(question)
  }

  await app.open('/service/deductcount')
  await app.see('会员读卡')
  await scan(app, '10001')
  await app.row('肩颈舒缓').ledTo('扣除次数')
  await type(app, '1', 'Enter', 'Enter')
  await app.see('是否打印小票?')
  await scan(app, '10003')
  await app.see('顾南枝')
  await answer('是否打印小票?', 'Escape')
  await app.ledTo('扣除次数')

  // What is taken beyond the card is to be paid for next.
  await app.open('/service/deductduration')
  await app.see('会员读卡')
  await scan(app, '10001')
  await app.ledTo('扣除时间')
  await type(app, '620', 'Enter', 'Enter')
  await answer('是否打印小票?', 'Enter')
  await expect.poll(() => app.receipts.length).toBe(1)
  await app.see('收银结账')

  await app.open('/service/deductmoney')
  await app.keepNumbers(false)
  await page.reload()
  await app.see('会员读卡')
  await scan(app, '10001')
  await app.ledTo('扣除金额')
  server.next(deductMoney.setData, 'lose')
  await type(app, '50', 'Enter')
  await app.see('没有确认')
  await expect.poll(() => app.control('扣除').isEnabled()).toBe(true)
  await type(app, 'Enter')
  await app.control('再操作一次').focus()
  await answer('再操作一次', 'Enter')
  await answer('是否打印小票?', 'Escape')
  expect(server.db.sql.get`SELECT money / 100.0 money FROM members WHERE card = '10001'`).toEqual({ money: 450 })
  expect(server.check()).toEqual([])
}, terminal)
