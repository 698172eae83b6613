/*
 * Checks how far an order has got, which steps are told at its end, and what a list says of it.
 * The objects hold only the fields that the functions read, hence the casts.
 */
import { expect, test } from 'vitest'
import type { MallOrder, MallOrderDetail } from '#store/mall.ts'
import { orderKinds, orderText, stepsOf } from './orders.ts'

const times = { jo_order_time: 1, jo_payment_time: 1, jo_delivery_time: 0, jo_outbound_time: 0, jo_success_time: 0 }

// Packing is done above state 2 for a delivered order but only above 3 for a collected one, so
// state 3 ends with 配货 in the first case and with 付款 in the second.
test.each([
  ['delivered', 1, 3, '下单 付款 配货'],
  ['delivered', 1, 4, '下单 付款 配货 出库'],
  ['collected', 2, 3, '下单 付款'],
  ['collected', 2, 4, '下单 付款 打包'],
  ['collected', 2, 5, '下单 付款 打包 自取 交易成功'],
])('an order that is %s (%i) has in state %i done: %s', (_, jo_type, jo_state, done) => {
  const steps = stepsOf({ ...times, jo_type, jo_state } as MallOrderDetail)
  expect(steps.filter(({ isDone }) => isDone).map(({ title }) => title).join(' ')).toBe(done)
  expect(steps).toHaveLength(5)
})

test('a finished order tells only the steps that have a time, a cancelled one none', () => {
  // Only the first two times are above 0, so state 6 keeps two steps.
  const titles = (jo_state: number) => stepsOf({ ...times, jo_type: 1, jo_state } as MallOrderDetail).map(({ title }) => title)
  expect([titles(6), titles(7), titles(-1)]).toEqual([['下单', '付款'], [], []])
})

test('a list says what was ordered as far as the server tells it', () => {
  const told = (more: Partial<MallOrder>) => orderText({ jo_order: 'D1', jo_type: 1, jo_state: 2, jo_money: 26, ...more } as MallOrder, orderKinds.wxmall).lines
  expect(told({})).toEqual([['', ''], ['另付 ', ''], ['', 'D1']])
  expect(told({ jo_point: 600 })![1]).toEqual(['另付 ', '600积分'])
  // Three of the four lines are named, but the count covers all four: 4 × 2 = 8, with the numbers
  // given as strings.
  const orderDetail = ['茶', '糕', '梅', '酥'].map((goods_name) => ({ goods_name, goods_number: '2' })) as MallOrder['orderDetail']
  expect(told({ orderDetail })![0]).toEqual(['', '茶×2，糕×2，梅×2 等8件'])
})
