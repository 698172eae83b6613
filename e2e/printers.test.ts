/*
 * Drives the receipt and speaker pages in a browser against a test server, and compares what they
 * show with what is printed or stored. The template journeys change the wording of a bill and then
 * make real sales, so that the preview and the paper can be compared. A refusal or another answer
 * is set with server.next before the tap that will meet it, and the tap after that succeeds. The
 * other journeys take a printer and a speaker through their lives, and look at the keyboard focus
 * after printing by the browser.
 */
import { expect } from 'vitest'
import * as cloudprinter from '#store/cloudprinter.ts'
import { journey } from './app.ts'
import { press } from './screen.ts'
import { payCash, readCard, receipt } from './till.ts'

journey('the shop words the receipts of one kind of bill, and sees them as they are printed', async (app) => {
  const { server } = app
  await app.open('/plugins/cloudprinter/template')
  const preview = app.page.getByRole('region', { name: '预览' })
  await preview.getByText('山月茶点铺').waitFor()
  await app.tap('快速消费')
  await app.type('标题', '山月 · 快取')
  await preview.getByText('山月 · 快取').waitFor()
  await press(app.control('单据号'))
  await app.type('自定义脚注', '凭小票换茶点')
  await app.row('自定义脚注').type('排序', '0')
  await app.tap('增加')
  await app.choose('纸张', '48mm')
  // The long amount is written straight into the last row of the preview at 48mm. If it wrapped,
  // the element would grow by a line, so a difference of 0 means that it still fits.
  const linesMore = await preview.locator('.row > span').last().evaluate((amount) => {
    const before = amount.clientHeight
    amount.textContent = '-¥12800.00'
    return amount.clientHeight - before
  })
  expect(linesMore, 'an amount broken in two').toBe(0)
  await app.choose('纸张', '80mm')
  // A scrollWidth larger than clientWidth would mean that the text 80mm is cut off in its box.
  const paper = await app.page.getByText('80mm', { exact: true }).filter({ visible: true }).last().evaluate(({ clientWidth, scrollWidth }) => [clientWidth, scrollWidth])
  expect(paper[0], 'room for the chosen paper').toBe(paper[1])

  // What was typed stays with its kind of bill, whatever becomes of another one.
  server.next(cloudprinter.getTemplate, 'refuse')
  await app.tap('会员充值')
  await app.see('重新读取')
  // isDisabled answers at once and doesn't wait, so the sight of 重新读取 has to come first. A
  // template that couldn't be read must not be saved.
  expect(await app.control('保存').isDisabled()).toBe(true)
  await app.tap('快速消费')
  // The footnote was given the order 0, which puts it above the title. Empty blocks are dropped
  // before the first three are compared.
  expect((await preview.locator('section > div').allInnerTexts()).filter(Boolean).slice(0, 3)).toEqual(['凭小票换茶点', '山月 · 快取', '收银员 : 张三'])
  server.next(cloudprinter.saveTemplate, 'refuse')
  await app.tap('保存')
  await app.see('操作失败，请稍后再试')
  await app.tap('保存')
  await app.see('修改信息成功')

  await app.open('/service/quickconsume')
  await readCard(app, '10001')
  await app.type('消费金额', '20')
  await payCash(app, '20')
  const printed = await receipt(app)
  const cut = '\n \n \n \n \n'
  const [first] = printed.split(cut)
  // [^]* also runs across line breaks, which a dot wouldn't. The preview's cashier has given way
  // to the real one, and the last digit of card 10001 is printed as an asterisk.
  expect(first).toMatch(/^凭小票换茶点\n山月 · 快取\n收银员 : 林晚\n日期[^]*会员卡号 : 1000\*\n/)
  expect(first).toContain(`\n${'-'.repeat(36)}\n`)
  // The same bill comes out twice, each copy followed by the cut, with one line break between
  // them.
  expect(printed).toBe(`${first}${cut}\n${first}${cut}`)

  await app.open('/service/rechargemoney')
  await readCard(app, '10001')
  await app.tap('100元')
  await payCash(app, '100')
  // The other kind of bill still begins with the shop's name, so the title typed for 快速消费 didn't
  // spread to it.
  expect(await receipt(app)).toMatch(/^山月茶点铺\n收银员 : 林晚\n单据号[^]*充值金额 ¥100.00/)
})

