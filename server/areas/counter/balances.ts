/*
 * Changes a member's money or points without selling anything, and keeps the list of fixed
 * amounts. Both changes take the same path: find a usable member, read the amount, check the purse
 * if something is taken, then book it in the ledger. The receipt is made from the booked bill, and
 * left out when the page sends exactly false for printing.
 */
import * as deductMoney from '#store/deductMoney.ts'
import * as deductPoint from '#store/deductPoint.ts'
import * as fixedMoney from '#store/fixedMoney.ts'
import { usableMember } from '../../checkout/customers.ts'
import { checkPurse } from '../../checkout/holds.ts'
import { printable } from '../../checkout/receipt.ts'
import { servePlain } from '../../http/plainRecords.ts'
import { serve } from '../../http/serve.ts'
import { amount, text } from '../../kit/input.ts'
import { refuse } from '../../kit/refuse.ts'

serve(deductMoney.setData, ({ member_id, sc_rechargePaymentCount, sc_note, printInvoiceStatus }, context) => {
  const member = usableMember(context, member_id)
  // An amount of 0 is falsy and so is refused as well.
  const value = amount(sc_rechargePaymentCount) || refuse('请输入正确的金额')
  checkPurse(member, 'money', value, context)
  const { id } = context.ledger.book({ kind: 'deductMoney', member, note: text(sc_note, 500), payments: [{ key: 'rechargePay', value }] })
  return printInvoiceStatus === false ? {} : printable(context, id)
})

serve(deductPoint.setPointsData, ({ member_id, type, pointInput, printInvoiceStatus }, context) => {
  const member = usableMember(context, member_id)
  const points = amount(pointInput) || refuse('请输入正确的积分')
  // Deducting yields false here, which is why ?? is needed: with || each deduction would be
  // refused as if no type were chosen.
  const isGift = { 1: true, 2: false }[text(type)] ?? refuse('请选择增加或扣除')
  if (!isGift) checkPurse(member, 'points', points, context)
  // Points taken away are booked as a negative number: 50 becomes -50.
  const { id } = context.ledger.book(isGift ? { kind: 'addPoints', member, points } : { kind: 'deductPoint', member, points: -points })
  return printInvoiceStatus === false ? {} : printable(context, id)
})

declare module '../../kit/records.ts' {
  interface Kinds {
    fixedAmount: fixedMoney.FixedAmount
  }
}

const fixedAmounts = servePlain({
  kind: 'fixedAmount',
  read: fixedMoney.getItemData, save: fixedMoney.addData, remove: fixedMoney.delData,
  ownByStore: true,
  order: 'fm_order',
  blank: { fm_order: 0 },
  needs: { fm_parameter: '请填写金额' },
  numbers: ['fm_order', 'fm_parameter'],
  // An entry that has a type skips this check; one without must be above 0.
  wrong: ({ fm_type, fm_parameter }) => !fm_type && !(Number(fm_parameter) > 0) && '收款金额必须大于0',
})

// With no type asked for, the list is held to entries whose type is missing or empty, so that
// typed ones don't mix in.
serve(fixedMoney.getListData, (query, context) =>
  fixedAmounts.page(query, { type: 'fm_type' }, context, !text(query.type) && ["coalesce(data ->> 'fm_type', '') = ''"]))
