/*
 * Ties members to the partner who earns from what they pay, and lists these ties with their sums.
 * One check of whether a member is free serves both the question asked beforehand and the linking
 * itself. The list takes its page of links from one query and the partner's earnings from another,
 * and joins them by member.
 */
import * as partner from '#store/partner.ts'
import { serve, type Context } from '../../http/serve.ts'
import { ids, whole } from '../../kit/input.ts'
import { pageOfRows } from '../../kit/lists.ts'
import { refuse } from '../../kit/refuse.ts'
import { yuan } from '../../ledger/amounts.ts'
import { findMember } from '../members/members.ts'
import { isFound } from '../members/memberSearch.ts'
import { paidSince } from './earning.ts'
import { partners } from './partners.ts'

serve(partner.getMemberLink, (query, context) => {
  const { db } = context
  const { id } = partners.find(query.pml_partner_id, context)
  const { rows, page } = pageOfRows(db, { columns: `members.*, partner_links.id link, at, ${paidSince} paid`, from: 'partner_links JOIN members ON members.id = member', order: 'link DESC' }, [
    ['partner = ?', id], isFound('member', query.name),
  ], query)
  // Grouped by member, not by link, so what was earned through an earlier link to the same partner
  // counts too. DISTINCT counts a document once even if it has several earnings.
  const earned = new Map(db.sql.all`SELECT member, count(DISTINCT document) orders, sum(amount) amount FROM earnings
    WHERE earner = ${id} AND scheme = 'partner' AND state > 0 GROUP BY member`.map(({ member, ...sums }) => [member, sums]))
  return {
    list: rows.map(({ id: member, link, card, phone, called, at, paid }) => {
      // A member who has earned her partner nothing yet isn't in the map and shows zeros.
      const { orders = 0, amount = 0 } = earned.get(member) ?? {}
      return {
        id: link, mem_memberCardNum: card ?? '', mem_memberMobile: phone ?? '', mem_memberName: called,
        sonOrderCount: Number(orders), sonSonCount: yuan(amount), sonConsumeAmount: yuan(paid), created_at: at,
      }
    }),
    page,
  }
})

function checkFree(member: number, { db }: Context) {
  if (!findMember(db, { id: member })) refuse('会员不存在')
  const linked = db.sql.get`SELECT data ->> 'ppi_partner_name' name FROM partner_links JOIN records ON records.id = partner WHERE member = ${member}`
  if (linked) refuse(`该会员已绑定合伙人【${linked.name}】`)
}

serve(partner.checkMemberLinkData, ({ member_id }, context) => checkFree(whole(member_id), context))

serve(partner.setMemberLinkData, ({ pml_partner_id, pml_member_id }, context) => {
  const { id, ppi_type, ppi_status, member_id } = partners.read(pml_partner_id, context)
  const member = whole(pml_member_id)
  // Checked again here, since an earlier answer that the member is free reserves nothing.
  checkFree(member, context)
  if (member === member_id) refuse('不能绑定合伙人本人')
  // State 1 is required, so open applications and partners who left get no links.
  if (ppi_type === 'partner' || Number(ppi_status) !== 1) refuse('该合伙人不能绑定会员')
  context.db.sql.run`INSERT INTO partner_links (partner, member, at) VALUES (${id}, ${member}, ${context.now})`
})

serve(partner.delMemberLinkData, (payload, { db }) => {
  // These are ids of links, as the list gives them, not of members.
  for (const id of ids(payload)) db.sql.run`DELETE FROM partner_links WHERE id = ${id}`
})
