/*
 * Drives the app through signing in and out, switching stores, and having records, files, rights
 * or sessions change underneath it. A journey sets up a condition in the database, in local
 * storage or on the next answer, then taps as a cashier would and waits for the text that must
 * appear. Counting controls doesn't wait, so it comes after something else has been seen. A trap
 * for a request is set before the tap that causes it.
 */
import { expect } from 'vitest'
import * as commonHome from '#store/commonHome.ts'
import * as jwt from '#store/jwt.ts'
import { journey } from './app.ts'
import { press } from './screen.ts'

journey('signs in with the right password only', async (app) => {
  // Typed in full-width letters and not corrected later, so the sign-in at the end also shows that
  // this spelling finds the account.
  await app.type('账号', 'ｄｅｍｏ')
  await app.type('密码', 'wrong')
  await app.tap('登录')
  await app.see('请阅读并同意服务协议与隐私政策')
  await app.tap('用户协议')
  await app.see('禁止事项')
  await app.tap('返回')
  await app.tap('我已阅读并同意')
  await app.tap('登录')
  await app.see('账号或密码错误')
  await app.type('密码', 'demo1234')
  const now = Date.now()
  // 31 days, or 2,678,400,000 ms, ahead. The password is right by now, so the refusal comes from
  // the date alone.
  await app.page.clock.setSystemTime(now + 31 * 86_400_000)
  await app.tap('登录')
  await app.see('设备时间不正确，请校准后重新登录')
  await app.page.clock.setSystemTime(now)
  // The handler neither answers nor continues, so the request hangs. It is used up after one
  // request, and the next sign-in gets through.
  await app.page.route(/android-app-local/, () => {}, { times: 1 })
  const asked = app.page.waitForRequest(/android-app-local/)
  await app.tap('登录')
  // Skipping ahead before the request is out could let the ten seconds pass with nothing yet to
  // wait for.
  await asked
  await app.skip(10_000)
  await app.see('服务器没有回答，请检查网络后重试')
  await app.tap('登录')
  await app.tap(/山月茶点铺（学府店）/)
  await app.see('营业数据')
  expect(await app.page.title()).toContain('学府店')
}, { signedIn: false })

journey('switches the store, with its settings', async (app) => {
  // Given to store 2 alone, so 茶豆 on a page proves whose settings it uses.
  app.server.db.sql.run`INSERT INTO settings (store, name, value) VALUES (2, 'consume_base_integralUnit', '茶豆')`
  await app.open('/member/list')
  await app.type(/可搜索/, '没有这个人')
  await app.page.keyboard.press('Enter')
  await app.see('没有符合条件的记录')
  await app.open('/')
  await app.tap('切换门店')
  await app.tap(/学府店/)
  await app.see('营业数据')
  await app.see('山月茶点铺（学府店）')
  // What was looked for in the other store is no filter here.
  await app.page.goBack()
  await app.see('普通会员')
  await app.open('/')
  const request = app.page.waitForRequest(/mobile-count/)
  await app.page.reload()
  expect((await request).headers().storeid).toBe('2')
  await app.open('/service/rechargemoney')
  await app.see('茶豆')
})

journey('opens no page before the settings of the chosen store are there', async (app) => {
  app.server.db.sql.run`INSERT INTO settings (store, name, value) VALUES (2, 'consume_base_integralUnit', '茶豆')`
  await app.tap('切换门店')
  // The settings take a second to arrive. A page opened within that second without waiting would
  // show the unit of the old store.
  app.server.next(jwt.getAppLocal, { delay: 1000 })
  await app.tap(/学府店/)
  await app.page.goBack()
  await app.tap('会员充值')
  await app.see('茶豆')
})

