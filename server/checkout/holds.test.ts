import { describe, expect, test, vi } from 'vitest'
import type { Sale } from '#shared/checkout.ts'
import { addCash, addPayment, chooseCoupon, stillDue } from '#shared/settlement.ts'
import * as commonConsume from '#store/commonConsume.ts'
import * as components from '#store/components.ts'
import * as deductMoney from '#store/deductMoney.ts'
import * as deductPoint from '#store/deductPoint.ts'
import * as quickConsume from '#store/quickConsume.ts'
import * as oil from '#store/serviceOilconsume.ts'
import { paid, settle, signIn } from '../testing.ts'
import { openTestShop, receiptOf } from '../testShop.ts'

const { server, call } = await openTestShop()
const other = await signIn(server)

const member = 1
const quick = (amount: number): Sale => ({ scene: 'quickConsume', amount, member, payload: { consumeAmount: amount } })
const book = ({ data }: { data: { id: unknown } }, till = call) => till(quickConsume.quickSetData, paid(data.id))

/** As much as possible by other means, the rest in cash. */
const payWith = (...keys: string[]) => (checkout: Parameters<typeof addCash>[0]) => {
  const partly = keys.reduce((now, key) => addPayment(now, now.paymentMethodData.find((method) => method.key === key)!), checkout)
  return addCash(partly, stillDue(partly))
}

describe('is paid for at one till only:', () => {
  test('a member\'s cart', async () => {
    const cart = { consumehangup_id: 0, member_id: 2 }
    await call(commonConsume.addShoppingCart, { bar_code: '6910000080', ...cart })
    const [row] = (await other(commonConsume.getShoppingCartList, cart)).data
    const sale = { scene: 'consume', amount: 6, member: 2, payload: { goodsData: [row!.id] } }
    const first = await settle(call, sale)
    expect((await settle(other, sale)).message).toMatch(/重复收款/)
    expect((await other(commonConsume.addShoppingCart, { bar_code: '6910000080', ...cart })).message).toMatch(/重复收款/)
    expect((await settle(call, sale)).code).toBe(200)
    expect((await call(commonConsume.addinvoice, paid(first.data.id))).code).toBe(200)
    expect((await settle(other, sale)).message).toMatch(/购物车已变化/)
  })

  test('the fuel that a pump shows', async () => {
    const [gun] = (await call(oil.getOilGun, undefined)).data
    await call(oil.setData, { id: gun!.id, og_currentStatus: 1, og_currentMoney: 200 })
    const sale = { scene: 'oilConsume', amount: 200, payload: { hiddenOilGun: gun!.id, handleMoneyCount: 200 } }
    expect((await settle(call, sale)).code).toBe(200)
    expect((await settle(other, sale)).message).toMatch(/重复收款/)
  })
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
    expect(await offered()).toEqual([500, 2000, 2])
    expect((await pay()).code).toBe(200)
    expect(await offered()).toEqual([0, 1000, 1])
    expect([await deduct('1'), await deduct('501')]).toEqual(['该会员正在另一台收银机付款，请稍后再试', '储值余额不足'])
    expect((await other(deductPoint.setPointsData, { member_id: member, type: 2, pointInput: 1001 })).message).toMatch(/另一台收银机/)
    vi.useFakeTimers({ now: Date.now() + 301_000, toFake: ['Date'] })
    expect(await offered()).toEqual([500, 2000, 2])
  })

  test('is the shop\'s loss when it is gone in spite of that: whoever has paid gets her bill', async () => {
    const [mixed, unpaid] = [await pay(), await settle(call, quick(400), payWith('rechargePay'))]
    vi.useFakeTimers({ now: Date.now() + 301_000, toFake: ['Date'] })
    await other(deductPoint.setPointsData, { member_id: member, type: 2, pointInput: 1900 })
    expect((await book(await settle(other, quick(405), (checkout) => payWith('rechargePay')(chooseCoupon(checkout, checkout.couponList[0]!))), other)).code).toBe(200)
    expect((await book(unpaid)).message).toBe('储值余额不足')
    expect(receiptOf(await book(mixed))).toEqual(expect.arrayContaining([
      '应付 ¥600.00', '优惠券 -¥5.00', '抹零 -¥405.00', '实付 ¥190.00', '现金支付 ¥85.00', '储值支付 ¥100.00', '积分支付 ¥5.00',
      '备注：储值或积分不足，少收405 优惠券已在别处使用或过期',
    ]))
    // She earns by what she has paid: 185 of her own money, and 190 with the points.
    const gained = server.db.sql.all`SELECT note, amount / 100.0 amount FROM changes WHERE bill = (SELECT max(id) FROM documents) AND amount > 0 ORDER BY id`
    expect(gained).toEqual([{ note: '消费赠送', amount: 185 }, { note: '', amount: 190 }])
  })
})
