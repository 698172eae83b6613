/*
 * Plays tills against a running test shop, from opening a checkout through payment to the bill.
 * Most steps go through settle, which opens a checkout, lets a callback choose the payments and
 * hands the result to the server; the id that comes back is then booked. The tests share one shop
 * and its members, so they compare with values read beforehand and put back what later tests rely
 * on. The last test starts a server process of its own, because it kills it.
 */
import { spawn } from 'node:child_process'
import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { describe, expect, test, vi } from 'vitest'
import { openCheckout, snapshotOf, type Checkout, type Sale } from '#shared/checkout.ts'
import { addCash, addPayment, chooseRule } from '#shared/settlement.ts'
import * as components from '#store/components.ts'
import * as deductMoney from '#store/deductMoney.ts'
import * as deductPoint from '#store/deductPoint.ts'
import * as memberList from '#store/memberList.ts'
import * as paidreg from '#store/paidreg.ts'
import * as quickConsume from '#store/quickConsume.ts'
import * as rechargeMoney from '#store/rechargeMoney.ts'
import { openDatabase } from '../kit/database.ts'
import { saveSettings } from '../kit/settings.ts'
import { checkLedger } from '../ledger/audit.ts'
import { paid, settle, signIn, tillLedger } from '../testing.ts'
import { openTestShop, receiptOf } from '../testShop.ts'

const { server, call } = await openTestShop()

const rich = 1
const poor = 2

const memberOf = async (id: number) => (await call(memberList.getItemData, id)).data
const billCount = () => Number(server.db.sql.get`SELECT count(*) count FROM bills`!.count)

/**
 * Gives a callback for settle that pays by one method. The method must be among those that the
 * checkout offers.
 */
const by = (key: string) => (checkout: Checkout) => addPayment(checkout, checkout.paymentMethodData.find((method) => method.key === key)!)
/**
 * The amount stands twice: the checkout starts from one, and the payload carries the other, from
 * which the server works out the price again. Member 0 means a sale without a member.
 */
const quick = (amount: string, member = 0): Sale => ({ scene: 'quickConsume', amount, member, payload: { currentMemberId: member, consumeAmount: amount } })

test('a sale over several payments takes and gives what the checkout showed, once', async () => {
  const before = await memberOf(rich)
  // The rule goes first, as it lowers the sum from 100 to 90. Points then cover 10, and cash the
  // remaining 80, so a note of 100 gives 20 back.
  const snapshot = await settle(call, quick('100', rich), (checkout) => {
    const discounted = chooseRule(checkout, checkout.discount_rule_config.find(({ ic_name }) => ic_name === '金卡九折')!)
    return addCash(by('pointPay')(discounted), 100)
  })
  const bills = billCount()
  const first = await call(quickConsume.quickSetData, paid(snapshot.data.id))
  // The same snapshot is asked for twice. The second request finds the bill already made and must
  // get an identical answer.
  const again = await call(quickConsume.quickSetData, paid(snapshot.data.id))
  expect(first.code).toBe(200)
  expect(again).toEqual(first)
  expect(billCount()).toBe(bills + 1)

  // 2000 points may pay half their worth; 80 of the 90 yuan are money, and the rule gives a point for each of the 90.
  const after = await memberOf(rich)
  // 1000 points spent, 80 earned by money and 90 by the rule make a change of -830.
  expect(Number(after.mem_memberPointsCount) - Number(before.mem_memberPointsCount)).toBe(-1000 + 80 + 90)
  expect(receiptOf(first)).toEqual(expect.arrayContaining(['应收金额 : ¥100.00', '商家优惠 -¥10.00', '实收金额 : ¥90.00', '现金支付 ¥80.00', '积分支付 ¥10.00', '找零 ¥20.00']))
})

test('a bill whose answer was lost is there when it is asked for again', async () => {
  const { data } = await settle(call, quick('12'), (checkout) => addCash(checkout, 12))
  const bills = billCount()
  // Cuts off the next answer to this request, so the till can't tell whether the bill was made.
  server.next(quickConsume.quickSetData, 'drop')
  await expect(call(quickConsume.quickSetData, paid(data.id))).rejects.toThrow('terminated')
  expect(await call(quickConsume.quickSetData, paid(data.id))).toMatchObject({ code: 200, data: { printTemplateData: [{}] } })
  // The lost request and the repeated one must have made one bill between them.
  expect(billCount()).toBe(bills + 1)
})

const entry = (key: string, value: number) => ({ nowPaymentMethod: [{ key, name: key, value }] })

