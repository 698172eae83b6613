/*
 * Describes each ranking report as data: where its figures come from, which series its chart line
 * draws, and how a row becomes a name with a figure. Small row mappers are shared by reports whose
 * rows have the same fields. `rankings()` puts the descriptions together under the route names of
 * the reports, using the store's own words for balance and points.
 */
import type { Rank } from '#blocks/report/RankingTable.vue'
import { showMoney, storeUnits } from '#blocks/units.ts'
import * as charts from '#store/commonCharts.ts'
import type { Paged, Reply } from '#store/operation.ts'

/**
 * `Row` is one entry of the ranked list and `Analysis` the object that holds the chart series;
 * both belong to the reply of the same `read`.
 */
interface Ranking<Row, Analysis> {
  title: string
  /**
   * One reply carries both halves of a report. The page of rows is partial and `analysisData`
   * optional, so a reader has to cope with either being absent.
   */
  read: (query: any) => Promise<Reply<Partial<Paged<Row>> & { analysisData?: Analysis }>>
  /**
   * The second element has to be a key of this report's own `analysisData`, such as `addCountData`
   * for `chartsAddCount`.
   */
  line: [name: string, series: keyof Analysis]
  ranking: string
  heads: [name: string, figure: string]
  /**
   * Turns a row into what the table shows, including any money formatting, as `ofBalance` does.
   */
  rank: (row: Row) => Rank
  /** What the total counts, where its name doesn't say it. */
  note?: string
  /** The figures are amounts of money. */
  money?: boolean
  /** Can be asked for a single one of the goods, or for a single way to pay. */
  by?: 'goods' | 'payment'
}

/**
 * Returns its argument unchanged and exists for the types: each call infers `Row` and `Analysis`
 * for one report, so `rank` and the series name are checked against its `read`. The result is
 * widened to `any` so that differing reports fit into one record.
 */
const ranking = <Row, Analysis>(description: Ranking<Row, Analysis>): Ranking<any, any> => description

/**
 * Fits both adding and deducting counts, whose rows have the same fields.
 */
const uses = (row: { mrc_goodsName: string; mrc_count: unknown }) => ({ name: row.mrc_goodsName, figure: row.mrc_count })
/**
 * The total is passed on unconverted, under a heading that gives minutes.
 */
const minutes = (row: { rtd_goods_name: string; rtd_duration_total: unknown }) => ({ name: row.rtd_goods_name, figure: row.rtd_duration_total })
const ofPoints = (row: { pcr_memberName: string; pcr_pointsCount: unknown }) => ({ name: row.pcr_memberName, figure: row.pcr_pointsCount })
/**
 * Unlike the counts and points above, the figure is already formatted money when it reaches the
 * table.
 */
const ofBalance = (row: { mcr_memberName: string; mcr_moneyCount: unknown }) => ({ name: row.mcr_memberName, figure: showMoney(row.mcr_moneyCount) })

/** What the reports with a ranking tell, by the names of their pages. */
export function rankings(): Record<string, Ranking<any, any>> {
  // Read on each call rather than when the module loads, so the texts follow the units that hold
  // at that moment.
  const { balance, points } = storeUnits()
  return {
    chartsAddCount: ranking({
      title: '会员充次报表', read: charts.getChartsAddCountData, line: ['新增计次', 'addCountData'],
      ranking: '充次商品TOP排行榜', heads: ['商品名称', '次数'], rank: uses, by: 'goods',
    }),
    chartsDeductCount: ranking({
      title: '会员扣次报表', read: charts.getChartsDeductCountData, line: ['扣除计次', 'deductCountData'],
      ranking: '扣次商品TOP排行榜', heads: ['商品名称', '次数'], rank: uses, by: 'goods',
    }),
    chartsAddTiming: ranking({
      title: '会员充时报表', read: charts.getChartsAddTimingData, line: ['新增计时', 'addTimingData'],
      ranking: '充时商品TOP排行榜', heads: ['商品名称', '时长（分钟）'], rank: minutes, by: 'goods',
    }),
    chartsDeductTiming: ranking({
      title: '会员扣时报表', read: charts.getChartsDeductTimingData, line: ['扣除计时', 'deductTimingData'],
      ranking: '扣时商品TOP排行榜', heads: ['商品名称', '时长（分钟）'], rank: minutes, by: 'goods',
    }),
    chartsAddIntegral: ranking({
      title: `会员获得${points}报表`, read: charts.getChartsAddIntegralData, line: [`新增${points}`, 'addIntegralData'],
      ranking: `新增${points}TOP排行榜`, heads: ['会员姓名', points], rank: ofPoints,
    }),
    chartsConsumeIntegral: ranking({
      title: `会员${points}消费报表`, read: charts.getChartsConsumeIntegralData, line: [`消费${points}`, 'consumeIntegralData'],
      ranking: `消费${points}TOP排行榜`, heads: ['会员姓名', points], rank: ofPoints,
    }),
    chartsConsumeBalance: ranking({
      title: `会员消费${balance}报表`, read: charts.getChartsConsumeBalanceData, line: [`消费${balance}`, 'consumeBalanceData'],
      ranking: `消费${balance}TOP排行榜`, heads: ['会员姓名', '金额'], rank: ofBalance, money: true,
      note: `含商城价格中的${balance}，未扣除退货`,
    }),
    chartsGiveBalance: ranking({
      title: `赠送会员${balance}报表`, read: charts.getChartsGiveBalanceData, line: [`赠送会员${balance}`, 'giveBalanceData'],
      ranking: `赠送会员${balance}TOP排行榜`, heads: ['会员姓名', '金额'], rank: ofBalance, money: true,
    }),
    chartsRechargeMoney: ranking({
      title: '会员充值报表', read: charts.getChartsRechargeMoneyData, line: ['会员充值', 'rechargeMoney'],
      ranking: '会员充值TOP排行榜', heads: ['会员姓名', '金额'], rank: (row) => ({ name: row.sc_memberName, figure: showMoney(row.sc_realMoneyCount) }), money: true, by: 'payment',
      note: '会员实付的充值金额，不含赠送',
    }),
  }
}
