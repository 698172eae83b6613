/*
 * Lifts people to the highest level whose conditions they meet. testLevels is called after a
 * figure has changed and either tests at once or puts an entry into level_tests, which is worked
 * off when it falls due. Both ways end in rise, which reads the figures as they are at that
 * moment. Levels are only ever gained here: lower ones are not even looked at.
 */
import type { Database, Row } from '../../kit/database.ts'
import { whenDue } from '../../kit/due.ts'
import { text } from '../../kit/input.ts'
import { recordsOf, type Stored } from '../../kit/records.ts'
import { yuan } from '../../ledger/amounts.ts'
import { consumptionKinds } from '../../ledger/kinds.ts'
import { codes, thresholds } from './levels.ts'
import { admittedOf, changeLevel } from './people.ts'
import type { Scheme } from './schemes.ts'
import { settingsOf } from './settings.ts'
import { above, downlineOf } from './tree.ts'

/** Where a store wants it later, so many seconds after the first change. */
const delay = 3600

/** A figure has changed that levels ask for, of a member or of those above her: whoever has reached a higher level rises to it. */
export function testLevels(scheme: Scheme, member: number, { db, store, now }: { db: Database; store: number; now: number }) {
  const { pfc_level, pfc_upgrade_method } = settingsOf[scheme]({ db, store })
  // Written as a negation so that a setting that is missing or no number, which gives NaN, also
  // means off.
  if (!(Number(pfc_level) > 0)) return
  // An order or a new member changes the figures of those above as well, and up to three steps of
  // them are tested.
  for (const each of [member, ...above(db, scheme, member, 3)]) {
    // An entry that is already waiting is left as it is, so further changes don't put it off:
    // after changes at 1000 and 2000 the test is still due at 4600.
    if (Number(pfc_upgrade_method) === 2) db.sql.run`INSERT OR IGNORE INTO level_tests (scheme, member, store, due) VALUES (${scheme}, ${each}, ${store}, ${now + delay})`
    else db.attempt(() => rise(db, scheme, each, now))
  }
}

whenDue('level_tests', 'true', ({ scheme, member, store }, db, now) => {
  // Removed before the setting is looked at, so the entry goes even if nobody may rise any more.
  db.sql.run`DELETE FROM level_tests WHERE scheme = ${scheme} AND member = ${member} AND store = ${store}`
  // The store may have switched it off since.
  if (Number(settingsOf[scheme as Scheme]({ db, store }).pfc_level) > 0) rise(db, scheme, member, now)
})

function rise(db: Database, scheme: Scheme, member: number, now: number) {
  // Whoever is not admitted has no level to rise from; testLevels passes on members without
  // asking.
  const { person, level: own } = admittedOf(db, scheme, member) ?? {}
  if (!person) return
  const weight = (level: Stored<'fxzxLevel'>) => Number(level.pfl_weights)
  // Only levels that are on and strictly above her own, the heaviest first. That order makes find
  // return the highest one reached, and levels in between may be skipped.
  const higher = recordsOf(db, `${scheme}Level`).filter((level) => Number(level.pfl_status) === 1 && weight(level) > weight(own!)).toSorted((a, b) => weight(b) - weight(a))
  if (!higher.length) return
  // Made only once there is a level to reach, so those already at the top cost no queries for
  // figures.
  const hers = figuresOf(db, scheme, person)
  const reached = higher.find((level) => isReached(level, hers))
  // The 2 marks a change that came about by itself, in contrast to one made by hand.
  if (reached) changeLevel(db, scheme, person, reached.id, now, 2)
}

function isReached(level: Stored<'fxzxLevel'>, { figures, hasBought }: ReturnType<typeof figuresOf>) {
  // Conditions are numbered from 1 in the order of thresholds: 1 is the first field. A number past
  // the end of that list, such as 12, has no field and asks for certain goods instead.
  const holds = (condition: number) => {
    const field = thresholds[condition - 1]
    if (!field) return hasBought(codes(level.pfl_buy_goods_id) ?? [])
    const wanted = text(level[field])
    // A threshold left blank is never reached. Without that check it would read as 0, which
    // everybody has.
    return wanted !== '' && figures[field]() >= Number(wanted)
  }
  const conditions = codes(level.pfl_upgrade_property) ?? []
  // Type 2 asks for all conditions, any other type for one. Since every is true for an empty list,
  // the length is checked too, or a level without conditions would lift everybody.
  return Number(level.pfl_type) === 2 ? conditions.length > 0 && conditions.every(holds) : conditions.some(holds)
}

/** What somebody has reached, by what levels ask for. Each is worked out when it is asked for. */
function figuresOf(db: Database, scheme: Scheme, { id, pfm_member_id }: Stored<'fxzxMember'>) {
  const { sql } = db
  const member = Number(pfm_member_id)
  // Handed to SQL as a JSON list, so that one query serves schemes with one kind or several.
  const kinds = JSON.stringify(scheme === 'fxzx' ? ['wxmall'] : consumptionKinds)
  // Orders of others by which she has earned, the direct ones also on their own. Without any there
  // is no row, and zeros stand in.
  const brought = lazy((): Row => sql.get`SELECT * FROM earned_orders WHERE earner = ${id}` ?? { quantity: 0, amount: 0, direct_quantity: 0, direct_amount: 0 })
  // Whether she has earned by them or not. Freight counts for nobody.
  const own = lazy((): Row => sql.get`SELECT count(*) quantity, total(real - round(coalesce(data ->> 'freight', 0) * 100)) amount FROM bills
    WHERE member = ${member} AND state = 1 AND real > 0 AND kind IN (SELECT value FROM json_each(${kinds}))`!)
  const downline = lazy(() => downlineOf(db, scheme, member))
  // Typed by the list of thresholds, so a threshold without a figure does not compile.
  const figures: Record<typeof thresholds[number], () => number> = {
    // Both sums are in cents and are added before the conversion: 8000 brought and 2000 of her own
    // give 100.
    pfl_order_amount: () => yuan(brought().amount + own().amount),
    pfl_order_quantity: () => brought().quantity + own().quantity,
    pfl_one_order_amount: () => yuan(brought().direct_amount),
    pfl_one_order_quantity: () => brought().direct_quantity,
    pfl_self_order_amount: () => yuan(own().amount),
    pfl_self_order_quantity: () => own().quantity,
    pfl_son_member_quantity: () => downline().sonAllCount,
    pfl_son_fxzx_quantity: () => downline().sonFxzxAllCount,
    pfl_one_member_quantity: () => downline().sonOneCount,
    pfl_one_fxzx_quantity: () => downline().sonFxzxOneCount,
    // Only requests in state 3, those paid out, count. total gives 0 where there are none.
    pfl_take_fxzx_amount: () => yuan(sql.get`SELECT total(amount) amount FROM withdrawals WHERE earner = ${id} AND scheme = ${scheme} AND state = 3`!.amount),
  }
  return {
    figures,
    // One line with one of the goods is enough, on a bill that still stands. An empty list matches
    // nothing, so such a condition is never met.
    hasBought: (goods: number[]) => Boolean(sql.get`SELECT 1 FROM bills JOIN lines ON document = bills.id
      WHERE member = ${member} AND state = 1 AND kind IN (SELECT value FROM json_each(${kinds})) AND goods IN (SELECT value FROM json_each(${JSON.stringify(goods)})) LIMIT 1`),
  }
}

/**
 * Runs the work at the first call and keeps the result, so several figures share one query.
 * Results must be objects: an empty value would not be remembered and the work would run again.
 */
function lazy<Result extends object>(work: () => Result) {
  let result: Result | undefined
  return () => result ??= work()
}
