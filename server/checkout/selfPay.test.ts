/*
 * Runs a member's own payment from offer to bill against one test shop that all the tests share.
 * What one test books is therefore still there for the next, so bills are compared with the last
 * one read before the payment, and amounts of stored value are read afresh.
 */
import { expect, test } from 'vitest'
import { selfPayload, settleSelf, type Choices } from '#shared/selfPay.ts'
import * as components from '#store/components.ts'
import * as memberList from '#store/memberList.ts'
import { openTestShop } from '../testShop.ts'

const { server, call } = await openTestShop()

const scene = 'quickConsume'
const balance = async () => Number((await call(memberList.getItemData, 1)).data.mem_memberMoneyCount)
const lastBill = () => server.db.sql.get`SELECT id, member, due, real FROM bills ORDER BY id DESC`!

/**
 * Settles with the same shared functions and the server's own offer, so the amount sent is one the
 * server can agree with. The forged fields are spread last and replace the computed ones.
 */
async function pay(amount: number, choices: Partial<Choices>, forged: object = {}) {
  const { data: offer } = await call(components.memberCheckoutConfig, { client: 'wechat', sc_consumeType: scene })
  const payload = selfPayload(settleSelf({ scene, amount, payload: { consumeAmount: amount } }, offer, { balance: false, points: false, coupon: null, ...choices }))
  const { key, channel } = offer.payment![0]!
  return call(components.memberPay, { channelType: channel!, channel: key, realMoneyCount: payload.sc_realMoneyCount, sc_consumeType: scene, body: '', return_param: payload, ...forged })
}

test('a member\'s own payment makes her bill when it has come in', async () => {
  const before = lastBill().id
  const order = await pay(100, {})
  expect(order).toMatchObject({ code: 200, data: { config: { package: expect.any(String) } } })
  expect(lastBill().id).toBe(before)
  const ask = () => call(components.verify, { payKey: 'wxPay', order_no: order.data.out_trade_no! })
  // Asking twice must not bill twice: the id below may rise by one only. Bills hold hundredths, so
  // 100 yuan less a tenth is 9000.
  expect([(await ask()).code, (await ask()).code]).toEqual([200, 200])
  expect(lastBill()).toEqual({ id: Number(before) + 1, member: 1, due: 10000, real: 9000 })
})

test('stored value that covers everything needs no other payment', async () => {
  const [before, bill] = [await balance(), lastBill().id]
  const { code, data } = await pay(50, { balance: true })
  expect(code).toBe(100)
  for (let twice = 0; twice < 2; twice++) expect(await call(components.synchronousRunPay, data as never)).toMatchObject({ code: 200 })
  expect([await balance(), lastBill().id]).toEqual([before - 45, Number(bill) + 1])
  // The computed 90 is overwritten with 1 while the payload keeps the settled amounts, and the
  // server answers 400.
  expect((await pay(100, {}, { realMoneyCount: 1 })).code).toBe(400)
})

test('who closes the payment of her app and begins again has her stored value for it', async () => {
  // The second beginning finds the unfinished sale of the same session and scene, so stored value
  // held for the first order counts again.
  const begin = async () => (await pay(600, { balance: true })).data
  const [first, second] = [await begin(), await begin()]
  const ask = async (order_no: string) => (await call(components.verify, { payKey: 'wxPay', order_no })).message
  expect(await ask(first.out_trade_no!)).toBe('该笔付款已关闭，请重新收款')
  expect([await ask(second.out_trade_no!), await balance()]).toEqual(['操作成功', 0])
})
