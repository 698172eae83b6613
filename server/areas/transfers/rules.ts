/*
 * Serves the pages that decide what members may pass on and that show what they have passed on.
 * The three lists take a page of articles or coupons and add the switch of each item, read from
 * the same records that saving a switch writes. Transfers keep just the ids of their two members,
 * whose names are looked up when shown, so they have to go when either member is erased.
 */
import type { Id, Paged } from '#store/operation.ts'
import * as zzyx from '#store/zzyx.ts'
import { since, until } from '../../http/filters.ts'
import { plainRecords } from '../../http/plainRecords.ts'
import { serve, type Context } from '../../http/serve.ts'
import { whole } from '../../kit/input.ts'
import { addRecord, changeRecord, findRecord, recordsOf } from '../../kit/records.ts'
import { refuse } from '../../kit/refuse.ts'
import { goodsWith, ofType, pageOfGoods, withText } from '../goods/goods.ts'
import { findMember, whenErased } from '../members/members.ts'
import { isFound } from '../members/memberSearch.ts'

declare module '../../kit/records.ts' {
  interface Kinds {
    transferSwitch: zzyx.TransferSwitch
    transfer: Pick<zzyx.Transfer, 'zzyxName' | 'pzr_type'> & { giver: number; receiver: number }
  }
}

// Members pass uses, minutes and coupons on to others on their phones, as far as that is switched on for the article or coupon.

/** The items of a list, each with its switch under the name that its tab reads. */
function withSwitches<Item extends { id: Id }>({ list, page }: Paged<Item>, type: zzyx.Kind, name: string, { db }: Context) {
  // Keyed by number on both sides, since a Map would not find 5 under '5'. An item that was never
  // switched gets undefined.
  const switches = new Map(recordsOf(db, 'transferSwitch', 0, { pzc_type: type }).map((each) => [Number(each.pzc_bind_id), each]))
  return { list: list.map((item) => ({ ...item, [name]: switches.get(Number(item.id)) })), page }
}

serve(zzyx.getCountListData, (query, context) => withSwitches(
  pageOfGoods(query, { goodsInfo: withText, goodsType: 'kind', goodsTypeId: ofType }, context, 1, ['kind <> 3']), 'count', 'zzyxCount', context))

serve(zzyx.getTimingListData, (query, context) => withSwitches(pageOfGoods(query, { goodsInfo: withText }, context, 1, ['kind = 2']), 'timing', 'zzyxTiming', context))

const coupons = plainRecords({ kind: 'coupon', order: 'cou_sort' })
serve(zzyx.getCouponListData, (query, context) => withSwitches(
  coupons.page(query, { couponTitle: ['cou_title'], couponType: 'cou_type' }, context, [`CAST(data ->> 'cou_status' AS INTEGER) > 0`]), 'coupon', 'zzyxCoupon', context))

serve(zzyx.setConfigData, ({ pzc_type, pzc_bind_id, pzc_status }, { db, now }) => {
  const id = whole(pzc_bind_id)
  // The status is compared as a number, so '1' passes as well as 1.
  if (!['count', 'timing', 'coupon'].includes(pzc_type) || ![1, -1].includes(Number(pzc_status))) refuse('提交的内容不正确')
  if (!(pzc_type === 'coupon' ? findRecord(db, 'coupon', id) : goodsWith(db, id))) refuse('商品或卡券不存在，或已被删除')
  // There is one switch for each type and id: switching on and then off again changes the first
  // record, and the lists above find no second one.
  const [known] = recordsOf(db, 'transferSwitch', 0, { pzc_type, pzc_bind_id: id })
  if (known) changeRecord(db, 'transferSwitch', { id: known.id, pzc_status })
  else addRecord(db, 'transferSwitch', { pzc_type, pzc_bind_id: id, pzc_status }, { now })
})

const transfers = plainRecords({
  kind: 'transfer',
  show: ({ giver, receiver }, { db }) => {
    // Both must still exist, or reading their names would fail. The deletion at the end sees to
    // that.
    const [from, to] = [giver, receiver].map((id) => findMember(db, { id })!)
    return {
      mem_memberName: from!.called, mem_memberCardNum: from!.card ?? '', mem_memberMobile: from!.phone ?? '',
      newMemberName: to!.called, newMemberCardNum: to!.card ?? '', newMemberMobile: to!.phone ?? '',
    }
  },
})

serve(zzyx.getRecordListData, (query, context) => transfers.page(query, {
  memberInfo: (wanted, column) => isFound(column('giver'), wanted), receiveMemberInfo: (wanted, column) => isFound(column('receiver'), wanted),
  zzyxType: 'pzr_type', startTime: since('created_at'), endTime: until('created_at'),
}, context))

// One statement covers both sides, whether she gave or received.
whenErased((member, { sql }) => void sql.run`DELETE FROM records WHERE kind = 'transfer' AND ${member} IN (data ->> 'giver', data ->> 'receiver')`)
