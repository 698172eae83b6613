/*
 * Plays a restaurant's day against one test shop through the same calls that the tills make. The
 * server, its database and two sessions are shared by all tests, so stock, member levels and
 * seatings carry over from one to the next. Most tests seat guests, order, perhaps tell the
 * kitchen, and then either clear the table or pay in two steps: prepare settles the amount, and
 * book turns it into a bill. Tables are freed along the way so that later tests find a free one.
 */
import { expect, test, vi } from 'vitest'
import * as commonConsume from '#store/commonConsume.ts'
import * as consumeOrder from '#store/consumeOrder.ts'
import * as fastfood from '#store/fastfood.ts'
import * as jwt from '#store/jwt.ts'
import type { Id } from '#store/operation.ts'
import { startOfDay } from '../../kit/times.ts'
import { paid, settle, signIn } from '../../testing.ts'
import { openTestShop, receiptOf } from '../../testShop.ts'

const { server, call } = await openTestShop()
/**
 * A second session in the same shop, for what happens when two tills deal with one table.
 */
const other = await signIn(server)

const [waiter] = (await call(consumeOrder.getUserList, undefined)).data
const tables = async () => (await call(consumeOrder.getDeskList, {})).data
const tableOf = async (desk: Id) => (await tables()).find(({ id }) => id === desk)!
/**
 * Read once at the start, so a dish can still be looked up by name after a test has taken it off
 * sale.
 */
const dishes = (await call(consumeOrder.getOrderFoodList, { type: 'all' })).data
const dishOf = (name: string) => dishes.find(({ goo_name }) => goo_name === name)!
/**
 * Without a quantity, each call adds one of the dish.
 */
const order = (deskId: Id, name: string, chosen: Partial<consumeOrder.CartChange> = {}, till = call) =>
  till(consumeOrder.setDeskCarData, { doc_desk_id: deskId, doc_food_id: dishOf(name).id, ...chosen })
const cart = async (deskId: Id) => (await call(consumeOrder.getDeskCarList, { deskId })).data
/**
 * Writes a row as name, quantity and status. Status 1 means that the kitchen knows of the whole
 * quantity, and -1 that some of it is new.
 */
const told = async (deskId: Id) => (await cart(deskId)).map(({ doc_food_name, doc_quantity, doc_status }) => `${doc_food_name} ${doc_quantity} ${doc_status}`)
const place = (deskId: Id) => call(consumeOrder.placeAnOrder, { doc_desk_id: deskId, doc_principal_id: waiter!.id })

/** Guests sit down at the next free table. */
async function seat() {
  const { id } = (await tables()).find(({ dp_status }) => dp_status === 1)!
  const { code } = await call(consumeOrder.setDeskLinkData, { dol_desk_id: id, dol_people_number: 4, dol_status: '1' })
  expect(code).toBe(200)
  return id
}

/**
 * Goes as far as settling the amount, so that a test can change the table before the bill is
 * booked. The ids of the rows shown go along, which ties the payment to what was on the screen.
 */
async function prepare(deskId: Id, member = 0, till = call) {
  const { carDetailData, realPayMoney } = (await till(consumeOrder.getDeskSettleDetail, { currentDeskId: deskId, memberId: member })).data
  return settle(till, { scene: 'consumeorder', amount: realPayMoney, member, payload: { deskId, carFoodIds: carDetailData.map(({ id }) => id) } })
}
/**
 * The same snapshot can be handed in again, as a repeated payment notice would be.
 */
const book = (snapshot: { data: { id: unknown } }) => call(consumeOrder.orderSetData, paid(snapshot.data.id))

