/*
 * Exercises partners through the served calls on one shop that all tests here share: levels,
 * records, links, dividends, withdrawals and erasure. Helpers number the members and levels they
 * make, so that tests can run on the same data without meeting each other's. Most cases admit a
 * partner, link a member, book bills straight into the ledger and read the lists back. States that
 * the calls won't produce, such as an open application, are written into the database directly.
 */
import { expect, test } from 'vitest'
import * as partner from '#store/partner.ts'
import type { Booking } from '../../ledger/booking.ts'
import { openTestShop } from '../../testShop.ts'
import { tillLedger } from '../../testing.ts'
import { eraseMember, saveMember } from '../members/members.ts'

/**
 * What one test leaves behind is still there for the next, so expectations look for their own ids
 * and names.
 */
const { server: { db }, call } = await openTestShop()

/**
 * In seconds, taken once; the bookings, end times and filters below are offsets from it.
 */
const now = Math.floor(Date.now() / 1000)
let [members, names] = [0, 0]

/**
 * The counter gives each member her own card and name: the first is 88000001 and 会员1. What is
 * returned can be used as the member of a booking.
 */
function join() {
  const mem_memberCardNum = String(88_000_000 + ++members)
  const id = db.transaction(() => saveMember(db, undefined, { mem_memberCardNum, mem_memberName: `会员${members}`, mem_memberStatus: 1, mem_specifiedEndTime: now + 9e6 }, { store: 1, now }))
  return { id, card: mem_memberCardNum, name: `会员${members}` }
}

const types = { member: 1, staff: 2, partner: 3 }

/** A level of its own with somebody on it. */
async function admit(kind: partner.PartnerKind, level: Parameters<typeof partner.setData>[0] = {}, record: Partial<partner.Partner> = {}) {
  // Nobody else has this name, so the new level can be found by it below to learn its id.
  const name = `${kind}${++names}`
  expect(await call(partner.setData, { ppl_name: name, ppl_type: types[kind], ...level })).toMatchObject({ code: 200 })
  const [{ id: ppi_level_id }] = (await call(partner.getListData, { levelName: name })).data.list as [partner.PartnerLevel]
  // A shareholder is refused without an end time in the future. 90,000 seconds are 25 hours, just
  // beyond one day, which the test of the time filter relies on.
  const ends = kind === 'partner' ? { ppi_partner_end_time: now + 90_000 } : {}
  expect(await call(partner.setMemberData, { ppi_type: kind, ppi_partner_name: name, ppi_member_mobile: '19900001111', ppi_level_id, ...ends, ...record })).toMatchObject({ code: 200 })
  // The level is new and nobody else is on it, so the first row is this partner.
  return { level: ppi_level_id, id: (await call(partner.getMember, { level: ppi_level_id, type: kind })).data.list[0]!.id }
}

/**
 * Hands back the answer without checking it, because some tests expect a refusal.
 */
const link = (pml_partner_id: partner.Partner['id'], pml_member_id: number) => call(partner.setMemberLinkData, { pml_partner_id, pml_member_id, pml_status: 1 })
/**
 * A minute ahead by default, so that bills come after links, which are made at the time of the
 * call.
 */
const book = (booking: Booking, at = now + 60) => db.transaction(() => tillLedger(db, at).book(booking)).id
const cash = (value: number) => [{ key: 'cashPay', value }]

const band = (min: number, max: number, rate: number) => ({ ppc_type: 'staff', ppc_staff_min_amount: min, ppc_staff_max_amount: max, ppc_staff_proportion: rate }) as const

