/*
 * Runs salon, project and table bookings end to end by calling the store's operations on one
 * opened shop, and reaches into its database where a state has to be found or forced. The tests
 * share that shop and what earlier ones left in it, so most of them work on a day of their own,
 * counted from the current date. The usual path is to book, read the day back, and send the whole
 * booking again with some fields changed. Tests about the till go on from the booking to the held
 * order, its cart, the payment and the bill.
 */
import { expect, test, vi } from 'vitest'
import * as commonConsume from '#store/commonConsume.ts'
import type { Id } from '#store/operation.ts'
import * as reserve from '#store/reserve.ts'
import * as reserveorder from '#store/reserveorder.ts'
import { openTestShop } from '../../testShop.ts'
import { paid, settle, signIn, tillLedger } from '../../testing.ts'

const { server, call } = await openTestShop()

/**
 * Date carries surplus days into the next month: 20 January plus 15 is day 35, which becomes 4
 * February. The clock is read at each call, so a faked clock moves the result too.
 */
const noon = (days: number) => {
  const date = new Date()
  return new Date(date.getFullYear(), date.getMonth(), date.getDate() + days, 12)
}
/**
 * The day is padded but the month is not: 4 February gives '2' and '04'. Whoever builds a written
 * date from these has to pad the month.
 */
const parts = (date: Date) => ({ year: String(date.getFullYear()), month: String(date.getMonth() + 1), day: String(date.getDate()).padStart(2, '0') })

/** By default on a day that nobody has booked yet. */
function appointment(time: string, fields: object = {}, days = 15) {
  const { year, month, day } = parts(noon(days))
  const [prd_time_hour, prd_time_minute] = time.split(':')
  // The given fields are spread last, so they replace the defaults, including the name and the
  // date.
  return { prd_time_year: year, prd_time_month: month, prd_time_day: day, prd_time_hour, prd_time_minute, prd_people_name: '林女士', prd_people_mobile: '13800001111', ...fields }
}
/** The form sends the whole booking, whatever was changed in it. */
const change = ({ detailItem = [], ...booked }: reserve.Appointment, fields: Parameters<typeof reserve.setDetailData>[0]) =>
  call(reserve.setDetailData, { ...booked, reserveItemData: detailItem.map(({ rdi_goods_id }) => rdi_goods_id), ...fields })
const bookedOn = async (days = 15) => (await call(reserve.getCurrentReserveDetail, parts(noon(days)))).data

test('books until a time is full, moves a booking to another one and never counts it against itself', async () => {
  const { data } = await call(reserve.getReserveConfigData, undefined)
  expect(data.reserveConfig!.prp_period[0]).toMatchObject({ time_hour_minute: '10:00', limit_people_number: '3' })
  // Three bookings use up the limit of 3 at 10:00, so the next one has to be refused.
  for (const prd_people_name of ['一', '二', '三']) expect((await call(reserve.setDetailData, appointment('10:00', { prd_people_name }))).code).toBe(200)
  expect((await call(reserve.setDetailData, appointment('10:00'))).message).toBe('当前时间段可预约人数已满,不可预约')
  // A time shortly after the full one gets the same refusal, so the limit covers more than the
  // exact minute.
  expect((await call(reserve.setDetailData, appointment('10:05'))).message).toBe('当前时间段可预约人数已满,不可预约')
  await call(reserve.setDetailData, appointment('11:30'))

  const booked = await bookedOn()
  // The list goes by time and then by id, which is why the 11:30 booking can be taken as the
  // fourth below.
  expect(booked.map((each) => `${each.prd_time_hour}:${each.prd_time_minute} ${each.prd_people_name}`)).toEqual(['10:00 一', '10:00 二', '10:00 三', '11:30 林女士'])
  // Kept as a function because the same move is tried twice: refused while 10:00 is full, accepted
  // once somebody there has cancelled.
  const toTen = () => change(booked[3]!, { prd_time_hour: '10', prd_time_minute: '00' })
  expect((await toTen()).code).toBe(400)
  // A full time is no hindrance for who has her place there.
  expect((await change(booked[0]!, { prd_remark: '靠窗' })).code).toBe(200)
  expect((await bookedOn())[0]).toEqual({ ...booked[0], prd_remark: '靠窗' })
  // Status 4 cancels, which leaves two of the three places at 10:00 taken and makes room for the
  // move.
  await call(reserve.setDetailData, { id: booked[0]!.id, prd_status: '4' })
  expect((await toTen()).code).toBe(200)
  // All bookings are at 10:00 now, so the id decides the order, and the moved one was made last.
  expect((await bookedOn()).at(-1)).toMatchObject({ id: booked[3]!.id, prd_time_hour: '10', prd_people_name: '林女士' })
})

