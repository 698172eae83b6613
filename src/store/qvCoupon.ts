import type { CountPackage } from './goodsCount.ts'
import type { TimePackage } from './goodsTiming.ts'
import type { MemberCard } from './memberList.ts'
import { ask, change, get, post, put, removeAll, save, view, type Id, type Paged } from './operation.ts'
import type { Picture } from './upload.ts'

/** How a member gets a coupon. */
export const propertyData = [
  { value: 1, label: '免费领取' },
  { value: 2, label: '储值购买' },
  { value: 3, label: '积分兑换' },
  { value: 4, label: '主动购买' },
  { value: 5, label: '混合领取' },
  { value: 6, label: '其他属性' },
  { value: 7, label: '主动群发' },
]
export const propertyItem = Object.fromEntries(propertyData.map(({ value, label }) => [value, label]))

export const typeData = [
  { value: 1, label: '折扣券' },
  { value: 2, label: '代金券' },
  { value: 3, label: '礼品券' },
  { value: 4, label: '团购券' },
  { value: 5, label: '优惠券' },
  { value: 6, label: '积分券' },
  { value: 7, label: '储值券' },
]
export const typeItem = Object.fromEntries(typeData.map(({ value, label }) => [value, label]))

export interface Coupon {
  id: Id
  cou_sort: number | string
  cou_title: string
  cou_sub_title: string
  cou_quantity: number | string
  cou_color: string
  cou_get_limit: number | string
  cou_description: string
  cou_logo: string
  logoImage?: Picture
  cou_type: number | string
  cou_status: number | string
  cou_rebate: number | string
  cou_fill: number | string
  cou_minus: number | string
  cou_extra: string
  cou_give_integral: number | string
  cou_give_balance: number | string
  cou_couponProperty: number | string
  cou_use_balance: number | string
  cou_use_amount: number | string
  cou_use_integral: number | string
  cou_dateType: number | string
  cou_startTime: number | string
  cou_endTime: number | string
  cou_startDay: number | string
  cou_endDay: number | string
  cou_donate: number | string
  bindProperty: { goodsList: CouponGoods[] }
  goodsList?: CouponGoods[]
}

/** A goods, or one of its specifications, that a coupon is bound to. */
export interface CouponGoods {
  goodsId: Id
  specId: Id
  goodsName: string
  specificationName?: string
  goodsPrice: number | string
}

export interface IssuedCoupon {
  id: Id
  cmd_verificationCode: string
  cmd_status: number | string
  created_at: number
  cmd_memberreceivetime: number | string
  cmd_memberusetime: number | string
  cmd_activityendtime: number | string
  cmd_type_name: string
  /** Nobody yet for one that was not taken. */
  member?: MemberCard
  coupon: Coupon
}

/** What a giver tells of a coupon is its name, and more or less of its terms. */
export type GivenCoupon = Pick<Coupon, 'id' | 'cou_title'> & Partial<Coupon>

/** What a rule or package gives beside stored value and points, as it is read. */
export interface Gifts {
  coupon?: GivenCoupon[]
  count?: CountPackage[]
  timing?: TimePackage[]
}

/** The same as it is saved. */
export interface GiftData {
  couponData?: GivenCoupon[]
  countData?: CountPackage[]
  TimingData?: TimePackage[]
}

type CouponFilter = { text?: string; type?: Id; property?: Id; status?: Id | Id[]; page?: number; pSize?: number }

export const getList = get<CouponFilter, Paged<Coupon>>('qvcoupon/v1/coupon')
export const getCouponList = get<CouponFilter, Paged<Coupon>>('qvcoupon/v1/coupon/coupon-list')
export const getListData = get('qvcoupon/v1/coupon/lists')
export const getItemData = view<Coupon>('qvcoupon/v1/coupon/view')
export const addData = save<Partial<Coupon>>('qvcoupon/v1/coupon/')
export const setStatus = change<{ ids: Id[]; status: 1 | -1 }>('qvcoupon/v1/coupon/set-status')
export const delData = removeAll('qvcoupon/v1/coupon/alldel')

export const createStatus = post<{ id?: Id }>('qvcoupon/v1/coupon/statu')
export const updateStatus = put<{ id?: Id }>('qvcoupon/v1/coupon/statu')
export const updataData = (record: { id?: Id }) => (Number.parseInt(String(record.id), 10) > 0 ? updateStatus : createStatus)(record)

interface Sending {
  sendCouponsData: Coupon[]
  /** Levels, to all of whose members they are sent. */
  memberGroup: Id[]
  zcrzGroup: unknown[]
  memberList: MemberCard[]
}

/** How many members got something, and how many nothing: they have had as many as they may, or can't use their cards. */
export const send = post<Sending, { sent?: number; left?: number }>('qvcoupon/v1/coupon/send')
export const getSendList = get('qvcoupon/v1/coupon/sendlist')
export const getSendLists = get<{ cardId?: Id; status?: Id; code?: string; couponsType?: Id; page?: number; pSize?: number }, Paged<IssuedCoupon>>('qvcoupon/v1/coupon/sendlists')

/** The times are those between which members got them. */
type IssuedFilter = { text?: string; status?: Id | Id[]; startTime?: Id | null; endTime?: Id | null; currentMemberId?: Id; pageIndex?: number; pSize?: number }
export const couponCheckList = ask<IssuedFilter, Paged<IssuedCoupon>>('qvcoupon/v1/coupon/couponchecklist')
export const inquireCoupon = get<{ check: string }, IssuedCoupon>('qvcoupon/v1/coupon/inquire-coupon')
export const couponCheck = post<{ check: string }>('qvcoupon/v1/coupon/couponcheck')

export const exchangeIntegral = post('qvcoupon/v1/exchange/integral')
export const exchangeBalance = post('qvcoupon/v1/exchange/balance')
export const exchangeMerge = post('qvcoupon/v1/exchange/merge')
export const giveIntegral = post('qvcoupon/v1/exchange/giveintegral')
export const giveBalance = post('qvcoupon/v1/exchange/givebalance')
