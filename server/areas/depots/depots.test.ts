/*
 * Checks transfers, stock-takes, depots, warnings and the stock summary of a test shop through its
 * server's calls, and compares the answers with what `held` reads from the ledger. Goods go into a
 * draft list first and are then sent as one booking; where a test needs an earlier time, another
 * account or a refusal from the ledger itself, it books directly. The tests share one database and
 * run from top to bottom, so stock, settings and even a draft line of one are still there in the
 * next. Expected amounts therefore start from what was held just before.
 */
import { expect, test } from 'vitest'
import { formatAmount } from '#shared/amount.ts'
import * as commonSettings from '#store/commonSettings.ts'
import * as erpChange from '#store/erpChange.ts'
import * as erpDepot from '#store/erpDepot.ts'
import * as erpIn from '#store/erpIn.ts'
import * as erpNumber from '#store/erpNumber.ts'
import * as erpWarning from '#store/erpWarning.ts'
import type { Id } from '#store/operation.ts'
import { recordsOf } from '../../kit/records.ts'
import type { Booking } from '../../ledger/booking.ts'
import { openLedger } from '../../ledger/ledger.ts'
import { stockOf } from '../../ledger/stock.ts'
import { openTestShop } from '../../testShop.ts'
import { tillLedger } from '../../testing.ts'
import { saveGoods } from '../goods/saveGoods.ts'

const { server: { db }, call } = await openTestShop({ members: 2 })
/**
 * The order of the records decides which is which: the first is 店面, where retail sales are taken
 * from, the second 后仓.
 */
const [front, back] = recordsOf(db, 'depot', 1).map(({ id }) => id) as [number, number]
const goods = (name: string) => db.sql.get`SELECT id, code FROM goods WHERE name = ${name}` as { id: number; code: string }
const [tea, cake] = [goods('茉莉花茶'), goods('桂花糕')]
/**
 * Specification 0, in store 1. Without a depot it is the stock of the store's open depots
 * together: what lies in a closed one is left out, as the test of the closed depot shows.
 */
const held = ({ id }: { id: number }, depot?: number) => stockOf(db, 1, id, 0, depot)

// Comes before the others have booked something, so it judges the stock and history that the shop
// opens with. Transfers have no term in the sum, as they leave the total of a store as it was.
test('the documents of all goods add up to what lies in the depots', async () => {
  const all = { pageIndex: 1, pSize: 1000 }
  for (const { id } of db.sql.all`SELECT id FROM goods WHERE kind = 1`) {
    const query = { goodsId: Number(id), ...all }
    // Quantities may arrive as text, so they pass through Number, and the total through
    // formatAmount, because toBe compares exactly and sums of fractions may not be.
    const sum = async <Row>(request: Promise<{ data: { list: Row[] } }>, quantity: (row: Row) => unknown) =>
      formatAmount((await request).data.list.reduce((total, row) => total + Number(quantity(row)), 0))
    const bought = await sum(call(erpNumber.getItem, { ...query, type: 1 }), (row) => row.giid_goodsNumber)
    const sentBack = await sum(call(erpNumber.getItem, { ...query, type: 2 }), (row) => row.giid_returnNumber)
    const sold = await sum(call(erpNumber.getSale, { ...query, type: 5 }), (row) => row.esd_quantity)
    const takenBack = await sum(call(erpNumber.getSale, { ...query, type: 6 }), (row) => row.esd_quantity)
    // A stock-take of one depot also records what the whole store had. The difference has to be
    // taken from the depot's own number where there is one, or the goods in other depots would
    // seem lost.
    const found = await sum(call(erpNumber.getChange, query), (row) => Number(row.gic_number) - Number(row.gic_old_depot_number ?? row.gic_oldNumber))
    const retail = await sum(call(erpNumber.getConsum, { ...query, text: 'consume' }), (row) => row.cid_consumeNumber)
    const returned = await sum(call(erpNumber.getConsumeReturn, { ...query, text: 'returnGoods' }), (row) => row.rgd_return_quantity)
    const lies = await sum(call(erpNumber.getGoodsDepotData, query), (row) => row.edn_number)
    expect(formatAmount(bought - sentBack - sold + takenBack + found - retail + returned), `goods ${id}`).toBe(lies)
  }
})

