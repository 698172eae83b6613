/*
 * Tests how a sale that is settled but not booked keeps its goods, stored value, points and
 * coupons from being used at another till, and what the bill says when they are gone all the same.
 * settle stores the sale, and an operation such as quickSetData later books it by its id. Between
 * the two, the tests act from a second till or move the clock 301 seconds on, when the hold has
 * ended. The shop is shared and balances carry over, so the order of the tests matters.
 */
import { describe, expect, test, vi } from 'vitest'
import { openCheckout, type Sale } from '#shared/checkout.ts'
import { addCash, addPayment, chooseCoupon, purseOf, receive, stillDue, useMainCard } from '#shared/settlement.ts'
import * as commonConsume from '#store/commonConsume.ts'
import * as components from '#store/components.ts'
import type { PaymentResult } from '#store/components.ts'
import * as deductMoney from '#store/deductMoney.ts'
import * as deductPoint from '#store/deductPoint.ts'
import type { Printable } from '#store/invoice.ts'
import { change } from '#store/operation.ts'
import * as quickConsume from '#store/quickConsume.ts'
import * as oil from '#store/serviceOilconsume.ts'
import { eraseMember } from '../areas/members/members.ts'
import { refuse } from '../kit/refuse.ts'
import { paid, settle, signIn, tillLedger } from '../testing.ts'
import { openTestShop, receiptOf } from '../testShop.ts'
import { whoLends } from './mainCards.ts'
import { sell } from './sell.ts'

// A mall's exchange at the counter, for ¥3, 5 of her stored value and 100 points.
const exchanged = { goods: 1, name: '茶杯', quantity: 1, moved: 0, listPrice: 3, price: 3, total: 3 }
const exchange = change<Partial<PaymentResult>, Printable>('test/exchange')
// moved is 0, so nothing is taken from the shelf. What stands under also is owed in stored value
// and points on top of the 3 that are due.
sell('jfmall', { sale: () => ({ due: 3, also: { money: 5, points: 100 }, lines: [exchanged] }) }, exchange)

// A table whose last cake is sold at the till, and which is cleared while its guests pay.
const eaten = change<Partial<PaymentResult>, Printable>('test/eaten')
// Goes wrong in two ways once it is paid for: the shelf has no article 1e6 to take a piece from,
// and booked refuses after the sale. Neither may cost the guests their bill.
sell('fastfood', { sale: () => ({ due: 3, lines: [{ ...exchanged, goods: 1e6, moved: 1 }] }), booked: () => refuse('已清台') }, eaten)

const { server, call } = await openTestShop()
const other = await signIn(server)

const member = 1
const quick = (amount: number): Sale => ({ scene: 'quickConsume', amount, member, payload: { consumeAmount: amount } })
/**
 * Takes the answer of settle as it is, so the two can be nested. The till matters when the sale
 * was settled elsewhere.
 */
const book = ({ data }: { data: { id: unknown } }, till = call) => till(quickConsume.quickSetData, paid(data.id))

/** As much as possible by other means, the rest in cash. */
const payWith = (...keys: string[]) => (checkout: Parameters<typeof addCash>[0]) => {
  // The order of the keys counts: each payment takes as much as it can of what the ones before
  // have left.
  const partly = keys.reduce((now, key) => addPayment(now, now.paymentMethodData.find((method) => method.key === key)!), checkout)
  return addCash(partly, stillDue(partly))
}

/** A till whose checkout was opened before another one took the money. */
const open: Parameters<typeof settle>[0] = (operation, payload) => (Object.is(operation, components.checkout) ? call : other)(operation, payload)

