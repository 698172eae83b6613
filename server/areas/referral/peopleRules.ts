/*
 * Answers a store's requests about the people of each scheme, with one set of handlers per entry
 * of schemes. Where somebody stands is kept in pfm_weights of her record: 0 or more once she is
 * admitted, negative while she has applied or after she was refused or cancelled. The list and the
 * single view both build on the same shown row, which joins her record with her member, level,
 * earnings and place in the tree. Both ways of admitting end in testLevels, since a newly admitted
 * member may already have reached a higher level.
 */
import type { DistributorDetail, DistributorRow } from '#store/fxzx.ts'
import { memberCard } from '../../checkout/customers.ts'
import { since } from '../../http/filters.ts'
import { moveState, plainRecords } from '../../http/plainRecords.ts'
import { serve } from '../../http/serve.ts'
import { text, whole } from '../../kit/input.ts'
import { findRecord } from '../../kit/records.ts'
import { refuse } from '../../kit/refuse.ts'
import { storedStore } from '../../kit/stores.ts'
import { earningsOf } from '../../ledger/earnings.ts'
import { answersIn, columnsOf, saveAnswers } from '../forms/rules.ts'
import { findMember } from '../members/members.ts'
import { isFound } from '../members/memberSearch.ts'
import { hasWeight } from './levels.ts'
import { admit, admittedAs, applied, cancelled, changeLevel, personOf, refused } from './people.ts'
import { testLevels } from './rising.ts'
import { schemes } from './schemes.ts'
import { above, dissolve, downlineOf } from './tree.ts'

