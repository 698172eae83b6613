/*
 * Drives a separate build of the widget pages in a browser, against the journey's own server. The
 * build goes into a temporary folder once before all journeys, and openWidgets answers the
 * browser's requests for it from there, so that the pages share an origin with the server's API. A
 * journey opens one hash route, acts on it as a user would, and then compares what the screen
 * shows with the page's global record or with the server's database. Routes for outside services
 * have to be registered before the step that calls them.
 */
import { mkdtempSync, rmSync } from 'node:fs'
import { readFile } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { extname, join } from 'node:path'
import type { Locator, Page } from 'playwright-core'
import { build } from 'vite'
import { afterAll, beforeAll, expect } from 'vitest'
import * as commonSettings from '#store/commonSettings.ts'
import * as formfield from '#store/formfield.ts'
import * as upload from '#store/upload.ts'
import { sell } from '../server/checkout/sell.ts'
import { journey, type App } from './app.ts'
import { press } from './screen.ts'
import { payCash, readCard, receipt, stepAside } from './till.ts'
import { exchange } from './widgets/exchange.ts'

// The widgets on a page of their own, which no menu leads to.
const folder = mkdtempSync(join(tmpdir(), 'widgets-'))
/**
 * Vite pastes these values into the code as they are, so each carries its own inner quotes:
 * without them the text would be read as an expression, not as a string.
 */
const settings = {
  'import.meta.env.VITE_MAP_SCRIPT': '"/api/map/script"',
  'import.meta.env.VITE_MAP_SERVICE': '"https://map.example"',
  'import.meta.env.VITE_MAP_SIGNING_KEY': '"secret"',
}
// With base './' the built pages ask for their files relative to /widgets/, where the route in
// openWidgets catches them. envDir points back to the project, since it would otherwise follow
// root. The folder lies outside root, and Vite empties such a folder only when emptyOutDir says
// so. Giving an outDir also makes swapBuild stand aside, as it applies only without one.
beforeAll(() => build({
  root: 'e2e/widgets', configFile: 'vite.config.ts', envDir: process.cwd(), base: './',
  define: settings, build: { outDir: folder, emptyOutDir: true }, logLevel: 'error',
}))
afterAll(() => rmSync(folder, { recursive: true }))

/**
 * Browsers run a module script only if it comes with a JavaScript type, so the extension has to be
 * turned into one.
 */
const types: Record<string, string> = { '.html': 'text/html', '.js': 'text/javascript', '.css': 'text/css' }

/**
 * Registers its routes before going to the page, because the first request already needs them. The
 * path becomes the hash route: 'tables' opens /widgets/#/tables.
 */
async function openWidgets({ page, server }: App, path = 'widgets') {
  await page.route('**/widgets/**', async (route) => {
    // The hash is no part of the pathname: /widgets/#/tables leaves an empty name and gives
    // index.html, while /widgets/assets/a.js gives assets/a.js.
    const file = new URL(route.request().url()).pathname.replace('/widgets/', '') || 'index.html'
    await route.fulfill({ body: await readFile(join(folder, file)), contentType: types[extname(file)] })
  })
  await page.route(`**/${formfield.getFormFieldList.path}`, (route) => route.fulfill({ json: { code: 200, message: '', data: questions } }))
  // Both form calls are answered here and don't reach the server. The 12 comes back as
  // record.answers at the end of the first journey. The star lets a query follow the path.
  await page.route(`**/${formfield.createForm.path}*`, (route) => route.fulfill({ json: { code: 200, message: '', data: 12 } }))
  await page.goto(`${server.url}/widgets/#/${path}`)
  // The pages are imported lazily, so the load event that goto waits for may come before anything
  // is drawn.
  await page.locator('h1').waitFor()
}

/**
 * Runs as text inside the page, where record is a global. The round trip through JSON makes a
 * plain copy, in which undefined fields are missing.
 */
const recordOf = ({ page }: App): Promise<any> => page.evaluate('JSON.parse(JSON.stringify(record))')

/**
 * The kind serves as the field's name too, so a form can hold one question of each kind. All are
 * required, which is what the first attempt to save runs into.
 */
const question = (kind: string, label: string, options: string[] = []) => ({
  pff_field_attribute: kind, pff_field_name: kind, pff_field_label: label, pff_field_placeholder: '', pff_field_param: options, pff_is_required: 1,
})
const questions = {
  formField: {
    pff_table_name: 'survey',
    field: [question('textarea', '备注'), question('select', '来源', ['朋友介绍', '路过']), question('checkbox', '口味', ['甜', '咸'])],
  },
}

