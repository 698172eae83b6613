import { earnedOf, sumOf } from '#shared/amount.ts'
import type { BenefitPackage } from '#store/market.ts'
import type { Database } from '../../kit/database.ts'
import { findRecord, type Stored } from '../../kit/records.ts'
import { refuse } from '../../kit/refuse.ts'
import { consumptionKinds } from '../../ledger/kinds.ts'
import { whenPaid, type Desk, type Ledger } from '../../ledger/ledger.ts'
import { gainsBy, isEmpty, together } from '../cards/gifts.ts'
import { earnersBy, tierNames } from './earners.ts'
import { admittedOf } from './people.ts'
import { testLevels } from './rising.ts'
import type { Scheme } from './schemes.ts'
import { putUnder } from './tree.ts'

/** What an agent earns by, as pages number it. */
const occasions = { Bind: 1, FirstConsume: 2, Consume: 3 } as const
type Occasion = keyof typeof occasions

/** What is known of an earning beside its amount. */
export interface CommissionData {
  level: string
  occasion: typeof occasions[Occasion]
  /** Percent of what was paid. */
  rate: number
}

type Books = Desk & { db: Database; ledger: Ledger }

/** What packages bring an agent: their amounts, and their rates of what was paid. */
function commissionOf(packages: Pick<BenefitPackage, 'pmp_fxzx_amount' | 'pmp_fxzx_proportion'>[], paid: number) {
  const rate = sumOf(packages.map(({ pmp_fxzx_proportion }) => pmp_fxzx_proportion))
  return { rate, amount: sumOf([...packages.map(({ pmp_fxzx_amount }) => pmp_fxzx_amount), earnedOf(paid, rate)]) }
}

/** Lets the agents above a member earn by her, and gives them and a new member what their packages hold. */
function reward(member: number, occasion: Occasion, books: Books, { paid = 0, bill }: { paid?: number; bill?: number } = {}) {
  const { db, ledger } = books
  const { earners, due } = earnersBy('market', member, { ...books, buys: occasion !== 'Bind' })
  const granted = (level: Stored<'marketLevel'>, who: 'new' | 'one' | 'two' | 'three') =>
    (level[`${who}${occasion}PackageData`] ?? []).flatMap((id) => findRecord(db, 'benefitPackage', id) ?? [])

  for (const { id, tier, above, level } of earners) {
    const { rate, amount } = commissionOf(granted(level, tierNames[tier]), paid)
    const data: CommissionData = { level: level.pfl_name, occasion: occasions[occasion], rate }
    db.attempt(() => ledger.earn({ scheme: 'market', earner: id, member, document: bill, tier, above, base: paid, amount, due, data }))
  }
  // Gifts come after all earnings: one that can't be given costs nobody hers.
  if (occasion === 'Bind' && earners[0]) give(member, granted(earners[0].level, 'new'), books)
  for (const { member: agent, tier, level } of earners) give(agent, granted(level, tierNames[tier]), books, bill)
}

function give(member: number, packages: Stored<'benefitPackage'>[], { db, ledger, now }: Books, purchase?: number) {
  const gifts = together(...packages.map((each) =>
    gainsBy(db, each, { money: each.pmp_give_balance, points: each.pmp_give_integral, source: '分佣赠送', note: each.pmp_name }, now)))
  // They stay when the purchase is undone.
  if (!isEmpty(gifts)) db.attempt(() => ledger.book({ kind: 'Market', member: ledger.member(member), ...gifts, note: packages.map(({ pmp_name }) => pmp_name).join('、'), data: { purchase } }))
}

whenPaid(({ id, member, real, consumption }, books) => {
  if (!member || !consumption || !real) return
  const earlier = books.db.sql.get`SELECT 1 FROM bills WHERE member = ${member} AND id <> ${id} AND state = 1 AND real > 0
    AND kind IN (SELECT value FROM json_each(${JSON.stringify(consumptionKinds)})) LIMIT 1`
  reward(member, earlier ? 'Consume' : 'FirstConsume', books, { paid: real, bill: id })
})

whenPaid(({ member, consumption }, books) => {
  if (member && consumption) testLevels('market', member, books)
})

/** Puts a member under a distributor or agent. Once in her life, that is worth something to those above her and to herself. */
export function bind(scheme: Scheme, member: number, parent: number, books: Books) {
  if (!admittedOf(books.db, scheme, parent)) refuse('上级已不在列，请重新选择')
  if (putUnder(books.db, scheme, member, parent) && scheme === 'market') reward(member, 'Bind', books)
  testLevels(scheme, member, books)
}
