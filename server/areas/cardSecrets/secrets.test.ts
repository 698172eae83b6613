/*
 * Tests card secrets through the served operations, from making a rule and its codes to what the
 * member owns after redeeming. The tests share one shop and run in order, so levels, offers and
 * members changed by one stay changed for the next. That is why a new member gets a phone number
 * of her own in each test. Most tests follow one path: newRule, make, secretsOf, redeem, then
 * memberOf to see the result.
 */
import { expect, test } from 'vitest'
import * as deductCount from '#store/deductCount.ts'
import * as goodsCount from '#store/goodsCount.ts'
import * as kmjh from '#store/kmjh.ts'
import * as memberLevel from '#store/memberLevel.ts'
import * as memberList from '#store/memberList.ts'
import * as qvCoupon from '#store/qvCoupon.ts'
import { signIn, tillLedger } from '../../testing.ts'
import { openTestShop } from '../../testShop.ts'

const { server, call } = await openTestShop()
/**
 * A second session in another store, for the race between two tills.
 */
const otherTill = await signIn(server, { store: 2 })

const levels = (await call(memberLevel.getAllData, undefined)).data
const levelNamed = (name: string) => levels.find(({ mcl_level_name }) => mcl_level_name === name)!.id
/**
 * Any coupon will do for the rules; its id is compared later with what the code shows.
 */
const coupon = (await call(qvCoupon.getList, {})).data.list[0]!

/**
 * Takes the first listed rule of that name as the one just made, so it depends on the newest
 * coming first. If saving was refused, the rule returned is an older one and just the message
 * means something.
 */
async function newRule(fields: Parameters<typeof kmjh.addData>[0] = {}) {
  const { message } = await call(kmjh.addData, { pkp_name: '开业卡', pkp_type: 1, pkp_give_balance: 100, pkp_give_integral: 0, couponData: [coupon], ...fields })
  const rule = (await call(kmjh.getListData, { packageName: '开业卡' })).data.list[0]!
  return { ...rule, message }
}

/**
 * The last argument lets a test send a type that differs from the stored one.
 */
const make = (rule: kmjh.CardSecretPackage, cardNumber: number | string, pkl_type: number | string = rule.pkp_type) =>
  call(kmjh.setCardData, { cardNumber, pkl_package_id: rule.id, pkl_type })
/**
 * The page size lies above the 200 codes that can be made at once, so one page holds them all,
 * newest first.
 */
const secretsOf = async (rule: kmjh.CardSecretPackage) => (await call(kmjh.getCardListsData, { packageId: rule.id, pSize: 1000 })).data.list
const redeem = (secret: string, mem_memberMobile: string, till = call) =>
  till(kmjh.setMemberData, { pkl_card_secret: secret, mem_memberMobile, mem_memberName: '新客' })
const memberOf = async (id: unknown) => (await call(memberList.getItemData, id as number)).data

test('so many codes are made at once as the stored rule allows, whatever kind the request names', async () => {
  const recharge = await newRule()
  expect((await make(recharge, 201)).message).toBe('请输入1~200的整数')
  expect((await make(recharge, 0)).code).not.toBe(200)
  await make(recharge, 200)
  // A set drops duplicates, so its size shows both that 200 codes were made and that no two are
  // alike.
  expect(new Set((await secretsOf(recharge)).map(({ pkl_card_secret }) => pkl_card_secret)).size).toBe(200)

  expect((await newRule({ pkp_type: 2 })).message).toBe('请选择会员等级')
  const activation = await newRule({ pkp_type: 2, pkp_member_level: levelNamed('银卡会员') })
  // The request claims type 1, which would allow 200, but the stored rule is of type 2 and the
  // limit stays 50.
  expect((await make(activation, 51, 1)).message).toBe('请输入1~50的整数')
})