/** A photo with more dots than any page shows. */
async function takePhoto(page: Page) {
  // The picture is drawn in the page, since Node.js has no canvas. Its width of 2000 is chosen to
  // exceed the 1920 that the editor is expected to keep.
  const address = await page.evaluate(() => {
    const canvas = document.createElement('canvas')
    canvas.width = 2000
    canvas.height = 1000
    return canvas.toDataURL('image/jpeg')
  })
  // The address reads data:image/jpeg;base64,… and the part after the comma is the file itself.
  return Buffer.from(address.split(',')[1]!, 'base64')
}

journey('fills in a form with all widgets', async (app) => {
  const { page, server } = app
  await openWidgets(app)
  // The match is exact, so that an option whose name is contained in another's isn't confused with
  // it.
  const choose = async (label: string, option: string) => {
    await press(page.getByRole('combobox', { name: label }))
    await press(page.getByRole('option', { name: option, exact: true }))
  }
  // Listening for the file chooser starts together with the press; if it started afterwards, the
  // event could be missed. The photo is read only when a file is added, so calls must come after
  // it has been taken below.
  const add = async (button: Locator, ...names: string[]) => {
    const [chooser] = await Promise.all([page.waitForEvent('filechooser'), press(button)])
    await chooser.setFiles(names.map((name) => ({ name, mimeType: 'image/jpeg', buffer: photo })))
  }
  const photo = await takePhoto(page)

  await choose('省', '浙江省')
  await choose('市', '杭州市')

  const logo = page.getByRole('button', { name: '添加图片' }).first()
  // One upload is refused, and the same file must go through on the second try.
  server.next(upload.image, 'refuse')
  await add(logo, 'logo.jpg')
  await app.see('操作失败')
  await add(logo, 'logo.jpg')
  await app.see('上传图片成功')
  // The logo is set by now, so the button that remains belongs to the pictures. Four files against
  // a limit of three leave one over, which the message counts.
  await add(page.getByRole('button', { name: '添加图片' }), '1.jpg', '2.jpg', '3.jpg', '4.jpg')
  await app.see('最多上传3张图片，已选的后1张没有添加')
  const remove = page.getByRole('button', { name: '删除图片' })
  await remove.nth(3).waitFor()
  // One logo and three pictures make four delete buttons: index 3 is the last picture, the first
  // is the logo. The last one goes first, because removing the logo would shift the others. Two
  // pictures stay, and with room in both places the add button shows twice.
  await press(remove.nth(3))
  await press(remove.first())
  expect(await page.getByRole('button', { name: '添加图片' }).count()).toBe(2)

  const text = page.getByRole('textbox').filter({ hasText: '手工茶点' })
  await press(text)
  await page.keyboard.press('Control+End')
  await page.keyboard.type('，每日现做')
  await add(page.getByRole('button', { name: '插入图片' }), 'tea.jpg')
  // The photo is 2000 dots wide and must arrive scaled down to 1920. Polling covers the time that
  // upload and loading take.
  await expect.poll(() => text.locator('img').evaluate((image: HTMLImageElement) => image.naturalWidth)).toBe(1920)

  await app.tap('查看源码')
  await page.keyboard.press('Control+End')
  // The address holds no picture, so loading fails and the handler would run if the editor kept
  // it. The italic text proves that the typed source was taken over at all.
  await page.keyboard.type('<img src="data:," onerror="window.hacked = true"><i>好吃</i>')
  await app.tap('查看源码')
  await page.locator('i', { hasText: '好吃' }).waitFor()

  await app.tap('添加次卡')
  await app.row('肩颈舒缓10次卡').tap('选择')
  await app.tap('确认')
  await app.see('添加次卡成功')
  // The same card is chosen a second time, and count must still hold it once. 确认 leaves the window
  // open for this; 确认并关闭 closes it.
  await app.row('肩颈舒缓10次卡').tap('选择')
  await app.tap('确认并关闭')
  await app.tap('添加优惠券')
  await app.tap('选择')
  await app.tap('确认并关闭')

  await app.tap('新增联系人')
  await app.tap('新增联系人')
  // Nothing is clicked before typing: a new contact has to take the focus by itself. With two
  // contacts the button for adding another is expected to vanish.
  await page.keyboard.type('林小满')
  await app.control('新增联系人').waitFor({ state: 'detached' })
  await app.tap('保存')
  await app.seeInWindow('备注为必填项')
  // This is the contact that still asks for a name, so one is left in the record.
  await app.row(/^联系人姓名请输入姓名/).tap('删除')
  await app.type('备注', '常来')
  await choose('来源', '路过')
  await app.tap('甜')
  await app.tap('保存')
  await app.see('新增控件成功')

  // toMatchObject compares arrays by length as well, so there are exactly two pictures, one card,
  // one coupon and one contact. The district was not chosen and stays empty. The typed words stand
  // inside the bold tag, because the cursor was at its end.
  expect(await recordOf(app)).toMatchObject({
    province: '浙江省', city: '杭州市', district: '',
    logo: '', pictures: [expect.any(Number), expect.any(Number)],
    text: expect.stringMatching(/^<p>手工<b>茶点，每日现做<\/b><img src="[^"]+\.jpg">.*<i>好吃<\/i>/),
    count: [{ grp_name: '肩颈舒缓10次卡' }], timing: [], coupon: [{ cou_title: expect.any(String) }],
    contacts: [{ name: '林小满' }], answers: 12,
  })
  expect(await page.evaluate('window.hacked')).toBeUndefined()
})