// What one linked member pays after the other, and what the partner earns each time.
test.each<[string, partner.PartnerKind, Parameters<typeof partner.setData>[0], Partial<Booking>[], number[]]>([
  ['a percentage, to the cent', 'member', { ppl_partner_proportion: '15' }, [{ payments: cash(6.1) }, { payments: cash(0.03) }], [0.92]],
  ['of what was paid after discounts', 'member', { ppl_partner_proportion: '10' }, [{ due: 100, payments: cash(80), couponDiscount: 20 }, { due: 20, couponDiscount: 20 }], [8]],
  ['nothing by recharges and opened cards', 'member', { ppl_partner_proportion: '10' }, [{ kind: 'rechargeMoney', payments: cash(100) }, { kind: 'Paidreg', payments: cash(9) }], []],
  ['by the band of what was paid so far, this bill included', 'staff', { staffItem: [band(0, 100, 1), band(100, 200, 5)] }, [99, 1, 100, 1].map((value) => ({ payments: cash(value) })), [0.99, 0.05, 5]],
  ['by the highest of several bands', 'staff', { staffItem: [band(50, 500, 3), band(0, 500, 1), band(60, 55, 9)] }, [{ payments: cash(58) }], [1.74]],
  ['nothing without a band', 'staff', { ppl_partner_proportion: '10' }, [{ payments: cash(58) }], []],
])('earns %s', async (_, kind, level, bills, expected) => {
  // At 15 percent, 6.10 earns 0.915, credited as 0.92, while 0.03 earns less than half a cent and
  // leaves no row. Of the discounted bills, the 80 paid earns 8 and the one covered wholly by its
  // coupon earns nothing.
  const { id } = await admit(kind, level)
  const [member, other] = [join(), join()]
  // Paid before the link, so it mustn't count. In the first staff case it would lift the sum to
  // 1099, past both bands, and nothing would be earned.
  book({ kind: 'quickConsume', member, payments: cash(1000) }, now - 60)
  expect((await link(id, member.id)).code).toBe(200)
  // The order matters for staff: 99 earns 1 percent; 1 more makes 100 and earns 5 percent, 0.05;
  // another 100 makes 200 and earns 5; the last makes 201, beyond the bands. With overlapping
  // bands, 58 takes the 3 percent of the higher minimum, 1.74, and the band from 60 to 55 fits no
  // amount.
  for (const bill of bills) book({ kind: 'quickConsume', member, ...bill })
  // A member without a link pays as well, and no dividend may come of it.
  book({ kind: 'quickConsume', member: other, payments: cash(1000) })
  const { list } = (await call(partner.getIncome, { partner_id: id })).data
  // The list is newest first, and bills of the same second are ordered by id, so reversing it
  // gives the order of booking.
  expect(list.map(({ pmi_income_amount }) => pmi_income_amount).toReversed()).toEqual(expected)
  // What her member has paid is her performance, whether it earned her something or not.
  const { performance } = (await call(partner.getMemberTotal, id)).data
  // The total and the list get this figure by different routes, and both have to agree.
  if (kind === 'staff') expect((await call(partner.getMemberLink, { pml_partner_id: id })).data.list).toMatchObject([{ sonConsumeAmount: performance }])
})

test('each dividend keeps its rate and level; list, links and figures come to the same', async () => {
  const { id, level } = await admit('member', { ppl_partner_proportion: '10' })
  const member = join()
  await link(id, member.id)
  const first = book({ kind: 'quickConsume', member, payments: cash(50) })
  // Renamed, raised and closed between two equal bills. Closing a level keeps newcomers out, but
  // those already on it go on earning, now 10 instead of 5.
  await call(partner.setData, { id: level, ppl_name: '金牌', ppl_partner_proportion: '20', ppl_status: -1 })
  book({ kind: 'quickConsume', member, payments: cash(50) })
  // What was credited stays hers.
  db.transaction(() => tillLedger(db, now).undo(first))

  // Newest first, each row with the rate and name of its own time. The undone bill is still among
  // them.
  expect((await call(partner.getIncome, { name: member.card })).data.list).toMatchObject([
    { pmi_income_amount: 10, pmi_income_ratio: 20, partner: { level: { ppl_name: '金牌' } } }, { pmi_income_amount: 5, pmi_income_ratio: 10, partner: { level: { ppl_name: expect.stringContaining('member') } } },
  ])
  // The two figures part here: orders and dividends still include the undone bill, while what the
  // member has paid falls from 100 to 50.
  expect((await call(partner.getMemberLink, { pml_partner_id: id })).data.list).toMatchObject([{ sonOrderCount: 2, sonSonCount: 15, sonConsumeAmount: 50 }])
  // Compared as a whole, which also shows that performance is left out for this kind.
  expect((await call(partner.getMemberTotal, id)).data).toEqual({ memberNumberTotal: 1, incomeTotal: 15 })

  // Asks for 4 of the 15 credited, leaving 11 available.
  const take = db.transaction(() => tillLedger(db, now).askFor({ scheme: 'partner', earner: Number(id), member: member.id, amount: 4, way: 'balance' }))
  expect((await call(partner.getPartnerTakeRecordList, { fxzxLevel: level })).data.list).toMatchObject([{ id: take, mem_memberName: expect.stringContaining('member'), pfl_name: '金牌', ftr_amount: 4 }])
  expect((await call(partner.getTakeItemData, { id: take })).data).toMatchObject({ member: { mem_memberName: member.name }, fxzx: { level: { pfl_name: '金牌' }, pfm_total_fxzx_amount: 15 } })
  // The amount of 5000 is sent along each time to show that it has no effect.
  const decide = async (ftr_status: number) => (await call(partner.setTakeAmountData, { id: take, ftr_amount: 5000, ftr_status })).code
  // The calls run one after another: 3 is refused before 2, accepted after it, and refused when
  // repeated.
  expect([await decide(3), await decide(2), await decide(3), await decide(3)]).toEqual([400, 200, 200, 400])
  // Money is kept in cents: 400 is the 4 asked for, paid out once.
  expect(db.sql.get`SELECT money FROM members WHERE id = ${member.id}`).toMatchObject({ money: 400 })

  // Both totals come from the ledger when a record is shown, so the 999 and 0 sent here change
  // nothing.
  await call(partner.setMemberData, { id, ppi_partner_name: '改名', ppi_total_partner_amount: 999, ppi_take_partner_amount: 0 })
  expect((await call(partner.getMemberItem, id)).data).toMatchObject({ ppi_partner_name: '改名', ppi_total_partner_amount: 15, ppi_take_partner_amount: 4 })

  // When she leaves, her members are free, and what she has earned stays in the books.
  expect((await call(partner.delMemberrData, [id])).code).toBe(200)
  // She has earnings, so her record is only marked as gone, which hides her from the list but
  // keeps both dividends.
  expect((await call(partner.getMember, { name: '改名', type: 'member' })).data.list).toEqual([])
  expect((await call(partner.getIncome, { name: member.card })).data.list).toHaveLength(2)
  expect((await call(partner.checkMemberLinkData, { member_id: member.id })).code).toBe(200)
  // The record that was kept still names the level, so the level can't be removed.
  expect((await call(partner.delAll, { id: level })).message).toContain('已有合伙人')
})

