/*
 * Checks that guests keep their place and number when the date changes and when the settings
 * change. Both tests draw numbers and read the list through the same calls as a page, starting
 * from the demo queue.
 */
import { afterEach, expect, test, vi } from 'vitest'
import * as foodPaihao from '#store/foodPaihao.ts'
import { dateTime } from '../../kit/times.ts'
import { openTestShop } from '../../testShop.ts'

const { call } = await openTestShop()
// The second test reads the clock for today's date, so the real one must be back.
afterEach(() => vi.useRealTimers())

const newNumber = { id: 0, fpr_status: 1, fpr_item_title: '小桌', fpr_item_key: 'ph-1', prefix: 'A' }

test('who waits at midnight still waits after it, and nobody gets her number again', async () => {
  const night = { title: '夜宵', start: '22:00', end: '01:30' }
  const today = new Date()
  /** Gives the date. */
  function at(days: number, hour: number) {
    const now = new Date(today.getFullYear(), today.getMonth(), today.getDate() + days, hour)
    // Only `Date` is replaced; real timers keep running, which the calls may wait for.
    vi.useFakeTimers({ now, toFake: ['Date'] })
    return dateTime(now.getTime() / 1000).slice(0, 10)
  }
  const config = (await call(foodPaihao.getConfig, undefined)).data!
  await call(foodPaihao.setConfig, { ...config, fpc_time_period: [...config.fpc_time_period, night] })
  const give = async () => (await call(foodPaihao.setData, { ...night, ...newNumber })).data.fpr_number
  const waiting = async (currentDate: string) => (await call(foodPaihao.getListData, { ...night, currentDate })).data[0]!.recordList!.map(({ fpr_number }) => fpr_number)
  at(1, 23)
  expect(await give()).toBe('A1')
  // One o'clock on the next date still belongs to the evening before, so the count goes on with
  // A2.
  const next = at(2, 1)
  expect(await give()).toBe('A2')
  expect(await waiting(next)).toEqual(['A1', 'A2'])
  // The same date at 22:00 is a new evening: the list is empty and the numbers begin at A1 again.
  at(2, 22)
  expect(await waiting(next)).toEqual([])
  expect(await give()).toBe('A1')
})

test('who waits still waits when the times of the queue are changed, and keeps her number to herself', async () => {
  const config = (await call(foodPaihao.getConfig, undefined)).data!
  const [lunch, dinner] = config.fpc_time_period as [foodPaihao.QueuePeriod, foodPaihao.QueuePeriod]
  const currentDate = dateTime(Date.now() / 1000).slice(0, 10)
  const waiting = async (period: foodPaihao.QueuePeriod) =>
    (await call(foodPaihao.getListData, { ...period, currentDate })).data[0]!.recordList!.filter(({ fpr_status }) => fpr_status === 1).map(({ fpr_number }) => fpr_number)
  // A1 is missing because the demo has it in state 2 already.
  expect([await waiting(lunch), await waiting(dinner)]).toEqual([['A2', 'A3', 'A4'], ['A2', 'A3', 'A4']])
  const longer = { ...lunch, end: '15:00' }
  await call(foodPaihao.setConfig, { ...config, fpc_time_period: [longer, dinner] })
  // The rows still carry 10:30-14:30, which is no longer among the settings, so they show under
  // the longer period.
  expect(await waiting(longer)).toEqual(['A2', 'A3', 'A4'])
  expect((await call(foodPaihao.setData, { ...lunch, ...newNumber })).message).toBe('排号时间段已变化，请重新取号')
  // The numbers given under the old times count too, so the next is A5 and not a second A1.
  expect((await call(foodPaihao.setData, { ...longer, ...newNumber })).data.fpr_number).toBe('A5')
})
