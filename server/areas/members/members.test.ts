/*
 * Tests members and their levels through the calls that the pages make: search and lists, unique
 * numbers, card states, deletion, the gifts of levels, and opening a card with a package. Most
 * tests open a member with open, alter her with change and read the answer or the list again.
 * Where a state can't be reached by a call, such as a card whose time has run out, it is written
 * straight into the database. One shop serves the whole file, so levels and settings changed by
 * one test remain for those after it.
 */
import { describe, expect, test } from 'vitest'
import { NEVER } from '#shared/time.ts'
import * as commonSettings from '#store/commonSettings.ts'
import * as components from '#store/components.ts'
import { setPointsData } from '#store/deductPoint.ts'
import * as goodsCount from '#store/goodsCount.ts'
import * as invoice from '#store/invoice.ts'
import * as memberLevel from '#store/memberLevel.ts'
import * as memberList from '#store/memberList.ts'
import * as memberTag from '#store/memberTag.ts'
import * as paidreg from '#store/paidreg.ts'
import * as quickConsume from '#store/quickConsume.ts'
import * as track from '#store/track.ts'
import { paid, settle } from '../../testing.ts'
import { openTestShop, receiptOf } from '../../testShop.ts'

const { server, call } = await openTestShop({ members: 0 })

/**
 * Whole seconds, the unit in which end times are stored and sent.
 */
const now = () => Math.floor(Date.now() / 1000)
const levelNamed = async (name: string) => (await call(memberLevel.getAllData, undefined)).data.find(({ mcl_level_name }) => mcl_level_name === name)!

/**
 * Counted up before each opening, so that card and phone are new every time; a repeated number
 * would be refused.
 */
let phone = 19911110000
/**
 * The given fields come last and so replace the defaults. The message is checked here so that a
 * failed opening shows up at once rather than in a later step of the test.
 */
async function open(fields: memberList.MemberChange = {}) {
  phone++
  const { data, message } = await call(memberList.setData, {
    mem_memberCardNum: `A${phone}`, mem_memberMobile: String(phone), mem_memberName: '新客', membercardlevel_id: (await levelNamed('普通会员')).id, ...fields,
  })
  expect(message).toBe('操作成功')
  return data
}
/**
 * With an id, setData changes a member instead of opening one. The whole answer is returned, as
 * many tests look at the code or message of a refusal.
 */
const change = (id: unknown, fields: memberList.MemberChange) => call(memberList.setData, { id: id as number, ...fields })
const find = async (filter: Partial<memberList.MemberFilter>) =>
  (await call(memberList.getListData, { page: 1, pSize: 100, state: 1, ...filter })).data.list.map(({ mem_memberName }) => mem_memberName)

describe('a search', () => {
  test('finds any part of a name or number', async () => {
    await open({ mem_memberName: '欧阳采薇', mem_memberRealName: 'Vivian Ouyang', mem_memberCardNum: 'VIP00821', mem_memberIdentityNum: '33010619900412001X' })
    // These cover a single character, any letter case, a piece across the space of the real name,
    // and texts longer than four letters. For 412001x the index is asked for the pieces of its
    // last six letters, and the whole text is then compared.
    for (const text of ['薇', '阳采', '欧阳采薇', 'vivian', 'n O', 'vip00821', '821', '412001x', '330106199004']) {
      expect([text, await find({ text })]).toEqual([text, ['欧阳采薇']])
    }
    // The right characters in the wrong order don't match, nor does a text with one letter left
    // out. Quote, star and OR are searched as letters and don't act as operators of the index. The
    // text stands beside its result so that a failure tells which one it was.
    for (const text of ['薇采', 'vivin', '00280', '821821', '"', '*', 'OR', '%']) expect([text, await find({ text })]).toEqual([text, []])
  })

  test('follows what is changed', async () => {
    const { id } = await open({ mem_memberName: '上官云' })
    // The old pieces must go when the new ones are written, or she would still be found by her
    // former name.
    await change(id, { mem_memberName: '司徒云' })
    expect([await find({ text: '上官' }), await find({ text: '司徒' })]).toEqual([[], ['司徒云']])
    // Status 2 moves her to the recycle bin. Pieces are marked by list, so the index has to be
    // written anew for this change as well, though no name or number differs.
    await change(id, { mem_memberStatus: 2 })
    expect([await find({ text: '司徒' }), await find({ text: '司徒', state: 2 })]).toEqual([[], ['司徒云']])
    // All members opened here have phones that begin with 199. The total must count everyone
    // found, not the rows of the page.
    const found = async (pSize: number) => (await call(memberList.getListData, { page: 1, pSize, state: 1, text: '199' })).data.page.totalCount
    expect(await found(1)).toBe(await found(100))
  })
})