// With a card her member id decides. Without one, member_id is 0 and she is matched by name
// together with the number, which admit gives to everybody.
test.each([['card', true], ['name and number', false]])('a partner who comes back is known by her %s, and has what she is owed', async (_, hasCard) => {
  const [own, buyer] = [join(), join()]
  const { id } = await admit('member', { ppl_partner_proportion: '10' }, { member_id: hasCard ? own.id : 0, ppi_partner_name: own.name })
  await link(id, buyer.id)
  book({ kind: 'quickConsume', member: buyer, payments: cash(50) })
  await call(partner.delMemberrData, [id])
  // A record marked as gone can't be changed by its id; it only comes back when a partner is added
  // anew.
  expect((await call(partner.setMemberData, { id, ppi_partner_name: '改名' })).message).toBe('该合伙人已被删除')
  // Somebody else begins anew.
  expect((await admit('staff', {}, { member_id: hasCard ? buyer.id : 0 })).id).not.toBe(id)
  // The old record returns although she now joins as another kind and on another level.
  expect((await admit('staff', {}, hasCard ? { member_id: own.id } : { ppi_partner_name: own.name })).id).toBe(id)
  // Ten percent of 50 was credited before she left and is still hers.
  expect((await call(partner.getMemberItem, id)).data).toMatchObject({ ppi_type: 'staff', ppi_status: 1, ppi_total_partner_amount: 5, ppi_take_partner_amount: 0 })
})

test('dividends and withdrawals are found by the name that they show', async () => {
  const [own, buyer] = [join(), join()]
  const { id } = await admit('member', { ppl_partner_proportion: '10' }, { member_id: own.id })
  // Now the name of the partner differs from that of her member, so it is clear which one a search
  // has matched.
  await call(partner.setMemberData, { id, ppi_partner_name: '茶小姐' })
  await link(id, buyer.id)
  const bill = book({ kind: 'quickConsume', member: buyer, payments: cash(50) })
  db.transaction(() => tillLedger(db, now + 60).askFor({ scheme: 'partner', earner: Number(id), member: own.id, amount: 5, way: 'wxpay' }))
  const { code } = db.sql.get`SELECT code FROM documents WHERE id = ${bill}`!
  // Counts her dividend among all partners, then among her own rows alone, then her withdrawal.
  const found = async (text: string) => [
    (await call(partner.getIncome, { name: text })).data.list.filter((row) => row.pmi_invoice_code === code).length,
    (await call(partner.getIncome, { name: text, partner_id: id })).data.list.length,
    (await call(partner.getPartnerTakeRecordList, { memberInfo: text })).data.list.filter((row) => row.ftr_member_id === own.id).length,
  ]
  // Her name and her card find the dividend only while no partner is chosen. The buyer's card
  // finds it both ways, but not the withdrawal, which isn't the buyer's.
  expect([await found('茶小姐'), await found(own.card), await found(buyer.card)]).toEqual([[1, 0, 1], [1, 0, 1], [1, 1, 0]])
})