test('a table is opened once, and what is ordered again after the order was placed is new to the kitchen', async () => {
  const desk = await seat()
  expect((await other(consumeOrder.setDeskLinkData, { dol_desk_id: desk, dol_people_number: 2, dol_status: '1' })).message).toMatch(/已经开台/)
  await order(desk, '桂花糕')
  await order(desk, '桂花糕', {}, other)
  // Orders from both tills add up in one row, and the table stays at 2 because nothing has been
  // placed yet.
  expect([await told(desk), (await tableOf(desk)).dp_status]).toEqual([['桂花糕 2 -1'], 2])
  await place(desk)
  expect((await place(desk)).message).toMatch(/没有新点/)
  await order(desk, '桂花糕')
  const [first] = await cart(desk)
  const set = (doc_quantity: number) => call(consumeOrder.setDeskCarData, { carFoodId: first!.id, doc_quantity })
  for (const quantity of [3, 4]) await set(quantity)
  // The dish ordered after placing gets a row of its own. The first row counts as new again at 4,
  // since the kitchen knows of 2, and that known count is what puts the table at 3.
  expect([await told(desk), (await tableOf(desk)).dp_status]).toEqual([['桂花糕 4 -1', '桂花糕 1 -1'], 3])
  await place(desk)
  // Going down to 3 also lowers what the kitchen knows, so going back up to 4 makes one piece new,
  // although it once knew of 4.
  for (const quantity of [3, 4]) await set(quantity)
  expect(await told(desk)).toEqual(['桂花糕 4 -1', '桂花糕 1 1'])
  // Clearing needs the unpaid amount that the cashier saw. Five cakes at 8 make 40, so 8 is out of
  // date and refused.
  expect((await call(consumeOrder.clearDesk, { deskId: desk, unpaid: 8 })).message).toMatch(/已变化/)
  expect((await call(consumeOrder.clearDesk, { deskId: desk, unpaid: 40 })).code).toBe(200)
  expect([(await tableOf(desk)).dp_status, (await order(desk, '桂花糕')).message]).toEqual([1, expect.stringMatching(/没有开台/)])
})

test('a member pays her own price, but what staff have set holds for her, too', async () => {
  const silver = 2
  server.db.sql.run`UPDATE members SET level = (SELECT id FROM records WHERE kind = 'memberLevel' AND data ->> 'mcl_level_name' = '银卡会员') WHERE id = ${silver}`
  const desk = await seat()
  for (const name of ['桂花糕', '蛋黄酥']) await order(desk, name)
  // Option 2 costs 16, and extras 1 and 3 cost 0 and 4, which makes 20. The attribute is sent as
  // the string '3', because choices are compared as text.
  await order(desk, '现泡清茶', { selectedSpec: { 1: 2, 2: [1, 3] }, selectedAttributes: { 1: '3' } })
  const [, yolk] = await cart(desk)
  await call(consumeOrder.setDeskCarData, { carFoodId: yolk!.id, doc_selling_price: '8.8' })
  const detail = async (memberId: Id) => (await call(consumeOrder.getDeskSettleDetail, { currentDeskId: desk, memberId })).data
  // At list price it is 8 + 9 + 20 = 37. Staff have set the second dish to 8.8, which leaves 36.8
  // to pay and 0.2 as the discount.
  expect(await detail('')).toMatchObject({ shouldPayMoney: 37, realPayMoney: 36.8, discountMoney: 0.2, foodsQuantity: 3 })
  // The silver level lowers the first cake from 8 to 7.6. The price set by staff stays at 8.8 and
  // the tea at 20, so 7.6 + 8.8 + 20 = 36.4.
  expect(await detail(silver)).toMatchObject({
    realPayMoney: 36.4,
    carDetailData: [{ doc_member_level_price: 7.6 }, { doc_selling_price: 8.8, doc_member_level_price: 0 }, {
      doc_selling_price: 20, spec: [{ ocs_son_spec_name: '桂花乌龙' }, { ocs_son_spec_name: '瓜子' }, { ocs_son_spec_name: '话梅' }], foodAttribute: [{ ocs_son_spec_name: '冰' }],
    }],
  })
  expect(receiptOf(await book(await prepare(desk, silver)))).toEqual(expect.arrayContaining(['现泡清茶 桂花乌龙、瓜子、话梅', '应收金额 : ¥36.40']))
  expect((await tableOf(desk)).dp_status).toBe(1)
  const wrong = await seat()
  // The first choice leaves out group 2, the second takes two options from a group that allows
  // one, and the third names an option that does not exist.
  for (const selectedSpec of [{ 1: 2 }, { 1: [1, 2], 2: 1 }, { 1: 9, 2: 1 }] as consumeOrder.Choices[]) expect((await order(wrong, '现泡清茶', { selectedSpec })).code).toBe(400)
  await call(consumeOrder.clearDesk, { deskId: wrong })
})