describe('a snapshot that doesn\'t add up is refused', () => {
  // Each row has a name, the sale as it is opened, and the fields that are then forged. In the
  // first one the app claims a price of 1 while the payload still says 100. The scene
  // 'constructor' is a name that plain objects inherit, so a careless lookup would find something.
  test.each<[string, Sale, object]>([
    ['a price of the app\'s own', quick('100'), { sc_handleMoneyCount: 1, ...entry('cashPay', 1) }],
    ['too little paid', quick('100'), entry('cashPay', 99)],
    ['more stored value than there is', quick('600', rich), entry('rechargePay', 600)],
    ['stored value without a member', quick('10'), entry('rechargePay', 10)],
    ['more points than may be used', quick('15', rich), entry('pointPay', 15)],
    ['an unknown way to pay', quick('10'), entry('freePay', 10)],
    ['a payment below nothing', quick('10'), { nowPaymentMethod: [{ key: 'cashPay', value: 20 }, { key: 'otherPay', value: -10 }] }],
    ['a rule that is for others', quick('100', poor), { discountRule: { id: 1, ic_discount_ratio: 1 }, sc_rulePaymentCount: 99, ...entry('cashPay', 1) }],
    ['a coupon of somebody else', quick('100', poor), { useCouponId: 1, sc_couponPaymentCount: 5, ...entry('cashPay', 95) }],
    ['rounding up', quick('10'), { sc_rounding_amount: -5, ...entry('cashPay', 15) }],
    ['stored value bought with a coupon', { scene: 'rechargeMoney', amount: 100, member: rich }, { useCouponId: 1, sc_couponPaymentCount: 5, ...entry('cashPay', 95) }],
    ['stored value bought with stored value', { scene: 'rechargeMoney', amount: 100, member: rich }, entry('rechargePay', 100)],
    ['a recharge without a member', { scene: 'rechargeMoney', amount: 100 }, entry('cashPay', 100)],
    ['an unknown business', { scene: 'constructor', amount: 1 }, entry('cashPay', 1)],
  ])('%s', async (_, sale, forge) => {
    // Plenty of cash is set so that no row is refused merely for a lack of it. The forged fields
    // come last and replace the honest ones.
    const snapshot = { ...snapshotOf(openCheckout(sale)), sc_real_payment_cash: 1000, ...forge }
    // The code is left open, because refusals differ in it: a changed price has another code than
    // a plain refusal.
    expect(await call(components.buffer, snapshot)).toMatchObject({ code: expect.toSatisfy((code) => code !== 200), data: null })
  })
})

test('points are taken at the rate that the checkout showed, or not at all', async () => {
  const rate = (each: string) => saveSettings(server.db, 1, { consume_quickConsume_pointUseCashSRatio: each })
  // The callback runs after the checkout was opened and before the server prepares the sale. The
  // checkout thus still counts with the old rate while the server already has the new one.
  const { message } = await settle(call, quick('5', rich), (checkout) => {
    rate('300')
    return by('pointPay')(checkout)
  })
  expect(message).toBe('优惠规则已变化，请重新选择')
  // Puts the rate back, for the tests below as well, and shows that the same sale passes when both
  // sides agree.
  rate('100')
  expect((await settle(call, quick('5', rich), by('pointPay'))).code).toBe(200)
})

test('whose points were spent at another till meanwhile is told so', async () => {
  const ledger = tillLedger(server.db)
  // Books straight through the ledger, as another till would. The sign of the points decides the
  // kind.
  const change = (points: number) => server.db.transaction(() => ledger.book({ kind: points < 0 ? 'deductPoint' : 'addPoints', member: ledger.member(rich), points }))
  // Leaves the member 100 points, worth 1 yuan at the rate of 100, which can't pay for a sale of
  // 5.
  const spent = ledger.member(rich).points - 100
  const { message } = await settle(call, quick('5', rich), (checkout) => {
    change(-spent)
    return by('pointPay')(checkout)
  })
  expect(message).toBe('积分支付超出可用金额')
  // Gives the points back, since later tests use the same member.
  change(spent)
})

test('a refused sale changes nothing', async () => {
  // Both sales pass, because preparing one takes nothing from the balance yet.
  const paidTwice = await Promise.all([1, 2].map(() => settle(call, quick('300', rich), by('rechargePay'))))
  const codes = []
  // Booked one after the other, so that it is certain which one fails: the first takes the stored
  // value that the second would need.
  for (const { data } of paidTwice) codes.push((await call(quickConsume.quickSetData, paid(data.id))).code)
  expect(codes).toEqual([200, 400])
  const state = [billCount(), await memberOf(rich)]
  // Too much money, too many points, an unknown snapshot, and a snapshot of another scene. The
  // last one belongs to a billed sale, but the scene is compared before the bill is looked up.
  for (const refused of [
    call(deductMoney.setData, { member_id: rich, sc_rechargePaymentCount: '200.01' }),
    call(deductPoint.setPointsData, { member_id: rich, type: 2, pointInput: 1e6 }),
    call(quickConsume.quickSetData, paid(999)),
    call(rechargeMoney.setData, paid(paidTwice[0]!.data.id)),
  ]) expect((await refused).code).toBe(400)
  expect([billCount(), await memberOf(rich)]).toEqual(state)
})