test('lists are of one state, level, tag, or of cards that have ended', async () => {
  const silver = await levelNamed('银卡会员')
  const tag = (await call(memberTag.getAllTag, undefined)).data[0]!
  // A locked member stays in the ordinary list, while status 2 in the next line takes the other
  // one out of it.
  await open({ mem_memberName: '锁', membercardlevel_id: silver.id, memberTagData: [tag] }).then(({ id }) => change(id, { mem_memberStatus: 3 }))
  await open({ mem_memberName: '删', membercardlevel_id: silver.id, memberTagData: [tag] }).then(({ id }) => change(id, { mem_memberStatus: 2 }))
  // Written directly, because an end in the past is refused when it is sent.
  await open({ mem_memberName: '过' }).then(({ id }) => server.db.sql.run`UPDATE members SET ends = ${now() - 1} WHERE id = ${Number(id)}`)
  expect(await find({ levelId: silver.id })).toEqual(['锁', '顾南枝'])
  expect(await find({ selectMemberTagData: tag.id })).toEqual(['锁'])
  expect(await find({ selectMemberTagData: tag.id, state: 2 })).toEqual(['删'])
  expect(await find({ overtime: 2 })).toEqual(['过'])
  // Conditions are combined: the text alone would find her, but she is not on this level.
  expect(await find({ text: '过', levelId: silver.id })).toEqual([])
  // Two members carry the tag, and the recycled one is not counted.
  expect((await call(memberTag.getMembertagCount, undefined)).data).toContainEqual({ name: tag.mti_name, value: 1 })
})

describe('a number leads to one member', () => {
  // The fields are tried on a change and on an opening, with the same message expected. Where
  // phone and card are the same number in use, the phone is what gets reported. The name has 51
  // characters, one more than allowed.
  test.each([
    ['a card in use', { mem_memberCardNum: '10001' }, '该卡号已被使用'],
    ['a phone in use', { mem_memberMobile: '19900000001' }, '该手机号已被使用'],
    ['another one\'s phone as a card', { mem_memberCardNum: '19900000001' }, '该卡号已被使用，是其他会员的手机号'],
    ['no card', { mem_memberCardNum: ' ' }, '请输入卡号'],
    ['a phone in use that is to be the card, too', { mem_memberMobile: '19900000001', mem_memberCardNum: '19900000001' }, '该手机号已被使用'],
    ['no phone number', { mem_memberMobile: '12345' }, '请填写正确的手机号'],
    ['an endless name', { mem_memberName: '长'.repeat(51) }, '昵称过长，最多50个字'],
  ])('%s is refused', async (_, fields, message) => {
    const member = await open()
    expect(await change(member.id, fields)).toMatchObject({ code: 400, message })
    // A refused change must leave nothing behind, not even those of its fields that were valid.
    expect((await call(memberList.getItemData, member.id)).data).toEqual(member)
    expect(await call(memberList.setData, { mem_memberCardNum: 'B1', mem_memberName: '客', membercardlevel_id: 1, ...fields })).toMatchObject({ code: 400, message })
  })

  test('which may be one from elsewhere, as long as it isn\'t changed', async () => {
    const { id } = await open()
    // Such a number can't be entered through setData, as the last line shows, so it is put in
    // place directly. Sending it back unchanged passes, and with one digit changed it is checked
    // and refused.
    server.db.sql.run`UPDATE members SET phone = '85261234567' WHERE id = ${Number(id)}`
    expect((await change(id, { mem_memberMobile: '85261234567', mem_memberWechat: 'hk' })).code).toBe(200)
    expect((await change(id, { mem_memberMobile: '85261234568' })).code).toBe(400)
  })

  test('also when its holder can\'t be seen', async () => {
    const { id } = await open({ mem_memberCardNum: 'C1' })
    await change(id, { mem_memberStatus: 2 })
    // The card still belongs to the recycled member, who isn't in the ordinary list. The message
    // says where to look for her.
    expect((await change(1, { mem_memberCardNum: 'C1' })).message).toBe('该卡号已被使用，持有人在会员回收站中')
  })

  test('and an identity number that two have registered to none', async () => {
    // Unlike card and phone, an identity number may be registered twice. It then leads to nobody
    // at the reader until just one holder is left outside the recycle bin.
    const [, second] = [await open({ mem_memberIdentityNum: '110101199003070012' }), await open({ mem_memberIdentityNum: '110101199003070012' })]
    const read = async () => (await call(components.cardReader, { card_number: '110101199003070012' })).message
    expect(await read()).toMatch(/请用卡号或手机号/)
    await change(second.id, { mem_memberStatus: 2 })
    expect(await read()).toBe('读卡成功')
  })
})