test('an appointment is paid for once, whichever till it was sent to, and again when its bill was undone', async () => {
  const { data: { userData } } = await call(reserve.getReserveConfigData, undefined)
  // Needs somebody with at least two services, as the second is added after the order already
  // exists.
  const artist = userData.find(({ goodsLinkArray }) => goodsLinkArray.length > 1)!
  const [first, second] = artist.goodsLinkArray
  await call(reserve.setDetailData, appointment('15:00', { prd_user_id: artist.id, prd_member_id: 1, reserveItemData: [first!.id] }, 16))
  // Read anew at each use, since the booking changes with every step of this test.
  const booking = async () => (await bookedOn(16))[0]!
  const { id } = await booking()
  expect(await booking()).toMatchObject({ prd_member_name: '沈清禾', user: { pru_name: artist.pru_name }, detailItem: [{ rdi_goo_name: first!.goo_name }] })

  const order = (await call(reserve.takeToTill, { id })).data
  // The order is already at the till when the second service is added. Taking the booking there
  // again must give the same order, with both services in its cart.
  await change(await booking(), { reserveItemData: [first!.id, second!.id] })
  expect((await call(reserve.takeToTill, { id })).data).toMatchObject({ id: order.id, member_id: 1 })
  const key = { consumehangup_id: order.id, member_id: 1 }
  const cart = (await call(commonConsume.getShoppingCartList, key)).data
  expect(cart.map(({ chud_goo_name }) => chud_goo_name)).toEqual([first!.goo_name, second!.goo_name])
  // The prices are converted before they are added, so that sum stays a number even if they come
  // as text.
  const amount = cart.reduce((sum, { chud_totalPrice }) => sum + Number(chud_totalPrice), 0)
  const { data: snapshot } = await settle(call, { scene: 'consume', amount, member: 1, payload: { ...key, goodsData: cart.map((row) => row.id) } })
  await call(commonConsume.addinvoice, paid(snapshot.id))
  // Paying writes the bill into the booking and clears its held order, which is what makes the
  // next attempt fail.
  const bill = (await booking()).prd_settle_invoice_id
  expect(bill).toBeGreaterThan(0)
  expect((await call(reserve.takeToTill, { id })).message).toBe('该预约已结账')

  // Undoing the bill leaves its number in the booking's row, but a booking is read with bill 0
  // unless that bill still stands, so it can go to the till again.
  server.db.transaction(() => tillLedger(server.db).undo(Number(bill)))
  expect((await booking()).prd_settle_invoice_id).toBe(0)
  const again = (await call(reserve.takeToTill, { id })).data
  const cartAgain = async () => (await call(commonConsume.getShoppingCartList, { ...key, consumehangup_id: again.id })).data
  expect(await cartAgain()).toHaveLength(2)
  // Whoever has taken all of it out at the till begins anew.
  await call(commonConsume.delData, { ...key, consumehangup_id: again.id })
  // With again set, the emptied order is opened as it is. Without it, the same order is filled
  // from the booking once more, as the next two lines show.
  expect((await call(reserve.takeToTill, { id, again: true })).data).toEqual(again)
  expect(await cartAgain()).toEqual([])
  expect((await call(reserve.takeToTill, { id })).data).toEqual(again)
  expect(await cartAgain()).toHaveLength(2)
})

/** What the list of held orders says of one. */
async function heldGoods(order: Id) {
  const { list } = (await call(commonConsume.getHangUpList, { member_id: 0, page: 1, pSize: 10 })).data
  // Gives undefined when the order is not in the list, unlike an empty array for an order without
  // goods. The search covers the first ten held orders.
  return list.find(({ id }) => id === order)?.detail.map(({ chud_goo_name }) => chud_goo_name)
}