describe('is paid for at one till only:', () => {
  test('a member\'s cart', async () => {
    const cart = { consumehangup_id: 0, member_id: 2 }
    await call(commonConsume.addShoppingCart, { bar_code: '6910000080', ...cart })
    // Read at the other till, as a member's cart is the same at both.
    const [row] = (await other(commonConsume.getShoppingCartList, cart)).data
    const sale = { scene: 'consume', amount: 6, member: 2, payload: { goodsData: [row!.id] } }
    const first = await settle(call, sale)
    // The second of these tills opened its checkout where the sale is being paid, and is refused
    // all the same when it settles.
    for (const till of [other, open]) expect((await settle(till, sale)).message).toMatch(/重复收款/)
    // What is scanned there meanwhile is for her next bill.
    expect((await other(commonConsume.addShoppingCart, { bar_code: '6910000080', ...cart })).code).toBe(200)
    // The till that holds the sale may settle it again, which makes a second snapshot of the same
    // row.
    expect((await settle(call, sale)).code).toBe(200)
    expect((await call(commonConsume.addinvoice, paid(first.data.id))).code).toBe(200)
    // The paid row has left the cart with its bill, so the sale names an id that is no longer
    // there.
    expect((await settle(other, sale)).message).toMatch(/购物车已变化/)
    // The cake scanned at the other till went into a row of its own, as the first was being paid
    // for.
    expect((await call(commonConsume.getShoppingCartList, cart)).data).toMatchObject([{ chud_consumeNumber: 1 }])
  })

  test('the fuel that a pump shows', async () => {
    const [gun] = (await call(oil.getOilGun, undefined)).data
    await call(oil.setData, { id: gun!.id, og_currentStatus: 1, og_currentMoney: 200 })
    const sale = { scene: 'oilConsume', amount: 200, payload: { hiddenOilGun: gun!.id, handleMoneyCount: 200 } }
    expect((await settle(call, sale)).code).toBe(200)
    for (const till of [other, open]) expect((await settle(till, sale)).message).toMatch(/重复收款/)
  })
})

describe('what comes into a cart while the bill for the same goods is late is still to be paid for:', () => {
  const cart = { consumehangup_id: 0, member_id: 3 }
  const addCake = () => call(commonConsume.addShoppingCart, { bar_code: '6910000080', ...cart })
  // Sets the number in the row that is being paid for, where scanning adds one to it.
  const count = (change: object) => async () => {
    const [row] = (await call(commonConsume.getShoppingCartList, cart)).data
    return call(commonConsume.addShoppingCart, { number_type: 'update', member_id: 3, buffer_id: row!.id, ...change })
  }

  test.each([
    ['scanned', addCake],
    ['counted', count({ chud_consumeNumber: 3 })],
    ['counted at another price', count({ chud_consumeNumber: 3, chud_selling_price: 5 })],
  ])('%s', async (_, add) => {
    // Both go into one row of two pieces, which is what the bill will be for.
    for (let pieces = 0; pieces < 2; pieces++) await addCake()
    const [row] = (await call(commonConsume.getShoppingCartList, cart)).data
    const sale = await settle(call, { scene: 'consume', amount: Number(row!.chud_totalPrice), member: 3, payload: { goodsData: [row!.id] } })
    expect((await add()).code).toBe(200)
    expect((await call(commonConsume.addinvoice, paid(sale.data.id))).code).toBe(200)
    // Each way brings the row to 3 pieces, and the bill takes off the 2 that were paid for: 3 - 2
    // = 1. Deleting the whole row would give the third cake away.
    expect((await call(commonConsume.getShoppingCartList, cart)).data).toMatchObject([{ chud_consumeNumber: 1 }])
    await call(commonConsume.delData, cart)
  })
})

test('what is scanned again after a checkout that was broken off is counted in its row', async () => {
  const cart = { consumehangup_id: 0, member_id: 3 }
  const scanned = () => call(commonConsume.addShoppingCart, { bar_code: '6910000080', ...cart })
  const rows = async () => (await call(commonConsume.getShoppingCartList, cart)).data
  await scanned()
  const [row] = await rows()
  // Settled but never booked, as when the page is closed during payment.
  expect((await settle(call, { scene: 'consume', amount: Number(row!.chud_totalPrice), member: 3, payload: { goodsData: [row!.id] } })).code).toBe(200)
  await scanned()
  // The same till may still add to the row that it holds, so 1 + 1 make 2 and no second row
  // appears.
  expect(await rows()).toMatchObject([{ chud_consumeNumber: 2 }])
  await call(commonConsume.delData, cart)
})

