/*
 * Plays through the two referral schemes, fxzx and market, from binding members to each other up
 * to paying out what they have earned. The shop's side goes through the pages, the customers' side
 * straight into the ledger inside a transaction, and colleagues act by signed-in calls. Earnings
 * follow from who is bound to whom when an order is booked, so binding comes before ordering. The
 * journeys that move money end with server.check(), which must report nothing.
 */
import { expect } from 'vitest'
import * as fxzx from '#store/fxzx.ts'
import { malls } from '#store/mall.ts'
import * as market from '#store/market.ts'
import * as memberLevel from '#store/memberLevel.ts'
import * as memberList from '#store/memberList.ts'
import { saveGoods } from '../server/areas/goods/saveGoods.ts'
import { orderInMall, payOrder } from '../server/areas/mall/orders.ts'
import type { Ledger } from '../server/ledger/ledger.ts'
import { signIn, tillLedger } from '../server/testing.ts'
import { journey, type App } from './app.ts'
import { press } from './screen.ts'
import { readCard } from './till.ts'

/**
 * An unknown card makes this throw at once instead of handing on a wrong id.
 */
const memberWith = ({ server }: App, card: string) => Number(server.db.sql.get`SELECT id FROM members WHERE card = ${card}`!.id)

/** What customers do in the online mall and on their own phones. */
const atHome = <Result>({ server }: App, work: (ledger: Ledger) => Result) =>
  server.db.transaction(() => work(tillLedger(server.db)))

/** Opens what the row of that name stands for. */
const openRow = ({ page }: App, name: string, dialog?: string) =>
  press((dialog ? page.getByRole('dialog', { name: dialog }) : page).locator('.record-name').getByText(name, { exact: true }).last())

/**
 * Needs the member chooser to be open already. The search starts with Enter, and the row is looked
 * for only inside the dialog, because the page behind it may show the same name.
 */
async function pickMember(app: App, name: string) {
  await app.type('可搜索：昵称，姓名，手机号，卡号', name)
  await app.page.keyboard.press('Enter')
  await openRow(app, name, '会员列表')
}

journey('pays a distributor once for the order of a friend whom she brought', async (app) => {
  const { server, page } = app
  await app.open('/plugin/fxzx/config')
  await app.tap('自定义天数到账')
  // Zero days is just outside the allowed range, so it tests the limit itself.
  await app.type('结算天数', '0')
  await app.tap('保存')
  await app.see('请输入大于0的整数')
  await app.type('结算天数', '3')
  await app.tap('保存')
  await app.see('保存成功')

  await app.open('/plugin/fxzx/member/add')
  await app.tap('选择会员')
  await pickMember(app, '沈清禾')
  await app.choose('选择级别', '金牌分销商')
  await app.tap('保存')
  await app.see('微信号为必填项')
  await app.type('微信号', 'qinghe')
  await app.choose('主要推广渠道', '朋友圈')
  await app.tap('保存')
  await openRow(app, '沈清禾')
  await app.tap('选择下级')
  await app.tap('绑定下级')
  await pickMember(app, '陆一鸣')
  await app.see('将【陆一鸣】绑定为【沈清禾】的下级？')
  await app.tap('确定')
  await app.row('陆一鸣').see('一级下级')
  const [member, call] = [memberWith(app, '10001'), await signIn(server)]
  // The second friend is bound by a call, as the way through the page has just been tested with
  // the first.
  await call(fxzx.marketBindMember, { memberId: memberWith(app, '10003'), parentMemberId: member })

  const cakes = { goods: Number(server.db.sql.get`SELECT id FROM goods WHERE name = '桂花糕'`!.id), name: '桂花糕', quantity: 5, listPrice: 8, price: 8, total: 40 }
  // Both friends buy for ¥40. Only the second bill is kept in a variable, since it is the one that
  // is undone later.
  const [, other] = ['10002', '10003'].map((card) =>
    atHome(app, (ledger) => ledger.book({ kind: 'wxmall', member: ledger.member(memberWith(app, card)), lines: [cakes], payments: [{ key: 'wxPay', value: 40 }] })))
  // The orders are booked behind the page's back, so it has to be reloaded before the figures can
  // be right. The cards are then polled until they have been read.
  const earned = async (amount: string, state: string) => {
    await page.reload()
    await openRow(app, '沈清禾')
    await expect.poll(() => page.locator('.figure-cards > div', { hasText: state }).innerText()).toContain(amount)
  }
  // Each order of ¥40 earns ¥4.8, and two make ¥9.6. Undoing one takes its share out of what is
  // still pending.
  await earned('¥9.6', '待入账佣金')
  atHome(app, (ledger) => ledger.undo(other!.id))
  await earned('¥4.8', '待入账佣金')
  // Sets the due time to one second after the epoch, long past, so the three days of settling
  // needn't be waited for.
  server.db.sql.run`UPDATE earnings SET due = 1 WHERE member = ${memberWith(app, '10002')} AND scheme = 'fxzx'`
  await earned('¥4.8', '累计佣金')

  // The earner has an id of her own, different from the member's; the request for payment needs
  // both.
  const { id: earner } = (await call(fxzx.getMemberItemDatas, { id: member })).data
  const id = atHome(app, (ledger) => ledger.askFor({ scheme: 'fxzx', earner: Number(earner), member, amount: 4.8, way: 'balance' }))
  await app.open('/plugin/fxzx/take/index')
  await app.row('沈清禾').tap('通过')
  await app.tap('确定')
  await app.row('沈清禾').see('待打款')
  await openRow(app, '沈清禾')
  // Opens the question and leaves it open. The colleague pays in between, so the answer below
  // comes from a page that shows an outdated state.
  await app.tap('打款')
  // A colleague is faster.
  expect((await call(fxzx.setTakeAmountData, { id, ftr_status: 3 })).code).toBe(200)
  await app.tap('确定')
  await app.see(/状态已变化/)
  // After the refusal the page must have read the new state, in which there is nothing left to
  // pay.
  await expect.poll(() => app.control('打款').count()).toBe(0)

  await app.open('/service/memberinfo')
  await readCard(app, '10001')
  // The balance contains the ¥4.8 once; a second payment would have made it 509.6.
  await app.see('504.8')
  expect(server.check()).toEqual([])
})