test('what changes in an appointment changes at the till, what was deleted there stays away, and who cancels leaves nothing but what was added', async () => {
  const [massage, course, other] = (await call(reserve.getReserveConfigData, undefined)).data.allGoodsData
  await call(reserve.setDetailData, appointment('11:30', { prd_people_name: '诸葛女士', reserveItemData: [massage!.id, other!.id] }, 14))
  // Looks for the name instead of a position, so other bookings on that day don't matter.
  const booking = async () => (await bookedOn(14)).find(({ prd_people_name }) => prd_people_name === '诸葛女士')!
  const { id } = await booking()
  const order = (await call(reserve.takeToTill, { id })).data
  const key = { consumehangup_id: order.id, member_id: 0 }
  const cart = async () => (await call(commonConsume.getShoppingCartList, key)).data
  // Takes the second booked service out at the till. It stays in the booking, and later changes
  // must not bring it back.
  await call(commonConsume.delData, { buff_id: (await cart())[1]!.id })
  await call(commonConsume.addShoppingCart, { bar_code: '6910000080', ...key })

  // Swaps the first service for another and sets a member. The removed service is sent along
  // again, yet the order should hold just the goods added at the till and the new service.
  await change(await booking(), { reserveItemData: [course!.id, other!.id], prd_member_id: 2 })
  // Whoever takes the order up, from the list or by the booking.
  expect(await heldGoods(order.id)).toEqual(['绿豆糕', course!.goo_name])
  expect((await call(reserve.takeToTill, { id })).data).toMatchObject({ id: order.id, member_id: 2 })
  const rows = await cart()
  const amount = rows.reduce((sum, { chud_totalPrice }) => sum + Number(chud_totalPrice), 0)
  // Starts a payment from a separate sign-in and leaves it open, so that the cancellation meets an
  // order whose money is being collected.
  const { data: snapshot } = await settle(await signIn(server), { scene: 'consume', amount, payload: { ...key, goodsData: rows.map((row) => row.id) } })
  expect((await call(reserve.setDetailData, { id, prd_status: 4 })).message).toMatch(/正在收取/)
  // Dates the open payment back to the epoch, as if it had been started long ago. The same
  // cancellation then goes through.
  server.db.sql.run`UPDATE snapshots SET at = 0 WHERE id = ${Number(snapshot.id)}`
  expect((await call(reserve.setDetailData, { id, prd_status: 4 })).code).toBe(200)
  expect(await heldGoods(order.id)).toEqual(['绿豆糕'])
})

test('a table that was called off leaves no order at the till', async () => {
  // Takes a table reservation that the shop already has: neither completed nor cancelled, without
  // a bill, and with at least one dish, since the order must have something in it.
  const { id } = server.db.sql.get`SELECT id FROM bookings WHERE kind = 'desk' AND state < 3 AND bill IS NULL AND data ->> '$.goods[0]' IS NOT NULL LIMIT 1`!
  const order = (await call(reserve.takeToTill, { id: Number(id) })).data
  expect(await heldGoods(order.id)).not.toHaveLength(0)
  await call(reserveorder.changeRecordData, { id: Number(id), drr_status: 4 })
  // Undefined means that the order itself is gone, not merely emptied.
  expect(await heldGoods(order.id)).toBeUndefined()
})

test('whoever is booked after midnight comes in the night that follows the evening', async () => {
  const salon = (await call(reserve.getItemData, undefined)).data!
  const desks = (await call(reserveorder.getListData, undefined)).data!
  const late = ['23:30', '00:30']
  // Each late time admits one person, so a single booking fills it. Both times have to be among
  // the settings for 00:30 to count as part of the night before.
  await call(reserve.setData, { ...salon, prp_period: [...salon.prp_period, ...late.map((time_hour_minute) => ({ time_hour_minute, limit_people_number: '1' }))] })
  await call(reserveorder.setConfigData, { ...desks, drc_time_period: [...desks.drc_time_period, ...late.map((start) => ({ start, end: '' }))] })
  // The Swedish locale writes dates as year-month-day, the form that Date.parse and the
  // reservation expect.
  const [evening, next] = [21, 22].map((days) => noon(days).toLocaleDateString('sv')) as [string, string]
  const atNight = Date.parse(`${next}T00:30`) / 1000

  // Both are sent with the date of day 21, although 00:30 falls on day 22 by the calendar.
  for (const time of late) await call(reserve.setDetailData, appointment(time, {}, 21))
  const [first, last, ...others] = await bookedOn(21)
  // The night booking is listed with its evening and not with the next day, while its start is the
  // true second after midnight.
  expect([others, await bookedOn(22), last!.prd_time_start]).toEqual([[], [], atNight])
  expect((await call(reserve.setDetailData, appointment('00:30', {}, 21))).message).toMatch(/已满/)
  // Frees the one place at 23:30 for the move that follows.
  await call(reserve.setDetailData, { id: first!.id, prd_status: '4' })
  expect((await change(last!, { prd_time_hour: '23', prd_time_minute: '30' })).code).toBe(200)
  // Moving from 00:30 to 23:30 has to go back to the evening, not forward to the late hour of the
  // next calendar day.
  expect((await bookedOn(21)).at(-1)).toMatchObject({ id: last!.id, prd_time_start: Date.parse(`${evening}T23:30`) / 1000 })

  await call(reserveorder.setData, { reserve_date: evening, drr_start_date: '00:30', drr_desk_id: -1, drr_people_name: '林女士', drr_people_mobile: '13800001111' })
  const seatedOn = async (calendarDate: string) => (await call(reserveorder.getCurrentReserveDetail, { calendarDate })).data
  expect([await seatedOn(evening), await seatedOn(next)]).toMatchObject([[{ reserve_date: evening, drr_start_date: atNight }], []])
})

