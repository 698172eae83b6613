/*
 * Sells fuel through the whole chain: an amount is entered for a gun, priced for a customer,
 * settled at a till and then billed. The tests share one shop and its first gun, whose amount
 * carries over from one test to the next, so each sale begins by entering its own. What counts is
 * the price, the receipt and what is left on the gun.
 */
import { expect, test } from 'vitest'
import { priceFuel } from '#shared/fuel.ts'
import { addCash, changePrice } from '#shared/settlement.ts'
import * as erpNumber from '#store/erpNumber.ts'
import * as memberList from '#store/memberList.ts'
import * as oil from '#store/serviceOilconsume.ts'
import { paid, settle, signIn } from '../../testing.ts'
import { openTestShop, receiptOf } from '../../testShop.ts'

const { server, call } = await openTestShop()
const { db } = server

const [guest, member, van] = [0, 1, 2]
const guns = async () => (await call(oil.getOilGun, undefined)).data
/**
 * Saving raises the gun's og_entry, so the same amount entered twice still counts as two fillings.
 */
const enter = async (og_currentMoney: number) => call(oil.setData, { id: (await guns())[0]!.id, og_currentStatus: 1, og_currentMoney })

/** Prices a gun for a customer and takes her to the checkout. */
async function sell(pumped: number, customer: number) {
  await enter(pumped)
  const [gun] = await guns()
  const { data: price } = await call(oil.getGundata, { id: gun!.id, member_id: customer })
  // fuelSale works out the amount due with the same function, so the till and the server arrive at
  // the same figure.
  const { payable } = priceFuel(pumped, price)
  const sale = { scene: 'oilConsume', amount: payable, member: customer, payload: { hiddenOilGun: gun!.id, handleMoneyCount: pumped } }
  return { price, payable, checkOut: (choose?: Parameters<typeof settle>[2], till = call) => settle(till, sale, choose) }
}

// 200 at the uniform 7.50 makes 26.67 litres. A discounted receipt divides what is payable by the
// litres, so the member's litre reads 193 / 26.67 = 7.24 and not her selling price of 7.20.
test.each([
  ['a guest', guest, { consumeClass: 0, nowPriceTpe: 1 }, 200, '7.50'],
  ['a member', member, { consumeClass: 1, nowPriceTpe: 1, sellingPrice: 7.2 }, 193, '7.24'],
  ['a special vehicle', van, { consumeClass: 2, nowPriceTpe: 2 }, 188, '7.05'],
])('%s pays her own price, and the gun is free for the next one', async (_, customer, price, payable, litre) => {
  const sale = await sell(200, customer)
  expect(sale).toMatchObject({ price: { oilProduct: { op_name: '92#汽油' }, owk_price: 7.5, ...price }, payable })
  const bill = await call(oil.quickSetData, paid((await sale.checkOut()).data.id))
  expect(receiptOf(bill)).toEqual(expect.arrayContaining(['92#汽油 1号枪', `  26.67 × ¥${litre} ¥${payable}.00`, `应收金额 : ¥${payable}.00`]))
  expect((await guns())[0]!.og_currentMoney).toBe(0)
})

test('fuel gives points for the money that is really paid', async () => {
  const { checkOut } = await sell(200, member)
  const { data: { id } } = await checkOut((checkout) => addCash(changePrice(checkout, 1), 1))
  // Read before the sale is billed, as billing adds the point that the receipt is compared with.
  const { data: before } = await call(memberList.getItemData, member)
  expect(receiptOf(await call(oil.quickSetData, paid(id)))).toEqual(expect.arrayContaining(['实收金额 : ¥1.00', `积分 : ${Number(before.mem_memberPointsCount) + 1}`]))
})

test('the next customer may fill up for the same before the first bill is made', async () => {
  const { data: { id } } = await (await sell(200, guest)).checkOut()
  await enter(200)
  expect((await call(oil.quickSetData, paid(id))).code).toBe(200)
  // The first sale carries an older og_entry than the gun has now, so releaseGun leaves the second
  // customer's 200 alone.
  expect((await guns())[0]!.og_currentMoney).toBe(200)
})

test('two cars that fill up for the same are two sales, and one car is one', async () => {
  const [colleague, another] = [await signIn(server), await signIn(server)]
  const first = await (await sell(200, guest)).checkOut()
  // Only the entry at the end of the sale's `once` differs from the first car's, and that makes it
  // a sale of its own.
  const second = await sell(200, guest)
  const { data: { id } } = await second.checkOut(undefined, colleague)
  // The same car at a third till has the same `once`, so it is refused while the colleague is
  // being paid.
  expect((await second.checkOut(undefined, another)).message).toMatch(/正在收取/)
  for (const sale of [first.data.id, id]) expect((await call(oil.quickSetData, paid(sale))).code).toBe(200)
  expect((await guns())[0]!.og_currentMoney).toBe(0)
})

test('what was priced before the pump\'s amount changed is not sold', async () => {
  const sale = await sell(200, member)
  // No till holds the sale yet, so its 200 must still equal the gun's amount, which is now 300.
  await enter(300)
  expect((await sale.checkOut()).message).toMatch(/机显金额已变化/)
  expect((await enter(-1)).code).toBe(400)
})

test('fuel is none of the goods, whatever their numbers', async () => {
  const { id } = db.sql.get`SELECT id FROM records WHERE kind = 'oilProduct' AND data ->> 'op_name' = '92#汽油'` as { id: number }
  // Fuel is billed under the negative of its product's id. With a positive one, the sale would
  // show up among the consumption of these goods.
  db.sql.run`INSERT INTO goods (id, kind, name, created) VALUES (${id}, 1, '桂花酒', 0)`
  await call(oil.quickSetData, paid((await (await sell(200, guest)).checkOut()).data.id))
  expect((await call(erpNumber.getConsum, { goodsId: id, text: 'consume' })).data.list).toEqual([])
})
