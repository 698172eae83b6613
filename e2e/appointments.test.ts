import { expect } from 'vitest'
import * as commonConsume from '#store/commonConsume.ts'
import * as reserve from '#store/reserve.ts'
import * as reserveorder from '#store/reserveorder.ts'
import { signIn } from '../server/testing.ts'
import { journey, type App } from './app.ts'
import { press } from './screen.ts'
import { payCash, receipt, scan } from './till.ts'

/** A day that nobody has booked yet. */
async function chooseFreeDay({ page }: App) {
  const day = new Date()
  day.setDate(day.getDate() + 20)
  const date = day.toLocaleDateString('sv')
  await page.getByLabel(/^选择日期/).fill(date)
  await page.keyboard.press('Enter')
  return date
}

const bookingsOf = ({ server }: App, name: string) => server.db.sql.all`SELECT * FROM bookings WHERE name = ${name}`

journey('moves an appointment to another time, sends it to the till and is paid once', async (app) => {
  const { server, page } = app
  const slot = (time: string) => page.getByRole('listitem', { name: time, exact: true })
  await app.open('/meiye/reserve/calendar')
  await chooseFreeDay(app)
  await slot('15:00').getByText('剩余 3').waitFor()
  await app.tap('新建 15:00 的预约')
  // Who has no card is typed in; one that is found after all counts.
  await app.see('会员读卡')
  await page.keyboard.press('Escape')
  await app.ledTo('联系人')
  await scan(app, '99887766')
  await app.see('99887766')
  await app.ledTo('联系人')
  await scan(app, '10001')
  await expect.poll(() => app.field('联系人').inputValue()).toBe('沈清禾')
  await app.tap(/陈嘉禾/)
  await app.tap('茶艺体验课')
  // She has her place, though the answer is lost.
  server.next(reserve.setDetailData, 'drop')
  const sent = page.waitForRequest(/reserve-detail\/create/)
  await app.tap('保存')
  expect((await sent).postDataJSON()).toMatchObject({ limitPeopleNumber: '3' })
  await slot('15:00').getByText('剩余 2').waitFor()

  await press(slot('15:00').getByRole('button', { name: /沈清禾/ }))
  await app.tap('修改')
  await app.tap('16:30')
  // Who was tapped by mistake doesn't serve it.
  await app.tap(/何芸/)
  await app.tap('到店分配')
  await app.tap('保存')
  await app.see('预约已保存')
  await app.tap('去结账')
  await app.row('茶艺体验课').see('¥88')
  // What is taken out there doesn't come back with the page, only with the next 去结账.
  await app.tap('清空')
  await app.see('共 0 件')
  await page.reload()
  await app.see('沈清禾')
  expect(server.db.sql.all`SELECT cart_rows.id FROM cart_rows JOIN bookings ON owner = 'held ' || held`).toEqual([])
  await page.goBack()
  // Another server makes no order of it: the till opens for her, once.
  await app.keepNumbers(false)
  await press(slot('16:30').getByRole('button', { name: /沈清禾/ }))
  await app.tap('去结账')
  await app.see('沈清禾')
  await page.reload()
  await app.see('会员读卡')
  await app.tap('关闭')
  await app.see('请选择预约的项目：茶艺体验课')
  await app.tap('重置')
  await app.gone('请选择预约的项目')
  await app.keepNumbers(true)
  await page.goBack()
  await press(slot('16:30').getByRole('button', { name: /沈清禾/ }))
  // A friend pays for her, whose card is scanned before her order is there. A cake that she has taken meanwhile isn't in it.
  await (await signIn(server))(commonConsume.addShoppingCart, { bar_code: '6910000070', consumehangup_id: 0, member_id: 1 })
  const order = Promise.withResolvers<void>()
  server.next(reserve.takeToTill, { after: order.promise })
  await app.tap('去结账')
  await app.see('会员读卡')
  await scan(app, '10002')
  order.resolve()
  await app.see('陆一鸣')
  await app.row('茶艺体验课').see('¥88')
  await payCash(app, '100')
  await app.see('沈清禾的购物车中还有未结账的商品')
  await receipt(app)

  await page.goBack()
  await press(slot('16:30').getByRole('button', { name: /沈清禾/ }))
  await app.see('茶艺体验课')
  expect(await app.control('去结账').count()).toBe(0)
  await app.tap('修改')
  await app.see('该预约已结账，新增的服务项请在消费收银另行收款')
  await app.tap('关闭')
  await app.gone('修改预约')
  // Who leaves the view before the answer is there still sees in the calendar what came of it.
  server.next(reserve.setDetailData, { delay: 1000 })
  await app.tap('完成')
  await app.tap('确定')
  await app.tap('关闭')
  await slot('16:30').getByText('已完成').waitFor({ timeout: 20_000 })
  const [booking, ...others] = bookingsOf(app, '沈清禾')
  expect(others).toEqual([])
  expect(server.db.sql.all`SELECT id FROM bills WHERE due = 8800 AND snapshot IS NOT NULL`).toEqual([{ id: booking!.bill }])
  expect(server.check()).toEqual([])
})

