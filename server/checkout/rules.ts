import * as addCount from '#store/addCount.ts'
import * as addDuration from '#store/addDuration.ts'
import * as addGroupCount from '#store/addGroupCount.ts'
import * as addGroupDuration from '#store/addGroupDuration.ts'
import * as commonConsume from '#store/commonConsume.ts'
import * as components from '#store/components.ts'
import * as invoice from '#store/invoice.ts'
import * as deductDuration from '#store/deductDuration.ts'
import type { Operation } from '#store/operation.ts'
import * as quickConsume from '#store/quickConsume.ts'
import * as rechargeMoney from '#store/rechargeMoney.ts'
import * as serviceOilconsume from '#store/serviceOilconsume.ts'
import { amount, ids, text, whole } from '../kit/input.ts'
import { refuse } from '../kit/refuse.ts'
import { reply, serve } from '../http/serve.ts'
import { charge, inquire } from './payOrders.ts'
import { printable } from './receipt.ts'
import { bookSale, prepareSale, settlementOf } from './sale.ts'
import { bookSelfPaid } from './selfPay.ts'

serve(components.checkout, (request, context) => settlementOf(context, request))
serve(components.checkoutPlugin, (request, context) => settlementOf(context, request))

serve(components.buffer, prepareSale)

serve(components.scan, ({ payKey, auth_code, total_fee, buffer_id }, { db, store, now }) => {
  const payCode = text(auth_code, 100) || refuse('请填写付款码')
  const snapshot = whole(buffer_id)
  const row = db.sql.get`SELECT data FROM snapshots WHERE id = ${snapshot} AND store = ${store}` ?? refuse('结账信息不存在，请重新结账')
  const wanted = JSON.parse(String(row.data)).payCode
  const charged = amount(total_fee)
  if (!wanted || wanted.key !== payKey || Math.round(wanted.value * 100) !== charged) refuse('付款金额与结账信息不符')
  const order = charge(db, { snapshot, method: wanted.key, amount: charged, payCode, now })
  if (order.state === 'refused') return reply(400, '顾客账户余额不足，支付失败')
  const told = { order_no: order.code, payKey: order.method }
  return order.state === 'pending' ? reply(100, '等待顾客确认付款', told) : reply(200, '付款成功', told)
})

serve(components.verify, ({ order_no }, context) => {
  const { state, snapshot } = inquire(context.db, text(order_no, 50), context.store)
  if (state === 'closed') refuse('该笔付款已关闭，请重新收款')
  if (state === 'pending') return reply(100, '等待顾客确认付款')
  bookSelfPaid(snapshot, context)
  return { is_async_notice: state === 'promised' ? 'Y' : 'N' }
})

for (const [scene, operation] of [
  ['consume', commonConsume.addinvoice],
  ['addCount', addCount.addinvoice],
  ['addDuration', addDuration.addinvoice],
  ['addDuration', deductDuration.addinvoiced],
  ['addGroupCount', addGroupCount.addinvoice],
  ['addGroupDuration', addGroupDuration.addinvoice],
  ['oilConsume', serviceOilconsume.quickSetData],
  ['quickConsume', quickConsume.quickSetData],
  ['rechargeMoney', rechargeMoney.setData],
] as const) serve(operation as Operation<components.PaymentResult, invoice.Printable>, (result, context) => bookSale(context, result, scene))

serve(invoice.getInvoicePrint, ({ id }, context) => printable(context, ids(id)[0]!))
