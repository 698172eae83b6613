/*
 * Follows goods through purchase, sale, transfer and return, and checks stock, debt and amounts
 * after each step. All tests work on one shop and mostly on one kind of cake, and they build on
 * each other: the return takes the purchase made before it, and later tests count on the stock and
 * the depot setting that earlier ones leave. Requests go through `call`, while `held` and `debtOf`
 * read the results directly from the database, so a wrong answer and a wrong booking both show.
 */
import { expect, test } from 'vitest'
import * as commonSettings from '#store/commonSettings.ts'
import * as erpDepot from '#store/erpDepot.ts'
import * as erpIn from '#store/erpIn.ts'
import * as erpSales from '#store/erpSales.ts'
import type { Id } from '#store/operation.ts'
import { recordsOf } from '../../kit/records.ts'
import { stockOf } from '../../ledger/stock.ts'
import { debtOf } from '../../ledger/trade.ts'
import { openTestShop } from '../../testShop.ts'
import { saveGoods } from '../goods/saveGoods.ts'

const { server: { db }, call } = await openTestShop({ members: 0 })
const [front, back] = recordsOf(db, 'depot', 1).map(({ id }) => id) as [number, number]
const supplier = recordsOf(db, 'supplier', 1)[0]!.id
const customer = recordsOf(db, 'customer', 1)[0]!.id

const goods = (name: string) => db.sql.get`SELECT id, code FROM goods WHERE name = ${name}` as { id: number; code: string }
const cake = goods('桂花糕')
/**
 * Stock of the cake in one depot, or in all of them together when no depot is given.
 */
const held = (depot?: number) => stockOf(db, 1, cake.id, 0, depot)

/**
 * Sends the draft as it stands unless `header` brings its own lines; it is spread last, so it can
 * replace any field.
 */
const purchase = async (header: object = {}) =>
  call(erpIn.addInData, { goodssupplier_id: supplier, gii_discountRate: 100, gii_primarySupplement: 0, goodsInData: (await call(erpIn.getBufferList, undefined)).data, ...header })
const newest = async () => (await call(erpIn.getInMobileList, { pageIndex: 1, pSize: 1 })).data.list[0]!

test('a purchase puts each line into its depot, owes what is not paid, and is made once', async () => {
  expect((await call(erpIn.addBufferData, { goodsCode: cake.code })).data).toBe(1)
  // The same barcode raises the quantity of the line that is there instead of adding a second one.
  await call(erpIn.addBufferData, { goodsCode: cake.code })
  const { data: [line] } = await call(erpIn.getBufferList, undefined)
  expect(line).toMatchObject({ eb_goodsName: '桂花糕', eb_goodsNumber: 2, eb_goodsDiscountRate: 100, depot_id: front, depot_number: held(front) })
  // This sets 5 pieces at 9.99 with a rate of 85. The next call sends the old copy of the line,
  // but `edited` names only the quantity, so 3 replaces 5 while price and rate stay.
  await call(erpIn.addBufferData, { ...line!, eb_goodsNumber: '5', eb_goodsPrice: '9.99', eb_goodsDiscountRate: '85' })
  // A price that was typed elsewhere stays.
  await call(erpIn.addBufferData, { ...line!, eb_goodsNumber: '3', edited: ['eb_goodsNumber'] })

  const [before, owed] = [[held(front), held(back)], debtOf(db, supplier, 0)]
  // The page holds a depot that was not saved.
  const lines = (await call(erpIn.getBufferList, undefined)).data.map((row) => ({ ...row, depot_id: back }))
  const made = { gii_discountRate: '90', gii_primarySupplement: '10', gii_note: '少一箱', goodsInData: lines }
  expect(await purchase(made)).toMatchObject({ code: 200 })
  // The first request emptied the draft, so the same lines no longer match it. This is what keeps
  // a request sent twice from buying twice.
  expect(await purchase(made)).toMatchObject({ code: 400, message: '清单已变化，请核对后再提交' })
  expect([held(front), held(back)]).toEqual([before[0], before[1]! + 3])
  // 9.99 at 85 percent is 8.49, and three of them are 25.47. The rate of 90 takes off 2.55 and
  // leaves 22.92, of which 10 is paid, so 12.92 is owed.
  expect(debtOf(db, supplier, 0) - owed).toBeCloseTo(12.92)
  expect((await call(erpIn.getBufferList, undefined)).data).toEqual([])
  expect(await newest()).toMatchObject({
    supplier: { id: supplier }, gii_total: 25.47, gii_discountAmount: 2.55, gii_primarySupplement: 10, gii_foldClause: 12.92, gii_totalPurchaseNum: 3, gii_note: '少一箱',
  })
})

