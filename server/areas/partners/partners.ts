/*
 * Keeps the records of partners and moves them between states: applying, being accepted or turned
 * down, leaving, coming back. Calls work on one record definition, which adds level, member and
 * totals whenever a record is shown. Links and earnings live in tables of their own, and they
 * decide whether a partner who leaves is deleted or only marked with -3. Listing, saving and the
 * check for a free member each have to heed that mark.
 */
import { formatAmount } from '#shared/amount.ts'
import * as partner from '#store/partner.ts'
import { memberCard } from '../../checkout/customers.ts'
import { since } from '../../http/filters.ts'
import { moveState, plainRecords } from '../../http/plainRecords.ts'
import { serve, type Context } from '../../http/serve.ts'
import { ids, list, text, whole } from '../../kit/input.ts'
import { anyOf, lower, type Condition } from '../../kit/lists.ts'
import { changeRecord, findRecord, recordsOf } from '../../kit/records.ts'
import { refuse } from '../../kit/refuse.ts'
import { earningsOf } from '../../ledger/earnings.ts'
import { answersIn } from '../forms/rules.ts'
import { findMember, whenErased } from '../members/members.ts'
import { isFound } from '../members/memberSearch.ts'
import { performanceOf } from './earning.ts'
import { kindsOfLevels } from './levels.ts'

declare module '../../kit/records.ts' {
  // The two totals are left out because they are worked out from the ledger when a record is
  // shown.
  interface Kinds {
    /** A member, somebody of the staff or a shareholder, maybe with a card of her own. */
    partner: Omit<partner.Partner, 'ppi_total_partner_amount' | 'ppi_take_partner_amount' | 'created_at'>
  }
}

const day = 86400
/** Below the states of an application: she has left, and what she has earned is still in the books. */
const gone = -3

export const partners = plainRecords({
  kind: 'partner',
  blank: { ppi_type: 'member', ppi_status: 1, ppi_level_id: 0, member_id: 0, ppi_form_id: 0 },
  needs: { ppi_partner_name: '请填写合伙人姓名' },
  // The level has to exist and be of the partner's kind: one of type 2 takes 'staff' alone. The
  // comparison of the end time is negated so that a missing one, which becomes NaN, is refused as
  // well.
  wrong: ({ ppi_type, ppi_member_mobile, ppi_level_id, ppi_partner_end_time }, { db, now }) =>
    !/^1[3-9]\d{9}$/.test(text(ppi_member_mobile)) ? '请输入正确的手机号码'
    : kindsOfLevels[text(findRecord(db, 'partnerLevel', ppi_level_id)?.ppl_type)] !== ppi_type ? '请选择合伙人级别'
    : ppi_type === 'partner' && !(Number(ppi_partner_end_time) > now) && '有效期应大于当前时间，请重新选择！',
  show({ id, ppi_type, ppi_level_id, ppi_status, ppi_partner_end_time, member_id }, { db, now }) {
    // Without a member, or with one who was erased, the names and card become empty texts.
    const { called, card } = findMember(db, { id: member_id }) ?? {}
    const [mem_memberName, mem_memberCardNum] = [String(called ?? ''), String(card ?? '')]
    // With 15 credited and 11 available, 4 is shown as taken, even if that request hasn't been
    // decided yet.
    const { credited, available } = earningsOf(db, 'partner', id)
    return {
      level: findRecord(db, 'partnerLevel', ppi_level_id),
      // A shareholder's time is over by itself.
      ppi_status: ppi_type === 'partner' && Number(ppi_partner_end_time) <= now ? -1 : ppi_status,
      mem_memberName, mem_memberCardNum, ppi_member_name: mem_memberName, ppi_member_card_num: mem_memberCardNum,
      // What was asked for can't be asked for again.
      ppi_total_partner_amount: credited, ppi_take_partner_amount: formatAmount(credited - available),
    }
  },
})

serve(partner.getMember, (query, context) => {
  // The state has a condition of its own, since for shareholders it depends on the clock. The last
  // condition hides those who left, whatever state was asked for.
  const { list, page } = partners.page(query, {
    name: (wanted) => isPartnerFound('id', wanted), type: 'ppi_type', level: 'ppi_level_id', status: false, formId: false, selectStoreData: false, applyTime: since('created_at'),
    // Whose time ends by that day.
    time: (wanted, column) => [`${column('ppi_partner_end_time')} < ?`, whole(wanted) + day],
  }, context, inState(query.status, context), [`data ->> 'ppi_status' <> ${gone}`])
  // The answers of her form go first, so a field of the record wins over an answer of the same
  // name.
  return { list: list.map((row) => ({ ...answersIn(context.db, row.ppi_form_id), ...row })), page }
})

