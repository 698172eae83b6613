// Each opens a dialog and gives what was chosen in it; nothing when it was closed.
import type { Component } from 'vue'
import type { getListData } from '#store/components.ts'
import type { CountPackage } from '#store/goodsCount.ts'
import type { Goods } from '#store/goodsManage.ts'
import type { TimePackage } from '#store/goodsTiming.ts'
import type { MemberCard } from '#store/memberList.ts'
import type { Id, Paged, Reply } from '#store/operation.ts'
import type { Coupon } from '#store/qvCoupon.ts'
import { openDialog } from './dialog.ts'
import type { PickedGoods } from './goods.ts'
import CountPackagePicker from './pickers/CountPackagePicker.vue'
import CouponPicker from './pickers/CouponPicker.vue'
import GoodsPicker from './pickers/GoodsPicker.vue'
import GoodsRecordPicker from './pickers/GoodsRecordPicker.vue'
import MemberPicker from './pickers/MemberPicker.vue'
import TimePackagePicker from './pickers/TimePackagePicker.vue'

interface Taking<Row> {
  /** Takes what is chosen, or gives false when it could not; the dialog then stays open. Of several there is nothing left to give in the end. */
  take?: (rows: Row[]) => unknown
}

interface OfKinds {
  /** 1 goods, 2 services, 3 packages; all without it. */
  kinds?: Id[]
}

export async function pickOne<Row>(picker: Component, options: object = {}) {
  return (await openDialog<Row[]>(picker, options))?.[0]
}

/** What else a picker wants to know, it gets with the options. */
export async function pickSeveral<Row>(picker: Component, options: Taking<Row> & Record<string, any> = {}) {
  return await openDialog<Row[]>(picker, { several: true, ...options }) ?? []
}

interface Offering {
  /** Reads the goods to choose from, where they aren't all on sale. */
  offered?: (query: Parameters<typeof getListData>[0]) => Promise<Reply<Paged<PickedGoods>>>
}

/** Goods, each specification for itself. */
export const pickGoods = (options: OfKinds & Offering & Taking<PickedGoods> = {}) => pickSeveral<PickedGoods>(GoodsPicker, options)
export const pickGoodsRecord = (options: OfKinds & Taking<Goods> & { place?: object } = {}) => pickOne<Goods>(GoodsRecordPicker, options)
export const pickGoodsRecords = (options: OfKinds & Taking<Goods> = {}) => pickSeveral<Goods>(GoodsRecordPicker, options)

export const pickMember = (options: Taking<MemberCard> = {}) => pickOne<MemberCard>(MemberPicker, options)
export const pickMembers = (options: Taking<MemberCard> = {}) => pickSeveral<MemberCard>(MemberPicker, options)

export const pickCountPackages = (options: Taking<CountPackage> = {}) => pickSeveral<CountPackage>(CountPackagePicker, options)
export const pickTimePackages = (options: Taking<TimePackage> = {}) => pickSeveral<TimePackage>(TimePackagePicker, options)
export const pickCoupons = (options: Taking<Coupon> = {}) => pickSeveral<Coupon>(CouponPicker, options)

/** The rows that a list doesn't hold yet. */
export function without<Row extends { id: Id }>(held: readonly { id: Id }[], rows: readonly Row[]) {
  const ids = new Set(held.map(({ id }) => String(id)))
  return rows.filter(({ id }) => !ids.has(String(id)))
}
