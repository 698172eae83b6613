/*
 * Moves and counts stock with scanner and keyboard, and compares what the pages say with what the
 * database holds. The helpers read pieces, depots and documents straight from the tables, and
 * sellCakes books a sale behind the page's back. Journeys that book something note the stock
 * first, then work on while answers are dropped or the connection is cut. What they expect at the
 * end is an offset from those first numbers, such as cakes - 4.
 */
import { expect } from 'vitest'
import * as erpChange from '#store/erpChange.ts'
import * as erpDepot from '#store/erpDepot.ts'
import { signIn, tillLedger } from '../server/testing.ts'
import { journey, type App } from './app.ts'
import { press } from './screen.ts'
import { scan } from './till.ts'

const [tea, nuts, cake] = ['6910000160', '6910000170', '6910000070']

const depotId = ({ server }: App, name: string) => Number(server.db.sql.get`SELECT id FROM records WHERE kind = 'depot' AND store = 1 AND data ->> 'ed_name' = ${name}`!.id)

/**
 * Quantities are kept in hundredths: 2050 is 20.5 pieces, and dividing by 100.0 keeps the
 * fraction. Goods without a stock row in the depot give 0 instead of null.
 */
const stockOf = (app: App, code: string, depot: string) => Number(app.server.db.sql.get`SELECT coalesce(sum(quantity), 0) / 100.0 pieces FROM stock
  WHERE store = 1 AND goods = (SELECT id FROM goods WHERE code = ${code}) AND depot = ${depotId(app, depot)}`!.pieces)

const documents = ({ server }: App, kind: string) => server.db.sql.get`SELECT count(*) count FROM documents WHERE kind = ${kind}`!.count as number

journey('fills the shelves from the back room by scanner and keyboard alone, and finds it in the records of both', async (app) => {
  const { server, page: { keyboard } } = app
  const before = { back: stockOf(app, tea, '后仓'), front: stockOf(app, tea, '店面'), made: documents(app, 'erpTurn') }
  await app.open('/erp/depot/DepotTurn')
  await app.choose('调出仓库', '后仓')
  await scan(app, nuts)
  await app.row('手剥山核桃').see('¥26')
  // What somebody has given up would be moved with the next goods, also for whoever begins with another depot.
  await app.open('/erp/depot')
  await app.open('/erp/depot/DepotTurn')
  await app.choose('调出仓库', '店面')
  await app.see('暂无调拨商品')
  await app.choose('调出仓库', '后仓')
  await app.see('清单中有上次未提交的调拨')
  await app.tap('清空')
  await app.tap('确定')
  await app.see('暂无调拨商品')
  // The answer takes 400 ms, so the 3 is typed while the tea is still on its way to the list.
  server.next(erpDepot.setTurnBuffer, { delay: 400 })
  await scan(app, tea)
  await keyboard.type('3')
  await scan(app, nuts)
  await app.row('手剥山核桃').see('¥26')
  // Typed or not, each reading is one more.
  await scan(app, tea)
  // Read once, set to 3 by hand and read again: 4 pieces, together ¥124.
  await app.row('茉莉花茶').see('¥124')
  await keyboard.press('Enter')

  // The goods are moved, and nobody hears of it.
  server.next(erpDepot.setTurnData, 'drop')
  await keyboard.press('Enter')
  await app.see('确认调拨, 是否继续?')
  await app.tap('确定')
  await app.see('调拨成功！')
  // One document more and not two, although the answer to the first attempt was lost.
  expect([stockOf(app, tea, '后仓'), stockOf(app, tea, '店面'), documents(app, 'erpTurn')]).toEqual([before.back - 4, before.front + 4, before.made + 1])

  for (const [depot, direction, other] of [['后仓', '调出 4', '店面'], ['店面', '调入 4', '后仓']] as const) {
    await app.row(depot).act('调拨记录')
    await app.row(direction).see('茉莉花茶')
    await app.row(direction).see(new RegExp(other))
    await app.tap('返回')
  }
  await app.open('/erp/number')
  await scan(app, tea)
  await app.row('茉莉花茶').see(/，其他仓库 /)
  await app.open('/erp/depot')
  await app.row('后仓').act('删除')
  await app.tap('确定')
  await app.see(/后仓里还有.*不能删除/)
  expect(server.check()).toEqual([])
}, { width: 1280, height: 800 })

