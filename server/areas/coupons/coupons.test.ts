/*
 * Runs the coupon rules against a test shop: sending, checking off by code, paying with coupons at
 * the till, and deleting. Requests go through call, while direct queries on the same database read
 * codes, stock and balances that the tests compare. The shop is shared and nothing is reset
 * between tests, so most make their own coupon, compare before with after, or put back what they
 * changed. One test at the till uses a coupon that the test before it left behind, so the order
 * within that group matters.
 */
import { beforeAll, describe, expect, test, vi } from 'vitest'
import { addCash, chooseCoupon } from '#shared/settlement.ts'
import type { Sale } from '#shared/checkout.ts'
import * as commonConsume from '#store/commonConsume.ts'
import * as components from '#store/components.ts'
import type { HeldCoupon } from '#store/components.ts'
import type { Id } from '#store/operation.ts'
import * as quickConsume from '#store/quickConsume.ts'
import * as qvCoupon from '#store/qvCoupon.ts'
import { couponsToUse } from '../../ledger/coupons.ts'
import { paid, settle, signIn, tillLedger } from '../../testing.ts'
import { openTestShop } from '../../testShop.ts'

/**
 * Opened once for the whole file. Coupons, bills and balances from earlier tests are still there
 * in later ones.
 */
const { server, call } = await openTestShop()
const { db } = server
const [rich, poor] = [1, 2]
const day = 86400
/**
 * Read once when the file loads, so it falls slightly behind the server's clock as the tests run.
 */
const now = Math.floor(Date.now() / 1000)

/** A coupon that can be sent, and be used from now on. */
async function make(coupon: Partial<qvCoupon.Coupon>) {
  // The defaults are what sending asks for: property 7, and a validity that counts from receipt.
  // The overrides come last and win, so a test names only what it is about.
  const { code, message } = await call(qvCoupon.addData, { cou_title: '春茶节', cou_couponProperty: 7, cou_type: 6, cou_give_integral: 50, cou_dateType: 2, cou_startDay: 1, cou_endDay: 3, ...coupon })
  if (code !== 200) throw new Error(message)
  // The highest id is the coupon just added, as long as each make is awaited before another record
  // of this kind is added.
  return db.sql.get`SELECT max(id) id FROM records WHERE kind = 'coupon'`!.id as number
}

const send = (coupon: number, { members = [] as number[], levels = [] as number[] }) => call(qvCoupon.send, {
  // Nothing but their ids counts.
  sendCouponsData: [{ id: coupon, cou_get_limit: 100 } as qvCoupon.Coupon], memberGroup: levels, zcrzGroup: [], memberList: members.map((id) => ({ id }) as never),
})
const codeOf = (coupon: number, member = rich) => String(db.sql.get`SELECT code FROM held_coupons WHERE coupon = ${coupon} AND member = ${member}`!.code)
const stockOf = (coupon: number) => db.sql.get`SELECT data ->> 'cou_quantity' stock FROM records WHERE id = ${coupon}`!.stock
const heldBy = (member: number, coupon: number) => db.sql.all`SELECT code FROM held_coupons WHERE member = ${member} AND coupon = ${coupon}`.length

describe('sending', () => {
  test('gives each member of those named and of their levels one, and no more than she may ever have', async () => {
    const coupon = await make({ cou_get_limit: 2 })
    const level = Number(db.sql.get`SELECT level FROM members WHERE id = ${rich}`!.level)
    // What a rule gave her holds nothing back.
    tillLedger(db, now).book({ kind: 'addPoints', member: { id: rich, card: '', name: '' }, coupons: [coupon] })
    // Rich is named twice and is found by her level as well, yet gets a single coupon from this
    // call. With the one from the rule she holds 2, and poor holds 1.
    const { data } = await send(coupon, { members: [rich, rich, poor], levels: [level] })
    expect(data.left).toBe(0)
    expect([heldBy(rich, coupon), heldBy(poor, coupon)]).toEqual([2, 1])
    await call(qvCoupon.couponCheck, { check: codeOf(coupon, poor) })
    await send(coupon, { members: [poor, rich] })
    // Used coupons still count towards the limit of 2. Poor has used her first and got her second
    // just before, and rich has been sent two besides the one from the rule, so this third sending
    // reaches nobody and is refused.
    expect((await send(coupon, { members: [poor, rich] })).message).toMatch(/限领数量/)
    expect([heldBy(rich, coupon), heldBy(poor, coupon)]).toEqual([3, 2])
  })

  test('leaves out who can\'t use her card', async () => {
    const coupon = await make({})
    db.sql.run`UPDATE members SET status = 3 WHERE id = ${poor}`
    expect((await send(coupon, { members: [rich, poor] })).data).toEqual({ sent: 1, left: 1 })
    // Later tests send to this member again, so her card has to work once more.
    db.sql.run`UPDATE members SET status = 1 WHERE id = ${poor}`
  })

  // Each row changes just what one of the reasons looks at. The ended coupon ran from a day ago
  // until a minute ago, which is still in the right order, so it can be saved and fails only when
  // it is sent.
  test.each<[string, Partial<qvCoupon.Coupon>, RegExp]>([
    ['has ended', { cou_dateType: 1, cou_startTime: now - day, cou_endTime: now - 60 }, /已过有效期/],
    ['is off the shelf', { cou_status: 2 }, /已下架/],
    ['members get otherwise', { cou_couponProperty: 1 }, /不是主动群发/],
  ])('refuses a coupon that %s', async (_, coupon, reason) => {
    expect((await send(await make(coupon), { members: [rich] })).message).toMatch(reason)
  })

  test('refuses nobody', async () => expect((await send(await make({}), {})).code).toBe(400))
})

