/*
 * Tests a sale from the moment the customer's code is sent until it is paid, closed or given up.
 * The helper charge settles the sale, which stores a snapshot, and scans the code for what is left
 * to pay; its send and ask scan or inquire again later, as a slow till would. Meanwhile the tests
 * try to sell, change or spend the same things elsewhere, and read the outcome from bills and
 * carts. They share one shop and its data, so earlier sales are put out of date before each test.
 */
import { beforeEach, describe, expect, test, vi } from 'vitest'
import { payCodeEntry, addCash, addPayment, chooseCoupon, stillDue } from '#shared/settlement.ts'
import type { Checkout, Sale } from '#shared/checkout.ts'
import * as commonConsume from '#store/commonConsume.ts'
import * as components from '#store/components.ts'
import * as deductDuration from '#store/deductDuration.ts'
import * as deductMoney from '#store/deductMoney.ts'
import * as jwt from '#store/jwt.ts'
import type { Id } from '#store/operation.ts'
import * as quickConsume from '#store/quickConsume.ts'
import * as oil from '#store/serviceOilconsume.ts'
import { paid, settle, signIn, tillLedger } from '../testing.ts'
import { openTestShop, receiptOf } from '../testShop.ts'

// What the customer's code pays for, while nobody knows yet whether she will confirm.

const { server, call } = await openTestShop()
/**
 * A second till with a session of its own. It shares members' carts with the first, but not those
 * of guests.
 */
const other = await signIn(server)
const member = 1
/**
 * The code decides how the payment goes: '1' pays at once and '2222' after three inquiries, while
 * '4444' stays undecided and '5555' gets a bill before the money is certain.
 */
const [hanging, promised] = ['4444', '5555']

// What a sale holds is free again after about 300 seconds. Time 0 puts each earlier snapshot
// beyond that without deleting it, so its bill can still be asked for.
beforeEach(() => {
  // Whoever was paying before is done.
  server.db.sql.run`UPDATE snapshots SET at = 0`
})

/**
 * Amounts are stored in hundredths. Dividing by 100.0 keeps the decimals, where SQLite would turn
 * 1250 / 100 into 12.
 */
const newestBill = () => server.db.sql.get`SELECT id, code, real / 100.0 real, state FROM bills ORDER BY id DESC`! as { id: number; code: string; real: number; state: number }

/** Pays with what is named as far as that goes, and the rest by code. */
const by = (...keys: string[]) => (checkout: Checkout) =>
  [...keys, 'wxPay'].reduce((now, key) => addPayment(now, now.paymentMethodData.find((method) => method.key === key)!), checkout)
const inCash = (checkout: Checkout) => addCash(checkout, stillDue(checkout))

/** Goes to the checkout and sends the customer's code. */
async function charge(sale: Sale, payCode: string, choose = by(), till = call) {
  // Taken from inside the callback, because settle returns the snapshot's id and not the checkout
  // that was chosen.
  let value = 0
  const { data, message } = await settle(till, sale, (checkout) => {
    const chosen = choose(checkout)
    value = payCodeEntry(chosen)!.value
    return chosen
  })
  // A refused settlement ends the test with the server's own message, not with an error about the
  // missing id.
  if (!data) throw new Error(message)
  // Can be called again with another code, and still means the same snapshot and amount. That is
  // how a request that comes late is played.
  const send = (auth_code: string) => till(components.scan, { payKey: 'wxPay', auth_code, total_fee: value, sc_consumeType: sale.scene, buffer_id: data.id })
  const answer = await send(payCode)
  const ask = () => till(components.verify, { payKey: 'wxPay', order_no: answer.data.order_no })
  return { buffer_id: data.id, answer, send, ask }
}

const quick = (amount: number): Sale => ({ scene: 'quickConsume', amount, member, payload: { consumeAmount: amount } })
const cake = '6910000080'
/**
 * Member 0 stands for the guests at the till that asks, and consumehangup_id 0 for a cart that is
 * not a held order.
 */
const cartKey = (member_id = 0) => ({ consumehangup_id: 0, member_id })

/**
 * Scans the goods at the given till and builds the sale from the rows that the server returns, so
 * amount and row ids are those it will check. A guest's cart belongs to the session, so the same
 * till has to pay for it.
 */
