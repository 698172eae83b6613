import { isDeepStrictEqual } from 'node:util'
import { whyUnusable } from '../../checkout/customers.ts'
import type { Context } from '../../http/serve.ts'
import type { Database, Row } from '../../kit/database.ts'
import { text } from '../../kit/input.ts'
import { changeRecord, findRecord, type Stored } from '../../kit/records.ts'
import { refuse } from '../../kit/refuse.ts'
import { dateTime } from '../../kit/times.ts'
import { checkOffCode } from '../../ledger/balances.ts'
import { gainsBy, giftsOf, soldGifts, together } from '../cards/gifts.ts'
import { endedGiftsOf, firstGiftsOf, firstLevel, levelWith, raise } from '../levels/levels.ts'
import { saveMember } from '../members/members.ts'

/** Makes so many codes for what a rule gives by now. */
export function makeSecrets(db: Database, rule: number, count: number) {
  renewTerms(db, rule)
  const codes: string[] = []
  while (codes.length < count) {
    const code = checkOffCode()
    if (db.sql.run`INSERT OR IGNORE INTO card_secrets (code, rule) VALUES (${code}, ${rule})`.changes) codes.push(code)
  }
  return codes
}

/** What the gifts and the level of a rule have become is for the next codes: those that were made before keep what they were made with. */
function renewTerms(db: Database, id: number) {
  const { coupon, count, timing, pkp_member_level, pkp_is_level_equity, sold, earlier = [] } = findRecord(db, 'cardSecretRule', id)!
  const terms = soldGifts(db, { coupon, count, timing }, pkp_member_level, Number(pkp_is_level_equity) === 1)
  if (isDeepStrictEqual(sold, JSON.parse(JSON.stringify(terms)))) return
  const { last } = db.sql.get`SELECT max(id) last FROM card_secrets WHERE rule = ${id}`!
  changeRecord(db, 'cardSecretRule', { id, sold: terms, ...(sold && last && { earlier: [...earlier, { last: Number(last), sold }] }) })
}

/** The rule of a code that can still be redeemed, with what that code was made with. */
export function secretWith({ db, now }: Pick<Context, 'db' | 'now'>, sent: unknown): { id: number; rule: Stored<'cardSecretRule'> } {
  const secret: Row = db.sql.get`SELECT * FROM redeemed_secrets WHERE code = ${text(sent, 50)}` ?? refuse('没有这个卡密，请核对')
  if (secret.at) refuse(`该卡密已于 ${dateTime(secret.at)} 由会员【${secret.name}】使用`)
  // What was sold holds, though its rule is closed by now.
  const found = findRecord(db, 'cardSecretRule', secret.rule) ?? refuse('该卡密的规则已删除')
  const rule = { ...found, ...found.earlier?.find(({ last }) => Number(secret.id) <= last) }
  mustLast(giftsOf(db, rule, now).ended)
  return { id: secret.id, rule }
}

const mustLast = ([ended]: string[]) => ended && refuse(`该卡密赠送的【${ended}】已过期，延长其有效期后才能登记`)

interface Redeemer {
  phone: string
  /** For a new member; one who is known keeps hers. */
  name: string
}

/** Gives the member with this phone number what a code holds, and opens a card for her if she has none. */
export function redeem(code: unknown, { phone, name }: Redeemer, desk: Pick<Context, 'db' | 'ledger' | 'store' | 'now'>) {
  const { db, ledger, now } = desk
  const { id, rule } = secretWith(desk, code)
  const { pkp_name: note, pkp_give_balance: money, pkp_give_integral: points } = rule
  const found = findRecord(db, 'memberLevel', rule.pkp_member_level)
  const level = found && { ...found, ...rule.sold?.[found.id] }
  // Her card number may be a phone number that was hers once.
  const known = db.sql.get`SELECT id FROM members WHERE phone = ${phone} AND status <> 0`
  const member = known ? Number(known.id) : openCard()
  if (known && level) raise(desk, member, level)
  const holder = ledger.member(member)
  const reason = whyUnusable(holder, now)
  if (reason) refuse(reason)

  const equity = Number(rule.pkp_is_level_equity) === 1 && level
  if (equity) mustLast(endedGiftsOf(db, member, equity, now))
  const { data, ...ofLevel } = equity ? firstGiftsOf(db, member, equity, now) : {}
  const bill = ledger.book({
    kind: 'Kmjh', member: holder, note, ...together(gainsBy(db, rule, { money, points, note }, now), ofLevel), data: { package: { id: rule.id, name: note }, ...data },
  })
  db.sql.run`UPDATE card_secrets SET bill = ${bill.id} WHERE id = ${id}`
  return member

  function openCard() {
    const first = levelWith(db, level?.id ?? firstLevel(db)?.id, now, rule.sold) ?? refuse('请先添加会员级别')
    return saveMember(db, undefined, {
      mem_memberCardNum: phone, mem_memberMobile: phone, mem_memberName: name, mem_memberStatus: 1, membercardlevel_id: first.id, mem_specifiedEndTime: first.ends,
    }, desk)
  }
}