journey('saves at once what was changed for several kinds of bills', async (app) => {
  await app.open('/plugins/cloudprinter/template')
  const titles = { 消费收银: '山月 · 堂前', 会员充值: '山月 · 充值', 快速消费: '山月 · 快取' }
  for (const [kind, title] of Object.entries(titles)) {
    await app.tap(kind)
    await app.type('标题', title)
    // The empty order belongs to the second kind, while the loop ends on the third. Saving
    // therefore has to find a mistake in a kind that isn't on show.
    if (kind === '会员充值') await app.row('收银员').type('排序', '')
  }
  await app.tap('保存')
  await app.seeInWindow('请输入整数')
  // No kind is chosen before this: the failed save is expected to have brought 会员充值 back into
  // view.
  await app.row('收银员').type('排序', '2')
  await app.tap('保存')
  const stored = () => app.server.db.sql.all`SELECT data ->> '$.pct_content.title.value' title FROM records WHERE kind = 'printTemplate'`.map(({ title }) => title)
  // Polled because nothing on the page is awaited after saving. Other templates may be stored too,
  // in any order.
  await expect.poll(stored).toEqual(expect.arrayContaining(Object.values(titles)))
})

journey('a Bluetooth printer is found and prints its test; a cloud printer says why it can\'t', async (app) => {
  const { server } = app
  await app.open('/plugins/cloudprinter/index')
  await app.row('前厅云打印机').act('测试打印')
  await app.see('本地服务器不连接云打印机')

  await app.tap('添加')
  await app.tap('保存')
  await app.seeInWindow('打印机名称不能为空')
  await app.type('打印机名称', '吧台小票机')
  await app.tap('蓝牙打印机')
  await app.tap('搜索设备')
  await app.row('测试打印机').tap('连接设备')
  await app.see('已选打印机：测试打印机')
  server.next(cloudprinter.setData, 'refuse')
  await app.tap('保存')
  await app.see('操作失败，请稍后再试')
  await app.tap('保存')
  await app.see('新增打印机信息成功')

  await app.row('吧台小票机').act('测试打印')
  // Exactly one receipt is expected, so the refused test of the cloud printer has left nothing
  // here.
  await expect.poll(() => app.receipts.map(([first]) => first!.c)).toEqual(['蓝牙打印机连接成功'])
  await app.row('吧台小票机').tap('关闭')
  await app.row('吧台小票机').control('开启').waitFor()
  await app.row('吧台小票机').act('删除')
  await app.see('确定删除【吧台小票机】吗？')
  await app.tap('确定')
  await app.see('删除小票打印机成功')
})

journey('a speaker is added with its keys typed hidden, renamed without them, and switched off', async (app) => {
  await app.open('/plugins/speaker/index')
  await app.tap('添加')
  for (const [label, text] of [['音箱名称', '后门音箱'], ['appKey', 'k-1'], ['appSecret', 's-1'], ['设备码', 'FY9']] as const) await app.type(label, text)
  expect(await app.field('appSecret').getAttribute('type')).toBe('password')
  await app.tap('保存')
  await app.see('新增音箱成功')
  await app.row('后门音箱').act('修改')
  await app.type('音箱名称', '侧门音箱')
  await app.tap('保存')
  await app.see('修改音箱成功')
  // The keys weren't typed again when the name was changed, so they must have outlived a save that
  // came without them.
  expect(JSON.parse(String(app.server.db.sql.get`SELECT data FROM records WHERE data ->> 'psc_name' = '侧门音箱'`!.data))).toMatchObject({ psc_app_key: 'k-1', psc_app_secret: 's-1' })

  await app.row('侧门音箱').act('关闭')
  await app.row('侧门音箱').control('开启').waitFor()
  await app.tap('根据条件筛选')
  await app.choose('音箱状态', '开启')
  await app.gone('侧门音箱')
  // One speaker that is still on must remain, or an empty list would pass for a working filter.
  await app.see('前台音箱')
})

journey('the keyboard finds the page again after the browser has printed a receipt', async (app) => {
  const { page } = app
  // An init script runs only when a page loads, hence the reload. Without the device's
  // receiptPrinter the page prints through an iframe of the browser.
  await page.addInitScript(() => void Reflect.deleteProperty(globalThis.testDevice!, 'receiptPrinter'))
  await page.reload()
  await app.open('/youka/oilconsume')
  await readCard(app, '10002')
  await app.tap('1号枪')
  await page.keyboard.type('200')
  await page.keyboard.press('Enter')
  await payCash(app, '200')
  await app.see('是否打印小票?')
  await app.tap('是')
  // The default would wait for a visible frame; here it is enough that it is in the document.
  await page.locator('iframe').waitFor({ state: 'attached' })
  await readCard(app, '10001')
  await app.see('沈清禾')
  await page.keyboard.press('Tab')
  // Were the focus still inside the printing frame, the active element of the page would be the
  // IFRAME.
  expect(await page.evaluate(() => document.activeElement!.tagName)).toBe('BUTTON')
})
