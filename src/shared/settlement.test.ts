/*
 * Takes checkouts through the steps of settling and checks the payments, reductions, change and
 * refusals that come out. A checkout is opened for a sale, receives the reply with the member and
 * the offers, and then goes through one step after another, each returning a new checkout. The
 * helpers below build these from one member, one rule and one set of settings, so most expected
 * figures follow from the constants at the top. Later tests choose again for a changed sale, and
 * settle a stored snapshot a second time.
 */
import { expect, test } from 'vitest'
import type { HeldCoupon, PayConfig } from '#store/components.ts'
import { formatAmount } from './amount.ts'
import { openCheckout, snapshotOf, type Checkout, type OfferedMethod } from './checkout.ts'
import {
  addCash, addPayment, changePrice, checkAmount, chooseAgain, chooseCoupon, chooseMemberDay, choosePayment, chooseRule, couponText, isOfUse, makeRoomForCash, obstacle,
  payCodeEntry, receive, recount, Refusal, removePayment, round, stillDue, typeAmount, useMainCard,
} from './settlement.ts'

/**
 * Switches and ratios are given partly as text and partly as numbers, and must count the same. Of
 * 1000 points 80 % may be used, and 100 of them make a yuan, so points pay at most 8.
 */
const config = {
  moneyCashSwitch: '1', moneyCashRatio: '100', moneyGivePointSwitch: 1, moneyGivePointRatio: 10,
  pointCashSwitch: '1', pointCashRatio: '80', pointUseCashSwitch: 1, pointUseCashSRatio: 100,
  pointSwitch: 1, pointRatio: 2,
} satisfies PayConfig
const payment = [
  { key: 'cashPay', name: '现金支付' }, { key: 'rechargePay', name: '储值支付' }, { key: 'pointPay', name: '积分支付' },
  { key: 'wxPay', name: '微信支付' }, { key: 'aliPay', name: '支付宝' }, { key: 'card', name: '聚合支付', channel: 'qvpay' },
  { key: 'bank', name: '银行卡' },
]
const member = {
  id: 7, mem_memberCardNum: '8', mem_memberName: '李雷', mem_memberMoneyCount: '100.00', mem_memberPointsCount: '1000',
}
const rule = { id: 1, ic_name: '八折', ic_discount_ratio: 80, ic_integral_ratio: 2 }
const held = (coupon: object) => ({ id: 5, coupon }) as HeldCoupon
/**
 * The main card holds 500, apart from the 100 of stored value that the member has herself.
 */
const reply = (settings: PayConfig = config) => ({
  memberInfo: member, pay_config: settings, payment, discount_rule_config: [rule],
  other_settle_config: { couponList: [held({ cou_type: 1, cou_rebate: 85 })], zfkMainInfo: { useBalance: 500 } },
})

/**
 * The factor by which points given for stored value and on member days are multiplied again.
 */
const units = { consume_base_integralConvert: 3 }

const sale = (amount: number, id = 7) => ({ scene: 'consume', amount, member: id })
/**
 * A sale with id 0 still receives the reply with member 7, so what differs then is the member of
 * the sale and not the reply.
 */
function open(amount: number, { settings = config as PayConfig, id = 7 } = {}) {
  return receive(openCheckout(sale(amount, id), units), reply(settings))
}
/**
 * Adds the payments one after the other, each taking what it can of what the earlier ones left, so
 * the order of the keys matters.
 */
function pay(checkout: Checkout, ...keys: string[]) {
  const method = (key: string) => checkout.paymentMethodData.find((one) => one.key === key) as OfferedMethod
  return keys.reduce((paid, key) => addPayment(paid, method(key)), checkout)
}
const values = (checkout: Checkout) => checkout.nowPaymentMethod.map(({ value }) => value)
/**
 * Returns the refusal, so that a test can look at its message and at `after`, the checkout to go
 * on with. A step that is not refused fails the test.
 */
function refused(step: () => unknown) {
  try {
    step()
  } catch (refusal) {
    if (refusal instanceof Refusal) return refusal
  }
  throw new Error('was not refused')
}