test('of two tills with the same code one gives what it holds, the other hears who has used it', async () => {
  const rule = await newRule()
  await make(rule, 1)
  const [{ pkl_card_secret: secret }] = await secretsOf(rule) as [kmjh.CardSecret]
  expect((await call(kmjh.getMemberCardData, { cardSecret: secret })).data).toMatchObject({ package: { pkp_give_balance: 100 }, coupon: [{ id: coupon.id }] })

  // Either till may win, so the replies are told apart by their code and not by their place.
  const replies = await Promise.all([redeem(secret, '13800000001'), redeem(secret, '13800000002', otherTill)])
  const done = replies.find(({ code }) => code === 200)!
  const refused = replies.find(({ code }) => code !== 200)!
  expect(refused).toMatchObject({ data: null, message: expect.stringContaining('由会员【新客】使用') })
  // The rule names no level, so the new member starts at the first one. She gets the 100 and the
  // one coupon once, although two tills asked.
  expect(await memberOf(done.data.id)).toMatchObject({ mem_memberMoneyCount: 100, mem_countCoupon: 1, membercardlevel_id: levelNamed('普通会员') })
  // Looking the code up gives the same refusal as redeeming it.
  expect(await call(kmjh.getMemberCardData, { cardSecret: secret })).toMatchObject({ data: null, message: refused.message })
  expect(await secretsOf(rule)).toMatchObject([{ pkl_status: 2, member: { id: done.data.id } }])
})

test('a known member keeps her name and the higher level, and a code is free again when its bill is undone', async () => {
  const gold = await memberOf(1)
  const rule = await newRule({ pkp_member_level: levelNamed('银卡会员') })
  await make(rule, 2)
  const [first] = await secretsOf(rule)
  // redeem sends a new name and the rule a lower level than hers; the next check shows that
  // neither replaces what she has.
  const { data } = await redeem(first!.pkl_card_secret, gold.mem_memberMobile!)
  expect(await memberOf(data.id)).toMatchObject({ id: gold.id, mem_memberName: gold.mem_memberName, membercardlevel_id: gold.membercardlevel_id })
  const { db } = server
  // The bill with the highest number is the redemption just made, so this undoes exactly that one.
  db.transaction(() => tillLedger(db, 0).undo(Number(db.sql.get`SELECT max(id) id FROM bills`!.id)))
  expect((await memberOf(gold.id)).mem_memberMoneyCount).toBe(gold.mem_memberMoneyCount)

  // The same code goes to another member now, which works because undoing its bill freed it. She
  // stands below the level of the rule and is raised to it.
  const beginner = await redeem(first!.pkl_card_secret, (await memberOf(2)).mem_memberMobile!)
  expect((await memberOf(beginner.data.id)).membercardlevel_id).toBe(levelNamed('银卡会员'))

  expect((await call(memberLevel.delData, levelNamed('银卡会员'))).message).toBe('【开业卡】使用该级别，不能删除')
  // Two codes were made and one is used again by now, so one is left to block the deletion.
  expect((await call(kmjh.delAll, { id: rule.id })).message).toBe('还有1个卡密未使用，不能删除')
  expect((await call(kmjh.addData, { id: rule.id, pkp_give_balance: 1 })).message).toBe('卡密规则只能新增与删除，不能编辑')
})

test('a closed rule makes no new codes, and those that were sold still hold', async () => {
  const rule = await newRule()
  await make(rule, 1)
  // Changing the status is allowed on a stored rule; any other edit is refused.
  await call(kmjh.addData, { id: rule.id, pkp_status: -1 })
  expect((await make(rule, 1)).message).toBe('规则已关闭，不能生成卡密')
  const [secret, ...others] = await secretsOf(rule)
  expect(others).toEqual([])
  // The code was made before the rule was closed, and gives the full balance and coupon all the
  // same.
  const { data: { id } } = await redeem(secret!.pkl_card_secret, '13800000031')
  expect(await memberOf(id)).toMatchObject({ mem_memberMoneyCount: 100, mem_countCoupon: 1 })
})