test('a card that is locked, recycled or ended is of no use at the counter until it is put right', async () => {
  const { id, mem_memberCardNum: card_number } = await open()
  const read = async (scenes = '') => (await call(components.cardReader, { card_number, scenes })).message
  // Reading for information works in all three states, while the plain reading says why the card
  // can't be used. Status 1 comes last and leaves the card usable for the steps below.
  for (const [mem_memberStatus, message] of [[3, '该会员卡已禁用'], [2, '该会员卡已冻结'], [1, '读卡成功']] as const) {
    await change(id, { mem_memberStatus })
    expect([await read(), await read('info')]).toEqual([message, '读卡成功'])
  }
  expect((await change(id, { mem_memberStatus: 0 })).code).toBe(400)
  server.db.sql.run`UPDATE members SET ends = ${now() - 1} WHERE id = ${Number(id)}`
  expect(await read()).toBe('该会员卡已过期')
  // Postponing to a time that has already passed is refused, so the card stays ended until an end
  // in the future is sent.
  expect((await change(id, { changeOperate: 'postpone', mem_specifiedEndTime: now() - 5 })).code).toBe(400)
  await change(id, { changeOperate: 'postpone', mem_specifiedEndTime: now() + 3600, no_update_end_time: 2 })
  expect(await read()).toBe('读卡成功')
})

test('what follows from the books is never taken from the page', async () => {
  const member = await open()
  // The page sends back the whole member, with balance, points, end and creation time altered. The
  // answer must equal what was there before; an end time without the postpone operation has no
  // effect.
  const forged = { mem_memberMoneyCount: 100, mem_memberPointsCount: 100, mem_specifiedEndTime: now() + 5, created_at: 1, status: 0, memberLevel: null }
  expect((await change(member.id, { ...member, ...forged } as any)).data).toEqual(member)
})

test('who has no nickname is called by her real name on bills', async () => {
  const { id: member_id } = await open({ mem_memberRealName: '公孙敏' })
  // The nickname is emptied before the points are given, because the bill made by that step has to
  // show the real name.
  await change(member_id, { mem_memberName: '' })
  await call(setPointsData, { member_id, type: 1, pointInput: 5 })
  expect((await call(invoice.getInvoiceList, { member_id, page: 1, pSize: 1 })).data.list).toMatchObject([{ sc_memberName: '公孙敏' }])
})