test('a store that takes no bookings for today lets those of today come later, with whoever serves them', async () => {
  // Only Date is faked, so timers keep running and awaited calls can finish. From here on, day 0
  // is the faked day.
  vi.useFakeTimers({ now: noon(19), toFake: ['Date'] })
  await call(reserve.setDetailData, appointment('18:00', {}, 0))
  const { reserveConfig, userData, allGoodsData } = (await call(reserve.getReserveConfigData, undefined)).data
  await call(reserve.setData, { ...reserveConfig!, prp_today_limit: '2' })
  expect((await call(reserve.setDetailData, appointment('18:00', {}, 0))).message).toBe('已设置不可预约当天')
  const [booked] = await bookedOn(0)
  // The booking was made before the setting changed, so it can still be moved within the day.
  expect((await change(booked!, { prd_time_hour: '16', prd_time_minute: '30' })).code).toBe(200)
  // Restores the settings, as the shop is shared with the tests below.
  await call(reserve.setData, reserveConfig!)

  // Without a record of what this person serves, every service is offered.
  server.db.sql.run`DELETE FROM records WHERE kind = 'served' AND data ->> 'staff' = ${Number(userData[0]!.id)}`
  expect((await call(reserve.getReserveConfigData, undefined)).data.userData[0]!.goodsLinkArray).toEqual(allGoodsData)
})

test('a booking leaves each state once; what nobody accepted expires with its day', async () => {
  await call(reserve.setDetailData, appointment('18:00', { prd_status: '1' }, 17))
  await call(reserve.setDetailData, appointment('19:30', { prd_status: '1' }, 17))
  const [accepted, forgotten] = await bookedOn(17)
  const move = async (prd_status: number) => (await call(reserve.setDetailData, { id: accepted!.id, prd_status })).message
  const done = '操作成功'
  const late = '状态已变化，请刷新后再试'
  // The moves run in the order written. A waiting booking (1) can't be completed (3), accepting
  // (2) works once, and a completed booking can no longer be cancelled (4).
  expect([await move(3), await move(2), await move(2), await move(3), await move(4)]).toEqual([late, done, late, done, late])
  expect((await change(accepted!, { prd_remark: '改期' })).message).toBe(late)

  // Worked out before the clock is moved, because noon counts from the current time. Hour 24 is
  // the start of the following day.
  const midnight = noon(17).setHours(24, 0)
  vi.useFakeTimers({ now: midnight - 1000, toFake: ['Date'] })
  const states = async () => (await call(reserve.getReserveDetailData, { text: '林女士', page: 1, pSize: 2 })).data.list.map(({ prd_status }) => prd_status)
  expect(await states()).toEqual([1, 3])
  vi.setSystemTime(midnight)
  // One second later the booking nobody accepted has expired (5), while the completed one keeps
  // its state.
  expect(await states()).toEqual([5, 3])
  expect((await call(reserve.setDetailData, { id: forgotten!.id, prd_status: 2 })).message).toBe(late)
})

