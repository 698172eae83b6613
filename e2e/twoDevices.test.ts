/*
 * Checks that saving a page sends back only what was changed on it, so that a colleague's newer
 * values survive. The page is opened and edited first, then signIn's call changes the same record
 * directly on the server, and only then is the page saved. That order matters: a page opened after
 * the colleague's change would already hold her values and prove nothing. The record is read back
 * through the same call and has to hold both changes.
 */
import { expect } from 'vitest'
import { sentSpecifications, specificationsMaker, type ValueGroup } from '#shared/goodsSpecifications.ts'
import * as commonSettings from '#store/commonSettings.ts'
import * as goodsCount from '#store/goodsCount.ts'
import * as goodsManage from '#store/goodsManage.ts'
import * as goodsPackage from '#store/goodsPackage.ts'
import { signIn } from '../server/testing.ts'
import { journey, type App } from './app.ts'
import { press } from './screen.ts'

// Somebody has a record open while a colleague changes the same one on another device.

const idOf = ({ server }: App, goods: string) => Number(server.db.sql.get`SELECT id FROM goods WHERE name = ${goods}`!.id)

journey('a package keeps the price, the uses and the place in the bin that a colleague gave it meanwhile', async (app) => {
  const call = await signIn(app.server)
  const [uses] = (await call(goodsCount.getData, { pageIndex: 1, pSize: 1 })).data.list
  const read = async () => (await call(goodsCount.getItem, uses!.id)).data
  await app.open(`/goods/count/add?id=${uses!.id}`)
  await app.type('套餐介绍', '限本人使用')
  const { rechargeDetail: lines = [], ...offer } = await read()
  // Sent as a whole record, read just before, so the colleague changes only price, status and the
  // limits of the lines.
  await call(goodsCount.setData, {
    id: offer.id, recPackageInfo: { ...offer, grp_packagePrice: 980, grp_status: '2' }, specNewsData: lines.map((line) => ({ ...line, grc_limitTime: 5, grc_limitCount: 2 })),
  })
  await app.tap('套餐详情')
  await app.type('次数', '9')
  await app.tap('保存')
  await app.see('充次套餐')
  await expect.poll(read).toMatchObject({ grp_content: '限本人使用', grp_packagePrice: 980, grp_status: '2' })
  // Merged within one line, too: the count is from the page, both limits are from the colleague.
  expect((await read()).rechargeDetail!.at(-1)).toMatchObject({ grc_count: '9', grc_limitTime: 5, grc_limitCount: 2 })

  const [parts] = (await call(goodsPackage.getListData, { page: 1, pSize: 1 })).data.list
  const stored = async () => (await call(goodsPackage.getItemData, parts!.id)).data
  await app.open(`/goods/package/add?id=${parts!.id}`)
  await app.type('简称', '双人')
  const { goodsPackageDetail, ...goods } = await stored()
  await call(goodsPackage.addData, { id: goods.id, goodsPackageDataForm: { ...goods, goo_price: 68, goo_status: 2, goo_cover_image: '1' }, goodsPackageData: goodsPackageDetail! })
  await app.tap('保存')
  // Polled, as nothing on the page is awaited after the tap that would show that saving is done.
  await expect.poll(stored).toMatchObject({ goo_nick: '双人', goo_price: 68, goo_status: 2, goo_cover_image: '1' })
})

