/*
 * Tests the statistics over comments, and the hiding and erasing of them. Comments are added
 * directly as records, with a chosen time, employee, store and stars, and read back through the
 * served operations. Both tests share one shop, so the first keeps to a span of its own in March
 * 2024 and the second compares with what was there before.
 */
import { expect, test } from 'vitest'
import * as comment from '#store/comment.ts'
import { getAllStaff } from '#store/reward.ts'
import { addRecord } from '../../kit/records.ts'
import { openTestShop } from '../../testShop.ts'
import { eraseMember } from '../members/members.ts'

const { server: { db }, call } = await openTestShop()

const [first, second] = (await call(getAllStaff, { consumeType: 'all' })).data
/**
 * A time without a zone is read as local time, which is what the day bounds are tested against.
 * The overall score is copied from the first star, so at least one must be given.
 */
const say = (time: string, staff: unknown, stars: [field: string, label: string, value: number][], { store = 1, member = 1 } = {}) => addRecord(db, 'comment', {
  mrc_reward_user_id: Number(staff), mrc_member_id: member, mrc_member_name: '龙凯', mrc_score: stars[0]![2], mrc_content: '环境安静', mrc_status: 1,
  starData: stars.map(([crs_star_field, crs_star_label, crs_star_value]) => ({ crs_star_field, crs_star_label, crs_star_value })),
}, { store, now: Date.parse(time) / 1000 })

test('statistics count whole days, and an item under its present name, also one that is gone', async () => {
  const config = (await call(comment.getItemData, undefined)).data!
  const [kept, ...others] = config.mcc_serve_star
  await call(comment.setItemData, { ...config, mcc_serve_star: [{ ...kept!, value: '态度' }, ...others] })
  // One second before the span begins, so its single star must not be counted.
  say('2024-03-06T23:59:59', first!.id, [[kept!.field, '服务态度', 1]])
  say('2024-03-07T00:00:00', first!.id, [[kept!.field, '服务态度', 5], ['oLditm', '等候时间', 2]])
  say('2024-03-07T12:00:00', first!.id, [[kept!.field, '服务态度', 4]])
  say('2024-03-09T23:59:59', second!.id, [[kept!.field, '态度', 3]])
  say('2024-03-09T12:00:00', first!.id, [[kept!.field, '态度', 1]], { store: 2 })

  const { data } = await call(comment.getChartCount, { startTime: '2024-03-07', endTime: '2024-03-09', serveItem: 'all' })
  const counted = data.starCountData.filter(({ comment_count }) => comment_count)
  // 5 + 4 + 3 makes 12 from three ratings; the evening before and store 2 are left out. The
  // renamed item shows its present name, while 'oLditm', which the configuration lacks, keeps the
  // label stored with the comment.
  expect(counted.map(({ serve_label, comment_sum, comment_count }) => [serve_label, comment_sum, comment_count])).toEqual([['态度', 12, 3], ['等候时间', 2, 1]])
  expect(data.userStarData.dimensions.toSorted()).toEqual(['日期', first!.pru_name, second!.pru_name].toSorted())
  const column = data.userStarData.dimensions.indexOf(first!.pru_name)
  // The scores 5 and 4 of 7 March average 4.5. Days without a score give null rather than 0.
  expect((data.userStarData.source as unknown[][]).map((row) => row[column])).toEqual([4.5, null, null])
})

test('a comment is hidden, in its own store only, and leaves with its member', async () => {
  const read = async () => (await call(comment.getCommentList, { text: '安静', staffId: second!.id, source: 'manage' })).data.list.map(({ id, mrc_status }) => [id, mrc_status])
  const member = Number(db.sql.get`SELECT id FROM members WHERE card = '10003'`!.id)
  const before = await read()
  const id = say('2025-01-01T12:00:00', second!.id, [['xTqaLm', '服务态度', 1]], { member })
  const elsewhere = say('2025-01-01T12:00:00', second!.id, [['xTqaLm', '服务态度', 1]], { store: 2, member })
  expect((await call(comment.updateComment, { id, mrc_status: 0 })).code).toBe(200)
  // The id exists, but in store 2, and the call is made from store 1.
  expect((await call(comment.updateComment, { id: elsewhere, mrc_status: 0 })).code).not.toBe(200)
  // A hidden comment stays in this list with status 0, and the newest stands first.
  expect(await read()).toEqual([[id, 0], ...before])
  db.transaction(() => eraseMember(db, member))
  expect(await read()).toEqual(before)
})
