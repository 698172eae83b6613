// How fast the app is on a cheap terminal: the browser's processor slowed four times, medians of several rounds.
// It prints ratios, which say the same on any machine, and fails nobody.
import { rmSync } from 'node:fs'
import { fileURLToPath } from 'node:url'
import { quasar } from '@quasar/vite-plugin'
import vue from '@vitejs/plugin-vue'
import { chromium, type Page } from 'playwright-core'
import { build } from 'vite'
import { getMembertagList } from '#store/memberTag.ts'
import { ensureBrowser, findBrowser } from '../scripts/browser.ts'
import { openDatabase } from '../server/kit/database.ts'
import { demoAccount, fillShop } from '../server/demo/fill.ts'
import { startServer } from '../server/server.ts'

/**
 * An odd number, so that the median is a value that was really measured: of seven sorted ones,
 * that at index 3.
 */
const ROUNDS = 7
const SLOWDOWN = 4
const password = 'demo1234'
/** Pages that one moves between, each with a text that only it shows. */
const home = ['#/', '会员总储值'] as const
/**
 * Home stands last, so that `slice(0, 3)` gives the three pages that are timed, while `memory`
 * walks through all four by `change % 4`.
 */
const pages = [['#/my', '退出登录'], ['#/member', '标签统计'], ['#/member/tag/index', '标签列表'], home] as const

ensureBrowser()
await build({ logLevel: 'warn' })
const bare = fileURLToPath(new URL('../dist/bare/', import.meta.url))
await build({
  root: fileURLToPath(new URL('bare/', import.meta.url)),
  base: '/bare/',
  configFile: false,
  logLevel: 'warn',
  plugins: [vue(), quasar()],
  build: { outDir: bare, emptyOutDir: true, target: 'chrome87' },
})

const database = openDatabase(':memory:')
fillShop(database, { password })
/**
 * The database lives in memory, so `open` has to hand out this one connection, which is filled
 * already.
 */
const server = await startServer({ open: () => database })
const browser = await chromium.launch({ executablePath: findBrowser() })

try {
  const bareStart = await rounds(() => openFresh('/bare/index.html'))
  const start = await rounds(() => openFresh('/'))
  const [first, again] = await pageChanges()
  const [early, late] = await memory()
  const [short, long] = await lists()
  const [bareScan, barePay] = await tills(openBareTill)
  const [scan, pay] = await tills(openTill)
  console.table({
    'sign-in page, kB loaded': row(start.bytes / 1000, bareStart.bytes / 1000, 1.5),
    'sign-in page, ms until one can type': row(start.time, bareStart.time, 1.5),
    'next page, ms, first visit (against a later one)': row(first, again),
    'memory after 100 page changes, MB (against 10)': row(late, early, 1.1),
    'list of 1,000 rows, ms (against 20)': row(long, short, 2),
    'scanned code, ms until its row is shown': row(scan.time, bareScan.time),
    'scanned code, ms of work': row(scan.work, bareScan.work),
    '结 账, ms until the question for the receipt': row(pay.time, barePay.time),
    '结 账, ms of work': row(pay.work, barePay.work),
  })
} finally {
  await browser.close()
  await server.close()
  rmSync(bare, { recursive: true, force: true })
}

/**
 * `aim` is only printed beside the ratio. The ratio is taken before rounding: 0.014 against 0.006
 * prints 0.01 and 0.01, but 2.33.
 */
function row(measured: number, against: number, aim?: number) {
  return { measured: round(measured), against: round(against), ratio: round(measured / against), 'at most': aim ?? '' }
}

function round(value: number) {
  return Math.round(value * 100) / 100
}

/**
 * Sorts a copy, so the caller's list keeps its order. The list must not be empty.
 */
function median(values: number[]) {
  return values.toSorted((a, b) => a - b)[Math.floor(values.length / 2)]!
}

async function rounds(measure: () => Promise<{ bytes: number; time: number }>) {
  const results = []
  for (let index = 0; index < ROUNDS; index++) results.push(await measure())
  // The two medians are taken apart and may come from different rounds.
  return { bytes: median(results.map(({ bytes }) => bytes)), time: median(results.map(({ time }) => time)) }
}

async function newPage() {
  // Each context has a cache and a storage of its own, so nothing is left over from the round
  // before; whoever asks for the page closes its context.
  const context = await browser.newContext({ viewport: { width: 360, height: 740 }, locale: 'zh-CN' })
  const page = await context.newPage()
  const session = await context.newCDPSession(page)
  await session.send('Emulation.setCPUThrottlingRate', { rate: SLOWDOWN })
  return { page, session }
}

