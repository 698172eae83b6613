/*
 * Follows articles through the shop: they are taken up, given sizes and prices, delivered, sold,
 * and finally removed. The journeys work on the forms as a clerk would, with scanner and keyboard,
 * and then read the screen, the receipt or the tables directly. Stock comes from a helper that
 * books a delivery in the ledger, so an article has to be saved before it can be delivered. Later
 * steps rely on the prices, codes and stock that earlier ones left behind.
 */
import { expect } from 'vitest'
import { tillLedger } from '../server/testing.ts'
import { App, journey } from './app.ts'
import { press } from './screen.ts'
import { payCash, readCard, receipt, scan } from './till.ts'

/** Puts a delivery on the shelf. */
function deliver({ server: { db } }: App, name: string, specification = '') {
  // An article without a matching specification still gives a row, with 0 as its specification, so
  // the same helper serves articles with and without sizes. The name has to match exactly, or
  // there is no row to read from.
  const row = db.sql.get`SELECT goods.id goods, coalesce(specifications.id, 0) specification FROM goods LEFT JOIN specifications ON goods = goods.id AND title = ${specification}
    WHERE name = ${name}`!
  const party = Number(db.sql.get`SELECT id FROM records WHERE kind = 'supplier' AND store = 1`!.id)
  const line = { goods: Number(row.goods), specification: Number(row.specification), name, quantity: 10, listPrice: 1, price: 1, total: 10 }
  // Each delivery adds 10 pieces, the number that the stock checks further down count from.
  db.transaction(() => tillLedger(db).book({ kind: 'erpIn', party, lines: [line] }))
}

journey('takes up an article by its bar code and sells it', async (app) => {
  await app.open('/goods/manage')
  await app.see('桂花乌龙')
  await scan(app, '6900000000106')
  await app.see('没有符合条件的记录')
  await app.tap('添加')
  await app.see('土蜂蜜 500克')
  await app.tap('确认')
  await app.choose('计量单位', '罐')
  await app.type('入库价', '21')
  await app.type('标价', '39.8')
  await app.type('售价', '36')
  await app.tap('保存')
  await app.see('商品列表')
  await app.row('土蜂蜜').see('¥36')
  deliver(app, '土蜂蜜 500克')

  // The next one is like it, and the library doesn't know it: a late answer leaves alone whoever types already.
  const typing = Promise.withResolvers<void>()
  // Holds the look-up of the bar code until a price has been typed. Only the first such request
  // waits.
  await app.page.route('**/get-code-data?*', (route) => typing.promise.then(() => route.continue()), { times: 1 })
  await scan(app, '2000000000015')
  await app.see('没有符合条件的记录')
  await app.tap('添加')
  await app.type('入库价', '5')
  typing.resolve()
  await app.see('未查询到该条码商品信息')
  // Types into whatever has focus. The 0 has to follow the 5 in the same field, so 50 shows that
  // the late answer moved nothing.
  await app.page.keyboard.type('0')
  expect(await app.field('入库价').inputValue()).toBe('50')
  // Whoever scans once more goes on typing where she was.
  await app.field('名称').focus()
  // The digits of the scan may not end up in the name, and focus has to be back there afterwards.
  await scan(app, '2000000000015')
  await app.ledTo('名称')
  await app.type('名称', '椴树蜜')
  // The short code is made of the first letters of the pinyin: Duan Shu Mi gives DSM.
  expect(await app.field('助记码').inputValue()).toBe('DSM')
  await scan(app, '6900000000106')
  // The code scanned belongs to an article that exists already. Turning the offer down has to
  // leave the half-filled form as it was.
  await app.tap('取消')
  for (const price of ['标价', '售价']) await app.type(price, '50')
  await app.tap('保存')
  // No unit was chosen this time, so 罐 has been carried over from the article saved before.
  await app.row('椴树蜜').see('罐')

  await app.open('/service/consume')
  await app.tap('关闭')
  await scan(app, '6900000000106')
  await app.row('土蜂蜜').see('¥36')
  await payCash(app, '40')
  expect(await receipt(app)).toMatch(/土蜂蜜 500克\n  1 × ¥36.00/)
  expect(app.server.check()).toEqual([])
})

