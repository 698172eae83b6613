/*
 * Changes what members hold and writes down which bill did it. Balances and cards have a running
 * figure and a history; both are written together, and the history takes its balance from the
 * updated row. credit spreads the gains of a bill over balances, cards, coupons and instalments.
 * Cards go through changeCard, which finds the card and settles the amount, and then writeCard. A
 * refusal is thrown in the middle of this and no transaction is opened here, so taking back
 * earlier writes is up to the caller.
 */
import { randomInt } from 'node:crypto'
import type { Database } from '../kit/database.ts'
import { findRecord, type Stored } from '../kit/records.ts'
import { refuse } from '../kit/refuse.ts'
import { after } from '../kit/times.ts'
import { hundredths, largest } from './amounts.ts'
import type { CardChange, Change, Gains } from './booking.ts'
import { couponsToUse } from './coupons.ts'
import { kinds, type DocumentKind } from './kinds.ts'
import type { Books } from './ledger.ts'

// What a member has: stored value, points and growth, uses and minutes, coupons.

export type Account = 'money' | 'points' | 'growth'

const short = { money: '储值余额不足', points: '积分不足', growth: '成长值不足' }

/** For whom, and by which bill. */
export interface Cause {
  member?: number
  bill: number
  kind: DocumentKind
}

export function changeBalance({ db, desk }: Books, account: Account, { amount, source, note, gift = false }: Change & { gift?: boolean }, { member, bill, kind }: Cause) {
  const difference = hundredths(amount)
  // Zero returns before the member is asked for, so a bill that changes nothing here needs no
  // member.
  if (!difference) return
  if (!member) refuse('请先读取会员')
  // Test and change are one statement, so the balance can't fall below zero in between. With 5000
  // hundredths, taking 6000 would leave -1000: no row matches and the change is refused. The
  // account becomes a column name in the text, so it must be one of the three in the type.
  const row = db.prepare(`UPDATE members SET ${account} = ${account} + ? WHERE id = ? AND ${account} + ? >= 0 RETURNING ${account} balance`)
    .get(difference, member, difference) ?? refuse(short[account])
  // The balance stored is the one after the change. Only an increase can be marked as a gift.
  db.sql.run`INSERT INTO changes (member, account, amount, balance, gift, bill, source, note, store, operator, at)
    VALUES (${member}, ${account}, ${difference}, ${row.balance!}, ${Number(gift && difference > 0)}, ${bill}, ${source ?? kinds[kind].name}, ${note ?? ''},
    ${desk.store}, ${desk.account.id}, ${desk.now})`
}

/** Credits what a bill gives. */
export function credit(books: Books, gains: Gains, cause: Cause) {
  for (const account of ['money', 'points', 'growth'] as const) {
    const changes = gains[account] ?? []
    // A plain number becomes a single change, and without a mark that it was bought it counts as a
    // gift.
    for (const each of typeof changes === 'number' ? [{ amount: changes }] : changes) changeBalance(books, account, { ...each, gift: !each.bought }, cause)
  }
  for (const card of gains.cards ?? []) changeCard(books, card, cause)
  for (const coupon of gains.coupons ?? []) issueCoupon(books, coupon, cause)
  for (const { account, amount, number, total, due } of gains.instalments ?? []) {
    // This writes the plan and leaves the balances alone. Number 1 is entered as credited by this
    // very bill; later ones stay null, which means still open.
    if (amount) books.db.sql.run`INSERT INTO instalments (bill, account, amount, number, total, due, credited)
      VALUES (${cause.bill}, ${account}, ${hundredths(amount)}, ${number}, ${total}, ${due}, ${number === 1 ? cause.bill : null})`
  }
}

export function changeCard(books: Books, change: CardChange, { member, bill }: Cause) {
  if (!member) refuse('请先读取会员')
  const { sql } = books.db
  const card = 'card' in change ? change.card : cardFor(books, member, change)
  // Asking for the member as well keeps a bill from touching somebody else's card.
  const { remaining } = sql.get`SELECT remaining FROM cards WHERE id = ${card} AND member = ${member}` ?? refuse('会员没有这张卡')
  // With atMost, a change takes no more than is left: -5 on a card with 3 becomes -3, and on an
  // empty card 0, which ends here without a history row.
  const amount = 'atMost' in change ? Math.max(change.amount, -Number(remaining)) : change.amount
  if (amount === 0) return
  // Uses and minutes are whole numbers, not hundredths. The limit is for increases; writeCard
  // refuses a decrease below zero.
  if (!Number.isInteger(amount) || amount >= largest) refuse('次数或时长不正确')
  writeCard(books, { card, amount, type: 'card' in change ? 3 : change.byPackage ? 2 : 1, note: change.note }, bill)
}

