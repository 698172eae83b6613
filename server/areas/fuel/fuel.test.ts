import { expect, test } from 'vitest'
import { priceFuel } from '#shared/fuel.ts'
import * as oil from '#store/serviceOilconsume.ts'
import { paid, settle } from '../../testing.ts'
import { openTestShop, receiptOf } from '../../testShop.ts'

const { call } = await openTestShop()

const [guest, member, van] = [0, 1, 2]
const guns = async () => (await call(oil.getOilGun, undefined)).data
const enter = async (og_currentMoney: number) => call(oil.setData, { id: (await guns())[0]!.id, og_currentStatus: 1, og_currentMoney })

/** Prices a gun for a customer and takes her to the checkout. */
async function sell(pumped: number, customer: number) {
  await enter(pumped)
  const [gun] = await guns()
  const { data: price } = await call(oil.getGundata, { id: gun!.id, member_id: customer })
  const { payable } = priceFuel(pumped, price)
  return { price, payable, checkOut: () => settle(call, { scene: 'oilConsume', amount: payable, member: customer, payload: { hiddenOilGun: gun!.id, handleMoneyCount: pumped } }) }
}

test.each([
  ['a guest', guest, { consumeClass: 0, nowPriceTpe: 1 }, 200],
  ['a member', member, { consumeClass: 1, nowPriceTpe: 1, sellingPrice: 7.2 }, 193],
  ['a special vehicle', van, { consumeClass: 2, nowPriceTpe: 2 }, 188],
])('%s pays her own price, and the gun is free for the next one', async (_, customer, price, payable) => {
  const sale = await sell(200, customer)
  expect(sale).toMatchObject({ price: { oilProduct: { op_name: '92#汽油' }, owk_price: 7.5, ...price }, payable })
  const bill = await call(oil.quickSetData, paid((await sale.checkOut()).data.id))
  expect(receiptOf(bill)).toEqual(expect.arrayContaining(['92#汽油 1号枪', `应付 ¥${payable}.00`]))
  expect((await guns())[0]!.og_currentMoney).toBe(0)
})

test('what was priced before the pump\'s amount changed is not sold', async () => {
  const sale = await sell(200, member)
  await enter(300)
  expect((await sale.checkOut()).message).toMatch(/机显金额已变化/)
  expect((await enter(-1)).code).toBe(400)
})
