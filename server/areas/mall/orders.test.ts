/*
 * Takes orders through their states in both malls and checks what each move records, refuses and
 * gives back. Orders are placed and paid by orderedIn, directly on the database, and then moved by
 * the staff's setData. The tests share one shop, so balances are compared before and after rather
 * than with fixed sums. The last two tests follow a price of three parts through bill and receipt,
 * and the hold that a pending order has on its goods.
 */
import { describe, expect, test } from 'vitest'
import { addData } from '#store/goodsManage.ts'
import { getInvoicePrint, getInvoiceView, type Printable } from '#store/invoice.ts'
import { malls, type MallName } from '#store/mall.ts'
import type { Reply } from '#store/operation.ts'
import { openLedger } from '../../ledger/ledger.ts'
import { openTestShop, receiptOf } from '../../testShop.ts'
import { address, orderedIn } from './testing.ts'

const { server: { db }, call } = await openTestShop()
const courier = { jol_courier_number: 'SF1001', jol_courier_company: '顺丰速递' }

const order = (mall: MallName, wanted: Parameters<typeof orderedIn>[2] = {}) => orderedIn(db, mall, wanted).id

describe.each(['jfmall', 'wxmall'] as const)('an order in the %s', (mall) => {
  const { setData, getItem, getData } = malls[mall].orders
  const found = async (text: string) => (await call(getData, { pageIndex: 1, text })).data.list.map(({ id }) => id)

  test('is shipped once, with one waybill', async () => {
    const id = order(mall)
    // A paid order is in state 2, and 4 is reached from 3 only, so confirming can't be skipped.
    expect((await call(setData, { id, state: 4, ...courier })).message).toBe('状态已变化，请刷新后再试')
    expect((await call(setData, { id, state: 3 })).data.jo_state).toBe(3)
    expect((await call(setData, { id, state: 4, jol_courier_number: 'SF1001' })).message).toBe('请填写完整物流信息')
    expect((await call(setData, { id, state: 4, ...courier })).data.jo_state).toBe(4)
    // The order is already in 4, so a second waybill is refused and the first number stays, as the
    // read below shows.
    expect((await call(setData, { id, state: 4, ...courier, jol_courier_number: 'SF2002' })).code).toBe(400)
    // A delivered order is not for the staff to complete; a collected one is, as the next test
    // shows.
    expect((await call(setData, { id, state: 5 })).code).toBe(400)
    const shipped = (await call(getItem, id)).data
    expect(shipped).toMatchObject({ jo_state: 4, orderLogistics: courier, memberAddress: address })
    // The smallest of the three is above zero only if all three steps have been recorded.
    expect(Math.min(shipped.jo_payment_time, shipped.jo_delivery_time, shipped.jo_outbound_time)).toBeGreaterThan(0)
    expect(shipped.jo_success_time).toBe(0)
  })

  test('is found by its whole code and handed over', async () => {
    const id = order(mall, { collected: true })
    const { jo_pickup_code: code, jo_order } = (await call(getItem, id)).data
    // Eight characters of the pickup code find nothing, while the last six of the order number are
    // enough. Other orders could share those six, hence includes instead of an exact list.
    expect([await found(code), await found(code.slice(0, 8)), (await found(jo_order.slice(-6))).includes(id)]).toEqual([[id], [], true])
    // The id exists, but an order is looked up together with its mall.
    expect((await call(malls[mall === 'jfmall' ? 'wxmall' : 'jfmall'].orders.getItem, id)).code).toBe(400)
    const steps = []
    for (const state of [3, 4, 5] as const) {
      await call(setData, { id, state })
      const { jo_state, jo_delivery_time, jo_outbound_time, jo_success_time } = (await call(getItem, id)).data
      steps.push([jo_state, ...[jo_delivery_time, jo_outbound_time, jo_success_time].map(Boolean)])
    }
    // For a collected order 3 records no time, 4 records the delivery time, and 5 records outbound
    // and success at once.
    expect(steps).toEqual([[3, false, false, false], [4, true, false, false], [5, true, true, true]])
  })

  test('gives everything back when it is cancelled', async () => {
    const balances = () => [db.sql.get`SELECT money, points FROM members WHERE id = 1`, db.sql.get`SELECT sum(quantity) pieces FROM stock`]
    const before = balances()
    const id = order(mall)
    // Without this, the comparison after cancelling would also hold for an order that had taken
    // nothing.
    expect(balances()).not.toEqual(before)
    expect((await call(setData, { id, state: 7 })).data.jo_state).toBe(7)
    expect(balances()).toEqual(before)
    expect((await call(setData, { id, state: 7 })).code).toBe(400)
    // An unpaid order is in state 1 and has no bill: it can't be confirmed, and cancelling it
    // leaves nothing to undo.
    const unpaid = order(mall, { paid: false })
    expect((await call(setData, { id: unpaid, state: 3 })).code).toBe(400)
    expect((await call(setData, { id: unpaid, state: 7 })).data.jo_state).toBe(7)
  })
})

test('a price in money, points and stored value is paid whole, and so it comes back', async () => {
  const purse = () => db.sql.get`SELECT money / 100 money, points / 100 points FROM members WHERE id = 1`!
  const { money, points } = purse()
  const id = order('jfmall', { name: '武夷岩茶' })
  // The 26 are 18 for the article and 8 freight; 500 points and 50 of stored value are asked on
  // top of them.
  expect((await call(malls.jfmall.orders.getItem, id)).data).toMatchObject({ jo_money: 26, jo_shipping: 8, jo_point: 500, jo_saving_money: 50 })
  // The 26 are paid by wxPay and don't touch the purse. Members' balances are kept in hundredths,
  // hence the divisions in purse.
  expect(purse()).toEqual({ money: Number(money) - 50, points: Number(points) - 500 })
  const bill = Number(db.sql.get`SELECT bill FROM orders WHERE id = ${id}`!.bill)
  expect((await call(getInvoiceView, { id: bill })).data).toMatchObject({ sc_handleMoneyCount: 26, sc_freight: 8 })
  expect(receiptOf(await call(getInvoicePrint, { id: bill }) as Reply<Printable>)).toEqual(expect.arrayContaining(['  1 × ¥18.00 ¥18.00', '含运费 ¥8.00', '另付积分 500', '另付储值 50']))
  await call(malls.jfmall.orders.setData, { id, state: 7 })
  expect(purse()).toEqual({ money, points })
})

test('goods stay what they are while somebody may cancel her order of them', async () => {
  const id = order('jfmall', { name: '茉莉花茶' })
  const goods = Number(db.sql.get`SELECT id FROM goods WHERE name = '茉莉花茶'`!.id)
  const nothing = { goods, name: '茉莉花茶', quantity: 0, listPrice: 0, price: 0, total: 0 }
  for (const store of [1, 2]) db.transaction(() => openLedger(db, { store, account: { id: 1 }, now: 0 }).book({ kind: 'erpCheck', lines: [nothing] }))
  const specify = async () => (await call(addData, { id: goods, goo_size: 1 })).message
  // The order is in state 2 and its line has no specification. Cancelling would give back goods in
  // that form, so specifications can't be switched on meanwhile.
  expect(await specify()).toBe('商城有茉莉花茶的待确认订单，不能启用商品规格')
  expect((await call(malls.jfmall.orders.setData, { id, state: 7 })).code).toBe(200)
})
