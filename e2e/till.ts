import { expect } from 'vitest'
import type { App } from './app.ts'

// What a cashier does on every page with a till.

/** A hand scanner types a code within a moment and ends with Enter. */
export const scan = (app: App, code: string) => app.typeEvery(5, `${code}\n`)

/** The page opens with the question for a card. */
export async function readCard(app: App, card: string) {
  await app.see('会员读卡')
  await scan(app, card)
  await app.gone('会员读卡')
}

export async function payCash(app: App, amount: string, action = '结账') {
  await app.tap(action)
  await app.tap('现金支付')
  await app.type('实收现金', amount)
  await app.tap('确认')
  await app.tap('结 账')
}

/** Waits until her code was sent: before that nothing is charged, though the page says already what she has to do. */
export async function charging(app: App) {
  await app.see('请顾客在手机上确认付款')
  await expect.poll(() => app.server.db.sql.get`SELECT 1 FROM pay_orders WHERE state = 'pending'`).toBeDefined()
}

/** Her code was sent, and she has not confirmed on her phone: the next customer comes first. */
export async function stepAside(app: App, wallet: string | RegExp = '微信支付') {
  await app.tap(wallet)
  await scan(app, '4444')
  await app.see('请顾客在手机上确认付款')
  await app.skip(3000)
  await app.tap('稍后处理')
}

/** Takes the receipt and gives its text. */
export async function receipt(app: App) {
  const before = app.receipts.length
  await app.see('是否打印小票?')
  await app.tap('是')
  await expect.poll(() => app.receipts.length).toBe(before + 1)
  return app.receipts.at(-1)!.map(({ c }) => [c].flat().join(' ')).join('\n')
}
