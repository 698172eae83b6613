/*
 * Follows members from opening a card through upgrading, extending, locking and editing to
 * deleting, and levels from creation to sale. Most journeys break something on the way, by
 * refusing or dropping an answer or by changing the database behind the page, and then check that
 * no payment, typed text or foreign change is lost. Rows are read directly with SQL, and a
 * colleague's client changes coupons, levels and packages. Several steps build on what an earlier
 * step left behind, such as a refusal still waiting or a card number already changed, so their
 * order matters.
 */
import { expect } from 'vitest'
import * as components from '#store/components.ts'
import * as memberLevel from '#store/memberLevel.ts'
import * as memberList from '#store/memberList.ts'
import * as memberTag from '#store/memberTag.ts'
import * as paidreg from '#store/paidreg.ts'
import * as qvCoupon from '#store/qvCoupon.ts'
import * as upload from '#store/upload.ts'
import { signIn } from '../server/testing.ts'
import { journey, type App } from './app.ts'
import { press, pressTwice } from './screen.ts'
import { readCard, receipt, scan, stepAside } from './till.ts'

/**
 * Looks the member up by card number, afresh on each call. Once a journey has changed that number,
 * the old one finds nothing.
 */
const memberWith = ({ server }: App, card: string) => server.db.sql.get`SELECT * FROM members WHERE card = ${card}`!

/** Opens the member's page from the list on the screen. */
async function view(app: App, name: string) {
  // Its edge belongs to the row, too.
  await press(app.page.getByRole('listitem').filter({ hasText: name }), { position: { x: 4, y: 4 } })
  // The question names the member, which shows that the right row was hit. 会员资料 has to be waited
  // for before the name, because the name is already in the list.
  await app.see(`查看【${name}】的会员信息？`)
  await app.tap('确定')
  await app.see('会员资料')
  await app.see(name)
}