describe('a payment by the customer\'s code', () => {
  // Prepares a sale of 8, charges the code and inquires as often as asked. The code decides how
  // the payment goes: 2222 is paid at the third inquiry, 3333 is refused, 4444 stays pending and
  // 5555 is promised. The returned functions work on the same snapshot, so a test can go on with
  // another code.
  async function pay(code: string, inquiries = 0) {
    const { data: { id } } = await settle(call, quick('8', poor), by('wxPay'))
    const charge = (payCode: string) => call(components.scan, { payKey: 'wxPay', auth_code: payCode, total_fee: 8, sc_consumeType: 'quickConsume', buffer_id: id })
    const order = await charge(code)
    const answers = []
    for (let count = 0; count < inquiries; count++) answers.push((await call(components.verify, { payKey: 'wxPay', order_no: order.data.order_no })).code)
    return { order, answers, charge, book: () => call(quickConsume.quickSetData, paid(id)) }
  }

  test('is charged once', async () => {
    const { order, answers, charge, book } = await pay('134567890123456789', 1)
    expect([order.code, ...answers]).toEqual([200, 200])
    // Another code for a paid sale gets the existing order back and charges nothing more.
    expect((await charge('2222')).data).toEqual(order.data)
    expect((await book()).code).toBe(200)
  })

  test('may take some inquiries', async () => {
    const { order, answers, book } = await pay('2222', 3)
    expect([order.code, ...answers]).toEqual([100, 100, 100, 200])
    expect((await book()).code).toBe(200)
  })

  test('books nothing while it is refused or undecided, and gives way to another code', async () => {
    const refused = await pay('3333')
    expect([refused.order.code, (await refused.book()).code]).toEqual([400, 400])
    const pending = await pay('4444', 5)
    expect(pending.answers).toEqual([100, 100, 100, 100, 100])
    expect((await pending.book()).code).toBe(400)
    // A new code prepares the sale again, which closes the pending order. That is why the inquiry
    // about the old order is refused next, while the snapshot can still be paid by a third code.
    expect((await pending.charge('3333')).code).toBe(400)
    expect((await call(components.verify, { payKey: 'wxPay', order_no: pending.order.data.order_no })).code).toBe(400)
    expect((await pending.charge('1')).code).toBe(200)
    expect((await pending.book()).code).toBe(200)
  })

  test('keeps its sale until there is a bill; what nobody has paid for is forgotten in time', async () => {
    const [left, charged, booked] = [await pay('4444'), await pay('1'), await pay('1')]
    await booked.book()
    // Counted after the scans, which have already made the bills of the two paid sales; booking
    // them later must add none.
    const bills = billCount()
    // Makes all snapshots overdue at once. The unpaid one is deleted, whereas the billed ones lose
    // their data but still lead to their bill.
    server.db.sql.run`UPDATE snapshots SET due = 1`
    expect([(await left.book()).message, (await charged.book()).code, (await booked.book()).code]).toEqual(['结账信息不存在，请重新结账', 200, 200])
    expect(billCount()).toBe(bills)
  })

  test('that is promised gives the member her points when the notice has come', async () => {
    const before = Number((await memberOf(poor)).mem_memberPointsCount)
    const { order, book } = await pay('5555')
    expect((await call(components.verify, { payKey: 'wxPay', order_no: order.data.order_no })).data).toMatchObject({ is_async_notice: 'Y' })
    expect((await book()).code).toBe(200)
    // The bill exists but is still unpaid, so the points have to wait.
    expect((await memberOf(poor)).mem_memberPointsCount).toBe(before)
    // Moves the clock 21 seconds ahead. Date alone is faked, so that the timers behind the HTTP
    // calls keep running.
    vi.useFakeTimers({ now: Date.now() + 21_000, toFake: ['Date'] })
    expect((await memberOf(poor)).mem_memberPointsCount).toBe(before + 8)
  })
})

