/*
 * Answers the member's app when she pays by herself: first with the offer for a scene, then with
 * the parameters that open its payment or, where nothing is left to charge, with code 100 and the
 * snapshot as buffer_id.
 */
import * as components from '#store/components.ts'
import { whole } from '../kit/input.ts'
import { refuse } from '../kit/refuse.ts'
import { reply, serve } from '../http/serve.ts'
import { bookSelfPaid, paymentParameters, paySelf, selfOffer } from './selfPay.ts'

serve(components.memberCheckoutConfig, ({ sc_consumeType }, context) => selfOffer(sc_consumeType, context))

serve(components.memberPay, (payment, context) => {
  const { snapshot, order } = paySelf(payment, context)
  return order ? { config: paymentParameters(order.code, context.now), out_trade_no: order.code } : reply(100, '无需支付', { buffer_id: snapshot })
})

serve(components.synchronousRunPay, ({ buffer_id }, context) => {
  if (!bookSelfPaid(whole(buffer_id), context)) refuse('支付信息不存在')
})
