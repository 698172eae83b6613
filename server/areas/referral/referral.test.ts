/*
 * Plays a store's dealings with referrers through the same calls that its pages make, once for
 * each scheme. The tests share one shop and its database, so each lets new members join and looks
 * only at those. The helpers build on one another: join makes a member, admit makes her a referrer
 * and reads her back, bind and move place her in the tree. Money is moved directly through the
 * ledger, in a transaction, where no call would do. After every test the counts kept for the tree
 * are compared with a fresh count.
 */
import { afterEach, beforeAll, describe, expect, test } from 'vitest'
import * as fxzx from '#store/fxzx.ts'
import * as market from '#store/market.ts'
import * as memberList from '#store/memberList.ts'
import type { Ledger } from '../../ledger/ledger.ts'
import { openTestShop } from '../../testShop.ts'
import { tillLedger } from '../../testing.ts'
import { schemes } from './schemes.ts'

const { server: { db }, call } = await openTestShop()

// What was counted before holds only as long as nothing has changed.
afterEach(() => expect(db.sql.all`SELECT * FROM downline_counts known WHERE (counts ->> 'sonAllCount', counts ->> 'sonFxzxAllCount') IS NOT
  (SELECT count(*), count(records.id) FROM downlines LEFT JOIN records ON kind = known.scheme || 'Member' AND data ->> 'pfm_member_id' = +downlines.member AND data ->> 'pfm_weights' >= 0
    WHERE downlines.scheme = known.scheme AND above = known.member)`).toEqual([]))

/**
 * Counted up before use, so every member gets a card number of her own: the first is 80000001.
 */
let card = 80_000_000
async function join(mem_memberName: string) {
  const { data } = await call(memberList.setData, { mem_memberCardNum: String(++card), mem_memberName, membercardlevel_id: 1 })
  return Number(data.id)
}
/**
 * The work runs inside a transaction, so a ledger step that throws leaves nothing half done for
 * the tests after it.
 */
const atTill = <Result>(work: (ledger: Ledger) => Result) => db.transaction(() => work(tillLedger(db)))

