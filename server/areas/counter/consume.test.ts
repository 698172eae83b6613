/*
 * Runs the counter from scanning to the booked bill, with two tills signed in to one shop. The
 * helpers follow the order of a real sale: scan fills a cart, pay settles what the cart shows and
 * yields a snapshot, and book turns that snapshot into a bill. Stock, points and carts live on
 * from test to test, so the tests compare with values read beforehand and clear the carts they
 * leave filled.
 */
import { describe, expect, test, vi } from 'vitest'
import * as commonConsume from '#store/commonConsume.ts'
import * as commonHome from '#store/commonHome.ts'
import * as components from '#store/components.ts'
import * as memberList from '#store/memberList.ts'
import { paid, settle, signIn } from '../../testing.ts'
import { openTestShop, receiptOf } from '../../testShop.ts'

const { server, call } = await openTestShop()
/**
 * A second till in the same shop: it shares stock and held orders with the first, but has an open
 * cart of its own.
 */
const other = await signIn(server)

const gold = 1
const cart = async (key: Partial<commonConsume.CartKey> = {}, till = call) =>
  (await till(commonConsume.getShoppingCartList, { consumehangup_id: 0, member_id: 0, ...key })).data
const scan = (bar_code: string, key: Partial<commonConsume.CartKey> = {}, till = call) =>
  till(commonConsume.addShoppingCart, { bar_code, consumehangup_id: 0, member_id: 0, ...key })
const clear = (key = {}, till = call) => till(commonConsume.delData, { consumehangup_id: 0, member_id: 0, ...key })

async function pieceOf(name: string) {
  const { list: [goods] } = (await call(components.getListData, { text: name, page: 1, pageSize: 10 })).data
  // Fields of the first specification overwrite those of the goods, so stock and barcode come from
  // the piece actually sold. Goods without specifications keep their own stock and fall back to
  // their own code.
  const { goo_code, sl_barCode, gn_number } = { ...goods!, ...goods!.children?.[0] } as Record<string, any>
  return { code: sl_barCode ?? goo_code, stock: Number(gn_number) }
}

/**
 * Pays exactly what the cart shows: the sum of the row totals and the ids of the rows. The server
 * compares both with its own cart, so a helper that guessed the amount would be refused.
 */
async function pay(key: Partial<commonConsume.CartKey> = {}, till = call) {
  const rows = await cart(key, till)
  const amount = rows.reduce((sum, { chud_totalPrice }) => sum + Number(chud_totalPrice), 0)
  const payload = { goodsData: rows.map(({ id }) => id), consumehangup_id: key.consumehangup_id ?? 0 }
  return settle(till, { scene: 'consume', amount, member: key.member_id, payload })
}
const book = (snapshot: { data: { id: unknown } }, till = call) => till(commonConsume.addinvoice, paid(snapshot.data.id))

test('a walk-in sale takes what was scanned off the shelf, once', async () => {
  const [cake, home] = [await pieceOf('蛋黄酥'), (await call(commonHome.getIndexCount, undefined)).data]
  await scan(cake.code)
  await scan(cake.code)
  // An unknown barcode is refused and leaves no row behind, as the next check shows.
  expect((await scan('123')).code).toBe(400)
  expect(await cart()).toMatchObject([{ chud_goo_name: '蛋黄酥', chud_consumeNumber: 2, chud_totalPrice: 18 }])
  const snapshot = await pay()
  const first = await book(snapshot)
  // Booking the same snapshot again gives the same answer. The stock below has gone down by 2 and
  // not by 4, so a repeated request sells nothing twice.
  expect(await book(snapshot)).toEqual(first)
  expect(receiptOf(first)).toEqual(expect.arrayContaining(['蛋黄酥', '  2 × ¥9.00 ¥18.00', '现金支付 ¥18.00']))
  expect(await cart()).toEqual([])
  expect((await pieceOf('蛋黄酥')).stock).toBe(cake.stock - 2)
  expect((await call(commonHome.getIndexCount, undefined)).data.summaryCommon.todayIncome).toBeCloseTo(Number(home.summaryCommon.todayIncome) + 18)
})