journey('offers a cashier only what her menus and rights still hold', async (app) => {
  await app.see('营业数据')
  await app.control('会员充值').waitFor()
  await app.page.evaluate(() => {
    const till = { mark: 'consume', icon: '', name: '消费收银' }
    // Replaces the stored menus and rights. The one entry left can be opened, but its empty list
    // of rights is why 挂单 and 结账 are missing on the page behind it.
    localStorage.app_role_info = JSON.stringify([{ mark: 'allApply', icon: '', name: '应用', children: [{ name: '收银服务', children: [till] }] }])
    localStorage.app_auth_data = JSON.stringify({ allApply: ['view'], consume: [] })
  })
  await app.page.reload()
  await app.control('消费收银').waitFor()
  expect(await app.control('会员充值').count()).toBe(0)
  await app.tap('消费收银')
  await app.see('共 0 件')
  expect([await app.control('挂单').count(), await app.control('结账').count()]).toEqual([0, 0])
})

journey('keeps the services of the day on the home page', async (app) => {
  // Nothing seems to be loading any more.
  await app.page.locator('.q-loading-bar[aria-hidden]').waitFor({ state: 'attached' })
  await app.tap('编辑常用')
  await app.tap('添加会员标签')
  await app.tap('添加会员等级')
  await app.tap('移除会员等级')
  // Refuses the first save alone. The second tap changes nothing before it, so the edited choice
  // must have survived the refusal.
  app.server.next(commonHome.setUserExtend, 'refuse')
  await app.tap('保存')
  await app.see('操作失败，请稍后再试')
  await app.tap('保存')
  await app.see('营业数据')
  await app.control('会员标签').waitFor()
  expect(await app.control('会员等级').count()).toBe(0)
  await app.tap('编辑常用')
  await app.control('移除会员标签').waitFor()
})

journey('refreshes the cache', async (app) => {
  await app.tap('我的')
  app.server.db.sql.run`UPDATE accounts SET name = '周店长'`
  // A promise runs its function at once, so answer is the real resolve long before it is called
  // below.
  let answer = () => {}
  const arrived = new Promise<void>((resolve) => (answer = resolve))
  await app.page.route(/android-app-local/, (route) => arrived.then(() => route.continue()))
  await app.tap('更新缓存')
  await app.see('正在更新缓存，请稍后...')
  await app.skip(1500)
  // Nobody changes the store while the answer is under way.
  const { x, y } = (await app.control('首页').boundingBox())!
  // A raw touch at the spot, because tapping through a locator would wait until nothing covers the
  // control.
  await app.page.touchscreen.tap(x, y)
  answer()
  await app.see('更新成功！')
  await app.see('周店长')
})

journey('begins anew when another tab has changed the store', async (app) => {
  await app.open('/service/quickconsume')
  await app.type('消费金额', '25')
  const other = await app.page.context().newPage()
  await other.goto(`${app.server.url}/#/tabstore`)
  await press(other.getByRole('button', { name: /学府店/ }))
  await app.see('门店或账号已在另一个窗口更换')
  expect(await app.field('消费金额').inputValue()).toBe('')
})

journey('finds its pages after a release, and offers to try again when they can\'t be fetched', async (app) => {
  await app.see('营业数据')
  let starts = 0
  // The file is refused while fewer page loads than this were seen. With 1, the first fetch
  // happens at starts 0 and gets a 404; the app reloads itself, starts becomes 1 and the file
  // comes. With 9 a reload doesn't help, and with 0 nothing is refused.
  let gone = 1
  app.page.on('request', (request) => void (request.isNavigationRequest() && starts++))
  await app.page.route(/assets\/LevelList/, (route) => starts < gone ? route.fulfill({ status: 404 }) : route.continue())
  await app.tap('会员')
  await app.tap('会员等级')
  await app.see('会员级别')
  expect(starts).toBe(1)

  gone = 9
  await app.page.reload()
  await app.see('没有打开？请检查网络')
  gone = 0
  await app.tap('重新打开')
  await app.see('会员级别')
  app.problems.length = 0
})