test('what is returned leaves its depot and is refunded once, even when two return it at the same time', async () => {
  const { id } = await newest()
  const { data: { returnInvoice, dataItem } } = await call(erpIn.getThData, id)
  // The header claims a quantity and an amount of 0, yet the return below shows 2 and 15.28: they
  // are taken from the lines, not from what the page adds up.
  const giveBack = (giid_returnNumber: Id, lines = dataItem) => call(erpIn.editOutAdd, {
    ...returnInvoice, gii_returnInvoiceId: id, gii_returnQuantity: 0, gii_returnAmount: 0, gii_inventoryErpInCode: '', goodsOutData: lines.map((line) => ({ ...line, giid_returnNumber })),
  })
  const before = held(back)
  expect((await giveBack(4)).code).toBe(400)
  expect((await giveBack('')).message).toBe('请输入退货数量')
  expect((await giveBack(2)).code).toBe(200)
  // One piece could still go back, but `dataItem` was read before the last return and says that
  // none has, so the request counts as out of date.
  expect((await giveBack(1)).message).toBe('该单据已有新的退货，请核对后再提交')
  expect(held(back)).toBe(before - 2)

  const { data: { list: [back1] } } = await call(erpIn.getOutMobileList, { text: returnInvoice.gii_inventoryInCode })
  // The three pieces cost 22.92 after both discounts, which is 7.64 each, so two of them bring
  // back 15.28.
  expect(back1).toMatchObject({
    gii_inventoryErpInCode: returnInvoice.gii_inventoryInCode, gii_returnQuantity: 2, gii_returnAmount: 15.28, gii_settle_status: 0,
    outDetailData: [{ giid_returnNumber: 2, giid_returnAmount: 15.28, depot: { ed_name: '后仓' } }],
  })
  expect((await call(erpIn.settleInvoice, [back1!.id])).code).toBe(200)
  expect((await call(erpIn.settleInvoice, [back1!.id])).message).toBe('该退货单已结清')
})

const newSale = (header: object = {}) => ({ client_id: customer, gii_discountRate: 100, gii_primarySupplement: 0, salesAmount: 0, ...header })

test('goods that are sold on account leave a depot that has them', async () => {
  const add = (goodsCode: string) => call(erpSales.addGoodsBuf, { eb_goodsCashAmount: 0, goodsCode })
  const draft = async () => (await call(erpSales.getBufferList, undefined)).data
  const sold = (quantity: number) => draft().then(([line]) => call(erpSales.addBufferData, { ...line!, eb_goodsNumber: quantity }))
  expect((await add(cake.code)).code).toBe(200)
  const all = held(front)
  expect((await sold(all + 1)).message).toBe(`店面桂花糕库存不足，只剩${all}`)
  expect((await sold(all)).code).toBe(200)
  const stock = await call(erpDepot.getDepotGoodsStock, { depotId: back, bufferId: (await draft())[0]!.id })
  expect(stock.data).toEqual({ id: back, edn_number: held(back) })
  const owed = debtOf(db, customer, 0)
  // The 10000 is more than the goods cost. A sale accepts that, where a purchase refuses it, and
  // the customer's debt stays as it was.
  const { code } = await call(erpSales.addInData, newSale({ gii_primarySupplement: 1e4, goodsSaleData: await draft() }) as never)
  expect([code, held(front), debtOf(db, customer, 0)]).toEqual([200, 0, owed])

  // Now only the back room has any.
  await add(cake.code)
  expect(await draft()).toMatchObject([{ depot_id: back, eb_goodsNumber: 1 }])
  await call(erpSales.delBufAll, (await draft()).map(({ id }) => id))
  expect(await draft()).toEqual([])

  const { data: { list: [sale] } } = await call(erpSales.getSalesList, { clientId: customer })
  const { data: { dataItem } } = await call(erpSales.getInItemData, sale!.id)
  const given = { gii_returnInvoiceId: sale!.id, gii_returnAmount: 0, gii_returnQuantity: 1, client_id: customer, gii_inventoryErpInCode: '', settleStatus: '1' }
  expect((await call(erpSales.setOutData, { ...given, goodsOutData: dataItem.map((line) => ({ ...line, esd_return_quantity: 1 })) })).code).toBe(200)
  const { data: { list: [returned] } } = await call(erpSales.getOutList, { clientId: customer })
  // The front was sold empty, so the returned piece is all it holds. The return is settled from
  // the start because `settleStatus` was 1.
  expect([held(front), returned!.gii_settle_status]).toEqual([1, 1])
})