// With a ratio of 50, 50 of the 100 in stored value can be used. A method that nothing is left
// for, or that is switched off, still gets a line, of 0.
test.each([
  { due: 80, settings: { moneyCashRatio: 50 }, keys: ['rechargePay'], lines: [50], rest: 30 },
  { due: 80, settings: {}, keys: ['rechargePay'], lines: [80], rest: 0 },
  { due: 5, settings: {}, keys: ['pointPay'], lines: [5], rest: 0 },
  { due: 20, settings: {}, keys: ['pointPay'], lines: [8], rest: 12 },
  { due: 120, settings: {}, keys: ['pointPay', 'rechargePay', 'wxPay'], lines: [8, 100, 12], rest: 0 },
  { due: 10, settings: {}, keys: ['bank', 'wxPay'], lines: [10, 0], rest: 0 },
  { due: 80, settings: { moneyCashSwitch: 0 }, keys: ['rechargePay'], lines: [0], rest: 80 },
])('$due due, paid by $keys: $lines', ({ due, settings, keys, lines, rest }) => {
  const paid = pay(open(due, { settings: { ...config, ...settings } }), ...keys)
  expect(values(paid)).toEqual(lines)
  expect(stillDue(paid)).toBe(rest)
  expect(obstacle(paid) === undefined).toBe(rest === 0)
})

// Of 50, points pay 8 and stored value 42. That costs 800 points and gives 42 × 10 × 3 = 1260 for
// the stored value and 42 × 2 = 84 for the purchase. Negative ratios must give 0, or paying would
// take points away.
test('figures for points and stored value follow the payments, also when these go again', () => {
  const paid = pay(open(50), 'pointPay', 'rechargePay')
  const figures = ({ useDiscountPoint, totalAvailableAmount, useDiscountMoney, useMoneyGivePoint, consumeGivePoint }: Checkout) =>
    [useDiscountPoint, totalAvailableAmount, useDiscountMoney, useMoneyGivePoint, consumeGivePoint]
  expect(figures(paid)).toEqual([800, 800, 42, 1260, 84])
  expect(figures(removePayment(removePayment(paid, 'pointPay'), 'rechargePay'))).toEqual([0, 0, 0, 0, 0])
  expect(figures(round(paid, 'fen'))).toEqual([0, 0, 0, 0, 0])
  const senseless = { ...config, moneyGivePointRatio: -10, pointRatio: -2 }
  expect(figures(pay(open(50, { settings: senseless }), 'rechargePay'))).toEqual([0, 0, 50, 0, 0])
})

// 20 points at 3 a yuan are worth 6.67 after rounding. Multiplied back that would be 20.01 points,
// more than the member has, so 20 are spent. In the second case 99.5 % of 571 is 568.145, but
// 378.76 yuan cost 568.14.
test.each([
  [20, 100, 3, 6.67, 20],
  [571, 99.5, 1.5, 378.76, 568.14],
])('%s points, of which %s %% may pay at %s a yuan, are worth %s', (points, pointCashRatio, pointUseCashSRatio, worth, spent) => {
  const settings = { ...config, pointCashRatio, pointUseCashSRatio }
  const paid = pay({ ...open(500, { settings }), memberInfo: { ...member, mem_memberPointsCount: points } }, 'pointPay')
  expect([values(paid), paid.useDiscountPoint]).toEqual([[worth], spent])
})

test('without a member neither stored value nor points can pay', () => {
  const usable = open(10, { id: 0 }).paymentMethodData.filter(({ show_status }) => show_status).map(({ key }) => key)
  expect(usable).toEqual(['cashPay', 'wxPay', 'aliPay', 'card', 'bank'])
})

// In the first case the bank pays 20 of 50, so cash covers 30 of the 100 received and 70 go back.
// A negative amount counts as nothing received.
test.each([
  { due: 50, first: 20, received: 100, cash: 30, change: 70, rest: 0 },
  { due: 50, first: 20, received: 10, cash: 10, change: 0, rest: 20 },
  { due: 50, first: 0, received: '50.00', cash: 50, change: 0, rest: 0 },
  { due: 50, first: 0, received: -5, cash: 0, change: 0, rest: 50 },
])('cash: $due due, $first paid otherwise, $received received', ({ due, first, received, cash, change, rest }) => {
  const paid = addCash(first ? typeAmount(pay(open(due), 'bank'), 'bank', first) : open(due), received)
  expect([values(paid).at(-1), paid.sc_change_amount, stillDue(paid)]).toEqual([cash, change, rest])
  // The amount received replaces an earlier one and is not added to it.
  expect(addCash(paid, received)).toEqual(paid)
  expect(removePayment(paid, 'cashPay').sc_change_amount).toBe(0)
})