journey('specifications keep what a colleague gave them, and her new size is priced in the new colour, too', async (app) => {
  const call = await signIn(app.server)
  await call(goodsManage.addData, { goo_name: '棉麻围裙', goo_code: '8801', goo_goodsOrService: 1, goo_size: 1 })
  const id = idOf(app, '棉麻围裙')
  const read = async () => (await call(goodsManage.getItemData, id)).data
  /** The colleague's page: she adds a value, and prices what has none. */
  async function add(group: number, itemValue: string, price: number) {
    const { defuld, newSpeListArray } = await read()
    // Goods without specifications yet begin with an empty colour group and one size, so the first
    // colour added gives exactly one line, 蓝/大.
    const groups = (defuld?.length ? defuld : [{ mainValue: '颜色', layoutItem: [] }, { mainValue: '尺码', layoutItem: [{ id: -9, itemValue: '大' }] }]) as ValueGroup[]
    groups[group]!.layoutItem.push({ id: -1, itemValue })
    const lines = specificationsMaker(newSpeListArray!)(groups)
    // Every line gets the price, also one that had another: the second call takes 蓝/大 from 59 to
    // 49.
    for (const { own } of lines) own.standardSellingPrice = price
    await call(goodsManage.addData, { id, goo_size: 1, ...sentSpecifications(groups, lines) })
  }
  await add(0, '蓝', 59)
  await app.open(`/goods/goodsSpec?id=${id}`)
  await app.row('蓝 / 大').type('标价', '80')
  await press(app.page.getByRole('button', { name: '子规格', exact: true }).first())
  await app.page.keyboard.type('米白')
  await app.tap('生成规格数据表')
  await app.row('大 / 米白').type('售价', '69')
  // The open page knows only the size 大. With 中 added, two colours make four lines, and 米白/中 is
  // one that neither of them has priced.
  await add(1, '中', 49)
  await app.tap('保存')
  // The first attempt doesn't leave the page: it fits the table to the new size and lets her price
  // the missing line.
  await app.see('规格数据表已按现在的规格更新，请核对后再保存')
  await app.row('米白 / 中').type('售价', '39')
  await app.tap('保存')
  await app.see('商品列表')
  // 蓝/大 shows both hands in one line: 49 is the colleague's selling price, 80 the marked price
  // typed on the page.
  expect((await read()).newSpeListArray!.map((line) => [line.sl_title, line.sl_sellingPrice, line.sl_markedPrice])).toEqual([
    ['蓝/大', 49, 80], ['蓝/中', 49, 0], ['米白/大', 69, 0], ['米白/中', 39, 0],
  ])
})

journey('a level price stays as a colleague has set it for another level', async (app) => {
  const call = await signIn(app.server)
  const id = idOf(app, '桂花糕')
  const read = async () => (await call(goodsManage.getLevelPrice, { goods_id: id })).data
  const levels = await read()
  // All levels start at 5, so each later difference shows who made it.
  await call(goodsManage.addData, { id, goo_discountType: 1, goodsDiscount: levels.map((level) => ({ ...level, mlp_price: 5 })) })
  await app.open(`/goods/goodsDiscount?id=${id}`)
  await app.page.getByLabel('价格').nth(1).fill('4.5')
  // The colleague sends 5 for the second level as well, while 4.5 stands unsaved on the page. Only
  // the first level is really changed.
  await call(goodsManage.addData, { id, goodsDiscount: levels.map((level, index) => ({ ...level, mlp_price: index ? 5 : 4 })) })
  await app.tap('保存')
  await app.see('商品列表')
  // The first level is the colleague's, the second the page's, and the rest, however many there
  // are, stay at 5.
  expect((await read()).map(({ mlp_price }) => mlp_price)).toEqual([4, 4.5, ...levels.slice(2).map(() => 5)])
})

journey("a store keeps the picture and the phone that a colleague gave it, and what could not be saved stays typed", async (app) => {
  const call = await signIn(app.server)
  const read = async () => (await call(commonSettings.getData, undefined)).data!
  await app.open('/set/settings/index')
  await app.type('联系人', '陆师傅')
  const store = await read()
  await call(commonSettings.setData, { ...store, contact_tel: '0571-88886666', logo: '2' })
  // Saving reads the settings anew before it writes. When that reading is refused, nothing may be
  // written, and the second tap has to find the typed contact still in its field.
  app.server.next(commonSettings.getData, { code: 400, message: '正在维护' })
  await app.tap('保 存')
  await app.see('正在维护')
  await app.tap('保 存')
  await app.see('修改店铺信息成功')
  expect(await read()).toMatchObject({ contact_people: '陆师傅', contact_tel: '0571-88886666', logo: '2' })
})
