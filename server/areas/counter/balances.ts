import * as deductMoney from '#store/deductMoney.ts'
import * as deductPoint from '#store/deductPoint.ts'
import { amount, text } from '../../kit/input.ts'
import { printable } from '../../checkout/receipt.ts'
import { checkPurse } from '../../checkout/holds.ts'
import { refuse } from '../../kit/refuse.ts'
import { serve } from '../../http/serve.ts'
import { usableMember } from '../members/members.ts'

serve(deductMoney.setData, ({ member_id, sc_rechargePaymentCount, sc_note, printInvoiceStatus }, context) => {
  const member = usableMember(context, member_id)
  const value = amount(sc_rechargePaymentCount) / 100 || refuse('请输入正确的金额')
  checkPurse(member, 'money', value, context)
  const { id } = context.ledger.book({ kind: 'deductMoney', member, note: text(sc_note, 500), payments: [{ key: 'rechargePay', value }] })
  return printInvoiceStatus === false ? {} : printable(context, id)
})

serve(deductPoint.setPointsData, ({ member_id, type, pointInput, printInvoiceStatus }, context) => {
  const member = usableMember(context, member_id)
  const points = amount(pointInput) / 100 || refuse('请输入正确的积分')
  const isGift = { 1: true, 2: false }[text(type)] ?? refuse('请选择增加或扣除')
  if (!isGift) checkPurse(member, 'points', points, context)
  const { id } = context.ledger.book(isGift ? { kind: 'addPoints', member, points } : { kind: 'deductPoint', member, points: -points })
  return printInvoiceStatus === false ? {} : printable(context, id)
})
