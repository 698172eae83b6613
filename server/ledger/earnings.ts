import { sumOf } from '#shared/amount.ts'
import type { Database } from '../kit/database.ts'
import { whenDue } from '../kit/due.ts'
import { refuse } from '../kit/refuse.ts'
import { hundredths, yuan } from './amounts.ts'
import type { Books } from './ledger.ts'

// What people earn by what others buy, and what they withdraw of it. Amounts are yuan.

/** Distribution, commission, partners; what staff earns by opened cards, by what its customers pay and by what it sells. */
export type Scheme = 'fxzx' | 'market' | 'partner' | 'card' | 'consume' | 'label'

export interface Earning {
  scheme: Scheme
  /** The record of the distributor, agent, partner or staff member. */
  earner: number
  /** By whom she earns, by what bill, and by what line of it. */
  member?: number
  document?: number
  line?: number
  /** The tier that she earns by, and how far above the buyer she stands. */
  tier?: number
  above?: number
  /** What the amount was worked out from. */
  base?: number
  amount: number
  /** When it is credited. What staff has earned has none: it waits for its settlement. */
  due?: number
  /** Rate, level and occasion as they are now. */
  data?: object
}

export function earn({ db: { sql }, desk: { now } }: Books, earning: Earning) {
  const { scheme, earner, member, document, line, tier = 0, above = 0, base, amount, due, data = {} } = earning
  if (!hundredths(amount) && scheme !== 'card') return
  const isCredited = due !== undefined && due <= now
  if (above && document) {
    // By the order: she may have earned by thousands.
    const isKnown = sql.get`SELECT 1 FROM earnings WHERE document = ${document} AND +earner = ${earner} LIMIT 1`
    countOrder({ sql }, { earner, above, quantity: isKnown ? 0 : 1, amount: hundredths(base) })
  }
  sql.run`INSERT INTO earnings (scheme, earner, member, document, line, tier, above, base, amount, state, at, due, data)
    VALUES (${scheme}, ${earner}, ${member ?? null}, ${document ?? null}, ${line ?? null}, ${tier}, ${above}, ${hundredths(base)}, ${hundredths(amount)},
    ${isCredited ? 2 : 1}, ${now}, ${due ?? null}, ${JSON.stringify(data)})`
}

/** What was credited to others by an undone bill stays theirs; it is an order of theirs no more. */
export function voidEarnings({ sql }: Pick<Database, 'sql'>, document: number) {
  for (const { earner, above, amount } of sql.all`SELECT earner, above, sum(base) amount FROM earnings WHERE document = ${document} AND above > 0 GROUP BY earner`) {
    countOrder({ sql }, { earner: Number(earner), above: Number(above), quantity: -1, amount: -Number(amount) })
  }
  sql.run`UPDATE earnings SET state = -1 WHERE document = ${document} AND state = 1`
}

function countOrder({ sql }: Pick<Database, 'sql'>, { earner, above, quantity, amount }: Record<'earner' | 'above' | 'quantity' | 'amount', number>) {
  const [directQuantity, directAmount] = above === 1 ? [quantity, amount] : [0, 0]
  sql.run`INSERT INTO earned_orders VALUES (${earner}, ${quantity}, ${amount}, ${directQuantity}, ${directAmount}) ON CONFLICT DO UPDATE SET
    quantity = quantity + excluded.quantity, amount = amount + excluded.amount,
    direct_quantity = direct_quantity + excluded.direct_quantity, direct_amount = direct_amount + excluded.direct_amount`
}

whenDue('earnings', 'state = 1', ({ id }, { sql }) => void sql.run`UPDATE earnings SET state = 2 WHERE id = ${id}`)

/** What somebody has earned by a scheme, and what she can still ask for: what was asked for can't be asked for again. */
export function earningsOf({ sql }: Pick<Database, 'sql'>, scheme: Scheme, earner: number) {
  const { credited, waiting } = sql.get`SELECT total(iif(state = 2, amount, 0)) credited, total(iif(state = 1, amount, 0)) waiting
    FROM earnings WHERE earner = ${earner} AND scheme = ${scheme} AND state > 0`!
  const { asked, withdrawn } = sql.get`SELECT total(iif(state < 4, amount, 0)) asked, total(iif(state = 3, amount, 0)) withdrawn
    FROM withdrawals WHERE earner = ${earner} AND scheme = ${scheme}`!
  return { credited: yuan(credited), waiting: yuan(waiting), withdrawn: yuan(withdrawn), available: yuan(Number(credited) - Number(asked)) }
}

/** What was credited for a bill, and stays so when it is undone. */
export const creditedBy = ({ sql }: Pick<Database, 'sql'>, bill: number) => yuan(sql.get`SELECT total(amount) amount FROM earnings WHERE document = ${bill} AND state = 2`!.amount)

/** What a member has earned by any scheme and not asked for. */
export function owedTo(db: Pick<Database, 'sql'>, member: number) {
  const people = db.sql.all`SELECT id, kind FROM records WHERE kind IN ('fxzxMember', 'marketMember') AND data ->> 'pfm_member_id' = ${member}
    UNION ALL SELECT id, kind FROM records WHERE kind = 'partner' AND data ->> 'member_id' = ${member}`
  return sumOf(people.map(({ id, kind }) => {
    const { waiting, available } = earningsOf(db, String(kind).replace('Member', '') as Scheme, Number(id))
    return waiting + available
  }))
}

export interface Withdrawal {
  scheme: Scheme
  earner: number
  /** Who gets it. */
  member: number
  amount: number
  way: 'balance' | 'wxpay' | 'alipay'
  data?: object
}

/** Asks for what was earned. */
export function askFor({ db: { sql }, desk: { now } }: Books, { scheme, earner, member, amount, way, data = {} }: Withdrawal) {
  if (!(amount > 0)) refuse('请输入正确的提现金额')
  if (amount > earningsOf({ sql }, scheme, earner).available) refuse('提现金额不能大于可提现金额')
  return Number(sql.run`INSERT INTO withdrawals (scheme, earner, member, amount, way, asked, data)
    VALUES (${scheme}, ${earner}, ${member}, ${hundredths(amount)}, ${way}, ${now}, ${JSON.stringify(data)})`.lastInsertRowid)
}
