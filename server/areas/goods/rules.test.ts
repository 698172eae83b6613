/*
 * Drives the rules for goods through the same calls as the pages: saved sends a change and reads
 * the goods back, regroup edits the groups of specifications, and stock delivers or sells through
 * the ledger. The tests run one after the other on a single shop, so each brings goods with names
 * and codes of its own. Where a rule concerns what was sold and comes back, undoLast takes back
 * the newest bill and has to follow before anything else is booked.
 */
import { expect, test } from 'vitest'
import { sentSpecifications, specificationsMaker, type ValueGroup } from '#shared/goodsSpecifications.ts'
import * as commonConsume from '#store/commonConsume.ts'
import * as components from '#store/components.ts'
import * as erpNumber from '#store/erpNumber.ts'
import * as erpSales from '#store/erpSales.ts'
import * as goodsManage from '#store/goodsManage.ts'
import * as goodsType from '#store/goodsType.ts'
import type { Id } from '#store/operation.ts'
import { recordsOf } from '../../kit/records.ts'
import { openTestShop } from '../../testShop.ts'
import { tillLedger } from '../../testing.ts'
import { saveGoods, saveParts } from './saveGoods.ts'

const { server: { db }, call } = await openTestShop()

/** Saves goods and gives them as they are read afterwards. */
async function saved(change: goodsManage.GoodsChange) {
  const { code, message } = await call(goodsManage.addData, change)
  // A refusal becomes an exception here, so that tests can expect it with rejects.toThrow.
  if (code !== 200) throw new Error(message)
  // Saving does not tell the id of new goods, so the highest one is taken. That holds as long as
  // nothing else adds goods in between.
  return read(change.id ?? Number(db.sql.get`SELECT max(id) id FROM goods`!.id))
}
const read = async (id: Id) => (await call(goodsManage.getItemData, id)).data

function stock(goods: Id, specification: Id, quantity: number) {
  const ledger = tillLedger(db)
  const name = String(db.sql.get`SELECT name FROM goods WHERE id = ${Number(goods)}`!.name)
  const line = { goods: Number(goods), specification: Number(specification), name, quantity: Math.abs(quantity), listPrice: 1, price: 1, total: Math.abs(quantity) }
  const party = Number(db.sql.get`SELECT id FROM records WHERE kind = 'supplier' AND store = 1`!.id)
  // More than zero is a delivery from a supplier, anything else a sale for cash. Each piece costs
  // 1, so -2 books two pieces with a total of 2 and a payment of 2.
  db.transaction(() => ledger.book(quantity > 0 ? { kind: 'erpIn', party, lines: [line] } : { kind: 'consume', lines: [line], payments: [{ key: 'cashPay', value: -quantity }] }))
}

/** Changes the groups of specified goods as their page does, and gives the lines by their names. */
async function regroup(id: Id, change: (groups: ValueGroup[]) => void) {
  const { defuld, newSpeListArray } = await read(id)
  // The maker gets the lines as they were before the change, so that it can recognise them in the
  // changed groups.
  const make = specificationsMaker(newSpeListArray!)
  const groups = defuld as ValueGroup[]
  change(groups)
  const lines = make(groups)
  // A line without a price gets one from the length of its values: 大 and 墨绿 give 1 + 2 = 3. A line
  // that has a price keeps it, which is how the tests tell old lines from new ones.
  for (const { own, values } of lines) own.standardSellingPrice ||= values.reduce((sum, { itemValue }) => sum + itemValue.length, 0)
  await saved({ id, goo_size: 1, ...sentSpecifications(groups, lines) })
  return linesOf(id)
}

/**
 * The title is the key and the id comes first in the value, so a test can see whether a line is
 * still the same one under another name.
 */
const linesOf = async (id: Id) => Object.fromEntries((await read(id)).newSpeListArray!.map((line) =>
  [line.sl_title, [line.id, line.sl_barCode, line.sl_sellingPrice, line.sl_inventory]]))

