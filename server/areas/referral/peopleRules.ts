import type { DistributorDetail, DistributorRow, Downline } from '#store/fxzx.ts'
import { memberCard } from '../../checkout/customers.ts'
import { conditionsOf, since } from '../../http/filters.ts'
import { moveState, plainRecords } from '../../http/plainRecords.ts'
import { serve, type Context } from '../../http/serve.ts'
import type { Row } from '../../kit/database.ts'
import { ids, text, whole } from '../../kit/input.ts'
import { pageOfRows } from '../../kit/lists.ts'
import { findRecord } from '../../kit/records.ts'
import { refuse } from '../../kit/refuse.ts'
import { storedStore } from '../../kit/stores.ts'
import { yuan } from '../../ledger/amounts.ts'
import { earningsOf } from '../../ledger/earnings.ts'
import { answersIn, columnsOf, saveAnswers } from '../forms/rules.ts'
import { findMember } from '../members/members.ts'
import { isFound } from '../members/memberSearch.ts'
import { bind } from './commission.ts'
import { hasWeight } from './levels.ts'
import { admit, admittedOf, applied, cancelled, changeLevel, personOf, refused } from './people.ts'
import { schemes } from './schemes.ts'
import { above, dissolve, putUnder } from './tree.ts'

/** Stands for the referrer of those whom nobody has brought. */
const nobody = '门店'