describe.each(schemes)('$scheme', ({ scheme, client }) => {
  // Filled in only by beforeAll, so tests and helpers may read these when they run, but not while
  // the cases are being collected.
  let [usual, higher]: fxzx.DistributionLevel[] = []
  beforeAll(async () => void ([usual, higher] = (await call(client.getLevelList, undefined)).data))

  // The two schemes take the ids to delete in different shapes: a list for fxzx, an object for the
  // other.
  const remove = ({ id }: fxzx.DistributionLevel) => scheme === 'fxzx' ? call(fxzx.delAll, [id]) : call(market.delAll, { id })

  const recordOf = async (member: number) => (await call(client.getMemberItemDatas, { id: member })).data
  // The default level is read at the time of the call, when beforeAll has already run. The success
  // message is checked here, so a test that goes on has somebody who was really admitted.
  const admit = async (member: number, level = usual!) => {
    const { message } = await call(client.setMarketMember, { pfm_member_id: member, pfm_level_id: level.id, pfm_weights: level.pfl_weights })
    expect(message).toBe('操作成功')
    return recordOf(member)
  }
  // The names are handled side by side, but each joins before she is admitted. The result is typed
  // as three people, whatever number of names is given.
  const people = async (...names: string[]) => Promise.all(names.map(async (name) => (await admit(await join(name))))) as Promise<[fxzx.DistributorDetail, fxzx.DistributorDetail, fxzx.DistributorDetail]>
  const bind = (memberId: fxzx.DistributorDetail | number, parent: fxzx.DistributorDetail) =>
    call(client.marketBindMember, { memberId: typeof memberId === 'number' ? memberId : memberId.pfm_member_id, parentMemberId: parent.pfm_member_id })
  // The target may be a whole person, whose id is then used, or just an id; 0 moves somebody back
  // to the store.
  const move = (person: fxzx.DistributorDetail, to: { id: unknown }) => call(client.updateParent, { fxzxId: person.id, ...to } as { fxzxId: number })

  test('an application is decided once, and an old card turns nobody out', async () => {
    const { id, pfm_member_id } = await admit(await join('申请人'))
    const decide = async (pfm_weights: number) => (await call(client.setMemberData, { id, pfm_level_id: pfm_weights || '1', pfm_weights })).code
    // Writes the state straight into the record, past all rules, so that each wish can be tried
    // from each state. It returns the answer's code together with the state that is left
    // afterwards.
    const stateAfter = async (state: number, wish: number) => {
      db.sql.run`UPDATE records SET data = json_set(data, '$.pfm_weights', json(${String(state)})) WHERE id = ${Number(id)}`
      const code = await decide(wish)
      return [code, Number((await recordOf(Number(pfm_member_id))).pfm_weights)]
    }
    const wishes = [0, -2, -3]
    const outcome: unknown[] = []
    // One after the other, as all twelve tries use the same record.
    for (const state of [-1, -2, -3, 0]) for (const wish of wishes) outcome.push(await stateAfter(state, wish))
    // Rows are the states -1, -2, -3 and 0, columns the wishes 0, -2 and -3. An applicant can be
    // admitted or refused but not cancelled; somebody refused or cancelled can only be admitted;
    // somebody admitted can only be cancelled. Every 400 leaves the state as it was.
    expect(outcome).toEqual([
      [200, 0], [200, -2], [400, -1],
      [200, 0], [400, -2], [400, -2],
      [200, 0], [400, -3], [400, -3],
      [400, 0], [400, 0], [200, -3],
    ])
    expect((await call(client.setMarketMember, { pfm_member_id: '', pfm_level_id: usual!.id, pfm_weights: 0 })).message).toBe('请选择会员')
    // The last try left her cancelled. Admitting her again takes up the same record instead of
    // making a second one.
    expect((await admit(Number(pfm_member_id))).id).toBe(id)
  })

  test('the form of an application is answered in full, and read with it', async () => {
    const { pfc_form_id: pfm_form_id } = (await call(client.getConfigData, undefined)).data!
    const member = await join('填表人')
    // The answers are copied into a new object, and the form's id comes from the settings of the
    // scheme under test.
    const send = (fieldTemplateData: object) => call(client.setMarketMember, { pfm_member_id: member, pfm_level_id: usual!.id, pfm_weights: 0, pfm_form_id, tableName: 'promoter', fieldTemplateData: { ...fieldTemplateData } })
    // A required answer is missing, so nobody is admitted; the same member succeeds with it on the
    // next line.
    expect((await send({ wechat: 'abc' })).message).toBe('主要推广渠道为必填项')
    expect((await send({ wechat: 'abc', channel: '朋友圈' })).code).toBe(200)
    expect(await recordOf(member)).toMatchObject({ formFieldName: [{ headerName: '微信号' }, {}, {}], formFieldData: { wechat: 'abc' } })
  })

  test('somebody is moved with all whom she has brought, and never below herself', async () => {
    const [top, middle, other] = await people('上', '中', '旁')
    // Admitted on her own, as people is typed for three. The guest only joins and never becomes a
    // referrer, which the counts below rely on.
    const lower = await admit(await join('下'))
    const guest = await join('客')
    // Builds one chain: top, middle, lower, guest. The other stays apart as the place to move to.
    for (const [one, parent] of [[middle, top], [lower, middle], [guest, lower]] as const) expect((await bind(one, parent)).code).toBe(200)
    expect((await bind(guest, other)).message).toBe('该会员已有上级【下】')
    // Top can't be put below herself, nor below anybody in her own chain, as that would close a
    // circle.
    for (const parent of [top, middle, lower]) expect((await move(top, parent)).message).toContain('本人的下级')
    // Three are below top: middle, lower and guest. Two of them are referrers, and the one on the
    // third step is the guest, who is not.
    expect(await recordOf(Number(top.pfm_member_id))).toMatchObject({ parentName: '门店', sonAllCount: 3, sonFxzxAllCount: 2, sonThreeCount: 1, sonFxzxThreeCount: 0 })

    // Kept from before the move, to be used when it is out of date.
    const { list: before } = (await call(client.sonMembers, { fxzxMemberId: top.pfm_member_id })).data
    expect((await move(middle, other)).code).toBe(200)
    // Nor does a list that was read before take her from there.
    expect((await call(client.delSonBind, { id: before[0]!.id })).code).toBe(400)
    const below = async ({ pfm_member_id }: fxzx.DistributorDetail, fxzxLinkLevel = '') =>
      (await call(client.sonMembers, { fxzxMemberId: pfm_member_id, fxzxLinkLevel })).data.list.map(({ mem_memberName, fml_level }) => [mem_memberName, fml_level])
    // Moving middle alone brings lower and guest along, so their steps below the new parent are 2
    // and 3, and nothing is left below top. Asking for step 2 gives lower only.
    expect([await below(top), await below(other), await below(other, '2')]).toEqual([[], [['中', 1], ['下', 2], ['客', 3]], [['下', 2]]])

    // Who is cancelled stays where she is, and those whom she has brought are nobody's.
    await call(client.setMemberData, { id: middle.id, pfm_weights: -3 })
    for (const { message } of [await move(middle, { id: 0 }), await call(client.updateLevel, { fxzxId: middle.id, id: higher!.id })]) expect(message).toContain('已不是')
    // Cancelling middle cuts only the ties directly below her: she is still under other, and the
    // guest is still under lower.
    expect([await below(other), await below(middle), await below(lower)]).toEqual([[['中', 1]], [], [['客', 1]]])
    // Somebody cancelled can't be given anybody new.
    expect((await bind(lower, middle)).code).toBe(400)
    expect((await move(lower, { id: 0 })).code).toBe(200)

    // Nor does anybody belong to a member who is deleted for good.
    await call(memberList.setData, { id: other.pfm_member_id, mem_memberStatus: 2 })
    // The status is set to 2 before the member is deleted for good.
    expect((await call(memberList.delData, [Number(other.pfm_member_id)])).code).toBe(200)
    // Her referrer is gone, so the store is named in her place.
    expect((await recordOf(Number(middle.pfm_member_id))).parentName).toBe('门店')
    expect((await call(client.setMemberData, { id: other.id, pfm_weights: 0 })).message).toBe('会员不存在')

    const { list } = (await call(client.sonMembers, { fxzxMemberId: lower.pfm_member_id })).data
    await call(client.delSonBind, { id: list[0]!.id })
    expect(await below(lower)).toEqual([])
    // Asks for possible referrers of lower: the store leads the list with id 0, and lower herself
    // must not be offered.
    const choice = (await call(client.getMemberData, { fxzxId: lower.id, fxzxMemberStatus: 1, pSize: 100 })).data.list
    expect(choice[0]).toMatchObject({ id: 0, pfm_member_id: 0 })
    expect(choice.some(({ id }) => id === lower.id)).toBe(false)
  })

  test('a level that is off takes nobody new, and one in use stays', async () => {
    const blank = { pfl_name: '新等级', pfl_status: 1, pfl_type: 1, pfl_upgrade_property: [2, 11] }
    const save = async (level: object) => (await call(client.setData as typeof fxzx.setData, { ...blank, ...level })).message
    // Weight 0 marks the default level, and there can be only one.
    expect(await save({ pfl_weights: 0 })).toBe('已有默认等级')
    expect(await save({ pfl_weights: '' })).toBe('请选择等级权重')
    expect(await save({ pfl_weights: higher!.pfl_weights })).toBe('该权重已被其他等级使用')
    expect(await save({ pfl_weights: 7, pfl_one_fxzx_proportion: 100 })).toContain('99.9')
    // The other side of the same rule: the default level can't take another weight, or none would
    // be left.
    expect(await save({ id: usual!.id, pfl_weights: 8 })).toBe('必须有一个默认等级')
    expect(await save({ pfl_weights: 7 })).toBe('操作成功')
    const level = (await call(client.getListData, { levelName: '新等级' })).data.list[0]!
    // Sent as a list of numbers, read back as text joined by commas.
    expect(level.pfl_upgrade_property).toBe('2,11')
    const options = (await call(client.getLevelOption, { weights: 7 })).data
    // Weights used by other levels are disabled, while 7 stays open because it is the one being
    // asked about.
    expect([options.defaultLevel, options.levelOptions.filter(({ disable }) => disable).map(({ value }) => value)]).toEqual([1, [1, 2]])

    const person = await admit(await join('升级'))
    expect((await call(client.updateLevel, { fxzxId: person.id })).message).toBe('请选择等级')
    expect((await call(client.updateLevel, { fxzxId: person.id, ...level })).code).toBe(200)
    // The fields run against their names: mlr_after_name holds the level she left, mlr_before_name
    // the one she got. Mode 1 is a change made by hand.
    expect((await call(client.getLevelRecordListData, { fxzxId: person.id })).data.list).toMatchObject([{ mlr_after_name: usual!.pfl_name, mlr_before_name: '新等级', mlr_mode: 1 }])
    await call(client.setData as typeof fxzx.setData, { id: level.id, pfl_status: 2 })
    expect((await call(client.setMarketMember, { pfm_member_id: await join('来晚'), pfm_level_id: level.id, pfm_weights: 7 })).message).toContain('已关闭')
    // Somebody still has this level although it is off, so it can't be deleted until she is moved
    // to another one.
    expect((await remove(level)).message).toContain('可以改为关闭')
    expect((await remove(usual!)).message).toBe('默认等级不能删除')
    await call(client.updateLevel, { fxzxId: person.id, id: usual!.id })
    expect((await remove(level)).code).toBe(200)
  })

  test('what was asked for is paid once, whoever taps first', async () => {
    const { id, pfm_member_id } = await admit(await join('提现人'))
    const member = Number(pfm_member_id)
    const ask = (amount: number) => atTill((ledger) => ledger.askFor({ scheme, earner: Number(id), member, amount, way: 'balance' }))
    atTill((ledger) => ledger.earn({ scheme, earner: Number(id), member, amount: 50, due: 0 }))
    // Of the 50 earned, 30 are now spoken for and 20 are left, so 20.01 is one cent too much.
    const request = ask(30)
    expect(() => ask(20.01)).toThrow('不能大于可提现金额')
    // The amount, the member and the times are sent along wrong on purpose; only the status may be
    // taken from the card.
    const decide = async (ftr_status: number) => (await call(client.setTakeAmountData, { id: request, ftr_amount: 5000, ftr_member_id: 1, ftr_status, ftr_check_time: 1, ftr_end_time: 1 })).code
    // A new request can't be paid (3) at once. It is approved (2), can't be turned down (4) from
    // there, but can go back to waiting (1) and be approved again.
    expect([await decide(3), await decide(2), await decide(4), await decide(1), await decide(2)]).toEqual([400, 200, 400, 200, 200])
    // Two payments arrive together. Which one wins doesn't matter, so the codes are sorted:
    // exactly one goes through.
    expect((await Promise.all([decide(3), decide(3)])).toSorted()).toEqual([200, 400])
    expect(await decide(1)).toBe(400)
    // The way was balance, so the 30 arrive once in the member's own money.
    expect(atTill((ledger) => ledger.member(member).money)).toBe(30)
    const now = Date.now() / 1000
    const { data } = await call(client.getTakeItemData, { id: request })
    expect(data).toMatchObject({ ftr_amount: 30, ftr_status: 3, fxzx: { pfm_total_fxzx_amount: 50, level: { pfl_name: usual!.pfl_name } }, member: { mem_memberName: '提现人' } })
    // The time is that of the decision, not the 1 that was sent.
    expect(Number(data.ftr_check_time)).toBeGreaterThan(now - 60)
    // The level filter finds her with 11 and not with 1, while she is on the default level.
    expect((await call(client.takeRecords, { memberInfo: '提现人', takeStatus: [3, 4], fxzxLevel: 11, takeMode: 'balance' })).data.list).toMatchObject([{ id: request, pfl_name: usual!.pfl_name }])
    expect((await call(client.takeRecords, { memberInfo: '提现人', fxzxLevel: 1 })).data.list).toEqual([])
    // Cancels her and sends a false total with it. What she earned and took still comes from the
    // ledger, so it reads 50 and 30.
    await call(client.setMemberData, { id, pfm_total_fxzx_amount: 9999, pfm_weights: -3 })
    expect(await recordOf(member)).toMatchObject({ pfm_total_fxzx_amount: 50, pfm_take_fxzx_amount: 30 })

    // A cancelled referrer may still ask for what she has earned. After 30 and 15 of the 50 there
    // are 5 left, the commission that she would lose.
    const last = ask(15)
    await call(memberList.setData, { id: member, mem_memberStatus: 2 })
    // Before she is deleted for good one is told what she loses.
    expect((await call(memberList.getListData, { state: 2, page: 1, pSize: 100 })).data.list).toContainEqual(expect.objectContaining({ id: member, commission: 5 }))
    await call(memberList.delData, [member])
    // The request outlives the member and is listed under a name that says she was deleted.
    expect((await call(client.takeRecords, {})).data.list[0]).toMatchObject({ id: last, mem_memberName: '已删除会员' })
    expect((await call(client.getTakeItemData, { id: last })).data.member!.mem_memberName).toBe('已删除会员')
  })
})