const turned = async (depotId = back) => (await call(erpDepot.getBufferListData, { depotId })).data
const turn = (detailData: erpDepot.TransferDraftLine[]) => call(erpDepot.setTurnData, { dtd_out_depot: back, detailData })

test('a transfer moves what its lines say, once, and both depots record it', async () => {
  // In spite of its name, `in_store_id` is the depot that the goods leave: the line turns up in
  // that depot's draft, and an empty one is refused with the request to choose where they come
  // from.
  const add = (in_store_id: Id) => call(erpDepot.setTurnBuffer, { goodsCode: tea.code, in_store_id })
  // Two scans for the back depot make one line of 2. The scan for the front makes a line in a
  // draft of its own, which is still needed at the end of this test and in the next.
  for (const depot of [back, back, front]) expect((await add(depot)).data).toBe(1)
  expect((await add('')).message).toBe('请选择调出仓库')
  const [line] = await turned()
  expect(line).toMatchObject({ eb_goodsName: '茉莉花茶', eb_returnNumber: 2, out_depot_number: held(tea, back) })
  // What is typed on one device is there on the next.
  await call(erpDepot.setTurnBuffer, { in_store_id: back, ...line!, eb_returnNumber: 5, depot_id: front, eb_goodsNote: '旧', edited: ['eb_returnNumber', 'depot_id'] })
  // One more scan adds to the typed 5 and makes 6, three times the 2 that the line began with,
  // hence three times its amount. The note 旧 was sent but not named in `edited`, so the line must
  // come back without it.
  await add(back)
  expect(await turned()).toEqual([{ ...line, eb_returnNumber: 6, eb_goodsCashAmount: 3 * Number(line!.eb_goodsCashAmount), depot_id: front, depot_number: held(tea, front) }])

  const before = [held(tea, back), held(tea, front)] as const
  // Every row spoils one field of a line that is otherwise good. The refusals must leave the draft
  // as it is, since the same line is sent successfully right after them.
  const refusals = [
    [{ depot_id: '' }, '请选择茉莉花茶的调入仓库'], [{ depot_id: back }, '茉莉花茶已在后仓，请选择其他仓库'],
    [{ eb_returnNumber: 0 }, '请输入茉莉花茶的调拨数量'], [{ eb_returnNumber: before[0] + 1 }, `后仓的茉莉花茶库存不足，只剩${before[0]}`],
  ] as const
  for (const [wrong, message] of refusals) expect((await turn([{ ...line!, depot_id: front, eb_returnNumber: 1, ...wrong }])).message).toBe(message)

  const made = [{ ...line!, depot_id: front, eb_returnNumber: '1.5', eb_goodsNote: '补货' }]
  expect((await turn(made)).code).toBe(200)
  // The first sending has used up the draft line, so a repeated one finds nothing to take and
  // moves nothing twice.
  expect((await turn(made)).message).toBe('清单已变化，请核对后再提交')
  expect([held(tea, back), held(tea, front)]).toEqual([before[0] - 1.5, before[1] + 1.5])
  // One record is found from both sides: with 2 from the depot that the goods left, with 1 from
  // the one they reached. Both stock numbers in it are those from before the transfer.
  for (const [depotId, inModel] of [[back, 2], [front, 1]] as const) {
    const { data: { list: [record] } } = await call(erpDepot.getTurnListData, { depotId, inModel, text: tea.code })
    expect(record).toMatchObject({
      dtd_turn_number: 1.5, dtd_goods_note: '补货', outDepot: { ed_name: '后仓' }, dtd_out_depot_number: before[0], inDepot: { ed_name: '店面' }, dtd_in_depot_number: before[1],
    })
  }
  expect((await call(erpDepot.getTurnListData, { depotId: front, inModel: 2 })).data.list).toEqual([])

  // Emptying the draft of one depot must not touch that of the other: the front's line of 1 stays.
  await add(back)
  await call(erpDepot.cleanBufferData, { depotId: back })
  expect([await turned(back), await turned(front)]).toEqual([[], [expect.objectContaining({ eb_returnNumber: 1 })]])
})