// Sells a code, then changes the offer, the level and the coupon behind it, and checks that the
// code still gives what they were at the sale.
test('a code gives what its gifts and its level were when it was sold', async () => {
  const [offer] = (await call(goodsCount.getAllData, {})).data
  const lines = offer!.rechargeDetail!
  const year = levelNamed('茶友年卡')
  const { data: voucher } = await call(qvCoupon.addData, {
    cou_title: '满20减2', cou_type: 2, cou_fill: 20, cou_minus: 2, cou_couponProperty: 6, cou_dateType: 2, cou_startDay: 3, cou_endDay: 5, bindProperty: { goodsList: [] },
  }) as { data: qvCoupon.Coupon }
  // The gift money and the coupon belong to the level, and reach the code because the rule has
  // pkp_is_level_equity set to 1.
  await call(memberLevel.setData, { id: year, mcl_gift_money: 30, bindGiveCoupon: [voucher] })
  const rule = await newRule({ pkp_member_level: year, pkp_is_level_equity: 1, countData: [offer!] })
  await make(rule, 1)

  // From here on all that the code promises is made smaller: fewer uses, a shorter level without
  // money or coupon, and a coupon with other days and bound goods.
  await call(goodsCount.setData, { id: offer!.id, recPackageInfo: offer!, specNewsData: lines.map((line) => ({ ...line, grc_count: 1 })) })
  await call(memberLevel.setData, { id: year, mcl_end_time: '5', mcl_gift_money: 0, bindGiveCoupon: [] })
  await call(qvCoupon.addData, { id: voucher.id, cou_startDay: 1, bindProperty: { goodsList: [{ goodsId: 999_999, specId: 0, goodsName: '', goodsPrice: 0 }] } })
  // The level no longer gives the coupon, but the code sold earlier does, so it cannot be deleted.
  expect((await call(qvCoupon.delData, [voucher.id])).message).toBe('【开业卡】赠送满20减2，不能删除')

  const [{ pkl_card_secret: secret }] = await secretsOf(rule) as [kmjh.CardSecret]
  expect((await call(kmjh.getMemberCardData, { cardSecret: secret })).data.count).toMatchObject([{ rechargeDetail: lines }])
  const { data: { id } } = await redeem(secret, '13800000041')
  expect((await call(deductCount.getListData, { mId: id })).data).toMatchObject(lines.map(({ grc_count }) => ({ mrc_count: grc_count })))
  const { mem_memberMoneyCount, mem_specifiedEndTime } = await memberOf(id)
  // 100 from the rule and 30 from the level as it was at the sale; the present level would add 0.
  expect(mem_memberMoneyCount).toBe(130)
  // The level lasted a year when the code was sold. With the end set since, the date would lie far
  // nearer.
  expect(Number(mem_specifiedEndTime)).toBeGreaterThan(Date.now() / 1000 + 364 * 86400)
  // Days 3 to 5 make three days. With the later start of 1 there would be five, and goods would
  // list the one that was bound afterwards.
  expect(server.db.sql.get`SELECT goods, (ends - starts) / 86400 days FROM held_coupons WHERE member = ${id} AND coupon = ${voucher.id}`).toEqual({ goods: '[]', days: 3 })
})

test('what changes meanwhile is given by the codes made from then on, and by no earlier one', async () => {
  const [offer] = (await call(goodsCount.getAllData, {})).data
  const gold = levelNamed('金卡会员')
  const rule = await newRule({ pkp_member_level: gold, pkp_is_level_equity: 1, countData: [offer!] })
  const codes: [secret: string, uses: number, money: number][] = []
  // The third and fourth steps are equal, so the fourth adds no new terms. The fifth returns to
  // the values of the first, yet must not be mixed up with the steps between.
  for (const [uses, money] of [[5, 0], [10, 0], [10, 30], [10, 30], [5, 0]] as const) {
    await call(goodsCount.setData, { id: offer!.id, recPackageInfo: offer!, specNewsData: offer!.rechargeDetail!.slice(0, 1).map((line) => ({ ...line, grc_count: uses })) })
    await call(memberLevel.setData, { id: gold, mcl_gift_money: money })
    expect((await call(kmjh.getItemData, { id: rule.id })).data.count).toMatchObject([{ rechargeDetail: [{ grc_count: uses }] }])
    // Numbering the ten codes from 1, the earlier terms end at codes 2, 4 and 8. Code 7 takes the
    // first entry whose last is not below it, the one ending at 8, with 10 uses and 30 money.
    // Codes 9 and 10 lie beyond all entries and take the current terms.
    await make(rule, 2)
    // The list is newest first, so its first two are the codes just made.
    codes.push(...(await secretsOf(rule)).slice(0, 2).map(({ pkl_card_secret }) => [pkl_card_secret, uses, money] as [string, number, number]))
  }
  for (const [index, [secret, uses, money]] of codes.entries()) {
    expect((await call(kmjh.getMemberCardData, { cardSecret: secret })).data.count).toMatchObject([{ rechargeDetail: [{ grc_count: uses }] }])
    // The index completes the phone number to eleven digits, which works for the ten codes here;
    // an eleventh would make it too long. A new number each time gives a new member, who has not
    // had the gifts of the level yet.
    const { data: { id } } = await redeem(secret, `1380000005${index}`)
    expect((await call(deductCount.getListData, { mId: id })).data).toMatchObject([{ mrc_count: uses }])
    expect((await memberOf(id)).mem_memberMoneyCount).toBe(100 + money)
  }
})