journey('opens a card with a paid package: however often the form is refused, it is paid once', async (app) => {
  const { server } = app
  // Counts just the package bills made since the journey began. `real` holds hundredths, hence the
  // division. `last` is declared after this function but has its value before the first call.
  const bills = () => server.db.sql.get`SELECT count(*) bills, sum(real) / 100.0 paid FROM bills WHERE kind = 'Paidreg' AND id > ${last}`
  const { last } = server.db.sql.get`SELECT max(id) last FROM bills`!
  const payForCard = async () => {
    await app.tap('支付')
    // What stands in brackets is its key.
    await app.see('现金支付 (C)')
    // The key stays down here. A second `down` without an `up` in between reaches the page as a
    // repeat, which must not choose anything again.
    await app.page.keyboard.down('b')
    await app.ledTo('银行卡支付')
    // It is held a little long.
    await app.page.keyboard.down('b')
    await app.page.keyboard.up('b')
    // The letters of a code are no keys.
    await scan(app, 'https://u.example.com/C1')
    // The scanned code is refused because payment by card is chosen, and nothing is charged.
    await app.see(/已选其他支付方式，没有扣款/)
    // Cash after all, from within the amount by card.
    await press(app.field('银行卡支付'))
    // The focus is in an amount field, where c cannot be part of a number, so it still works as
    // the key for cash.
    await app.page.keyboard.press('c')
    await app.type('实收现金', '200')
    await app.tap('确认')
    await app.tap('确定')
  }
  await app.open('/member')
  await app.tap('代客开卡')
  await app.type('请输入手机号', '19900000001')
  await app.type('请输入昵称', '林小满')
  await app.choose('请选择等级', '普通会员')
  await app.tap('贴上少糖')
  await app.tap('茶友年卡')
  await app.see('级别：茶友年卡')
  // The package brings its own level, so the level can't be chosen separately.
  expect(await app.field('请选择等级').isDisabled()).toBe(true)
  await app.type('请输入手机号', '')
  await app.tap('支付')
  await app.seeInWindow('填写手机号')
  // Nobody pays for a card that can't be opened.
  await app.type('请输入手机号', '19900000001')
  await app.tap('支付')
  await app.see('该手机号已被使用，会员：沈清禾')
  await app.type('请输入手机号', '13900004321')
  // The owner gives less while she pays.
  await app.tap('支付')
  await app.tap(/现金支付/)
  await app.type('实收现金', '200')
  await app.tap('确认')
  server.db.sql.run`UPDATE records SET data = json_set(data, '$.pp_give_integral', 150) WHERE data ->> 'pp_name' = '茶友年卡'`
  // The package changed after its price was agreed to. The confirmation has to be refused instead
  // of opening the card with a gift that is no longer valid.
  await app.tap('确定')
  await app.see('该开卡套餐的赠送已变化，请重新选择')
  await app.see('150积分')
  await app.tap('支付')
  await app.see('注意')
  // Two taps, off and on again, choose the package anew with its changed gift.
  await app.tap('茶友年卡')
  await app.tap('茶友年卡')
  const stored = Promise.withResolvers<void>()
  server.next(components.buffer, { after: stored.promise })
  // While the answer to `components.buffer` is held back, the phone number goes to another member.
  // The page's earlier check of the number is then worthless, and the card is refused after the
  // money has been taken.
  await payForCard()
  // A colleague gives the number to another member meanwhile.
  server.db.sql.run`UPDATE members SET phone = '13900004321' WHERE card = '10001'`
  stored.resolve()
  await app.see(/该手机号已被使用/)
  await app.see(/已收款：现金支付 ¥199/)

  // The payment has to survive a reload, together with the name of the customer it belongs to.
  await app.page.reload()
  await app.see('收款还没有入账')
  await app.see(/林小满/)
  await app.tap('入账')
  await app.see(/已收款：现金支付 ¥199/)
  await app.tap('一键生成卡号')
  await app.type('请输入手机号', '13900001234')
  await app.type('请输入昵称', '林小满')
  // Two answers in a row are lost, which leaves the page without a result. The card has been
  // opened on the server all the same.
  server.next(memberList.setData, 'drop')
  server.next(memberList.setData, 'drop')
  await app.tap('提交')
  await app.see(/没有收到服务器的回答/)

  // Nobody knows that she has her card, and the next customer is served.
  await app.page.reload()
  await app.tap('入账')
  await app.tap('一键生成卡号')
  await app.type('请输入手机号', '13900005678')
  await app.type('请输入昵称', '周以宁')
  await app.tap('提交')
  await app.see('“会员登记”可能已经成功')
  await app.tap('再操作一次')
  // The payment has already opened a card, so it must not open a second one for the next customer.
  // The page names the member who got it.
  await app.see('这笔收款已为会员【林小满】开卡。')
  // One bill of ¥199, in spite of the refusals, the reloads and the repeated submissions.
  expect(bills()).toEqual({ bills: 1, paid: 199 })
  await payForCard()
  expect(await receipt(app)).toMatch(/茶友年卡[^]*应收金额 : ¥199[^]*周以宁/)
  await app.tap('会员列表')
  // The second customer has paid for herself: 2 × 199 = 398.
  expect(bills()).toEqual({ bills: 2, paid: 398 })
  await app.type(/姓名/, '小满')
  await app.tap('搜索')
  await view(app, '林小满')
  await app.see('茶友年卡')
  await app.see('50')
  await app.see('150')
  await app.tap(/会员资料/)
  await app.see('5次')
  expect(server.check()).toEqual([])
})

journey('keeps what is paid for a package when the card turns out to have been opened without it', async (app) => {
  const { server } = app
  await app.open('/member/list/addMember')
  await app.tap('一键生成卡号')
  await app.type('请输入手机号', '13900001234')
  await app.type('请输入昵称', '林小满')
  await app.choose('请选择等级', '普通会员')
  // As both answers are lost, the page can't know that the card has been opened, this time without
  // a package.
  server.next(memberList.setData, 'drop')
  server.next(memberList.setData, 'drop')
  await app.tap('提交')
  await app.see(/没有收到服务器的回答/)
  // Nor does the reader know of her card.
  for (let time = 0; time < 2; time++) server.next(components.cardReader, { code: 400 })
  await app.tap('茶友年卡')
  await app.tap('支付')
  await app.tap(/现金支付/)
  await app.type('实收现金', '200')
  await app.tap('确认')
  await app.tap('确定')
  // The payment came in after the card existed, so the package can't be attached to it. The money
  // stays on record until someone gives it back.
  await app.see('【林小满】的卡先前已经开好，没有这个开卡套餐。请放弃这笔收款，退还顾客')
  await app.see('收款还没有入账')
  await app.tap('入账')
  // Entering the payment again can't help either, because the number now belongs to the card
  // opened before.
  await app.tap('提交')
  await app.see(/该手机号已被使用/)
  // She gets her money back.
  await app.tap('处理')
  await app.tap('放弃…')
  await app.see(/请退还顾客：现金支付 ¥199/)
  await app.tap('放弃这笔收款')
  await app.gone(/还没有入账|已收款/)
})

