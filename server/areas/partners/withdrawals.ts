/*
 * Connects partners to the shared withdrawal code: `serveWithdrawals` gets the partner store calls
 * and learns from here how an earner is searched for, filtered and described.
 */
import * as partner from '#store/partner.ts'
import { whole } from '../../kit/input.ts'
import { serveWithdrawals } from '../referral/withdrawals.ts'
import { isPartnerFound, partners } from './partners.ts'

serveWithdrawals({
  scheme: 'partner', client: { ...partner, takeRecords: partner.getPartnerTakeRecordList }, named: (wanted) => isPartnerFound('earner', wanted),
  // The level is inside the JSON of the partner's record, hence the subquery.
  ofLevel: (wanted) => [`earner IN (SELECT id FROM records WHERE kind = 'partner' AND data ->> 'ppi_level_id' = ?)`, whole(wanted)],
  earner(id, context) {
    const { ppi_partner_name: name, level, ppi_total_partner_amount } = partners.read(id, context)
    return { name, level: level && { pfl_name: level.ppl_name }, pfm_total_fxzx_amount: ppi_total_partner_amount }
  },
})
