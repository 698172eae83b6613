import type { Goods } from './goodsManage.ts'
import { ask, change, get, removeAll, save, type Id, type Paged } from './operation.ts'
import type { Coupon } from './qvCoupon.ts'

/** Whether members may pass an article's uses or minutes, or a coupon, on to others. */
export interface TransferSwitch {
  pzc_status: 1 | -1
  pzc_type: Kind
  pzc_bind_id: Id
}

/** What a member has passed on to another. */
export interface Transfer {
  mem_memberName: string
  mem_memberCardNum: string
  mem_memberMobile: string
  newMemberName: string
  newMemberCardNum: string
  newMemberMobile: string
  zzyxName: string
  pzr_type: Kind
  created_at: number
}

type GoodsFilter = { goodsInfo?: string; page?: number; pSize?: number }
export type Kind = 'count' | 'timing' | 'coupon'

export const getCountListData = get<GoodsFilter & { goodsType?: Id; goodsTypeId?: Id }, Paged<Goods & { zzyxCount?: TransferSwitch }>>('zzyx/v1/config/count')
export const getTimingListData = get<GoodsFilter, Paged<Goods & { zzyxTiming?: TransferSwitch }>>('zzyx/v1/config/timing')
export const getCouponListData = get<{ couponTitle?: string; couponType?: Id; page?: number; pSize?: number }, Paged<Coupon & { zzyxCoupon?: TransferSwitch }>>('zzyx/v1/config/coupon')
export const setConfigData = change<TransferSwitch>('zzyx/v1/config/create')

export const getRecordListData = get<{ memberInfo?: string; receiveMemberInfo?: string; zzyxType?: Kind | ''; startTime?: number; endTime?: number; page?: number; pSize?: number }, Paged<Transfer>>('zzyx/v1/record')
export const getRecordItemData = get('zzyx/v1/record/view')
export const setRecordData = save('zzyx/v1/record/')
export const setData = setRecordData
export const delRecordAll = removeAll('zzyx/v1/record/alldel')

export const getCountRecordListData = get('zzyx/v1/record/count-lists')
export const getTimingRecordListData = get('zzyx/v1/record/timing-lists')
export const getCouponRecordListData = get('zzyx/v1/record/coupon-lists')
export const getItemReceiveCountData = get('zzyx/v1/record/view-count')
export const getItemReceiveTimingData = get('zzyx/v1/record/view-timing')
export const getItemReceiveCouponData = get('zzyx/v1/record/view-coupon')
export const getCountCard = get('zzyx/v1/record/get-count-card')
export const getTimeCard = get('zzyx/v1/record/get-time-card')
export const getUseCoupon = get('zzyx/v1/record/get-use-coupon')

export const getTypeLists = ask('zzyx/v1/type/lists')
export const getTypeItemData = get('zzyx/v1/type/view')
export const delTypeAll = removeAll('zzyx/v1/type/alldel')

export const getDetailListData = get('zzyx/v1/detail')
export const setDetailData = save('zzyx/v1/detail/')
export const delDetailAll = removeAll('zzyx/v1/detail/alldel')