test('goods in sizes are dishes: each size has its own price, stock and place on the bill', async () => {
  const gold = 1
  server.db.sql.run`UPDATE members SET level = (SELECT id FROM records WHERE kind = 'memberLevel' AND data ->> 'mcl_level_name' = '金卡会员') WHERE id = ${gold}`
  const tea = dishOf('明前龙井')
  // Goods in sizes show the price of their cheapest size, here 168 of 168 and 318.
  expect(tea).toMatchObject({ goo_size: 1, goo_listPrice: 168 })
  const sizes = async () => {
    // Sizes come as the group with key 0, in place of a dish's own options.
    const { foodSpec: { 0: group }, selectedSpec } = (await call(consumeOrder.getOrderFoodData, tea.id)).data
    return { group: group!, first: selectedSpec[0], all: Object.values(group!.sonItem) }
  }
  const { group, first, all: [small, large] } = await sizes()
  expect([group.fsm_name, group.fsm_required, first, small!.fss_name, small!.fss_price, large!.fss_price]).toEqual(['规格', 1, small!.id, '50克', 168, 318])

  const desk = await seat()
  // Neither no size nor an unknown one falls back to a default: both are refused before anything
  // reaches the cart.
  for (const selectedSpec of [{}, { 0: 9999 }] as consumeOrder.Choices[]) expect((await order(desk, tea.goo_name, { selectedSpec })).message).toMatch(/没有选择规格/)
  for (const { id } of [large!, large!, small!]) expect((await order(desk, tea.goo_name, { selectedSpec: { 0: id } })).code).toBe(200)
  const left = async () => (await sizes()).all.map(({ gn_number }) => gn_number)
  // What is left already takes off open orders, so one small and two large pieces are missing
  // before anyone has paid.
  const [fewer, few] = [small!.gn_number! - 1, large!.gn_number! - 2]
  expect(await left()).toEqual([fewer, few])
  const [two] = await cart(desk)
  expect(two).toMatchObject({ doc_quantity: 2, doc_subtotal_amount: 636, spec: [{ ocs_son_spec_name: '100克', ocs_price: 318 }] })
  // A row is checked against the shelf without its own pieces. With 10 large ones at first, few is
  // 8, the row may grow to few + 2 = 10, and few + 3 = 11 is refused.
  expect((await call(consumeOrder.setDeskCarData, { carFoodId: two!.id, doc_quantity: few + 3 })).message).toBe(`明前龙井 100克库存不足，只剩${few + 2}`)

  const bill = await book(await prepare(desk, gold))
  // The gold level pays 288 for each large size, so 576 for two, and the remaining 150 is for the
  // small one.
  expect(receiptOf(bill)).toEqual(expect.arrayContaining(['明前龙井 100克', '  2 × ¥288.00 ¥576.00', '明前龙井 50克', '应收金额 : ¥726.00']))
  // Paying moves the pieces from open orders to sold stock, so what is left must not drop a second
  // time.
  expect(await left()).toEqual([fewer, few])

  // What was scanned is found by the code of a size, whichever type is on the screen.
  const { code } = server.db.sql.get`SELECT code FROM specifications WHERE id = ${Number(large!.id)}`!
  const cakes = (await call(consumeOrder.getFoodTypeData, undefined)).data.find(({ gt_name }) => gt_name === '糕点')!
  const found = async (queryText: string) => (await call(consumeOrder.getOrderFoodList, { queryText, type: cakes.id })).data.map(({ goo_name }) => goo_name)
  // The code of a size finds the tea although another type is selected, while its name is still
  // searched within that type.
  expect([await found(String(code)), await found('明前龙井')]).toEqual([['明前龙井'], []])
})