journey('signs in again after the server has ended the session, also when a release has taken away the files', async (app) => {
  await app.see('营业数据')
  app.server.db.sql.run`DELETE FROM sessions`
  // From here no file under /assets/ can be fetched, so the sign-in page must come from what the
  // app already holds.
  await app.page.route(/\/assets\//, (route) => route.abort())
  await app.tap('我的')
  await app.see('退出登录')
  await app.tap('首页')
  await app.see('您的登录信息过期，请重新登录！')
  await app.tap('确定')
  await app.type('账号', 'demo')
  app.problems.length = 0
})

journey('stays signed in for a month', async (app) => {
  await app.see('营业数据')
  // After 29 days she is still signed in. One more day makes 30 and ends it, and local storage is
  // left empty.
  await app.skip(29 * 86_400_000)
  await app.tap('会员')
  await app.see('会员列表')
  await app.skip(86_400_000)
  await app.tap('首页')
  await app.see('登录已过期，请重新登录')
  await app.type('账号', 'demo')
  expect(await app.page.evaluate(() => localStorage.length)).toBe(0)
})

journey('goes out and in with another window', async (app) => {
  await app.see('营业数据')
  const other = await app.page.context().newPage()
  await other.goto(`${app.server.url}/#/my`)
  await press(other.getByText('退出登录'))
  await app.see('我已阅读并同意')
  expect(await app.page.getByText('另一个窗口').count()).toBe(0)
  await other.getByLabel('账号').fill('demo')
  await other.getByLabel('密码', { exact: true }).fill('demo1234')
  await other.getByLabel('我已阅读并同意').check()
  await press(other.getByRole('button', { name: '登录' }))
  await app.see('营业数据')
})

journey('signs out', async (app) => {
  await app.tap('会员')
  await app.see('标签统计')
  await app.tap('首页')
  await app.tap('账号菜单')
  await app.see('更新缓存')
  await app.page.goBack()
  await app.gone('更新缓存')
  await app.see('营业数据')
  await app.tap('账号菜单')
  await app.tap('退出登录')
  await app.see('正在退出，请稍后...')
  await app.skip(1500)
  await app.type('账号', 'demo')
  await app.open('/my')
  await app.type('账号', 'demo')
})

journey('shows stored texts without what could run in them', async (app) => {
  // Mixes what may stay, a heading with its colour and an image, with what must go. The word
  // script in the check below catches the javascript: address as well as the element.
  const service = `<h3 style="color: red; position: fixed">条款</h3><img src="/brand/logo.svg" onload="window.ran = true"><script>window.ran = true</script>
    <a href="javascript:window.ran = true">甲</a><form action="/x"><input name="password"></form><iframe srcdoc="x"></iframe>`
  await app.page.route(/get-app-or-electron-oem/, (route) => route.fulfill({ json: { code: 200, message: '', data: { copyright: { service } } } }))
  await app.open('/blog?type=1')
  await app.see('条款')
  const article = await app.page.locator('article').innerHTML()
  expect(article).toContain('<h3 style="color: red;">条款</h3><img src="/brand/logo.svg">')
  expect(article).not.toMatch(/onload|script|form|input|iframe/)
  // The page's policy would have stopped the handler, too.
  expect(app.problems.splice(0)).toEqual([expect.stringMatching(/inline event handler/)])
  const page = await app.page.request.get(app.server.url)
  expect(page.headers()['content-security-policy']).toMatch(/^script-src 'self' 'wasm-unsafe-eval' ;.* frame-ancestors 'none'$/)
})

journey('starts with damaged records', async (app) => {
  await app.see('营业数据')
  await app.page.evaluate(() => {
    // Cut off in the middle of a string, so JSON.parse throws on it.
    for (const key of ['app_store_local', 'app_role_info', 'app_apply_local', 'app_account_content']) localStorage.setItem(key, '{"half')
  })
  await app.page.reload()
  await app.see('营业数据')
})