for (const { scheme, client, person: word } of schemes) {
  const kind = `${scheme}Member` as const

  const people = plainRecords({
    kind,
    // The member may be gone for good while the record stays, so the name, card and phone fall
    // back to empty text instead of failing.
    show({ id, pfm_member_id, pfm_level_id, pfm_weights, filled }, { db }) {
      const { called, card, phone, real_name } = findMember(db, { id: pfm_member_id }) ?? {}
      // A level is looked up only for the admitted. The weight shown is then that of the level,
      // and the record's own stands in where there is none, so applicants keep their negative
      // value.
      const level = Number(pfm_weights) >= 0 ? findRecord(db, `${scheme}Level`, pfm_level_id) : undefined
      const { credited, withdrawn } = earningsOf(db, scheme, id)
      // At most one step up is asked for, so this is the direct referrer or nothing; without one
      // the store itself is named as parent.
      const [parent] = above(db, scheme, Number(pfm_member_id), 1)
      return {
        ...answersIn(db, filled), id,
        mem_memberName: called ?? '', mem_memberCardNum: card ?? '', mem_memberMobile: phone ?? '', mem_memberRealName: real_name ?? '',
        level, pfm_weights: level?.pfl_weights ?? pfm_weights,
        pfm_total_fxzx_amount: credited, pfm_take_fxzx_amount: withdrawn,
        parentName: parent ? findMember(db, { id: parent })?.called : '门店', ...downlineOf(db, scheme, Number(pfm_member_id)),
      }
    },
  })

  serve(client.getMemberData, (query, context) => {
    // A status of -1 asks for everybody who is not admitted, from cancelled (-3) up to applied
    // (-1); any other status lists those at 0 or more.
    const applicants = Number(query.fxzxMemberStatus) === -1
    // Who is looked for a new referrer can't be below herself.
    const chosenFor = query.fxzxId ? Number(people.find(query.fxzxId, context).pfm_member_id) : 0
    // The status becomes a condition on pfm_weights. Whoever the referrer is chosen for is left
    // out of the list only when fxzxId was given, as chosenFor is 0 otherwise.
    const { list, page } = people.page(query, {
      memberInfo: (wanted, column) => isFound(column('pfm_member_id'), wanted),
      fxzxLevel: (wanted, column) => hasWeight(scheme, column('pfm_level_id'), wanted),
      becomeTime: since('pfm_become_time'), applyTime: since('pfm_apply_time'), formId: false, fxzxId: false, fxzxMemberStatus: false,
    }, context, [`data ->> 'pfm_weights' ${applicants ? `BETWEEN ${cancelled} AND ${applied}` : '>= 0'}`], chosenFor > 0 && [`data ->> 'pfm_member_id' <> ?`, chosenFor])
    // The store can be chosen as referrer too, under id 0. It is put on top of the first page
    // only, and not while a member is searched for; the page figures don't count it.
    const withStore = chosenFor > 0 && whole(query.page) <= 1 && !text(query.memberInfo)
    return { list: [...withStore ? [{ id: 0, pfm_member_id: 0, mem_memberName: storedStore(context.db, context.store).name }] : [], ...list] as DistributorRow[], page }
  })

  // The id asked for is that of the member, not of her record, which is why personOf comes first
  // and everything about earnings goes by person.id.
  serve(client.getMemberItemDatas, ({ id: member }, context): DistributorDetail => {
    const { db, now } = context
    const person = personOf(db, scheme, whole(member)) ?? refuse(`该会员不是${word}`)
    const [parent] = above(db, scheme, whole(member), 1)
    const row = findMember(db, { id: member })
    // An order can credit her through several lines, so recordCount takes distinct documents:
    // three credited lines of one bill count as 1. The form's columns and answers are added only
    // if she has filled one in.
    return {
      ...people.read(person.id, context) as DistributorRow,
      member: row && memberCard(db, row, now),
      parentFxzxId: parent ? personOf(db, scheme, parent)?.id : 0,
      waitFxzxAmount: earningsOf(db, scheme, person.id).waiting,
      recordCount: Number(db.sql.get`SELECT count(DISTINCT document) count FROM earnings JOIN bills ON bills.id = document
        WHERE earner = ${person.id} AND scheme = ${scheme} AND earnings.state > 0 AND bills.state = 1`!.count),
      ...(person.filled && { formFieldName: columnsOf(db, findRecord(db, 'filledForm', person.filled)?.form), formFieldData: answersIn(db, person.filled) }),
    }
  })

  // An old card may still offer what has long been decided.
  serve(client.setMemberData, ({ id, pfm_weights }, context) => {
    // Number of an empty text is 0, which would admit her; NaN keeps a missing weight from being
    // taken for that wish.
    const to = Number(text(pfm_weights) || NaN)
    if (to === 0) {
      // Going through the ledger refuses a member who no longer exists, before anything is
      // written.
      const { id: member } = context.ledger.member(people.find(id, context).pfm_member_id)
      admit(context.db, scheme, { member }, context.now)
      return testLevels(scheme, member, context)
    }
    // The wish decides which state she must be in: refusing (-2) needs an open application (-1),
    // cancelling (-3) needs somebody admitted (0).
    const from = { [refused]: applied, [cancelled]: 0 }[to]
    const person = moveState(kind, id, 'pfm_weights', { from: from === undefined ? undefined : [from], to }, context)
    // Comes after the move, so a cancellation that is turned down leaves those below her where
    // they are.
    if (to === cancelled) dissolve(context.db, scheme, Number(person.pfm_member_id))
  })

  serve(client.setMarketMember, ({ pfm_member_id, pfm_level_id, pfm_form_id: form, tableName, fieldTemplateData }, context) => {
    if (!whole(pfm_member_id)) refuse('请选择会员')
    const { id: member } = context.ledger.member(pfm_member_id)
    // The answers are saved first because admit needs their id. The id of 0 is set after the
    // spread and so overrides one that was sent along.
    const filled = text(tableName) ? saveAnswers({ memberId: member, name: text(tableName), fieldTemplateData: { ...fieldTemplateData, id: 0 } }, context).id : undefined
    admit(context.db, scheme, { member, level: whole(pfm_level_id), form, filled }, context.now)
    // Runs after admit, as only the admitted can rise.
    testLevels(scheme, member, context)
  })

  // admittedAs turns down whoever is no longer admitted, so a cancelled person can't be given a
  // level.
  serve(client.updateLevel, ({ fxzxId, id }, context) => changeLevel(context.db, scheme, admittedAs(context.db, scheme, fxzxId), id, context.now))

  // fxzxId is taken out of the query and looked up among the people of this scheme first; the
  // history is then limited to the id of the record found.
  serve(client.getLevelRecordListData, ({ fxzxId, ...query }, context) =>
    plainRecords({ kind: 'referralLevelChange' }).page(query, {}, context, [`data ->> 'person' = ?`, people.find(fxzxId, context).id]))
}