test('specifications keep what they have through one change of the groups after the other', async () => {
  const { goodsItem: { id } } = await saved({ goo_name: '棉麻围裙', goo_code: '8801', goo_goodsOrService: 1, goo_size: 1 })
  const first = await regroup(id, (groups) => groups.push(
    { mainValue: '颜色', layoutItem: [{ id: -1, itemValue: '蓝' }, { id: -2, itemValue: '米白' }] },
    { mainValue: '尺码', layoutItem: [{ id: -3, itemValue: '大' }] },
    { mainValue: '花纹', layoutItem: [] },
  ))
  // The group with fewer values leads, here one size before two colours. The pattern has no values
  // and adds nothing to the titles.
  expect(Object.keys(first)).toEqual(['大/蓝', '大/米白'])
  const [blue] = first['大/蓝']!
  // The price is kept in hundredths, so 5900 is read as 59 below.
  db.sql.run`UPDATE specifications SET code = '88011', price = 5900 WHERE id = ${blue as number}`
  stock(id, blue as number, 7)
  const kept = [blue, '88011', 59, 7]

  // The sizes now outnumber the colours, and come second.
  const more = await regroup(id, ([, sizes]) => sizes!.layoutItem.push({ id: -1, itemValue: '中' }, { id: -2, itemValue: '小' }))
  expect(Object.keys(more)).toEqual(['蓝/大', '蓝/中', '蓝/小', '米白/大', '米白/中', '米白/小'])
  // The title has turned round, but id, code, price and stock are still those of the same line.
  expect(more['蓝/大']).toEqual(kept)
  expect(more['米白/大']).toEqual(first['大/米白'])

  // The first colour gets a new text under its old id, one colour is new, and the size 中 goes.
  // With three colours and two sizes, the sizes lead again.
  const renamed = await regroup(id, ([colours, sizes]) => {
    colours!.layoutItem[0]!.itemValue = '靛蓝'
    colours!.layoutItem.push({ id: -1, itemValue: '墨绿' })
    sizes!.layoutItem.splice(1, 1)
  })
  // Renaming keeps the line with its stock of 7. The lines of the new colour get new ids, no code,
  // and a price of 1 + 2 = 3.
  expect(renamed).toEqual({
    '大/靛蓝': kept, '大/米白': first['大/米白'], '大/墨绿': [expect.any(Number), '', 3, 0],
    '小/靛蓝': more['蓝/小'], '小/米白': more['米白/小'], '小/墨绿': [expect.any(Number), '', 3, 0],
  })

  // Removing the colour would take the line with the 7 pieces along.
  await expect(regroup(id, ([colours]) => colours!.layoutItem.shift())).rejects.toThrow('规格大/靛蓝还有库存，不能删除')
  await expect(regroup(id, ([colours]) => colours!.layoutItem[1]!.itemValue = '靛蓝')).rejects.toThrow('子规格靛蓝重复')
  // Neither of the refused changes may leave a trace.
  expect(await linesOf(id)).toEqual(renamed)
  await expect(saved({ id, goo_size: 0 })).rejects.toThrow('棉麻围裙还有库存，不能关闭商品规格')
})

test('members pay what was set for their level, for the goods or for a specification', async () => {
  const [level] = (await call(goodsManage.getLevelPrice, { goods_id: 1 })).data.map(({ level_id }) => level_id)
  const { goodsItem: { id } } = await saved({ goo_name: '竹茶则', goo_code: '8802', goo_goodsOrService: 2, goo_price: '20' })
  const rows = (await call(goodsManage.getLevelPrice, { goods_id: id })).data
  // Only the first level gets values; the rows of the others go back as they came.
  await saved({ id, goo_discountType: '1', goodsDiscount: rows.map((row) => row.level_id === level ? { ...row, mlp_discount: '90', mlp_price: '19.5' } : row) })
  expect((await call(goodsManage.getLevelPrice, { goods_id: id })).data[0]).toMatchObject({ level_id: level, mlp_discount: 90, mlp_price: 19.5 })
  expect((await call(goodsManage.addData, { id, goodsDiscount: [{ ...rows[0]!, mlp_discount: '100.5' }] })).message).toBe('折扣不能大于100')

  // The prices follow from the names: 湘妃竹 costs 3 and 紫竹 costs 2.
  await regroup(id, (groups) => groups.push({ mainValue: '材质', layoutItem: [{ id: -1, itemValue: '湘妃竹' }, { id: -2, itemValue: '紫竹' }] }))
  const { list, columns } = (await call(goodsManage.getLevelSpecPrice, { goods_id: id })).data
  // Columns come in the order of the levels, so the first one for a price belongs to the level
  // chosen above.
  const field = columns.find(({ type }) => type === 'price')!.field
  await saved({ id, goo_discountType: '2', goodsDiscount: [{ ...list[0]!, [field]: '2.5' }, list[1]!] })
  // Sent by a page that was opened before there was this level.
  await saved({ id, goodsDiscount: [{ ...list[0]!, [field]: undefined }] })
  const cells = (await call(goodsManage.getLevelSpecPrice, { goods_id: id })).data.columnDefData.filter((cell) => cell.field === field)
  // The missing value has left the 2.5 as it was, and the second specification never had one.
  expect(cells.map(({ value }) => value)).toEqual([2.5, ''])

  const member = Number(db.sql.get`SELECT id FROM members WHERE card = '10001'`!.id)
  db.sql.run`UPDATE members SET level = ${Number(level)} WHERE id = ${member}`
  for (const { spe_id } of list) await call(commonConsume.addShoppingCart, { member_id: member, consumehangup_id: 0, goods_id: id, chud_specificationId: spe_id })
  const cart = (await call(commonConsume.getShoppingCartList, { member_id: member, consumehangup_id: 0 })).data
  // The first specification costs the 2.5 of the level. The second has no price for it and costs
  // its ordinary 2.
  expect(cart.map(({ chud_selling_price }) => chud_selling_price)).toEqual([2.5, 2])
})

