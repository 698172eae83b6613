/*
 * Fetches the figures behind the charts and rankings. The typed requests send a period, mostly
 * with a page of the ranking, and describe the reply by combining generic shapes: Analysis names
 * the figures and the series, Report adds the ranking rows, and the Rank types say what a row
 * holds. The keys given as type arguments must be those of the reply, since nothing here renames
 * them.
 */
import { ask, type Id, type Paged } from './operation.ts'

export interface Figure {
  title: string
  amount: number | string
}

/** The figures above a chart, the labels of its points and its series, each under its own name. What there is nothing of may be missing. */
export type Analysis<Series extends string, Figures extends string = 'totalData'> =
  Partial<Record<Figures, Figure[]> & { xAxisData: string[] } & Record<Series, number[]>>

/** A chart and the ranking below it. */
export type Report<Row, Series extends string, Figures extends string = 'totalData'> = Partial<Paged<Row>> & { analysisData?: Analysis<Series, Figures> }

/** The first and the last day, written YYYY-MM-DD. */
export interface Days {
  startTime: string
  endTime: string
}

/**
 * Both page fields are required, so a caller that shows only the chart still has to send them.
 */
export interface RankingFilter extends Days {
  page: number
  pSize: number
}

type GoodsFilter = RankingFilter & { goodsId?: Id }
type CountRank = { mrc_goodsName: string; mrc_count: number | string }
type TimeRank = { rtd_goods_name: string; rtd_duration_total: number | string }
type BalanceRank = { mcr_memberName: string; mcr_moneyCount: number | string }
type PointsRank = { pcr_memberName: string; pcr_pointsCount: number | string }
type ServiceKind = 'consume' | 'quickConsume' | 'rechargeMoney' | 'addCount' | 'addGroupCount' | 'addDuration' | 'addGroupDuration'

/**
 * Two rankings of the same goods, by quantity and by amount, each with its own total for paging.
 * Report has room for one ranking only, which is why this reply has a type of its own.
 */
export interface GoodsReport {
  analysisData?: Analysis<'goodsPriceData' | 'goodsQuantityData' | 'inGoodsPriceData'>
  listQuantity?: { cid_goo_name: string; cid_consumeNumber: number | string }[]
  pageQuantity?: { totalCount: number }
  listAmount?: { cid_goo_name: string; cid_totalPrice: number | string }[]
  pageAmount?: { totalCount: number }
}

/**
 * The figures come as payData instead of the default totalData. Beside them are xAxisData and one
 * list of numbers for each ServiceKind; all of these are optional, so a chart has to cope with a
 * series that isn't there.
 */
export const getChartsServiceData = ask<Days & { payType: string }, Analysis<ServiceKind, 'payData'>>('v3/charts/service')
/**
 * Spelled out, the reply is a page of CountRank rows and an analysisData with totalData, xAxisData
 * and addCountData. The deducting request differs in the name of the series, not in the rows.
 */
export const getChartsAddCountData = ask<GoodsFilter, Report<CountRank, 'addCountData'>>('v3/charts/add-count')
export const getChartsDeductCountData = ask<GoodsFilter, Report<CountRank, 'deductCountData'>>('v3/charts/deduct-count')
export const getChartsAddTimingData = ask<GoodsFilter, Report<TimeRank, 'addTimingData'>>('v3/charts/add-timing')
export const getChartsDeductTimingData = ask<GoodsFilter, Report<TimeRank, 'deductTimingData'>>('v3/charts/deduct-timing')
export const getChartsRechargeMoneyData = ask<RankingFilter & { payType: string }, Report<{ sc_memberName: string; sc_realMoneyCount: number | string }, 'rechargeMoney', 'payData'>>('v3/charts/recharge-money')
export const getChartsMemberGiveData = ask('v3/charts/member-give')
export const getChartsGiveBalanceData = ask<RankingFilter, Report<BalanceRank, 'giveBalanceData'>>('v3/charts/give-balance')
export const getChartsConsumeBalanceData = ask<RankingFilter, Report<BalanceRank, 'consumeBalanceData'>>('v3/charts/consume-balance')
/**
 * The two rankings are paged independently: turning the page of one means sending the current page
 * of the other again.
 */
export const getChartsGoodsData = ask<Days & { pageQuantity: number; pSizeQuantity: number; pageAmount: number; pSizeAmount: number }, GoodsReport>('v3/charts/goods')
export const getChartsCountData = ask('v3/charts/count')
export const getChartsTimingData = ask('v3/charts/timing')
export const getChartsBalanceData = ask('v3/charts/balance')
export const getChartsIntegralData = ask('v3/charts/integral')
export const getChartsAddIntegralData = ask<RankingFilter, Report<PointsRank, 'addIntegralData'>>('v3/charts/add-integral')
export const getChartsConsumeIntegralData = ask<RankingFilter, Report<PointsRank, 'consumeIntegralData'>>('v3/charts/consume-integral')
