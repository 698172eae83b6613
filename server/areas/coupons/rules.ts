import * as qvCoupon from '#store/qvCoupon.ts'
import { memberCard } from '../../checkout/customers.ts'
import { conditionsOf, type Filters } from '../../http/filters.ts'
import { servePlain } from '../../http/plainRecords.ts'
import { serve } from '../../http/serve.ts'
import { list, text, whole } from '../../kit/input.ts'
import { allOf, pageOfRows } from '../../kit/lists.ts'
import { keptForGiver } from '../cards/gifts.ts'
import { isFound } from '../members/memberSearch.ts'
import { heldCoupon } from './coupons.ts'

declare module '../../kit/records.ts' {
  interface Kinds {
    coupon: qvCoupon.Coupon
  }
}

servePlain({
  kind: 'coupon',
  list: qvCoupon.getList, read: qvCoupon.getItemData, save: qvCoupon.addData, remove: qvCoupon.delData,
  filters: { text: ['cou_title'], type: 'cou_type', property: 'cou_couponProperty', status: 'cou_status' },
  order: 'cou_sort',
  pictures: { cou_logo: 'logoImage' },
  blank: { cou_sort: 0, cou_status: 1 },
  needs: { cou_title: '请填写优惠券名称' },
  numbers: ['cou_sort', 'cou_rebate', 'cou_fill', 'cou_minus', 'cou_give_integral', 'cou_give_balance'],
  kept: ({ id, cou_title }, { db }) => keptForGiver(db, 'coupon', id, cou_title),
})

const filters: Filters<Parameters<typeof qvCoupon.couponCheckList>[0]> = {
  status: (states, _, { now }) => ['iif(state < 3 AND ends <= ?, 4, state) IN (SELECT value FROM json_each(?))', now, JSON.stringify(list(states).map(whole))],
  currentMemberId: 'member',
  text(wanted) {
    const [ofMember, ...values] = allOf([isFound('member', wanted)])
    return [`(instr(code, ?) OR ${ofMember})`, text(wanted, 50), ...values]
  },
}

/** Within the coupons of one member, her phone number tells none apart. */
const ofOne: typeof filters = { ...filters, text: ['code'] }

serve(qvCoupon.couponCheckList, (query, context) => {
  const { db, now } = context
  const { rows, page } = pageOfRows(db, { from: 'held_coupons', order: 'created DESC, id DESC' }, conditionsOf(query, whole(query.currentMemberId) ? ofOne : filters, context), query)
  return {
    list: rows.map((row) => {
      const holder = db.sql.get`SELECT * FROM members WHERE id = ${row.member}`
      return { ...heldCoupon(db, row, now), member: holder && memberCard(db, holder, now) }
    }),
    page,
  }
})
