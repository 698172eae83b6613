import { paymentMethods } from '#shared/paymentMethods.ts'
import type { PaymentChannel } from '#store/jwt.ts'

const usual = ['wxPay', 'aliPay', 'cashPay']

/** The ways to pay that the stores have opened, in the order in which the checkout offers them. */
export const methods = [
  ...paymentMethods.filter(({ key }) => usual.includes(key)),
  ...paymentMethods.filter(({ key }) => !usual.includes(key)),
]

export const openPayment: PaymentChannel[] = methods.map(({ name, field }) => ({ name, channel: 'local', field }))

/** The slim checkout knows neither stored value nor points; a payment by code is charged to the wallet that the code belongs to. */
export const pluginMethods = [
  { key: 'scanCode', name: '扫码支付', icon: 'qr_code_scanner', fast: 'S' },
  { key: 'cashPay', name: '现金支付', icon: 'payments', fast: 'C' },
  { key: 'blankPay', name: '银行卡支付', icon: 'credit_card', fast: 'B' },
  { key: 'otherPay', name: '其他支付', icon: 'more_horiz', fast: 'O' },
]
