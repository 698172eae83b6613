/*
 * Runs pages that stay open while time passes or the data beneath them changes. The journeys
 * change rows directly in the server's database or move the page's clock, then wait for the page
 * to catch up without being opened again.
 */
import { expect } from 'vitest'
import { journey } from './app.ts'
import { readCard } from './till.ts'

// Pages that a terminal shows for days.

journey('counts on while the home page stays open', async (app) => {
  const members = () => app.page.locator('dl > div', { hasText: '会员总数' }).locator('.figure').textContent()
  // The figure has to be there before it is read: Number(null) is 0, and the last line would then
  // wait for -1.
  await expect.poll(members).toMatch(/\d/)
  const before = Number(await members())
  app.server.db.sql.run`UPDATE members SET status = 2 WHERE card = '10003'`
  await app.skip(8 * 3600_000)
  await expect.poll(members).toBe(String(before - 1))
})

journey('offers each customer what there is to recharge by now', async (app) => {
  await app.open('/service/rechargemoney')
  await app.see('会员读卡')
  await app.tap('关闭')
  await app.tap('充值套餐')
  await app.see('充100送5')
  app.server.db.sql.run`UPDATE records SET data = json_set(data, '$.rp_end_time', 1) WHERE kind = 'rechargePackage' AND data ->> 'rp_name' = '充100送5'`
  await app.tap('读卡')
  await readCard(app, '10001')
  await app.gone('充100送5')
})

journey('goes on from the queue of lunch to that of dinner', async (app) => {
  const { page } = app
  const today = new Date()
  const setHour = (hour: number) => page.clock.setSystemTime(today.setHours(hour, 0, 0, 0))
  const open = (name: string) => page.getByRole('tab', { name, selected: true }).waitFor()
  await setHour(12)
  await app.open('/canyin/paihao/record')
  await open('午市')
  await setHour(18)
  await app.skip(30_000)
  await open('晚市')
  await app.tap('午市')
  await open('午市')
  // A tab picked by hand holds until the reload, after which the hour decides again.
  await page.reload()
  await open('晚市')
})
