/*
 * Plays sales and deductions at the till in a browser, against a server whose database the
 * journeys also read and alter directly. They load a member's card, sell or take something, and
 * compare the page, the receipt and the stored rows with each other. Later steps count on the
 * balances that earlier ones left, as in 3 uses, then 2, then 0, so a changed amount shifts the
 * numbers after it. Replies are bent in two ways: server.next changes how a coming call goes, and
 * page.route rewrites an answer on its way to the page.
 */
import { expect } from 'vitest'
import * as addCount from '#store/addCount.ts'
import * as components from '#store/components.ts'
import * as deductCount from '#store/deductCount.ts'
import { getListData, type TimeCard } from '#store/deductDuration.ts'
import { getGundata } from '#store/serviceOilconsume.ts'
import type { Id } from '#store/operation.ts'
import { NEVER } from '#shared/time.ts'
import { tillLedger } from '../server/testing.ts'
import { journey, type App } from './app.ts'
import { payCash, readCard, receipt, scan, stepAside } from './till.ts'

/**
 * Looks past the page at what is stored for member card 10002. The exclamation mark takes for
 * granted that the card exists, so call it after the sale has been booked.
 */
const card = ({ server }: App, name: string) =>
  server.db.sql.get`SELECT remaining, overtime, code FROM cards JOIN members ON members.id = member WHERE members.card = '10002' AND cards.name = ${name}`!

/**
 * Waits at the end for the delete control in the new row, so that callers can work on that line at
 * once. The optional search narrows the list before the row is chosen.
 */
async function pick(app: App, button: string, name: string, { search = false } = {}) {
  await app.tap(button)
  if (search) {
    await app.type('名称/编码/助记码/简称', name)
    await app.tap('搜索')
  }
  await app.row(name).tap('选择')
  await app.tap('确认并关闭')
  await app.row(name).control('删除').waitFor()
}

journey('sells uses, takes some at the till and the rest by their code until none are left', async (app) => {
  const { server } = app
  await app.open('/service/addcount')
  await readCard(app, '10002')
  await pick(app, '选择商品', '肩颈舒缓', { search: true })
  const line = app.row('肩颈舒缓')
  await line.tap('增加')
  await line.tap('增加')
  // The line starts at one, so two taps make three uses: 3 × 98 = 294. The 300 paid below
  // therefore give 6 in change.
  await app.see('¥294')
  await line.tap(/次卡信息设置/)
  // A refused setting must not stay on the screen as if it had been stored: the choice has to fall
  // back to 不限制.
  server.next(addCount.putnumber, 'refuse')
  await app.choose('限制周期', '月')
  await app.see('操作失败，请稍后再试')
  await expect.poll(() => app.field('限制周期').inputValue()).toBe('不限制')
  await app.choose('时间类型', '相对时间')
  await line.type('有效期', '6')
  await payCash(app, '300')
  expect(await receipt(app)).toMatch(/肩颈舒缓\n  \+3次 × ¥98.00[^]*剩余3[^]*找零 ¥6.00/)

  await app.open('/service/deductcount')
  await readCard(app, '10002')
  await app.row('肩颈舒缓').tap('增加')
  // Whatever becomes of this call, the page must report success and the card must lose exactly one
  // use, 3 - 1 = 2. A second booking after a retry would show up as 1.
  server.next(deductCount.addinvoice, 'drop')
  await app.tap('扣次')
  await app.see('计次消费成功')
  expect(card(app, '肩颈舒缓')).toMatchObject({ remaining: 2 })

  await app.open('/service/check')
  await app.field('次卡核销码').waitFor()
  const code = String(card(app, '肩颈舒缓').code)
  await scan(app, code)
  await app.type('本次扣除', '2')
  // An emptied field is no amount, so the button has to be off. Two taps then count up from empty
  // to 2, which is all that the card still holds.
  await app.type('本次扣除', '')
  expect(await app.control('核销').isEnabled()).toBe(false)
  await app.tap('增加')
  await app.tap('增加')
  server.next(deductCount.timecardcheck, 'drop')
  await app.tap('核销')
  await app.see('核销成功')
  await scan(app, code)
  await app.see(/已用完/)
  expect(card(app, '肩颈舒缓')).toMatchObject({ remaining: 0 })
  expect(server.check()).toEqual([])
})

