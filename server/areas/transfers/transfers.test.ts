/*
 * Tests the switches and the list of transfers through the same operations that the pages call,
 * against a shop with demo data. The second test erases a member for good, so it comes last.
 */
import { expect, test } from 'vitest'
import * as zzyx from '#store/zzyx.ts'
import { openTestShop } from '../../testShop.ts'
import { eraseMember } from '../members/members.ts'

const { server: { db }, call } = await openTestShop()

test('uses and minutes of the same article are switched apart', async () => {
  const name = { goodsInfo: '茶艺体验课' }
  const switches = async () => [
    (await call(zzyx.getCountListData, name)).data.list[0]!.zzyxCount?.pzc_status, (await call(zzyx.getTimingListData, name)).data.list[0]!.zzyxTiming?.pzc_status,
  ]
  const { id } = (await call(zzyx.getCountListData, name)).data.list[0]!
  // Nothing is recorded for minutes yet, which reads as undefined and not as -1.
  expect(await switches()).toEqual([1, undefined])
  await call(zzyx.setConfigData, { pzc_type: 'timing', pzc_bind_id: id, pzc_status: 1 })
  // The second round changes the record of the first, and the switch for minutes stays at 1.
  for (const pzc_status of [1, -1] as const) await call(zzyx.setConfigData, { pzc_type: 'count', pzc_bind_id: id, pzc_status })
  expect(await switches()).toEqual([-1, 1])
  // The type decides where the id is looked up, and no coupon has this article's id.
  expect((await call(zzyx.setConfigData, { pzc_type: 'coupon', pzc_bind_id: id, pzc_status: 1 })).message).toBe('商品或卡券不存在，或已被删除')
})

test('transfers are found by who gave and who got, until one of them is deleted for good', async () => {
  const found = async (query: Parameters<typeof zzyx.getRecordListData>[0]) => (await call(zzyx.getRecordListData, { ...query, pSize: 100 })).data.list
  const all = await found({})
  const { mem_memberCardNum: memberInfo, newMemberCardNum: receiveMemberInfo, pzr_type: zzyxType, created_at } = all[0]!
  // Start and end are the same second, so both limits must include it.
  expect(await found({ memberInfo, receiveMemberInfo, zzyxType, startTime: created_at, endTime: created_at })).toEqual([all[0]])
  // Her card on both sides finds nothing, as nobody gives to herself.
  expect(await found({ memberInfo: receiveMemberInfo, receiveMemberInfo })).toEqual([])
  eraseMember(db, Number(db.sql.get`SELECT id FROM members WHERE card = ${memberInfo}`!.id))
  expect(await found({})).toEqual(all.filter((each) => ![each.mem_memberCardNum, each.newMemberCardNum].includes(memberInfo)))
})