describe('what a member is paying with', () => {
  /** 600 yuan: a coupon of 5, all her stored value, half of her points, and 85 in cash. */
  const pay = () => settle(call, quick(600), (checkout) => payWith('rechargePay', 'pointPay')(chooseCoupon(checkout, checkout.couponList[0]!)))
  const deduct = async (money: string) => (await other(deductMoney.setData, { member_id: member, sc_rechargePaymentCount: money })).message
  const offered = async () => {
    const { memberInfo, other_settle_config } = (await other(components.checkout, { member_id: member, consumeType: 'quickConsume', return_param: {} })).data
    return [memberInfo!.mem_memberMoneyCount, memberInfo!.mem_memberPointsCount, other_settle_config!.couponList!.length]
  }

  test('can\'t be spent at another till, until she has taken too long', async () => {
    // Of 600, the coupon covers 5, stored value 500 and 1000 points another 10, which leaves the
    // 85 in cash.
    expect(await offered()).toEqual([500, 2000, 2])
    expect((await pay()).code).toBe(200)
    expect(await offered()).toEqual([0, 1000, 1])
    // The two refusals differ: 1 is within her balance of 500 and merely held, while 501 is more
    // than she has at all.
    expect([await deduct('1'), await deduct('501')]).toEqual(['该会员有一笔付款还没有完成，请稍后再试', '储值余额不足'])
    // 1000 points are free, so 1001 is the least that touches the held ones.
    expect((await other(deductPoint.setPointsData, { member_id: member, type: 2, pointInput: 1001 })).message).toMatch(/还没有完成/)
    // Her till has lost that sale and begins anew; cash is taken everywhere.
    expect((await pay()).code).toBe(200)
    // For the other till both unfinished sales count, with 1000 points each, so none are left.
    // They use the same coupon, so one is still free.
    expect(await offered()).toEqual([0, 0, 1])
    // Cash alone needs nothing that is held, so it is not refused.
    expect((await settle(other, quick(10))).code).toBe(200)
    vi.useFakeTimers({ now: Date.now() + 301_000, toFake: ['Date'] })
    expect(await offered()).toEqual([500, 2000, 2])
  })

  test('is the shop\'s loss when it is gone in spite of that: whoever has paid gets her bill', async () => {
    // Both are settled while her balance is whole. The first includes cash that has been handed
    // over, the second is stored value alone.
    const [mixed, unpaid] = [await pay(), await settle(call, quick(400), payWith('rechargePay'))]
    vi.useFakeTimers({ now: Date.now() + 301_000, toFake: ['Date'] })
    // Takes 1900 of her 2000 points, which leaves 100.
    await other(deductPoint.setPointsData, { member_id: member, type: 2, pointInput: 1900 })
    // Uses the same coupon and 400 of the 500 stored, and earns her 400 points. She now has 100
    // stored and 500 points.
    expect((await book(await settle(other, quick(405), (checkout) => payWith('rechargePay')(chooseCoupon(checkout, checkout.couponList[0]!))), other)).code).toBe(200)
    // No money has changed hands for this one, so it can simply be refused.
    expect((await book(unpaid)).message).toBe('储值余额不足')
    // The sale wanted 500 stored and 10 in points but finds 100 and 5, so 400 + 5 = 405 are waived
    // and 85 + 100 + 5 = 190 remain. The coupon's 5 are granted again, though it was used
    // elsewhere.
    expect(receiptOf(await book(mixed))).toEqual(expect.arrayContaining([
      '应收金额 : ¥600.00', '优惠券 -¥5.00', '抹零 -¥405.00', '实收金额 : ¥190.00', '现金支付 ¥85.00', '储值支付 ¥100.00', '积分支付 ¥5.00',
      '备注 : 储值或积分不足，少收405 优惠券已在别处使用或过期',
    ]))
    // She earns by what she has paid: 185 of her own money, and 190 with the points.
    const gained = server.db.sql.all`SELECT note, amount / 100.0 amount FROM changes WHERE bill = (SELECT max(id) FROM documents) AND amount > 0 ORDER BY id`
    expect(gained).toEqual([{ note: '消费赠送', amount: 185 }, { note: '', amount: 190 }])
  })

  test('is on her bill, though she was deleted before it was made', async () => {
    const leaving = 3
    // The member given last replaces the one that quick puts in.
    const snapshot = await settle(call, { ...quick(9000), member: leaving }, payWith('rechargePay'))
    eraseMember(server.db, leaving)
    // The bill is made from the snapshot, so it still shows how she paid after she is gone.
    expect(receiptOf(await book(snapshot))).toEqual(expect.arrayContaining(['实收金额 : ¥9000.00', expect.stringContaining('储值支付')]))
  })
})

test('guests pay for what they have eaten, whatever has become of shelf and table', async () => {
  // Silences the log and counts its calls: the refusal of booked must be logged once and not reach
  // the till.
  const failure = vi.spyOn(console, 'error').mockReturnValue()
  const snapshot = await settle(call, { scene: 'fastfood', amount: 3 })
  // The bill carries the full amount, and the piece missing from the shelf becomes a note on it.
  expect(receiptOf(await call(eaten, paid(snapshot.data.id)))).toEqual(expect.arrayContaining(['实收金额 : ¥3.00', '备注 : 库存不足：茶杯缺1']))
  expect(failure).toHaveBeenCalledOnce()
  failure.mockRestore()
})