// In the first case the 20 by bank give way and the 40 of stored value stay. In the second `wxPay`
// holds 0, so removing it makes no room, and the bank's 60 must go too. Cash of 50 then leaves 10
// to pay. Choosing again must keep the order of the lines, since that order decides which gives
// way.
test('cash takes the place of what was chosen last when all is paid, and of no more than that', () => {
  const take = (checkout: Checkout, received: number) => addCash(makeRoomForCash(checkout), received)
  const lines = ({ nowPaymentMethod }: Checkout) => nowPaymentMethod.map(({ key, value }) => [key, value])
  const split = take(pay(typeAmount(pay(open(60), 'rechargePay'), 'rechargePay', 40), 'bank'), 50)
  expect([lines(split), split.sc_change_amount]).toEqual([[['rechargePay', 40], ['cashPay', 20]], 30])
  const instead = take(pay(open(60), 'bank', 'wxPay'), 50)
  expect([lines(instead), stillDue(instead)]).toEqual([[['cashPay', 50]], 10])
  const resumed = take(chooseAgain(pay(typeAmount(pay(open(60), 'bank'), 'bank', 40), 'wxPay'), sale(60), reply(), units), 50)
  expect([lines(resumed), resumed.sc_change_amount]).toEqual([[['bank', 40], ['cashPay', 20]], 30])
  expect(refused(() => makeRoomForCash(open(0))).message).toBe('没有需要支付的金额')
})

// For 120, stored value pays 100 and the bank 20; `wxPay` then replaces the bank and leaves the
// stored value alone. In the fourth case points push out `wxPay`, pay their 8, and `wxPay` comes
// back for the other 42.
test.each([
  { due: 8, keys: ['rechargePay', 'bank'], lines: { bank: 8 } },
  { due: 120, keys: ['rechargePay', 'bank', 'wxPay'], lines: { rechargePay: 100, wxPay: 20 } },
  { due: 50, keys: ['wxPay', 'aliPay'], lines: { aliPay: 50 } },
  { due: 50, keys: ['wxPay', 'pointPay', 'wxPay'], lines: { pointPay: 8, wxPay: 42 } },
  { due: 0, keys: ['wxPay'], lines: { wxPay: 0 } },
])('who taps $keys for $due pays as was tapped last', ({ due, keys, lines }) => {
  const paid = keys.reduce((now, key) => choosePayment(now, now.paymentMethodData.find((one) => one.key === key)!), open(due))
  expect(Object.fromEntries(paid.nowPaymentMethod.map(({ key, value }) => [key, value]))).toEqual(lines)
})

// Walks through 500 checkouts of 12 random steps each. After each step the cash line and the
// change must add up to what was received, and no change may be given while something is still
// due.
test('whatever is tapped in whatever order, cash pays its part, and only the rest is given back', () => {
  let seed = 1
  // A fixed seed gives the same walks in each run, so a failure can be repeated. The products stay
  // far below 2^53 and are therefore exact.
  const dice = (sides: number) => (seed = (seed * 48_271) % 2_147_483_647) % sides
  for (let round = 0; round < 500; round++) {
    // Points alone can pay 8. For 130.5, points and stored value together reach 108, so another
    // method is needed, even after the coupon's 5.
    let now = open(dice(2) ? 8 : 130.5)
    let given = 0
    const steps: string[] = []
    // The steps read `now` when they are called, so one array serves the whole walk.
    const walk: [name: string, step: (amount: number) => Checkout][] = [
      ...['rechargePay', 'pointPay', 'wxPay', 'bank'].flatMap((key): typeof walk => [
        [`tap ${key}`, () => now.nowPaymentMethod.some((entry) => entry.key === key) ? removePayment(now, key) : pay(now, key)],
        [`type ${key}`, (amount) => checkAmount(typeAmount(now, key, amount), key)],
      ]),
      ['cash', (received) => {
        // The earlier cash goes first, since the new amount stands for all that was received.
        // `given` changes after `addCash`, so a refused step leaves it as it was.
        const paid = addCash(makeRoomForCash(removePayment(now, 'cashPay')), received)
        given = received
        expect(values(paid).at(-1), steps.join()).toBeGreaterThan(0)
        return paid
      }],
      ['no cash', () => (given = 0, removePayment(now, 'cashPay'))],
      ['coupon', () => chooseCoupon(now, held({ cou_type: 2, cou_fill: 5, cou_minus: 5 }))],
      ['no coupon', () => chooseCoupon(now, null)],
    ]
    for (let count = 0; count < 12; count++) {
      const [name, step] = walk[dice(walk.length)]!
      const amount = [1, 5, 50, 200][dice(4)]!
      steps.push(`${name} ${amount}`)
      try {
        now = step(amount)
      } catch (refusal) {
        if (!(refusal instanceof Refusal)) throw refusal
        // A refusal does not end the walk: it goes on from the checkout that the refusal carries,
        // which must keep the same rules.
        now = refusal.after
      }
      const cash = now.nowPaymentMethod.find(({ key }) => key === 'cashPay')?.value ?? 0
      expect(now.sc_change_amount + cash, steps.join()).toBe(given)
      if (now.sc_change_amount) expect(stillDue(now), steps.join()).toBeLessThanOrEqual(0)
    }
  }
})