journey('a card whose payment hangs is not given up once the new member has paid', async (app) => {
  await app.open('/member/list/addMember')
  await app.tap('一键生成卡号')
  await app.type('请输入手机号', '13900001234')
  await app.type('请输入昵称', '林小满')
  await app.tap('茶友年卡')
  await app.tap('支付')
  await app.tap('改价')
  // The price is lowered from ¥199 to ¥190. The last message must name the amount really paid.
  await app.page.getByRole('dialog', { name: '请输入新价格' }).getByRole('spinbutton').fill('190')
  await app.tap('确认')
  await stepAside(app, /扫码支付/)
  await app.tap(/林小满 .* 还没有结果/)
  await app.tap('放弃…')
  // Nothing is to be given back unless she has paid.
  await app.see('放弃后不会生成账单。如果顾客已用扫码支付付款，请退还顾客。')
  // Lets the pending payment succeed while the question about giving it up is still open. After
  // three seconds the page must show it as received and no longer as something to abandon.
  app.server.db.sql.run`UPDATE pay_orders SET inquiries = 1 WHERE state = 'pending'`
  await app.skip(3000)
  await app.see(/已收款：扫码支付 ¥190/)
})

journey('Enter leads whoever opens a card from field to field, and in the end to the button', async (app) => {
  const { server: { db }, page: { keyboard } } = app
  await app.open('/member/list/addMember')
  await app.field('请输入手机号').focus()
  for (const text of ['13900001234', '林小满']) {
    await keyboard.type(text)
    await keyboard.press('Enter')
  }
  await app.ledTo('请选择等级')
  // The first Enter opens the list of levels, the arrow and the second Enter pick one, and Tab
  // goes on to the next field.
  for (const key of ['Enter', 'ArrowDown', 'Enter', 'Tab']) await keyboard.press(key)
  // Held, it leads past all that may stay empty, and presses nothing.
  for (let time = 0; time < 20; time++) await keyboard.down('Enter')
  await keyboard.up('Enter')
  await app.ledTo('提交')
  // A fresh press after the release. If the held key had already pressed the button, the focus
  // would not have been waiting there.
  await keyboard.press('Enter')
  await app.see('会员登记成功')
  expect(db.sql.get`SELECT name FROM members ORDER BY id DESC`).toEqual({ name: '林小满' })
}, { width: 1280, height: 800 })

journey('reads a name of 18 characters on one line, in lists and at the till', async (app) => {
  // These are 17 characters. The mark added in the update makes 18, and searching for the text
  // without it still finds the full name.
  const name = '欧阳若兰春风十里不如你明月几时有呀'
  const { id, level } = memberWith(app, '10001')
  app.server.db.sql.run`UPDATE members SET name = ${`${name}！`} WHERE id = ${id}`
  app.server.db.sql.run`UPDATE records SET data = json_set(data, '$.mcl_level_name', '至尊黑金终身荣誉会员') WHERE id = ${level}`
  // Takes the last match, as the name may be on the page more than once. A height under 30 pixels
  // leaves room for one line of text.
  const height = async () => (await app.page.getByText(name).last().boundingBox())!.height
  await app.open('/member/list')
  await app.type(/姓名/, '10001')
  await app.tap('搜索')
  await app.row(name).see('至尊黑金终身荣誉会员')
  expect(await height()).toBeLessThan(30)
  await app.open('/service/consume')
  await readCard(app, '10001')
  await app.see('至尊黑金终身荣誉会员')
  expect(await height()).toBeLessThan(30)
})

