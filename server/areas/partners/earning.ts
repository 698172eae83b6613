/*
 * Gives a partner a share of what linked members pay. Each paid bill is checked for consumption
 * and a link, then the partner's level sets the rate and the ledger records the earning. The rate
 * may depend on the sum paid by all linked members, which performanceOf adds up.
 */
import { earnedOf } from '#shared/amount.ts'
import type { Database } from '../../kit/database.ts'
import { findRecord } from '../../kit/records.ts'
import { yuan } from '../../ledger/amounts.ts'
import { consumptionKinds } from '../../ledger/kinds.ts'
import { whenPaid } from '../../ledger/ledger.ts'
import { rateOf } from './levels.ts'

/** Rate and level as they were. */
export interface DividendTerms {
  rate: number
  level: string
}

whenPaid(({ id, member, real, consumption }, { db, ledger, now }) => {
  // Bills without a member or without consumption stop here, before the query is made.
  const linked = consumption && member && db.sql.get`SELECT partner FROM partner_links WHERE member = ${member}`
  if (!linked) return
  const earner = Number(linked.partner)
  const level = findRecord(db, 'partnerLevel', findRecord(db, 'partner', earner)!.ppi_level_id)
  // If the level no longer exists there is no rate, and the bill earns nothing.
  if (!level) return
  // Passed as a function, so the sum is only queried if rateOf asks for it.
  const rate = rateOf(level, () => performanceOf(db, earner))
  const terms: DividendTerms = { rate, level: level.ppl_name }
  ledger.earn({ scheme: 'partner', earner, member, document: id, base: real, amount: earnedOf(real, rate), due: now, data: terms })
})

/** What a linked member has paid since she was linked. */
export const paidSince = `(SELECT total(real) FROM bills WHERE bills.member = partner_links.member AND bills.at >= partner_links.at
  AND state = 1 AND kind IN (${consumptionKinds.map((kind) => `'${kind}'`).join()}))`

/** What all linked members of a partner have paid, this bill included. */
export const performanceOf = (db: Database, partner: number) =>
  yuan(db.prepare(`SELECT total(${paidSince}) paid FROM partner_links WHERE partner = ?`).get(partner)!.paid)
