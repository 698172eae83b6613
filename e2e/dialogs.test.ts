/*
 * Drives the app in a browser through moments when taps, keys and answers overtake each other, and
 * checks that each input reaches what it was meant for. A typical journey brings a page into a
 * known state, measures where a control lies, changes the layout, and then presses the same spot
 * again. Where a slow server matters, an answer is held behind a promise that the test resolves
 * once the taps are out. The steps of a journey build on each other, so a spot has to be measured
 * while its control is still there.
 */
import { expect } from 'vitest'
import * as commonConsume from '#store/commonConsume.ts'
import * as qvCoupon from '#store/qvCoupon.ts'
import { orderedIn } from '../server/areas/mall/testing.ts'
import { journey } from './app.ts'
import { press, pressTwice, Screen, spotOf } from './screen.ts'
import { readCard, scan } from './till.ts'

journey('a double tap goes through no closing dialog, and Esc and the way back say no', async (app) => {
  const { page } = app
  await app.open('/service/quickconsume')
  await readCard(app, '10001')
  await app.type('消费金额', '50')
  await app.tap('结账')
  await app.tap('现金支付')
  // Escape may close only the cash dialog. The payment behind it has to stay open, because the
  // same button is tapped again right after.
  await page.keyboard.press('Escape')
  await app.gone('请输入实收现金')
  await app.tap('现金支付')
  await app.type('实收现金', '100')
  // Measured while the dialog is open, since the button goes away with it. The centre of this box
  // is tapped again once the dialog has closed.
  const { x, y, width, height } = (await app.control('确认').boundingBox())!
  await pressTwice(app.control('确认'))
  await app.see('现金找零')
  // A locator is looked up anew at each use, so this one can first show that the field has no
  // focus and later wait until it has.
  const noteInHand = app.field('备注').and(page.locator(':focus'))
  // count() doesn't wait, so this check means something only after 现金找零 has shown that the payment
  // went through.
  expect(await noteInHand.count()).toBe(0)
  // A later tap is meant for what lies there.
  await page.touchscreen.tap(x + width / 2, y + height / 2)
  // Focus here also proves that the field did lie under the button. Otherwise the count of 0 above
  // would say nothing about the second tap.
  await noteInHand.waitFor()

  await app.tap('结 账')
  await app.see('是否打印小票?')
  await page.goBack()
  await app.gone('是否打印小票?')
  await app.see('快速消费')
  // Going back has to count as a no to the receipt question, so nothing may have been printed.
  expect(app.receipts).toEqual([])
  expect(app.server.check()).toEqual([])
// So that a field lies below the button that is tapped.
}, { height: 1024 })

journey('who has chosen quickly from lists types on in the next field', async (app) => {
  await app.open('/erp/supplier/addSupplier')
  await app.field('联系地址').waitFor()
  // The choices are made by script inside the page, because Playwright's own actions wait for a
  // control to settle and would be too slow to show the problem.
  await app.page.evaluate(async () => {
    const pause = () => new Promise((resolve) => setTimeout(resolve, 20))
    for (const [label, name] of [['省', '浙江省'], ['市', '杭州市']]) {
      const field = document.querySelector<HTMLElement>(`[role=combobox][aria-label=${label}]`)!
      field.focus()
      field.click()
      let option
      // The options may appear some time after the click, so the list is asked every 20 ms until
      // one has exactly this text. The province comes before the city in the loop.
      while (!option) {
        await pause()
        option = [...document.querySelectorAll<HTMLElement>('[role=option]')].find(({ textContent }) => textContent === name)
      }
      option.click()
      await pause()
    }
    // Focus moves on right after the last choice. A list that takes focus back when it closes
    // would now take it from this field.
    document.querySelector<HTMLElement>('[aria-label=联系地址]')!.focus()
  })
  await app.skip(1000)
  await app.page.keyboard.type('龙井路1号')
  // Compares the whole text, so a single character that went elsewhere while focus wandered fails
  // the test.
  expect(await app.field('联系地址').inputValue()).toBe('龙井路1号')
})