/** Whoever was paying until now has taken too long, and the member has something to spend again. */
function beginAnew() {
  // Time 0 ends the holds of earlier sales. The recharge then goes through the ledger like a real
  // one, and adds to whatever she has left.
  const { db } = server
  db.sql.run`UPDATE snapshots SET at = 0`
  const ledger = tillLedger(db)
  db.transaction(() => ledger.book({ kind: 'rechargeMoney', member: ledger.member(member), payments: [{ key: 'cashPay', value: 500 }], money: 500, points: 2000 }))
}

test('a price in stored value and points is what the page showed, and can\'t be spent elsewhere', async () => {
  beginAnew()
  const buy = (payload: Sale['payload']) => settle(call, { scene: 'jfmall', amount: 3, member, payload })
  const shown = { usePointsExchangeMoney: 5, usePointsExchangePoint: 100 }
  // The page sends the price that it showed, and 50 points are not the 100 of the sale. The server
  // refuses and does not quietly charge another price.
  expect((await buy({ ...shown, usePointsExchangePoint: 50 })).message).toBe('应付金额已变化，请重新结账')
  const { money, points } = server.db.sql.get`SELECT money / 100.0 money, points / 100.0 points FROM members WHERE id = ${member}`!
  const purse = async () => {
    const { memberInfo } = (await other(components.checkout, { member_id: member, consumeType: 'quickConsume', return_param: {} })).data
    return [memberInfo!.mem_memberMoneyCount, memberInfo!.mem_memberPointsCount]
  }
  const snapshot = await buy(shown)
  // Held for the other till before anything is booked, just like stored value that is chosen as a
  // payment.
  expect(await purse()).toEqual([Number(money) - 5, Number(points) - 100])
  expect(receiptOf(await call(exchange, paid(snapshot.data.id)))).toEqual(expect.arrayContaining(['实收金额 : ¥3.00', '另付储值 5', '另付积分 100', `储值 : ${Number(money) - 5}`]))
  // What the price itself takes is not there to pay with.
  const { data } = await call(components.checkout, { member_id: member, consumeType: 'jfmall', return_param: shown })
  // A scene without rules of its own takes stored value as the till does.
  expect(data.pay_config).toMatchObject({ moneyCashSwitch: '1', moneyCashRatio: '100' })
  // 5 went with the sale booked above, and another 5 are set aside for the price of this one,
  // hence 10 less than at first.
  expect(purseOf(receive(openCheckout({ scene: 'jfmall', amount: 3, member, payload: shown }), data)).balance).toBe(Number(money) - 10)
})

test('a member pays with the card of another as far as that lends her, from two tills at once', async () => {
  beginAnew()
  // Registers a rule for the whole shop: member 2 may use up to 50 of the stored value of member
  // 1, and nobody else is lent anything.
  whoLends(({ id }) => id === 2 ? { from: member, money: 50, points: 0 } : undefined)
  const lent = async () => (await other(components.checkout, { member_id: 2, consumeType: 'quickConsume', return_param: {} })).data.other_settle_config!.zfkMainInfo!.useBalance
  const sale: Sale = { scene: 'quickConsume', amount: 30, member: 2, payload: { consumeAmount: 30 } }
  // The lender's card has to be switched on in the checkout before stored value is added, as it
  // then counts towards what can be paid.
  const pay = () => settle(call, sale, (checkout) => payWith('rechargePay')(useMainCard(checkout, 'zfkUseMainBalanceStatus', 1)))
  const before = Number(server.db.sql.get`SELECT money FROM members WHERE id = ${member}`!.money)
  expect(await lent()).toBe(50)
  const snapshot = await pay()
  // The unfinished sale of 30 counts against the limit at the other till: 50 - 30 = 20.
  expect(await lent()).toBe(20)
  expect((await book(snapshot)).code).toBe(200)
  // The lender pays: 30 are 3000 in the hundredths that are stored.
  expect(server.db.sql.get`SELECT money FROM members WHERE id = ${member}`).toEqual({ money: before - 3000 })
  server.db.sql.run`UPDATE members SET status = 3 WHERE id = ${member}`
  // With status 3 the lender's own card can't be used, so it is not offered to others either.
  expect((await other(components.checkout, { member_id: 2, consumeType: 'quickConsume', return_param: {} })).data.other_settle_config).not.toHaveProperty('zfkMainInfo')
  server.db.sql.run`UPDATE members SET status = 1 WHERE id = ${member}`
  // The payment names who paid while the document stays with who bought, so both can be told from
  // the bill.
  expect(server.db.sql.get`SELECT payer, member FROM payments JOIN documents ON id = document WHERE payer IS NOT NULL`).toEqual({ payer: member, member: 2 })
})