test('a row whose quantity is changed keeps the price that it has by now: a member\'s, or one from another till', async () => {
  await scan((await pieceOf('明前龙井')).code)
  const [shown] = await cart()
  // The page's copy of the row, read at the guest price, is sent back whole with each edit. The
  // list of edited fields tells which values the cashier meant, so the old price in that copy must
  // not win.
  const edit = (edited: string[], change: object) =>
    call(commonConsume.addShoppingCart, { ...shown!, number_type: 'update', buffer_id: shown!.id, member_id: gold, edited, ...change })
  await call(commonConsume.setShoppingCartList, { consumehangup_id: 0, member_id: gold })
  await edit(['chud_consumeNumber'], { chud_consumeNumber: 2 })
  // The quantity alone was edited, so the row has the member's price of 150 by now: 2 × 150 = 300,
  // although the copy was read before she was known.
  expect(await cart({ member_id: gold })).toMatchObject([{ chud_selling_price: 150, chud_totalPrice: 300 }])
  await edit(['chud_selling_price'], { chud_selling_price: 140 })
  await edit(['chud_consumeNumber'], { chud_consumeNumber: 3 })
  // The same holds for a price set in the meantime: 3 × 140 = 420.
  expect(await cart({ member_id: gold })).toMatchObject([{ chud_selling_price: 140, chud_totalPrice: 420 }])
  await clear({ member_id: gold })
})

test('what a guest has chosen becomes the member\'s, at her level\'s price, and survives being held', async () => {
  const tea = await pieceOf('明前龙井')
  await scan(tea.code)
  expect(await cart()).toMatchObject([{ chud_specificationName: '50克', chud_selling_price: 168 }])
  await call(commonConsume.setShoppingCartList, { consumehangup_id: 0, member_id: gold })
  expect(await cart()).toEqual([])
  const [row] = await cart({ member_id: gold })
  // The list price stays 168 beside the 150 that her level pays.
  expect(row).toMatchObject({ chud_goo_price: 168, chud_selling_price: 150 })

  const change = (fields: object) => call(commonConsume.addShoppingCart, { ...row!, number_type: 'update', buffer_id: row!.id, member_id: gold, ...fields })
  await change({ chud_selling_price: 168, chud_consumeNumber: 2 })
  expect(await cart({ member_id: gold })).toMatchObject([{ chud_selling_price: 168, chud_totalPrice: 336 }])
  // No list of edited fields goes along here, so the quantity in the copy counts too. It is still
  // 1 there, which turns the 2 back and makes the total 140.5.
  await change({ chud_selling_price: 140.5 })
  expect(await cart({ member_id: gold })).toMatchObject([{ chud_selling_price: 140.5, chud_totalPrice: 140.5 }])
  // A quantity of 0 is refused; rows are taken out by deleting them.
  expect((await change({ chud_consumeNumber: 0 })).code).toBe(400)

  const held = await call(commonConsume.addhang, { member_id: gold, chu_memberCardNum: '', chu_memberName: '', chu_hangUpNote: '取货时付', buffer_data: [row!.id] })
  // The answer is the number of rows put on hold.
  expect(held.data).toBe(1)
  expect(await cart({ member_id: gold })).toEqual([])
  // Read from the other till, since a held order belongs to the store and not to the till that
  // made it.
  const orders = async () => (await other(commonConsume.getHangUpList, { member_id: gold, page: 1, pSize: 10 })).data.list
  const [order] = await orders()
  // The name was sent empty and is filled in from the member; the price agreed by hand is kept.
  expect(order).toMatchObject({ chu_memberName: '沈清禾', chu_hangUpNote: '取货时付', detail: [{ chud_totalPrice: 140.5 }] })

  const key = { consumehangup_id: order!.id, member_id: gold }
  await scan((await pieceOf('桂花糕')).code, key, other)
  const before = Number((await call(memberList.getItemData, gold)).data.mem_memberPointsCount)
  expect((await book(await pay(key, other), other)).code).toBe(200)
  expect(await orders()).toEqual([])
  // One point for each yuan paid: 140.5 for the tea and 8 for the cake that the other till added.
  expect((await call(memberList.getItemData, gold)).data.mem_memberPointsCount).toBe(before + 148.5)
})

test('what was chosen with a wrong card follows the right one, and what that member had left stays', async () => {
  const [tea, cake] = [await pieceOf('明前龙井'), await pieceOf('桂花糕')]
  const wrong = 2
  const names = async (member_id: number) => (await cart({ member_id })).map(({ chud_goo_name }) => chud_goo_name)
  await scan(tea.code, { member_id: wrong })
  await scan(cake.code)
  // Row ids are noted while the cake is in the guest's cart. They stay the same when rows move, so
  // they still find the cake after it has gone to the wrong member.
  const chosen = (await cart()).map(({ id }) => id)
  await call(commonConsume.setShoppingCartList, { consumehangup_id: 0, member_id: wrong })
  expect(await names(wrong)).toEqual(['明前龙井', '桂花糕'])
  await call(commonConsume.setShoppingCartList, { consumehangup_id: 0, member_id: gold, buffer_data: chosen })
  // The cake alone was named, so it moves on, and the tea that the other member had left before
  // stays.
  expect([await names(wrong), await names(gold)]).toEqual([['明前龙井'], ['桂花糕']])
  await clear({ member_id: wrong })
  await clear({ member_id: gold })
})