test('a store that keeps one depot only can still bring back what lies in another', async () => {
  await call(commonSettings.addErpSet, { erp_erp_depotStatus: '0' })
  // The line left over from the test before. With one depot kept, goods go to the front without
  // being asked where, so a line that starts there has nowhere to go.
  const stays = (await turned(front)).at(-1)
  expect((await call(erpDepot.setTurnData, { dtd_out_depot: front, detailData: [stays!] })).message).toBe('茉莉花茶已在店面，请选择其他仓库')
  await call(erpDepot.setTurnBuffer, { goodsCode: tea.code, in_store_id: back })
  const before = held(tea, front)
  // No target is chosen here, yet the one piece arrives at the front.
  expect([(await turn(await turned())).code, held(tea, front)]).toEqual([200, before + 1])
  // Set back because the tests below move and count goods in two depots again.
  await call(commonSettings.addErpSet, { erp_erp_depotStatus: '1' })
})

const counted = async () => (await call(erpChange.getBufferList, undefined)).data
/**
 * Makes of a draft line what is sent for booking. No `countedAt` is given: if the draft has a
 * number, the server then keeps that number with its moments and refuses a different one. The
 * empty number stands for a line that nobody has counted, and 6 is the highest type accepted.
 */
const countedAs = ({ id, goods_id, eb_goodsName, eb_goods_code, eb_goodsNumber }: erpChange.StockTakeDraftLine, count: Partial<erpChange.StockTakeLine>): erpChange.StockTakeLine =>
  ({ id, goods_id, gic_name: eb_goodsName, gic_goods_code: eb_goods_code, gic_oldNumber: eb_goodsNumber, gic_number: '', gic_inventoryChangeType: '6', ...count })

test('a stock-take leaves what was counted, and never takes silence for an empty shelf', async () => {
  // Scanning without `more` lists the goods and counts nothing: the second scan of the cake finds
  // its line and returns it unchanged, so there are two lines, both without a number.
  for (const { code } of [cake, cake, tea]) await call(erpChange.addBufferData, { goodsCode: code })
  const [first, second] = await counted() as [erpChange.StockTakeDraftLine, erpChange.StockTakeDraftLine]
  expect(await counted()).toMatchObject([{ eb_goodsName: '桂花糕', eb_goodsNumber: held(cake) }, { eb_goodsName: '茉莉花茶' }])
  const before = { all: held(cake), front: held(cake, front), tea: held(tea) }
  const take = (...checkData: erpChange.StockTakeLine[]) => call(erpChange.addChangeData, { checkData })

  const missing = countedAs(first, { gic_number: before.front - 1, depot_id: front, gic_inventoryChangeType: '2', gic_reason: '试吃' })
  // One bad line refuses the whole stock-take. The good line beside it must not be booked, or the
  // differences checked below would be off.
  expect((await take(missing, countedAs(second, {}))).message).toBe('请填写茉莉花茶的盘点数量')
  expect((await take(missing, countedAs(second, { gic_number: 1, gic_inventoryChangeType: '7' }))).message).toBe('请选择盘点类型')
  const made = [missing, countedAs(second, { gic_number: before.tea + 2 })]
  expect((await take(...made)).code).toBe(200)
  expect((await take(...made)).message).toBe('清单已变化，请核对后再提交')
  expect([held(cake, front), held(cake), held(tea)]).toEqual([before.front - 1, before.all - 1, before.tea + 2])

  // For a line with a depot, `gic_oldNumber` is the stock of the whole store and
  // `gic_old_depot_number` that of the depot. The tea was counted without one, so its only old
  // number is that of the store.
  const line = { gic_number: before.front - 1, gic_old_depot_number: before.front, gic_oldNumber: before.all, gic_reason: '试吃', depot: { ed_name: '店面' } }
  const { data: { list: [movement] } } = await call(erpNumber.getChange, { goodsId: cake.id })
  expect(movement).toMatchObject({ ...line, user: { username: '林晚' } })
  const { data: { list: [newest] } } = await call(erpChange.getMobileLists, { text: movement!.gii_inventoryInCode })
  expect(newest!.changeDetailData).toMatchObject([line, { gic_number: before.tea + 2, gic_oldNumber: before.tea }])
  expect((await call(erpChange.getViewone, newest!.id)).data).toMatchObject({ gii_inventoryInCode: movement!.gii_inventoryInCode })
  expect((await call(erpChange.getItemData, { id: newest!.id, pageIndex: 2, pSize: 1 })).data).toMatchObject({ list: [{ gic_name: '茉莉花茶' }], page: { totalCount: 2 } })
})