journey('bills an appointment as a colleague has changed it while its customer was paying', async (app) => {
  const colleague = await signIn(app.server)
  const { allGoodsData } = (await colleague(reserve.getReserveConfigData, undefined)).data
  const day = new Date()
  day.setDate(day.getDate() + 20)
  const [prd_time_year, prd_time_month, prd_time_day] = day.toLocaleDateString('sv').split('-')
  const book = (services: string[], id?: number) => colleague(reserve.setDetailData, {
    id, prd_time_year, prd_time_month, prd_time_day, prd_time_hour: '15', prd_time_minute: '00', prd_people_name: '诸葛女士', prd_people_mobile: '13800001111',
    reserveItemData: allGoodsData.filter(({ goo_name }) => services.includes(goo_name)).map((goods) => goods.id),
  })
  await book(['肩颈舒缓'])
  const id = Number(bookingsOf(app, '诸葛女士')[0]!.id)
  // What is scanned before her order is there is hers, too.
  const [order, late] = [Promise.withResolvers<void>(), Promise.withResolvers<void>()]
  app.server.next(reserve.takeToTill, { after: order.promise })
  await app.open(`/service/consume?reserveId=${id}`)
  await scan(app, '6910000070')
  order.resolve()
  await app.see('¥106')
  await app.row('桂花糕').tap('删除')
  await app.gone('桂花糕')
  await app.row('肩颈舒缓').see('¥98')
  // Whoever is served before her pays for nothing of that, also when it comes late or the page is loaded anew.
  await app.open('/service/addduration')
  app.server.next(reserve.takeToTill, { after: late.promise })
  await app.open(`/service/consume?reserveId=${id}`)
  await app.tap('关闭')
  await app.tap('重置')
  late.resolve()
  await scan(app, '6910000080')
  await app.row('绿豆糕').see('¥6')
  await app.page.reload()
  await app.see('会员读卡')
  await app.tap('关闭')
  await payCash(app, '6')
  expect(await receipt(app)).toContain('绿豆糕')
  await app.tap('挂单列表')
  await app.row('诸葛女士的预约').tap('去结账')
  await app.row('肩颈舒缓').see('¥98')
  await book(['茶艺体验课'], id)
  await payCash(app, '100')
  await app.gone('收银结账')
  await app.row('茶艺体验课').see('¥88')
  await app.tap('结账')
  // What is added now isn't on the bill.
  await app.see('收银结账')
  await book(['茶艺体验课', '现泡清茶'], id)
  await app.tap('结 账')
  await app.see('挂单中还有未结账的商品')
  expect(await receipt(app)).toContain('应收金额 : ¥88.00')
  await app.tap('挂单列表')
  await app.row('诸葛女士的预约').see('¥12')
  expect(app.server.check()).toEqual([])
})