journey('keeps the layout and the videos of an article that was written elsewhere, and nothing that lies over the page', async (app) => {
  const { page } = app
  // An empty answer keeps the browser from looking for this host on the network.
  await page.route('https://media.example/**', (route) => route.fulfill({ contentType: 'video/mp4', body: '' }))
  await openWidgets(app)
  // The paragraph and the section are left open on purpose: the text typed later lands at the end
  // of the paragraph, and the expectation adds the closing tags behind it.
  const article = (bad = '') => `<section style="padding: 8px; border-radius: 4px; text-align: center;${bad}">`
    + `<video src="https://media.example/tea.mp4" controls=""></video><img src="data:," style="display: block; margin: 0px auto;"><p>春茶`
  // The article is put straight into the record with five more declarations in its style. After
  // one edit the record must equal article() without them, while padding, radius, alignment and
  // the picture's own style stay.
  await page.evaluate((text) => Object.assign((window as any).record, { text }), article(' position: fixed; inset: 0px; margin-top: -99px; background: url(x);'))
  await press(page.getByText('春茶'))
  await page.keyboard.press('Control+End')
  await page.keyboard.type('！')
  expect(await recordOf(app)).toMatchObject({ text: `${article()}！</p></section>` })
})

journey('takes what a member pays by herself', async (app) => {
  const { page, server } = app
  await openWidgets(app)
  // Counting before and after shows that each of the two payments leaves one bill, and the attempt
  // outside WeChat none.
  const bills = () => server.db.sql.get`SELECT count(*) count FROM bills`!.count as number
  const before = bills()
  await app.tap('会员付款')
  await app.tap(/^储值支付/)
  await app.see('¥0')
  await app.tap('支付')
  await expect.poll(() => recordOf(app)).toMatchObject({ payments: ['paid'] })

  await app.tap('会员付款')
  await app.tap('支付')
  await app.see('请在微信中打开后支付')
  await page.evaluate(`window.WeixinJSBridge = { invoke: (_, order, done) => done({ err_msg: 'get_brand_wcpay_request:ok' }) }`)
  await app.tap('支付')
  await expect.poll(() => recordOf(app)).toMatchObject({ payments: ['paid', 'paid'] })
  expect(bills()).toBe(before + 2)
  expect(server.check()).toEqual([])
})

journey('scans, prints, asks for an update and picks a member and goods', async (app) => {
  await openWidgets(app)
  app.codes.push('6910000070')
  await app.tap('扫码')
  await app.tap('打印')
  await receipt(app)
  await app.tap('检查更新')
  await app.see('已是最新版本')

  await app.tap('选择会员')
  // Part of a name is enough for the search, for members here and for goods below.
  await app.type(/可搜索/, '沈清')
  await app.page.keyboard.press('Enter')
  await app.row('沈清禾').tap(/沈清禾/)
  await app.tap('选择商品')
  await app.type(/助记码/, '糕')
  await app.page.keyboard.press('Enter')
  await app.row('桂花糕').tap('选择')
  await app.tap('确认并关闭')
  await expect.poll(() => recordOf(app)).toMatchObject({ code: '6910000070', member: '沈清禾', goods: ['桂花糕'] })
})