test('a project is booked on its days, at its times and for parties that fit', async () => {
  const types = (await call(reserve.getReserveTypeList, undefined)).data
  const [course, , hall] = (await Promise.all(types.map(async ({ id }) => (await call(reserve.getReserveProjectList, { type: id })).data))).flat()
  const project = (await call(reserve.getConfig, { id: course!.id! })).data
  // The first two open days, as seconds of their local midnight. The refusals below need the first
  // to be the current day and the day after the second to be closed.
  const [today, open] = project.events!.map((day) => Date.parse(day) / 1000) as [number, number]
  const slot = project.reserveTime![1]!
  const wanted = { prd_project_id: project.id, prd_date: open, prd_time_id: slot.id, prd_people_number: 2, prd_people_name: '林女士', prd_people_mobile: '13800001111' }
  // Each row spoils one field of a booking that is otherwise valid. The last spoils nothing, which
  // proves the rest valid and leaves one booking behind.
  const refusals = [
    [{ prd_date: open + 86400 }, '该时间不在可预约时间范围内!'],
    [{ prd_date: today }, '当天不可预约'],
    [{ prd_time_id: 9 }, '请选择预约时间段！'],
    [{ prd_people_number: 7 }, '每次最多可预约6人'],
    [{}, '操作成功'],
  ] as const
  for (const [change, message] of refusals) expect((await call(reserve.setDetailData, { ...wanted, ...change })).message).toBe(message)
  await call(reserve.setDetailData, { ...wanted, prd_project_id: hall!.id, prd_date: Date.parse(hall!.events![1]!) / 1000 })
  const { list: [whole, party] } = (await call(reserve.getReserveDetailData, { page: 1, pSize: 2 })).data
  expect(party).toMatchObject({ project: { prp_name: project.prp_name }, prd_people_number: 2, prd_time_hour: '15', prd_time_start: open + 15 * 3600, prd_time_end: open + 17 * 3600 })
  // A project without times takes up the whole day, up to its last second: 86400 - 1 = 86399.
  expect(Number(whole!.prd_time_end) - Number(whole!.prd_time_start)).toBe(86399)
})

test('a table has one party at a time, wherever its reservation comes from', async () => {
  const { deskTypeDataList } = (await call(reserveorder.getConfig, undefined)).data
  const { year, month, day } = parts(noon(18))
  // The month has to be padded here, because a date that doesn't read back exactly as written is
  // refused.
  const reserve_date = `${year}-${month.padStart(2, '0')}-${day}`
  // A true lockStatus marks a desk that is free.
  const free = async (reserve_time: string) =>
    (await call(reserveorder.getReserveDeskPosition, { desk_type_id: deskTypeDataList[0]!.id, reserve_date, reserve_time })).data.filter(({ lockStatus }) => lockStatus)
  const [table, other, ...rest] = await free('18:00')
  const reservation = { reserve_date, drr_start_date: '18:00', drr_desk_id: table!.id, drr_people_name: '林女士', drr_people_mobile: '13800001111' }
  const save = async (change: object) => (await call(reserveorder.setData, { ...reservation, ...change })).message
  const taken = `${table!.dp_name}在该时间已被预约，请选择其他桌号`
  // The same desk is refused at the same time, but not an hour later, and a party without a desk
  // is accepted beside it.
  expect([await save({}), await save({}), await save({ drr_start_date: '19:00', drr_people_name: '陈先生' }), await save({ drr_desk_id: -1 })]).toEqual(['操作成功', taken, '操作成功', '操作成功'])
  expect(await free('18:00')).toEqual([other, ...rest])

  const booked = (await call(reserveorder.getCurrentReserveDetail, { calendarDate: reserve_date })).data
  const [first, , later] = booked
  expect(booked.map(({ desk }) => desk?.dp_name)).toEqual([table!.dp_name, undefined, table!.dp_name])
  // The listed start is a number of seconds while saving expects a time of day, so it is replaced
  // even where the time stays the same.
  expect(await save({ ...later, reserve_date, drr_start_date: '18:00' })).toBe(taken)
  expect(await save({ ...first, reserve_date, drr_start_date: '18:00', drr_remark: '靠窗' })).toBe('操作成功')
  expect((await call(reserveorder.getRecordInfo, first!.id)).data).toMatchObject({ ...first, drr_remark: '靠窗' })
  await call(reserveorder.changeRecordData, { id: first!.id, drr_status: 4 })
  // The cancelled party no longer holds the desk, so the later one can move to 18:00.
  expect(await save({ ...later, reserve_date, drr_start_date: '18:00' })).toBe('操作成功')
})
