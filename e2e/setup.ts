// Before all journeys: one browser, and one shop with a signed-in cashier that every journey gets a copy of.
import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { chromium } from 'playwright-core'
import type { TestProject } from 'vitest/node'
import { ensureBrowser, findBrowser } from '../scripts/browser.ts'
import { openDatabase } from '../server/kit/database.ts'
import { demoAccount, fillShop } from '../server/demo/fill.ts'
import { openStores } from '../server/demo/shop.ts'
import { writerTo } from '../server/kit/writer.ts'
import { startServer } from '../server/server.ts'

/**
 * Handed to the journeys through provide, which serialises it, so it holds plain strings and no
 * browser handle or open database.
 */
export interface Prepared {
  /** Where the browser listens. */
  browser: string
  /** Holds shop.sqlite, new.sqlite with an account and its empty stores, and the shops of the journeys. */
  folder: string
  /** The local storage of a signed-in cashier. */
  records: Record<string, string>
}

declare module 'vitest' {
  interface ProvidedContext {
    prepared: Prepared
  }
}

const password = 'demo1234'

/**
 * The order matters: the cashier can sign in once the server runs, and the shop is written to disk
 * after that, so the session in the file matches the returned records. The function given back is
 * run when all tests are over.
 */
export default async function prepare({ provide }: TestProject) {
  ensureBrowser()
  const folder = mkdtempSync(join(tmpdir(), 'journeys-'))
  const browser = await chromium.launchServer({
    executablePath: findBrowser(),
    args: ['--disable-background-networking', '--disable-component-update', '--disable-sync', '--no-first-run', '--disable-quic'],
  })
  const db = openDatabase(':memory:')
  fillShop(db, { password, members: 40 })
  const server = await startServer({ open: () => db })
  const records = await signIn(browser.wsEndpoint(), server.url)
  // Writes a snapshot of the open database into a file that must not exist yet, which holds
  // because the folder is new.
  db.sql.run`VACUUM INTO ${join(folder, 'shop.sqlite')}`
  await server.close()
  const newShop = openDatabase(join(folder, 'new.sqlite'))
  openStores(writerTo(newShop, { now: Math.floor(Date.now() / 1000) }), password)
  newShop.close()
  provide('prepared', { browser: browser.wsEndpoint(), folder, records })

  return async () => {
    await browser.close()
    rmSync(folder, { recursive: true })
  }
}

async function signIn(endpoint: string, address: string) {
  const browser = await chromium.connect(endpoint)
  const page = await browser.newPage()
  await page.goto(address)
  await page.getByLabel('账号').fill(demoAccount)
  await page.getByLabel('密码', { exact: true }).fill(password)
  await page.getByLabel('我已阅读并同意').check()
  await page.getByRole('button', { name: '登录' }).click()
  // Two stores carry this name, one with （学府店） behind it, and a click that matches several
  // elements is an error, so the first is taken.
  await page.getByRole('button', { name: /山月茶点铺/ }).first().click()
  // Local storage is read once the figures are on the page, so what signing in and choosing the
  // store have written is there.
  await page.getByText('营业数据').waitFor()
  const records = await page.evaluate(() => ({ ...localStorage }))
  await browser.close()
  return records
}