/**
 * Dates the sale ahead of the real time, so that it falls between the skips of the page's clock:
 * one at 30 s comes before the end of a 60,000 ms skip, one at 90 s after it.
 */
const sellCakes = ({ server: { db } }: App, pieces: number, secondsFromNow = 0) => db.transaction(() => {
  const sale = { goods: Number(db.sql.get`SELECT id FROM goods WHERE code = ${cake}`!.id), name: '桂花糕', quantity: pieces, listPrice: 8, price: 8, total: 8 * pieces }
  tillLedger(db, Math.floor(Date.now() / 1000) + secondsFromNow).book({ kind: 'consume', payments: [{ key: 'cashPay', value: 8 * pieces }], lines: [sale] })
})

journey('counts the shelves, finds one piece missing, and is warned of what runs out', async (app) => {
  const { server, page: { keyboard } } = app
  const [cakes, teas] = [stockOf(app, cake, '店面'), stockOf(app, tea, '店面')]
  async function find(code: string) {
    await app.open('/erp/number')
    await app.type('商品名称/条码/助记码/简称', code)
    await keyboard.press('Enter')
    await app.row('桂花糕').see('总库存')
  }
  async function warnBelow(floor: number) {
    await app.row('桂花糕').act('预警设置')
    await app.type('库存数量预警', String(floor))
    await app.tap('确认')
    await app.row('桂花糕').see(`预警下限：${floor}`)
  }
  await find(cake)
  // A floor equal to the stock gives no warning. When the stock has sunk to cakes - 4 under the
  // same floor, the warning is there.
  await warnBelow(cakes)
  await app.gone('低于库存预警数量')

  await app.open('/erp/change')
  await app.tap('盘点')
  await app.choose('盘点仓库', '店面')
  await scan(app, cake)
  await app.row('桂花糕').see('未盘点')
  // With 40 cakes this types 380, and the Backspace a minute later makes it 38. By then one is
  // sold, so 39 should be there and the row says 减少 1. The sale at 90 s comes after the count and
  // leaves that difference alone.
  await keyboard.type(`${cakes - 2}0`)
  // The shop sells one before she puts that right, and one before she has come to the next shelf.
  sellCakes(app, 1, 30)
  await app.skip(60_000)
  await keyboard.press('Backspace')
  sellCakes(app, 1, 90)
  await app.skip(60_000)
  await scan(app, tea)
  await app.row('桂花糕').see('减少 1')
  await app.row('茉莉花茶').see('未盘点')
  await app.choose('盘点仓库', '后仓')
  await app.see('清单中店面的 2 种商品也改为后仓吗？')
  await app.tap('只用于新商品')
  await app.choose('盘点仓库', '店面')
  // Raised by one to a number that was typed before, it is a new count.
  await app.row('桂花糕').tap(/^桂花糕/)
  async function recount(pieces: number, change: string) {
    await app.row('桂花糕').type('盘点数量', String(pieces))
    await keyboard.press('Enter')
    await app.row('桂花糕').see(change)
  }
  // Two are sold by now, so the books say cakes - 2: one piece above that is 增加 1, the same number
  // is 不变.
  await recount(cakes - 1, '增加 1')
  await recount(cakes - 2, '不变')
  sellCakes(app, 1, 150)
  await app.skip(60_000)
  // A third cake was sold since the count that said 不变. The piece added here must show as 增加 1,
  // not as 2 because of that sale. The number typed next is a count of its own: cakes - 4 against
  // cakes - 3 in the books, hence 减少 1.
  await app.row('桂花糕').tap('增加')
  await app.row('桂花糕').see('增加 1')
  await recount(cakes - 4, '减少 1')

  // The page ends in the midst of it. What was counted is still there, and the rest is no empty shelf.
  await app.page.reload()
  await app.row('桂花糕').see('减少 1')
  await app.tap('确认盘点')
  await app.see('茉莉花茶：请填写盘点数量')
  // No field is tapped first: the complaint about 茉莉花茶 has to put the cursor into its field.
  await keyboard.type(String(teas))
  await keyboard.press('Enter')
  await app.row('茉莉花茶').see('不变')
  // What can't be a count stops the finger that is already on the button.
  await app.row('茉莉花茶').type('盘点数量', '92.125')
  await app.tap('确认盘点')
  await app.see('盘点数量 92.125')
  await app.row('茉莉花茶').see('不变')
  // What lies behind, too, is the same kind of goods.
  await press(app.page.getByLabel('盘点仓库').first())
  await press(app.page.getByRole('option', { name: '后仓' }).filter({ visible: true }))
  await app.tap('只用于新商品')
  await app.see(/^后仓$/)
  await scan(app, cake)
  await app.row('桂花糕').see('未盘点')
  await keyboard.type(String(stockOf(app, cake, '后仓')))
  await keyboard.press('Enter')
  await app.row('桂花糕').see('不变')
  server.next(erpChange.addChangeData, 'drop')
  await app.tap('确认盘点')
  // Three lines but two kinds, since the cakes were counted in both depots. The cakes of 店面 are
  // the ones that differ.
  await app.see('共盘点 2 种商品，其中 1 种与库存不符。')
  await app.tap('确定')
  await app.see('库存盘点成功！')
  expect([stockOf(app, cake, '店面'), stockOf(app, tea, '店面')]).toEqual([cakes - 4, teas])
  await app.row('2 种商品').tap('更多')
  await app.see(`盘点前仓库库存：${cakes - 3}`)

  await find(cake)
  await app.row('桂花糕').see('低于库存预警数量')
  await warnBelow(5)
  await app.gone('低于库存预警数量')
  await app.row('桂花糕').tap(/桂花糕/)
  await app.tap('盘点记录')
  await app.row(`盘点前仓库库存：${cakes - 3}`).see('减少 1')
  expect(server.check()).toEqual([])
})

