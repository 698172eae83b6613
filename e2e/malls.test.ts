/*
 * Sets up the goods, prices, adverts and settings of the two malls in a browser, in good part by
 * keyboard alone. Each price or setting is looked for again where it has to take effect: in a
 * list, at the till, after the page is opened anew or through a colleague's client. `server.next`
 * refuses, delays or empties single answers to show what the page does with them.
 */
import type { Locator } from 'playwright-core'
import { expect } from 'vitest'
import { getOnSale, malls } from '#store/mall.ts'
import { signIn } from '../server/testing.ts'
import { journey, type App } from './app.ts'
import { press } from './screen.ts'
import { readCard, scan } from './till.ts'

/**
 * Presses Tab until the control has the focus, and presses nothing if it has it already. The
 * control must be reachable by Tab, as the loop ends only there.
 */
async function tabTo(app: App, control: Locator) {
  await control.waitFor()
  while (!await control.evaluate((element) => element === document.activeElement)) await app.page.keyboard.press('Tab')
}

// `as const` keeps the names as literals, so that `malls[mall]` below is typed.
for (const [mall, about] of [['jfmall', '积分商城'], ['wxmall', '微信商城']] as const) {
  journey(`puts an article into the ${mall} and sets its prices by keyboard alone`, async (app) => {
    const { keyboard } = app.page
    await app.open(`/${mall}/goods`)
    await app.see(about)
    await tabTo(app, app.control('添加'))
    await keyboard.press('Enter')
    await tabTo(app, app.field('名称/编码/助记码/简称'))
    await keyboard.type('绿豆糕')
    await keyboard.press('Enter')
    await app.gone('桂花乌龙')
    await tabTo(app, app.control(/^绿豆糕/))
    await keyboard.press('Enter')
    await app.ledTo('保存并设置价格')
    await keyboard.press('Enter')

    await app.ledTo('普通会员')
    // The arrow and the Enter after it each move the focus on, from 普通会员 to 金卡会员, without a price
    // being entered.
    await keyboard.press('ArrowDown')
    await keyboard.press('Enter')
    await app.ledTo('金卡会员')
    // Three decimals are too many for a price. The field is emptied and keeps the focus, so 4.5
    // can be typed without deleting anything.
    await keyboard.type('4.567')
    await keyboard.press('Enter')
    await app.see('请输入正确的价格')
    await app.ledTo('金卡会员')
    expect(await app.field('金卡会员').inputValue()).toBe('')
    await keyboard.type('4.5')
    await keyboard.press('Enter')
    await app.see('价格修改成功')
    await keyboard.press('Enter')
    await app.ledTo('返回')
    await keyboard.press('Enter')

    await app.row('绿豆糕').tap('更多')
    await app.row('绿豆糕').see('¥4.5')
    await app.tap('积分支付')
    app.server.next(malls[mall].goods.setData, 'refuse')
    await app.tap('启用积分支付')
    await app.see('操作失败，请稍后再试')
    // The box may show the tick until the refusal arrives, hence the polling until it is off
    // again.
    await expect.poll(() => app.control('启用积分支付').isChecked()).toBe(false)
    await app.tap('启用积分支付')
    await app.ledTo('普通会员')
    await app.see('另收¥4.5')

    // The exchange till belongs to the points mall. Card 10001 is that of a 金卡会员, so the price
    // typed for that level must come up there.
    if (mall === 'wxmall') return
    await app.open('/jfmall/exchange')
    await readCard(app, '10001')
    await scan(app, '6910000080')
    await app.row('绿豆糕').see('¥4.5')
  }, { width: 1280, height: 800 })
}

journey('sets the price of a level for all specifications, and asks first where they differ', async (app) => {
  const { prices } = malls.wxmall
  const { keyboard } = app.page
  // Gives back the poll and not the value, because a cell gets its new price only after the server
  // has answered.
  const price = (specification: string) => expect.poll(() => app.row(specification).field('银卡会员').inputValue())
  await app.open('/wxmall/goods')
  await app.row('明前龙井').act('价格设置')
  await app.row('100克').see('门店售价：¥318')
  await app.row('所有规格').ledTo('普通会员')
  // Leads from 普通会员 to 银卡会员 within the row for all specifications.
  await keyboard.press('ArrowRight')
  await keyboard.type('140')
  // The next cell has the focus before its new price has come.
  let answer = () => {}
  app.server.next(prices.member.setAll, { after: new Promise<void>((resolve) => (answer = resolve)) })
  // Leaving the cell saves 140 for all specifications. The answer is held back, and the focus must
  // be in the next row nevertheless.
  await keyboard.press('ArrowDown')
  await app.row('50克').ledTo('银卡会员')
  answer()
  await price('100克').toBe('140')
  // Typing replaces the 140 that has just arrived in the cell. Were it appended, the cell could
  // not hold 99 further down.
  await keyboard.type('99')
  await keyboard.press('ArrowDown')
  // 100克 now costs 140 and 50克 costs 99, so there is no common price to show.
  await price('所有规格').toBe('')

  const all = app.row('所有规格')
  // Cancelling leaves 50克 at 99, confirming sets it to 120. The first round must leave the prices
  // different, or the second would have nothing to ask.
  for (const [answer, after] of [['取消', '99'], ['确定', '120']] as const) {
    await all.type('银卡会员', '120')
    await keyboard.press('Tab')
    await app.see('把所有规格的价格改为120吗？')
    await app.tap(answer)
    await price('50克').toBe(after)
  }
  await price('100克').toBe('120')

  // An article has its price, too, before there are levels.
  app.server.db.sql.run`DELETE FROM records WHERE kind = 'memberLevel'`
  await app.open('/wxmall/goods')
  await app.row('明前龙井').act('价格设置')
  await app.row('50克').see('门店售价：¥168')
  await app.tap(/会员等级/)
  await app.see('暂无会员级别')
}, { width: 1280, height: 800 })