test('what was ordered while the customer paid keeps the table open, and a late bill leaves the next guests alone', async () => {
  const desk = await seat()
  await order(desk, '绿豆糕')
  const first = await prepare(desk)
  await order(desk, '绿豆糕', {}, other)
  // While one till has a payment under way for the table, another cannot start a second one.
  expect((await prepare(desk, 0, other)).message).toMatch(/正在收/)
  expect((await place(desk)).code).toBe(200)
  expect(receiptOf(await book(first))).toContain('应收金额 : ¥6.00')
  // The bill takes away the one cake it was settled for. The other, which was ordered and placed
  // meanwhile, stays at the table as known to the kitchen.
  expect(await told(desk)).toEqual(['绿豆糕 1 1'])

  // Her own waiter takes two more for them: the kitchen has yet to hear of those.
  const second = await prepare(desk)
  const [line] = await cart(desk)
  await call(consumeOrder.setDeskCarData, { carFoodId: line!.id, doc_quantity: 3 })
  expect(receiptOf(await book(second))).toContain('应收金额 : ¥6.00')
  // One of three is paid for, and that was the one the kitchen knew of, so the two that remain are
  // both new.
  expect(await told(desk)).toEqual(['绿豆糕 2 -1'])
  await call(consumeOrder.setDeskCarData, { carFoodId: line!.id, doc_quantity: 1 })

  const late = await prepare(desk)
  // The guests' seating ends while their payment is still open, and the same table is given to
  // others.
  await call(consumeOrder.clearDesk, { deskId: desk, unpaid: 6 })
  await call(consumeOrder.setDeskLinkData, { dol_desk_id: desk, dol_people_number: 2, dol_status: '1' })
  await order(desk, '桂花糕')
  const again = await book(late)
  // The late payment still becomes a bill of 6, and booking it again returns the same bill instead
  // of a second one.
  expect([receiptOf(again), (await book(late)).data]).toEqual([expect.arrayContaining(['应收金额 : ¥6.00']), again.data])
  // The new guests keep their dish and their seating, because the late bill belongs to the seating
  // that has ended.
  expect([await told(desk), (await tableOf(desk)).orderLink]).toEqual([['桂花糕 1 -1'], expect.objectContaining({ dol_people_number: 2 })])
  expect((await book(await prepare(desk))).code).toBe(200)
  expect((await tableOf(desk)).dp_status).toBe(1)
})

test('the last pieces go to the table that orders first, and are paid for whatever the shelf holds by then', async () => {
  // Stock is stored in hundredths of a piece.
  const stock = () => Number(server.db.sql.get`SELECT quantity / 100 pieces FROM stock WHERE store = 1 AND goods = ${dishOf('核桃酥').id}`!.pieces)
  const [first, second, left] = [await seat(), await seat(), stock()]
  await order(first, '核桃酥')
  const [line] = await cart(first)
  expect((await call(consumeOrder.setDeskCarData, { carFoodId: line!.id, doc_quantity: left + 1 })).message).toMatch(/库存不足/)
  await call(consumeOrder.setDeskCarData, { carFoodId: line!.id, doc_quantity: left })
  // Nothing has been paid for yet: what one table has ordered already counts against the others.
  expect((await order(second, '核桃酥')).message).toMatch(/只剩0/)
  await call(consumeOrder.clearDesk, { deskId: second })

  await call(fastfood.setDeskCarData, { doc_desk_id: -2, doc_food_id: dishOf('玫瑰鲜花饼').id })
  // Takes the dish off sale and raises its price to 999, to show that the bill uses the article as
  // it was kept in the cart, at 5 each.
  server.db.sql.run`UPDATE goods SET status = 2, price = 99900 WHERE id = ${dishOf('核桃酥').id}`
  expect(receiptOf(await book(await prepare(first)))).toContain(`应收金额 : ¥${(left * 5).toFixed(2)}`)
  expect(stock()).toBe(0)
  expect((await call(fastfood.getDeskCarList, { deskId: '-2' })).data).toMatchObject([{ doc_food_name: '玫瑰鲜花饼', doc_status: 1 }])
  // Both sessions use the same desk number -2, but a counter cart belongs to its session, so the
  // other one sees nothing.
  expect((await other(fastfood.getDeskCarList, { deskId: '-2' })).data).toEqual([])
})

