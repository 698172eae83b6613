import type { CountCard } from './deductCount.ts'
import type { TimeCard } from './deductDuration.ts'
import { change, get, type Fields, type Id, type Paged } from './operation.ts'
import type { Coupon } from './qvCoupon.ts'

export interface Bill {
  id: Id
  sc_invoiceCode: string
  sc_consumeType: string
  sc_consumeTypeName: string
  created_at: number | string
  sc_memberCardNum?: string
  sc_memberName?: string
  sc_handleMoneyCount: number | string
  sc_realMoneyCount: number | string
  sc_return_amount?: number | string
  sc_rulePaymentCount?: number | string
  sc_couponPaymentCount?: number | string
  sc_rounding_amount?: number | string
  /** Stored value, points, bank card. */
  sc_rechargePaymentCount?: number | string
  sc_pointPaymentCount?: number | string
  sc_blankPaymentCount?: number | string
  sc_wechatPaymentCount?: number | string
  sc_alipayPaymentCount?: number | string
  sc_wechatPersonalPaymentCount?: number | string
  sc_alipayPersonalPaymentCount?: number | string
  sc_cashPaymentCount?: number | string
  sc_otherPaymentCount?: number | string
  /** Lists of keys and amounts as JSON text. */
  extend_pay?: string
  qv_pay?: string
  sc_real_payment_cash?: number | string
  sc_change_amount?: number | string
  sc_note?: string
  /** Whose stored value or points paid for a sub card. */
  sc_main_card?: string
  /** Of an order that is delivered; part of what was due. */
  sc_freight?: number | string
  /** Of a bill whose payment has not come in: why not. */
  sc_pay_status_label?: string
  /** Above 0 for a cancelled bill. */
  sc_refund_type?: Id
  sc_refund_type_label?: string
  user?: { username: string }
  hyryx?: { id: Id; hr_discount_amount: number | string }
  consumeInvoiceDetail?: SoldLine[]
  memberRechargeCountDetail?: (CountRecord & { countDetail?: Pick<CountCard, 'mrc_count'> })[]
  rechargeTimeDetail?: (TimeRecord & { timeDetail?: Pick<TimeCard, 'mtr_duration'> })[]
  pointsCountRecord?: PointsChange[]
  moneyCountRecord?: BalanceChange[]
  /** The coupons that it gave. */
  couponActivityRecord?: { coupon?: Coupon; cmd_type_name: string; created_at: number | string }[]
  /** What agents earned by it. */
  marketAmount?: { parentName?: string; pmr_amount: number | string; created_at: number | string }[]
  returnGoodsDetail?: ReturnedLine[]
  /** The bill that this one returns goods of. */
  invoice?: Partial<Bill>
}

export interface SoldLine {
  id: Id
  cid_goo_name: string
  cid_specificationName?: string
  cid_goo_code?: string
  cid_consumeNumber: number | string
  cid_goo_price: number | string
  cid_sellingPrice: number | string
  cid_cost_price?: number | string
  cid_totalPrice: number | string
  /** Above 0 for a part of a goods package. */
  cid_packageId?: Id
  cid_packageName?: string
  cid_packagePrice?: number | string
  /** How many of the goods one package holds. */
  cid_package_number?: number | string
}

export interface ReturnedLine {
  rgd_goods_name: string
  rgd_spe_name?: string
  rgd_return_quantity: number | string
  rgd_selling_price: number | string
  rgd_return_subtotal_price: number | string
  rgd_remarks?: string
}

interface BillMark {
  sc_invoiceCode?: string
  sc_memberName?: string
  sc_memberCardNum?: string
  created_at?: number | string
}

export interface CountRecord extends BillMark {
  mrc_goodsName: string
  mrc_speName?: string
  mrc_count: number | string
  /** 1 completed, otherwise cancelled. */
  mrc_order_status?: Id
  mrc_note?: string
}

export interface TimeRecord extends BillMark {
  rtd_goods_name: string
  rtd_spe_name?: string
  /** Minutes. */
  rtd_duration_total: number | string
  /** 1 completed, otherwise cancelled. */
  rtd_order_status?: Id
  rtd_note?: string
}

export interface PointsChange {
  sc_invoiceCode?: string
  pcr_invoiceCode: string
  pcr_operatingBehavior: string
  pcr_pointsCount: number | string
  /** 1 added, 2 taken off. */
  pcr_pointsCountStatus: Id
  pcr_pointsCountSource?: string
  created_at: number | string
}

export interface BalanceChange {
  sc_invoiceCode?: string
  mcr_invoiceCode: string
  mcr_operatingBehavior: string
  mcr_moneyCount: number | string
  /** 1 added, 2 taken off. */
  mcr_moneyCountStatus: Id
  mcr_moneyCountSource?: string
  created_at: number | string
}

/** A receipt laid out for one printer. */
export interface Receipt {
  brand: string
  pageWidth?: string
  print_params?: Fields & { cp_bluetooth_uuid?: string }
  templet_content?: ReceiptLine[]
}

export interface ReceiptLine {
  /** The printer's operation that prints the line. */
  f: string
  c: string | string[]
  Alignment?: Id
  BTPFont?: Id
}

/** What making a bill gives. */
export interface Printable {
  printTemplateData?: Receipt[]
}

export interface BillFilter {
  sc_consumeType?: string | string[]
  consumePayType?: string
  payStatus?: Id
  searchSerm?: string
  member_id?: Id
  memberText?: string
  userId?: Id
  /** The first and the last moment, in Unix seconds. */
  created_at?: number | string
  updated_at?: number | string
  noMember?: Id
  page: number
  pSize: number
}

export interface CardRecordFilter {
  searchSerm?: string
  goodsText?: string
  member_id?: Id
  memberText?: string
  userId?: Id
  created_at?: number | string
  updated_at?: number | string
  page: number
  pSize: number
}

export const payStatusData = [
  { value: 4, label: '未支付' },
  { value: 1, label: '支付成功' },
  { value: 2, label: '支付失败' },
  { value: 3, label: '退款成功' },
]

export const returnData = [
  { value: 2, text: '余额--退款', rechargeMoney: true },
  { value: 3, text: '现金--退款' },
  { value: 4, text: '微信--退款' },
  { value: 5, text: '支付宝-退款' },
  { value: 6, text: '银行卡-退款' },
  { value: 7, text: '其他--退款' },
]

export const returnStatusData = [{ value: 1, text: '按原路退回' }, ...returnData]

export const getInvoiceList = get<BillFilter, Paged<Bill>>('v3/invoice')
export const getPointInvoiceList = get<BillFilter, Paged<PointsChange>>('v3/invoice/point')
export const getMoneyInvoiceList = get<BillFilter, Paged<BalanceChange>>('v3/invoice/money')
export const getInvoiceView = get<{ id: Id }, Bill | undefined>('v3/invoice/view')
export const addPrefix = change<Record<string, string>>('v3/invoice/addprefix')
export const getPrefixData = get<void, Record<string, string> | undefined>('v3/invoice/prefix')
export const getCountData = get<CardRecordFilter & { recharge_type?: Id | Id[] }, Paged<CountRecord>>('v3/invoice/count')
export const getTimeData = get<CardRecordFilter & { rtd_recharge_type?: Id | Id[] }, Paged<TimeRecord>>('v3/invoice/time')
export const getInvoicePrint = get<{ id: Id }, Printable | undefined>('v3/invoice/print')