test('a card is opened with the package that was paid for, once', async () => {
  const offer = (await call(paidreg.getListData, { status: 1 })).data.find(({ pp_type }) => Number(pp_type) === 2)!
  const { pp_give_balance, pp_member_level, coupon, count } = offer
  // What the customer was shown goes along with the purchase, so that the server can notice if the
  // package has changed since.
  const shown = { pp_give_balance, pp_member_level, gifts: [...coupon!, ...count!].map(({ id }) => id) }
  const buy = (changed: Partial<typeof shown> = {}) =>
    settle(call, { scene: 'paidreg', amount: offer.pp_selling_price, payload: { paidRegPackageId: offer.id, ...shown, ...changed } }, (checkout) => addCash(checkout, 200))
  // One difference at a time: the balance, the level, and a gift too many. Each must be refused by
  // itself.
  for (const other of [{ pp_give_balance: 60 }, { pp_member_level: 1 }, { gifts: [...shown.gifts, 1] }]) expect((await buy(other)).message).toBe('该开卡套餐的赠送已变化，请重新选择')
  const { data } = await buy()
  const form = { mem_memberCardNum: '10002', mem_memberName: '新客', mem_memberMobile: '19911112222', membercardlevel_id: 1, paidregPayInfo: { packageInfo: offer, payInfo: paid(data.id) } }
  // The refusal must not use up the payment: the same one opens the card in the next step.
  expect(await call(memberList.setData, form)).toMatchObject({ code: 400, message: '该卡号已被使用' })
  const opened = await call(memberList.setData, { ...form, mem_memberCardNum: '77001' })
  expect(opened.data).toMatchObject({ mem_memberMoneyCount: 50, mem_memberPointsCount: 200, mem_memberNumberCount: 5, mem_countCoupon: 2, memberLevel: { mcl_level_name: '茶友年卡' } })
  // With the same payment and another card number, the member already opened comes back instead of
  // a second one.
  expect((await call(memberList.setData, { ...form, mem_memberCardNum: '77002' })).data.id).toBe(opened.data.id)
})

test('a card that her code has paid for is given up only by a till that knows it', async () => {
  const offer = (await call(paidreg.getListData, { status: 1 })).data.find(({ pp_type }) => Number(pp_type) === 2)!
  const amount = Number(offer.pp_selling_price)
  const { data: { id: buffer_id } } = await settle(call, { scene: 'paidreg', amount, payload: { paidRegPackageId: offer.id } },
    (checkout) => addPayment(checkout, checkout.paymentMethodData.find(({ key }) => key === 'scanCode')!))
  // The scan settles the payment but makes no bill, since this scene opens a card and its bill
  // waits for the member's form.
  await call(components.scan, { payKey: 'scanCode', auth_code: '1', total_fee: amount, sc_consumeType: 'paidreg', buffer_id })
  expect((await call(components.giveUp, { buffer_id })).code).toBe(components.ALREADY_PAID)
  // By passing isKnown the till says that it knows of the payment; without it the same request is
  // refused.
  expect((await call(components.giveUp, { buffer_id, isKnown: true })).code).toBe(200)
})

test('killing the server loses no bill that it has answered', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'shop-'))
  const database = join(folder, 'shop.sqlite')
  // Port 0 lets the system pick a free port, so the address has to be read from what the process
  // prints.
  const child = spawn(process.execPath, [join(import.meta.dirname, '../main.ts')], { env: { ...process.env, PORT: '0', DATABASE: database, MEMBERS: '5' } })
  const url = await new Promise<string>((resolve) => child.stdout.on('data', (text) => {
    const address = /http:\S+/.exec(String(text))
    if (address) resolve(address[0])
  }))
  const cashier = await signIn({ url })
  let answered = 0
  // Four loops keep requests overlapping. They end when the kill makes their calls fail, and
  // allSettled takes those failures without failing the test.
  const working = Promise.allSettled(Array.from({ length: 4 }, async () => {
    while (true) {
      const { code } = await cashier(deductPoint.setPointsData, { member_id: poor, type: 1, pointInput: 1 })
      // The counter equals 20 just once, so the kill is sent once. Answers already under way may
      // still raise it, hence the comparison with at least 20 below.
      if (code === 200 && ++answered === 20) child.kill('SIGKILL')
    }
  }))
  await working
  const db = openDatabase(database)
  const { points } = db.sql.get`SELECT points FROM members WHERE id = ${poor}`!
  expect(answered).toBeGreaterThanOrEqual(20)
  // Stored points are hundredths, and each answered request added one point. There may be more
  // than were answered, as a booking can be complete before its answer gets out, but not fewer.
  expect(Number(points) / 100).toBeGreaterThanOrEqual(answered)
  // Beyond the count, the books left by the killed process must still agree with each other.
  expect(checkLedger(db)).toEqual([])
  db.close()
  rmSync(folder, { recursive: true })
})
