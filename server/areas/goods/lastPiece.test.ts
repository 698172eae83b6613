/*
 * Puts the same cake on four kinds of list with half a piece in stock: the first add succeeds with
 * 0.5, the second is refused, and with nothing in stock an add is refused, too. The runs share one
 * database and none of them empties its list, so each begins by booking the stock anew.
 */
import { expect, test } from 'vitest'
import * as commonConsume from '#store/commonConsume.ts'
import * as erpSales from '#store/erpSales.ts'
import * as fastfood from '#store/fastfood.ts'
import * as jfExchange from '#store/jfExchange.ts'
import { openTestShop } from '../../testShop.ts'
import { tillLedger } from '../../testing.ts'

const { server: { db }, call } = await openTestShop()

const cake = db.sql.get`SELECT id, code FROM goods WHERE name = '桂花糕'` as { id: number; code: string }
/**
 * The check states what is there, not a change: 0.5 booked after the 0 of the run before gives 0.5
 * again.
 */
const count = (quantity: number) => db.transaction(() => tillLedger(db).book({ kind: 'erpCheck', lines: [{ goods: cake.id, name: '桂花糕', quantity, listPrice: 0, price: 0, total: 0 }] }))

const cart = { consumehangup_id: 0, member_id: 0 }
test.each<[string, () => Promise<{ code: number }>, () => Promise<unknown[]>]>([
  ['at the till', () => call(commonConsume.addShoppingCart, { bar_code: cake.code, ...cart }),
    async () => (await call(commonConsume.getShoppingCartList, cart)).data.map((row) => row.chud_consumeNumber)],
  ['for points', () => call(jfExchange.setData, { bar_code: cake.code, member_id: 1 }),
    async () => (await call(jfExchange.getShoppingCartList, { member_id: 1 })).data.map((row) => row.jc_number)],
  ['as a dish', () => call(fastfood.setDeskCarData, { doc_desk_id: -2, doc_food_id: cake.id }),
    async () => (await call(fastfood.getDeskCarList, { deskId: -2 })).data.map((row) => row.doc_quantity)],
  ['on account', () => call(erpSales.addGoodsBuf, { eb_goodsCashAmount: 0, goodsCode: cake.code }),
    async () => (await call(erpSales.getBufferList, undefined)).data.map((row) => row.eb_goodsNumber)],
])('what is left of the last piece is sold %s, and no more', async (_, add, chosen) => {
  count(0.5)
  expect((await add()).code).toBe(200)
  expect((await add()).code).not.toBe(200)
  // The calls name no quantity, so the half piece is taken as it is; neither a whole piece nor a
  // second line may appear.
  expect(await chosen()).toEqual([0.5])
  count(0)
  expect((await add()).code).not.toBe(200)
})