test('among goods with the same sort number the newest stand first, in stock, too', async () => {
  // The older one is saved first, so that only the later id can put the new one in front.
  for (const goo_name of ['旧茶巾', '新茶巾']) await saved({ goo_name, goo_sort: 7, goo_goodsOrService: 1 })
  const names = (reply: { data: { list: { goo_name: string }[] } }) => reply.data.list.map(({ goo_name }) => goo_name)
  expect(names(await call(goodsManage.getListData, { text: '茶巾', page: 1, pSize: 10 }))).toEqual(['新茶巾', '旧茶巾'])
  expect(names(await call(erpNumber.getListData, { text: '茶巾' }))).toEqual(['新茶巾', '旧茶巾'])
})

test('a bar code means one article, or the cashier has to choose', async () => {
  // The code belongs to goods that the shop has from the start, and the message names them.
  await expect(saved({ goo_name: '茶巾', goo_code: '6910000070', goo_goodsOrService: 1 })).rejects.toThrow('条码6910000070已被商品“桂花糕”使用')
  const { goodsItem: { id } } = await saved({ goo_name: '茶巾', goo_code: '8803', goo_goodsOrService: 2 })
  const scan = async () => (await call(commonConsume.addShoppingCart, { member_id: 0, consumehangup_id: 0, bar_code: '8803' }))
  // The goods keep 8803 while their two sizes have no code, so a scan finds the goods but cannot
  // tell the size.
  await regroup(id, (groups) => groups.push({ mainValue: '尺寸', layoutItem: [{ id: -1, itemValue: '大' }, { id: -2, itemValue: '小' }] }))
  // Told for certain, or the till would look for a member of that number.
  expect(await scan()).toMatchObject({ code: components.GOODS_REFUSED, message: '茶巾按规格销售，请点“选择商品”选取' })
  // Now both sizes bear the code as well, and a scan has several matches.
  db.sql.run`UPDATE specifications SET code = '8803' WHERE goods = ${id as number}`
  expect(await scan()).toMatchObject({ code: components.GOODS_REFUSED, message: '这个条码对应多个商品或规格，请点“选择商品”选取' })
})

test('a bar code that somebody else has taken is refused wherever goods would come on sale with it', async () => {
  const add = async (goo_name: string, goo_code: string, more: Partial<goodsManage.GoodsChange> = {}) =>
    (await saved({ goo_name, goo_code, goo_goodsOrService: 1, ...more })).goodsItem.id
  // Goods in the bin do not hold their code, so the second ones can be saved with it.
  const [binned, other] = [await add('旧茶盘', '8811', { goo_status: 2 }), await add('新茶盘', '8811')]
  const taken = '条码8811已被商品“新茶盘”使用'
  // Back on sale, the old tray would share its code with the new one.
  expect((await call(goodsManage.allupdate, [{ id: binned, goo_status: 1 }])).message).toBe(taken)

  const set = await add('茶具', '8812')
  await regroup(set, (groups) => groups.push({ mainValue: '件数', layoutItem: [{ id: -1, itemValue: '三件' }, { id: -2, itemValue: '五件' }] }))
  // Gives all specifications of the set the same code, as its page would send it.
  const label = async (code: string) => {
    const { defuld, newSpeListArray } = await read(set)
    const lines = specificationsMaker(newSpeListArray!)(defuld as ValueGroup[])
    for (const { own } of lines) own.standardBarCode = code
    return saved({ id: set, ...sentSpecifications(defuld as ValueGroup[], lines) })
  }
  await expect(label('8811')).rejects.toThrow(taken)
  // The code of the goods themselves is free for their own specifications.
  await label('8812')

  // Shared since earlier days: each can still be changed.
  db.sql.run`UPDATE goods SET status = 1 WHERE id = ${binned as number}`
  // A code that is sent unchanged passes although the other tray has it, too; otherwise not even
  // the price could be changed.
  expect((await saved({ id: binned, goo_code: '8811', goo_price: 5 })).goodsItem.goo_price).toBe(5)
  await expect(saved({ id: other, goo_code: '8812' })).rejects.toThrow('条码8812已被商品“茶具”使用')
})