journey('times a customer and bills what her card does not hold', async (app) => {
  const { server } = app
  await app.open('/service/addduration')
  await readCard(app, '10002')
  await pick(app, '选择商品', '小包间')
  await app.choose('时长类型', '时效计算器')
  await app.choose('时长单位', '时')
  // One hour costs 48, which is 0.80 a minute. The overtime further down is billed at that rate.
  await app.see('¥48')
  await payCash(app, '48')
  expect(await receipt(app)).toMatch(/小包间\n  \+60分钟[^]*剩余60/)

  await app.open('/service/deductduration')
  await readCard(app, '10002')
  await app.tap('开始')
  await app.see('开始时间：')
  await app.tap('结束')
  await app.see('您操作的太快了！')
  // Moves the running clock back by 5400 seconds, which is 90 minutes. Against the 60 that the
  // card holds this leaves 30 over, or 31 when another minute has begun meanwhile. The reload
  // makes the page read the new start.
  server.db.sql.run`UPDATE cards SET timer_start = timer_start - 5400 WHERE timer_start > 0`
  await app.page.reload()
  await readCard(app, '10002')
  await app.tap('结束')
  await app.see(/超出时长: 3[01]分钟/)
  // She had left before.
  await app.type('扣除时间', '100')
  await app.see(/超出时长: 3[01]分钟/)
  // The 100 was more than the clock had measured, so the overtime stayed as it was. 80 is shorter
  // and is accepted: 80 - 60 = 20 over.
  await app.type('扣除时间', '80')
  await app.see('超出时长: 20分钟')
  await app.tap('扣时')
  expect(await receipt(app)).toMatch(/-60分钟[^]*剩余0/)
  await app.see('收银结账')
  // Closing the checkout leaves the 20 minutes unpaid while the 60 are already taken, which is the
  // state that the next visit starts from.
  await app.tap('关闭')

  // She comes back another day. Only some servers say then what she still owes.
  await app.page.route(`**/${getListData.path}?*`, async (route) => {
    const { data, ...reply } = await (await route.fetch()).json()
    const { overtime } = card(app, '小包间')
    // Keeps the rest of the real reply and adds the debt from the database, read anew for each
    // request. An absent list becomes an empty one.
    await route.fulfill({ json: { ...reply, data: (data ?? []).map((each: object) => ({ ...each, mtr_owed_duration: overtime })) } })
  })
  await app.page.reload()
  await readCard(app, '10002')
  await app.see('上次未结: 20分钟')
  await app.type('扣除时间', '5')
  // The 5 new minutes join the 20 still owed, and 25 × 0.80 = 20 is what she pays. Afterwards
  // neither minutes nor debt may be left.
  await app.see('超出时长: 25分钟')
  await payCash(app, '20', '超时结算')
  expect(await receipt(app)).toMatch(/小包间超时[^]*25 × ¥0.80/)
  expect(card(app, '小包间')).toMatchObject({ remaining: 0, overtime: 0 })
  expect(server.check()).toEqual([])
})

