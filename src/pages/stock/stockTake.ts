import { formatAmount } from '#shared/amount.ts'
import { goodsName } from '#blocks/goods.ts'
import type { RecordText } from '#blocks/list.ts'
import type { StockTakeLine } from '#store/erpChange.ts'

/** How a count is classed. */
export const countTypes = [
  { value: '6', label: '正常' },
  { value: '1', label: '盘盈' },
  { value: '2', label: '盘亏' },
  { value: '3', label: '领用' },
  { value: '4', label: '报废' },
  { value: '5', label: '其他' },
]

/** What a count changes. */
export function changeBy(counted: unknown, before: unknown): Required<Pick<RecordText, 'figure' | 'color'>> {
  const difference = formatAmount(formatAmount(counted) - formatAmount(before))
  return difference
    ? { figure: `${difference > 0 ? '增加' : '减少'} ${Math.abs(difference)}`, color: difference > 0 ? 'positive' : 'negative' }
    : { figure: '不变', color: 'muted' }
}

/** How many different goods there are: those that lie in two depots have a line for each. */
export const kindsIn = (lines: StockTakeLine[]) => new Set(lines.map(({ gic_goods_code, gic_name, gic_speName }) => `${gic_goods_code} ${goodsName(gic_name, gic_speName)}`)).size

/** A line of a stock-take, with what it has changed: in its depot, or without one in all. */
export function countText(line: StockTakeLine): RecordText {
  const { depot, gic_speName, gic_inventoryChangeType } = line
  const type = countTypes.find(({ value }) => value === String(gic_inventoryChangeType))
  return {
    heading: goodsName(line.gic_name, gic_speName),
    lines: [
      ['盘点数量：', line.gic_number], ['仓库：', depot?.ed_name], ['盘点前仓库库存：', depot && line.gic_old_depot_number], ['盘点前总库存：', line.gic_oldNumber],
      ['类型：', type?.label], ['原因：', line.gic_reason], ['', line.gic_goods_code],
    ],
    ...changeBy(line.gic_number, depot ? line.gic_old_depot_number : line.gic_oldNumber),
  }
}