test('goods without any specification yet are offered nowhere, and the till says what they lack', async () => {
  // The goods are marked as sold by specifications, but no rows are sent with them.
  await saved({ goo_name: '香插', goo_code: '8813', goo_goodsOrService: 1, goo_size: 1 })
  for (const offered of [components.getListData, components.getGoodsMobileData]) {
    expect((await call(offered, { text: '香插', page: 1, pageSize: 10, pSize: 10 })).data.list).toEqual([])
  }
  expect((await call(commonConsume.addShoppingCart, { member_id: 0, consumehangup_id: 0, bar_code: '8813' })).message).toBe('香插还没有规格，请先在商品列表中填写规格信息')
})

test('the library knows goods by their bar codes, and pictures come from there only', async () => {
  const code = '6900000000014'
  const { data } = await call(components.getGoodsInfo, { barCode: code })
  const change = { goo_name: data!.product_name, goo_code: code, goo_goodsOrService: 1, product_cover_image: data!.product_cover_image, product_loop_image: data!.product_loop_image }
  const { goodsItem } = await saved(change)
  // The cover comes first, then the pictures of the loop in their order. Their stored paths have
  // to lead to the addresses that the library gave.
  expect([goodsItem.coverImage, ...goodsItem.loopImage!].map(({ path }: any) => `/api/files/${path}`)).toEqual([data!.product_cover_image, ...data!.product_loop_image!])
  // The address looks like one of this server, but no goods of the library have that picture.
  await expect(saved({ ...change, goo_code: '8804', product_cover_image: 'http://127.0.0.1/api/files/manager.svg' })).rejects.toThrow('图片不在商品库中')
  expect((await call(components.getGoodsInfo, { barCode: '1' })).data).toBeNull()
})

test('goods leave the bin for the till or for good, unless they are still in use', async () => {
  const { goodsItem: { id } } = await saved({ goo_name: '茶宠', goo_code: '8805', goo_goodsOrService: 1, goo_status: 2 })
  const remove = async (goods: Id) => (await call(goodsManage.delData, [goods])).message
  stock(id, 0, 2)
  expect(await remove(id)).toBe('茶宠还有库存，不能删除')
  // There are no goods with the id 0, so only one change is counted.
  expect((await call(goodsManage.allupdate, [{ id, goo_status: 1 }, { id: 0, goo_status: 1 }])).data).toBe(1)
  stock(id, 0, -2)
  // The stock is gone by now, so being on sale is the only reason left to refuse.
  expect(await remove(id)).toBe('茶宠已恢复上架，不能删除')
  await saved({ id, goo_status: 2 })
  const gift = saveGoods(db, undefined, { goo_name: '茶礼', goo_goodsOrService: 3 }, 0)
  saveParts(db, gift, [{ goods: Number(id), specification: 0, quantity: 1 }])
  expect(await remove(id)).toBe('套餐【茶礼】包含茶宠，不能删除')
  // Without its parts the package no longer holds the goods, and the deletion can go on.
  saveParts(db, gift, [])
  // The second round finds nothing to delete and succeeds all the same.
  for (const _ of [1, 2]) expect(await remove(id)).toBe('操作成功')
  expect((await call(goodsManage.getItemData, id)).code).toBe(400)
})

/**
 * Takes back the bill with the highest id, which is the sale only if nothing was booked after it.
 */
const undoLast = () => db.transaction(() => tillLedger(db, 0).undo(Number(db.sql.get`SELECT max(id) id FROM bills`!.id)))