describe('checking off', () => {
  const check = (code: string) => call(qvCoupon.couponCheck, { check: code })
  const balances = () => db.sql.get`SELECT points, money FROM members WHERE id = ${rich}` as { points: number; money: number }

  // Members' points and money are stored in hundredths, so 50 points show up as 5000 and 12.5 of
  // stored value as 1250. The third kind changes neither balance and is only marked as used.
  test.each([
    ['points', { cou_type: 6, cou_give_integral: '50' }, { points: 5000, money: 0 }],
    ['stored value', { cou_type: 7, cou_give_balance: 12.5 }, { points: 0, money: 1250 }],
    ['what it says', { cou_type: 3, cou_extra: '赠桂花糕' }, { points: 0, money: 0 }],
  ])('gives %s once, and takes it back with its bill', async (_, coupon, given) => {
    const id = await make({ ...coupon, cou_quantity: 10 })
    await send(id, { members: [rich] })
    const code = codeOf(id)
    const before = balances()
    expect((await call(qvCoupon.inquireCoupon, { check: code })).data).toMatchObject({ member: { id: rich }, coupon: { id } })
    expect((await check(code)).code).toBe(200)
    expect(balances()).toEqual({ points: before.points + given.points, money: before.money + given.money })
    // Once used, the code is refused for looking up as well as for checking off. The pattern
    // matches just the end of the message, because the time of use stands in the middle.
    for (const again of [await check(code), await call(qvCoupon.inquireCoupon, { check: code })]) expect(again).toMatchObject({ code: 400, message: expect.stringMatching(/使用$/) })
    expect(stockOf(id)).toBe(9)

    // The newest document is the one that checking off has just booked. Undoing it restores the
    // balances, puts the stock back from 9 to 10, and makes the same code good for another use.
    tillLedger(db, now).undo(Number(db.sql.get`SELECT max(id) id FROM documents`!.id))
    expect([balances(), stockOf(id)]).toEqual([before, 10])
    expect((await check(code)).code).toBe(200)
  })

  test('happens at the till for what takes something off a bill, and only from the first day to the last', async () => {
    // The first is a discount, which can be looked up here but is used up only by paying. The
    // second has fixed dates from tomorrow until the day after.
    const ids = [await make({ cou_type: 1, cou_rebate: 90 }), await make({ cou_dateType: 1, cou_startTime: now + day, cou_endTime: now + 2 * day })]
    for (const id of ids) await send(id, { members: [rich] })
    const [discount, later] = ids.map((id) => codeOf(id))
    expect((await call(qvCoupon.inquireCoupon, { check: discount! })).code).toBe(200)
    expect((await check(discount!)).message).toBe('请在收银时使用')
    expect((await check(later!)).message).toMatch(/起才能使用/)
    // Only Date is replaced, so real timers keep running and the awaited calls can finish. The
    // clock stands exactly at cou_endTime, which shows that the end itself no longer counts as
    // valid.
    vi.useFakeTimers({ now: (now + 2 * day) * 1000, toFake: ['Date'] })
    expect((await check(later!)).message).toMatch(/过期/)
    // The real clock has to return before the next test, or everything given later would be dated
    // two days ahead.
    vi.useRealTimers()
    expect((await check('1')).code).toBe(400)
  })
})

