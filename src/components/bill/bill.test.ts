/*
 * Checks how a bill is turned into the payments and the sold items that are shown. A stubbed
 * localStorage supplies the ways to pay that the store has opened.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import type { Bill, SoldLine } from '#store/invoice.ts'
import { paymentsOf, soldItems } from './bill.ts'

const openPayment = [
  { name: '现金', channel: 'local', field: 'sc_cashPaymentCount' },
  { name: '微信', channel: 'local', field: 'sc_wechatPaymentCount' },
  { name: '商场卡', channel: 'extend', key: 'mall' },
  { name: '聚合支付', channel: 'qvpay', key: 'all' },
]
beforeEach(() => vi.stubGlobal('localStorage', { getItem: () => JSON.stringify({ openPayment }) }))

/**
 * The text in qv_pay is not JSON, so that channel must count as 0 instead of making the whole bill
 * fail.
 */
const paid = { sc_cashPaymentCount: '20.50', sc_rechargePaymentCount: 30, sc_wechatPaymentCount: '0.00', extend_pay: '[{"key":"mall","value":"5"}]', qv_pay: 'broken' } as Bill

// By default 微信 is dropped for its zero. With allOpen the opened ways come first under the store's
// own names, and 储值支付 follows because no opened way has its field.
test('tells the ways in which a bill was paid', () => {
  const told = (options?: object) => paymentsOf(paid, options).map(({ name, amount }) => `${name} ${amount}`)
  expect(told()).toEqual(['储值支付 30', '现金支付 20.5', '商场卡 5'])
  // One that the store has closed since still took the money.
  expect(told({ allOpen: true })).toEqual(['现金 20.5', '微信 0', '商场卡 5', '聚合支付 0', '储值支付 30'])
})

// The first line holds 4 pieces at 2 to a package, so 2 packages: 2 × 30 is 60, which is 20 below
// the list price of 80. The cost is 2 × 4 + 2 × 2 = 12, or 6 for each.
test('prices a package once for all that it holds', () => {
  const part = { cid_packageId: 7, cid_packageName: '下午茶', cid_packagePrice: 40, cid_sellingPrice: 30, cid_goo_price: 12, cid_cost_price: 2 }
  const items = soldItems([
    { cid_goo_name: '桂花糕', cid_consumeNumber: 4, cid_package_number: 2, ...part },
    { cid_goo_name: '乌龙', cid_specificationName: '中杯', cid_consumeNumber: 2, cid_package_number: 1, ...part },
    { cid_goo_name: '桂花糕', cid_consumeNumber: 3, cid_goo_price: 10, cid_sellingPrice: 8, cid_totalPrice: 24, cid_cost_price: '2.50' },
  ] as SoldLine[])
  expect(items).toMatchObject([
    { name: '[套]下午茶', notes: ['桂花糕 ×4', '乌龙 中杯 ×2'], number: 2, listPrice: 40, subtotal: 60, saved: 20, cost: 12, unitCost: 6 },
    { name: '桂花糕', notes: [], number: 3, listPrice: 10, subtotal: 24, saved: 6, cost: 7.5 },
  ])
})
