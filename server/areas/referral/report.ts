/*
 * Works out the figures of the referral chart: five sums for each day, their totals, and two
 * rankings of goods by quantity and by amount. All rest on orders of kind wxmall that have earned
 * somebody something, except the two sums of withdrawals. Conditions are put together as pieces of
 * SQL, and the same source of order lines serves both the sums and the rankings, so they agree on
 * what was sold.
 */
import { sumOf } from '#shared/amount.ts'
import { getFxzxchartsData } from '#store/fxzx.ts'
import { serve } from '../../http/serve.ts'
import { daysOf } from '../reports/days.ts'
import { rankTogether, sumsOf, sumsTogether, type Counted } from '../reports/sums.ts'

/** What was earned by an order, or by a line of it, whatever store it is of. */
const earned = (amount: string, by: string) => `(SELECT total(${amount}) FROM earnings WHERE earnings.document = documents.id AND ${by} AND scheme = 'fxzx' AND earnings.state > 0)`
/**
 * In SQLite a CROSS JOIN keeps the order as written, so stores are gone through first and the
 * documents of each are then looked up.
 */
const orders = 'stores CROSS JOIN documents ON documents.store = stores.id'
/**
 * Adding up a 1 for each earning gives their number, so this asks for at least one. By default any
 * earning of the order will do; given a line, it must be one of that line.
 */
const withEarnings = (by = 'true'): Counted['conditions'] => [[`documents.kind = 'wxmall' AND ${earned('1', by)} > 0`]]
/** What was credited by an order stays when it is cancelled; the order counts no longer. */
const stands = 'documents.state = 1'

serve(getFxzxchartsData, ({ startTime, endTime, ...pages }, { db }) => {
  const days = daysOf({ startTime, endTime })
  const line = 'earnings.line = lines.id'
  // Goes by lines, not orders: where one of two lines earned something, the order counts once, but
  // only that line's total enters the amounts.
  const sold = { from: `${orders} JOIN lines ON lines.document = documents.id`, at: 'documents.at', conditions: withEarnings(line) }
  const orderQuantity = sumsOf(db, days, { from: orders, at: 'documents.at', amount: '1', conditions: [...withEarnings(), [stands]] })
  // Both sums run over the same rows, so a cancelled order can't be left out by a condition: its
  // earnings still count. Its line totals are set to 0 instead. Dividing by 100.0 avoids
  // whole-number division, so 150 becomes 1.5.
  const [orderAmount, fxzxAmount] = sumsTogether(db, days, sold, [`iif(${stands}, lines.total, 0) / 100.0`, `${earned('amount', line)} / 100`])
  // What was paid falls on the day it ended, what is still open (states 1 and 2) on the day it was
  // asked for.
  const withdrawn = (at: string, states: string) => sumsOf(db, days, { from: 'withdrawals', at, amount: 'amount / 100.0', conditions: [[`scheme = 'fxzx' AND state IN (${states})`]] })
  const [fxzxTakeAmount, fxzxWaitTakeAmount] = [withdrawn('ended', '3'), withdrawn('asked', '1, 2')]
  // Here cancelled orders are left out altogether. Goods are grouped by id under their present
  // name, or under the name on the line if they no longer exist. Each ranking turns its own pages.
  const [quantities, amounts] = rankTogether(
    db, days, { ...sold, conditions: [...sold.conditions, [stands]], by: 'lines.goods', name: 'coalesce((SELECT name FROM goods WHERE id = lines.goods), lines.name)' },
    ['lines.quantity / 100.0', 'lines.total / 100.0'],
    [{ page: pages.pageQuantity, pSize: pages.pSizeQuantity }, { page: pages.pageAmount, pSize: pages.pSizeAmount }],
  )
  return {
    analysisData: {
      fxzxData: Object.entries({ 分销订单数: orderQuantity, 分销订单交易金额: orderAmount, 分销金额: fxzxAmount, 已提现金额: fxzxTakeAmount, 提现申请中: fxzxWaitTakeAmount })
        .map(([title, sums]) => ({ title, value: sumOf(sums) })),
      xAxisData: days.map(({ label }) => label), orderQuantity, orderAmount, fxzxAmount, fxzxTakeAmount, fxzxWaitTakeAmount,
    },
    listQuantity: quantities.list.map(({ name, sum }) => ({ fgr_name: name, fgr_quantity: sum })), pageQuantity: quantities.page,
    listAmount: amounts.list.map(({ name, sum }) => ({ fgr_name: name, fgr_total_amount: sum })), pageAmount: amounts.page,
  }
})