// An amount above what can be used is cut: 80 becomes 50, and 9 in points becomes 8. One above the
// 100 due is refused instead, and its line falls to 0. Typing itself refuses nothing here;
// `checkAmount` does.
test.each([
  ['rechargePay', 80, 50, undefined],
  ['rechargePay', 30, 30, undefined],
  ['rechargePay', 101, 0, '汇总金额大于应付金额'],
  ['pointPay', 9, 8, undefined],
  ['bank', '12.345', 12.35, undefined],
  ['bank', -20, 0, undefined],
  ['bank', '', 0, undefined],
])('typing for %s the amount %s gives %s', (key, typed, value, message) => {
  const typing = typeAmount(pay(open(100, { settings: { ...config, moneyCashRatio: 50 } }), key), key, typed)
  if (message) {
    const refusal = refused(() => checkAmount(typing, key))
    expect([refusal.message, values(refusal.after)]).toEqual([message, [value]])
  } else {
    expect(values(checkAmount(typing, key))).toEqual([value])
  }
})

// The first payment is typed down to 20 so that 30 are still due, and the second is refused for
// its kind and not for want of anything to pay.
test('only one payment is charged by pay code', () => {
  for (const [first, second] of [['wxPay', 'aliPay'], ['wxPay', 'card'], ['card', 'aliPay']]) {
    const paid = typeAmount(pay(open(50), first), first, 20)
    expect(payCodeEntry(paid)).toMatchObject({ key: first, value: 20 })
    expect(refused(() => pay(paid, second)).message).toBe('刷卡支付只能选择一种')
  }
  // The bank has paid all 10, so the line of `wxPay` holds 0 and there is nothing to charge.
  expect(payCodeEntry(pay(open(10), 'bank', 'wxPay'))).toBeUndefined()
})

// `jiao` drops what is below a yuan, `fen` what is below a tenth of one. The payments go, as they
// were made for another amount. Rounding starts from the amount before any rounding, so doing it
// twice changes nothing and `none` brings all of it back.
test.each([
  [10.56, 'jiao', 0.56, 10],
  [10.56, 'fen', 0.06, 10.5],
  [1.15, 'fen', 0.05, 1.1],
  [10, 'jiao', 0, 10],
] as const)('%s rounded by %s', (due, kind, off, real) => {
  const once = round(pay(open(due), 'bank'), kind)
  expect([once.sc_rounding_amount, once.sc_realMoneyCount, once.nowPaymentMethod]).toEqual([off, real, []])
  expect(round(once, kind)).toEqual(once)
  expect(round(once, 'none').sc_realMoneyCount).toBe(due)
})

