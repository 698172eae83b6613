/*
 * Plays the exchange of goods for points and cash at the till, from reading a card to the receipt,
 * and compares the screen with what the database holds. Answers are delayed, lost or refused at
 * chosen moments, so that cards, scans and payments overlap. Each journey runs on the state its
 * earlier steps left, and the ledger check comes last, when every sale has been booked.
 */
import { expect } from 'vitest'
import { cardReader } from '#store/components.ts'
import * as jfExchange from '#store/jfExchange.ts'
import { tillLedger } from '../server/testing.ts'
import { journey, type App } from './app.ts'
import { pressTwice } from './screen.ts'
import { payCash, readCard, receipt, scan } from './till.ts'

/**
 * Amounts are stored in hundredths, and dividing by 100.0 rather than 100 keeps the fraction. Only
 * bills with a snapshot count.
 */
const bills = ({ server }: App) => server.db.sql.get`SELECT count(*) bills, sum(real) / 100.0 paid FROM bills WHERE kind = 'jfmall' AND snapshot IS NOT NULL`
const pointsOf = ({ server }: App, card: string) => server.db.sql.get`SELECT points / 100.0 points FROM members WHERE card = ${card}`!.points

journey('exchanges points and cash for what was scanned, at the prices of a gold member, on one bill', async (app) => {
  const { server } = app
  await app.open('/jfmall/exchange')
  await app.see('会员读卡')
  await scan(app, '6910000170')
  await app.see('6910000170 请先读卡')
  // However late the card is read, what was scanned after it is for her.
  const card = Promise.withResolvers<void>()
  server.next(cardReader, { after: card.promise })
  await scan(app, '10001')
  await scan(app, '6910000170')
  card.resolve()
  await app.row('手剥山核桃').see('¥18 + 200积分')
  await scan(app, '6910000170')
  // Both parts grow with the quantity: 2 × 18 = 36 in cash and 2 × 200 = 400 points.
  await app.row('手剥山核桃').see('¥36 + 400积分')
  await scan(app, '6910000080')
  await app.see('绿豆糕不是积分商城的商品')
  // Without an answer nobody knows that this is no card.
  server.next(cardReader, 'lose')
  server.next(cardReader, 'lose')
  await scan(app, '10003')
  await app.see('网络连接失败，请检查网络后重试')

  await app.tap('选择商品')
  await app.row('茉莉花茶').see('600积分')
  await app.row('茉莉花茶').control('选择').check()
  await app.row('明前龙井 50克').control('选择').check()
  // One answer tells late what her card held now.
  const [told, late] = [Promise.withResolvers<void>(), Promise.withResolvers<void>()]
  // The response is fetched at once, so it holds the points from before the deduction, but the
  // page gets it only when late is resolved. Only one request is caught, and the next one goes
  // through.
  await app.page.route(/member\/view/, async (route) => {
    const response = await route.fetch()
    told.resolve()
    await late.promise
    await route.fulfill({ response })
  }, { times: 1 })
  await app.tap('确认并关闭')
  await app.row('明前龙井 50克').see('¥60 + 900积分')
  await told.promise
  // Another till takes from her card meanwhile.
  server.db.transaction(() => tillLedger(server.db).book({ kind: 'deductPoint', member: { id: 1, card: '10001', name: '沈清禾' }, points: -100 }))
  await app.row('茉莉花茶').tap('增加')
  // The cart needs 2 × 200 + 900 + 2 × 600 = 2500 points, so 600 missing means that the card now
  // holds 1900.
  await app.see('还差600')
  const answered = app.page.waitForEvent('requestfinished', (request) => /member\/view/.test(request.url()))
  late.resolve()
  await answered
  // The older answer has arrived by now and must not replace the newer balance.
  await app.see('还差600')
  await app.tap('结账')
  await app.see('您的积分或储值不足请重新选择兑换商品，或充值')
  await app.row('茉莉花茶').tap('删除')
  await app.gone('还差600')

  server.next(jfExchange.addinvoice, 'drop')
  server.next(jfExchange.addinvoice, 'drop')
  await payCash(app, '100')
  // Pressed twice on purpose: the sale may still end up on one bill only, which the count below
  // proves.
  await pressTwice(app.control('重新入账'))
  // 2 × 18 + 60 = 96, so 100 in cash gives 4 back, and the points are 400 + 900 = 1300.
  expect(await receipt(app)).toMatch(/手剥山核桃\n  2 × ¥18.00[^]*明前龙井 50克\n  1 × ¥60.00[^]*另付积分 1300[^]*找零 ¥4.00/)
  await app.see('共 0 件')
  expect(bills(app)).toEqual({ bills: 1, paid: 96 })
  expect(server.check()).toEqual([])
})

journey('exchanges points alone, after an earlier sale that was still open', async (app) => {
  const { server } = app
  await app.open('/jfmall/exchange')
  await readCard(app, '10001')
  await scan(app, '6910000170')
  await app.row('手剥山核桃').see('¥18 + 200积分')
  server.next(jfExchange.addinvoice, { code: 400, message: '打烊了' })
  await payCash(app, '18')
  await app.see('打烊了')
  // Puts the refused sale aside. The cart is free again, but the sale stays open and stops the
  // next checkout until it is booked.
  await app.tap('稍后处理')
  await app.see('共 0 件')

  // The next member's card and goods come at once, with no dialog open.
  const card = Promise.withResolvers<void>()
  server.next(cardReader, { after: card.promise })
  await scan(app, '10003')
  await scan(app, '6910000070')
  card.resolve()
  await app.row('桂花糕').see('80积分')
  await app.tap('结账')
  await app.see('上一笔收款还没有入账')
  await app.tap('入账')
  expect(await receipt(app)).toContain('沈清禾')
  await app.see('另付')
  await app.tap('结 账')
  expect(await receipt(app)).toMatch(/另付积分 80\n[^]*顾南枝/)
  // The second bill adds nothing to the cash, since it was paid in points alone. The 80 points
  // spent leave 50 on the card.
  expect([bills(app), pointsOf(app, '10003')]).toEqual([{ bills: 2, paid: 18 }, 50])
  expect(server.check()).toEqual([])
})