journey('the Enter that ends a word of an input method saves nothing', async (app) => {
  const { page } = app
  await app.open('/erp/client/group')
  await app.tap('添加')
  await app.ledTo('分组名称')
  // The browser's debugging protocol is needed because the plain keyboard calls can't keep a
  // composition open while Enter is pressed.
  const devTools = await page.context().newCDPSession(page)
  const enter = { key: 'Enter', code: 'Enter', windowsVirtualKeyCode: 229 }
  // The order matters: Enter goes down while the word is still being composed, and only then is
  // the text put in. If the first Enter saved, the dialog would be gone and 客人 would have no field
  // to go to.
  for (const text of ['民宿', '客人']) {
    // Both words have two characters, so position 2 puts the cursor at their end.
    await devTools.send('Input.imeSetComposition', { text, selectionStart: 2, selectionEnd: 2 })
    await devTools.send('Input.dispatchKeyEvent', { type: 'rawKeyDown', ...enter })
    await devTools.send('Input.insertText', { text })
    await devTools.send('Input.dispatchKeyEvent', { type: 'keyUp', ...enter })
  }
  expect(await app.field('分组名称').inputValue()).toBe('民宿客人')
  // The same key outside a composition must still save, so the fix for input methods can't be to
  // ignore Enter altogether.
  await page.keyboard.press('Enter')
  await app.gone('新增客户分组')
  await app.see('民宿客人')
}, { width: 1280, height: 800 })

journey('the key-pad takes every digit of two quick thumbs, and none of a double tap that opened it', async (app) => {
  const { page } = app
  const tile = app.control('消费收银')
  // Taken before the tile is pressed, since the key-pad then covers or replaces it.
  const { x, y, width, height } = (await tile.boundingBox())!
  await pressTwice(tile)
  const number = app.field(/卡号/)
  // It is there a moment before it is drawn.
  await number.click({ trial: true })
  // The trial click only waits until the field could be clicked. An empty value at that point
  // means that the second tap pressed no key of the pad.
  expect(await number.inputValue()).toBe('')
  const pad = page.getByRole('group', { name: '数字键盘' })
  // She has seen it and taps a key that lies where the tile was.
  await page.evaluate(() => (testKeys.taps = [350]))
  await page.touchscreen.tap(x + width / 2, y + height / 2)
  // Which key lies there depends on the layout, so any one digit will do, but not two.
  await expect.poll(() => number.inputValue()).toMatch(/^\d$/)
  await app.tap('清空')
  const devTools = await page.context().newCDPSession(page)
  // Presses two keys with overlapping fingers. The second touchStart lists both points, so the
  // first finger is still down when the second lands, and the empty list of touchEnd lifts both
  // together. A pad that waited for a whole click would lose digits here.
  async function touchBoth(...keys: string[]) {
    const thumbs = await Promise.all(keys.map(async (key, id) => {
      const { x, y } = (await pad.getByRole('button', { name: key }).boundingBox())!
      return { x: x + 9, y: y + 9, id }
    }))
    await devTools.send('Input.dispatchTouchEvent', { type: 'touchStart', touchPoints: thumbs.slice(0, 1) })
    await devTools.send('Input.dispatchTouchEvent', { type: 'touchStart', touchPoints: thumbs })
    await devTools.send('Input.dispatchTouchEvent', { type: 'touchEnd', touchPoints: [] })
  }
  await touchBoth('1', '0')
  // The zero is pressed again at once by the other pair: 1, 0 and then 0, 3 have to give 1003,
  // with neither zero swallowed as a double tap.
  await touchBoth('0', '3')
  await expect.poll(() => number.inputValue()).toBe('1003')
  // The 3 has to count before the confirmation that overlaps it, so the number looked up is 10033
  // and not 1003.
  await touchBoth('3', '确认')
  await app.see(/10033 未找到/)
  // What is typed after a card that nobody knows is another number.
  await app.tap('清空')
  await scan(app, '777777')
  await app.see(/777777 未找到/)
  await press(pad.getByRole('button', { name: '5' }))
  // The 5 replaces the unknown number. Appending it would give 7777775.
  await expect.poll(() => number.inputValue()).toBe('5')
})

journey('shows the field that one types into between header and foot while the keyboard takes half of the screen', async (app) => {
  for (const [path, label] of [['/goods/type/add', '排序'], ['/plugins/mezs/addPackage', '金额满最小值']] as const) {
    // The round before left the window at a height of 400, so the full height has to come back
    // before the next page opens.
    await app.page.setViewportSize({ width: 360, height: 740 })
    await app.open(path)
    const field = app.field(label)
    await field.focus()
    await app.page.setViewportSize({ width: 360, height: 400 })
    // A phone does this itself once its keyboard is there.
    await field.evaluate((element) => (element as HTMLElement & { scrollIntoViewIfNeeded(): void }).scrollIntoViewIfNeeded())
    // Asks which element is on top at a point just inside the lower left corner of the field. If
    // the foot or anything else covered it, that element would be found instead. The label names
    // the field that failed.
    expect(await field.evaluate((element) => {
      const { x, bottom } = element.getBoundingClientRect()
      return element.contains(document.elementFromPoint(x + 9, bottom - 2))
    }), label).toBe(true)
  }
})

