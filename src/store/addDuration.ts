import type { PaymentResult } from './components.ts'
import type { Printable } from './invoice.ts'
import { change, editing, getAll, post, save, type Edited, type Id } from './operation.ts'

/** Minutes of one service to be added to a member's card. */
export interface TimeLine {
  id?: Id
  rtb_recharge_type: Id
  rtb_member_id: Id
  rtb_goods_id: Id
  rtb_goods_name: string
  /** 0 for goods without specifications. */
  rtb_spe_id: Id
  rtb_spe_name?: string
  rtb_selling_price: number | string
  rtb_subtotal_price: number | string
  /** 1 minutes as typed, 2 worked out from a number of units. */
  rtb_duration_type: Id
  rtb_duration_total: number | string
  rtb_time_compute_model: Id
  rtb_time_compute_number: number | string
  /** 1 for ever, 2 for a number of periods (the start) of a kind (the end), 3 until a moment (the end). */
  rtb_expiry_time_type: Id
  rtb_time_rule_start: number | string
  rtb_time_rule_end: number | string
}

export const timeLimitData = [
  { label: '分', value: '7' },
  { label: '时', value: '6' },
  { label: '日', value: '5' },
  { label: '周', value: '4' },
  { label: '月', value: '3' },
]

export const timeType = [
  { label: '自定义时长', value: '1' },
  { label: '时效计算器', value: '2' },
]

export const limitOptions = [
  { label: '永久有效', value: '1' },
  { label: '相对时间', value: '2' },
  { label: '固定时间', value: '3' },
]

export const getListData = getAll<{ mId: Id }, TimeLine>('v3/add-duration')
export const addShoppingCart = save<{ id?: Id; mId: Id; goodsData: TimeLine[] }>('v3/add-duration/')
export const delList = change<{ type: Id; id: Id }>('v3/add-duration/allput')
export const putnumber = change<{ shoppingCartProductInfo: TimeLine | Edited<TimeLine> }>('v3/add-duration/putnumber', editing)
export const addinvoice = post<PaymentResult, Printable>('v3/add-duration/addinvoice')
