/*
 * Changes settings as a manager does, then looks for the effect in the database, after a reload or
 * on the next receipt. Some fields are saved when the keyboard leaves them, others by 保存, and the
 * journeys cover what lies between typing and saving: refused values, a slow answer, a reload,
 * another window. The last one follows a changed password and a chosen printer through signing out
 * and in again.
 */
import { expect } from 'vitest'
import * as invoice from '#store/invoice.ts'
import { journey } from './app.ts'
import { press } from './screen.ts'
import { readCard, receipt } from './till.ts'

journey('what the manager sets holds from the next sale on', async (app) => {
  await app.tap('我的')
  await app.tap('基础设置')
  // Choosing another province has to empty the city, the district and their codes, which belong to
  // the old one.
  await app.choose('省', '江苏省')
  await app.tap('保 存')
  await app.see('修改店铺信息成功')
  // No city of another province stays behind.
  expect(JSON.parse(String(app.server.db.sql.get`SELECT data FROM stores WHERE id = 1`!.data)))
    .toMatchObject({ province: '江苏省', province_code: '320000', city: '', city_code: '', district: '', adcode: '' })
  await app.tap('消费设置')
  await app.tap('快速消费')
  const share = app.field('储值支付单笔可用百分比')
  await share.fill('0')
  // Leaving the field is what saves it. 0 is refused with a message in view, and 1 is taken.
  await share.blur()
  await app.seeInWindow('请输入正确的数值')
  await share.fill('1')
  await share.blur()
  await app.see('添加成功')
  // More than the server takes.
  const ratio = app.field('积分支付抵现换算比例')
  await ratio.fill('2000000')
  await ratio.blur()
  await app.see('请输入 1 到 1000000 之间的数，最多两位小数')
  // The refused number doesn't stay in the field: it returns to the 100 that still holds.
  await expect.poll(() => ratio.inputValue()).toBe('100')

  await app.tap('单据前缀设置')
  await app.type('快速消费单据前缀', '茶A')
  const { promise, resolve } = Promise.withResolvers<void>()
  // Keeps the saving of the prefixes under way while another field is tried, which has to stay at
  // FK until the answer comes.
  app.server.next(invoice.addPrefix, { after: promise })
  await app.tap('保 存')
  // Too late to be saved.
  const last = app.field('付款单据前缀')
  // The tap goes to bare coordinates, because a locator would wait for the field to become usable.
  // Coordinates count from the window's edge, so the field has to be scrolled into view first.
  await last.scrollIntoViewIfNeeded()
  const { x, y } = (await last.boundingBox())!
  await app.page.touchscreen.tap(x, y)
  await app.page.keyboard.type('茶')
  expect(await last.inputValue()).toBe('FK')
  resolve()
  await app.see('添加成功')
  // The page must not have jumped back to its top when the saving ended.
  expect(await app.page.evaluate(() => scrollY)).toBeGreaterThan(0)

  await app.tap('参数设置')
  await app.type('储值单位', '茶金')
  await app.field('储值单位').blur()
  await app.see('添加成功')
  await app.tap('返回')
  await app.tap('更新缓存')
  await app.skip(1500)
  await app.see('更新成功！')

  await app.open('/service/quickconsume')
  await readCard(app, '10001')
  await app.type('消费金额', '20')
  await app.tap('结账')
  await app.see('茶金：')
  await app.tap('储值支付')
  // A hundredth of what she has.
  await app.see('¥15')
  await app.tap('现金支付')
  await app.type('实收现金', '15')
  await app.tap('确认')
  await app.tap('结 账')
  // One percent of 500 is 5, so 15 of the 20 are left for cash and 495 remain. The prefix and the
  // new name of the unit show up on the same receipt.
  expect(await receipt(app)).toMatch(/单据号 : 茶A\d+[^]*茶金支付 ¥5[^]*茶金 : 495/)
})