const ago = (seconds: number) => Math.floor(Date.now() / 1000) - seconds
/**
 * Sells through the till, if wanted at an earlier time. The server finds the moment of a count as
 * the highest id among the movements up to that time, so bookings of the same goods have to be
 * made here in the order of their times.
 */
const sell = ({ id }: { id: number }, quantity: number, secondsAgo = 0) => db.transaction(() => {
  const ledger = tillLedger(db, ago(secondsAgo))
  const total = quantity * 8
  ledger.book({ kind: 'consume', payments: [{ key: 'cashPay', value: total }], lines: [{ goods: id, name: '点心', quantity, listPrice: 8, price: 8, total }] })
})

test('what the till sells after the count stays sold, whoever counts and whenever that arrives', async () => {
  const count = (more: number) => call(erpChange.addBufferData, { goodsCode: cake.code, more })
  const take = async (changed: Partial<erpChange.StockTakeLine> = {}) => {
    const [line] = await counted()
    return call(erpChange.addChangeData, { checkData: [countedAs(line!, { gic_number: line!.gic_number, depot_id: line!.depot_id, ...changed })] })
  }
  const newest = async () => (await call(erpNumber.getChange, { goodsId: cake.id })).data.list[0]

  // Two phones count two shelves.
  const shelf = held(cake)
  // With S on the shelf, S - 5 and 5.5 add up to S + 0.5. The sale of 3 comes after the count, so
  // the books are read as (S - 3) + 3 = S. Half a piece was found, and S - 3 + 0.5 = S - 2.5
  // remains.
  await count(shelf - 5)
  await count(5.5)
  sell(cake, 3)
  expect(await counted()).toMatchObject([{ gic_number: shelf + 0.5, eb_goodsNumber: shelf }])
  expect((await take({ gic_number: shelf })).message).toBe('清单已变化，请核对后再提交')
  expect((await take()).code).toBe(200)
  // She puts right what was taken with the others' counts: that is no count of its own, also when somebody has just read the goods anew.
  const putRight = () => call(erpChange.addBufferData, { goodsCode: cake.code, more: 1, corrects: true })
  // A correction needs a counted number to add to. Here the draft is empty, and after the next
  // scan it has a line without a number: both are refused alike, as otherwise a correction of 1
  // would pass for a count of 1.
  expect((await putRight()).message).toBe('该商品已不在清单中')
  await call(erpChange.addBufferData, { goodsCode: cake.code })
  expect((await putRight()).message).toBe('该商品已不在清单中')
  await call(erpChange.delAll, undefined)
  expect([held(cake), await newest()]).toEqual([shelf - 2.5, expect.objectContaining({ gic_number: shelf + 0.5, gic_oldNumber: shelf })])

  // The shop sells its own goods up to this moment.
  const pastry = { id: saveGoods(db, undefined, { goo_name: '枣泥酥', goo_code: '7714', goo_goodsOrService: 1 }, 0), code: '7714' }
  // Books as another account and past the draft. No `moved` is given, so the front depot holds
  // just `quantity` afterwards.
  const colleagueCounts = (quantity: number, secondsAgo = 0) => db.transaction(() => openLedger(db, { store: 1, account: { id: 2 }, now: Math.floor(Date.now() / 1000) - secondsAgo })
    .book({ kind: 'erpCheck', lines: [{ goods: pastry.id, name: '枣泥酥', depot: front, quantity, listPrice: 0, price: 0, total: 0 }] }))
  colleagueCounts(20, 3600)

  // Counted a minute ago without a connection, in one depot, and sold since then.
  await call(erpChange.addBufferData, { goodsCode: pastry.code, depot_id: front })
  // The order in the array matters: the stock of 20 is read first, then 2 are sold, which leaves
  // 18.
  const [before] = [held(pastry, front), sell(pastry, 2, 30)]
  const [line] = await counted()
  // A count of 19 with its own time, before the sale. The last movement up to then is the
  // colleague's count, so the 2 sold since are added back to 18 and the books show 20.
  await call(erpChange.addBufferData, { ...line!, gic_number: before - 1, countedAt: ago(60), edited: ['gic_number'] })
  expect(await counted()).toMatchObject([{ depot_id: front, gic_number: before - 1, depot_number: before }])
  // A tap on + is no new count, also when it comes only with the next connection.
  await call(erpChange.addBufferData, { ...line!, gic_number: before + 1, edited: ['gic_number'] })
  // The tap came after the sale, so the line now spans the time from the count to the tap, and the
  // sale lies within it. The books may have said anything from 18 to 20; of that, 20 is closest to
  // the 21 entered.
  expect(await counted()).toMatchObject([{ gic_number: before + 1, depot_number: before }])
  await call(erpChange.addBufferData, { ...line!, gic_number: before - 1, edited: ['gic_number'], recount: { by: -2 } })
  // A colleague has found the same meanwhile, in a stock-take of her own.
  colleagueCounts(before - 3)
  // The draft says 19, and 17 are left after the colleague's count. The sale of 2 and her loss of
  // 1 both lie after the first count, so the books allow 17 to 20. The 19 fit, nothing moves, and
  // her loss is not booked a second time.
  expect([(await take()).code, held(pastry, front)]).toEqual([200, before - 3])
  // And has thrown one away that was there when he counted.
  await call(erpChange.addBufferData, { goodsCode: pastry.code, more: before - 3, depot_id: front })
  // 17 were counted, then she books 16. A later stock-take widens what the books may have said,
  // here to 16 or 17, instead of being taken for a sale. The 17 fit, and 16 stay.
  colleagueCounts(before - 4)
  expect([(await take()).code, held(pastry, front)]).toEqual([200, before - 4])

  // A colleague counts the same goods in another depot, the next one without saying where.
  for (const depot_id of [front, back, '']) await call(erpChange.addBufferData, { goodsCode: pastry.code, more: 4, depot_id })
  // An empty depot means the whole store by choice, and is kept apart from the lines of the two
  // depots. It would count their goods again, so it goes before the rest is sent.
  const whole = (await counted()).at(-1)!
  expect(whole).toMatchObject({ depot_id: '', gic_number: 4 })
  await call(erpChange.delBufferData, whole.id)
  const lines = (await counted()).map((line) => countedAs(line, { gic_number: line.gic_number, depot_id: line.depot_id }))
  expect(lines).toHaveLength(2)
  expect((await call(erpChange.addChangeData, { checkData: lines.map((line) => ({ ...line, depot_id: back })) })).message).toMatch('枣泥酥盘点了两次')
  expect([(await call(erpChange.addChangeData, { checkData: lines })).code, held(pastry, front), held(pastry, back)]).toEqual([200, 4, 4])

  // What was sold can't have been missing.
  await call(erpChange.addBufferData, { goodsCode: cake.code })
  sell(cake, 2)
  const all = held(cake)
  // The count of 0 is dated before the sale, when the books had more than `all`. The loss is
  // limited to what is left now, so the stock ends at 0 and not below, and the old number recorded
  // is `all`.
  expect([(await take({ gic_number: 0, countedAt: ago(60) })).code, held(cake)]).toEqual([200, 0])
  expect(await newest()).toMatchObject({ gic_number: 0, gic_oldNumber: all })
})

