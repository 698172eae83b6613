export interface PaymentMethod {
  key: string
  /** At the checkout and on receipts. */
  name: string
  /** In lists of bills, which are also filtered by it. */
  listName: string
  /** What the reports call it. */
  report: string
  /** The field of a bill that holds what was paid this way. */
  field: string
  /** Money that the store takes in with the bill; stored value and points came in earlier. */
  income: boolean
}

/** The ways to pay, in the order in which lists and reports offer them. */
export const paymentMethods: PaymentMethod[] = [
  { key: 'rechargePay', name: '储值支付', listName: '储值支付', report: 'balancePay', field: 'sc_rechargePaymentCount', income: false },
  { key: 'pointPay', name: '积分支付', listName: '积分支付', report: 'integralPay', field: 'sc_pointPaymentCount', income: false },
  { key: 'blankPay', name: '银行卡支付', listName: '银行卡支付', report: 'bankPay', field: 'sc_blankPaymentCount', income: true },
  { key: 'wxPay', name: '微信支付', listName: '(刷卡)微信支付', report: 'cardWxPay', field: 'sc_wechatPaymentCount', income: true },
  { key: 'aliPay', name: '支付宝支付', listName: '(刷卡)支付宝支付', report: 'cardAliPay', field: 'sc_alipayPaymentCount', income: true },
  { key: 'wechatPersonalPay', name: '个人微信支付', listName: '个人微信支付', report: 'selfWxPay', field: 'sc_wechatPersonalPaymentCount', income: true },
  { key: 'alipayPersonalPay', name: '个人支付宝支付', listName: '个人支付宝支付', report: 'selfAliPay', field: 'sc_alipayPersonalPaymentCount', income: true },
  { key: 'cashPay', name: '现金支付', listName: '现金支付', report: 'cashPay', field: 'sc_cashPaymentCount', income: true },
  { key: 'otherPay', name: '其他支付', listName: '其他支付', report: 'otherPay', field: 'sc_otherPaymentCount', income: true },
]