journey('saves at once what was typed under two tabs', async (app) => {
  const { page, server } = app
  // A function, so that it reads the stored name afresh after the saving.
  const contact = () => server.db.sql.get`SELECT data ->> 'contact_people' name FROM stores WHERE id = 1`!.name
  await app.open('/set/settings/index')
  await app.type('联系人', '林小满')
  await app.type('联系电话', '5')
  await app.tap('单据前缀设置')
  const unsaved = page.getByTitle('有修改未保存')
  await unsaved.filter({ hasText: '商家信息' }).waitFor()
  await app.type('快速消费单据前缀', '茶B')
  // Saves both tabs from the second one. The phone number under the first is wrong, so that tab
  // has to come to the front, where the next step corrects it without changing tabs.
  await app.tap('保 存')
  // There is a mistake under the other one.
  await app.seeInWindow('联系电话不正确')
  await app.type('联系电话', '0571-88001234')
  await app.tap('保 存')
  await app.see('修改店铺信息成功')
  expect(contact()).toBe('林小满')
  await app.tap('单据前缀设置')
  expect(await unsaved.count()).toBe(0)
  await page.reload()
  // After the reload the value can't come from what was typed on the old page.
  await expect.poll(() => app.field('快速消费单据前缀').inputValue()).toBe('茶B')
})

journey('keeps a setting that was typed when the page is loaded anew, but not for the store that another window has chosen', async (app) => {
  const { page, server } = app
  // Takes the rows of all stores, so a value saved for the wrong one would show up too.
  const stored = () => server.db.sql.all`SELECT store, value FROM settings WHERE name = 'consume_base_balanceUnit'`
  await app.open('/set/settings/index')
  await app.tap('参数设置')
  await app.type('储值单位', '茶金')
  // The field was neither left nor saved by hand, so the reload itself has to get the value
  // stored.
  await page.reload()
  await expect.poll(stored).toEqual([{ store: 1, value: '茶金' }])

  await app.type('储值单位', '银两')
  const other = await page.context().newPage()
  await other.goto(`${server.url}/#/tabstore`)
  await press(other.getByRole('button', { name: /学府店/ }))
  await app.see('门店或账号已在另一个窗口更换')
  // 银两 was still unsaved when the other window chose 学府店. It may reach neither store, so the one
  // row remains as it was.
  expect(stored()).toEqual([{ store: 1, value: '茶金' }])
})

journey('a new password takes the place of the old one; the chosen printer stays with the device', async (app) => {
  const signIn = async (password: string) => {
    await app.type('账号', 'demo')
    await app.type('密码', password)
    await app.tap('我已阅读并同意')
    await app.tap('登录')
  }
  await app.open('/bluetooth')
  await app.see('还没有选择打印机')
  await app.tap('搜索设备')
  await app.row('测试打印机').tap('选择')
  await app.see('已选择打印机')

  await app.open('/my')
  await app.tap('修改密码')
  await app.tap('保存')
  await app.seeInWindow('请输入新密码')
  // The empty password has brought the keyboard to 新密码, so a single Tab leads to 确认密码.
  await app.page.keyboard.press('Tab')
  await app.ledTo('确认密码')
  await app.type('新密码', 'Qingming-8')
  await app.type('确认密码', 'Qingming-9')
  await app.tap('保存')
  await app.seeInWindow('两次输入密码不一致')
  await app.type('确认密码', 'Qingming-8')
  await app.tap('保存')
  await app.see('用户密码更改成功！')
  await app.tap('退出登录')
  await app.skip(1500)

  // The old password has to be refused first, or signing in with the new one would prove little.
  await signIn('demo1234')
  await app.see('账号或密码错误')
  await signIn('Qingming-8')
  await app.tap(/学府店/)
  await app.see('营业数据')
  await app.open('/bluetooth')
  // The printer is still known after signing out and choosing a store again, so it depends on
  // neither.
  await app.see('已选打印机：测试打印机')
})