// Of 15, one is sold between the two counts, so the books may have said 14 or 15. A sum of 15 or
// 14 fits and leaves the 14 in stock. With 13 the closest is 14, so one is missing and 13 stay;
// with 16 it is 15, so one is found and 15 stay.
test.each([
  ['was counted', [3, 12], 14],
  ['was not counted', [3, 11], 14],
  ['hides nothing that is missing as well', [3, 10], 13],
  ['hides nothing that is found as well', [3, 13], 15],
])('what is sold between two shelves with the same goods %s: %j of 15', async (_, [first, second], left) => {
  // Off sale, but still there.
  const id = saveGoods(db, undefined, { goo_name: '椰蓉酥', goo_code: `7715${left}${second}`, goo_goodsOrService: 1, goo_status: 2 }, 0)
  db.transaction(() => tillLedger(db, ago(120)).book({ kind: 'erpCheck', lines: [{ goods: id, name: '椰蓉酥', depot: front, quantity: 15, listPrice: 0, price: 0, total: 0 }] }))
  sell({ id }, 1, 30)
  // The code has `second` in it because two of the cases share the same `left`, and each case
  // needs goods of its own.
  const count = (more: number | undefined, secondsAgo: number) => call(erpChange.addBufferData, { goodsCode: `7715${left}${second}`, more, countedAt: ago(secondsAgo), depot_id: '' })
  // The first count was on its way for longer.
  await count(second, 0)
  // This count is older than the one already in the draft. The line must reach back to it while
  // its end stays at the later count, so that the sale lies in between; the order of arrival must
  // not matter.
  await count(first, 60)
  const [line] = await counted()
  const checkData = [countedAs(line!, { gic_number: line!.gic_number })]
  expect([line!.gic_number, (await call(erpChange.addChangeData, { checkData })).code, held({ id })]).toEqual([first! + second!, 200, left])
})

