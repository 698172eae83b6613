import type {
  DiscountRule, HeldCoupon, MainCard, PayConfig, PaymentEntry, PaymentMethod, Snapshot,
} from '#store/components.ts'
import type { MemberDayRule } from '#store/hyryx.ts'
import type { StoreBaseConfig } from '#store/jwt.ts'
import type { MemberCard } from '#store/memberList.ts'
import type { Fields, Id } from '#store/operation.ts'
import { formatAmount } from './amount.ts'

export interface Sale {
  /** Tells the server which settings the settlement has. */
  scene: string
  amount: number | string
  member?: Id
  /** Her name, while she is no member yet. */
  customer?: string
  payload?: Fields
}

/** The cashier's checkout, or the smaller one for what plug-ins sell. */
export type Kind = 'cashier' | 'plugin'
export type OfferedMethod = PaymentMethod & { show_status: boolean }
export type Checkout = ReturnType<typeof openCheckout>
/** Takes the checkout a step further, or gives the reason why not. The checkout shows that, too, unless a dialog does. */
export type Step = (next: (now: Checkout) => Checkout, isDialog?: boolean) => string | undefined

/** What a sale costs in stored value and points beside the money, as the prices of a mall do. */
export const otherCosts = ({ usePointsExchangeMoney, usePointsExchangePoint }: Fields) =>
  ({ money: formatAmount(usePointsExchangeMoney), points: formatAmount(usePointsExchangePoint) })

/** Charged by the customer's pay code, like every method of the channel qvpay. */
const payCodeKeys: Record<Kind, string[]> = { cashier: ['aliPay', 'wxPay'], plugin: ['scanCode'] }

/** The whole record is sent to the server, so its names and first values are the server's, unused ones included. */
export function openCheckout(sale: Sale, storeBaseConfig: StoreBaseConfig = {}, kind: Kind = 'cashier') {
  const { scene, amount, member = 0, payload = {} } = sale
  return {
    printInvoiceStatus: true,
    checkoutPopupStatus: true,
    paymentMethodData: [] as OfferedMethod[],
    nowPaymentMethod: [] as PaymentEntry[],
    pay_config: {} as PayConfig,
    discount_rule_config: [] as DiscountRule[],
    memberInfo: {} as Partial<MemberCard>,
    remarksIndex: '',
    couponIndex: '',
    sc_consumeType: scene,
    member_id: Number.parseInt(String(member), 10) || 0,
    sc_memberCardNum: '',
    sc_memberName: '',
    sc_getPoint: 0,
    sc_handleMoneyCount: formatAmount(amount),
    sc_realMoneyCount: formatAmount(amount),
    sc_note: '',
    sc_payStatus: 2,
    personnel_id: '' as Id,
    userInfoList: [] as { id: Id; pru_name: string }[],
    useDiscountPoint: 0,
    consumeGivePoint: 0,
    useDiscountMoney: 0,
    useMoneyGivePoint: 0,
    totalAvailableAmount: 0,
    sc_pay_status: 0,
    defaultNeedPayCode: payCodeKeys[kind],
    nowNeedPayCode: {},
    payCodeDialogStatus: false,
    return_param: payload,
    buffer_id: 0,
    sc_wechatPaymentCount: 0,
    discountRule: '' as DiscountRule | '',
    sc_rulePaymentCount: 0,
    ruleGiveIntegral: 0,
    sc_invoiceCode: '',
    couponList: [] as HeldCoupon[],
    selectCoupon: '' as HeldCoupon | '',
    useCouponId: 0 as Id,
    sc_couponPaymentCount: 0,
    // Neither "none" nor "yuan": this is what the server knows as "not rounded yet".
    roundingType: 'yaun',
    sc_rounding_amount: 0,
    sc_real_payment_cash: 0,
    sc_change_amount: 0,
    cashPayDialog: false,
    zfkUseMainBalanceStatus: 0 as 0 | 1,
    zfkUseMainIntegralStatus: 0 as 0 | 1,
    zfkMainInfo: {} as MainCard,
    changeRealPriceDialog: false,
    currentRealPrice: 0,
    hyryxRuleData: [] as MemberDayRule[],
    hyryxPaymentCount: 0,
    hyryxDiscountValue: '' as MemberDayRule | '',
    hyryxGiveIntegral: 0,
    storeBaseConfig,
    currentChannelPayCode: '',
  }
}

const unknownToPlugins: (keyof Checkout)[] = [
  'totalAvailableAmount', 'sc_rulePaymentCount', 'sc_couponPaymentCount', 'zfkUseMainBalanceStatus',
  'zfkUseMainIntegralStatus', 'zfkMainInfo', 'hyryxRuleData', 'hyryxPaymentCount', 'hyryxDiscountValue',
  'hyryxGiveIntegral', 'storeBaseConfig', 'currentChannelPayCode',
]

/** The record as the server stores it. */
export function snapshotOf(checkout: Checkout, kind: Kind = 'cashier'): Snapshot {
  const snapshot: Snapshot = {
    ...checkout,
    paymentMethodData: checkout.paymentMethodData.map((method) => {
      const entry = checkout.nowPaymentMethod.find(({ key }) => key === method.key)
      return { ...method, selectStatus: Boolean(entry), value: entry?.value }
    }),
  }
  if (kind === 'plugin') for (const field of unknownToPlugins) delete snapshot[field]
  return snapshot
}
