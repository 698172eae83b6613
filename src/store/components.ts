import type { Goods } from './goodsManage.ts'
import type { MemberDayRule } from './hyryx.ts'
import type { MemberCard } from './memberList.ts'
import { ask, change, get, post, type Fields, type Id, type Paged } from './operation.ts'
import type { Coupon } from './qvCoupon.ts'
import type { Picture } from './upload.ts'

export interface CloudGoods {
  product_name: string
  product_note?: string
  bar_code: string
  /** Whole addresses. */
  product_cover_image?: string
  product_loop_image?: string[]
}

/** What stored value and points may do in one kind of business. A switch is on at 1. */
export interface PayConfig {
  /** Stored value may pay, up to this percentage of the balance. */
  moneyCashSwitch?: Id
  moneyCashRatio?: number | string
  /** Points given for each unit paid from stored value. */
  moneyGivePointSwitch?: Id
  moneyGivePointRatio?: number | string
  /** Points may pay, up to this percentage of the member's points. */
  pointCashSwitch?: Id
  pointCashRatio?: number | string
  /** This many points make one unit of money. */
  pointUseCashSwitch?: Id
  pointUseCashSRatio?: number | string
  /** Points given for each unit consumed. */
  pointSwitch?: Id
  pointRatio?: number | string
  /** The store's points for each unit of money, which other ratios multiply. */
  integralConvert?: number | string
}

export interface PaymentMethod {
  key: string
  name: string
  channel?: string
  iconImage?: Picture
  icon?: string
  fast?: string
  selectStatus?: boolean
}

/** What one method pays of a bill. */
export interface PaymentEntry {
  key: string
  name: string
  channel?: string
  value: number
}

export interface DiscountRule {
  id: Id
  ic_name: string
  /** The percentage that the customer pays. */
  ic_discount_ratio: number | string
  ic_integral_ratio: number | string
}

/** A coupon in a member's hands. */
export interface HeldCoupon {
  id: Id
  cmd_type_name?: string
  /** Its terms: what changes while it is being paid with says nothing of its worth. */
  coupon: Omit<Coupon, 'cou_quantity' | 'cou_sort' | 'cou_status'>
  /** What the goods that it is for cost on this sale. */
  goodsAmount?: number
}

export interface MainCard {
  id?: Id
  useBalance?: number | string
  useIntegral?: number | string
}

export interface Settlement {
  memberInfo?: MemberCard
  discount_rule_config?: DiscountRule[]
  pay_config?: PayConfig
  other_settle_config?: {
    couponList?: HeldCoupon[]
    userInfoList?: { id: Id; pru_name: string }[]
    zfkMainInfo?: MainCard
    hyryxRuleData?: MemberDayRule[]
  }
  payment?: PaymentMethod[]
}

export interface SettlementRequest {
  /** The sale, when it is paid anew: what it holds is there for it. */
  paidAnew?: Id
  member_id: Id
  consumeType: string
  return_param: Fields
}

/** The state of the checkout at the moment of paying, from which the bill is made. */
export interface Snapshot extends Fields {
  /** The sale, when it is paid anew; else 0. */
  buffer_id?: Id
  sc_consumeType: string
  member_id: Id
  return_param: Fields
  sc_handleMoneyCount: number
  sc_realMoneyCount: number
  nowPaymentMethod: PaymentEntry[]
  sc_note: string
  personnel_id: Id
  printInvoiceStatus: boolean
  consumeGivePoint: number
  useDiscountMoney: number
  useMoneyGivePoint: number
  useDiscountPoint: number
  discountRule?: DiscountRule | ''
  sc_rulePaymentCount?: number
  ruleGiveIntegral?: number
  hyryxDiscountValue?: MemberDayRule | ''
  hyryxPaymentCount?: number
  hyryxGiveIntegral?: number
  selectCoupon?: HeldCoupon | ''
  useCouponId?: Id
  sc_couponPaymentCount?: number
  roundingType: string
  sc_rounding_amount: number
  sc_real_payment_cash: number | string
  sc_change_amount: number
  zfkUseMainBalanceStatus?: 0 | 1
  zfkUseMainIntegralStatus?: 0 | 1
}