journey('keeps the minutes typed for one card while the overtime of another is paid', async (app) => {
  const { server } = app
  const seat = { unit: 'minute' as const, goods: 1, name: '临窗雅座', amount: 1, price: 0.5, ends: NEVER }
  // Books through the ledger instead of inserting a row, so that the new card comes with its entry
  // in the books. It holds a single minute, which makes overtime easy to reach.
  server.db.transaction(() => tillLedger(server.db).book({ kind: 'addDuration', member: { id: 1, card: '10001', name: '沈清禾' }, cards: [seat] }))
  await app.open('/service/deductduration')
  await readCard(app, '10001')
  await app.row('小包间').type('扣除时间', '30')
  await app.row('小包间').type('扣除时间', '')
  expect(await app.control('扣时').isEnabled()).toBe(false)
  await app.row('小包间').type('扣除时间', '30')
  await app.row('临窗雅座').type('扣除时间', '1')
  // The seat expires after the page has read it, so one tap succeeds for one card and fails for
  // the other. 小包间 goes from 600 to 570, and its field must return to 0, or the next tap would
  // take the 30 again.
  server.db.sql.run`UPDATE cards SET ends = 1 WHERE name = '临窗雅座'`
  await app.tap('扣时')
  await app.see('临窗雅座已过期')
  // What was taken isn't offered again.
  await app.row('小包间').see('570分钟')
  expect(await app.row('小包间').field('扣除时间').inputValue()).toBe('0')
  server.db.sql.run`UPDATE cards SET ends = ${NEVER} WHERE name = '临窗雅座'`
  await app.page.reload()
  await readCard(app, '10001')

  await app.row('小包间').type('扣除时间', '30')
  // The seat holds 1 minute, so 4 of the 5 are over: 4 × 0.50 = 2. Paying them must leave the 30
  // typed for 小包间 alone, which then brings 570 down to 540.
  await app.row('临窗雅座').type('扣除时间', '5')
  await payCash(app, '2', '超时结算')
  expect(await receipt(app)).toMatch(/临窗雅座超时\n  4 × ¥0.50/)
  await app.see('本次扣除: 30分钟')
  await app.tap('扣时')
  expect(await receipt(app)).toMatch(/小包间\n  -30分钟[^]*剩余540/)

  // Where the server doesn't say what is still owed, the page knows it from what it has just taken.
  await app.page.route(`**/${getListData.path}?*`, async (route) => {
    const response = await route.fetch()
    // Cuts the field out of the raw text, so the page receives a reply that doesn't mention the
    // debt at all, which is different from one that says 0.
    await route.fulfill({ response, body: (await response.text()).replaceAll(/"mtr_owed_duration":\d+,/g, '') })
  })
  await scan(app, '10001')
  await app.see('读卡成功')
  await app.type('扣除时间', '1.5')
  await app.page.keyboard.press('Enter')
  await app.see('请输入整数')
  // Typed straight from the keyboard, without going to the field again: after the refusal of 1.5
  // the focus must still be there and the new digits must replace the old ones.
  await app.page.keyboard.type('560')
  // What was refused is not to be paid for.
  server.db.sql.run`UPDATE cards SET ends = 1 WHERE name = '小包间'`
  await app.tap('扣时')
  await app.see('小包间已过期')
  await app.see('本次扣除: 0分钟')
  // Until then, what the card says from now on may come from this reading.
  await app.see(/有效期：19/)
  await app.gone('正在更新…')
  server.db.sql.run`UPDATE cards SET ends = ${NEVER} WHERE name = '小包间'`
  await scan(app, '10001')
  // The notice may still be that of the card before.
  await app.see('有效期：永久有效')
  await app.type('扣除时间', '560')
  // 540 minutes are held and 560 asked for, so 20 remain to be paid: 20 × 0.80 = 16. The checkout
  // is closed once and opened again by its button, and the debt must survive that.
  await app.tap('扣时')
  expect(await receipt(app)).toMatch(/-540分钟/)
  await app.see('收银结账')
  await app.tap('关闭')
  await payCash(app, '16', '超时结算')
  expect(await receipt(app)).toMatch(/小包间超时\n  20 × ¥0.80/)
  expect(server.db.sql.get`SELECT remaining, overtime FROM cards WHERE name = '小包间' AND member = 1`).toEqual({ remaining: 0, overtime: 0 })
  expect(server.check()).toEqual([])
})