test('a package leaves the shelf as its parts and is billed at its price', async () => {
  const [tea, cake] = [await pieceOf('桂花乌龙'), await pieceOf('桂花糕')]
  await scan('693000010')
  const bill = await book(await pay())
  expect(receiptOf(bill)).toEqual(expect.arrayContaining(['双人下午茶', '  1 × ¥58.00 ¥58.00', '  · 桂花乌龙 中杯 × 2']))
  // The shelf gives up the parts, two of each for one package.
  expect([(await pieceOf('桂花乌龙')).stock, (await pieceOf('桂花糕')).stock]).toEqual([tea.stock - 2, cake.stock - 2])
  // Totals are stored in hundredths, so 5800 is the package price of 58.00. The lines for the
  // parts must not add anything to it.
  expect(server.db.sql.get`SELECT sum(total) total FROM lines WHERE document = (SELECT max(id) FROM bills)`).toEqual({ total: 5800 })
})

describe('the last piece', () => {
  test('goes to whoever pays first, and a bill that is paid for is booked all the same', async () => {
    const { code: last, stock } = await pieceOf('手剥山核桃')
    await scan(last)
    const [{ id: buffer_id } = { id: 0 }] = await cart()
    await call(commonConsume.addShoppingCart, { number_type: 'update', buffer_id, chud_consumeNumber: stock })
    // The cart already holds the whole stock, so one more piece is refused.
    expect((await scan(last)).message).toMatch(/库存不足/)
    const mine = await pay()
    // Settling sets the goods aside before the bill is booked, so the other till is told that none
    // are left.
    expect((await scan(last, {}, other)).message).toMatch(/只剩0，另一位顾客正在付款/)

    // After 301 seconds the goods set aside are free again for others. Date alone is faked, so the
    // timers that asynchronous code may wait for go on running.
    vi.useFakeTimers({ now: Date.now() + 301_000, toFake: ['Date'] })
    await scan(last, {}, other)
    expect((await book(await pay({}, other), other)).code).toBe(200)
    // The first customer has paid already, so the bill must be booked although one piece has been
    // sold elsewhere. The shortage goes into the note, and the stock stops at 0 instead of falling
    // below it.
    expect(receiptOf(await book(mine))).toContainEqual('备注 : 库存不足：手剥山核桃缺1')
    expect((await pieceOf('手剥山核桃')).stock).toBe(0)
  })

  test('is free again when the customer changes her mind', async () => {
    const { code: last, stock } = await pieceOf('九制话梅')
    await scan(last)
    const [{ id: buffer_id } = { id: 0 }] = await cart()
    await call(commonConsume.addShoppingCart, { number_type: 'update', buffer_id, chud_consumeNumber: stock })
    await pay()
    // Emptying the cart also gives up the goods that its payment had set aside, without waiting
    // for the time to run out.
    await clear()
    expect((await scan(last, {}, other)).code).toBe(200)
    await clear({}, other)
  })
})

test('a snapshot of something else than the cart is refused', async () => {
  await scan((await pieceOf('桂花糕')).code)
  const [row] = await cart()
  const sell = (amount: number, goodsData: unknown, member = 0) => settle(call, { scene: 'consume', amount, member, payload: { goodsData } })
  // The row costs 8, so a wrong amount is refused. The next three have the right amount, but name
  // a member whose cart it isn't in, a row that doesn't exist, and a row of another till.
  expect((await sell(1, [row!.id])).code).toBe(components.SALE_CHANGED)
  expect((await sell(8, [row!.id], gold)).code).toBe(components.SALE_CHANGED)
  expect((await sell(8, [row!.id, 999_999])).code).toBe(components.SALE_CHANGED)
  expect((await settle(other, { scene: 'consume', amount: 8, payload: { goodsData: [row!.id] } })).code).toBe(components.SALE_CHANGED)
  // The same row still sells afterwards, so the refused attempts have used nothing up.
  expect((await sell(8, [row!.id])).code).toBe(200)
})
