/*
 * Tries the check-in rule form and the check-in list in one test shop. Rules go through the served
 * operation, while check-ins are booked straight into the ledger at chosen seconds. That lets the
 * time filter be tested right at its bounds.
 */
import { expect, test } from 'vitest'
import * as checkin from '#store/checkin.ts'
import { openTestShop } from '../../testShop.ts'
import { tillLedger } from '../../testing.ts'

const { server: { db }, call } = await openTestShop()

test('a rule that counts days asks for enough of them', async () => {
  const saved = async (cr_type: string, cr_day: number) => (await call(checkin.setRule, { cr_type, cr_day, cr_sort: '+5' })).code === 200
  expect([await saved('1', 0), await saved('3', 1), await saved('3', 2), await saved('4', 0), await saved('4', 1), await saved('5', 1)])
    .toEqual([true, false, true, false, true, false])
})

test('check-ins are found by member and by time', async () => {
  const checkIn = (member: number, now: number) => db.transaction(() => {
    const ledger = tillLedger(db, now)
    ledger.book({ kind: 'checkin', member: ledger.member(member) })
  })
  checkIn(1, 1000)
  checkIn(2, 2000)
  const times = async (query: Parameters<typeof checkin.getCheckinList>[0]) => (await call(checkin.getCheckinList, query)).data.list.map(({ created_at }) => created_at)
  // Both bounds count as inside: 2000 is still found with an end of 2000, while a start of 1001
  // drops the check-in at 1000. The newest comes first.
  expect(await times({ startTime: 1, endTime: 2000 })).toEqual([2000, 1000])
  expect(await times({ startTime: 1001, endTime: 2000 })).toEqual([2000])
  expect(await times({ search: '10001' })).toEqual([1000])
})
