import type { PaymentChannel } from '#store/jwt.ts'

export interface Method {
  key: string
  name: string
  /** The field of a bill that holds what was paid this way. */
  field: string
  /** What the lists of bills call it when they are filtered by it. */
  filter: string
  /** Money that the store takes in with the bill; stored value and points came in earlier. */
  income: boolean
}

/** The ways to pay that the stores have opened, in the order in which the checkout offers them. */
export const methods: Method[] = [
  { key: 'wxPay', name: '微信支付', field: 'sc_wechatPaymentCount', filter: '(刷卡)微信支付', income: true },
  { key: 'aliPay', name: '支付宝支付', field: 'sc_alipayPaymentCount', filter: '(刷卡)支付宝支付', income: true },
  { key: 'cashPay', name: '现金支付', field: 'sc_cashPaymentCount', filter: '现金支付', income: true },
  { key: 'rechargePay', name: '储值支付', field: 'sc_rechargePaymentCount', filter: '储值支付', income: false },
  { key: 'pointPay', name: '积分支付', field: 'sc_pointPaymentCount', filter: '积分支付', income: false },
  { key: 'blankPay', name: '银行卡支付', field: 'sc_blankPaymentCount', filter: '银行卡支付', income: true },
  { key: 'wechatPersonalPay', name: '个人微信支付', field: 'sc_wechatPersonalPaymentCount', filter: '个人微信支付', income: true },
  { key: 'alipayPersonalPay', name: '个人支付宝支付', field: 'sc_alipayPersonalPaymentCount', filter: '个人支付宝支付', income: true },
  { key: 'otherPay', name: '其他支付', field: 'sc_otherPaymentCount', filter: '其他支付', income: true },
]

export const openPayment: PaymentChannel[] = methods.map(({ name, field }) => ({ name, channel: 'local', field }))

/** The slim checkout knows neither stored value nor points; a payment by code is charged to the wallet that the code belongs to. */
export const pluginMethods = [
  { key: 'scanCode', name: '扫码支付', icon: 'qr_code_scanner', fast: 'S' },
  { key: 'cashPay', name: '现金支付', icon: 'payments', fast: 'C' },
  { key: 'blankPay', name: '银行卡支付', icon: 'credit_card', fast: 'B' },
  { key: 'otherPay', name: '其他支付', icon: 'more_horiz', fast: 'O' },
]
