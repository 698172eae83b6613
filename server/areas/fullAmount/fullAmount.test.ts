/*
 * Sets up overlapping gift rules for one member, then books bills around their limits and compares
 * her money and coupons with what she had before. Each trial bill is undone at once, so every
 * amount starts from the same holdings.
 */
import { expect, test } from 'vitest'
import * as memberLevel from '#store/memberLevel.ts'
import * as mezs from '#store/mezs.ts'
import * as qvCoupon from '#store/qvCoupon.ts'
import type { Ledger } from '../../ledger/ledger.ts'
import { openTestShop } from '../../testShop.ts'
import { tillLedger } from '../../testing.ts'

const { server: { db }, call } = await openTestShop()
const atTill = <Result>(work: (ledger: Ledger) => Result) => db.transaction(() => work(tillLedger(db)))

const member = 2
const holdings = () => [atTill((ledger) => ledger.member(member).money), db.sql.get`SELECT count(*) count FROM held_coupons WHERE member = ${member}`!.count]

test('a bill brings the gifts of the highest rule that it fulfils, and takes them along when it is undone', async () => {
  const level = atTill((ledger) => ledger.member(member).level)
  const other = (await call(memberLevel.getAllData, undefined)).data.find(({ id }) => id !== level)!
  const coupon = (await call(qvCoupon.getList, {})).data.list[0]!
  const rule = (pmp_name: string, least: number, most: number, pmp_give_balance: number, more: Parameters<typeof mezs.setData>[0] = {}) =>
    call(mezs.setData, { pmp_name, pmp_min_limit_amount: least, pmp_max_limit_amount: most, pmp_give_balance, pmp_give_integral: 0, ...more })
  await rule('满50', 50, 300, 1)
  // Lies within the range of the first rule: a bill of 100 to 200 fulfils both, and the higher
  // minimum wins.
  await rule('满100', 100, 200, 5, { pmp_level_id: level, couponData: [coupon] })
  await rule('别的级别', 100, 200, 50, { pmp_level_id: other.id })
  await rule('已关闭', 150, 200, 50, { pmp_status: 0 })
  // Its period is long over, so the rule that gives it has nothing to give and must not displace a
  // lower one.
  await call(qvCoupon.addData, { ...coupon, id: 0, cou_title: '旧茶券', cou_dateType: 1, cou_startTime: 1, cou_endTime: 2 })
  await rule('已过期', 150, 200, 0, { couponData: (await call(qvCoupon.getList, { text: '旧茶券' })).data.list })
  expect(await rule('颠倒', 100, 100, 1)).toMatchObject({ code: 400, message: '最小值不得大于等于最大值' })

  const [money, coupons] = holdings() as number[]
  const buy = (value: number, kind: 'quickConsume' | 'rechargeMoney' = 'quickConsume') =>
    atTill((ledger) => ledger.book({ kind, member: ledger.member(member), payments: [{ key: 'cashPay', value }] }).id)
  const gained = (value: number, kind?: 'rechargeMoney') => {
    const bill = buy(value, kind)
    const now = holdings() as number[]
    atTill((ledger) => ledger.undo(bill))
    return [now[0]! - money!, now[1]! - coupons!]
  }
  // Both limits belong to the range: 200 still earns 5 and a coupon, 200.01 falls back to the
  // first rule, and 300.01 is beyond that one too. At 200, the rules from 150 are passed over as
  // closed or empty.
  expect([49.99, 50, 100, 200, 200.01, 300.01].map((value) => gained(value))).toEqual([[0, 0], [1, 0], [5, 1], [5, 1], [1, 0], [0, 0]])
  // Topping up is no consumption, so it earns nothing.
  expect(gained(100, 'rechargeMoney')).toEqual([0, 0])
  expect(holdings()).toEqual([money, coupons])

  const bill = buy(120)
  const { data } = await call(mezs.getRecordList, { searchSerm: '', pSize: 1 })
  expect(data.list).toMatchObject([{ id: bill, pmr_real_pay_amount: 120, package: { pmp_name: '满100' } }])
})
