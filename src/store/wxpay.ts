import { ask } from './operation.ts'

export const getPayConfig = ask('wxpay/v1/pay/config')
export const inquiryOrder = ask('wxpay/v1/pay/inquire')