journey('takes what a card does not hold from another one of the same room', async (app) => {
  const { server } = app
  const room = { unit: 'minute' as const, goods: 1, name: '临窗雅座', price: 0.5 }
  server.db.transaction(() => tillLedger(server.db).book({
    kind: 'addDuration', member: { id: 1, card: '10001', name: '沈清禾' }, cards: [{ ...room, amount: 90, ends: NEVER - 1 }, { ...room, amount: 30, ends: NEVER }],
  }))
  // Sorted by id, so the pairs stand in the order of booking: first the card with 90 minutes, then
  // the one with 30.
  const held = () => server.db.sql.all`SELECT remaining, overtime FROM cards WHERE name = '临窗雅座' ORDER BY id`.map(({ remaining, overtime }) => [remaining, overtime])
  await app.open('/service/deductduration')
  await readCard(app, '10001')
  await app.row('临窗雅座').type('扣除时间', '50')
  // The 50 are typed for the card that holds 30. The missing 20 come from the other, 90 - 20 = 70,
  // so there is no overtime to settle.
  await app.see('从此卡补扣: 20分钟')
  expect(await app.control('超时结算').count()).toBe(0)
  await app.tap('扣时')
  expect(await receipt(app)).toMatch(/-20分钟[^]*-30分钟/)
  expect(held()).toEqual([[70, 0], [0, 0]])

  // She still owed some when she bought more. Only some servers say so.
  server.db.sql.run`UPDATE cards SET overtime = 15 WHERE name = '临窗雅座' AND ends = ${NEVER}`
  // The route below looks at this on each request, so flipping it later changes the next reply
  // without another route. Undefined drops out of the JSON, which leaves the field absent.
  let isSaid = true
  await app.page.route(`**/${getListData.path}?*`, async (route) => {
    const { data, ...reply } = await (await route.fetch()).json()
    const owed = (id: Id) => Number(server.db.sql.get`SELECT overtime FROM cards WHERE id = ${Number(id)}`!.overtime)
    await route.fulfill({ json: { ...reply, data: data.map((each: TimeCard) => ({ ...each, mtr_owed_duration: isSaid ? owed(each.id) : undefined })) } })
  })
  await scan(app, '10001')
  await app.see('上次未结: 15分钟')
  await app.tap('扣时')
  // The card that owes is empty, so its 15 minutes come from the other one: 70 - 15 = 55.
  expect(await receipt(app)).toMatch(/-15分钟[^]*剩余55/)
  expect(held()).toEqual([[55, 0], [0, 0]])

  // The others take from each card what they are told.
  isSaid = false
  server.db.sql.run`UPDATE cards SET remaining = 5 WHERE name = '临窗雅座' AND ends = ${NEVER}`
  await scan(app, '10001')
  await app.row('临窗雅座').type('扣除时间', '12')
  // Starts listening before the tap and isn't awaited here. Begun after the tap, it could miss the
  // request.
  const sent = app.page.waitForRequest(/deduct-duration\/addinvoice/)
  await app.tap('扣时')
  const told: TimeCard[] = (await sent).postDataJSON().deductTimeList
  // Of the 12 minutes 5 come from the card itself and 7 from the other, leaving 55 - 7 = 48. The
  // order is that of the list sent, not that of taking.
  expect(told.filter((card) => card.mtr_goods_name === '临窗雅座').map((card) => card.mtr_deduct_duration)).toEqual([7, 5])
  await receipt(app)
  expect(held()).toEqual([[48, 0], [0, 0]])
})

journey('takes nothing for a clock that ran on the wrong card', async (app) => {
  const { server } = app
  // From 1000 to 4600 are 3600 seconds, so the page has 60 minutes to offer from a clock that has
  // already stopped.
  server.db.sql.run`UPDATE cards SET timer_start = 1000, timer_end = 4600 WHERE name = '小包间'`
  await app.open('/service/deductduration')
  await readCard(app, '10001')
  await app.see('本次扣除: 60分钟')
  // With the tap that leaves the field nobody has read yet that it is wrong.
  await app.type('扣除时间', '61')
  await app.tap('扣时')
  await app.see('只能改为更短的时间')
  // Zero has to count as a valid amount here: it clears the clock and leaves the 600 minutes
  // untouched.
  await app.type('扣除时间', '0')
  await app.see('本次扣除: 0分钟')
  await app.tap('扣时')
  await app.see('计时消费成功')
  expect(server.db.sql.get`SELECT remaining, timer_start FROM cards WHERE name = '小包间' AND member = 1`).toEqual({ remaining: 600, timer_start: 0 })
  expect(server.check()).toEqual([])
})

journey('sells packages of uses and minutes', async (app) => {
  await app.open('/service/addgroupcount')
  await readCard(app, '10002')
  await pick(app, '选择套餐', '茶艺体验课5次卡')
  // Picking the same package again raises its line to two, 2 × 398 = 796. One tap brings it back
  // to one, and the next is refused, so the receipt shows the 5 uses of a single package.
  await pick(app, '选择套餐', '茶艺体验课5次卡')
  await app.see('¥796')
  await app.row('茶艺体验课5次卡').tap('减少')
  await app.see('¥398')
  await app.row('茶艺体验课5次卡').tap('减少')
  await app.see('购买数量不得小于0')
  await payCash(app, '400')
  expect(await receipt(app)).toMatch(/茶艺体验课\n  \+5次[^]*剩余5/)

  await app.open('/service/addgroupduration')
  await readCard(app, '10002')
  await pick(app, '选择套餐', '小包间10小时')
  await payCash(app, '398')
  expect(await receipt(app)).toMatch(/小包间\n  \+600分钟/)
  expect([card(app, '茶艺体验课').remaining, card(app, '小包间').remaining]).toEqual([5, 600])
  expect(app.server.check()).toEqual([])
})