/**
 * Doesn't ask whose card it is; changeCard has checked that before it calls.
 */
export function writeCard({ db: { sql }, desk }: Books, { card, amount, type, note = '' }: { card: number; amount: number; type: number; note?: string }, bill: number) {
  const row = sql.get`UPDATE cards SET remaining = remaining + ${amount} WHERE id = ${card} AND remaining + ${amount} >= 0 RETURNING remaining`
    ?? refuse('剩余次数或时长不足')
  sql.run`INSERT INTO card_changes (card, type, amount, remaining, bill, note, store, operator, at)
    VALUES (${card}, ${type}, ${amount}, ${row.remaining!}, ${bill}, ${note}, ${desk.store}, ${desk.account.id}, ${desk.now})`
}

/** The card that already holds the same on the same terms, or an empty new one. */
function cardFor({ db: { sql }, desk }: Books, member: number, change: Exclude<CardChange, { card: number }>) {
  const { unit, goods, specification = 0, name, specificationName = '', price, starts = 0, ends, limit } = change
  const { period, count } = limit ?? { period: 1, count: 0 }
  // A start that has passed counts as now on both sides, so two cards that are already running
  // match whenever they began. A start still ahead has to be equal, as do the end, the limit and
  // the price in hundredths.
  const same = sql.get`SELECT id FROM cards WHERE member = ${member} AND unit = ${unit} AND goods = ${goods} AND specification = ${specification}
    AND max(starts, ${desk.now}) = ${Math.max(starts, desk.now)} AND ends = ${ends} AND limit_period = ${period} AND limit_count = ${count} AND price = ${hundredths(price)}`
  if (same) return Number(same.id)
  // Starts with 0 remaining, because writeCard adds the amount along with its history row;
  // otherwise the card would hold more than the sum of its changes.
  return Number(sql.run`INSERT INTO cards (member, unit, goods, specification, name, specification_name, remaining, price, starts, ends,
    limit_period, limit_count, code, store, created)
    VALUES (${member}, ${unit}, ${goods}, ${specification}, ${name}, ${specificationName}, 0, ${hundredths(price)}, ${starts}, ${ends},
    ${period}, ${count}, ${checkOffCode()}, ${desk.store}, ${desk.now})`.lastInsertRowid)
}

/** Issues a coupon: to a member, who may have it by a bill, or as a code that somebody will take. */
export function issueCoupon({ db, desk: { now } }: Books, given: number | Stored<'coupon'>, { member, bill }: Partial<Cause> = {}) {
  const coupon = typeof given === 'number' ? findRecord(db, 'coupon', given) : given
  if (!coupon) return
  // Type 1 has fixed dates; otherwise the days are counted from the moment of issue.
  const [starts, ends] = String(coupon.cou_dateType) === '1'
    ? [Number(coupon.cou_startTime), Number(coupon.cou_endTime)]
    : [now, after(now, Number(coupon.cou_startDay), Number(coupon.cou_endDay))]
  const code = checkOffCode()
  // State 2 is held by a member, 1 is a code not yet taken, with 0 as the time of receipt.
  db.sql.run`INSERT INTO held_coupons (coupon, name, goods, code, member, state, created, received, starts, ends, given_by)
    VALUES (${coupon.id}, ${String(coupon.cou_title)}, ${JSON.stringify(coupon.bindProperty?.goodsList ?? [])}, ${code}, ${member ?? null}, ${member ? 2 : 1}, ${now}, ${member ? now : 0}, ${starts}, ${ends}, ${bill ?? null})`
  return code
}

export function useCoupon({ db, desk: { now } }: Books, coupon: number, { member, bill }: Cause) {
  // Being on the list of usable coupons is the whole test, so it must come before the update,
  // which looks at the id alone.
  if (!couponsToUse(db, member ?? 0, now).some(({ id }) => id === coupon)) refuse('优惠券已使用或已过期')
  // State 3 and the bill are set together, since the audit reports a coupon that has one without
  // the other.
  db.sql.run`UPDATE held_coupons SET state = 3, used = ${now}, bill = ${bill} WHERE id = ${coupon}`
  changeCouponStock(db, coupon, -1)
}

/** A coupon's stock falls as members use it. It holds nobody up. */
export const changeCouponStock = ({ sql }: Database, held: number, change: 1 | -1) => void sql.run`
  UPDATE records SET data = json_set(data, '$.cou_quantity', CAST(max(data ->> 'cou_quantity' + ${change}, 0) AS INTEGER))
    WHERE kind = 'coupon' AND id = (SELECT coupon FROM held_coupons WHERE id = ${held})`

/** A number that is checked off by hand or by scanner, and that nobody can guess. */
export const checkOffCode = () => String(randomInt(1e11, 1e12))