journey('puts one article after the other into the online mall, from the same shelf and with the same freight', async (app) => {
  await app.open('/wxmall/goods')
  await app.tap('添加')
  await press(app.field('分类'))
  await press(app.page.getByRole('treeitem', { name: '糕点' }).getByText('糕点'))
  await app.gone('桂花乌龙')
  // The mall has it.
  await app.tap(/^蛋黄酥/)
  await app.see('商品已存在')
  await app.tap(/^绿豆糕/)
  await app.choose('绑定运费模板', '满99元包邮')
  await app.tap('保存')
  await app.row('绿豆糕').see('上架')
  await app.tap('添加')
  // Waits for the list, as the count after it does not. That 桂花乌龙 is missing shows that the
  // category from the first article is still chosen.
  await app.row('核桃酥').see('库存')
  expect(await app.control(/^桂花乌龙/).count()).toBe(0)
  await app.tap(/^核桃酥/)
  await expect.poll(() => app.field('绑定运费模板').inputValue()).toBe('满99元包邮')
})

journey('advertises goods of the online mall, and takes the advert down once they are gone', async (app) => {
  const { goods } = malls.wxmall
  const colleague = await signIn(app.server)
  await app.open('/wxmall/wxmallAd')
  await app.tap('添加')
  await app.type('广告标题', '白茶节')
  await app.choose('广告位置', '我的页面广告')
  await app.tap('保存')
  await app.see('请选择商品')
  await app.tap('选择商品')
  await app.tap(/^白牡丹/)
  await app.tap('保存')
  const advert = app.row('白茶节')
  await advert.see('我的页面广告')
  await advert.see('白牡丹')

  const { list } = (await colleague(getOnSale, { pageIndex: 1, search: '白牡丹' })).data
  await colleague(goods.delData, list.map(({ id }) => id))
  // Closing an advert must work without its goods. Opening it again asks for goods first, because
  // those it had are no longer in the mall.
  await advert.act('关闭')
  await app.see('修改状态成功')
  await advert.act('开启')
  await app.see('请选择商品')
})

journey('sets up an online mall of which nothing is stored yet', async (app) => {
  const { getItem } = malls.wxmall.settings
  const typed = { 商户名称: '山月茶点铺', 联系人: '顾南枝', 联系电话: '19900000003', 地址: '月湖路6号', 评价规则: '如实评价', 服务说明: '到店自取' }
  // An answer without data stands for a mall that has no settings yet.
  app.server.next(getItem, { code: 200 })
  await app.open('/wxmall/setting')
  for (const [label, text] of Object.entries(typed)) await app.type(label, text)
  // Set up once more, so that a read made while saving finds nothing stored either.
  app.server.next(getItem, { code: 200 })
  await app.tap('提交')
  await app.see('修改成功')
})

journey('keeps what was typed into the settings of the online mall, also what a colleague has changed', async (app) => {
  const { getItem, setData } = malls.wxmall.settings
  const colleague = await signIn(app.server)
  await app.open('/wxmall/setting')
  await app.type('新增标签', '新茶，礼盒')
  await app.tap('保存')
  // Typed but not added with 保存. It must not get lost when the whole form is submitted.
  await app.type('新增标签', '中秋')
  await app.type('联系人', '')
  // Sends the stored settings back with another address and a single tag, while the page still
  // holds the old ones.
  await colleague(setData, { ...(await colleague(getItem, undefined)).data, js_address: '月湖路6号', js_hot_tags: ['龙井'] })
  await app.tap('提交')
  await app.seeInWindow('请输入联系人名称')
  await app.type('联系人', '顾南枝')
  await app.tap('提交')
  await app.see('修改成功')
  // Each side keeps its changes: the address is the colleague's, the contact is the one typed
  // here. The tags are joined, the colleague's first, then the two that the full-width comma
  // separated, then the one that was never added.
  expect((await colleague(getItem, undefined)).data).toMatchObject({ js_contact_person: '顾南枝', js_address: '月湖路6号', js_hot_tags: '龙井,新茶,礼盒,中秋' })
})