journey('moves an agent with all whom she has brought, but never below herself', async (app) => {
  const { server } = app
  const call = await signIn(server)
  const cards = ['10001', '10002', '10003']
  const [first, second, third] = cards.map((card) => memberWith(app, card)) as [number, number, number]
  // All three must be agents before they can be bound or chosen in the list. They get the first
  // level in the list, one after the other.
  for (const pfm_member_id of [first, second, third]) await call(market.setMarketMember, { pfm_member_id, pfm_level_id: (await call(market.getLevelList, undefined)).data[0]!.id, pfm_weights: 0 })
  await call(market.marketBindMember, { memberId: second, parentMemberId: first })

  await app.open('/plugin/market/member')
  await openRow(app, '沈清禾')
  await app.tap('修改上级')
  // This agent is already below the one who is being moved, so choosing her would close a circle
  // and has to be refused.
  await openRow(app, '陆一鸣', '分佣商列表')
  await app.tap('确定')
  await app.see(/本人的下级/)
  await app.tap('修改上级')
  await openRow(app, '顾南枝', '分佣商列表')
  await app.see('将【沈清禾】的上级改为【顾南枝】？')
  await app.see(/首次绑定的奖励会立即发放/)
  await app.tap('确定')
  await app.see('更改成功')
  await app.see('1人（其中分佣商：1人）')
  // The new superior counts two: the agent who was moved and the one who came along below her.
  expect((await call(market.getMemberItemDatas, { id: third })).data.sonAllCount).toBe(2)
})