test('a size that was removed is there again with what comes back of it, until that is sold', async () => {
  const { goodsItem: { id } } = await saved({ goo_name: '杭白菊', goo_goodsOrService: 1, goo_size: 1 })
  const first = await regroup(id, (groups) => groups.push({ mainValue: '重量', layoutItem: [{ id: -1, itemValue: '50克' }, { id: -2, itemValue: '100克' }] }))
  const [large] = first['100克']! as [number]
  // Delivered and sold again, the size has been in stock but has none left, so it may be removed.
  stock(id, large, 2)
  stock(id, large, -2)
  expect(Object.keys(await regroup(id, ([weights]) => weights!.layoutItem.pop()))).toEqual(['50克'])
  // Taking back the sale returns two pieces to a size that its goods no longer have.
  undoLast()
  // It is the same line under its old id, with the 4 that 100克 got as its price.
  expect((await linesOf(id))['100克']).toEqual([large, '', 4, 2])

  // Its page no longer knows it.
  const more = await regroup(id, ([weights]) => weights!.layoutItem.push({ id: -1, itemValue: '200克' }))
  expect(more['100克']).toEqual([large, '', 4, 2])
  const customer = recordsOf(db, 'customer', 1)[0]!.id
  const line = { goods: Number(id), specification: large, name: '杭白菊', specificationName: '100克', quantity: 2, listPrice: 4, price: 4, total: 8 }
  const { id: sale } = db.transaction(() => tillLedger(db).book({ kind: 'erpSale', party: customer, lines: [line] }))
  // With both pieces sold, a save without any change is enough for the size to go again.
  expect(Object.keys(await regroup(id, () => {}))).toEqual(['50克', '200克'])
  const { data: { dataItem: [sold] } } = await call(erpSales.getInItemData, sale)
  // One of the two sold pieces comes back by a return this time, not by undoing the bill.
  expect((await call(erpSales.setOutData, {
    gii_returnInvoiceId: sale, client_id: customer, gii_inventoryErpInCode: '', gii_returnQuantity: 1, gii_returnAmount: 4, settleStatus: '1', goodsOutData: [{ ...sold!, esd_return_quantity: 1 }],
  })).code).toBe(200)
  expect((await linesOf(id))['100克']).toEqual([large, '', 4, 1])
  // Renaming 200克 would give two lines the same title, one of them with the returned piece.
  await expect(regroup(id, ([weights]) => weights!.layoutItem[1]!.itemValue = '100克')).rejects.toThrow('已删除的规格100克还有退回的库存')
  // A new value of that text takes up the returned line with its id, price and piece, instead of
  // making a second one.
  expect((await regroup(id, ([weights]) => weights!.layoutItem.push({ id: -1, itemValue: '100克' })))['100克']).toEqual([large, '', 4, 1])
  expect((await read(id)).newSpeListArray).toHaveLength(3)
})

test('what comes back after its article was deleted lies in the bin; for one that is sold by sizes by now there is no place', async () => {
  const { data: type } = await call(goodsType.setData, { gt_name: '茶布', gt_goods_type: '1' })
  const { goodsItem: { id } } = await saved({ goo_name: '茶席', goo_code: '8806', goodsTypeId: type.id, goo_status: 2 })
  const inBin = async () => (await call(goodsManage.getListData, { type: 2, text: '茶席', page: 1, pSize: 10 })).data.list
  stock(id, 0, 2)
  stock(id, 0, -2)
  expect([(await call(goodsManage.delData, [id])).code, await inBin()]).toEqual([200, []])
  // The deleted goods no longer hold on to their type, so that can be deleted, too.
  expect([(await call(goodsManage.getItemData, id)).code, (await call(goodsType.delData, type.id)).code]).toEqual([400, 200])
  undoLast()
  // The returned stock has brought the goods back, but into the bin and not on sale.
  expect(await inBin()).toMatchObject([{ goo_name: '茶席', gn_number: 2 }])

  stock(id, 0, -2)
  // Sold out once more, the goods may change to being sold by colour.
  await regroup(id, (groups) => groups.push({ mainValue: '颜色', layoutItem: [{ id: -1, itemValue: '竹青' }] }))
  // The bill names no specification, and goods with specifications have no place for such pieces.
  expect(undoLast).toThrow('茶席已删除，或规格已改变，不能再入库')
})