test('a store with one depot sells what it has, wherever that lies', async () => {
  // The setting lasts beyond this call, so it is switched back further down. With depots off, a
  // line names no depot and its stock is the total of all of them.
  await call(commonSettings.addErpSet, { erp_erp_depotStatus: '0' })
  await call(erpSales.addGoodsBuf, { eb_goodsCashAmount: 0, goodsCode: cake.code })
  const { data: [line] } = await call(erpSales.getBufferList, undefined)
  expect(line).toMatchObject({ depot_id: '', depot_number: held() })
  const { code } = await call(erpSales.addInData, newSale({ goodsSaleData: [{ ...line!, eb_goodsNumber: held() }] }) as never)
  expect([code, held()]).toEqual([200, 0])

  // Depots are switched on while somebody still writes a purchase.
  await call(erpIn.addBufferData, { goodsCode: cake.code, more: 4 })
  await call(commonSettings.addErpSet, { erp_erp_depotStatus: '1' })
  const { data: [old] } = await call(erpIn.getBufferList, undefined)
  // The line was written while depots were off and still names none. Its 5 pieces end up in the
  // front, which the sale above had left empty.
  expect((await call(erpIn.addBufferData, { ...old!, eb_goodsNumber: 5, edited: ['eb_goodsNumber'] })).code).toBe(200)
  expect([(await purchase()).code, held(front)]).toEqual([200, 5])
})

test.each([
  ['a negative payment', { gii_primarySupplement: '-5' }, '请输入正确的金额'],
  ['more than is due', { gii_primarySupplement: 1e6 }, '本次付款不能大于应付金额'],
  ['no supplier', { goodssupplier_id: customer }, '供货商不存在'],
  ['a discount of more than everything', { gii_discountRate: 0 }, '折扣率应为1到100之间的整数'],
])('a purchase with %s is refused and leaves its lines', async (_, header, message) => {
  await call(erpIn.addBufferData, { goodsCode: cake.code })
  expect((await purchase(header)).message).toBe(message)
  // Each round adds the same goods to the line that the refused one before it left, so there is
  // still one line after the last case.
  expect((await call(erpIn.getBufferList, undefined)).data).toHaveLength(1)
})

test('only goods that can lie in a depot come into a draft', async () => {
  const add = async (sent: { goodsCode: string } | object[]) => (await call(erpIn.addBufferData, sent)).message
  expect(await add({ goodsCode: '99' })).toBe('没有这个条码的商品，请先在商品列表添加')
  // Goods can also be sent as a list that names them by id; 0 as the line's own id marks it as
  // new.
  expect(await add([{ goods_id: goods('小包间').id, id: 0 }])).toBe('小包间不是实物商品，没有库存')
  saveGoods(db, undefined, { goo_name: '海盐小麻花', goo_code: '7716', goo_goodsOrService: 1, goo_status: 2 }, 0)
  expect(await add({ goodsCode: '7716' })).toBe('海盐小麻花已下架，请先在商品回收站恢复')
})

test('goods go back to their supplier from wherever they lie by now', async () => {
  await call(erpIn.addBufferData, { goodsCode: cake.code })
  const { data: [line] } = await call(erpIn.getBufferList, undefined)
  // The quantity is given outright because the draft still counts the pieces from the refused
  // purchases above.
  await purchase({ goodsInData: [{ ...line!, eb_goodsNumber: 9, eb_goodsPrice: 10, depot_id: back }] })
  await call(erpDepot.setTurnBuffer, { goodsCode: cake.code, in_store_id: back })
  const { data: [moved] } = await call(erpDepot.getBufferListData, { depotId: back })
  const [all, inFront] = [held(back), held(front)]
  // The back was empty before this purchase, so `all` is 9: two pieces stay there and 7 move to
  // the front.
  await call(erpDepot.setTurnData, { dtd_out_depot: back, detailData: [{ ...moved!, depot_id: front, eb_returnNumber: all - 2 }] })

  const { id } = await newest()
  const { data: { returnInvoice, dataItem } } = await call(erpIn.getThData, id)
  const goodsOutData = [{ ...dataItem[0]!, giid_returnNumber: 9 }]
  const sent = { ...returnInvoice, gii_returnInvoiceId: id, gii_returnQuantity: 9, gii_returnAmount: 90, gii_inventoryErpInCode: '', goodsOutData }
  expect((await call(erpIn.editOutAdd, sent)).code).toBe(200)
  // The back gives its 2 pieces and the front the other 7, so the front ends where it began. The
  // return gets a line for each depot, at 10 a piece: 20 and 70.
  expect([held(back), held(front)]).toEqual([0, inFront + all - 2 - 7])
  const { data: { list: [returned] } } = await call(erpIn.getOutMobileList, { pageIndex: 1, pSize: 1 })
  expect(returned).toMatchObject({ gii_returnAmount: 90, outDetailData: [
    { giid_returnNumber: 2, giid_returnAmount: 20, depot: { ed_name: '后仓' } }, { giid_returnNumber: 7, giid_returnAmount: 70, depot: { ed_name: '店面' } },
  ] })
})