// The new price takes the place of the earlier rounding: the 10.5 are counted from 100.5, not from
// the rounded 100. After a refusal neither a changed price nor a rounding is left.
test('a changed price', () => {
  const cheaper = changePrice(round(open(100.5), 'jiao'), 90)
  expect([cheaper.sc_rounding_amount, cheaper.sc_realMoneyCount, cheaper.roundingType]).toEqual([10.5, 90, 'yuan'])
  expect(refused(() => changePrice(cheaper, 120)).message).toBe('改价后金额不得大于实付金额')
  expect(refused(() => changePrice(cheaper, -1)).after.sc_rounding_amount).toBe(0)
})

// Points are given for what the rule leaves: 80 × 2 = 160, without the conversion that member days
// use. An empty percentage means no discount, not everything for free.
test.each([
  [80, 2, 20, 160],
  [100, 2, 0, 200],
  [80, 0, 20, 0],
  ['', '', 0, 0],
])('a rule of %s percent with points ratio %s', (ic_discount_ratio, ic_integral_ratio, off, points) => {
  const before = round(pay(open(100), 'bank'), 'jiao')
  const reduced = chooseRule(before, { ...rule, ic_discount_ratio, ic_integral_ratio })
  expect([reduced.sc_rulePaymentCount, reduced.ruleGiveIntegral, reduced.nowPaymentMethod]).toEqual([off, points, []])
  expect(chooseRule(reduced, null)).toMatchObject({ sc_rulePaymentCount: 0, ruleGiveIntegral: 0, sc_realMoneyCount: 100 })
})

// 100 × 2 × 3 = 600 with the device's conversion. One in the reply goes before it, and its 0
// counts as a value, not as missing.
test('a member day gives points by its multiple and the store\'s conversion', () => {
  const day = { id: 1, phr_name: '会员日', phr_discount_proportion: '100.00', phr_integral_multiple: 2 } as never
  expect(chooseMemberDay(open(100), day)).toMatchObject({ hyryxPaymentCount: 0, hyryxGiveIntegral: 600 })
  // The device may not have heard of the newest conversion yet.
  expect(chooseMemberDay(open(100, { settings: { ...config, integralConvert: '5' } }), day).hyryxGiveIntegral).toBe(1000)
  // A store without points.
  expect(chooseMemberDay(open(100, { settings: { ...config, integralConvert: '0' } }), day).hyryxGiveIntegral).toBe(0)
})

// A coupon keeps the payments, unlike a rule or a rounding: the bank line shrinks with what is due
// and grows back when the coupon is taken away. 10.55 at 66 % takes off 3.587, rounded to 3.59. A
// gift takes off 0 but is still recorded as used.
test.each([
  [{ cou_type: 1, cou_rebate: 85 }, 100, 15, 5],
  [{ cou_type: '1', cou_rebate: '66' }, 10.55, 3.59, 5],
  [{ cou_type: 1, cou_rebate: 88.8 }, 1000, 112, 5],
  [{ cou_type: 1, cou_rebate: 50 }, 462.63, 231.32, 5],
  [{ cou_type: 2, cou_fill: '100', cou_minus: '10.00' }, 100, 10, 5],
  [{ cou_type: 3, cou_extra: '送杯子' }, 100, 0, 0],
])('coupon %j on %s due takes off %s', (coupon, due, off, id) => {
  const paid = pay(open(due), 'bank')
  const reduced = chooseCoupon(paid, held(coupon))
  expect([reduced.sc_couponPaymentCount, reduced.useCouponId, values(reduced)]).toEqual([off, id, [formatAmount(due - off)]])
  expect(chooseCoupon(reduced, null)).toEqual(paid)
})

// `goodsAmount` takes the place of the 100 due, both for the minimum and as the limit: a coupon of
// 10 takes off 8, and a minimum of 30 is not met.
test.each([
  [{ cou_type: 1, cou_rebate: 50 }, 8, 4],
  [{ cou_type: 2, cou_fill: 5, cou_minus: 10 }, 8, 8],
  [{ cou_type: 2, cou_fill: 30, cou_minus: 10 }, 8, '本次消费不符合优惠券规则'],
])('coupon %j for goods of %s takes off %s, whatever else is bought', (coupon, goodsAmount, off) => {
  const choose = () => chooseCoupon(open(100), { ...held(coupon), goodsAmount }).sc_couponPaymentCount
  expect(typeof off === 'string' ? refused(choose).message : choose()).toBe(off)
})