test('a member is the partner of one record and linked to one partner, whatever was checked before', async () => {
  const [member, other] = [join(), join()]
  const own = await admit('member', {}, { member_id: member.id })
  const another = await admit('staff')
  expect((await call(partner.checkMemberrData, { member_id: member.id })).message).toContain('已是会员合伙人')
  expect((await call(partner.setMemberData, { id: another.id, member_id: member.id })).code).toBe(400)
  // Sending the member she already has is no change, so it isn't held against her.
  expect((await call(partner.setMemberData, { id: own.id, member_id: member.id, ppi_member_mobile: '19900002222' })).code).toBe(200)

  // The member is still free of links here, so the refusal comes from her being the partner
  // herself.
  expect((await link(own.id, member.id)).message).toContain('本人')
  expect((await call(partner.checkMemberLinkData, { member_id: other.id })).code).toBe(200)
  expect((await link(own.id, other.id)).code).toBe(200)
  expect((await call(partner.checkMemberLinkData, { member_id: other.id })).message).toContain('已绑定合伙人')
  // Refused for the second partner, even though that one never asked beforehand.
  expect((await link(another.id, other.id)).code).toBe(400)
  // Taking the card of a member she earns from would let her earn by herself, so the link must go
  // first.
  expect((await call(partner.setMemberData, { id: own.id, member_id: other.id })).message).toContain('请先解绑')

  const [{ id }] = (await call(partner.getMemberLink, { pml_partner_id: own.id })).data.list as [partner.PartnerMember]
  await call(partner.delMemberLinkData, { id })
  expect((await link(another.id, other.id)).code).toBe(200)
  // With a new member, nothing but the partner's kind can be the reason for this refusal.
  expect((await link((await admit('partner')).id, join().id)).code).toBe(400)
})

test('an application is decided once each way; a level that is off takes nobody new', async () => {
  const { id, level } = await admit('member')
  // Looks among the states -1 and -2 only; undefined means that she is in neither.
  const state = async () => (await call(partner.getMember, { status: ['-1', '-2'], type: 'member' })).data.list.find((row) => row.id === id)?.ppi_status
  const decide = async (ppi_status: string) => (await call(partner.setMemberData, { id, ppi_status })).code
  // She was admitted with state 1, from which no decision leads anywhere.
  expect([await decide('-2'), await decide('1'), await state()]).toEqual([400, 400, undefined])
  // Turns her into an open application, which admit can't make.
  db.sql.run`UPDATE records SET data = json_set(data, '$.ppi_status', -1) WHERE id = ${id}`
  // From -1 to -2 works once; the second time the state is no longer -1.
  expect([await state(), await decide('-2'), await decide('-2'), await state()]).toEqual([-1, 200, 400, -2])
  await call(partner.setData, { id: level, ppl_status: -1 })
  // The state is moved before the level is checked, so finding -2 here shows that the refusal took
  // the move back.
  expect([await decide('1'), await state()]).toEqual([400, -2])
  await call(partner.setData, { id: level, ppl_status: 1 })
  // With the level open again, -2 may still become 1, and that only once.
  expect([await decide('1'), await decide('1'), await state()]).toEqual([200, 400, undefined])
})

test('a shareholder is a former one when her time is over', async () => {
  const { id } = await admit('partner')
  // A large page, so that shareholders from other tests don't push her off it.
  const found = async (query: { status?: number; time?: number }) => (await call(partner.getMember, { type: 'partner', pSize: 100, ...query })).data.list.some((row) => row.id === id)
  // The filter looks one day beyond the time given: her end at 90,000 isn't before 86,400, but it
  // is before 96,400.
  expect([await found({ status: 1 }), await found({ status: -1 }), await found({ time: now }), await found({ time: now + 10_000 })]).toEqual([true, false, false, true])
  expect((await call(partner.setMemberData, { id, ppi_partner_end_time: now - 1 })).message).toContain('有效期应大于当前时间')
  // The call has just refused a past end, so the passing of time is imitated in the database.
  db.sql.run`UPDATE records SET data = json_set(data, '$.ppi_partner_end_time', ${now - 1}) WHERE id = ${id}`
  // The stored state is still 1; the end time alone moves her to -1, and without a filter she
  // remains listed.
  expect([await found({ status: 1 }), await found({ status: -1 }), await found({})]).toEqual([false, true, true])
})

test('of a member who is deleted for good, neither her application nor her links are left', async () => {
  const [partnering, applying, linked] = [join(), join(), join()]
  const { id } = await admit('member', {}, { member_id: partnering.id })
  const application = await admit('member', {}, { member_id: applying.id })
  // The second record is made an application, so that erasing treats it differently from the
  // first.
  db.sql.run`UPDATE records SET data = json_set(data, '$.ppi_status', -1) WHERE id = ${application.id}`
  await link(id, linked.id)
  db.transaction(() => [partnering, applying, linked].forEach((member) => eraseMember(db, member.id)))
  // An admitted partner outlives her member and merely loses the card.
  expect((await call(partner.getMemberItem, id)).data).toMatchObject({ member_id: 0, ppi_member_name: '' })
  expect((await call(partner.getMemberItem, application.id)).code).toBe(400)
  // The partner is still there, so the empty list shows that the link of the erased member went
  // with her.
  expect((await call(partner.getMemberLink, { pml_partner_id: id })).data.list).toEqual([])
})