describe('deleting for good', () => {
  test('frees card and phone, forgets what others keep of her and leaves the bills', async () => {
    // The package of type 1 needs no payment, and opening with it leaves one bill, the one counted
    // at the end.
    const member = await open({ mem_memberName: '端木', paidregPayInfo: { packageInfo: (await call(paidreg.getListData, { status: 1 })).data.find(({ pp_type }) => Number(pp_type) === 1)! } })
    const bills = async () => (await call(invoice.getInvoiceList, { member_id: member.id, page: 1, pSize: 10 })).data.page.totalCount
    await call(track.setTrackData, { ptr_member_id: member.id, ptr_title: '回访', ptr_detail: '喜欢乌龙' })
    const log = async () => (await call(track.getTrackListData, { member_id: member.id })).data.list.length
    expect(await log()).toBe(1)
    // Deleting works from the recycle bin alone, so the first attempt on an active member is
    // refused.
    expect(await call(memberList.delData, [member.id])).toMatchObject({ code: 400, message: /移到回收站/ })
    await change(member.id, { mem_memberStatus: 2 })
    // The second request finds nobody and still succeeds, so sending it again does no harm.
    for (let time = 0; time < 2; time++) expect((await call(memberList.delData, [member.id])).code).toBe(200)
    expect((await call(memberList.getItemData, member.id)).code).toBe(400)
    expect(await find({ text: '端木', state: 2 })).toEqual([])
    // The bill outlives the member, but the notes about her are gone.
    expect([await bills(), await log()]).toEqual([1, 0])
    // Opening with her card and phone would fail if either were still held; open checks this
    // itself.
    await open({ mem_memberCardNum: member.mem_memberCardNum, mem_memberMobile: member.mem_memberMobile })
  })
})

test('a card\'s time begins when it is activated', async () => {
  const year = await levelNamed('茶友年卡')
  const { id } = await open()
  // A card not yet activated, with an end long past. If activation kept that end, the card would
  // be over at once.
  server.db.sql.run`UPDATE members SET status = -1, level = ${Number(year.id)}, ends = 5 WHERE id = ${Number(id)}`
  // One member may use the same number as phone and card; it is refused only when it belongs to
  // someone else.
  const { data } = await change(id, { mem_memberStatus: 1, mem_memberMobile: '19922220000', mem_memberCardNum: '19922220000' })
  // The time is counted from now. 360 days are a lower bound for a card of one year.
  expect(Number(data.mem_specifiedEndTime)).toBeGreaterThan(now() + 360 * 86400)
})