journey('leaves a table that was paid for, and shows its change and what has no bill yet beside all tables', async (app) => {
  const { page, server } = app
  // Every table used here has ¥30 to pay. The table's window is closed again, so that the caller
  // goes on from the page behind it.
  const openTable = async (name: string) => {
    await app.tap(name)
    await app.tap('关闭')
    await app.see('¥30')
  }
  await openWidgets(app, 'tables')
  await openTable('1号桌')
  await payCash(app, '50')
  // 50 in cash for ¥30 gives 20 in change, which must still show beside the tables after the bill
  // is closed.
  await app.see('找零 ¥20')
  await app.see('¥0')
  await receipt(app)
  await app.see('2号桌')
  await app.see('¥20')
  // On other pages it would be taken for the next customer's.
  await page.evaluate(() => (location.hash = '/exchange'))
  await app.see('会员读卡')
  expect(await page.getByText('上一笔找零').count()).toBe(0)
  await app.tap('关闭')
  await page.goBack()

  await openTable('2号桌')
  // Opening the next table ends the display of the last change.
  await app.gone('上一笔找零')
  await app.tap('结账')
  await stepAside(app)
  await app.see(/微信支付 ¥30 还没有结果/)

  // The payment without a result belongs to table 2. It must not show inside table 3, but it does
  // beside all tables, and tapping it there leads back to the table with id 2.
  await openTable('3号桌')
  await app.gone(/微信支付 ¥30 还没有结果/)
  await app.tap('返回')
  await app.tap(/微信支付 ¥30 还没有结果/)
  await app.see('现在处理')
  expect(page.url()).toMatch(/table\?id=2$/)
  expect(server.check()).toEqual([])
})

// The goods cost no money but 300 points, the same 300 that the next journey finds in the till and
// on the receipt.
sell('exchange', { kind: 'jfmall', sale: () => ({ due: 0, also: { points: 300 }, lines: [] }) }, exchange)

journey('sells what costs points alone', async (app) => {
  await openWidgets(app, 'exchange')
  await readCard(app, '10002')
  await app.tap('结账')
  await app.see('积分不足')
  // isEnabled looks once and doesn't wait, so the message about the points has to be on screen
  // first. 结账 opens the till, and 结 账 with a space completes the sale.
  expect(await app.control('结 账').isEnabled()).toBe(false)
  await app.tap('关闭')
  await app.tap('换卡')
  await readCard(app, '10001')
  await app.tap('结账')
  await app.see('300积分')
  await app.tap('结 账')
  expect(await receipt(app)).toMatch(/另付积分 300/)
  expect(app.server.check()).toEqual([])
})

// As much of the map service's program as the widget asks for.
const mapProgram = `{
  let tap
  const latLng = { getLat: () => 31.2304167, getLng: () => 121.4 }
  class Drawn { setPosition() {} }
  class Map { constructor(area) { area.textContent = '外滩'; area.onclick = () => tap({ latLng }) } }
  class SearchService { constructor({ complete }) { this.search = () => complete({ detail: { pois: [] } }) } }
  const event = { addListener: (source, name, listener) => { if (name === 'click') tap = listener } }
  window.qq = { maps: { Map, SearchService, event, LatLng: Drawn, Marker: Drawn, MarkerAnimation: {}, place: { Autocomplete: Drawn } } }
  init()
}`

journey('picks a place on the map', async (app) => {
  const { page, server } = app
  // The key is put into the stored settings before the widgets are opened, so that they start with
  // it. Other stored values are kept, but systemInfo is replaced as a whole.
  await page.evaluate(() => {
    const system = JSON.parse(localStorage.app_system_local)
    localStorage.app_system_local = JSON.stringify({ ...system, systemInfo: { lbs_qq_key: 'MAP-KEY' } })
  })
  await openWidgets(app)
  await page.route('**/map/script?*', (route) => route.abort())
  await app.tap('选择坐标')
  await app.see('地图现在不能使用，请直接填写地址和经纬度')

  const place = { address: '上海市黄浦区', ad_info: { adcode: '310101', location: { lat: 31.23042, lng: 121.4 } } }
  // Playwright asks the route registered last first, so this one takes over from the one that
  // aborts. The widget must try the script again after its first failure.
  await page.route('**/map/script?*', (route) => route.fulfill({ contentType: 'text/javascript', body: mapProgram }))
  // Each request takes the next reply: the first is a refusal, the second the place.
  const replies: object[] = [{ status: 111, message: '签名验证失败' }, { status: 0, result: place }]
  // The page has another origin than the map service, so the reply must allow it by header. The
  // call of qv wraps the JSON as the service does for scripts.
  await page.route('https://map.example/**', (route) => route.fulfill({
    headers: { 'Access-Control-Allow-Origin': server.url }, body: `qv(${JSON.stringify(replies.shift())})`,
  }))
  await app.tap('选择坐标')
  await app.type('搜索地址', '不存在的地方')
  await app.tap('搜索')
  await app.see('没有找到这个地址')
  await press(page.getByText('外滩'))
  await app.see('签名验证失败')
  const [request] = await Promise.all([page.waitForRequest(/geocoder/), press(page.getByText('外滩'))])
  // The map reports 31.2304167 and 121.4; the request carries five decimals, so they become
  // 31.23042 and 121.40000. On screen the trailing zeros are gone again.
  expect(request.url()).toContain('location=31.23042,121.40000&')
  await app.see('上海市黄浦区-经度:121.4,纬度:31.23042')
  expect(await recordOf(app)).toMatchObject({ province: '上海市', city: '上海市', isOver: false })

  // Only time passes between the two readings of isOver, so 63 seconds are what turns it.
  await app.skip(63_000)
  expect(await recordOf(app)).toMatchObject({ isOver: true })
})

