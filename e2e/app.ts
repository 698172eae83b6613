import { copyFileSync, mkdirSync } from 'node:fs'
import { join } from 'node:path'
import { chromium, type Browser, type Page } from 'playwright-core'
import { afterAll, expect, inject, test } from 'vitest'
import type { ReceiptLine } from '#store/invoice.ts'
import { openDatabase } from '../server/kit/database.ts'
import { startTestServer, type Server } from '../server/testServer.ts'
import { Screen } from './screen.ts'

const { browser: endpoint, folder, records } = inject('prepared')

let browser: Promise<Browser> | undefined
let shops = 0
afterAll(async () => (await browser)?.close())

declare global {
  // When keys and taps seem to come.
  var testKeys: { now: number; pause: number; taps: number[] }
}

interface Circumstances {
  /** False: the journey begins on the sign-in page. */
  signedIn?: boolean
  /** The shop that one begins with. */
  shop?: 'shop' | 'new'
  width?: number
  height?: number
}

/** A walk through the app by somebody who works with it, in a shop of its own. It fails, too, when the page reports an error. */
export function journey(name: string, walk: (app: App) => Promise<unknown>, { signedIn = true, shop = 'shop', width = 360, height = 740 }: Circumstances = {}) {
  test(name, async () => {
    const database = join(folder, `${process.pid}-${++shops}.sqlite`)
    copyFileSync(join(folder, `${shop}.sqlite`), database)
    const server = await startTestServer(() => openDatabase(database))
    browser ??= chromium.connect(endpoint)
    const context = await (await browser).newContext({ viewport: { width, height }, hasTouch: width < 1000, locale: 'zh-CN' })
    context.setDefaultTimeout(30_000)
    const app = new App(await context.newPage(), server)
    try {
      await app.start(signedIn ? records : {})
      await walk(app)
      expect(app.problems, 'errors of the page').toEqual([])
    } catch (error) {
      if (app.problems.length) console.error(app.problems.join('\n'))
      mkdirSync('data/failures', { recursive: true })
      const path = `data/failures/${name.replace(/[^\w]+/g, '-')}.png`
      await app.page.screenshot({ path }).then(() => console.error(`What was on the screen: ${path}`), () => {})
      throw error
    } finally {
      await context.close()
      await server.close()
    }
  })
}

export class App extends Screen {
  readonly page: Page
  readonly server: Server
  /** What the next scans read. */
  readonly codes: string[] = []
  /** What the printer has printed. */
  readonly receipts: ReceiptLine[][] = []
  /** Errors of the page; a journey takes out those that it causes. */
  readonly problems: string[] = []

  constructor(page: Page, server: Server) {
    super(page)
    this.page = page
    this.server = server
  }

  async start(stored: Record<string, string>) {
    const { page, codes, receipts, problems } = this
    page.on('pageerror', (error) => problems.push(String(error.stack ?? error)))
    page.on('console', (message) => {
      const { url } = message.location()
      // A request that fails on purpose is the journey's own business.
      if (message.type() === 'error' && !/\/api\/(?!files)/.test(url)) problems.push(`${message.text()} ${url}`)
    })
    await page.exposeFunction('nextCode', () => codes.shift())
    await page.exposeFunction('printOut', (lines: ReceiptLine[]) => void receipts.push(lines))
    await page.addInitScript((stored) => {
      if (!sessionStorage.started) Object.assign(localStorage, stored)
      sessionStorage.started = 'yes'
      const { nextCode, printOut } = globalThis as any
      const done = async () => {}
      globalThis.testDevice = {
        scan: nextCode,
        receiptPrinter: { find: async (found) => found([{ name: '测试打印机', uuid: '01' }]), connect: done, setPageWidth: done, print: printOut },
      }
      // Where notices go when their half second is over, until the next tap or key.
      const past = document.createElement('past-notices')
      past.hidden = true
      new MutationObserver((changes) => {
        for (const node of changes.flatMap(({ target, removedNodes }) => target === past ? [] : [...removedNodes])) {
          if (node instanceof Element && node.matches('.q-notification') && !node.isConnected) past.append(node)
        }
      }).observe(document, { childList: true, subtree: true })
      for (const event of ['pointerdown', 'keydown']) addEventListener(event, () => past.replaceChildren(), true)
      // However busy the machine is: a person types a key every 100 milliseconds, unless `typeEvery` says otherwise.
      const keys: typeof testKeys = (globalThis.testKeys = { now: 1e9, pause: 100, taps: [] })
      // What comes by a tap or key comes at once.
      addEventListener('DOMContentLoaded', () => Object.defineProperty(performance, 'now', { value: () => keys.now }))
      addEventListener('keydown', (event) => Object.hasOwn(event, 'timeStamp') || Object.defineProperty(event, 'timeStamp', { value: (keys.now += keys.pause) }), true)
      // Taps come a second apart, unless `pressTwice` says otherwise.
      addEventListener('pointerdown', () => (keys.now += keys.taps.shift() ?? 1000), true)
      for (const type of ['pointerdown', 'mousedown', 'click']) {
        addEventListener(type, (event) => Object.defineProperty(event, 'timeStamp', { value: keys.now }), true)
      }
      // A dialog that still moves can't be tapped.
      addEventListener('DOMContentLoaded', () => {
        const style = document.createElement('style')
        style.textContent = '*, ::before, ::after { transition: none !important; animation: none !important }'
        document.head.append(style)
        document.body.append(past)
      })
    }, stored)
    await page.clock.install()
    await page.goto(this.server.url)
    await page.locator('#q-app').waitFor()
  }

  /** Opens a page by its path. The window gets its title with the page. */
  async open(path: string) {
    const address = `${this.server.url}/#${path}`
    const go = async () => {
      await this.page.evaluate(() => (document.title = ''))
      await this.page.goto(address)
      await this.page.waitForFunction(() => document.title)
    }
    await go()
    // A form that has just been saved may have been on its way back.
    if (this.page.url() !== address) await go()
  }

  /** Lets the app work with a server that knows no request by its number, or with ours again. */
  keepNumbers(keeps_numbers: boolean) {
    return this.page.evaluate((change) => (localStorage.app_user_info = JSON.stringify({ ...JSON.parse(localStorage.app_user_info), ...change })), { keeps_numbers })
  }

  /** Waits until the text is shown, or was in a notice since the last tap or key. */
  override see(text: string | RegExp) {
    const shown = this.page.getByText(text).filter({ visible: true })
    return shown.or(this.page.locator('past-notices').getByText(text)).first().waitFor({ state: 'attached' })
  }

  /** Types with this many milliseconds from key to key. */
  async typeEvery(pause: number, text: string) {
    const setPause = (pause: number) => this.page.evaluate((pause) => {
      testKeys.now += 1000
      testKeys.pause = pause
    }, pause)
    await setPause(pause)
    await this.page.keyboard.type(text)
    await setPause(100)
  }

  /** Stops the clock a minute from now, so that nothing goes or opens by its time alone until `page.clock` runs on. */
  async stopClock() {
    await this.page.clock.pauseAt(await this.page.evaluate(() => Date.now()) + 60_000)
  }

  /** Lets this many milliseconds pass at once. */
  skip(time: number) {
    return this.page.clock.fastForward(time)
  }
}