test('a depot that holds goods, or ever did, stays', async () => {
  const remove = async (id: Id) => (await call(erpDepot.delAll, { id })).message
  const depot = { ed_code: 'CK9', ed_name: '摊位', ed_place: '夜市', ed_status: 1 }
  expect((await call(erpDepot.setData, { ...depot, ed_bind_user: [] })).message).toBe('请选择操作员')
  const add = async () => {
    expect((await call(erpDepot.setData, { ...depot, ed_bind_user: [1] })).code).toBe(200)
    // The first in the list has to be the newest: when the last stall is added, a closed one of
    // the same name is there too, and that one can't be deleted.
    return (await call(erpDepot.getListData, { text: '摊' })).data.list[0]!
  }
  const stall = await add()
  expect(stall.ed_bind_user).toBe('1')
  const move = async (from: Id, to: Id) => {
    await call(erpDepot.setTurnBuffer, { goodsCode: tea.code, in_store_id: from })
    const [line] = (await call(erpDepot.getBufferListData, { depotId: from })).data
    expect((await call(erpDepot.setTurnData, { dtd_out_depot: from, detailData: [{ ...line!, depot_id: to }] })).code).toBe(200)
  }
  // One piece goes in and comes out again. While it is there, the goods forbid deleting;
  // afterwards the records of its coming and going do, and closing is what remains.
  await move(back, stall.id)
  expect(await remove(stall.id)).toBe('摊位里还有茉莉花茶，不能删除')
  await move(stall.id, back)
  expect(await remove(stall.id)).toBe('摊位有出入库记录，不能删除，可以改为关闭')
  await call(erpDepot.setData, { id: stall.id, ed_status: 2 })
  // The closed stall is no longer among the depots to choose from.
  expect((await call(erpDepot.getAllData, undefined)).data).toHaveLength(2)
  expect(await call(erpDepot.delAll, { id: (await add()).id })).toMatchObject({ code: 200 })
})

