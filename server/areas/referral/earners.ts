import type { Database } from '../../kit/database.ts'
import type { Stored } from '../../kit/records.ts'
import { after } from '../../kit/times.ts'
import { admittedOf } from './people.ts'
import type { Scheme } from './schemes.ts'
import { settingsOf } from './settings.ts'
import { above } from './tree.ts'

export interface Earner {
  /** The record of the distributor or agent, and the member. */
  id: number
  member: number
  tier: 1 | 2 | 3
  /** How far above the buyer she stands. */
  above: number
  level: Stored<'fxzxLevel'>
}

/** By tier, as the fields of levels, goods and packages are named. */
export const tierNames = { 1: 'one', 2: 'two', 3: 'three' } as const

/** Who earns by a member, as far as the store's tiers reach, and when that is credited. Where a store wants it, who earns herself stands first for what she buys. */
export function earnersBy(scheme: Scheme, member: number, { db, store, now, buys }: { db: Database; store: number; now: number; buys: boolean }) {
  const { pfc_level, pfc_in_buy_status, pfc_settlement_mode, pfc_settlement_days } = settingsOf[scheme]({ db, store })
  const tiers = Math.max(Number(pfc_level), 0)
  const herself = tiers && buys && Number(pfc_in_buy_status) === 1 && admittedOf(db, scheme, member)
  const members = [...herself ? [member] : [], ...above(db, scheme, member, tiers)].slice(0, tiers)
  return {
    earners: members.flatMap((each, index): Earner[] => {
      const admitted = admittedOf(db, scheme, each)
      return admitted ? [{ id: admitted.person.id, member: each, tier: index + 1 as Earner['tier'], above: herself ? index : index + 1, level: admitted.level }] : []
    }),
    due: Number(pfc_settlement_mode) === 2 ? after(now, Number(pfc_settlement_days), 5) : now,
  }
}
