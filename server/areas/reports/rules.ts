/*
 * Answers the reports of a store when imported, by registering a handler for each operation. A
 * handler turns the filter into days, describes the rows to count as pieces of SQL, and has
 * sums.ts add them up by day and rank them. Series and axis labels come from the same list of
 * days, so they match by position. The pieces go into the query as they are, so whatever a request
 * sends must be bound through the conditions.
 */
import { sumOf } from '#shared/amount.ts'
import { billKinds, businessKinds } from '#shared/billKinds.ts'
import { paymentMethods } from '#shared/paymentMethods.ts'
import * as charts from '#store/commonCharts.ts'
import type { Operation } from '#store/operation.ts'
import { serve, type Context } from '../../http/serve.ts'
import { text, whole } from '../../kit/input.ts'
import type { Condition } from '../../kit/lists.ts'
import { refuse } from '../../kit/refuse.ts'
import { nameOfKind } from '../../ledger/kinds.ts'
import { daysOf } from './days.ts'
import { incomeOf, memberName, rankingOf, rankTogether, sumsOf, sumsTogether, type Counted, type Ranked } from './sums.ts'

// What came in and went out in this store. Only bills that stand count.

const member = { by: 'members.id', name: memberName }
/** Goods may have been renamed, or deleted for good. */
const goodsOf = (table: string) => ({ by: `${table}.goods`, name: `coalesce((SELECT name FROM goods WHERE id = ${table}.goods), ${table}.name)` })

/** Uses or minutes: 1 topped up singly, 2 with a package, 3 used. */
const cards = (unit: 'count' | 'minute', types: number[]) => ({ goodsId }: { goodsId?: unknown }, { store }: Context): Ranked => ({
  from: 'card_changes JOIN bills ON bills.id = card_changes.bill JOIN cards ON cards.id = card_changes.card',
  at: 'card_changes.at',
  amount: 'abs(card_changes.amount)',
  conditions: [
    ['card_changes.store = ? AND bills.state = 1 AND cards.unit = ?', store, unit],
    ['card_changes.type IN (SELECT value FROM json_each(?))', JSON.stringify(types)],
    whole(goodsId) > 0 && ['cards.goods = ?', whole(goodsId)],
  ],
  ...goodsOf('cards'),
})

/**
 * The condition picks the direction by sign or by the gift flag, and abs then makes the figure
 * positive. Unlike uses and minutes, these amounts are kept in hundredths: -2710 is told as 27.1.
 * The time is that of the change, not of its bill.
 */
const changes = (account: 'money' | 'points', condition: string) => (_: object, { store }: Context): Ranked => ({
  from: 'changes JOIN bills ON bills.id = changes.bill JOIN members ON members.id = changes.member',
  at: 'changes.at',
  amount: 'abs(changes.amount) / 100.0',
  conditions: [['changes.store = ? AND changes.account = ? AND bills.state = 1', store, account], [condition]],
  ...member,
})

/**
 * NoInfer lets the operation alone settle the name of the series and the fields of a row, so a
 * misspelt one doesn't compile.
 */
function serveRanking<Filter extends charts.RankingFilter, Row, Series extends string>(
  operation: Operation<Filter, charts.Report<Row, Series>>, series: NoInfer<Series>,
  counted: (filter: Filter, context: Context) => Ranked, shown: (name: string, sum: number) => NoInfer<Row>,
) {
  // The answer is typed as any because TypeScript can't tie the computed key to Series; the
  // signature above does the checking.
  serve<Filter, any>(operation, (filter, context) => {
    const days = daysOf(filter)
    const source = counted(filter, context)
    // Sums and ranking share one source, so they tell of the same rows. The total is taken from
    // the days and therefore covers everybody, not just the page shown.
    const sums = sumsOf(context.db, days, source)
    const { list, page } = rankingOf(context.db, days, source, filter)
    return {
      analysisData: { totalData: [{ title: '合计', amount: sumOf(sums) }], xAxisData: days.map(({ label }) => label), [series]: sums },
      list: list.map(({ name, sum }) => shown(name, sum)),
      page,
    }
  })
}

/**
 * These four name the two fields of a row as the report in question has them, the name before the
 * figure.
 */
const uses = (mrc_goodsName: string, mrc_count: number) => ({ mrc_goodsName, mrc_count })
const minutes = (rtd_goods_name: string, rtd_duration_total: number) => ({ rtd_goods_name, rtd_duration_total })
const points = (pcr_memberName: string, pcr_pointsCount: number) => ({ pcr_memberName, pcr_pointsCount })
const money = (mcr_memberName: string, mcr_moneyCount: number) => ({ mcr_memberName, mcr_moneyCount })

// Single top-ups and packages count together: 5 uses bought singly and 3 in a package make 8.
serveRanking(charts.getChartsAddCountData, 'addCountData', cards('count', [1, 2]), uses)
serveRanking(charts.getChartsDeductCountData, 'deductCountData', cards('count', [3]), uses)
serveRanking(charts.getChartsAddTimingData, 'addTimingData', cards('minute', [1, 2]), minutes)
serveRanking(charts.getChartsDeductTimingData, 'deductTimingData', cards('minute', [3]), minutes)
serveRanking(charts.getChartsAddIntegralData, 'addIntegralData', changes('points', 'changes.amount > 0'), points)
serveRanking(charts.getChartsConsumeIntegralData, 'consumeIntegralData', changes('points', 'changes.amount < 0'), points)
serveRanking(charts.getChartsConsumeBalanceData, 'consumeBalanceData', changes('money', 'changes.amount < 0'), money)
// What was given goes by its flag: a recharge of 300 with 30 on top counts as 30.
serveRanking(charts.getChartsGiveBalanceData, 'giveBalanceData', changes('money', 'changes.gift = 1'), money)