// An empty rebate counts as no reduction and not as 100 % off.
test.each([
  [{ cou_type: 1, cou_rebate: 90 }, 0],
  [{ cou_type: 2, cou_fill: 0, cou_minus: 10 }, 0],
  [{ cou_type: 1, cou_rebate: '' }, 100],
])('coupon %j, which takes nothing off %s, is not used up', (coupon, due) => {
  expect([isOfUse(held(coupon), open(due)), refused(() => chooseCoupon(open(due), held(coupon))).after.useCouponId]).toEqual([false, 0])
})

// The coupon takes 10 and the rule 70. The member day would take 70 as well but gets the last 30,
// so nothing is left for the coupon and its id falls back to 0.
test('reductions end at what is due, and a coupon that nothing is left for is kept', () => {
  const day = { id: 1, phr_discount_proportion: '30' } as never
  const withCoupon = chooseCoupon(open(100), held({ cou_type: 2, cou_fill: 50, cou_minus: 10 }))
  const free = chooseMemberDay(chooseRule(withCoupon, { ...rule, ic_discount_ratio: 30 }), day)
  expect(free).toMatchObject({ sc_rulePaymentCount: 70, hyryxPaymentCount: 30, sc_realMoneyCount: 0, useCouponId: 0 })
  expect(obstacle(free)).toBeUndefined()
  // What a changed price leaves is all that a coupon can take off, and the price can be changed again.
  const cheap = chooseCoupon(changePrice(open(100), 5), held({ cou_type: 2, cou_fill: 50, cou_minus: 10 }))
  expect([cheap.sc_realMoneyCount, changePrice(cheap, 80).sc_realMoneyCount]).toEqual([0, 80])
})

// The coupon chosen before does not come back after the refusal: 80 is below the minimum of 100,
// and the checkout goes on without any coupon.
test('a voucher for more than is due is refused and unchosen', () => {
  const reduced = chooseCoupon(open(80), held({ cou_type: 1, cou_rebate: 50 }))
  const refusal = refused(() => chooseCoupon(reduced, held({ cou_type: 2, cou_fill: 100, cou_minus: 10 })))
  expect(refusal.message).toBe('本次消费不符合优惠券规则')
  expect(refusal.after).toMatchObject({ sc_couponPaymentCount: 0, selectCoupon: '' })
})

// Of the 40 received, 30 pay and 10 go back. The coupon lowers the cash part to 20, and the change
// grows to 20. The amount received must therefore be remembered, or removing the coupon could not
// restore the first state.
test('of the cash that was received more is given back for a coupon, and less without it', () => {
  const paid = addCash(typeAmount(pay(open(50), 'bank'), 'bank', 20), 40)
  const reduced = chooseCoupon(paid, held({ cou_type: 2, cou_fill: 50, cou_minus: 10 }))
  expect([values(reduced), reduced.sc_change_amount, stillDue(reduced)]).toEqual([[20, 20], 20, 0])
  expect(chooseCoupon(reduced, null)).toEqual(paid)
  expect(values(chooseCoupon(addCash(pay(open(50), 'bank'), 10), held({ cou_type: 1, cou_rebate: 50 })))).toEqual([25, 0])
})

// Receiving the same reply again must change nothing. A coupon that is gone is dropped, which
// leaves 80. A rule with another percentage is dropped along with the payments, which leaves 100
// less the coupon's 15. Points at 300 a yuan no longer cover the 5, and their payment goes.
test('what is no longer offered as it was chosen is not used', () => {
  const reduced = pay(chooseCoupon(chooseRule(open(100), rule), held({ cou_type: 1, cou_rebate: 85 })), 'bank')
  expect(receive(reduced, reply())).toEqual(reduced)
  expect(receive(reduced, { ...reply(), other_settle_config: {} })).toMatchObject({ useCouponId: 0, sc_realMoneyCount: 80 })
  const dearer = receive(reduced, { ...reply(), discount_rule_config: [{ ...rule, ic_discount_ratio: 90 }] })
  expect(dearer).toMatchObject({ discountRule: '', nowPaymentMethod: [], sc_realMoneyCount: 85 })
  expect(values(receive(pay(open(5), 'pointPay'), reply({ ...config, pointUseCashSRatio: 300 })))).toEqual([])
})