journey('makes a level for the best, and pays a fixed amount for each cup that they bring in', async (app) => {
  const call = await signIn(app.server)
  await app.open('/plugin/fxzx/level/AddLevel')
  await app.type('等级名称', '钻石分销商')
  // Accepts several spellings of the third weight, but anchored, so that no longer label matches.
  await app.choose('请选择等级权重', /^(三|三级|3)$/)
  // 12.34 lies between the limits and is refused all the same; with 15 in its place the save gets
  // further. Rates such as 2.5 with one decimal pass.
  await app.type('一级佣金比例', '12.34')
  await app.type('二级佣金比例', '6')
  await app.type('三级佣金比例', '2.5')
  await app.tap('保存')
  await app.seeInWindow('支持0到99.9')
  await app.type('一级佣金比例', '15')
  await app.tap('保存')
  await app.see('请选择升级条件')
  await app.tap('分销订单总额')
  await app.type('分销订单总额', '5000')
  // What was typed wrongly isn't in the way once it is out of sight.
  await app.tap('下线总人数')
  // 1.2.3 is no number. Tapping the condition again switches it off, and the later save must not
  // stumble over the hidden text.
  await app.type('下线总人数', '1.2.3')
  await app.tap('下线总人数')
  await app.tap('自购指定商品')
  await app.tap('保存')
  await app.seeInWindow('请添加指定商品')
  await app.tap('添加指定商品')
  await press(app.page.getByRole('dialog').getByText('桂花糕'))
  await app.tap('确认并关闭')
  await app.tap('保存')
  // Only the two conditions still switched on are listed; 下线总人数 is gone.
  await app.row('钻石分销商').see('自购指定商品、分销订单总额')

  // The lowest level stays what it is.
  await openRow(app, '见习分销商')
  await app.type('等级名称', '新手分销商')
  // The default level has no weight to choose, so the field must be absent, not merely locked.
  expect(await app.field('请选择等级权重').count()).toBe(0)
  await app.tap('保存')
  await app.row('新手分销商').see('默认')
  await app.row('新手分销商').tap('更多')
  await app.row('新手分销商').control('修改').waitFor()
  // count() doesn't wait, so 修改 is awaited first; otherwise a menu that is still closed would also
  // give 0.
  expect(await app.row('新手分销商').control(/^(关闭|删除)$/).count()).toBe(0)

  await app.open('/plugin/fxzx/goods/edit')
  await app.tap('选择商品库')
  await openRow(app, '桂花糕', '商品列表')
  // Goods that take part already can't be added twice. The list stays open, and another one is
  // chosen from it.
  await app.see('商品已存在')
  await openRow(app, '红豆奶茶', '商品列表')
  await app.tap('参与')
  await app.tap('按商品设置佣金')
  await press(app.page.getByRole('combobox', { name: '一级分销商' }).first())
  await press(app.page.getByRole('option', { name: '固定佣金' }))
  await app.page.getByRole('textbox', { name: '固定佣金' }).first().fill('1.5')
  // Copies the fixed ¥1.5 of the first level to the first tier of the others.
  await app.tap('应用到所有等级的一级')
  // What stands there when it is saved counts, too.
  await app.page.getByRole('textbox', { name: '佣金比例' }).first().fill('4')
  // 120 percent is more than the whole price. Changing that tier to a fixed amount right after
  // puts the number out of use, and saving must then succeed.
  await app.page.getByRole('textbox', { name: '佣金比例' }).last().fill('120')
  await press(app.page.getByRole('combobox', { name: '三级分销商' }).last())
  await press(app.page.getByRole('option', { name: '固定佣金' }))
  await app.tap('确定')
  await app.row('红豆奶茶').see('商品设置佣金')
  // Its commissions are older than the level.
  await app.row('明前龙井').see(/未设置佣金：\s*钻石分销商/)
  const [goods] = (await call(fxzx.getFxzxGoodsList, { nameParams: '红豆奶茶' })).data.list
  const { amountData } = (await call(fxzx.getFxzxItemData, { fxGoodsId: goods!.id })).data
  // Type 2 with 1.5 was applied by the button. The 4 percent was typed into one box only, yet it
  // is expected at all four levels.
  expect(amountData.map((row) => [row.levelName, Number(row.fgm_one_fxzx_type), Number(row.fgm_one_amount), Number(row.fgm_two_proportion)]))
    .toEqual(['新手分销商', '银牌分销商', '金牌分销商', '钻石分销商'].map((level) => [level, 2, 1.5, 4]))
})

