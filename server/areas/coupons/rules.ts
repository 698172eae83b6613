/*
 * Serves the coupons themselves: listing, saving, deleting, putting them on or off the shelf, and
 * sending them to members. servePlain does the ordinary record work with the checks given to it
 * here, and the handlers below reuse its page and find. Sending first checks all chosen coupons,
 * then gathers the members, and only then issues through the ledger, up to each member's limit.
 */
import * as qvCoupon from '#store/qvCoupon.ts'
import { whyUnusable } from '../../checkout/customers.ts'
import { servePlain } from '../../http/plainRecords.ts'
import { serve } from '../../http/serve.ts'
import { ids, list, records, whole } from '../../kit/input.ts'
import { changeRecord } from '../../kit/records.ts'
import { refuse } from '../../kit/refuse.ts'
import { keptForGiver } from '../cards/gifts.ts'
import { hasEnded } from './coupons.ts'

/**
 * Merges the coupon kind into the shared interface, so that record functions given 'coupon' know
 * its type.
 */
declare module '../../kit/records.ts' {
  interface Kinds {
    coupon: qvCoupon.Coupon
  }
}

const filters = { text: ['cou_title' as const], type: 'cou_type' as const, property: 'cou_couponProperty' as const, status: 'cou_status' as const }

const coupons = servePlain({
  kind: 'coupon',
  list: qvCoupon.getList, read: qvCoupon.getItemData, save: qvCoupon.addData, remove: qvCoupon.delData,
  filters,
  order: 'cou_sort',
  pictures: { cou_logo: 'logoImage' },
  blank: { cou_sort: 0, cou_status: 1, cou_quantity: 300, cou_get_limit: 1, cou_couponProperty: 1, cou_dateType: 1, cou_startTime: 0, cou_endTime: 0 },
  needs: { cou_title: '卡券标题是必填项' },
  numbers: [
    'cou_sort', 'cou_quantity', 'cou_rebate', 'cou_fill', 'cou_minus', 'cou_give_integral', 'cou_give_balance', 'cou_use_balance', 'cou_use_amount', 'cou_use_integral',
  ],
  wrong,
  // Gives the reason why a coupon must stay, or a false value if it may go. Used and expired
  // pieces don't hold it back; a single unused one that still runs does.
  kept: ({ id, cou_title }, { db, now }) => keptForGiver(db, 'coupon', id, cou_title)
    || (db.sql.get`SELECT 1 FROM held_coupons WHERE coupon = ${id} AND state < 3 AND ends > ${now} LIMIT 1` !== undefined && `还有会员持有未使用的【${cou_title}】，不能删除`),
})

/**
 * Returns the message for the first mistake, or false if there is none. It must stay a function
 * declaration, because servePlain above receives it before this line runs. Fixed dates return
 * early, so the day counts are checked only for a validity that runs from receipt: the first from
 * 1 to 999, the second from 1 to 5.
 */
function wrong(coupon: qvCoupon.Coupon) {
  const { cou_type, cou_couponProperty, cou_get_limit, cou_rebate, cou_dateType, cou_startTime, cou_endTime, cou_startDay, cou_endDay, bindProperty } = coupon
  if (!qvCoupon.typeItem[Number(cou_type)] || !qvCoupon.propertyItem[Number(cou_couponProperty)]) return '请选择卡券类型和卡券属性'
  if (!whole(cou_get_limit)) return '限领数量只能是大于0的正整数'
  if (Number(cou_type) === 1 && !(Number(cou_rebate) >= 1 && Number(cou_rebate) <= 100)) return '请输入正确的折扣百分比格式'
  if (records<qvCoupon.CouponGoods>(bindProperty?.goodsList).some(({ goodsId }) => !whole(goodsId))) return '指定商品不正确'
  if (Number(cou_dateType) === 1) return whole(cou_endTime) < whole(cou_startTime) && '结束时间不能早于开始时间，请重新选择'
  return !(whole(cou_startDay) && whole(cou_startDay) <= 999 && whole(cou_endDay) && whole(cou_endDay) <= 5) && '请填写有效期'
}

serve(qvCoupon.getCouponList, (query, context) => {
  const page = coupons.page(query, filters, context)
  return { ...page, list: page.list.map((coupon) => ({ ...coupon, goodsList: coupon.bindProperty?.goodsList ?? [] })) }
})

serve(qvCoupon.setStatus, ({ ids: named, status }, context) => {
  if (![1, -1].includes(Number(status))) refuse('提交的内容不正确')
  // The coupon is looked up first and its own id is used for the change, so only a record that
  // find returns is touched.
  for (const id of ids(named)) changeRecord(context.db, 'coupon', { id: coupons.find(id, context).id, cou_status: Number(status) })
})

serve(qvCoupon.send, ({ sendCouponsData, memberGroup, memberList }, context) => {
  const { db, now, ledger } = context
  const sent = ids(list(sendCouponsData).map((coupon) => ids(coupon)[0])).map((id) => coupons.find(id, context))
  // All coupons are checked before the first is issued, so one that can't be sent stops the whole
  // sending and nobody gets just a part.
  for (const coupon of sent) {
    const reason = whyNotSent(coupon, now)
    if (reason) refuse(`【${coupon.cou_title}】${reason}`)
  }

  const [members, levels] = [memberList, memberGroup].map((named) => JSON.stringify(list(named).map((each) => ids(each)[0])))
  // UNION drops equal rows, so a member who is both named and in a chosen level comes up once.
  // Being listed is asked only of those found by level.
  const named = db.sql.all`SELECT id, status, ends FROM members WHERE status <> 0 AND id IN (SELECT value FROM json_each(${members!}))
    UNION SELECT id, status, ends FROM members WHERE listed = 1 AND level IN (SELECT value FROM json_each(${levels!}))` as { id: number; status: number; ends: number }[]
  if (!named.length) refuse('请选择会员或会员组')

  /** What rules have given her doesn't count. */
  const mayHave = (member: number, { id, cou_get_limit }: typeof sent[number]) =>
    Number(db.sql.get`SELECT count(*) count FROM held_coupons WHERE member = ${member} AND coupon = ${id} AND given_by IS NULL`!.count) < Number(cou_get_limit)
  // This filter also issues: what she may have is settled first, then booked, and she stays in if
  // she got at least one. Of three members found, two with something new give sent 2 and left 1.
  const reached = named.filter((member) => {
    const hers = whyUnusable(member, now) ? [] : sent.filter((coupon) => mayHave(member.id, coupon))
    for (const { id } of hers) ledger.issueCoupon(id, member.id)
    return hers.length
  })
  if (!reached.length) refuse('所选会员都已达到限领数量，或会员卡不能使用')
  return { sent: reached.length, left: named.length - reached.length }
})

/**
 * Returns the first reason against sending, or false. A coupon whose validity counts from receipt
 * passes the last check at any time.
 */
function whyNotSent(coupon: qvCoupon.Coupon, now: number) {
  if (Number(coupon.cou_couponProperty) !== 7) return '不是主动群发的卡券，不能发送'
  if (Number(coupon.cou_status) !== 1) return '已下架，不能发送'
  return hasEnded(coupon, now) && '已过有效期，不能发送'
}