async function cartOf(member = 0, till = call, codes = [cake]) {
  for (const bar_code of codes) await till(commonConsume.addShoppingCart, { bar_code, ...cartKey(member) })
  const rows = (await till(commonConsume.getShoppingCartList, cartKey(member))).data
  const amount = rows.reduce((sum, { chud_totalPrice }) => sum + Number(chud_totalPrice), 0)
  return { rows, sale: { scene: 'consume', amount, member, payload: { goodsData: rows.map(({ id }) => id), consumehangup_id: 0 } } }
}

const heldOrders = async () => (await call(commonConsume.getHangUpList, { member_id: 0, page: 1, pSize: 10 })).data.list

test.each([
  ['at once', '1', 0],
  ['when she confirms', '2222', 3],
])('a code that pays %s is billed without the till, whose request gets the receipt', async (_, payCode, inquiries) => {
  const { buffer_id, ask } = await charge(quick(12), payCode)
  for (let count = 0; count < inquiries; count++) await ask()
  // Read before the till asks for its receipt, which shows that the payment alone has made the
  // bill.
  const bill = newestBill()
  expect(bill).toMatchObject({ real: 12 })
  expect(receiptOf(await call(quickConsume.quickSetData, paid(buffer_id)))).toContain(`单据号 : ${bill.code}`)
  expect(newestBill()).toEqual(bill)
})

test('a payment stands though its bill could not be made, until the till asks for that, however late', async () => {
  const failure = vi.spyOn(console, 'error').mockReturnValue()
  const before = newestBill()
  // Lets the payment succeed and the bill fail: inserting a document that belongs to a snapshot is
  // aborted.
  server.db.sql.run`CREATE TRIGGER broken BEFORE INSERT ON documents WHEN new.snapshot IS NOT NULL BEGIN SELECT raise(ABORT, 'broken'); END`
  const { answer, buffer_id } = await charge((await cartOf(2)).sale, '1')
  server.db.sql.run`DROP TRIGGER broken`
  // The till still hears of success, since the money is taken. The failure is logged once, and no
  // new bill exists.
  expect([answer.code, failure.mock.calls.length, newestBill()]).toEqual([200, 1, before])
  // Others have paid since then, and what they had in their carts is forgotten by now.
  await charge(quick(12), '1')
  // A due time of one second after 1970 is long past, so the snapshots are ripe for removal. The
  // one that is paid but not billed has to outlast that.
  server.db.sql.run`UPDATE snapshots SET due = 1`
  expect((await call(commonConsume.addinvoice, paid(buffer_id))).code).toBe(200)
  failure.mockRestore()
})