journey('follows the links of an empty store until a friend\'s order earns, and lets rise who has brought her', async (app) => {
  const { page, server, server: { db } } = app
  const call = await signIn(server)
  const { data: level } = await call(memberLevel.setData, { mcl_level_name: '会员' })
  const join = async (mem_memberName: string, mem_memberCardNum: string) =>
    Number((await call(memberList.setData, { mem_memberName, mem_memberCardNum, membercardlevel_id: level.id })).data.id)
  // Only the friend's id is needed later, for her order; the one who brings her is found by name
  // on the page.
  const [, friend] = [await join('林小满', '20001'), await join('何冬至', '20002')]
  const goods = saveGoods(db, undefined, { goo_name: '苏打水', goo_goodsOrService: 1, goo_price: 30, goo_discountType: 2 }, 0)
  // Books five bottles at no price before the mall sells any; the order below takes two of them.
  atHome(app, (ledger) => ledger.book({ kind: 'erpCheck', lines: [{ goods, name: '苏打水', quantity: 5, listPrice: 0, price: 0, total: 0 }] }))
  const { data: entry } = await call(malls.wxmall.goods.setData, { goods_id: goods, jg_name: '苏打水' })

  await app.type('账号', 'demo')
  await app.type('密码', 'demo1234')
  await app.tap('我已阅读并同意')
  await app.tap('登录')
  // The lookahead passes over an entry whose name goes on with a full-width bracket.
  await app.tap(/山月茶点铺(?!（)/)
  await app.open('/plugin/market/level/addLevel')
  await app.type('等级名称', '团长')
  await app.tap('保存')
  await app.row('团长').see('默认')
  await app.open('/all-apply')
  await app.tap('分销等级')
  await app.tap('添加')
  await app.type('等级名称', '茶友')
  await app.tap('保存')
  await app.row('茶友').see('未设置佣金')
  await openRow(app, '茶友')
  await app.tap('去开启')
  await app.tap('一级')
  for (const count of [1, 2]) {
    // The wait for the file chooser must be set up before the press, or its event could come too
    // early to be noticed.
    const [chooser] = await Promise.all([page.waitForEvent('filechooser'), press(page.getByRole('button', { name: '添加图片' }).first())])
    await chooser.setFiles({ name: 'tea.png', mimeType: 'image/png', buffer: await page.screenshot() })
    // Waits until the picture has arrived before the next one is added: one delete button after
    // the first round, two after the second.
    await expect.poll(() => page.getByRole('button', { name: '删除图片' }).count()).toBe(count)
  }
  await app.tap('保存')
  await app.see('保存成功')
  await app.tap('返回')
  await app.type('一级佣金比例', '10')
  await app.tap('保存')
  await app.row('茶友').see('10%')
  await app.tap('添加')
  await app.type('等级名称', '领队')
  await app.choose('请选择等级权重', '一级')
  await app.type('一级佣金比例', '15')
  await app.tap('一级分销订单总额')
  // Set to 60 so that a single order of two bottles at ¥30 just reaches it.
  await app.type('一级分销订单总额', '60')
  await app.tap('保存')
  await app.row('领队').see('15%')

  await app.tap('返回')
  await app.tap('分销设置')
  await app.tap('在【分销商品】选择参与的商品')
  await app.tap('添加')
  await app.tap('选择商品库')
  await openRow(app, '苏打水', '商品列表')
  await app.tap('参与')
  await app.tap('确定')
  await app.row('苏打水').see('系统设置')
  await app.tap('返回')

  await app.tap('在【分销商】添加分销商')
  await app.tap('添加')
  await app.tap('选择会员')
  await pickMember(app, '林小满')
  await app.choose('选择级别', '茶友')
  await app.tap('保存')
  await openRow(app, '林小满')
  await app.tap('选择下级')
  await app.tap('绑定下级')
  await pickMember(app, '何冬至')
  await app.tap('确定')
  await app.row('何冬至').see('一级下级')

  atHome(app, (ledger) => {
    const place = { db, ledger, store: 1, now: Math.floor(Date.now() / 1000) }
    // Paying is a step of its own after ordering, and both share one transaction and one time,
    // given in seconds.
    payOrder(orderInMall('wxmall', { member: friend, goods: [{ entry: Number(entry!.id), quantity: 2 }], collected: { jo_name: '何冬至', jo_mobile: '', jo_pickup_time: 0 } }, place), place)
  })
  await page.reload()
  // Ten percent of ¥60 is ¥6. The same order lifts her to 领队, but it is still paid by her old
  // level; 15 percent would have been ¥9.
  await app.row('林小满').see('¥6')
  await app.row('林小满').see('领队')
  await openRow(app, '林小满')
  await app.tap('变更记录')
  await app.row('茶友（默认） → 领队（一级）').see('自动变更')

  await app.open('/wxmall/wxorder')
  await app.row('何冬至').tap(/何冬至/)
  await app.tap('取消订单')
  // The customer gets her ¥60 back, while a commission that has already been credited stays with
  // the one who earned it.
  await app.see('退回 ¥60；已入账佣金 ¥6 不会收回')
  await app.tap('确定')
  await app.see('订单取消成功！')
  await app.open('/plugin/fxzx/order/index')
  await app.row('林小满').see('已取消')
  expect(server.check()).toEqual([])
}, { signedIn: false, shop: 'new' })