for (const { scheme, client, person: word } of schemes) {
  const kind = `${scheme}Member` as const

  const people = plainRecords({
    kind,
    show({ id, pfm_member_id, pfm_level_id, pfm_weights, filled }, { db }) {
      const { called, card, phone, real_name } = findMember(db, { id: pfm_member_id }) ?? {}
      const level = Number(pfm_weights) >= 0 ? findRecord(db, `${scheme}Level`, pfm_level_id) : undefined
      const { credited, withdrawn } = earningsOf(db, scheme, id)
      return {
        ...answersIn(db, filled), id,
        mem_memberName: called ?? '', mem_memberCardNum: card ?? '', mem_memberMobile: phone ?? '', mem_memberRealName: real_name ?? '',
        level, pfm_weights: level?.pfl_weights ?? pfm_weights,
        pfm_total_fxzx_amount: credited, pfm_take_fxzx_amount: withdrawn,
        parentName: nameOf(above(db, scheme, Number(pfm_member_id), 1)[0], db), sonAllCount: downlineOf(Number(pfm_member_id), db)[0]!.members,
      }
    },
  })

  const nameOf = (member: number | undefined, db: Context['db']) => member ? String(findMember(db, { id: member })?.called ?? '') : nobody

  /** How many a member has in her downline, and how many of them earn themselves: in all, then in each tier. */
  function downlineOf(member: number, { sql }: Context['db']) {
    const tiers = sql.all`SELECT tier, count(*) members, count(records.id) people FROM downlines
      LEFT JOIN records ON kind = ${kind} AND data ->> 'pfm_member_id' = +member AND data ->> 'pfm_weights' >= 0
      WHERE scheme = ${scheme} AND above = ${member} GROUP BY tier`.map(({ tier, members, people }) => ({ tier: Number(tier), members: Number(members), people: Number(people) }))
    return [0, 1, 2, 3].map((wanted) => tiers.filter(({ tier }) => !wanted || tier === wanted)
      .reduce((sum, { members, people }) => ({ members: sum.members + members, people: sum.people + people }), { members: 0, people: 0 }))
  }

  serve(client.getMemberData, (query, context) => {
    const applicants = Number(query.fxzxMemberStatus) === -1
    // Who is looked for a new referrer can't be below herself.
    const chosenFor = query.fxzxId ? Number(people.find(query.fxzxId, context).pfm_member_id) : 0
    const { list, page } = people.page(query, {
      memberInfo: (wanted, column) => isFound(column('pfm_member_id'), wanted),
      fxzxLevel: (wanted, column) => hasWeight(scheme, column('pfm_level_id'), wanted),
      becomeTime: since('pfm_become_time'), applyTime: since('pfm_apply_time'), formId: false, fxzxId: false, fxzxMemberStatus: false,
    }, context, [`data ->> 'pfm_weights' ${applicants ? `BETWEEN ${cancelled} AND ${applied}` : '>= 0'}`], chosenFor > 0 && [`data ->> 'pfm_member_id' <> ?`, chosenFor])
    const withNobody = chosenFor > 0 && whole(query.page) <= 1 && !text(query.memberInfo)
    return { list: [...withNobody ? [{ id: 0, pfm_member_id: 0, mem_memberName: storedStore(context.db, context.store).name }] : [], ...list] as DistributorRow[], page }
  })

  serve(client.getMemberItemDatas, ({ id: member }, context): DistributorDetail => {
    const { db, now } = context
    const person = personOf(db, scheme, whole(member)) ?? refuse(`该会员不是${word}`)
    const [all, one, two, three] = downlineOf(whole(member), db)
    const [parent] = above(db, scheme, whole(member), 1)
    const row = findMember(db, { id: member })
    return {
      ...people.read(person.id, context) as DistributorRow,
      member: row && memberCard(db, row, now),
      parentFxzxId: parent ? personOf(db, scheme, parent)?.id : 0,
      sonAllCount: all!.members, sonOneCount: one!.members, sonTwoCount: two!.members, sonThreeCount: three!.members,
      sonFxzxAllCount: all!.people, sonFxzxOneCount: one!.people, sonFxzxTwoCount: two!.people, sonFxzxThreeCount: three!.people,
      waitFxzxAmount: earningsOf(db, scheme, person.id).waiting,
      recordCount: Number(db.sql.get`SELECT count(DISTINCT document) count FROM earnings WHERE earner = ${person.id} AND scheme = ${scheme} AND state > 0`!.count),
      ...(person.filled && { formFieldName: columnsOf(db, findRecord(db, 'filledForm', person.filled)?.form), formFieldData: answersIn(db, person.filled) }),
    }
  })

  // An old card may still offer what has long been decided.
  serve(client.setMemberData, ({ id, pfm_weights }, context) => {
    const to = Number(text(pfm_weights) || NaN)
    if (to === 0) return void admit(context.db, scheme, { member: Number(people.find(id, context).pfm_member_id) }, context.now)
    const from = { [refused]: applied, [cancelled]: 0 }[to]
    const person = moveState(kind, id, 'pfm_weights', { from: from === undefined ? undefined : [from], to }, context)
    if (to === cancelled) dissolve(context.db, scheme, Number(person.pfm_member_id))
  })

  serve(client.setMarketMember, ({ pfm_member_id, pfm_level_id, pfm_form_id: form, tableName, fieldTemplateData }, context) => {
    if (!whole(pfm_member_id)) refuse('请选择会员')
    const { id: member } = context.ledger.member(pfm_member_id)
    const filled = text(tableName) ? saveAnswers({ memberId: member, name: text(tableName), fieldTemplateData: { ...fieldTemplateData, id: 0 } }, context).id : undefined
    admit(context.db, scheme, { member, level: whole(pfm_level_id), form, filled }, context.now)
  })

  serve(client.updateLevel, ({ fxzxId, id }, context) => changeLevel(context.db, scheme, people.find(fxzxId, context), id, context.now))

  serve(client.getLevelRecordListData, ({ fxzxId, ...query }, context) =>
    plainRecords({ kind: 'referralLevelChange' }).page(query, {}, context, [`data ->> 'person' = ?`, people.find(fxzxId, context).id]))

  serve(client.updateParent, ({ fxzxId, id }, context) => {
    const member = Number(people.find(fxzxId, context).pfm_member_id)
    if (text(id) === '') refuse(`请选择上级${word}`)
    if (whole(id)) bind(scheme, member, Number(people.find(id, context).pfm_member_id), context)
    else putUnder(context.db, scheme, member, null)
  })

  serve(client.sonMembers, ({ fxzxMemberId, memberInfo, fxzxLinkLevel, ...query }, context) => {
    const { db } = context
    const { rows, page } = pageOfRows(db, { from: 'downlines', order: 'tier, id DESC' }, [
      ['scheme = ?', scheme], ['above = ?', whole(fxzxMemberId)], ...conditionsOf({ fxzxLinkLevel }, { fxzxLinkLevel: 'tier' }, context), isFound('member', memberInfo),
    ], query)
    return { list: rows.map((row) => downlineEntry(row, db)), page }
  })

  function downlineEntry({ id, member, tier }: Row, db: Context['db']): Downline {
    const admitted = admittedOf(db, scheme, member)
    const { credited, withdrawn } = admitted ? earningsOf(db, scheme, admitted.person.id) : { credited: 0, withdrawn: 0 }
    const { orders, amount } = db.sql.get`SELECT count(DISTINCT document) orders, total(base) amount FROM
      (SELECT DISTINCT document, line, base FROM bills JOIN earnings ON document = bills.id WHERE bills.member = ${member} AND scheme = ${scheme} AND earnings.state > 0)`!
    return {
      id, fml_level: tier, mem_memberName: nameOf(member, db), pfl_name: admitted?.level.pfl_name ?? '',
      pfm_total_fxzx_amount: credited, pfm_take_fxzx_amount: withdrawn, pfm_become_time: admitted?.person.pfm_become_time ?? 0,
      sonSonCount: downlineOf(member, db)[0]!.members, sonOrderCount: Number(orders), sonOrderAmount: yuan(amount),
    }
  }

  serve(client.marketBindMember, ({ memberId, parentMemberId }, context) => {
    const { id: member } = context.ledger.member(memberId)
    if (above(context.db, scheme, member, 1).length) refuse('该会员已有上级')
    bind(scheme, member, whole(parentMemberId), context)
  })

  serve(client.delSonBind, ({ id }, { db }) => {
    const { member } = db.sql.get`SELECT member FROM referrals WHERE id = ${ids(id)[0]!} AND scheme = ${scheme}` ?? refuse('记录不存在或已被删除')
    putUnder(db, scheme, Number(member), null)
  })
}