test('so many a day are sold at the lower price, in its hours', async () => {
  const goods = dishOf('抹茶千层').id
  server.db.sql.run`UPDATE records SET data = json_set(data, '$.offer.quantity', 3) WHERE kind = 'dish' AND data ->> 'goods' = ${goods}`
  // Replaces the date alone, so real timers go on working for the server. The date stays replaced
  // after this test, too.
  const clock = (hour: number) => vi.useFakeTimers({ now: (startOfDay(Date.now() / 1000) + hour * 3600) * 1000, toFake: ['Date'] })
  const left = async () => (await call(consumeOrder.getOrderFoodList, { queryText: '抹茶千层' })).data[0]!.last_buy_quantity
  const prices = async (desk: Id) => (await cart(desk)).map(({ doc_selling_price, doc_quantity }) => [doc_selling_price, doc_quantity])
  // 13.9 is 13:54, six minutes before the offer starts.
  clock(13.9)
  const desk = await seat()
  await order(desk, '抹茶千层')
  expect(await prices(desk)).toEqual([[26, 1]])
  clock(14)
  for (let count = 0; count < 2; count++) await order(desk, '抹茶千层')
  // The offer holds from 14:00 sharp. The cake ordered earlier keeps its 26 in a row of its own
  // and does not count against the offer, so 3 - 2 = 1 is left.
  expect([await prices(desk), await left()]).toEqual([[[26, 1], [19.9, 2]], 1])
  await book(await prepare(desk))
  // The two cheap cakes now count as sold instead of as lying in a cart, so the number stays the
  // same.
  expect(await left()).toBe(1)
  const next = await seat()
  for (let count = 0; count < 2; count++) await order(next, '抹茶千层')
  const [cheap] = await cart(next)
  expect((await call(consumeOrder.setDeskCarData, { carFoodId: cheap!.id, doc_quantity: 2 })).message).toMatch(/只剩1份/)
  // One cake was left at 19.9, so the second is ordered at the usual 26 rather than refused.
  // Raising the quantity of the cheap row is refused instead, as the call before shows.
  expect(await prices(next)).toEqual([[19.9, 1], [26, 1]])
  await call(consumeOrder.clearDesk, { deskId: next })
  // Clearing the table gives its cheap cake back to the day's offer.
  expect(await left()).toBe(1)

  // A size may cost less than the price that is meant to be lower.
  server.db.sql.run`UPDATE records SET data = json_set(data, '$.offer.price', 27) WHERE kind = 'dish' AND data ->> 'goods' = ${goods}`
  const last = await seat()
  await order(last, '抹茶千层')
  // An offer of 27 is above the usual 26, so the guest pays 26 and none of the offer is used up.
  expect([await prices(last), await left()]).toEqual([[[26, 1]], 1])
  await call(consumeOrder.clearDesk, { deskId: last })
  clock(17)
  // The end is exclusive: at 17:00 sharp nothing is left, even though one was not sold.
  expect(await left()).toBe(0)
})

test('what a till has ordered at the counter waits among the held orders when its cashier has signed out', async () => {
  // Needs a session of its own, since it signs out and the list is then read from another.
  const till = await signIn(server)
  const { data: { foodData, selectedSpec } } = await call(consumeOrder.getOrderFoodData, dishes.find(({ goo_size }) => Number(goo_size) === 1)!.id)
  await till(fastfood.setDeskCarData, { doc_desk_id: -2, doc_food_id: foodData.id, selectedSpec })
  const [dish] = (await till(fastfood.getDeskCarList, { deskId: '-2' })).data
  await till(jwt.logout, undefined)
  const { list } = (await call(commonConsume.getHangUpList, { member_id: 0, page: 1, pSize: 10 })).data
  // The held order keeps the amount that the cart showed before signing out.
  expect(list).toMatchObject([{ chu_hangUpNote: '快餐点单，退出登录时还没有结账', detail: [{ chud_goo_name: foodData.goo_name, chud_totalPrice: dish!.doc_subtotal_amount }] }])
})

test('nobody pays for an empty table, and what was left unpaid is forgotten in the end', async () => {
  const desk = await seat()
  expect((await prepare(desk)).message).toBe('没有可结账的菜品')
  await order(desk, '桂花糕')
  await call(fastfood.setDeskCarData, { doc_desk_id: -2, doc_food_id: dishOf('桂花糕').id })
  await call(consumeOrder.clearDesk, { deskId: desk })
  await call(fastfood.clearCart, { deskId: -2 })
  const left = () => server.db.sql.get`SELECT count(*) count FROM cart_rows WHERE due IS NOT NULL`!.count
  // Clearing keeps the rows and gives them a due date, so at least the table's and the counter's
  // are there. Earlier tests may have left more.
  expect(left()).toBeGreaterThan(1)
  vi.useFakeTimers({ now: Date.now() + 91 * 86_400_000, toFake: ['Date'] })
  // Signing in is what removes rows that are past due, so it has to come after the clock has moved
  // on 91 days.
  await signIn(server)
  expect(left()).toBe(0)
})