journey('whoever taps on in one place is heard each time, and a double tap does it once', async (app) => {
  const { page } = app
  const titles = ['蓝牙打印机设置', '预约设置']
  let back
  // Eight turns alternate between two pages and end on 预约设置. The first way back therefore leads to
  // titles[0], the next to titles[1], and six steps end on titles[1] again.
  for (let turn = 0; turn < 8; turn++) {
    const path = ['/bluetooth', '/meiye/reserve/set'][turn % 2]!
    await app.open(path)
    // As if a link had led here.
    await page.evaluate((back) => history.replaceState({ ...history.state, back }, ''), back)
    // Undefined in the first turn, so the first page has nothing before it.
    back = path
  }
  const pressBack = await spotOf(app.control('返回'))
  for (let turn = 0; turn < 6; turn++) {
    await pressBack(400)
    await app.see(titles[turn % 2]!)
  }
  // Two taps 200 apart may go back only once. The title seen is the one that a single step from
  // titles[1] leads to.
  await pressBack(1000, 200)
  await app.see(titles[0]!)

  await app.open('/service/consume')
  await app.tap('关闭')
  for (const code of ['6910000070', '6910000080', '6910000090', '6910000100', '6910000011', '6910000131']) await scan(app, code)
  await app.see('共 6 件')
  const pressBin = await spotOf(app.row('桂花糕').control('删除'))
  await pressBin(1000, 200)
  await app.see('共 5 件')
  // The server may be slower than she is.
  const deleted = Promise.withResolvers<void>()
  // The answer to the first deletion is held until all five taps are out, so a tap that waited for
  // it or was dropped would leave articles behind.
  app.server.next(commonConsume.delData, { after: deleted.promise })
  // Five taps for the five articles left, each far enough from the one before to count by itself.
  await pressBin(400, 400, 400, 400, 400)
  deleted.resolve()
  await app.see('共 0 件')
})

journey('what is tapped in one place at the end of a cart takes off one article and then the next, and none from above', async (app) => {
  const { page } = app
  const codes = ['6910000070', '6910000080', '6910000090', '6910000100', '6910000110', '6910000120']
  await app.open('/service/consume')
  await app.tap('关闭')
  for (const code of codes) await scan(app, code)
  await app.see('共 6 件')
  // After a number was typed, the next tap finds the page where she has scrolled to.
  await app.row('抹茶千层').type('数量', '3')
  await page.evaluate(() => scrollTo(0, 0))
  await app.row('桂花糕').tap('增加')
  await app.see('共 9 件')
  // The tap on 增加 may not scroll the page back to the number typed before. The count is 9 because
  // 抹茶千层 went from 1 to 3 and 桂花糕 from 1 to 2.
  expect(await page.evaluate(() => scrollY)).toBe(0)
  await page.evaluate(() => scrollTo(0, 1e4))
  const pressBin = await spotOf(app.row('核桃酥').control('删除'))
  // The first tap removes 核桃酥 with 1 piece and the second 抹茶千层 with 3, which moved up into its
  // place: 9 − 1 − 3 = 5.
  await pressBin(1000, 400)
  await app.see('共 5 件')
  // The article above must not slide under the finger when the page gets shorter.
  await app.row('玫瑰鲜花饼').see('¥7')
  // Nothing is left where she taps on.
  await pressBin(400, 400)
  await app.see('共 5 件')
  await app.tap('清空')
  await app.see('共 0 件')
  await app.seeInWindow('选择商品')

  // The cart beside the dishes scrolls by itself.
  await page.setViewportSize({ width: 1280, height: 800 })
  await app.open('/canyin/fastfood/add-order')
  for (const name of ['桂花糕', '绿豆糕', '蛋黄酥', '玫瑰鲜花饼', '核桃酥', '抹茶千层', '武夷岩茶', '白牡丹']) await app.row(name).tap('添加')
  await app.see('数量 8')
  // Limits the lookups to the cart, since the dishes beside it have the same names.
  const cart = new Screen(page.getByRole('complementary'))
  // The cart is scrolled rather than the window. The browser stops at the end, so any number that
  // is large enough will do.
  await page.getByRole('complementary').evaluate((element) => element.scrollTo(0, 1e4))
  const pressDish = await spotOf(cart.row('武夷岩茶').control('删除'))
  // Takes off 武夷岩茶 and then 白牡丹, the last two added, so 8 becomes 6 and 抹茶千层 stays.
  await pressDish(1000, 400)
  await app.see('数量 6')
  await cart.see('抹茶千层')
})