// A smaller balance cuts the payment instead of removing it: 80 becomes 30, and `wxPay` can take
// the other 50. With 60 received in cash, the cash part grows from 20 to 50 and the change falls
// from 40 to 10.
test('what the member has spent at another till meanwhile is still to pay, and of the cash less is given back', () => {
  const poorer = { ...reply(), memberInfo: { ...member, mem_memberMoneyCount: 30 } }
  const paid = pay(open(80), 'rechargePay')
  for (const now of [receive(paid, poorer), chooseAgain(paid, sale(80), poorer, units)]) {
    expect([values(now), values(pay(now, 'wxPay'))]).toEqual([[30], [30, 50]])
  }
  const split = receive(addCash(typeAmount(paid, 'rechargePay', 60), 60), poorer)
  expect([values(split), split.sc_change_amount, obstacle(split)]).toEqual([[30, 50], 10, undefined])
})

// The rule takes 5 and the coupon 10, both of 100, which leaves 85. The changed price takes
// another 0.5, and the points follow the final amount: 84.5 × 2 = 169.
test('reductions are each taken from the amount due', () => {
  let checkout = chooseRule(open(100), { ...rule, ic_discount_ratio: 95 })
  checkout = chooseCoupon(checkout, held({ cou_type: 2, cou_fill: 50, cou_minus: 10 }))
  checkout = changePrice(checkout, 84.5)
  expect([checkout.sc_realMoneyCount, checkout.sc_rounding_amount, checkout.ruleGiveIntegral]).toEqual([84.5, 0.5, 169])
  expect(obstacle(pay(checkout, 'bank'))).toBeUndefined()
})

// A rebate of 66 is the percentage still to pay, written in tenths. Goods of the same name count
// once, and beyond two names the text gives the number of kinds.
test.each([
  [{ cou_type: 1, cou_rebate: 66 }, '6.6折'],
  [{ cou_type: 2, cou_fill: 100, cou_minus: 20 }, '满100减20'],
  [{ cou_type: 3, cou_extra: '送杯子' }, '送杯子'],
  [{ cou_type: 1, cou_rebate: 85, bindProperty: { goodsList: [{ goodsName: '茉莉绿茶', specificationName: '大杯' }] } }, '8.5折，限茉莉绿茶 大杯'],
  [{ cou_type: 1, cou_rebate: 50, bindProperty: { goodsList: ['桂花糕', '桂花糕', '绿豆糕', '核桃酥'].map((goodsName) => ({ goodsName })) } }, '5折，限桂花糕、绿豆糕等3种商品'],
])('coupon %j reads %s', (coupon, text) => {
  expect(couponText(coupon as never)).toBe(text)
})

// Points and stored value that the sale costs are set aside first: of 100 in stored value 40 are
// taken, so 60 can pay towards the 80.
test('what a sale itself costs in points and stored value must be there, and pays for nothing else', () => {
  const buy = (amount: number, payload: object) => receive(openCheckout({ scene: 'jfmall', amount, member: 7, payload: { ...payload } }), reply())
  expect(obstacle(buy(0, { usePointsExchangePoint: '1000' }))).toBeUndefined()
  expect(obstacle(buy(0, { usePointsExchangePoint: 1000.5 }))).toBe('积分不足')
  expect(obstacle(buy(5, { usePointsExchangeMoney: 101 }))).toBe('储值不足')
  expect(values(pay(buy(80, { usePointsExchangeMoney: 40 }), 'rechargePay'))).toEqual([60])
})

// The main card's 500 replace the member's own 100 and are not added to them. When it is switched
// off, the 300 stay as they are and become an obstacle.
test('the main card pays beyond the member\'s own balance, and no longer when it is switched off', () => {
  const paid = pay(useMainCard(open(300), 'zfkUseMainBalanceStatus', 1), 'rechargePay')
  expect([values(paid), obstacle(paid)]).toEqual([[300], undefined])
  expect(obstacle(useMainCard(paid, 'zfkUseMainBalanceStatus', 0))).toBe('储值支付超出可用金额')
  const empty = typeAmount(pay(open(300), 'rechargePay'), 'rechargePay', 0)
  expect(values(useMainCard(empty, 'zfkUseMainBalanceStatus', 1))).toEqual([300])
  // Her own card was chosen first, and has paid as much as it could.
  const shared = useMainCard(pay(open(600), 'rechargePay'), 'zfkUseMainBalanceStatus', 1)
  // A line that holds all that could be used follows the switch: 100, then 500, then 100 again.
  // The 60 typed below that limit stay, while a line of 0 is filled.
  expect([values(shared), values(useMainCard(shared, 'zfkUseMainBalanceStatus', 0))]).toEqual([[500], [100]])
  const typed = typeAmount(pay(open(600), 'rechargePay'), 'rechargePay', 60)
  expect(values(useMainCard(typed, 'zfkUseMainBalanceStatus', 1))).toEqual([60])
})

