/*
 * Binds the checkout's requests to the functions that settle, charge, book and print. A till
 * prepares a sale, which yields the snapshot id that a scan then charges; while the customer
 * hasn't confirmed, the till keeps asking verify. Scan and verify both try to book as soon as the
 * payment is settled.
 */
import { formatAmount } from '#shared/amount.ts'
import * as components from '#store/components.ts'
import * as invoice from '#store/invoice.ts'
import { reply, serve } from '../http/serve.ts'
import { amount, ids, text, whole } from '../kit/input.ts'
import { refuse } from '../kit/refuse.ts'
import { charge, inquire, settledOrder } from './payOrders.ts'
import { printable } from './receipt.ts'
import { bookCharged, giveUp, offerAtTill, prepareAgain, prepareSale, saleWith } from './sale.ts'
import { bookSelfPaid, paymentParameters, paySelf, selfOffer } from './selfPay.ts'

serve(components.checkout, offerAtTill)
serve(components.checkoutPlugin, offerAtTill)

serve(components.buffer, prepareSale)

serve(components.giveUp, giveUp)

serve(components.scan, ({ payKey, auth_code, total_fee, buffer_id }, context) => {
  const { db, now } = context
  const payCode = text(auth_code, 100) || refuse('请填写付款码')
  const snapshot = whole(buffer_id)
  const wanted = JSON.parse(String(saleWith(snapshot, context).data)).payCode
  const charged = amount(total_fee)
  // Method and amount are compared with the prepared snapshot, so the request alone can't decide
  // what is charged.
  if (!wanted || wanted.key !== payKey || formatAmount(wanted.value) !== charged) refuse('付款金额与结账信息不符')
  // A settled sale skips this, because preparing it would be refused as already paid; a repeated
  // scan is to get its order back instead.
  if (!settledOrder(db, snapshot)) prepareAgain(snapshot, context)
  const order = charge(db, { snapshot, method: wanted.key, amount: charged, payCode, now })
  if (order.state === 'refused') return reply(400, '顾客账户余额不足，支付失败')
  // Does nothing for a pending order.
  bookCharged(order, context)
  const told = { order_no: order.code, payKey: order.method }
  return order.state === 'pending' ? reply(100, '等待顾客确认付款', told) : reply(200, '付款成功', told)
})

serve(components.verify, ({ order_no }, context) => {
  const order = inquire(context.db, text(order_no, 50), context.store)
  const { state } = order
  if (state === 'closed') refuse('该笔付款已关闭，请重新收款')
  if (state === 'pending') return reply(100, '等待顾客确认付款')
  // A promised payment is booked too, as unpaid. The id is missing where the scene opens a card,
  // since that bill comes later.
  return { is_async_notice: state === 'promised' ? 'Y' : 'N', invoice_id: bookCharged(order, context) }
})

serve(invoice.getInvoicePrint, ({ id }, context) => {
  const receipt = printable(context, ids(id)[0]!)
  return receipt.printTemplateData ? receipt : refuse('门店还没有小票打印机')
})

serve(components.memberCheckoutConfig, ({ sc_consumeType }, context) => selfOffer(sc_consumeType, context))

// Without an order there is nothing to charge, and the answer carries the snapshot's id instead.
serve(components.memberPay, (payment, context) => {
  const { snapshot, order } = paySelf(payment, context)
  return order ? { config: paymentParameters(order.code, context.now), out_trade_no: order.code } : reply(100, '无需支付', { buffer_id: snapshot })
})

serve(components.synchronousRunPay, ({ buffer_id }, context) => bookSelfPaid(whole(buffer_id), context))