test('a closed depot sells and takes nothing, but can be counted and emptied', async () => {
  const set = (id: Id, ed_status: number) => call(erpDepot.setData, { id, ed_status })
  expect((await set(front, 2)).message).toBe('零售从店面出库，不能关闭，请先另设零售默认仓')
  const book = (booking: Booking) => db.transaction(() => tillLedger(db).book(booking))
  const line = (quantity: number, more = {}) => ({ goods: cake.id, name: '桂花糕', quantity, listPrice: 0, price: 0, total: 0, ...more })
  const [inFront, inBack] = [6, 4]
  for (const depot of [front, back]) book({ kind: 'erpCheck', lines: [line(5, { depot })] })
  // Takes the 5 in front and 1 from the back. When it is undone the back is closed, so all 6
  // return to the front: 6 there, and 4 still in the back.
  const sale = book({ kind: 'consume', lines: [line(6)] })
  expect((await set(back, 2)).code).toBe(200)
  // What was taken from there comes back to where it is sold.
  db.transaction(() => tillLedger(db).undo(sale.id))
  expect([held(cake, front), held(cake, back)]).toEqual([inFront, inBack])
  expect([held(cake), (await call(erpDepot.getListData, { text: '后仓' })).data.list[0]!.ed_contents]).toEqual([inFront, expect.stringMatching(/^.+等\d+种商品$/)])

  const [party, customer] = [recordsOf(db, 'supplier', 1)[0]!.id, recordsOf(db, 'customer', 1)[0]!.id]
  const refused = '后仓已关闭，请选择其他仓库'
  // The 4 in the closed depot don't count for a sale, so 7 are too many.
  expect(() => book({ kind: 'consume', lines: [line(inFront + 1)] })).toThrow(`桂花糕库存不足，只剩${inFront}`)
  expect(() => book({ kind: 'erpSale', party: customer, lines: [line(1, { depot: back })] })).toThrow(refused)
  expect(() => book({ kind: 'erpIn', party, lines: [line(1, { depot: back })] })).toThrow(refused)
  expect(() => book({ kind: 'erpTurn', lines: [line(1, { depot: front, target: back })] })).toThrow(refused)

  book({ kind: 'erpCheck', lines: [line(inBack + 1, { depot: back })] })
  // What comes from there while the shop is counted was not on its shelves before.
  await call(erpChange.addBufferData, { goodsCode: cake.code, more: inFront })
  book({ kind: 'erpTurn', lines: [line(inBack + 1, { depot: back, target: front })] })
  // The transfer brought 5 to the front after the count, which makes 11. They are subtracted
  // again, and the books show 6 for the moment of the count.
  expect(await counted()).toMatchObject([{ gic_number: inFront, eb_goodsNumber: inFront }])
  await call(erpChange.delAll, undefined)
  expect([held(cake, back), held(cake)]).toEqual([0, inFront + inBack + 1])
  await set(back, 1)
})