describe('at the till', () => {
  const [cake, crisp] = ['6910000080', '6910000070']
  // Finds the held coupon by the id of its coupon record, which is what make returns, and not by
  // the id of the single issued piece.
  const choose = (coupon: number) => ({ couponList }: { couponList: HeldCoupon[] }) => couponList.find((held) => held.coupon.id === coupon)!
  let sale: Sale
  let goods: { goodsId: number; price: number }

  // Fills rich's cart with one of each goods and builds the sale from the rows the server returns,
  // so that amount and row ids agree with what the checkout will find.
  beforeAll(async () => {
    for (const bar_code of [cake, crisp]) await call(commonConsume.addShoppingCart, { bar_code, consumehangup_id: 0, member_id: rich })
    const rows = (await call(commonConsume.getShoppingCartList, { consumehangup_id: 0, member_id: rich })).data
    const amount = rows.reduce((sum, { chud_totalPrice }) => sum + Number(chud_totalPrice), 0)
    sale = { scene: 'consume', amount, member: rich, payload: { goodsData: rows.map(({ id }) => id), consumehangup_id: 0 } }
    goods = { goodsId: Number(rows[0]!.goods_id), price: Number(rows[0]!.chud_totalPrice) }
  })

  const boundTo = (goodsId: number) => ({ bindProperty: { goodsList: [{ goodsId, specId: 0, goodsName: '', goodsPrice: 0 }] } })
  // Asks the checkout as the given till would, and returns the coupon record ids on offer. Two
  // pieces of the same coupon therefore show up as the same id twice.
  const offered = async ({ member = 0, scene, payload = {} }: Sale, { till = call, paidAnew = 0 as Id } = {}) =>
    (await till(components.checkout, { member_id: member, consumeType: scene, return_param: payload, paidAnew })).data.other_settle_config!.couponList!.map(({ coupon }) => coupon.id)

  test('a coupon for goods takes nothing off the others, and its stock falls with the bill', async () => {
    const half = await make({ cou_type: 1, cou_rebate: 50, cou_quantity: 1, ...boundTo(goods.goodsId) })
    await send(half, { members: [rich] })
    // A quick sale lists no goods, so a coupon bound to one of them has nothing to apply to.
    expect(await offered({ scene: 'quickConsume', amount: 10, member: rich })).not.toContain(half)
    const { data } = await settle(call, sale, (checkout) => {
      const chosen = chooseCoupon(checkout, choose(half)(checkout))
      expect(chosen.sc_couponPaymentCount).toBe(goods.price / 2)
      // Another till sells the last one meanwhile.
      db.sql.run`UPDATE records SET data = json_set(data, '$.cou_quantity', 0) WHERE id = ${half}`
      return addCash(chosen, sale.amount)
    })
    // The stock was set to 0 while the payment was open. The bill still goes through, and the
    // stock stays at 0 instead of falling to -1.
    expect((await call(commonConsume.addinvoice, paid(data.id))).code).toBe(200)
    expect(db.sql.get`SELECT coupon_discount / 100.0 discount FROM documents ORDER BY id DESC`).toEqual({ discount: goods.price / 2 })
    expect(stockOf(half)).toBe(0)
  })

  test('a coupon for the last pieces is still there when they are paid anew at another till', async () => {
    const cart = { consumehangup_id: 0, member_id: rich }
    await call(commonConsume.addShoppingCart, { bar_code: cake, ...cart })
    const [row] = (await call(commonConsume.getShoppingCartList, cart)).data
    // Shelves count in hundredths, so the sum is divided by 100 to get the number of pieces the
    // cart row is then set to.
    const { held: left } = db.sql.get`SELECT sum(quantity) / 100.0 held FROM shelves WHERE store = 1 AND goods = ${row!.goods_id}`!
    await call(commonConsume.addShoppingCart, { ...row!, number_type: 'update', buffer_id: row!.id, ...cart, edited: ['chud_consumeNumber'], chud_consumeNumber: Number(left) })
    const half = await make({ cou_type: 1, cou_rebate: 50, ...boundTo(Number(row!.goods_id)) })
    await send(half, { members: [rich] })
    // The row was read before its quantity was changed, so its total serves as the price of one
    // piece and is multiplied by the number of pieces.
    const last: Sale = { ...sale, amount: Number(row!.chud_totalPrice) * Number(left), payload: { goodsData: [row!.id], consumehangup_id: 0 } }
    const { data } = await settle(call, last, (checkout) => addCash(chooseCoupon(checkout, choose(half)(checkout)), last.amount))
    // The first payment is still open and covers all the pieces. Naming it in paidAnew lets the
    // other till offer the coupon for the same goods nonetheless.
    expect(await offered(last, { till: await signIn(server), paidAnew: data.id })).toContain(half)
    await call(components.giveUp, { buffer_id: data.id })
  })

  test('a coupon that was sent or given by a rule stays good for what it was good for, and as long', async () => {
    const id = await make({ cou_type: 2, cou_fill: 0, cou_minus: 2 })
    await send(id, { members: [rich] })
    tillLedger(db, now).book({ kind: 'addPoints', member: { id: rich, card: '', name: '' }, coupons: [id] })
    // Saving with an id changes the existing coupon: it now applies only to goods 999999 and ends
    // in a minute. Rich got her two before this, poor gets hers after it.
    await call(qvCoupon.addData, { id, ...boundTo(999_999), cou_dateType: 1, cou_startTime: now, cou_endTime: now + 60 })
    await send(id, { members: [poor] })
    // Both of rich's are still offered for a cart without goods 999999, so the terms come from the
    // time of giving and not from the record as it is now.
    expect((await offered(sale)).filter((each) => each === id)).toHaveLength(2)
    const termsOf = async (member?: number) => (await call(qvCoupon.inquireCoupon, { check: codeOf(id, member) })).data.coupon
    expect(Number((await termsOf()).cou_endTime)).toBeGreaterThan(now + 60)
    expect((await termsOf()).bindProperty.goodsList).toEqual([])
    expect(await termsOf(poor)).toMatchObject({ cou_endTime: now + 60, bindProperty: { goodsList: [{ goodsId: 999_999 }] } })
  })

  test('only what takes something off, and may be used today, is offered', async () => {
    const ids = [
      await make({ cou_type: 2, cou_fill: 0, cou_minus: 1 }), await make({ cou_type: 3, cou_extra: '赠茶' }),
      await make({ cou_type: 1, cou_rebate: 90, cou_dateType: 1, cou_startTime: now + 7 * day, cou_endTime: now + 8 * day }),
      await make({ cou_type: 1, cou_rebate: 90, ...boundTo(999_999) }),
    ]
    for (const id of ids) await send(id, { members: [rich] })
    const list = await offered(sale)
    // Only the first is left: the second gives something instead of lowering the bill, the third
    // starts in a week, and the fourth is for goods that aren't in the cart. Topping up a card
    // offers no coupons at all.
    expect(ids.filter((id) => list.includes(id))).toEqual(ids.slice(0, 1))
    expect(await offered({ scene: 'rechargeMoney', amount: 10, member: rich })).toEqual([])
  })

  test('what another till is just paying with is not there to be checked off', async () => {
    // Picks the coupon of type 2 worth 1 that the test before this one sent to rich. It asks for a
    // minute after now, because the coupon was given later than the moment now was read.
    const [held] = couponsToUse(db, rich, now + 60).filter(({ coupon }) => db.sql.get`SELECT 1 FROM records WHERE id = ${coupon} AND data ->> 'cou_type' = 2 AND data ->> 'cou_minus' = 1`)
    const { data } = await settle(call, { scene: 'quickConsume', amount: 20, member: rich, payload: { consumeAmount: 20 } }, (checkout) =>
      addCash(chooseCoupon(checkout, choose(held!.coupon)(checkout)), 20))
    const other = await signIn(server)
    // The payment is open but not finished, which is enough to keep the code from being looked up
    // at another till. The first till can still complete it afterwards.
    expect((await other(qvCoupon.inquireCoupon, { check: codeOf(held!.coupon) })).message).toBe('这张卡券正在另一台收银机使用')
    expect((await call(quickConsume.quickSetData, paid(data.id))).code).toBe(200)
  })
})

test('a coupon is deleted for good only when nobody can use it any more', async () => {
  const id = await make({})
  await send(id, { members: [rich] })
  expect((await call(qvCoupon.delData, [id])).message).toBe('还有会员持有未使用的【春茶节】，不能删除')
  await call(qvCoupon.setStatus, { ids: [id], status: -1 })
  // What was given holds.
  expect((await call(qvCoupon.couponCheck, { check: codeOf(id) })).code).toBe(200)
  // Once the only piece is used, nobody holds an unused one and the same deletion succeeds. The
  // list of what was sent still shows that piece, as used and with its member.
  expect((await call(qvCoupon.delData, [id])).code).toBe(200)
  expect((await call(qvCoupon.getSendLists, { cardId: id })).data.list).toMatchObject([{ cmd_status: 3, member: { id: rich } }])
})