/** The way to pay that is asked for, if not all are. */
function wayOf(payType: unknown) {
  // No type at all means every way. Pages send the report name of a method, while payments are
  // stored under its key, so the method has to be looked up; an unknown name is refused rather
  // than answered with zeros.
  const wanted = text(payType, 50) || 'noLimit'
  return wanted === 'noLimit' ? undefined : paymentMethods.find(({ report }) => report === wanted) ?? refuse('没有这种收款类型')
}

/** What was received for bills, of all kinds or of one, in all or in one way. */
function received(payType: unknown, { store }: Context, kind?: string): Counted {
  const way = wayOf(payType)
  const standing: Counted['conditions'] = [['bills.store = ? AND bills.state = 1', store], kind && ['bills.kind = ?', kind]]
  // A bill may be paid in several ways. For one way its payments are joined and only that share
  // counts: 100 of a recharge of 300 paid with 100 in cash. For all ways the bill's own sum is
  // read without the join, which would repeat it for each payment.
  return way
    ? { from: 'bills JOIN payments ON payments.document = bills.id', at: 'bills.at', amount: 'payments.amount / 100.0', conditions: [...standing, ['payments.method = ?', way.key]] }
    : { from: 'bills', at: 'bills.at', amount: 'bills.real / 100.0', conditions: standing }
}

serve(charts.getChartsServiceData, (filter, context) => {
  const days = daysOf(filter)
  // The fixed kinds are asked for one by one, so a kind without bills still has its series of
  // zeros.
  const lines = businessKinds.map((kind) => [kind, sumsOf(context.db, days, received(filter.payType, context, kind))] as const)
  const series = Object.fromEntries(lines) as Record<typeof businessKinds[number], number[]>
  // Finds the kinds beyond the fixed ones. The name stays the bare kind until it has been checked
  // against the series, and gets its title after that. The large page size is there to have the
  // kinds on one page. Sums of 0 or less are dropped below, as with returns at -8.
  const { list } = rankingOf(context.db, days, { ...received(filter.payType, context), by: 'bills.kind', name: 'bills.kind' }, { pSize: 1000 })
  return {
    payData: [
      { title: '收入', amount: sumOf(sumsOf(context.db, days, incomeOf(context.store, wayOf(filter.payType)))) },
      ...lines.map(([kind, sums]) => ({ title: billKinds[kind], amount: sumOf(sums) })),
      // Not every store has others.
      ...list.filter(({ name, sum }) => sum > 0 && !(name in series)).map(({ name, sum }) => ({ title: nameOfKind(name), amount: sum })),
    ],
    xAxisData: days.map(({ label }) => label),
    ...series,
  }
})

serve(charts.getChartsRechargeMoneyData, (filter, context) => {
  const { db } = context
  const days = daysOf(filter)
  const source = received(filter.payType, context, 'rechargeMoney')
  const sums = sumsOf(db, days, source)
  // Members are joined for the ranking alone. The join drops bills without a member, which the
  // sums by day still count. The new from must come after the spread source to replace its own.
  const { list, page } = rankingOf(db, days, { ...source, ...member, from: `${source.from} JOIN members ON members.id = bills.member` }, filter)
  return {
    analysisData: { payData: [{ title: '合计', amount: sumOf(sums) }], xAxisData: days.map(({ label }) => label), rechargeMoney: sums },
    list: list.map(({ name, sum }) => ({ sc_memberName: name, sc_realMoneyCount: sum })),
    page,
  }
})

serve(charts.getChartsGoodsData, (filter, context) => {
  const { db, store } = context
  const days = daysOf(filter)
  // Returns are left out, so goods brought back don't lower what was sold: 3 sold for 24 stay so
  // when one is returned for 8.
  const sold = {
    from: 'bills JOIN lines ON lines.document = bills.id', at: 'bills.at',
    conditions: [[`bills.store = ? AND bills.state = 1 AND bills.kind <> 'returnGoods'`, store]] satisfies Condition[],
    ...goodsOf('lines'),
  }
  // The order matters: the sums, the rankings and the two page queries below are matched to these
  // by position.
  const totals = ['lines.total / 100.0', 'lines.quantity / 100.0'] as const
  // What a purchase costs after its discount, whether paid yet or not: 40 due less 4 are 36.
  const bought: Counted = {
    from: 'documents', at: 'documents.at', amount: '(due - rule_discount) / 100.0',
    conditions: [[`documents.store = ? AND documents.kind = 'erpIn'`, store]],
  }
  const [amounts, quantities] = sumsTogether(db, days, sold, totals)
  const purchases = sumsOf(db, days, bought)
  // Both rankings come from one reading of the rows, but each is sorted and paged by itself.
  const [byAmount, byQuantity] = rankTogether(db, days, sold, totals, [
    { page: filter.pageAmount, pSize: filter.pSizeAmount },
    { page: filter.pageQuantity, pSize: filter.pSizeQuantity },
  ])
  return {
    analysisData: {
      totalData: [{ title: '消费金额', amount: sumOf(amounts) }, { title: '消费数量', amount: sumOf(quantities) }, { title: '进货金额', amount: sumOf(purchases) }],
      xAxisData: days.map(({ label }) => label),
      goodsPriceData: amounts, goodsQuantityData: quantities, inGoodsPriceData: purchases,
    },
    listQuantity: byQuantity.list.map(({ name, sum }) => ({ cid_goo_name: name, cid_consumeNumber: sum })),
    pageQuantity: byQuantity.page,
    listAmount: byAmount.list.map(({ name, sum }) => ({ cid_goo_name: name, cid_totalPrice: sum })),
    pageAmount: byAmount.page,
  }
})