describe('a level', () => {
  test('brings its gifts and its validity once, however often the request arrives', async () => {
    const [coupon] = (await call(paidreg.getListData, { status: 1 })).data.flatMap((offer) => offer.coupon!)
    // The same coupon is listed twice and must count twice. The request to make this the default
    // level has no effect, as reading it back shows.
    const level: Partial<memberLevel.MemberLevel & memberLevel.LevelExtras> = {
      mcl_level_name: '试', mcl_type: 'pay', mcl_time_type: '3', mcl_start_time: 2, mcl_end_time: '5', mcl_gift_point: 7, mcl_gift_money: '1.5', bindGiveCoupon: [coupon!, coupon!], mcl_default: 1,
    }
    const { data: { id: membercardlevel_id } } = await call(memberLevel.setData, level)
    expect((await call(memberLevel.getItem, membercardlevel_id)).data).toMatchObject({ item: { mcl_default: 2 }, bindGiveCoupon: [{ id: coupon!.id }, {}], serviceRuleData: [] })
    const { id } = await open()
    // The second round repeats the request on a member who already has the level: points stay at
    // 7, money at 1.5 and coupons at 2.
    for (let time = 0; time < 2; time++) {
      const { data } = await change(id, { membercardlevel_id, changeOperate: 'upgrade' })
      expect(data).toMatchObject({ mem_memberPointsCount: 7, mem_memberMoneyCount: 1.5, mem_countCoupon: 2, memberLevel: { mcl_level_name: '试' } })
      expect(Math.abs(Number(data.mem_specifiedEndTime) - now() - 2 * 86400)).toBeLessThan(3700)
    }
    // The list holds exactly one bill, so the repeated request didn't write another.
    expect((await call(invoice.getInvoiceList, { member_id: id, page: 1, pSize: 10 })).data.list).toMatchObject([{ sc_consumeTypeName: '会员升级', sc_note: '升级为试' }])
    // A plain change of level, without the upgrade operation, takes nothing back and gives
    // nothing. The end follows the new level, which has none.
    expect((await change(id, { membercardlevel_id: 1 })).data).toMatchObject({ mem_memberPointsCount: 7, mem_specifiedEndTime: NEVER })
  })

  test('that is sold is given to nobody once it has ended', async () => {
    // The validity ran from two days ago until yesterday. A level like this can still be saved,
    // since its start lies before its end.
    const [mcl_start_time, mcl_end_time] = [2, 1].map((days) => now() - days * 86400) as [number, number]
    const { data: { id: membercardlevel_id } } = await call(memberLevel.setData, { mcl_level_name: '节日卡', mcl_type: 'pay', mcl_time_type: '2', mcl_start_time, mcl_end_time })
    const { id } = await open()
    expect((await change(id, { membercardlevel_id, changeOperate: 'upgrade' })).message).toMatch(/有效期已过/)
    const { data: offer } = await call(paidreg.setData, { pp_name: '节日礼', pp_type: 2, pp_selling_price: 9.9, pp_status: 1, pp_member_level: membercardlevel_id })
    // The sale is refused when it is to be settled, before money is taken for a card that would
    // already be over.
    expect((await settle(call, { scene: 'paidreg', amount: 9.9, payload: { paidRegPackageId: offer.id } })).message).toMatch(/有效期已过/)
  })

  test('gives its gifts only once, and none on the way down', async () => {
    const { id } = await open()
    // Gold gives its gifts on the first way up and not on the second. Passing silver on the way
    // down gives nothing and doesn't use up its gifts: the last step up to silver still brings 100
    // points, from 200 to 300. A bill is written for every step, with or without gifts.
    for (const [name, money, points, note] of [
      ['金卡会员', 20, 200, '升级为金卡会员'],
      ['银卡会员', 20, 200, '变更为银卡会员'],
      ['普通会员', 20, 200, '变更为普通会员'],
      ['金卡会员', 20, 200, '升级为金卡会员'],
      ['普通会员', 20, 200, '变更为普通会员'],
      ['银卡会员', 20, 300, '升级为银卡会员'],
    ] as const) {
      const { data } = await change(id, { membercardlevel_id: (await levelNamed(name)).id, changeOperate: 'upgrade' })
      expect(data).toMatchObject({ mem_memberMoneyCount: money, mem_memberPointsCount: points, memberLevel: { mcl_level_name: name } })
      expect((await call(invoice.getInvoiceList, { member_id: id, page: 1, pSize: 1 })).data.list).toMatchObject([{ sc_note: note }])
    }
  })

  test('is reached by growth where the store wants it', async () => {
    const { id } = await open()
    const buy = async (amount: string, member = id) => {
      const { data } = await settle(call, { scene: 'quickConsume', amount: Number(amount), member: Number(member), payload: { consumeAmount: amount } })
      const receipt = receiptOf(await call(quickConsume.quickSetData, paid(data.id)))
      const { memberLevel, mem_memberPointsCount } = (await call(memberList.getItemData, member)).data
      // Reaching a level can add points of its own, so the receipt must show the balance after the
      // upgrade and not the one after the purchase alone.
      expect(receipt).toContain(`积分 : ${mem_memberPointsCount}`)
      return memberLevel!.mcl_level_name
    }
    // The setting is off, so 600 of growth changes nothing yet, but it is recorded. Once the
    // setting is on, a purchase of 1 brings the sum to 601 and with it the silver level; 1500 more
    // lead to gold.
    expect(await buy('600')).toBe('普通会员')
    await call(commonSettings.addSet, { member_level_upgradeStatus: '1' })
    expect(await buy('1')).toBe('银卡会员')
    expect(await buy('1500')).toBe('金卡会员')
    // This level is saved with a name and no terms for growth. A member who has it keeps it,
    // however much she buys, and so does one on the yearly card below.
    const { data: { id: membercardlevel_id } } = await call(memberLevel.setData, { mcl_level_name: '员工' })
    expect(await buy('600', (await open({ membercardlevel_id })).id)).toBe('员工')
    await change(id, { membercardlevel_id: (await levelNamed('茶友年卡')).id })
    expect(await buy('1')).toBe('茶友年卡')
    // The latest growth comes first. Her four purchases of 600, 1, 1500 and 1 are counted,
    // including the one made before the setting was on; the other member's isn't.
    expect((await call(memberList.getGrowRecord, { memberId: id, pageIndex: 1, pSize: 2 })).data).toMatchObject({ list: [{ grr_change_type: 1, grr_change_value: 1 }, { grr_change_value: 1500 }], page: { totalCount: 4 } })
  })

  // Equal start and end are refused like a reversed range, and a period starting at 0 isn't valid
  // either. The level must be the same afterwards as before.
  test.each([
    [{ mcl_sort: '-1' }, '请输入非负整数！'],
    [{ mcl_type: 'pay', mcl_time_type: 2, mcl_start_time: 9, mcl_end_time: 9 }, '开始时间不能大于等于结束时间！'],
    [{ mcl_type: 'pay', mcl_time_type: 3, mcl_start_time: 0, mcl_end_time: 1 }, '请填写有效期限'],
    [{ mcl_level_name: '' }, '级别名称是必填'],
  ])('with %o is refused', async (fields, message) => {
    const before = (await call(memberLevel.getItem, 2)).data
    expect(await call(memberLevel.setData, { id: 2, ...fields } as any)).toMatchObject({ code: 400, message })
    expect((await call(memberLevel.getItem, 2)).data).toEqual(before)
  })

  test('stays while it is the default or in use, and so does a tag', async () => {
    expect((await call(memberLevel.delData, 1)).message).toBe('默认级别不能删除')
    expect((await call(memberLevel.delData, 2)).message).toBe('级别使用中，不能删除')

    const level = (await call(memberLevel.setData, { mcl_level_name: '旧' })).data.id
    const tag = (await call(memberTag.setData, { mti_name: '旧' } as any)).data as { id: number }
    const { id } = await open({ membercardlevel_id: level, memberTagData: [tag as any] })
    const refusals = async () => [(await call(memberLevel.delData, level)).message, (await call(memberTag.delData, tag.id)).message]
    expect(await refusals()).toEqual(['级别使用中，不能删除', '标签使用中，不能删除'])
    // Recycling her doesn't free level or tag, because she could be brought back. The message
    // changes to say where the remaining user is.
    await change(id, { mem_memberStatus: 2 })
    expect(await refusals()).toEqual(Array(2).fill('回收站中还有1位会员使用，不能删除'))
  })
})