describe('while a charge is undecided,', () => {
  test('a cart is neither sold again nor changed, at whichever till, and on one bill in the end', async () => {
    // Two different goods make two rows, so that taking out one row and emptying the whole cart
    // are tried separately.
    const { rows, sale } = await cartOf(2, call, [cake, '6910000070'])
    const { buffer_id, send } = await charge(sale, hanging)
    for (const till of [call, other]) {
      expect((await settle(till, sale)).message).toMatch(/重复收款/)
      expect((await till(commonConsume.delData, { buff_id: rows[0]!.id })).message).toMatch(/重复收款/)
      expect((await till(commonConsume.delData, cartKey(2))).message).toMatch(/重复收款/)
    }
    // She pays in cash instead: the same sale, and her code can't be charged any more.
    expect((await settle(call, sale, inCash, { buffer_id })).data).toEqual({ id: buffer_id })
    expect((await call(commonConsume.addinvoice, paid(buffer_id))).code).toBe(200)
    expect((await send('1')).code).toBe(400)
    // One order, and closed: the late code was refused before a second one was written.
    expect(server.db.sql.all`SELECT state FROM pay_orders WHERE snapshot = ${buffer_id}`).toEqual([{ state: 'closed' }])
    expect((await call(commonConsume.getShoppingCartList, cartKey(2))).data).toEqual([])
  })

  test('stored value and coupon of the sale are spent by nobody else, but are there when it is paid anew', async () => {
    const { money } = server.db.sql.get`SELECT money / 100.0 money FROM members WHERE id = ${member}`! as { money: number }
    // With the id of an unfinished sale, the checkout leaves out what that sale itself holds; 0
    // means a new sale, for which it counts.
    const offered = async (paidAnew: Id = 0) => {
      const { data } = await call(components.checkout, { member_id: member, consumeType: 'quickConsume', return_param: {}, paidAnew })
      return [data.memberInfo!.mem_memberMoneyCount, data.other_settle_config!.couponList!.length]
    }
    const before = await offered()
    // The amount is 15 above her stored value, so that all of it is used and something is still
    // left for the code after the coupon.
    const { buffer_id } = await charge(quick(money + 15), hanging, (checkout) => by('rechargePay')(chooseCoupon(checkout, checkout.couponList[0]!)))
    expect((await call(deductMoney.setData, { member_id: member, sc_rechargePaymentCount: String(money) })).message).toMatch(/还没有完成/)
    // A new sale finds no stored value and one coupon fewer, while the sale taken up again finds
    // everything as before.
    expect([await offered(), await offered(buffer_id)]).toEqual([[0, Number(before[1]) - 1], before])
    expect((await call(components.giveUp, { buffer_id })).code).toBe(200)
    // Giving up frees what was held at once, without waiting for the time to run out.
    expect(await offered()).toEqual(before)
  })

  test('the fuel is not sold again, and the pump serves the next customer', async () => {
    const [gun] = (await call(oil.getOilGun, undefined)).data
    // Sets what the pump shows and returns the sale that matches it, as the server compares the
    // two.
    const fill = async (amount: number): Promise<Sale> => {
      await call(oil.setData, { id: gun!.id, og_currentStatus: 1, og_currentMoney: amount })
      return { scene: 'oilConsume', amount, payload: { hiddenOilGun: gun!.id, handleMoneyCount: amount } }
    }
    const sale = await fill(200)
    const { buffer_id } = await charge(sale, hanging)
    expect((await settle(call, sale)).message).toMatch(/重复收款/)
    // Same pump but another amount, so this is the next customer's fuel and not the 200 that are
    // still being charged.
    expect((await settle(call, await fill(80))).code).toBe(200)
    // The first one is back with cash, and the pump goes on showing what the next one owes.
    expect((await settle(call, sale, inCash, { buffer_id })).code).toBe(200)
    expect((await call(oil.quickSetData, paid(buffer_id))).code).toBe(200)
    // Billing the 200 must not reset the pump, or the 80 of the next customer would be lost.
    expect((await call(oil.getOilGun, undefined)).data[0]).toMatchObject({ og_currentMoney: 80 })
  })

  test('a guest\'s goods can be held for later, and are still those of her sale', async () => {
    const { rows, sale } = await cartOf()
    const { buffer_id } = await charge(sale, hanging)
    // Holding the goods changes the owner of the rows but not their ids, and by those ids the
    // snapshot still finds them.
    await call(commonConsume.addhang, { member_id: 0, chu_memberName: '', chu_memberCardNum: '', chu_hangUpNote: '', buffer_data: rows.map(({ id }) => id) })
    expect((await call(commonConsume.delhang, { id: (await heldOrders())[0]!.id })).message).toMatch(/重复收款/)
    expect((await settle(call, sale, inCash, { buffer_id })).code).toBe(200)
    expect((await call(commonConsume.addinvoice, paid(buffer_id))).code).toBe(200)
    // The billed rows are deleted, and a held order without rows is no longer listed.
    expect(await heldOrders()).toEqual([])
  })
})

test('charge and hold end together', async () => {
  const { ask } = await charge(quick(510), hanging, by('rechargePay'))
  const deduct = async () => (await call(deductMoney.setData, { member_id: member, sc_rechargePaymentCount: '1' })).code
  const start = Date.now()
  // Fakes the date alone, so that real timers go on running and the awaited calls can finish.
  vi.useFakeTimers({ now: start + 290_000, toFake: ['Date'] })
  // After 290 seconds the code is still undecided, which is answered with 100, and her stored
  // value is still held. At 301 the charge is closed and 1 can be deducted: if the hold ended
  // first, the same money could be spent twice.
  expect([(await ask()).code, await deduct()]).toEqual([100, 400])
  vi.setSystemTime(start + 301_000)
  expect([(await ask()).message, await deduct()]).toEqual(['该笔付款已关闭，请重新收款', 200])
})

test('a sale that her code has paid after all takes no other payment', async () => {
  const { buffer_id, ask } = await charge(quick(20), '2222')
  for (let count = 0; count < 3; count++) await ask()
  // Paying in cash and giving up get the same answer, with the number of the bill that exists
  // already.
  const refused = { code: components.ALREADY_PAID, message: `顾客已经付款，单据${newestBill().code}已生成` }
  expect(await settle(call, quick(20), inCash, { buffer_id })).toMatchObject(refused)
  expect(await call(components.giveUp, { buffer_id })).toMatchObject(refused)
})

