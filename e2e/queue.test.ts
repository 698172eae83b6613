import { expect } from 'vitest'
import * as foodPaihao from '#store/foodPaihao.ts'
import { signIn } from '../server/testing.ts'
import { journey } from './app.ts'
import { press, spotOf } from './screen.ts'

journey('hands out queue numbers, each once, and seats who has waited longest', async (app) => {
  const { server, page } = app
  await app.open('/canyin/paihao/record')
  await app.tap('午市')
  const small = page.locator('section', { hasText: '小桌' })
  const shown = () => small.locator('li b').allTextContents()
  await small.getByText('A4').waitFor()

  // The guest has her number, though the answer is lost.
  server.next(foodPaihao.setData, 'drop')
  await press(small.getByRole('button', { name: '取号' }))
  await small.getByRole('status').getByText('A5').waitFor()
  expect(await shown()).toEqual(['A2', 'A3', 'A4', 'A5', 'A1'])
  await press(small.locator('li', { hasText: 'A2' }).getByRole('button', { name: '完成' }))
  await expect.poll(shown).toEqual(['A3', 'A4', 'A5', 'A2', 'A1'])
  expect(server.db.sql.get`SELECT count(*) count FROM queue_numbers WHERE store = 1 AND prefix = 'A' AND period LIKE '10%'`).toEqual({ count: 5 })

  // Dinner ends later now: the next number belongs to the new time, which the page has not read yet.
  await app.tap('晚市')
  const colleague = await signIn(server)
  const config = (await colleague(foodPaihao.getConfig, undefined)).data!
  await colleague(foodPaihao.setConfig, { ...config, fpc_time_period: config.fpc_time_period.map((period) => ({ ...period, end: period.end === '21:30' ? '22:00' : period.end })) })
  await press(small.getByRole('button', { name: '取号' }))
  await app.see('排号时间段已变化，请重新取号')
  await expect.poll(shown).toEqual(['A2', 'A3', 'A4'])
  await press(small.getByRole('button', { name: '取号' }))
  await small.getByRole('status').getByText('A5').waitFor()

  await app.open('/canyin/paihao/set')
  await app.tap('新增时间段')
  await app.tap('保存')
  await app.see('请输入时间段说明')
  await page.getByLabel('时间段说明').last().fill('夜宵')
  await page.getByLabel('开始时间').last().fill('22:00')
  await page.getByLabel('结束时间').last().fill('01:30')
  await app.tap('保存')
  await app.see('保存成功')
  await app.open('/canyin/paihao/record')
  await app.tap('夜宵')
  await app.tap('取号')
  await page.getByRole('status').getByText('C3').waitFor()

  // On a slow line the next guest has her number as soon as the one before.
  const give = app.control('取号')
  const pressGive = await spotOf(give)
  const answer = Promise.withResolvers<void>()
  server.next(foodPaihao.setData, { after: answer.promise })
  await pressGive(1000)
  await expect.poll(() => give.getAttribute('aria-disabled')).toBe('true')
  await page.evaluate(() => (testKeys.now += 600))
  answer.resolve()
  await give.click({ trial: true })
  await pressGive(300)
  await page.getByRole('status').getByText('C5').waitFor()

  // Where the server knows no request by its number, the guest may have hers already.
  await app.keepNumbers(false)
  await page.reload()
  await app.tap('夜宵')
  server.next(foodPaihao.setData, 'drop')
  await app.tap('取号')
  await app.see('服务器没有确认，可能已经成功。请先核对，再决定是否重试。')
})