journey('books a course in three steps, on a day that is open', async (app) => {
  const { server, page } = app
  await app.open('/plugins/reserve')
  await app.tap('茶会')
  await app.see('春茶品鉴日')
  await app.tap('手作课程')
  await app.row('中秋点心手作课').tap(/中秋点心手作课/)
  const days = page.locator('.q-date__calendar-item--in button')
  await days.first().waitFor()
  await press(days.first())
  await app.tap('立即预约')
  await app.seeInWindow('请输入预约人姓名')
  await app.type('预约人姓名', '诸葛女士')
  await app.type('预约人手机号', '13800001111')
  await app.tap('立即预约')
  await app.see('请选择预约时间段！')
  await app.tap('15:00-17:00')
  await app.tap('4人')
  server.next(reserve.setDetailData, 'refuse')
  await app.tap('立即预约')
  await app.see('操作失败，请稍后再试')
  await app.tap('立即预约')
  await app.see('预约已提交')

  await app.open('/meiye/reserve/record')
  await app.row('诸葛女士').tap(/诸葛女士/)
  await app.see('15:00-17:00')
  expect(bookingsOf(app, '诸葛女士').filter(({ kind }) => kind === 'project')).toHaveLength(1)
  expect(server.check()).toEqual([])
})

journey('finds a table that is still free, and follows its reservation from state to state', async (app) => {
  const { server, page } = app
  const colleague = await signIn(server)
  const slot = (time: string) => page.getByRole('listitem', { name: time, exact: true })
  await app.open('/canyin/reserve/calendar')
  const reserve_date = await chooseFreeDay(app)
  const reserve = (fields: object) => colleague(reserveorder.setData, { reserve_date, drr_start_date: '19:00', drr_people_name: '司徒先生', drr_people_mobile: '13900002222', ...fields })

  await app.tap('新建 19:00 的预约')
  await app.tap('大厅')
  await app.see('3号桌 4座')
  // She taps a table before those of the next area have come.
  const rooms = Promise.withResolvers<void>()
  server.next(reserveorder.getReserveDeskPosition, { after: rooms.promise })
  await app.tap('包间')
  await app.tap('3号桌 4座')
  rooms.resolve()
  await app.see('听雨 8座')
  await app.type('姓名', '诸葛女士')
  await app.tap('确定')
  await app.seeInWindow('请输入联系电话')
  await app.type('联系电话', '13800001111')
  await app.tap('确定')
  await app.see('请选择指定桌号')
  await app.tap('大厅')
  await app.tap('3号桌 4座')
  const [table] = server.db.sql.all`SELECT id FROM records WHERE kind = 'desk' AND store = 1 AND data ->> 'dp_name' = '3号桌'`
  await reserve({ drr_desk_id: Number(table!.id), drr_status: 1 })
  await app.tap('确定')
  await app.see('3号桌在该时间已被预约')
  await expect.poll(() => app.control('3号桌 4座').isDisabled()).toBe(true)
  await app.tap('4号桌 4座')
  // It is hers, though neither answer comes.
  server.next(reserveorder.setData, 'drop')
  server.next(reserveorder.setData, 'drop')
  await app.tap('确定')
  await app.see('没有收到服务器的回答。请再试一次，不会重复。')
  await app.tap('确定')
  await slot('19:00').getByText('4号桌').waitFor()
  await reserve({ drr_people_name: '端木小姐' })
  await app.skip(30_000)
  await app.row('端木小姐').see('到店分配')

  // Both stand side by side; the colleague's guest waits to be accepted.
  const other = app.row('司徒先生')
  await other.tap('接单')
  await app.see('确定接受当前预约吗？')
  await app.tap('确定')
  await other.tap('完成')
  await app.tap('确定')
  await other.see('已完成')

  // At another time the chosen table is free as well, and stays.
  await press(slot('19:00').getByRole('button', { name: /诸葛女士/ }))
  await app.tap('修改')
  await app.tap('19:30')
  await app.tap('确定')
  await app.see(/\d 19:30$/)
  await app.see('4号桌')
  const [{ id }] = bookingsOf(app, '诸葛女士') as [{ id: number }]
  await colleague(reserveorder.changeRecordData, { id, drr_status: 4 })
  await app.tap('完成')
  await app.tap('确定')
  await app.see('状态已变化，请刷新后再试')
  await app.see('已撤销')

  // Whoever comes at a time that is no longer offered is still expected.
  const config = (await colleague(reserveorder.getListData, undefined)).data!
  await colleague(reserveorder.setConfigData, { ...config, drc_time_period: config.drc_time_period.filter(({ start }) => start !== '19:00') })
  await page.reload()
  await slot('19:00').getByText('非预约时段').waitFor()
  await app.row('端木小姐').see('到店分配')
  expect(server.check()).toEqual([])
})