/** Opens an address with an empty cache: what is loaded, and when its first field can be typed into. */
async function openFresh(address: string) {
  const { page } = await newPage()
  // Has to be added before the address is opened: it then runs ahead of the page's own scripts and
  // sees the first field come in.
  await page.addInitScript(() => {
    const observer = new MutationObserver(() => {
      if (!document.querySelector('input')) return
      observer.disconnect()
      // The frame after the one that shows the field.
      requestAnimationFrame(() => setTimeout(() => ((globalThis as any).typable = performance.now())))
    })
    observer.observe(document, { childList: true, subtree: true })
  })
  await page.goto(server.url + address)
  // `typable` is undefined until the field is there, which keeps this waiting. The page's clock
  // starts with the navigation, so loading is part of the time.
  const time = await page.waitForFunction(() => (globalThis as any).typable as number).then((handle) => handle.jsonValue())
  // Entries without a size and whatever arrives after one can type are left out of the sum.
  const bytes = await page.evaluate((time) => (performance.getEntries() as PerformanceResourceTiming[])
    .filter(({ transferSize, responseEnd }) => transferSize && responseEnd <= time)
    .reduce((sum, { transferSize }) => sum + transferSize, 0), time)
  await page.context().close()
  return { bytes, time }
}

async function signedIn() {
  const { page, session } = await newPage()
  await page.goto(server.url)
  await page.getByLabel('账号').fill(demoAccount)
  await page.getByLabel('密码', { exact: true }).fill(password)
  await page.getByLabel('我已阅读并同意').check()
  await page.getByRole('button', { name: '登录' }).click()
  // The sign-in has to be through before the next address is opened, which could otherwise
  // interrupt it.
  await page.waitForURL(/tabstore/)
  await page.goto(`${server.url}/#/`)
  await page.getByText('营业数据').waitFor()
  return { page, session }
}

/** Goes to a page by its address after the # and waits until it shows its text, in the page's own time. */
function visit(page: Page, [address, text]: readonly [string, string]) {
  // Runs wholly inside the page, so that messages between Playwright and the browser aren't in the
  // time.
  return page.evaluate(([to, sign]) => new Promise<number>((resolve) => {
    const began = performance.now()
    location.hash = to!
    // Looks once a frame, so the time is no finer than that. A text that the page being left shows
    // as well would end it at the first look.
    const look = () => (document.body.textContent!.includes(sign!) ? resolve(performance.now() - began) : requestAnimationFrame(look))
    requestAnimationFrame(look)
  }), [address, text])
}

async function pageChanges() {
  const times: number[][] = [[], []]
  for (let index = 0; index < ROUNDS; index++) {
    const { page } = await signedIn()
    // Both passes share one context: the first list gets the visits that still have to load
    // something, the second those that follow. Seven rounds of three pages make 21 times in each.
    for (const visits of times) {
      for (const next of pages.slice(0, 3)) visits.push(await visit(page, next))
      // Isn't timed; it lets both passes set out from the same page.
      await visit(page, home)
    }
    await page.context().close()
  }
  return times.map(median)
}

async function memory() {
  const { page, session } = await signedIn()
  const used: number[] = []
  for (let change = 1; change <= 100; change++) {
    // By change 10 each of the four pages has been shown at least twice, so what is loaded once is
    // in both figures, and the difference is what further changes leave behind.
    await visit(page, pages[change % pages.length]!)
    if (change !== 10 && change !== 100) continue
    // Without this, garbage that nobody has collected yet would count as memory in use.
    await session.send('HeapProfiler.collectGarbage')
    const { usedSize } = await session.send('Runtime.getHeapUsage')
    used.push(usedSize / 1e6)
  }
  await page.context().close()
  return used
}

/** Time until a list is shown with 20 and with 1,000 rows. */
async function lists() {
  const { page } = await signedIn()
  const times: number[] = []
  for (const count of [20, 1000]) {
    const list = Array.from({ length: count }, (_, index) => ({ id: index + 1, mti_name: `标签${index + 1}`, mti_content: '常来的客人', mti_status: '1' }))
    const reply = JSON.stringify({ code: 200, message: '', data: { list, page: { totalCount: count } } })
    // Answered here, so the server's own time for the list isn't measured. Playwright asks the
    // handler added last first, so the 1,000 rows win over the 20 of the turn before.
    await page.route((url) => url.pathname.endsWith(getMembertagList.path), (route) => route.fulfill({ contentType: 'application/json', body: reply }))
    const visits: number[] = []
    // Index 0 to 7 makes eight visits; `slice(1)` below drops the first, which may still have to
    // load the page.
    for (let index = 0; index <= ROUNDS; index++) {
      // The list has to be left each time, because setting the address that is already there
      // changes nothing.
      await visit(page, home)
      visits.push(await visit(page, ['#/member/tag/index', '常来的客人']))
    }
    times.push(median(visits.slice(1)))
  }
  await page.context().close()
  return times
}

