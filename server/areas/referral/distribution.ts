import { earnedOf, formatAmount } from '#shared/amount.ts'
import type { Stored } from '../../kit/records.ts'
import { whenPaid, type PaidBill } from '../../ledger/ledger.ts'
import { earnersBy, tierNames, type Earner } from './earners.ts'
import { takingPart } from './goods.ts'
import { testLevels } from './rising.ts'

/** What is known of an earning beside its amount: percent of the line, or so much for each piece. */
export interface DistributionData {
  level: string
  rate?: number
  fixed?: number
}

/** What a distributor earns on a line of an order, by her level or by what the goods say for it. */
function distributionOf({ quantity, total }: Pick<PaidBill['lines'][number], 'quantity' | 'total'>, { tier, level }: Pick<Earner, 'tier' | 'level'>, goods: Stored<'fxzxGoods'>) {
  const name = tierNames[tier]
  const own = Number(goods.fgs_amount_type) === 2
  const row = goods.commissions.find(({ fgm_level_id }) => fgm_level_id === level.id)
  if (own && Number(row?.[`fgm_${name}_fxzx_type`]) === 2) {
    const fixed = formatAmount(row![`fgm_${name}_amount`])
    return { fixed, amount: formatAmount(fixed * quantity) }
  }
  const rate = formatAmount(own ? row?.[`fgm_${name}_proportion`] : level[`pfl_${name}_fxzx_proportion`])
  return { rate, amount: earnedOf(total, rate) }
}

whenPaid(({ id, kind, member, real, lines }, { db, store, now, ledger }) => {
  if (kind !== 'wxmall' || !member || !real) return
  const { earners, due } = earnersBy('fxzx', member, { db, store, now, buys: true })
  if (!earners.length) return
  for (const line of lines) {
    // Freight or another line may have cost money where this one cost points alone.
    const goods = line.total && takingPart(db, line.goods)
    if (!goods) continue
    for (const { id: earner, tier, above, level } of earners) {
      const { amount, ...how } = distributionOf(line, { tier, level }, goods)
      const data: DistributionData = { level: level.pfl_name, ...how }
      db.attempt(() => ledger.earn({ scheme: 'fxzx', earner, member, document: id, line: line.id, tier, above, base: line.total, amount, due, data }))
    }
  }
})

whenPaid(({ kind, member }, books) => {
  if (kind === 'wxmall' && member) testLevels('fxzx', member, books)
})
