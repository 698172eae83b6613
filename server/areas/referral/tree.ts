import type { Database } from '../../kit/database.ts'
import { refuse } from '../../kit/refuse.ts'
import type { Scheme } from './schemes.ts'

type Sql = Pick<Database, 'sql'>

/** Who has brought a member, who has brought that one, and so on; if wished only the nearest. */
export function above({ sql }: Sql, scheme: Scheme, member: number, most = Infinity): number[] {
  const found: number[] = []
  for (let next: unknown = member; found.length < most; found.push(Number(next))) {
    next = sql.get`SELECT parent FROM referrals WHERE scheme = ${scheme} AND member = ${Number(next)}`?.parent
    if (!next) break
  }
  return found
}

/** Puts a member under another one, with all whom she has brought, or under nobody. Tells whether it is the first time that anybody has her. */
export function putUnder(db: Sql, scheme: Scheme, member: number, parent: number | null) {
  if (parent && [parent, ...above(db, scheme, parent)].includes(member)) refuse('不能选择本人或本人的下级作为上级')
  const isFirst = !db.sql.get`SELECT 1 FROM referrals WHERE scheme = ${scheme} AND member = ${member}`
  if (parent || !isFirst) {
    countAgain(db, scheme, member)
    // With a new id: a list that was read before can't undo it.
    db.sql.run`INSERT OR REPLACE INTO referrals (scheme, member, parent) VALUES (${scheme}, ${member}, ${parent})`
    countAgain(db, scheme, member)
  }
  return isFirst && parent !== null
}

/** Those whom somebody has brought are nobody's from now on, each with her own downline. */
export function dissolve(db: Sql, scheme: Scheme, member: number) {
  countAgain(db, scheme, member)
  db.sql.run`UPDATE referrals SET parent = NULL WHERE scheme = ${scheme} AND parent = ${member}`
}

/** Something changes in a member's downline, or with herself: what was counted holds no longer, for her nor for those above her. */
export function countAgain(db: Sql, scheme: Scheme, member: number) {
  for (const each of [member, ...above(db, scheme, member, 3)]) db.sql.run`DELETE FROM downline_counts WHERE scheme = ${scheme} AND member = ${each}`
}

/** How many somebody has in her downline, and how many of them earn themselves: in all and in each tier, as pages name it. */
export function downlineOf(db: Sql, scheme: Scheme, member: number): Counts {
  const known = db.sql.get`SELECT counts FROM downline_counts WHERE scheme = ${scheme} AND member = ${member}`
  if (known) return JSON.parse(String(known.counts))
  const counts = countDownline(db, scheme, member)
  db.sql.run`INSERT INTO downline_counts VALUES (${scheme}, ${member}, ${JSON.stringify(counts)})`
  return counts
}

function countDownline({ sql }: Sql, scheme: Scheme, member: number) {
  const tiers = sql.all`SELECT tier, count(*) members, count(records.id) people FROM downlines
    LEFT JOIN records ON kind = ${`${scheme}Member`} AND data ->> 'pfm_member_id' = +member AND data ->> 'pfm_weights' >= 0
    WHERE scheme = ${scheme} AND above = ${member} GROUP BY tier`
  const count = (what: 'members' | 'people', wanted: number) => tiers.reduce((sum, { tier, [what]: found }) => wanted && tier !== wanted ? sum : sum + Number(found), 0)
  return Object.fromEntries(['All', 'One', 'Two', 'Three'].flatMap((name, tier) => [[`son${name}Count`, count('members', tier)], [`sonFxzx${name}Count`, count('people', tier)]])) as Counts
}

type Counts = Record<`son${'' | 'Fxzx'}${'All' | 'One' | 'Two' | 'Three'}Count`, number>
