/*
 * Runs calls against one test shop and checks what the checkout offers, what settling accepts and
 * what the receipt says. The tests share that shop's database, so settings and records that one
 * test writes are still there for the next. Rows are also written straight into the database, to
 * set up states that the calls refuse or that arise between two steps of a sale.
 */
import { expect, test } from 'vitest'
import type { Checkout } from '#shared/checkout.ts'
import { addCash, chooseCoupon, chooseRule } from '#shared/settlement.ts'
import { addSet } from '#store/commonSettings.ts'
import * as components from '#store/components.ts'
import * as memberList from '#store/memberList.ts'
import * as quickConsume from '#store/quickConsume.ts'
import { paid, settle } from '../testing.ts'
import { openTestShop, receiptOf } from '../testShop.ts'

const { server: { db }, call } = await openTestShop()

const member = 1
const sale = { scene: 'quickConsume', amount: 100, member, payload: { consumeAmount: 100 } }
const offerIn = async (scene: string) => (await call(components.checkout, { member_id: member, consumeType: scene, return_param: {} })).data.pay_config

test('a member earns points for what she pays, as the store converts money', async () => {
  // A point ratio set for the scene would win over the store's conversion; without one, 100 paid
  // at 3 gives the 300 points expected below.
  db.sql.run`DELETE FROM settings`
  await call(addSet, { consume_base_integralConvert: '3' })
  const { data: { id } } = await settle(call, sale)
  const { data: before } = await call(memberList.getItemData, member)
  expect(receiptOf(await call(quickConsume.quickSetData, paid(id)))).toContain(`积分 : ${Number(before.mem_memberPointsCount) + 300}`)
  expect(await offerIn('oilConsume')).toMatchObject({ pointSwitch: '0' })
})

test('a recharge can\'t be paid with stored value or points, whatever was set before', async () => {
  for (const name of ['moneyCashSwitch', 'pointCashSwitch']) {
    expect((await call(addSet, { [`consume_rechargeMoney_${name}`]: '1' })).message).toBe('会员充值不能用储值或积分支付')
    // The call has just refused this setting, so the row is put in directly, as if it had been
    // stored earlier; the offer must still say '0'.
    db.sql.run`INSERT INTO settings (store, name, value) VALUES (1, ${`consume_rechargeMoney_${name}`}, '1')`
  }
  expect(await offerIn('rechargeMoney')).toMatchObject({ moneyCashSwitch: '0', pointCashSwitch: '0', pointSwitch: '0' })
})

test.each<[string, string, (checkout: Checkout) => Checkout]>([
  ['rule', 'ic_discount_ratio', (checkout) => chooseRule(checkout, checkout.discount_rule_config[0]!)],
  ['coupon', 'cou_minus', (checkout) => chooseCoupon(checkout, checkout.couponList.find(({ coupon }) => Number(coupon.cou_type) === 2)!)],
])('a %s that was changed after it was chosen is chosen again', async (_, field, choose) => {
  // The callback gets the checkout as already loaded, so the choice carries the old worth while
  // the records now hold 7.
  const prepared = await settle(call, sale, (checkout) => {
    db.sql.run`UPDATE records SET data = json_set(data, ${`$.${field}`}, 7) WHERE data ->> ${field} > 0`
    return addCash(choose(checkout), 100)
  })
  expect(prepared.message).toBe('优惠规则已变化，请重新选择')
})