journey('asks nobody to book a count who has no right to, however often she presses Enter', async (app) => {
  const { keyboard } = app.page
  // Leaves her the right to look at counts and none to book them, so Enter on a finished list must
  // have no effect.
  await app.page.evaluate(() => (localStorage.app_auth_data = JSON.stringify({ erpChangeEdit: ['select'] })))
  await app.open('/erp/change/edite')
  await app.choose('盘点仓库', '店面')
  await scan(app, cake)
  await app.row('桂花糕').see('未盘点')
  await keyboard.type('0')
  await keyboard.press('Enter')
  await app.row('桂花糕').see('减少')
  await keyboard.press('Enter')
  // A question would keep the next code away.
  await scan(app, tea)
  await app.row('茉莉花茶').see('未盘点')
}, { width: 1280, height: 800 })

journey('types number after number for goods that were chosen from the list', async (app) => {
  for (const [path, label] of [['/erp/change/edite', '盘点数量'], ['/erp/in/add', '入库数量']] as const) {
    await app.open(path)
    await (label === '入库数量' ? app.choose('选择供货商', '丰禾干货商行') : app.choose('盘点仓库', '总库存'))
    await app.tap('选择商品')
    for (const name of ['桂花乌龙 中杯', '桂花乌龙 大杯', '茉莉绿茶 中杯']) await press(app.page.getByRole('dialog').getByText(name))
    await app.tap('确认并关闭')
    await press(app.row('桂花乌龙 中杯').field(label))
    // Each Enter has to lead on by itself: 7, 8 and 9 land in three rows without a tap in between,
    // and the last Enter leads to the field for codes.
    await app.typeEvery(300, '7\n8\n9\n')
    for (const [name, counted] of [['桂花乌龙 中杯', '7'], ['桂花乌龙 大杯', '8'], ['茉莉绿茶 中杯', '9']] as const) expect(await app.row(name).field(label).inputValue()).toBe(counted)
    await app.ledTo('输入商品条码')
  }
}, { width: 1280, height: 800 })

