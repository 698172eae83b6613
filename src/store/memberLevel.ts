import type { CountPackage } from './goodsCount.ts'
import type { TimePackage } from './goodsTiming.ts'
import { change, get, getAll, post, remove, save, view, type Id, type Paged } from './operation.ts'
import type { GivenCoupon } from './qvCoupon.ts'
import type { Picture } from './upload.ts'

export interface MemberLevel {
  id: Id
  mcl_level_name: string
  mcl_explanation?: string
  mcl_cover_image?: Id
  coverImage?: Picture
  /** Reached by growth, or sold as a card. */
  mcl_type: 'default' | 'pay'
  mcl_sort: number | string
  mcl_grow_rate: number | string
  mcl_card_price: number | string
  /** 1 for ever, 2 from start to end, 3 for a number of periods (the start) of a kind (the end). */
  mcl_time_type: Id
  mcl_start_time: number | string
  mcl_end_time: number | string
  mcl_gift_point?: number | string
  mcl_gift_money?: number | string
  /** 1 the level of new members, 2 any other. */
  mcl_default: Id
  mcl_quiet_warning_days?: number | string
}

/** Takes stored value or points from the members of a level at set times. */
export interface LevelFee {
  id: Id
  level_id?: Id
  /** 1 once, 2 daily, 3 weekly, 4 monthly, 5 yearly. */
  lsr_cycle: Id
  lsr_week?: Id
  lsr_time: number | string
  /** 1 deducts stored value, 2 points; 3 clears stored value, 4 points. */
  lsr_deduct_type: Id
  lsr_deduct_amount?: number | string
}

export interface LevelExtras {
  bindGiveCoupon: GivenCoupon[]
  bindGiveGoodsCount: CountPackage[]
  bindGiveGoodsTime: TimePackage[]
  serviceRuleData: LevelFee[]
}

export const getData = get<{ text?: string; pageIndex: number; pSize: number }, Paged<MemberLevel>>('v3/level')
export const getItem = view<{ item: MemberLevel } & Partial<LevelExtras>>('v3/level/view')
export const setData = save<Partial<MemberLevel & LevelExtras> & { delIds?: Id[] }>('v3/level/')
export const delData = remove('v3/level/delete')
export const getAllData = getAll<void, Pick<MemberLevel, 'id' | 'mcl_level_name'>>('v3/level/lists')
export const getManagement = get('v3/level/management')
export const setManagement = post('v3/level/setmanagement')
export const delManagement = change('v3/level/delmanagement')
export const setUpgradeData = post('v3/level/setupgrade')
export const delUpgrade = change('v3/level/delupgrade')
export const getUpgrade = get('v3/level/upgrade')
export const getSwitch = get('v3/level/switch')
export const setSwitch = change('v3/level/setswitch')