journey('what was ticked by mistake is unticked as soon as she sees it, and not by a double tap', async (app) => {
  await app.open('/service/quickconsume')
  await readCard(app, '10001')
  await app.type('消费金额', '5')
  await app.tap('结账')
  const card = app.control('银行卡支付')
  const pressCard = await spotOf(card)
  await pressCard(1000, 200)
  await expect.poll(() => card.getAttribute('aria-pressed')).toBe('true')
  // The first tap takes the tick away and the second, 300 later, sets it again, so true here means
  // that both were heard. At a distance of 200 the second one was ignored.
  await pressCard(1000, 300)
  await expect.poll(() => card.getAttribute('aria-pressed')).toBe('true')
  await pressCard(300)
  await expect.poll(() => card.getAttribute('aria-pressed')).toBe('false')
})

journey('who knows what a tap brings goes on in the same place at once', async (app) => {
  const { page, server } = app
  await app.open('/member/list')
  await press(page.getByRole('listitem').first())
  // Measured in a question that is then cancelled. The next tap at this spot falls on the row
  // beneath and opens the question again.
  const pressYes = await spotOf(app.control('确定'))
  await app.tap('取消')
  await app.gone(/会员信息/)
  // The row that lies under the answer.
  await pressYes(1000)
  await app.control('确定').waitFor()
  // The same spot now holds the answer, and 400 after the row it has to be heard.
  await pressYes(400)
  await app.see('会员资料')

  await app.open('/service/consume')
  await app.tap('关闭')
  await app.tap('选择商品')
  await app.row('桂花乌龙').tap('选择')
  const pressMain = await spotOf(app.control('确认并关闭'))
  const added = Promise.withResolvers<void>()
  // Holds the answer so that the tap on 确认并关闭 comes first and the article reaches the cart later.
  server.next(commonConsume.addShoppingCart, { after: added.promise })
  await pressMain(1000)
  await page.evaluate(() => (testKeys.now += 200))
  added.resolve()
  await app.see('共 1 件')
  // Where the window had its button, the page now has the one that leads to 收银结账.
  await pressMain(200)
  await app.see('收银结账')
})

journey('who taps again on a slow line hits nothing that has come meanwhile, and a double tap takes nothing back', async (app) => {
  const { page, server } = app
  await app.open('/plugins/qvcoupon/check')
  let checked = 0
  // Counts redemptions from the requests themselves, so one that shows nothing on the screen would
  // be noticed too. It has to listen before the first tap.
  page.on('request', (request) => (checked += Number(request.url().includes(qvCoupon.couponCheck.path))))
  await app.type('卡券核销码', String(server.db.sql.get`SELECT code FROM held_coupons WHERE name = '生日积分礼' AND used = 0`!.code))
  const pressQuery = await spotOf(app.control('查询'))
  const answer = Promise.withResolvers<void>()
  server.next(qvCoupon.inquireCoupon, { after: answer.promise })
  await pressQuery(1000)
  answer.resolve()
  // Waits until the button could be clicked without clicking it, so the taps that follow meet the
  // page with the answer in place.
  await app.control('核销').click({ trial: true })
  await pressQuery(500, 500)
  expect(checked).toBe(0)
  // What can't be taken back has a place of its own, and is heard there at once.
  await (await spotOf(app.control('核销')))(50)
  await app.see('核销成功')
  expect(checked).toBe(1)

  const order = app.row(orderedIn(server.db, 'wxmall').number)
  await app.open('/wxmall/wxorder')
  const pressNext = await spotOf(order.control('确认订单'))
  const { x, y } = (await order.control('确认订单').boundingBox())!
  // Further down the list the question lies there by itself.
  await page.addStyleTag({ content: `.small-dialog [type=submit] { position: fixed; left: ${x}px; top: ${y}px; width: 84px }` })
  // The second tap falls on the question that has come up under the finger. The trial click after
  // it shows that the question is still open.
  await pressNext(1000, 600)
  await app.control('确定').click({ trial: true })
  // Whoever taps on steadily is heard in the end.
  await pressNext(400, 400)
  await order.see('待发货')

  await app.open('/goods/unit')
  // A second tap that counted would close the actions again, and 修改 would not be there.
  await pressTwice(app.row('基础单位').control('更多'))
  await app.row('基础单位').control('修改').waitFor()
})