test('a code tops up the card with that phone number, not one whose card number it became', async () => {
  const rule = await newRule()
  await make(rule, 2)
  const [first, second] = await secretsOf(rule)
  const { data: { id } } = await redeem(first!.pkl_card_secret, '13800000011')
  // Only the phone number changes. Her card number is still 13800000011, taken from the phone when
  // the card was opened.
  await call(memberList.setData, { id, mem_memberMobile: '13800000012' })
  // Nobody has this phone number now, so redeem tries to open a card under it and meets the card
  // number that exists. The refusal leaves the code unused, as the next step shows.
  expect(await redeem(second!.pkl_card_secret, '13800000011')).toMatchObject({ message: '该手机号已被使用，是其他会员的卡号', data: null })
  expect((await redeem(second!.pkl_card_secret, '13800000012')).data.id).toBe(id)
  // Both codes went to the same member, 100 each.
  expect((await memberOf(id)).mem_memberMoneyCount).toBe(200)
})

test('a code is not used up while something that it or its level gives has ended', async () => {
  const [offer] = (await call(goodsCount.getAllData, {})).data
  // Sets a fixed period for the offer in seconds since 1970: an end of 4e9 lies decades ahead, an
  // end of 2 is long past.
  const lasts = (grp_endTime: number) => call(goodsCount.setData, {
    id: offer!.id, recPackageInfo: { ...offer, grp_timeType: '3', grp_startTime: 1, grp_endTime }, specNewsData: offer!.rechargeDetail!,
  })
  await lasts(4e9)
  const rule = await newRule({ countData: [offer!] })
  await make(rule, 1)
  const secret = (await secretsOf(rule))[0]!.pkl_card_secret

  await lasts(2)
  const refused = { message: `该卡密赠送的【${offer!.grp_name}】已过期，延长其有效期后才能登记`, data: null }
  // The offer has ended, so looking up and redeeming are refused alike, and the message names it.
  expect(await call(kmjh.getMemberCardData, { cardSecret: secret })).toMatchObject(refused)
  expect(await redeem(secret, '13800000021')).toMatchObject(refused)

  await lasts(4e9)
  // Extending the offer is enough to make the same code work, since the refused attempt did not
  // use it up.
  expect((await redeem(secret, '13800000021')).code).toBe(200)

  const gold = levelNamed('金卡会员')
  // Now the offer hangs on the level and not on the rule, so whether its end matters depends on
  // who redeems.
  await call(memberLevel.setData, { id: gold, bindGiveGoodsCount: [offer!] })
  const activating = await newRule({ pkp_type: 2, pkp_member_level: gold, pkp_is_level_equity: 1 })
  await make(activating, 2)
  const [first, second] = await secretsOf(activating)
  // This gives the member the first gifts of the level while the offer still runs, which the last
  // step of the test builds on.
  expect((await redeem(first!.pkl_card_secret, '13800000021')).code).toBe(200)
  await lasts(2)
  // A new member would be due the gifts of the level, one of which has ended, so she is refused.
  expect(await redeem(second!.pkl_card_secret, '13800000022')).toMatchObject(refused)
  // Who has had the gifts of the level loses nothing.
  expect((await redeem(second!.pkl_card_secret, '13800000021')).code).toBe(200)
})