journey('saves settings as they are changed, and shows what is stored when one is refused', async (app) => {
  const { page, server } = app
  await openWidgets(app, 'settings')
  const limit = app.field('储值消费免密支付额度')
  await app.tap('储值消费是否需要密码')
  // 1.5 is no whole number and is turned down on leaving the field; 50 is then stored by Enter,
  // which the database confirms.
  await app.type('储值消费免密支付额度', '1.5')
  await limit.blur()
  await app.seeInWindow('请输入非负整数')
  await app.type('储值消费免密支付额度', '50')
  await limit.press('Enter')
  await expect.poll(() => server.db.sql.get`SELECT value FROM settings WHERE name = 'consume_base_balanceNoSecret'`).toEqual({ value: '50' })

  server.next(commonSettings.addSet, 'refuse')
  await app.type('储值消费免密支付额度', '80')
  await limit.blur()
  await app.see('操作失败，请稍后再试')
  // The refused 80 must give way to the stored 50.
  await expect.poll(() => limit.inputValue()).toBe('50')
  await app.choose('货币单位', '圆')
  // 60 gets neither Enter nor an explicit blur: going to another page must be enough to store it.
  await app.type('储值消费免密支付额度', '60')
  await page.evaluate(() => (location.hash = '#/widgets'))
  await app.see('LOGO')
  await page.goBack()
  await app.see('圆')
  expect(await limit.inputValue()).toBe('60')
  expect(await app.control('储值消费是否需要密码').isChecked()).toBe(true)
})

journey('goes from tab to tab, each with a place of its own, also away from one that failed', async (app) => {
  const { page, server } = app
  // One member gets status 2 and all others 1, which is why the recycle bin counts exactly one.
  server.db.sql.run`UPDATE members SET status = iif(card = '10002', 2, 1)`
  server.db.sql.run`UPDATE members SET name = '朱海燕' WHERE id = (SELECT max(id) FROM members)`
  await openWidgets(app, 'lists')
  await app.row('朱海燕').tap('选择')
  await app.see('已选 1 人')

  await app.tap('标签')
  await app.type('标签名称', '糖')
  await page.keyboard.press('Enter')
  await app.gone('带孩子')
  await app.tap('标签设置')
  // This tab fails to load and offers to read again; the other tabs must stay within reach.
  await app.see('重新读取')
  await app.tap('会员')
  await app.seeInWindow('朱海燕')
  // The word typed on the tag tab must not turn up in the filter for members. Further down, the
  // tag tab still has it.
  expect(await app.field('会员').inputValue()).toBe('')
  await app.tap('回收站')
  await app.see('共 1 条')
  // The tab is no filter that one clears.
  await app.type('会员', '朱海燕')
  await page.keyboard.press('Enter')
  await app.tap('清除条件')
  await app.see('共 1 条')

  await app.tap('标签')
  expect(await app.field('标签名称').inputValue()).toBe('糖')
  await app.tap(/^少糖/)
  await app.tap('停用')
  await app.see('停用【少糖】？')
  await app.tap('确定')
  await app.see('已停用')
  await app.tap('关闭')
  await app.row('少糖').act('启用')
  await app.tap('确定')
  await app.row('少糖').control('启用').waitFor({ state: 'detached' })
  // Nothing is left to unfold.
  expect(await app.row('少糖').control('更多').count()).toBe(0)
})