describe('opening a card', () => {
  // Level 3 gives 200 points and 20 yuan. Without its benefits the package brings just its own 5
  // points, with them 205 points and 20 yuan. The level is 3 both times, though open asks for the
  // ordinary one.
  test('with a package brings the gifts of its level only where they belong to it', async () => {
    const opened = async (pp_is_level_equity: number) => {
      const { data: packageInfo } = await call(paidreg.setData, { pp_name: '开业礼', pp_type: 1, pp_status: 1, pp_member_level: 3, pp_is_level_equity, pp_give_integral: 5 })
      const { mem_memberPointsCount: points, mem_memberMoneyCount: money, membercardlevel_id: level } = await open({ paidregPayInfo: { packageInfo } })
      return { points, money, level }
    }
    expect(await opened(0)).toEqual({ points: 5, money: 0, level: 3 })
    expect(await opened(1)).toEqual({ points: 205, money: 20, level: 3 })
  })

  test('sells and gives nothing that has already ended', async () => {
    // The validity ended a second ago.
    const ended = { grp_timeType: '3', grp_startTime: now() - 9, grp_endTime: now() - 1 }
    const [offer, other] = (await call(goodsCount.getAllData, {})).data
    await call(goodsCount.setData, { id: offer!.id, recPackageInfo: { ...offer, ...ended }, specNewsData: offer!.rechargeDetail! })
    const terms = { pp_name: '旧礼', pp_type: 2, pp_selling_price: 9.9, pp_status: 1, pp_member_level: 3, pp_is_level_equity: 1 }
    // This package sells the ended offer itself. The one further down sells nothing that has
    // ended, but its level would give it, and it is refused with the same message.
    const { data: old } = await call(paidreg.setData, { ...terms, countData: [offer!] })
    expect((await settle(call, { scene: 'paidreg', amount: 9.9, payload: { paidRegPackageId: old.id } })).message).toBe(`该开卡套餐中的${offer!.grp_name}已过期，请选择其他套餐`)

    await call(memberLevel.setData, { id: 3, bindGiveGoodsCount: [offer!, other!] })
    const { data: withLevel } = await call(paidreg.setData, terms)
    expect((await settle(call, { scene: 'paidreg', amount: 9.9, payload: { paidRegPackageId: withLevel.id } })).message).toBe(`该开卡套餐中的${offer!.grp_name}已过期，请选择其他套餐`)
    const { id } = await open()
    // Nothing is paid for this upgrade, so it isn't refused: the ended gift is left out, and the
    // member gets the cards of the other one.
    await change(id, { membercardlevel_id: 3, changeOperate: 'upgrade' })
    expect(server.db.sql.all`SELECT name FROM cards WHERE member = ${Number(id)}`).toEqual(other!.rechargeDetail!.map(({ grc_goodsName: name }) => ({ name })))
    // Later tests use level 3 as well. With the ended offer among its gifts, the package of the
    // next test could not be paid for.
    await call(memberLevel.setData, { id: 3, bindGiveGoodsCount: [] })
  })

  test('with a package that costs something takes its payment, and keeps what was paid for', async () => {
    const { data: offer } = await call(paidreg.setData, { pp_name: '升级包', pp_type: 2, pp_selling_price: '9.9', pp_status: 1, pp_member_level: 3, pp_is_level_equity: 1, pp_give_integral: 5 })
    const form = { mem_memberCardNum: 'P1', mem_memberName: '客', membercardlevel_id: 1 }
    // Without the payment's details no card is opened, so the same card number is still free for
    // the attempt below.
    expect(await call(memberList.setData, { ...form, paidregPayInfo: { packageInfo: offer } })).toMatchObject({ code: 400, message: '该开卡套餐需要先付款' })
    const { data } = await settle(call, { scene: 'paidreg', amount: 9.9, payload: { paidRegPackageId: offer.id } })
    // The package is deleted between payment and opening. What she paid for must be given all the
    // same.
    await call(paidreg.delAll, { id: offer.id })
    const opened = await call(memberList.setData, { ...form, paidregPayInfo: { packageInfo: offer, payInfo: paid(data.id) } })
    // The package's 5 points, and with the benefits of the level its 200 points and 20 yuan.
    expect(opened.data).toMatchObject({ membercardlevel_id: 3, mem_memberPointsCount: 205, mem_memberMoneyCount: 20, printTemplateData: [{}] })

    // The answer may have been lost: her form is sent again, or that of the next customer.
    const again = (fields: memberList.MemberChange) => call(memberList.setData, { ...form, ...fields, paidregPayInfo: { packageInfo: offer, payInfo: paid(data.id) } })
    // The payment already led to this card, so the same form gets the same member back instead of
    // an error about a card number in use.
    expect((await again({})).data).toEqual(opened.data)
    // Another customer's form with the same payment opens nothing. The answer names the member who
    // was opened with it, by her id too.
    expect(await again({ mem_memberCardNum: 'P2', mem_memberName: '下一位' })).toMatchObject({ code: 409, message: '这笔收款已为会员【客】开卡', data: { id: opened.data.id } })

    // The package has already brought the gifts of level 3. Going down to level 1 and up again
    // must not bring them a second time, so the money stays at 20.
    for (const membercardlevel_id of [1, 3]) await change(opened.data.id, { membercardlevel_id, changeOperate: 'upgrade' })
    expect((await call(memberList.getItemData, opened.data.id)).data.mem_memberMoneyCount).toBe(20)
  })
})