/** Whether the partner that a column names is found by a text: by her own name and number, or by those of her member. */
export function isPartnerFound(column: string, sought: unknown): Condition {
  // The line break between name and number keeps a text from matching across the two. Both sides
  // are lowered, so case doesn't matter.
  const [found, ...values] = anyOf([
    [`instr(lower(concat_ws(char(10), data ->> 'ppi_partner_name', data ->> 'ppi_member_mobile')), ?)`, lower(text(sought))], isFound(`data ->> 'member_id'`, sought),
  ])
  // The column goes into the SQL as it is and has to be a fixed name, such as 'id' or 'earner';
  // the sought text stays a bound value.
  return [`${column} IN (SELECT id FROM records WHERE kind = 'partner' AND ${found})`, ...values]
}

function inState(wanted: unknown, { now }: Context): Condition {
  const states = list(wanted).map((state) => text(state)).filter(Boolean)
  // The same rule as when a record is shown, so filter and display agree: a shareholder is 1 until
  // her time ends and -1 after. States are compared as text, because the wanted ones are passed as
  // a list of strings. Without any there is no condition.
  return states.length > 0 && [`CAST(iif(data ->> 'ppi_type' = 'partner', iif(data ->> 'ppi_partner_end_time' > ?, 1, -1), data ->> 'ppi_status') AS TEXT)
    IN (SELECT value FROM json_each(?))`, now, JSON.stringify(states)]
}

serve(partner.getMemberItem, (id, context) => {
  const { db, now } = context
  const record = partners.read(id, context)
  const member = findMember(db, { id: record.member_id })
  return { ...record, member: member && memberCard(db, member, now) }
})

serve(partner.getMemberTotal, (id, context) => {
  const { db, db: { sql } } = context
  const { id: partner, ppi_type } = partners.find(id, context)
  // Performance is given for staff only, whose rate depends on it.
  return {
    ...ppi_type === 'staff' && { performance: performanceOf(db, partner) },
    memberNumberTotal: Number(sql.get`SELECT count(*) count FROM partner_links WHERE partner = ${partner}`!.count),
    incomeTotal: earningsOf(db, 'partner', partner).credited,
  }
})

/** A number that may be left out. */
const numberIn = (value: unknown) => value === undefined ? undefined : whole(value)

serve(partner.setMemberData, ({ id, ppi_status, ...sent }, context) => {
  // An application is decided by its state alone; with the rest of a record comes the one that was read.
  if (ppi_status !== undefined && !Object.keys(sent).length) return decide(id, text(ppi_status), context)

  // No id, or 0, means a new partner.
  const stored = whole(id) ? partners.find(id, context) : undefined
  if (Number(stored?.ppi_status) === gone) refuse('该合伙人已被删除')
  const { ppi_partner_name, ppi_member_mobile, ppi_member_proportion } = sent
  // What was left out stays undefined and doesn't become 0, so saving only a name keeps her level
  // and member.
  const [ppi_level_id, member_id, ppi_form_id, ppi_partner_end_time] = [sent.ppi_level_id, sent.member_id, sent.ppi_form_id, sent.ppi_partner_end_time].map(numberIn)
  // Only a change of level is checked: whoever is on a closed level can still be edited.
  if (ppi_level_id && ppi_level_id !== stored?.ppi_level_id) checkOpen(ppi_level_id, context)
  // Her own id goes along, so that her record doesn't count as somebody else's.
  if (member_id && member_id !== stored?.member_id) checkFree(member_id, context, stored?.id)
  const before = stored ? undefined : formerRecord({ member_id, ppi_partner_name, ppi_member_mobile }, context)
  // The kind of an existing partner stays as it is, but one who comes back takes the kind sent
  // now. She also gets state 1 in place of -3; a new record gets its 1 from the blank.
  partners.save({
    id: stored?.id ?? before, ppi_type: stored ? undefined : sent.ppi_type, ppi_status: before && 1,
    ppi_partner_name, ppi_member_mobile, ppi_level_id, member_id, ppi_form_id, ppi_partner_end_time, ppi_member_proportion,
  }, context)
})