journey('keeps each specification as it is while others come and go, and charges a member the price of her level', async (app) => {
  const { server } = app
  const act = async (name: string, action: string) => {
    await app.row(name).act(action)
  }
  // Gives one text for each specification: title, code, price and stock, in the order of the
  // table. Prices and quantities are stored in hundredths, and a specification without stock
  // counts as 0. One without a code leaves two blanks between title and price.
  const lines = () => server.db.sql.all`SELECT title, specifications.code, specifications.price / 100.0 price, coalesce(sum(quantity), 0) / 100.0 stock
    FROM specifications JOIN goods ON goods.id = specifications.goods LEFT JOIN stock ON specification = specifications.id
    WHERE name = '棉麻围裙' GROUP BY specifications.id ORDER BY specifications.sort`.map(({ title, code, price, stock }) => `${title} ${code} ${price} ${stock}`)

  await app.open('/goods/goodsInfo')
  await app.type('条码', '8801')
  await app.type('名称', '棉麻围裙')
  await app.choose('计量单位', '个')
  await app.tap('启用')
  await app.tap('保存')
  await act('棉麻围裙', '规格信息')
  for (const [group, values] of [['颜色', ['蓝', '米白']], ['尺码', ['大']]] as const) {
    await app.tap('新增规格')
    await app.type('规格', group)
    for (const [index, value] of values.entries()) {
      // A new group has a field for its first value already, so only later values need another.
      // The last button belongs to the group just added.
      if (index) await press(app.control('子规格').last())
      await app.type('子规格', value)
    }
  }
  await app.tap('保存')
  await app.see('规格数据表已按现在的规格更新')
  await press(app.row('大 / 蓝').field('条码'))
  await scan(app, '88011')
  // With focus in the first row, the first scan fills its code and the second goes to the row
  // below, with no tap between them.
  await scan(app, '88012')
  await app.row('大 / 蓝').type('售价', '59')
  await app.row('大 / 米白').type('售价', '69')
  await app.tap('保存')
  await app.see('商品列表')
  expect(lines()).toEqual(['大/蓝 88011 59 0', '大/米白 88012 69 0'])
  deliver(app, '棉麻围裙', '大/蓝')

  // The sizes outnumber the colours from now on.
  await act('棉麻围裙', '规格信息')
  // Three sizes against two colours turn the titles round, from 大/蓝 to 蓝/大. The specification must
  // still be recognised as the same one.
  for (const size of ['中', '小']) {
    await app.tap('子规格')
    await app.type('子规格', size)
  }
  await app.tap('生成规格数据表')
  await app.row('蓝 / 小').type('售价', '39')
  await app.tap('保存')
  // Saving is refused as long as rows such as 蓝 / 中 have no price.
  await app.seeInWindow('请输入售价')
  await app.row('蓝 / 中').type('售价', '49')
  // The first button belongs to 蓝, which can't go because 蓝 / 大 has 10 pieces in stock. The second
  // belongs to 米白, which has none.
  await press(app.page.getByRole('button', { name: '删除子规格' }).nth(0))
  await app.see('规格蓝 / 大还有库存，不能删除')
  await press(app.page.getByRole('button', { name: '删除子规格' }).nth(1))
  await app.gone('米白 / 大')
  // Removing a colour builds the table anew, and a price that was typed but not yet saved has to
  // survive that.
  expect(await app.row('蓝 / 小').field('售价').inputValue()).toBe('39')
  await app.tap('保存')
  await app.see('商品列表')
  // 蓝/大 has kept its code, price and delivery under the new title. The two new sizes have no code
  // and no stock.
  expect(lines()).toEqual(['蓝/大 88011 59 10', '蓝/中  49 0', '蓝/小  39 0'])

  await act('棉麻围裙', '会员折扣')
  await app.tap('详情设置折扣')
  await app.see('如九折填90')
  // The second character is the letter O, not a zero. The value is set to 0 and the save is
  // stopped, so that no member gets the article for nothing by a slip.
  await app.row('蓝/大').type('价格：金卡会员', '5O')
  await app.tap('保存')
  await app.see('有数值不正确，已改为0，请核对后再保存')
  await app.row('蓝/大').type('价格：金卡会员', '50')
  await app.tap('保存')
  await app.see('商品列表')

  await app.open('/service/consume')
  await readCard(app, '10001')
  await scan(app, '88011')
  // The gold member pays the 50 set for her level, not the usual 59.
  await app.row('棉麻围裙').see('¥50')
  await app.tap('结账')
  await app.tap('储值支付')
  await app.tap('结 账')
  expect(await receipt(app)).toMatch(/棉麻围裙 蓝\/大\n  1 × ¥50.00/)
  expect(lines()).toEqual(['蓝/大 88011 59 9', '蓝/中  49 0', '蓝/小  39 0'])
  expect(server.check()).toEqual([])
})