/** A sale is not prepared or given up any more once it is paid. */
export const ALREADY_PAID = 409
/** What is on the page can't be sold as it stands there, such as at another price. */
export const SALE_CHANGED = 410

/** A code that puts nothing into the cart is known as that of goods, such as sold-out ones. Otherwise it may be a card's. */
export const GOODS_REFUSED = 411
/** There is such a card, and it can't be used: the code isn't that of goods. */
export const CARD_REFUSED = 412

/** What the checkout hands over, and the bill is asked for with. */
export interface PaymentResult {
  /** The stored snapshot. */
  buffer_id: Id
  /** 0 when a later notice to the server completes the payment; 2 for a plug-in's sale paid from another wallet than WeChat's. */
  type: 0 | 1 | 2
  sc_wechatPaymentCount: number
  /** The entry charged by the customer's pay code, or an empty record. */
  nowNeedPayCode: Partial<PaymentEntry>
  sc_invoiceCode: string
}

export interface MemberCheckout {
  memberInfo?: MemberCard
  payment?: PaymentMethod[]
  discountRuleConfig?: DiscountRule
  pay_config?: PayConfig
  couponList?: HeldCoupon[]
}

export interface MemberPayment {
  channelType: string
  channel: string
  realMoneyCount: number
  sc_consumeType: string
  body: string
  return_param: Fields
}

export const getGoodsInfo = get<{ barCode: string }, CloudGoods | undefined>('/api/v1/cloud-goods/get-code-data')
export const cardReader = ask<{ card_number?: string; id?: Id; scenes?: string }, MemberCard>('v3/member/read')
export const getListData = get<{ type?: Id | Id[]; text?: string; page: number; pageSize: number }, Paged<Goods>>('v3/goods/componentgoods')
/** Which of a table's dishes are sold, and how the cashier knows the sale again. */
const ofTable = ['carFoodIds', 'deskName']
export const checkout = ask<SettlementRequest, Settlement>('v3/work/checkout', { extras: ['paidAnew', ...ofTable] })
export const scan = post<{ payKey: string; auth_code: string; total_fee: number; sc_consumeType: string; buffer_id: Id; channelType?: string }, { order_no: string; payKey?: string }>('v3/work/scan')
export const verify = ask<{ payKey: string; order_no: string; channelType?: string }, { is_async_notice?: string; /** The bill, where the server has made it. */ invoice_id?: Id }>('v3/work/verify')
export const buffer = post<Snapshot, { id: Id }>('v3/work/buffer', { extras: ofTable })
/** Closes the charge of a sale that is given up. One that is paid is given up only where that is known. */
export const giveUp = change<{ buffer_id: Id; isKnown?: boolean }>('v3/work/give-up')
export const getListErpData = get('v3/goods/goodserp')
export const checkoutPlugin = ask<SettlementRequest, Settlement>('v3/work/checkout-plugin', { extras: ['paidAnew'] })
export const getGoodsListData = get('v3/goods/goods-lists')
export const getGoodsMobileData = get<{ type?: Id | Id[]; goodsTypeId?: Id; text?: string; page: number; pSize: number }, Paged<Goods>>('v3/goods/goods-mobile-lists')
export const memberCheckoutConfig = ask<{ client: string; sc_consumeType: string }, MemberCheckout>('v3/work/member-checkout-config')
export const memberPay = post<MemberPayment, { config?: Fields; out_trade_no?: string }>('v3/work/member-pay')
export const synchronousRunPay = post<Fields>('v3/work/synchronous-run-pay')
export const getSystemLocal = get('v3/settings/get-mobile-local')
export const electronDebug = change('v3/settings/set-frontend-debug')