journey('asks a member for no other payment while her code for the same uses has no answer', async (app) => {
  await app.open('/service/addcount')
  await readCard(app, '10001')
  await pick(app, '选择商品', '茶艺体验课', { search: true })
  await app.tap('结账')
  await stepAside(app)
  // Stepping aside empties the order, and scanning her card again brings the use back. Checking it
  // out must then lead to the payment still open, not to a second one.
  await app.see('总次数: 0')
  await app.gone('收银结账')
  await scan(app, '10001')
  await app.see('总次数: 1')
  await app.tap('结账')
  await app.tap('现在处理')
  await app.see('请顾客在手机上确认付款')
  await app.skip(3000)
  await app.tap('稍后处理')
  await expect.poll(() => app.control('结账').isEnabled()).toBe(true)
  // Putting the question off must leave no dialog behind and the checkout usable.
  await expect.poll(() => app.page.getByRole('dialog').count()).toBe(0)
})

journey('prices fuel again when the amount, the gun or the customer is another', async (app) => {
  const { server } = app
  const enter = async (amount: string) => {
    // Taps the key-pad digit by digit and waits until the total has caught up, so that the
    // confirmation can't price a shorter amount. The end of the pattern keeps 20 from passing as
    // 200.
    for (const key of amount) await app.tap(key)
    // Beside the key-pad it is there, however many guns stand above it.
    await expect.poll(() => app.page.locator('.till-total').innerText()).toMatch(new RegExp(`机显金额\\s+¥${amount}$`))
    await app.tap('确认')
  }
  await app.open('/youka/oilconsume')
  await app.tap('关闭')
  await app.tap('1号枪')
  await enter('200')
  await app.see('非会员优惠价')
  await app.control('结账').waitFor()
  await scan(app, '10001')
  await app.see('会员优惠价')
  await app.see('¥193')
  // She stays, and no question covers the guns.
  await app.tap('清除')
  await app.control('计价').waitFor()
  await app.see('沈清禾')

  // Each gun has its own amount, whichever till has entered or sold it.
  const pumped = () => app.field('机显金额').inputValue()
  await app.tap('2号枪')
  await enter('80')
  await app.control('结账').waitFor()
  await app.tap('1号枪')
  await expect.poll(pumped).toBe('200')
  // Sets the stored amount of the guns to 0, as if they had been sold elsewhere. The 80 entered
  // here for 2号枪 must then give way to an empty field.
  server.db.sql.run`UPDATE records SET data = json_set(data, '$.og_currentMoney', 0) WHERE kind = 'oilGun'`
  await app.tap('2号枪')
  await app.tap('确认')
  await app.see('请先填写机显金额')
  expect(await pumped()).toBe('')

  await app.tap('1号枪')
  await app.tap('5')
  // A new digit makes the earlier price void, so there must be nothing to check out until the
  // amount has been confirmed again.
  expect(await app.control('结账').count()).toBe(0)
  await app.tap('换卡')
  await readCard(app, '10001')
  // The card's number doesn't end up in the amount.
  expect(await pumped()).toBe('5')
  await app.tap('2号枪')
  await enter('300')
  await app.see(/2号枪\//)
  await payCash(app, '300')
  expect(await receipt(app)).toMatch(/2号枪[^]*应收金额/)
  expect(server.db.sql.all`SELECT data ->> 'og_currentMoney' money FROM records WHERE kind = 'oilGun' AND data ->> 'og_name' = '2号枪'`[0]).toEqual({ money: 0 })

  // The pump has gone on while a guest pays: her cash is still there.
  await app.tap('关闭')
  await app.tap('2号枪')
  await enter('100')
  await app.tap('结账')
  await app.tap('现金支付')
  await app.type('实收现金', '200')
  await app.tap('确认')
  // The stored amount moves from 100 to 150 after the cash was entered. The first attempt is
  // refused, the fuel is priced again, and the 200 kept from before give 50 in change.
  server.db.sql.run`UPDATE records SET data = json_set(data, '$.og_currentMoney', 150) WHERE kind = 'oilGun'`
  await app.tap('结 账')
  await app.see('机显金额已变化')
  // What is typed before she can have read that is not for the page.
  await app.control('计价').waitFor()
  await app.page.keyboard.type('150\n')
  await app.see('¥150')
  await app.tap('结账')
  await app.tap('结 账')
  expect(await receipt(app)).toContain('找零 ¥50.00')
  expect(server.check()).toEqual([])
})

journey('Tab leads from a card to the guns, and Enter chooses none that nobody has gone to', async (app) => {
  const { server, page: { keyboard } } = app
  await app.open('/youka/oilconsume')
  await readCard(app, '10003')
  // The line break is the Enter key. With no gun chosen it may neither price nor pick one, yet the
  // 200 must be kept for the gun tapped later.
  await keyboard.type('200\n')
  await app.see('请先选择油枪')
  expect(await app.control('1号枪').getAttribute('aria-checked')).toBe('false')
  await keyboard.press('Tab')
  await app.ledTo('1号枪')
  // Also where the next card is still being read.
  server.next(components.cardReader, { delay: 400 })
  await scan(app, '10001')
  await keyboard.press('Tab')
  await app.see('沈清禾')
  await app.ledTo('1号枪')
  // The amount is for the gun that is chosen then, until she types another one.
  await app.tap('2号枪')
  await expect.poll(() => app.field('机显金额').inputValue()).toBe('200')
  // Also after a wrong gun was given up.
  await keyboard.type('90\n')
  await app.tap('清除')
  await app.control('计价').waitFor()
  await keyboard.press('Tab')
  await app.ledTo('1号枪')
}, { width: 1280, height: 800 })

journey('a customer pays for the fuel that her own cashier has entered last', async (app) => {
  const { server, page: { keyboard } } = app
  const shows = (amount: string) => expect.poll(() => app.field('机显金额').inputValue()).toBe(amount)
  const enterElsewhere = (amount: number) =>
    server.db.sql.run`UPDATE records SET data = json_set(data, '$.og_currentMoney', ${amount}) WHERE kind = 'oilGun' AND data ->> 'og_name' = '1号枪'`
  // An earlier customer has left without paying.
  enterElsewhere(80)
  await app.open('/youka/oilconsume')
  await app.tap('关闭')
  await app.tap('1号枪')
  await shows('80')
  await scan(app, '10001')
  await app.control('结账').waitFor()
  // These digits are not confirmed when the next card is scanned. They must stay as 120, free of
  // the card's number, and be priced for the new customer.
  await keyboard.type('120')
  await scan(app, '10003')
  await app.see('顾南枝')
  await app.ledTo('确认')
  await keyboard.press('Enter')
  await app.see('¥116')
  await shows('120')
  // Nothing is to be waited for.
  const priced = Promise.withResolvers<void>()
  server.next(getGundata, { after: priced.promise })
  // 210 is confirmed while its price is held back, then 200 replaces it, and the last Enter asks
  // for the checkout. The late answer for 210 must not win: the price shown is the one for 200.
  await keyboard.type('210\n200\n\n')
  priced.resolve()
  await app.see('收银结账')
  await app.see('¥193')

  // Meanwhile a colleague enters another car's fuel.
  enterElsewhere(100)
  await app.tap('银行卡支付')
  await app.tap('结 账')
  await app.see('机显金额已变化')
  await app.control('计价').waitFor()
  // The colleague's 100 stops the sale, but this till goes on showing its own 200, and Enter
  // prices that again.
  await shows('200')
  await keyboard.press('Enter')
  await app.ledTo('结账')
  await app.tap('结账')
  await app.tap('结 账')
  expect(await receipt(app)).toContain('应收金额 : ¥193.00')

  // The next two cars take as much as each other, and the first one's code has no answer yet.
  const fill = async () => {
    await app.tap('关闭')
    await app.tap('1号枪')
    await shows('')
    await keyboard.type('130\n')
    await app.tap('结账')
  }
  await fill()
  await stepAside(app)
  await fill()
  // Both cars took 130, so the page can't tell a repeated order from a new one and asks. This
  // answer lets the second customer pay although the first code is still open.
  await app.tap('是另一位顾客')
  await app.tap('银行卡支付')
  await app.tap('结 账')
  expect(await receipt(app)).toContain('银行卡支付 ¥130.00')
  expect(server.check()).toEqual([])
})
