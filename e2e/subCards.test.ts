/*
 * Lets one member use another's stored value, up to a limit or until the link is removed in the
 * middle of a payment, and switches on what members may pass on. A link is made on the page or by
 * a colleague through the API; then the till reads a card, and the outcome is looked up in the
 * records or the database. Answers are held back or dropped before the key or tap that asks for
 * them.
 */
import { expect } from 'vitest'
import * as memberList from '#store/memberList.ts'
import * as zfk from '#store/zfk.ts'
import * as zzyx from '#store/zzyx.ts'
import { signIn } from '../server/testing.ts'
import { journey } from './app.ts'
import { readCard, receipt, scan } from './till.ts'

journey('lets a daughter pay with her mother\'s card up to a limit, and names the bill to both', async (app) => {
  const { sql } = app.server.db
  await app.open('/plugins/zfk/index')
  await app.tap('添加')
  await app.tap('保存')
  await app.see('请绑定主卡')
  await app.tap('请选择主卡会员')
  await app.see('会员列表')
  await scan(app, '10001')
  await app.row('沈清禾').tap(/沈清禾/)
  await app.tap('请选择副卡会员')
  await app.see('会员列表')
  // For the scanner, without the screen's own keyboard.
  await app.ledTo(/昵称/)
  expect(await app.field(/昵称/).evaluate((field) => (field as HTMLInputElement).inputMode)).toBe('none')
  await scan(app, '10002')
  await app.row('陆一鸣').tap(/陆一鸣/)
  await app.choose('是否共享储值', '共享（限制）')
  await app.type('共享储值', '050')
  // 050 is turned down for its leading zero; the same amount typed as 50 passes.
  await app.tap('保存')
  await app.seeInWindow('请输入正确的储值')
  await app.type('共享储值', '50')
  await app.choose('储值日期限制', '月')
  await app.choose('是否共享积分', '不共享')
  app.server.next(zfk.setData, 'drop')
  await app.tap('保存')
  await app.row('沈清禾').see('每月共享50储值')

  await app.open('/service/quickconsume')
  await readCard(app, '10002')
  await app.type('消费金额', '80')
  await app.tap('结账')
  await app.tap('储值支付')
  // Of the 80, the mother's card covers its limit of 50, which leaves ¥30 for cash.
  await app.tap(/^开启使用主卡储值（50储值）/)
  await app.see('¥30')
  await app.tap('现金支付')
  await app.type('实收现金', '30')
  await app.tap('确认')
  await app.tap('结 账')
  // [^]* also runs across line breaks, so the two payments may stand on different lines, cash
  // first.
  expect(await receipt(app)).toMatch(/现金支付 ¥30.00[^]*储值支付 ¥50.00/)
  const { code } = sql.get`SELECT code FROM bills ORDER BY id DESC`!

  await app.type('消费金额', '10')
  await app.tap('结账')
  await app.see('现金支付')
  expect(await app.control(/^开启使用主卡/).count()).toBe(0)

  await app.open('/plugins/zfk/record')
  await app.row(String(code)).see('50储值')
  await app.row(String(code)).see('沈清禾')
  await app.open('/service/memberinfo')
  await readCard(app, '10001')
  await app.tap('储值记录')
  await app.row(String(code)).see(/副卡陆一鸣/)
  await app.row(String(code)).see('-50')
  expect(app.server.check()).toEqual([])
})

journey('shares the card whose number is typed, and none that Enter finds by itself', async (app) => {
  const { server, page: { keyboard } } = app
  await app.open('/plugins/zfk/addMemberLink')
  await app.tap('请选择主卡会员')
  await keyboard.press('Enter')
  await keyboard.type('100')
  const found = Promise.withResolvers<void>()
  // The list is held back until Enter has been pressed twice. The second press must not be
  // remembered and then pick the first of the four who arrive.
  server.next(memberList.getListData, { after: found.promise })
  await keyboard.press('Enter')
  // Four members have it. None of them was seen when she pressed it again.
  await keyboard.press('Enter')
  found.resolve()
  await app.see('共 4 条')
  // This time the full number is typed, so pressing Enter again during the 400 ms may choose the
  // one member it names.
  server.next(memberList.getListData, { delay: 400 })
  await keyboard.type('10001')
  await keyboard.press('Enter')
  await keyboard.press('Enter')
  await app.see(/沈清禾/)
  await app.ledTo('请选择副卡会员')
  await keyboard.press('Enter')
  await app.see('会员列表')
  await scan(app, '10002')
  await app.see('共 1 条')
  await keyboard.press('Enter')
  await app.gone('会员列表')
  await app.tap('保存')
  await app.row('沈清禾').see(/陆一鸣/)
}, { width: 1280, height: 800 })

journey('a daughter whose mother ends the sharing while she pays goes on with her own stored value', async (app) => {
  const { sql } = app.server.db
  const colleague = await signIn(app.server)
  await colleague(zfk.setData, { zml_member_id: 3, zml_son_member_id: 1 })
  await app.open('/service/quickconsume')
  await readCard(app, '10001')
  await app.type('消费金额', '20')
  await app.tap('结账')
  await app.tap(/^开启使用主卡储值/)
  await app.tap('储值支付')
  // The link goes after the switch was turned on, so the page counts on value that is no longer
  // there. 结 账 is refused, the switch then says 0, and once it is off her own stored value pays
  // the 20.
  await colleague(zfk.delAll, (await colleague(zfk.getListData, { sonMemberInfo: '10001' })).data.list[0]!)
  await app.tap('结 账')
  await app.see('储值支付超出可用金额')
  await app.tap('开启使用主卡储值（0储值）')
  await app.tap('结 账')
  await receipt(app)
  expect(sql.get`SELECT money FROM members WHERE id = 1`).toEqual({ money: 48_000 })
})

journey('switches on what members may pass on, once however often it is tapped', async (app) => {
  await app.open('/plugins/zzyx/config')
  // A double tap: the first answer comes before the next frame, and the button says 关闭 before the finger is up again.
  const { page: { mouse } } = app
  // Holds back the list until the second press is down. The button then turns from 开启 to 关闭 under
  // the finger, and lifting it must not switch the sharing off again.
  const read = Promise.withResolvers<void>()
  app.server.next(zzyx.getCountListData, { after: read.promise })
  // Puts the mouse in place, since down and up act wherever it happens to be.
  await app.row('桂花乌龙').control('开启').hover()
  await app.page.evaluate(() => {
    // Never runs its callback, so no frame comes for whoever waits for one. The reload further
    // down brings back the browser's own function.
    globalThis.requestAnimationFrame = () => 0
    testKeys.taps = [1000, 200]
  })
  await mouse.down()
  await mouse.up()
  await app.see('开启转赠成功')
  await mouse.down()
  read.resolve()
  await app.row('桂花乌龙').control('关闭').waitFor()
  await mouse.up()
  await app.page.reload()
  await app.tap('优惠券')
  await app.row('九折券').tap('关闭')
  await app.row('九折券').control('开启').waitFor()
  await app.open('/plugins/zzyx/record')
  await app.open('/plugins/zzyx/config')
  await app.tap('计次')
  await app.row('桂花乌龙').control('关闭').waitFor()
  await app.tap('优惠券')
  await app.row('九折券').control('开启').waitFor()
})