journey('finds a member by a part of her name, by phone and by a scanned code', async (app) => {
  await app.open('/member/list')
  await app.type(/姓名/, '清')
  await app.tap('搜索')
  await app.row('沈清禾').see('金卡会员')
  // The end of a phone number is enough to find the member with the same search field.
  await app.type(/姓名/, '0000002')
  await app.tap('搜索')
  await app.row('陆一鸣').see('19900000002')
  // Queues what the camera will read, so it has to be there before the scan is started.
  app.codes.push('10001')
  await app.tap('扫码')
  await app.row('沈清禾').see('10001')
  await scan(app, '10002')
  await view(app, '陆一鸣')

  // Going back must bring the list as the scan had left it, with this member still in it.
  await app.tap('返回')
  await app.row('陆一鸣').see('10002')
  await app.open('/service/memberinfo')
  await app.see('会员读卡')
  // Two codes in the order in which they are read: the first belongs to nobody, the second to a
  // member.
  app.codes.push('10009', '10001')
  await app.tap('扫一扫')
  await app.see(/10009 未找到该会员/)
  await app.tap('扫一扫')
  await app.see('沈清禾')
  // The next customer's card, and a code that is none.
  await scan(app, '10002')
  await app.see('陆一鸣')
  await scan(app, '10009')
  await app.see('未找到该会员，请核对卡号或手机号')
  // An unknown code brings a message but leaves the member who is on the screen.
  await app.see('陆一鸣')
})