journey('offers the units of the type that was chosen last, and puts nothing on sale that has no price', async (app) => {
  await app.open('/goods/goodsInfo')
  // An input method may type wide digits.
  await app.type('条码', '８８０３')
  expect(await app.field('条码').inputValue()).toBe('8803')
  await app.type('名称', '茶艺课')
  // Chooses two types one after the other. The unit 次 picked below has to come from the second,
  // even if the units of the first arrive later.
  for (const type of ['糕点', '茶室服务']) {
    await press(app.field('分类'))
    await press(app.page.getByRole('treeitem', { name: type }).getByText(type))
  }
  // The phone's way back closes what is open, not the form.
  await press(app.field('分类'))
  await app.page.getByRole('tree').waitFor()
  await app.page.goBack()
  await app.page.getByRole('tree').waitFor({ state: 'detached' })
  // Works only if going back closed the tree and left the form with its values.
  await app.choose('计量单位', '次')
  await app.tap('启用')
  await app.tap('保存')
  await app.row('茶艺课').see('还没有规格')
  await app.row('茶艺课').tap('规格信息')
  await app.see('新增规格')
  await app.page.goBack()
  await press(app.page.getByText('茶艺课'))
  await app.tap('关闭')
  await app.tap('保存')
  await app.seeInWindow('请输入售价')
})

journey('Enter leads from price to price of all sizes, and then to the button', async (app) => {
  const { server: { db }, page: { keyboard } } = app
  await app.open('/goods/manage')
  await app.row('桂花乌龙').act('规格信息')
  await app.row('中杯').field('入库价').focus()
  // Selects the old price so that the first digit replaces it. From then on, Enter itself has to
  // select what is in the next field, or the digits would be added to old prices.
  await keyboard.press('Control+A')
  // Each size takes three prices, and the selling price is the last of them: 1, 7, 6 for the first
  // size and 2, 9, 8 for the second. That is why the table holds 6 and 8.
  for (const price of ['1', '7', '6', '2', '9', '8']) {
    await keyboard.type(price)
    await keyboard.press('Enter')
  }
  await app.ledTo('保存')
  await keyboard.press('Enter')
  await app.see('商品列表')
  expect(db.sql.all`SELECT specifications.price / 100 price FROM specifications JOIN goods ON goods = goods.id WHERE name = '桂花乌龙' ORDER BY specifications.sort`)
    .toEqual([{ price: 6 }, { price: 8 }])

  await press(app.page.getByText('桂花糕'))
  await app.field('分类').focus()
  await keyboard.press('Tab')
  await app.ledTo('计量单位')
  await app.field('入库价').focus()
  await keyboard.press('Enter')
  await keyboard.type('18')
  // Enter has led from 入库价 to 标价, and the 18 replaced what stood there.
  expect(await app.field('标价').inputValue()).toBe('18')
}, { width: 1280, height: 800 })

journey('moves goods to the bin, back, and out of the shop', async (app) => {
  await app.open('/goods/manage')
  // These letters are the pinyin initials of 手工点心课, so the search goes by the short code.
  await app.type('按名称/编码/助记码/简称搜索', 'sgdxk')
  await app.page.keyboard.press('Enter')
  // Restoring happens without a question, while the other actions ask first. Waiting until the row
  // has gone keeps the next page from opening before the action is done.
  const act = async (action: string) => {
    await app.row('手工点心课').act(action)
    if (action !== '恢复') await app.tap('确定')
    await app.gone('手工点心课')
  }
  await act('删除商品')
  await app.open('/goods/goodsRecycle')
  await act('恢复')
  await app.see('成功恢复 1 条！')
  await app.open('/goods/manage')
  await app.type('按名称/编码/助记码/简称搜索', 'sgdxk')
  await app.page.keyboard.press('Enter')
  await act('下架')
  await app.open('/goods/goodsRecycle')
  await act('删除')
  await app.see('暂无商品信息')
  // The row itself has to be gone from the table, not just hidden from the lists.
  expect(app.server.db.sql.get`SELECT 1 FROM goods WHERE name = '手工点心课'`).toBeUndefined()
})
