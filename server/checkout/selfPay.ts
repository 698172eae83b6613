import { randomBytes } from 'node:crypto'
import { formatAmount } from '#shared/amount.ts'
import { openCheckout, snapshotOf } from '#shared/checkout.ts'
import type { MemberPayment } from '#store/components.ts'
import type { Context } from '../http/serve.ts'
import { text } from '../kit/input.ts'
import { refuse } from '../kit/refuse.ts'
import { patience } from './holds.ts'
import { charge, inApp } from './payOrders.ts'
import { bookSale, prepareSale, settlementOf } from './sale.ts'

// A member who pays by herself holds the account that is signed in. Nobody at the counter asks for her bill.

/** What she has begun to pay and not finished: it is the same sale when she begins again. */
function unfinished(scene: unknown, { db, session, now }: Context) {
  const { id } = db.sql.get`SELECT max(id) id FROM snapshots WHERE session = ${session} AND scene = ${text(scene)} AND at > ${now - patience}
    AND data ->> '$.chosen.return_param.selfPaid' AND NOT EXISTS (SELECT 1 FROM documents WHERE snapshot = snapshots.id)`!
  return Number(id)
}

export function selfOffer(scene: string, context: Context) {
  const offer = settlementOf(context, { member_id: context.account.member ?? 0, consumeType: scene, return_param: {}, paidAnew: unfinished(scene, context) })
  return {
    memberInfo: offer.memberInfo,
    pay_config: offer.pay_config,
    discountRuleConfig: offer.discount_rule_config?.[0],
    couponList: offer.other_settle_config?.couponList,
    payment: [{ key: 'wxPay', channel: 'wxpay', name: '微信支付', icon: '/api/files/pay-wxPay.svg' }],
  }
}

/** Prepares her bill. What stored value and points leave of it is charged in the app that she pays with. */
export function paySelf({ sc_consumeType: scene, channel, realMoneyCount, return_param: wanted }: MemberPayment, context: Context) {
  const { db, now, account } = context
  const rest = formatAmount(realMoneyCount)
  const paid = { rechargePay: wanted?.useDiscountMoney, pointPay: wanted?.sc_pointPaymentCount, wxPay: rest }
  const { id: snapshot } = prepareSale({
    ...snapshotOf(openCheckout({ scene, amount: formatAmount(wanted?.sc_handleMoneyCount), member: account.member ?? 0, payload: { ...wanted, selfPaid: true } })),
    buffer_id: unfinished(scene, context),
    printInvoiceStatus: false,
    discountRule: selfOffer(scene, context).discountRuleConfig,
    useCouponId: Number(wanted?.useCouponId) || 0,
    useDiscountPoint: formatAmount(wanted?.useDiscountPoint),
    nowPaymentMethod: Object.entries(paid).flatMap(([key, amount]) => formatAmount(amount) ? [{ key, name: key, value: formatAmount(amount) }] : []),
  }, context)
  if (!rest) return { snapshot }
  if (channel !== 'wxPay') refuse('请选择支付方式')
  return { snapshot, order: charge(db, { snapshot, method: channel, amount: rest, payCode: inApp, now }) }
}

/** What the member's app opens its payment with. */
export const paymentParameters = (order: string, now: number) =>
  ({ timeStamp: String(now), nonceStr: randomBytes(16).toString('hex'), package: `prepay_id=${order}`, signType: 'RSA' })

/** Makes the bill where nothing was left to charge. */
export function bookSelfPaid(snapshot: number, context: Context) {
  const row = context.db.sql.get`SELECT scene FROM snapshots WHERE id = ${snapshot} AND data ->> '$.chosen.return_param.selfPaid'` ?? refuse('支付信息不存在')
  bookSale(context, { buffer_id: snapshot }, String(row.scene))
}