journey("upgrades a member, extends her card, changes its number, locks and unlocks it", async (app) => {
  const { server } = app
  await app.open('/service/memberinfo')
  await readCard(app, '10002')
  // The router's position in the browser history. If a change opened a page on top of this one,
  // the number would be higher at the end.
  const position = () => app.page.evaluate(() => history.state.position)
  const before = await position()
  const { id } = memberWith(app, '10002')
  const her = () => server.db.sql.get`SELECT * FROM members WHERE id = ${id}`!

  await app.tap('会员级别')
  // The page must have loaded its levels before the colleague changes one, or it would show the
  // new price from the start.
  await app.control('立即升级为茶友年卡').waitFor()
  const colleague = await signIn(server)
  const [coupon] = (await colleague(qvCoupon.getList, {})).data.list
  // 1 and 2 are seconds after the start of 1970, so the coupon has long expired.
  await colleague(qvCoupon.addData, { id: coupon!.id, cou_dateType: 1, cou_startTime: 1, cou_endTime: 2 })
  await colleague(memberLevel.setData, { id: 4, mcl_card_price: 299, bindGiveCoupon: [coupon!] })
  await app.tap('立即升级为茶友年卡')
  // The page had loaded the level before it cost ¥299, so it must have read it again when the
  // button was tapped.
  await app.see(`售卡金额 ¥299，请另行收款。升级奖励中的${coupon!.cou_title}已过期，不再赠送`)
  await app.see(/整张会员卡到 \d{4}-\d\d-\d\d 为止，之后卡内的储值等也不能使用/)
  await app.tap('取消')
  server.next(memberList.setData, 'refuse')
  await app.tap('立即升级为金卡会员')
  await app.see('操作失败，请稍后再试')
  // What the page knows of the level will do.
  server.next(memberLevel.getItem, 'refuse')
  // A double tap must count as one upgrade. The exact sums checked next would show it if the
  // second tap had booked anything more.
  await pressTwice(app.control('立即升级为金卡会员'))
  await app.see('会员资料')
  await app.see('金卡会员')
  expect(her()).toMatchObject({ money: 2000, points: 20000 })

  await app.tap('延期')
  await app.tap('保存')
  await app.seeInWindow('请选择结束时间！')
  await app.tap('相对时间')
  // Two quarters, which makes the six months that are added to today's date below.
  await app.type('即日起', '2')
  await app.choose('内有效', '季度')
  await app.tap('保存')
  await app.see(/^原来：永久有效，现在：/)
  await app.tap('确定')
  await app.see('会员资料')
  const end = new Date()
  end.setMonth(end.getMonth() + 6)
  // `ends` is in seconds, `getTime` in milliseconds. `setMonth` rolls over where a month is too
  // short: 31 August plus six months gives 2 or 3 March. The comparison therefore tolerates a gap
  // of less than three days.
  expect(Math.abs(Number(her().ends) - end.getTime() / 1000)).toBeLessThan(3 * 86400)

  await app.tap('会员换卡')
  await app.tap('确定')
  await app.see('请先生成卡号')
  await app.tap('一键生成卡号')
  // Read before the confirmation, so that page and database can be compared with the number that
  // was offered.
  const number = await app.field('新卡号：').inputValue()
  await app.tap('确定')
  await app.see(number)
  expect(her().card).toBe(number)

  // What is done on another device meanwhile stays.
  server.db.sql.run`UPDATE members SET card = 'B1', name = '陆先生', level = 2 WHERE id = ${id}`
  // The page still shows the old card, name and level at this point.
  await app.tap('锁卡')
  server.next(memberList.setData, 'refuse')
  await app.tap('确定')
  await app.see('操作失败，请稍后再试')
  await app.tap('锁卡')
  await app.tap('确定')
  await app.see('禁用')
  // Locking writes the status 3 and leaves the other fields alone. Had the page sent back the
  // member as it knew her, the changes from the other device would be gone.
  expect(her()).toMatchObject({ status: 3, card: 'B1', name: '陆先生', level: 2 })
  await app.tap('解锁')
  await app.tap('确定')
  await app.control('锁卡').waitFor()
  expect(her().status).toBe(1)
  // Each change has led back to the same page, not to another one on top of it.
  expect(await position()).toBe(before)
  expect(server.check()).toEqual([])

  // Nor does a new member pay for it.
  const offer = (await colleague(paidreg.getListData, { status: 1 })).data.find(({ pp_name }) => pp_name === '茶友年卡')!
  // With an empty `couponData` the package has no coupon of its own. The expired one named further
  // down comes from the level whose gifts the package passes on.
  await colleague(paidreg.setData, { id: offer.id, pp_is_level_equity: 1, couponData: [] })
  server.next(memberTag.getTagData, 'refuse')
  await app.open('/member/list/addMember')
  await app.tap('一键生成卡号')
  await app.type('请输入手机号', '13900001234')
  await app.type('请输入昵称', '林小满')
  await app.tap('茶友年卡')
  // Until she has paid or chosen otherwise, no card is asked for.
  server.next(memberList.setData, 'refuse')
  await app.tap('支付')
  await app.see(`该开卡套餐中的${coupon!.cou_title}已过期，请选择其他套餐`)
  await app.tap('茶友年卡')
  await app.choose('请选择等级', '普通会员')
  // The refusal set up before the payment is used up only here. That shows that tapping 支付 with
  // the expired coupon sent no request for a card.
  await app.tap('提交')
  await app.see('操作失败，请稍后再试')
  // The level can't be read this time, but the card has to be opened regardless.
  server.next(memberLevel.getItem, 'refuse')
  await app.tap('提交')
  await app.see('会员登记成功')

  // A year that she has paid for doesn't end by one tap.
  await app.open(`/service/memberinfo/upgrade?id=${id}&level=4`)
  await app.tap('立即升级为普通会员')
  await app.see('原来购买的茶友年卡随之结束，剩余的有效期不能恢复')
  await app.tap('取消')
  // The address says level 4, her record level 2. That it is still 2 after cancelling shows that
  // nothing was written.
  expect(her().level).toBe(2)
  // Nothing is lost of one that is over.
  server.db.sql.run`UPDATE members SET level = 4, ends = 1 WHERE id = ${id}`
  await app.open('/service/memberinfo')
  await readCard(app, 'B1')
  await app.tap('会员级别')
  await app.tap('立即升级为普通会员')
  // Her paid level has run out, since `ends` is 1, so the change goes through without the question
  // asked above.
  await app.see('升级成功')
})

