/*
 * Serves, for each scheme, the pages on who stands under whom: changing a parent, listing those
 * below, binding a member and undoing a bond. A new parent goes through bind, so that rewards and
 * level tests follow; taking a parent away goes straight to putUnder with null. Listed rows are
 * completed by downlineEntry.
 */
import type { Downline } from '#store/fxzx.ts'
import { serve } from '../../http/serve.ts'
import type { Database, Row } from '../../kit/database.ts'
import { ids, text, whole } from '../../kit/input.ts'
import { pageOfRows } from '../../kit/lists.ts'
import { findRecord } from '../../kit/records.ts'
import { refuse } from '../../kit/refuse.ts'
import { yuan } from '../../ledger/amounts.ts'
import { earningsOf } from '../../ledger/earnings.ts'
import { findMember } from '../members/members.ts'
import { isFound } from '../members/memberSearch.ts'
import { bind } from './commission.ts'
import { admittedAs, admittedOf } from './people.ts'
import { schemes, type Scheme } from './schemes.ts'
import { above, downlineOf, putUnder } from './tree.ts'

for (const { scheme, client, person: word } of schemes) {
  serve(client.updateParent, ({ fxzxId, id }, context) => {
    // The page sends the id of the distributor's or agent's record, while the tree is kept by
    // member, so the one is turned into the other.
    const member = Number(admittedAs(context.db, scheme, fxzxId).pfm_member_id)
    // An empty choice is refused here, lest it be taken for 0 and cut her off from her parent.
    if (text(id) === '') refuse(`请选择上级${word}`)
    // 0 stands for the store.
    if (whole(id)) bind(scheme, member, Number(findRecord(context.db, `${scheme}Member`, id)?.pfm_member_id ?? 0), context)
    else putUnder(context.db, scheme, member, null)
  })

  serve(client.sonMembers, ({ fxzxMemberId, memberInfo, fxzxLinkLevel, ...query }, { db }) => {
    // A tier of 0 or none adds no condition, so all tiers are listed.
    const { rows, page } = pageOfRows(db, { from: 'downlines', order: 'tier, id DESC' }, [
      ['scheme = ?', scheme], ['above = ?', whole(fxzxMemberId)], whole(fxzxLinkLevel) && ['tier = ?', whole(fxzxLinkLevel)], isFound('member', memberInfo),
    ], query)
    return { list: rows.map((row) => downlineEntry(row, db)), page }
  })

  serve(client.marketBindMember, ({ memberId, parentMemberId }, context) => {
    const { id: member } = context.ledger.member(memberId)
    // Only members without a parent are bound here; moving one who has a parent is left to
    // updateParent.
    const parent = nameOfParent(context.db, scheme, member)
    if (parent) refuse(`该会员已有上级【${parent}】`)
    bind(scheme, member, whole(parentMemberId), context)
  })

  serve(client.delSonBind, ({ id }, { db }) => {
    // The id is that of the bond, not of the member. With the scheme in the condition, a bond of
    // another scheme isn't found.
    const { member } = db.sql.get`SELECT member FROM referrals WHERE id = ${ids(id)[0]!} AND scheme = ${scheme}` ?? refuse('记录不存在或已被删除')
    putUnder(db, scheme, Number(member), null)
  })
}

function nameOfParent(db: Database, scheme: Scheme, member: number) {
  const [parent] = above(db, scheme, member, 1)
  return parent ? String(findMember(db, { id: parent })!.called) : undefined
}

/**
 * A line of 100 that three tiers earn by stands in earnings three times; the inner DISTINCT counts
 * it once, so the amount is 100 and not 300.
 */
function downlineEntry({ scheme, id, member, tier }: Row, db: Database): Downline {
  // Someone below needn't take part herself; then her level is empty and her earnings are 0.
  const admitted = admittedOf(db, scheme, member)
  const { credited, withdrawn } = admitted ? earningsOf(db, scheme, admitted.person.id) : { credited: 0, withdrawn: 0 }
  // From her own bills: the other way round leads through all that anybody has earned.
  const { orders, amount } = db.sql.get`SELECT count(DISTINCT document) orders, total(base) amount FROM
    (SELECT DISTINCT document, line, base FROM bills CROSS JOIN earnings ON document = bills.id WHERE bills.member = ${member} AND bills.state = 1 AND scheme = ${scheme} AND earnings.state > 0)`!
  return {
    id, fml_level: tier, mem_memberName: findMember(db, { id: member })?.called, parentName: nameOfParent(db, scheme, member), pfl_name: admitted?.level.pfl_name ?? '',
    pfm_total_fxzx_amount: credited, pfm_take_fxzx_amount: withdrawn, pfm_become_time: admitted?.person.pfm_become_time ?? 0,
    sonSonCount: downlineOf(db, scheme, member).sonAllCount, sonOrderCount: Number(orders), sonOrderAmount: yuan(amount),
  }
}