// The counts guard the shape of the record: a field added to or dropped from a snapshot fails
// here. The plug-in's sale has no member, so stored value pays nothing and `scanCode` takes all
// 99.9.
test('the record keeps its names; that of plug-ins is smaller and charges by its own key', () => {
  const names = Object.keys(snapshotOf(open(1)))
  expect(names).toHaveLength(56)
  const offer = { payment: [...payment, { key: 'scanCode', name: '扫码' }] }
  const plugin = receive(openCheckout({ scene: 'paidreg', amount: '99.9' }, {}, 'plugin'), offer, 'plugin')
  expect(names.filter((name) => !(name in snapshotOf(plugin, 'plugin')))).toHaveLength(12)
  expect(payCodeEntry(pay(plugin, 'rechargePay', 'scanCode'))).toEqual({ key: 'scanCode', name: '扫码', value: 99.9 })
})

// The typed 20 stay, and the bank takes the rest of the newly rounded amount. For 10.5 the stored
// value alone covers the 10, so the bank's line is left out. Cash starts again from the 60
// received: of 50.5 it gives back 9.5, and for 60.5 it leaves 0.5 to pay.
test.each([
  [50.5, [20, 30]],
  [60.5, [20, 40]],
  [10.5, [10]],
])('what was chosen for 50.5 is chosen again for %s', (due, lines) => {
  const before = pay(typeAmount(pay(round(open(50.5), 'jiao'), 'rechargePay'), 'rechargePay', 20), 'bank')
  const again = chooseAgain(before, sale(due), reply(), units)
  expect([values(again), again.roundingType, obstacle(again)]).toEqual([lines, 'jiao', undefined])
  const inCash = chooseAgain(addCash(open(50.5), 60), sale(due), reply(), units)
  expect([values(inCash), inCash.sc_change_amount]).toEqual([[Math.min(due, 60)], Math.max(60 - due, 0)])
})

// The rule takes 20 and the coupon 15 of 100, and 57 in stored value and 8 in points pay the 65.
// The same snapshot must come out of `recount` unchanged.
test('the server settles a snapshot again and sees what does not add up', () => {
  let paid = chooseCoupon(chooseRule(open(100), rule), held({ cou_type: 1, cou_rebate: 85 }))
  paid = pay(typeAmount(pay(round(paid, 'jiao'), 'rechargePay'), 'rechargePay', 57), 'pointPay')
  const snapshot = JSON.parse(JSON.stringify(snapshotOf(paid)))
  const again = (change: object, amount = 100) => recount({ ...snapshot, ...change }, sale(amount), reply(), units)

  expect(snapshotOf(again({}))).toEqual(snapshotOf(paid))
  expect(obstacle(again({}))).toBeUndefined()
  // Each change must meet an obstacle, even where the sum looks right: 75 and -10 make the 65 due,
  // but a negative payment does not count, and 65 in points is more than the 8 they are worth.
  for (const [change, amount] of [
    [{}, 200],
    [{ useCouponId: 6 }],
    [{ discountRule: '' }],
    [{ sc_rulePaymentCount: 99, nowPaymentMethod: [] }],
    [{ nowPaymentMethod: [{ key: 'pointPay', value: 65 }] }],
    [{ sc_rounding_amount: -35, nowPaymentMethod: [{ key: 'bank', value: 100 }] }],
    [{ nowPaymentMethod: [{ key: 'bank', value: 75 }, { key: 'wxPay', value: -10 }] }],
  ] as [object, number?][]) expect(obstacle(again(change, amount)), JSON.stringify(change)).toBeTruthy()
})