journey('moves a member to the recycle bin, restores her, activates her card and deletes her for good', async (app) => {
  const { server } = app
  // `id` is declared on the next line but is set before the first call. The status is read from
  // the database each time: 1 is an active member.
  const state = () => server.db.sql.get`SELECT status FROM members WHERE id = ${id}`!.status
  const { id } = memberWith(app, '10001')
  await app.open('/service/memberinfo')
  await readCard(app, '10001')
  await app.tap('回收站')
  await app.tap('确定')
  await app.see('冻结')
  await app.open('/member/list/memberRecycle')
  // Set up after the page has been opened, just before the restoring that it is to hit.
  server.next(memberList.setData, 'refuse')
  await app.row('沈清禾').act('恢复')
  await app.tap('确定')
  await app.see('操作失败，请稍后再试')
  await app.row('沈清禾').act('恢复')
  await app.tap('确定')
  await app.gone('沈清禾')
  // The refused attempt must not have taken her out of the list. Only the second one does, and it
  // makes her active again.
  expect(state()).toBe(1)

  // -1 puts her among those whose card has not been activated yet.
  server.db.sql.run`UPDATE members SET status = -1 WHERE id = ${id}`
  await app.open('/member/list/notRegMember')
  await app.row('沈清禾').act('激活')
  await app.type('手机号', '19900000002')
  await app.tap('激活')
  await app.see(/已被使用/)
  await app.type('手机号', '13900001234')
  await app.tap('激活')
  await app.gone('沈清禾')
  // The lookup is by card number, so this also shows that activating made the phone number her
  // card number.
  expect(memberWith(app, '13900001234')).toMatchObject({ id, status: 1 })

  server.db.sql.run`UPDATE members SET status = 2 WHERE id = ${id}`
  await app.open('/member/list/memberRecycle')
  await app.row('沈清禾').act('彻底删除')
  // The question says what she still owns, because deleting makes it void.
  await app.see(/还有储值 ¥500、次卡 \d+次，将一并作废/)
  await app.tap('确定')
  await app.gone('沈清禾')
  // The row stays in the table with status 0. It is not removed.
  expect(state()).toBe(0)
  expect(server.check()).toEqual([])
})

journey('says what happened when a list, a member or a save fails, and keeps what was typed', async (app) => {
  const { server } = app
  const { id } = memberWith(app, '10003')
  // The server sends its own message here, which must be shown in place of the general one.
  server.next(memberList.getListData, { code: 400, message: '正在维护' })
  await app.open('/member/list')
  await app.see('正在维护')
  await app.tap('重新读取')
  await app.see(/共 \d+ 条/)

  await app.open(`/service/memberinfo/modify?id=${id}`)
  expect(await app.field('详细地址').inputValue()).toBe('山月路22号')
  expect(await app.field('出生日期').inputValue()).toBe('1990-04-12')
  await app.type('微信号', 'gu-nanzhi')
  await app.type('手机号', '19900000001')
  await app.tap('保存')
  await app.see(/该手机号已被使用/)
  // The refusal concerns the phone number. What was typed into the other fields has to be there
  // for the next attempt.
  expect(await app.field('微信号').inputValue()).toBe('gu-nanzhi')
  await app.type('手机号', '13900001234')
  server.db.sql.run`UPDATE members SET status = 3, level = 4, name = '顾女士' WHERE id = ${id}`
  await app.tap('保存')
  await app.control('信息维护').waitFor()
  // Only the edited fields may be written: the phone number is new, while status, level and name
  // come from the change made behind the page. The birthday, which nobody touched, must still be
  // in the stored data.
  expect(memberWith(app, '10003')).toMatchObject({ phone: '13900001234', status: 3, level: 4, name: '顾女士', data: expect.stringContaining('"mem_memberBirthdayYear":"1990"') })

  server.db.sql.run`UPDATE members SET status = 0 WHERE id = ${id}`
  await app.page.reload()
  await app.see('未找到该会员，请核对卡号或手机号')
  // `count` does not wait, so the message that she was not found has to come first.
  expect(await app.control('信息维护').count()).toBe(0)
  await app.open(`/service/memberinfo/modify?id=${id}`)
  await app.see('会员不存在')
  // There is no member to save to, so the form must not be sent.
  expect(await app.control('保存').isDisabled()).toBe(true)

  // A server may say no more than that it is done.
  await app.open('/member')
  await app.tap('代客开卡')
  await app.type('请输入手机号', '13900001235')
  await app.type('请输入昵称', '林小满')
  await app.choose('请选择等级', '普通会员')
  server.next(memberList.setData, { code: 200 })
  await app.tap('提交')
  await app.see('会员登记成功')
  // Without data in the answer the page still has to finish, and it returns to where the journey
  // started.
  await app.control('代客开卡').waitFor()
})