for (const keepsNumbers of [true, false]) {
  journey(`each line of a count stays in the depot where it was counted, or without one, where the server keeps numbers: ${keepsNumbers}`, async (app) => {
    const { keyboard } = app.page
    async function count(code: string, pieces: string) {
      await scan(app, code)
      await keyboard.type(pieces)
      await keyboard.press('Enter')
    }
    // 总库存 covers both depots, so their cakes are added up, while the tea is counted in 店面 alone.
    const [cakes, teas] = [stockOf(app, cake, '店面') + stockOf(app, cake, '后仓'), stockOf(app, tea, '店面')]
    await app.keepNumbers(keepsNumbers)
    await app.open('/erp/change/edite')
    // The choice belongs to the visit: somebody else may have counted elsewhere since.
    await app.choose('盘点仓库', '后仓')
    await app.page.reload()
    await app.see(/^后仓$/)
    await app.open('/erp/change')
    await app.page.goBack()
    await app.see(/^后仓$/)
    await app.open('/erp/change')
    await app.open('/erp/change/edite')
    await count(cake, String(cakes))
    await app.see('请先选择盘点仓库')
    await app.choose('盘点仓库', '总库存')
    await count(cake, String(cakes))
    await app.row('桂花糕').see('不变')
    // On another device she has counted one depot, on the same list.
    await (await signIn(app.server))(erpChange.addBufferData, { goodsCode: '6910000011', more: 3, depot_id: depotId(app, '后仓') })
    await count('6910000012', '2')
    await app.row('桂花乌龙 大杯').see(/^盘点：2 库存：/)
    await app.choose('盘点仓库', '店面')
    // The two are the cakes and 6910000012, counted without a depot. The colleague's line belongs
    // to 后仓 and is left out here; it is the one asked about further down, when 后仓 is given up for
    // 总库存.
    await app.see('清单中的 2 种商品也改为店面吗？')
    await app.tap('只用于新商品')
    await app.see(/^店面$/)

    await app.page.context().setOffline(true)
    await count(tea, String(teas))
    await app.see(`1 个条码没有${keepsNumbers ? '发送' : '确认'}`)
    await app.page.context().setOffline(false)
    await app.open('/erp/change')
    // The unsent code outlives leaving the page. It still goes to 店面, although no depot has been
    // chosen on this visit.
    await app.open('/erp/change/edite')
    await app.tap('重新发送')
    await app.row('茉莉花茶').see(`店面库存：${teas}`)
    await app.row('茉莉花茶').see('不变')

    // The first choice moves nothing.
    await app.choose('盘点仓库', '后仓')
    await app.see(/^后仓$/)
    await app.choose('盘点仓库', '总库存')
    await app.see('清单中后仓的 1 种商品也改为盘点总库存吗？')
    await app.tap('只用于新商品')
    await app.see(/^总库存$/)
    await count(nuts, '1')
    await app.row('手剥山核桃').see(/^盘点：1 库存：/)
    await app.page.reload()
    await app.row('手剥山核桃').see(/^盘点：1 库存：/)
    await app.row('桂花糕').see(`盘点：${cakes} 库存：${cakes}`)
    await app.row('茉莉花茶').see(`盘点：${teas} 店面库存：${teas}`)
  })
}

journey('two phones count one shop while it sells, and nothing that was scanned without a connection is lost or doubled', async (app) => {
  const { server, page: { keyboard } } = app
  const colleague = await signIn(server)
  const [cakes, teas] = [stockOf(app, cake, '店面'), stockOf(app, tea, '店面')]
  await app.open('/erp/change/edite')
  await app.choose('盘点仓库', '店面')
  await scan(app, cake)
  await keyboard.type('20.5')
  await keyboard.press('Enter')
  await app.row('桂花糕').see('盘点：20.5')

  // The same goods on another shelf, and on a third one that a colleague counts.
  await colleague(erpChange.addBufferData, { goodsCode: cake, more: cakes - 30.5, depot_id: depotId(app, '店面') })
  server.next(erpChange.addBufferData, 'drop')
  await scan(app, cake)
  await app.see(`已有 ${cakes - 10}，再加`)
  server.next(erpChange.addBufferData, 'drop')
  await keyboard.type('10')
  await keyboard.press('Enter')
  await app.row('桂花糕').see(`盘点：${cakes}`)
  // Sold after the count, so the count is not a surplus of 3, and the stock ends at cakes - 3.
  sellCakes(app, 3)

  await app.page.context().setOffline(true)
  await scan(app, tea)
  await keyboard.type(String(teas))
  await keyboard.press('Enter')
  await app.see('1 个条码没有发送')
  await app.page.context().setOffline(false)
  await app.page.reload()
  // Booking is held back while a code is unsent, even after a reload with the connection restored.
  // The unknown code 99 further down doesn't hold it back.
  await app.tap('确认盘点')
  await app.see('有条码还没有发送')
  await app.tap('重新发送')
  await app.row('茉莉花茶').see('不变')

  await scan(app, '99')
  await app.see('没有这个条码的商品，请先在商品列表添加')
  await app.tap('确认盘点')
  await app.tap('确定')
  await app.see('库存盘点成功！')
  expect([stockOf(app, cake, '店面'), stockOf(app, tea, '店面')]).toEqual([cakes - 3, teas])
  expect(server.check()).toEqual([])
})