/** Who comes back gets her old record, with what she is still owed. Without a card she is known by name and number. */
function formerRecord({ member_id, ppi_partner_name, ppi_member_mobile }: Partial<partner.Partner>, { db }: Context) {
  // If both sides have a member, the ids alone decide and an equal name doesn't help. Otherwise
  // name and number must both be equal.
  const isHers = (left: Partial<partner.Partner>) => member_id && left.member_id ? left.member_id === member_id
    : left.ppi_partner_name === text(ppi_partner_name) && left.ppi_member_mobile === text(ppi_member_mobile)
  return recordsOf(db, 'partner', 0, { ppi_status: gone }).find(isHers)?.id
}

/** From where each decision on an application leads. */
const decided: Record<string, number[]> = { 1: [-1, -2], [-2]: [-1] }

function decide(id: unknown, to: string, context: Context) {
  // State 1 is reached from -1 or -2, and -2 from -1 alone, so repeating a decision is refused.
  // The move comes first because it yields the level to check; if that is closed, the refusal has
  // to undo the move.
  const { ppi_level_id } = moveState('partner', id, 'ppi_status', { from: decided[to], to: Number(to) }, context)
  if (to === '1') checkOpen(ppi_level_id, context)
}

function checkOpen(level: unknown, { db }: Context) {
  const { ppl_name, ppl_status } = findRecord(db, 'partnerLevel', level) ?? {}
  // A level that isn't found passes here; saving refuses it by its own check of the level.
  if (Number(ppl_status) === -1) refuse(`等级【${ppl_name}】已关闭，不再接收新的合伙人`)
}

const called: Record<partner.PartnerKind, string> = { member: '会员合伙人', staff: '员工合伙人', partner: '股东合伙人' }

/** A member is the partner of one record, and earns nothing by herself. */
function checkFree(member: number, { db }: Context, own = 0) {
  if (!findMember(db, { id: member })) refuse('会员不存在')
  // Her own record and those of partners who left don't count, so a member can become a partner
  // again. An application, in state -1 or -2, does hold her.
  const other = recordsOf(db, 'partner', 0, { member_id: member }).find(({ id, ppi_status }) => id !== own && Number(ppi_status) !== gone)
  if (other) refuse(Number(other.ppi_status) < 0 ? '该会员已申请成为合伙人，请到待审核中处理' : `该会员已是${called[other.ppi_type]}【${other.ppi_partner_name}】`)
  // This matters when an existing partner is given a card: a member she is linked to would
  // otherwise pay dividends to herself.
  if (db.sql.get`SELECT 1 FROM partner_links WHERE partner = ${own} AND member = ${member}`) refuse('该合伙人正从该会员的消费中分红，请先解绑')
}

serve(partner.checkMemberrData, ({ member_id }, context) => checkFree(whole(member_id), context))

serve(partner.delMemberrData, (payload, context) => {
  for (const id of ids(payload)) {
    // Read before the record is removed, since the form is deleted after it.
    const { ppi_form_id } = partners.find(id, context)
    // With earnings the record must stay, as the list of dividends looks up its earner and she may
    // return to what she is owed. Her links are deleted, which frees her members for other
    // partners.
    if (context.db.sql.get`SELECT 1 FROM earnings WHERE earner = ${id} LIMIT 1`) {
      context.db.sql.run`DELETE FROM partner_links WHERE partner = ${id}`
      changeRecord(context.db, 'partner', { id, ppi_status: gone })
      continue
    }
    partners.remove(id, context)
    // The kind is part of the condition, so an id that belongs to another sort of record deletes
    // nothing.
    context.db.sql.run`DELETE FROM records WHERE id = ${Number(ppi_form_id)} AND kind = 'filledForm'`
  }
})

// The order matters: applications are found by member_id and must be deleted before the last
// statement sets it to 0. Partners who were accepted or have left keep their record without a
// member.
whenErased((member, { sql }) => {
  sql.run`DELETE FROM partner_links WHERE member = ${member}`
  sql.run`DELETE FROM records WHERE kind = 'partner' AND data ->> 'member_id' = ${member} AND data ->> 'ppi_status' IN (-1, -2)`
  sql.run`UPDATE records SET data = json_set(data, '$.member_id', 0) WHERE kind = 'partner' AND data ->> 'member_id' = ${member}`
})