journey('makes a level that is sold, with a gift and a fee, and finds it as it was saved', async (app) => {
  const { server } = app
  await app.open('/member/level/index')
  await app.tap('添加')
  await app.tap('付费')
  await app.type('售卡金额', '99.5')
  await app.see('这也是整张会员卡的到期时间')
  await app.tap('管理费规则')
  await app.choose('周期', '每月')
  await app.choose('日期', '31日')
  await app.type('具体时间', '10:30')
  await app.type('扣除金额', '5')
  await app.tap('添加')
  // This second rule is filled in but never added with 添加, which matters when the level is saved.
  await app.choose('周期', '每天')
  await app.type('具体时间', '08:00')
  await app.choose('自动', '储值清零')
  await app.tap('升级奖励')
  await app.tap('添加优惠券')
  await app.row('九折券').control('选择').waitFor()
  // The browser's back button has to close the selection and not leave the half-filled form.
  await app.page.goBack()
  await app.gone('九折券')
  await app.tap('添加优惠券')
  await app.row('九折券').tap('选择')
  await app.tap('确认并关闭')
  await app.tap('添加次卡')
  await app.row('肩颈舒缓10次卡').tap('选择')
  await app.tap('确认')
  // The same card is chosen a second time on purpose and must be kept as a second entry, not
  // merged with the first.
  await app.row('肩颈舒缓10次卡').tap('选择')
  await app.tap('确认并关闭')
  await app.tap('保存')
  // The fields with mistakes are on another tab.
  await app.seeInWindow('级别名称是必填')
  await app.type('级别名称', '茶友季卡')
  await app.tap('相对有效')
  await app.choose('内有效', '季度')
  await app.tap('保存')
  // Saving stops at the rule that was begun but not added, instead of dropping it silently.
  // Emptying its time withdraws it.
  await app.see(/请先添加这条规则/)
  await app.type('具体时间', '')
  server.next(memberLevel.setData, 'refuse')
  await app.tap('保存')
  await app.see('操作失败，请稍后再试')
  await app.tap('保存')

  const level = app.row('茶友季卡')
  await level.see('领取后1季度内有效')
  await app.tap('排序')
  // The sort number is changed in the list after the level was saved, and the form must show it
  // when it is opened again.
  await level.type(/排序/, '25')
  await level.field(/排序/).press('Enter')
  await app.see('修改排序成功')
  await level.tap(/茶友季卡/)
  expect(await app.field('售卡金额').inputValue()).toBe('99.5')
  expect(await app.field('排序').inputValue()).toBe('25')
  await app.tap('升级奖励')
  await app.see('九折券')
  expect(await app.page.getByRole('listitem').filter({ hasText: '肩颈舒缓10次卡' }).count()).toBe(2)
  await app.tap('管理费规则')
  // Just the rule that was added is expected here, with its day, time and amount.
  await app.see('每月31日 10:30, 扣除储值5元')
  await app.tap('基础设置')
  const sent = Promise.withResolvers<void>()
  // Holds the upload back until `sent` is resolved, so the level can be saved while its picture is
  // still on the way.
  await app.page.route(`**/${upload.image.path}`, (route) => sent.promise.then(() => route.continue()))
  // The wait for the file chooser starts together with the tap. Started afterwards, it could miss
  // the event.
  const [chooser] = await Promise.all([app.page.waitForEvent('filechooser'), app.tap('添加图片')])
  await chooser.setFiles({ name: 'card.png', mimeType: 'image/png', buffer: await app.page.screenshot() })
  await app.tap('保存')
  await app.see('正在上传图片')
  sent.resolve()
  // 保存 was tapped once, during the upload. When the picture has arrived, saving has to go on
  // without another tap.
  await level.see('99.5')
  await level.tap(/茶友季卡/)
  // The button to remove a picture appears on the reopened level, so the picture was saved with
  // it.
  await app.control('删除图片').waitFor()
})
