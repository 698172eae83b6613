// What the lists of bills and of changes say, for one member or for all.
import { billKinds } from '#shared/billKinds.ts'
import { paymentMethods } from '#shared/paymentMethods.ts'
import type { RecordText } from '#blocks/list.ts'
import { formatTime } from '#blocks/time.ts'
import { showMoney } from '#blocks/units.ts'
import { payStatusData, type BalanceChange, type Bill, type PointsChange } from '#store/invoice.ts'

/** What bills can be filtered by. */
export const billChoices = {
  consumePayType: { label: '请选择收款类型', options: paymentMethods.map(({ listName }) => ({ value: listName, label: listName })) },
  sc_consumeType: { label: '请选择消费方式', options: Object.entries(billKinds).map(([value, label]) => ({ value, label })) },
  payStatus: { label: '选择支付状态', options: payStatusData },
}

/**
 * The figure depends on the kind: deductCount shows none, deductMoney shows the stored value that
 * was taken, and other kinds show sc_realMoneyCount. A refund type above 0 replaces the payment
 * status with 已撤单.
 */
export function billText(bill: Bill): RecordText {
  const { sc_consumeType: kind } = bill
  return {
    heading: bill.sc_consumeTypeName,
    lines: [['', formatTime(bill.created_at, 'YYYY-MM-DD HH:mm')], ['', bill.sc_invoiceCode]],
    figure: kind === 'deductCount' ? '' : showMoney(kind === 'deductMoney' ? bill.sc_rechargePaymentCount : bill.sc_realMoneyCount),
    state: [Number(bill.sc_refund_type) > 0 ? '已撤单' : bill.sc_pay_status_label, 'negative'],
  }
}

/**
 * The number in sc_invoiceCode goes first; the change's own mcr_invoiceCode stands in when that is
 * empty.
 */
export const balanceText = (change: BalanceChange) =>
  changeText(change.sc_invoiceCode || change.mcr_invoiceCode, change.mcr_operatingBehavior, change.mcr_moneyCountStatus, change.mcr_moneyCount, change.created_at)

/**
 * Points take the same path as the balance but have fields of their own, so a change to changeText
 * shows in both lists.
 */
export const pointsText = (change: PointsChange) =>
  changeText(change.sc_invoiceCode || change.pcr_invoiceCode, change.pcr_operatingBehavior, change.pcr_pointsCountStatus, change.pcr_pointsCount, change.created_at)

/**
 * Status 1, as a number or a string, means added; any other value is shown as taken away. The
 * amount is not formatted and follows the sign as it comes: 5 reads "+ 5" or "-5".
 */
function changeText(bill: string, behavior: string, status: unknown, amount: unknown, at: unknown): RecordText {
  const added = Number(status) === 1
  return {
    heading: behavior,
    lines: [['', formatTime(at, 'YYYY-MM-DD HH:mm')], ['', bill]],
    figure: `${added ? '+ ' : '-'}${amount}`,
    color: added ? 'positive' : 'negative',
  }
}