test('goods below their floor, or due, come first until that has changed', async () => {
  const set = (gn_count_warning: number, gn_maturity_time?: number) =>
    call(erpNumber.setNumber, { gn_count_warning, gn_maturity_time, numberData: [{ main_goods_id: tea.id, main_spe_id: 0 }] })
  const first = async () => (await call(erpNumber.getListData, { inType: 1, pSize: 2 })).data.list
  const warnings = async (id: Id = 0) => Object.values((await call(erpNumber.getWarningRules, { id })).data)
  // The shop has warnings of its own, so the tests below look for one more or one less.
  const [others] = [await warnings()]
  await set(held(tea) + 1)
  expect(await first()).toMatchObject([{ goo_name: '茉莉花茶', gn_count_warning: held(tea) + 1, gn_number: held(tea) }, { goo_name: '海盐小麻花' }])
  expect(await warnings()).toEqual([others![0]! + 1, others![1]])
  // A floor equal to the stock is not yet undercut, so the first number falls back while the date
  // raises the second. Leaving the date out in the next call clears it.
  await set(held(tea), 1)
  expect(await warnings()).toEqual([others![0], others![1]! + 1])

  await set(0)
  expect(await warnings()).toEqual(others)
})

test('a rule counts what has reached either of its limits, or only what has reached both', async () => {
  // Stock is kept in hundredths, so 2000 are the 20 pieces of the first two rules.
  const all = db.sql.get`SELECT total(held < 2000) short FROM stocked WHERE store = 1`!.short
  await call(erpNumber.setNumber, { gn_count_warning: 0, gn_maturity_time: 5, numberData: [{ main_goods_id: cake.id, main_spe_id: 0 }] })
  // A time of 0 sets no limit, so nothing is due in the first row. With type 2 the cake must be
  // short and due: a limit equal to its stock gives 0, one more gives 1 in both numbers.
  for (const [rule, counts] of [
    [{ wr_type: '1', wr_count: 20, wr_time: 0 }, [all, 0]],
    [{ wr_type: '1', wr_count: 20, wr_time: 6 }, [all, 1]],
    [{ wr_type: '2', wr_count: held(cake), wr_time: 6 }, [0, 0]],
    [{ wr_type: '2', wr_count: held(cake) + 1, wr_time: 6 }, [1, 1]],
  ] as const) {
    await call(erpWarning.setData, { wr_title: '节前', ...rule })
    const { data: [newest] } = await call(erpWarning.getData, undefined)
    expect(newest).toMatchObject({ wr_title: '节前', store: { name: '山月茶点铺' } })
    expect(Object.values((await call(erpNumber.getWarningRules, { id: newest!.id })).data)).toEqual(counts)
  }
})

test('the summary has what the store keeps, is owed and owes, and what this month has moved', async () => {
  const { data: before } = await call(erpNumber.getTotal, undefined)
  expect(before).toMatchObject({ goodsCount: db.sql.get`SELECT count(*) count FROM goods WHERE kind = 1`!.count, goodsNumber: db.sql.get`SELECT sum(quantity) / 100.0 pieces FROM stock WHERE store = 1`!.pieces })
  const { data: [line] } = (await call(erpIn.addBufferData, { goodsCode: cake.code }), await call(erpIn.getBufferList, undefined))
  const supplier = recordsOf(db, 'supplier', 1)[0]!.id
  // 10 at 2.5 are 25, and 90 percent of that is 22.5, which counts as bought. The supplement of 1
  // comes off what is owed to the supplier: 21.5.
  await call(erpIn.addInData, { goodssupplier_id: supplier, gii_discountRate: 90, gii_primarySupplement: 1, goodsInData: [{ ...line!, eb_goodsNumber: 10, eb_goodsPrice: 2.5 }] })
  db.transaction(() => {
    const ledger = tillLedger(db)
    const sale = { goods: cake.id, name: '桂花糕', quantity: 1, listPrice: 8, price: 8, total: 8 }
    // A sale undone at once must leave no trace in the summary, which is why the rest is expected
    // to equal `before`.
    ledger.undo(ledger.book({ kind: 'consume', payments: [{ key: 'cashPay', value: 8 }], lines: [sale] }).id)
  })
  const { data: after } = await call(erpNumber.getTotal, undefined)
  expect(after).toEqual({
    ...before, goodsNumber: before.goodsNumber + 10, inNumber: before.inNumber + 10, inMoney: formatAmount(before.inMoney + 22.5), supplierMoney: formatAmount(before.supplierMoney + 21.5),
  })
})