type Opened = Awaited<ReturnType<typeof newPage>>

async function openBareTill() {
  const opened = await newPage()
  await opened.page.goto(`${server.url}/bare/index.html#/till`)
  // The keys that `scanCode` sends go to whatever has the focus.
  await opened.page.getByLabel('商品条形码').focus()
  return opened
}

async function openTill() {
  const opened = await signedIn()
  await opened.page.goto(`${server.url}/#/service/consume`)
  await opened.page.getByRole('button', { name: '关闭' }).click()
  await opened.page.getByRole('dialog').waitFor({ state: 'detached' })
  return opened
}

/** What the second piece of a sale takes, and its payment from the last tap on. */
async function tills(open: () => Promise<Opened>) {
  const scans: Step[] = []
  const payments: Step[] = []
  for (let index = 0; index < ROUNDS; index++) {
    const opened = await open()
    const button = (name: string) => opened.page.getByRole('button', { name, exact: true })
    // The first piece isn't counted, but its row must be there before the next scan, whose
    // selector looks for two rows side by side.
    await step(opened, () => scanCode(opened, '6910000070'), '[role=listitem]')
    scans.push(await step(opened, () => scanCode(opened, '6910000080'), '[role=listitem] + [role=listitem]'))
    // The app needs two more taps to get to 结 账. They come before `step` begins, so they are in
    // neither figure.
    if (open === openTill) {
      await button('结账').click()
      await button('银行卡支付').click()
    }
    payments.push(await step(opened, () => button('结 账').click(), '[aria-label="是否打印小票?"]'))
    await opened.page.context().close()
  }
  return [scans, payments].map((steps) => ({ time: median(steps.map(({ time }) => time)), work: median(steps.map(({ work }) => work)) })) as [Step, Step]
}

/** As quick as a hand scanner, whatever the page is doing. */
function scanCode({ session }: Opened, code: string) {
  const keys = [...code].map((key) => ({ key, text: key }))
  // Sends all keys without waiting for an answer in between: ten digits, then Enter, in the order
  // of the list.
  return Promise.all([...keys, { key: 'Enter', text: '\r', windowsVirtualKeyCode: 13 }].map((key) => session.send('Input.dispatchKeyEvent', { type: 'keyDown', ...key })))
}

interface Step {
  /** From the last key or tap until its result is shown. */
  time: number
  /** Of the page's processor, from the first key until everything has come to rest. */
  work: number
}

/**
 * `result` must match nothing yet, since any change of the page would otherwise end the
 * measurement. The observer is set up before `act`, so that even the quickest result is seen.
 */
async function step({ page, session }: Opened, act: () => Promise<unknown>, result: string): Promise<Step> {
  // The counter is in seconds and keeps adding up, hence the factor and the difference taken at
  // the end.
  const work = async () => (await session.send('Performance.getMetrics')).metrics.find(({ name }) => name === 'TaskDuration')!.value * 1000
  await session.send('Performance.enable', { timeDomain: 'threadTicks' })
  const before = await work()
  await page.evaluate((result) => {
    let began = 0
    // Each key overwrites `began`, so that the last one counts, which is Enter for a scan. As they
    // capture on the window, these listeners run before handlers further down in the page.
    for (const type of ['keydown', 'mousedown']) addEventListener(type, () => (began = performance.now()), true)
    const observer = new MutationObserver(() => {
      if (!document.querySelector(result)) return
      observer.disconnect()
      requestAnimationFrame(() => setTimeout(() => ((globalThis as any).took = performance.now() - began)))
    })
    observer.observe(document, { childList: true, subtree: true })
    // The step before has left its time here; the wait below would return that at once.
    delete (globalThis as any).took
  }, result)
  await act()
  const time = await page.waitForFunction(() => (globalThis as any).took as number).then((handle) => handle.jsonValue())
  // `time` is already taken; the pause lets what the page still does after showing its result
  // count as work.
  await page.waitForTimeout(1500)
  return { time, work: await work() - before }
}