test('a sale that was given up is neither charged nor billed by a request that comes late', async () => {
  const { buffer_id, send } = await charge(quick(20), hanging)
  // Settled in cash but not booked, so that a late booking is tried as well as a late code.
  const inHand = (await settle(call, quick(20), inCash)).data.id
  for (const id of [buffer_id, inHand]) expect((await call(components.giveUp, { buffer_id: id })).code).toBe(200)
  const before = newestBill()
  const givenUp = { code: 400, message: '这笔收款已放弃，请重新结账' }
  expect([await send('1'), await call(quickConsume.quickSetData, paid(inHand))]).toMatchObject([givenUp, givenUp])
  expect(newestBill()).toEqual(before)
})

test('no code is charged for what is gone by then', async () => {
  const { sale } = await cartOf(2)
  let entry
  // Keeps the chosen checkout for its amount, while the code itself is not sent yet.
  const { data } = await settle(call, sale, (checkout) => (entry = by()(checkout)))
  // The hold has to run out first, or the other till could not empty the cart.
  vi.useFakeTimers({ now: Date.now() + 301_000, toFake: ['Date'] })
  await other(commonConsume.delData, cartKey(2))
  // The cart is checked again before the code is charged, so nobody pays for goods that are no
  // longer there.
  const { code, message } = await call(components.scan, { payKey: 'wxPay', auth_code: '1', total_fee: payCodeEntry(entry!)!.value, sc_consumeType: 'consume', buffer_id: data.id })
  expect([code, message]).toEqual([components.SALE_CHANGED, '购物车已变化，请核对后重新结账'])
})

test('what two windows of one till were paid for is on one bill, which the second payment is told of', async () => {
  const { sale } = await cartOf(2)
  // One till may settle the same cart twice, as when its page was reloaded. Both snapshots can be
  // booked until one of them is.
  const [first, second] = [await settle(call, sale), await settle(call, sale)]
  expect((await call(commonConsume.addinvoice, paid(first.data.id))).code).toBe(200)
  expect((await call(commonConsume.addinvoice, paid(second.data.id))).message).toBe(`这些商品已在单据${newestBill().code}结账，请勿重复收款`)
})

test('a sale taken up again after another till has sold its goods names the bill', async () => {
  const { sale } = await cartOf(2)
  const { buffer_id } = await charge(sale, hanging)
  vi.useFakeTimers({ now: Date.now() + 301_000, toFake: ['Date'] })
  // After 301 seconds the goods are free for the other till, which sells them and makes the bill
  // named below.
  expect((await other(commonConsume.addinvoice, paid((await settle(other, sale)).data.id))).code).toBe(200)
  expect((await settle(call, sale, inCash, { buffer_id })).message).toBe(`这些商品已在单据${newestBill().code}结账，请勿重复收款`)
})

test('minutes are used up once, also while the payment of the rest is only promised', async () => {
  const { db } = server
  // A card of 20 minutes that ends in 2038, so it does not expire while the tests run.
  const room = { unit: 'minute' as const, goods: 1, name: '包厢', amount: 20, price: 1, ends: 2 ** 31 }
  db.transaction(() => {
    const ledger = tillLedger(db, 1)
    ledger.book({ kind: 'addDuration', member: ledger.member(3), cards: [room] })
  })
  const cards = async () => (await call(deductDuration.getListData, { mId: 3 })).data.filter(({ mtr_goods_name }) => mtr_goods_name === room.name)
  const [card] = await cards()
  // Asks for 50 minutes where the card holds 20. The 30 that are missing are the amount of the
  // sale, at a price of 1 each.
  const deductTimeList = [{ ...card!, mtr_deduct_duration: 50 }]
  await charge({ scene: 'addDuration', amount: 30, member: 3, payload: { deductTimeList } }, promised)
  // The bill is there in state 4, and the card has left the list though the money is still to
  // come. Otherwise its minutes could be used twice.
  expect([newestBill().state, await cards()]).toEqual([4, []])
})

test('a guest\'s goods are among the held orders when the cashier has signed out', async () => {
  // Signs in a till of its own, because signing out ends the session that the other tests go on
  // using.
  const till = await signIn(server)
  await cartOf(0, till)
  // While the cashier is signed in, the cart is still open at her till and not among the held
  // orders.
  expect(await heldOrders()).toEqual([])
  await till(jwt.logout, undefined)
  expect(await heldOrders()).toMatchObject([{ chu_memberName: '非会员', chu_hangUpNote: '退出登录时还没有结账', detail: [{ chud_consumeNumber: 1 }] }])
})
