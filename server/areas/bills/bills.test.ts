/*
 * Checks what bills, a member's records, coupons and the after-sale log show once something was
 * booked. The tests share one shop: some read the history that the third member comes with, others
 * write bills straight into the ledger and then read them through the served calls. New bills go
 * to other members or to guests, so that exact expectations about the third member hold. Nothing
 * is reset in between, so a bill, a changed prefix or a filled form stays for the tests after it.
 */
import { describe, expect, test } from 'vitest'
import * as formfield from '#store/formfield.ts'
import * as invoice from '#store/invoice.ts'
import * as memberInfo from '#store/memberInfo.ts'
import * as memberList from '#store/memberList.ts'
import * as qvCoupon from '#store/qvCoupon.ts'
import * as track from '#store/track.ts'
import type { Booking } from '../../ledger/booking.ts'
import { openLedger } from '../../ledger/ledger.ts'
import { openTestShop, receiptOf } from '../../testShop.ts'

// The third member of the demonstration shop has done a bit of everything.
const regular = 3
const day = 86400

const { server, call } = await openTestShop({ members: 0 })

/**
 * In seconds, like day above, so the two can be added.
 */
const now = () => Math.floor(Date.now() / 1000)

/**
 * Books past the counters, directly in the ledger and within a transaction. The result carries the
 * new bill's id and code, by which the tests find it again.
 */
function book(booking: Booking, { store = 1, at = now() } = {}) {
  const { db } = server
  return db.transaction(() => openLedger(db, { store, account: { id: 1 }, now: at }).book(booking))
}

/**
 * Asks for the third member's bills unless the filter names another member_id, where 0 stands for
 * no particular member. The kinds come in the order of the list, so a comparison with toEqual
 * checks the order too.
 */
const kindsOf = async (filter: Partial<invoice.BillFilter>) =>
  (await call(invoice.getInvoiceList, { member_id: regular, page: 1, pSize: 100, ...filter })).data.list.map(({ sc_consumeType }) => sc_consumeType)

describe('the list of bills', () => {
  test.each<[string, Partial<invoice.BillFilter>, string[]]>([
    ['one kind', { sc_consumeType: 'consume' }, ['consume']],
    ['several kinds', { sc_consumeType: ['deductCount', 'deductDuration'] }, ['deductCount', 'deductDuration']],
    ['a way to pay', { consumePayType: '储值支付' }, ['consume', 'addGroupCount']],
    ['a state', { payStatus: 3 }, []],
    ['a time', { created_at: now() - 101 * day, updated_at: now() - 85 * day }, ['addGroupCount', 'deductDuration']],
    ['part of a number', { searchSerm: 'sj2' }, ['memberUpgrade']],
    ['a member by her phone', { member_id: 0, memberText: '19900000003', sc_consumeType: 'consume' }, ['consume']],
  ])('is filtered by %s', async (_, filter, kinds) => expect(await kindsOf(filter)).toEqual(kinds))

  test('finds a number that begins with small letters', async () => {
    // Other codes begin with capitals, such as KC. A search that merely raised the term to
    // capitals would find those but miss this one.
    await call(invoice.addPrefix, { prefix_invoice_quickConsume: 'kf' })
    const { code } = book({ kind: 'quickConsume', payments: [{ key: 'cashPay', value: 4 }] })
    expect(code).toMatch(/^kf/)
    expect(await kindsOf({ member_id: 0, searchSerm: code })).toEqual(['quickConsume'])
  })

  test('shows a member\'s bills of all stores, and else those of the store', async () => {
    const member = { id: 2, card: '10002', name: '陆一鸣' }
    // Both bills belong to store 2, while the calls are made from another store. The member's bill
    // is found and can be opened from there, the guest's can't.
    const hers = book({ kind: 'quickConsume', member, payments: [{ key: 'cashPay', value: 3 }] }, { store: 2 })
    const guest = book({ kind: 'quickConsume', payments: [{ key: 'cashPay', value: 4 }] }, { store: 2 })
    // Exactly one bill is expected, so this has to run before the next test, which books another
    // for the same member.
    expect(await kindsOf({ member_id: 2 })).toEqual(['quickConsume'])
    expect(await kindsOf({ member_id: 0, searchSerm: guest.code })).toEqual([])
    expect([(await call(invoice.getInvoiceView, hers)).code, (await call(invoice.getInvoiceView, guest)).code]).toEqual([200, 400])
  })

  test('finds a bill by the card and name that it shows, whatever has become of them', async () => {
    // Card and name differ on purpose from those used for member 2 above. A search that looked at
    // the member instead of the bill would find nothing.
    const member = { id: 2, card: 'Old10002', name: '陆小鸣' }
    book({ kind: 'quickConsume', member, payments: [{ key: 'cashPay', value: 5 }], points: 5 })
    // The card is written with a capital on the bill and searched without one, so case must not
    // matter. The second term is just the beginning of the name.
    for (const memberText of ['old10002', '陆小']) expect(await kindsOf({ member_id: 0, memberText })).toEqual(['quickConsume'])
    expect((await call(invoice.getPointInvoiceList, { member_id: 0, memberText: '陆小' } as invoice.BillFilter)).data.list).toHaveLength(1)
    expect(await kindsOf({ member_id: 0, memberText: '陆大' })).toEqual([])
  })
})

test('a bill tells all that it sold, took and gave', async () => {
  const [sale] = (await call(invoice.getInvoiceList, { member_id: regular, sc_consumeType: 'consume', page: 1, pSize: 1 })).data.list
  // The sums belong together: 7 pieces at 5 make 35, of which a coupon pays 5 and the stored value
  // 30. The same 30 appears as points gained and as money taken from the balance.
  expect((await call(invoice.getInvoiceView, { id: sale!.id })).data).toMatchObject({
    ...sale, sc_handleMoneyCount: 35, sc_realMoneyCount: 30, sc_couponPaymentCount: 5, sc_rechargePaymentCount: '30.00', sc_cashPaymentCount: '0.00', sc_refund_type: 0,
    user: { username: '林晚' },
    consumeInvoiceDetail: [{ cid_goo_name: '核桃酥', cid_consumeNumber: 7, cid_sellingPrice: 5, cid_totalPrice: 35 }],
    pointsCountRecord: [{ pcr_pointsCount: 30, pcr_pointsCountStatus: 1 }],
    moneyCountRecord: [{ mcr_moneyCount: 30, mcr_moneyCountStatus: 2 }],
  })

  // One card for each unit, because the bill lists counts and minutes in separate details.
  const cards = [
    { unit: 'count' as const, goods: 1, name: '课', amount: 5, price: 10, ends: now() + day },
    { unit: 'minute' as const, goods: 2, name: '包间', specificationName: '大', amount: 60, price: 1, ends: now() + day },
  ]
  // Any coupon will do, as the bill only has to name the one it gave.
  const coupon = Number(server.db.sql.get`SELECT id FROM records WHERE kind = 'coupon'`!.id)
  const part = { id: 9, name: '下午茶', price: 40, quantity: 2 }
  // The line's price of 30 is for its share in one package, so two packages make 60. The day's
  // discount of 10 leaves the 50 paid in cash. The package's own price of 40 is shown beside the
  // line's and enters no sum here.
  const { id } = book({
    kind: 'consume', member: { id: 1, card: '10001', name: '沈清禾' }, due: 60, dayDiscount: 10, payments: [{ key: 'cashPay', value: 50 }], cards, coupons: [coupon],
    lines: [{ goods: 1, name: '糕', quantity: 4, moved: 0, listPrice: 12, price: 30, total: 60, package: part }],
  })
  expect((await call(invoice.getInvoiceView, { id })).data).toMatchObject({
    hyryx: { hr_discount_amount: 10 },
    consumeInvoiceDetail: [{ cid_packageId: 9, cid_packageName: '下午茶', cid_packagePrice: 40, cid_package_number: 2, cid_sellingPrice: 30, cid_consumeNumber: 4 }],
    memberRechargeCountDetail: [{ mrc_goodsName: '课', mrc_count: 5, countDetail: { mrc_count: 5 } }],
    rechargeTimeDetail: [{ rtd_goods_name: '包间', rtd_spe_name: '大', rtd_duration_total: 60, timeDetail: { mtr_duration: 60 } }],
    couponActivityRecord: [{ cmd_status: 2, coupon: { id: coupon } }],
  })
})

test('a bill whose payment is only promised says so, and on the receipt what was bought', async () => {
  // Five times at 10 make the 50 of the payment, and the receipt has to show that same amount and
  // price.
  const course = { unit: 'count' as const, goods: 1, name: '茶艺课', amount: 5, price: 10, ends: now() + day }
  const { id } = book({ kind: 'addCount', member: { id: 1, card: '10001', name: '沈清禾' }, payments: [{ key: 'wxPay', value: 50 }], cards: [course], unpaid: true })
  const receipt = receiptOf(await call(invoice.getInvoicePrint, { id }) as Parameters<typeof receiptOf>[0])
  expect(receipt).toEqual(expect.arrayContaining([expect.stringContaining('（付款待确认）'), '茶艺课', expect.stringContaining('+5次 × ¥10.00')]))
  // The filter by state has to find the unpaid bill too, and the label must agree with it.
  const [shown] = (await call(invoice.getInvoiceList, { member_id: 1, payStatus: 4, page: 1, pSize: 1 })).data.list
  expect(shown).toMatchObject({ id, sc_pay_status_label: '未支付' })
})

test('a member\'s records are told apart by what changed and how', async () => {
  const filter = { member_id: regular, page: 1, pSize: 100 }
  const counts = async (recharge_type: number | number[]) => (await call(invoice.getCountData, { ...filter, recharge_type })).data.list
  const minutes = async (rtd_recharge_type: number | number[]) => (await call(invoice.getTimeData, { ...filter, rtd_recharge_type })).data.list
  // The 5 times bought come under kinds 1 and 2, and the 2 used under 3, each on its own. The
  // minutes below are split likewise into 600 and 90.
  expect(await counts([1, 2])).toMatchObject([{ mrc_goodsName: '茶艺体验课', mrc_count: 5, mrc_order_status: 1, sc_memberCardNum: '10003' }])
  expect(await counts(3)).toMatchObject([{ mrc_count: 2, sc_invoiceCode: expect.stringMatching(/^KC/) }])
  expect([await minutes([1, 2]), await minutes(3)]).toMatchObject([[{ rtd_duration_total: 600 }], [{ rtd_duration_total: 90 }]])
  // The member's counts are for another service, so a text that matches its name nowhere must give
  // an empty list rather than be ignored.
  expect((await call(invoice.getCountData, { ...filter, goodsText: '舒缓' })).data.list).toEqual([])

  const money = (await call(invoice.getMoneyInvoiceList, { ...filter, sc_consumeType: 'moneyRecord', pSize: 2 })).data
  // The total covers all six records, though a page holds two.
  expect(money).toMatchObject({ list: [{ mcr_moneyCountStatus: 2, mcr_moneyCount: 30 }, { mcr_moneyCountStatus: 1, mcr_moneyCount: 30, mcr_operatingBehavior: '会员充值：充值赠送' }], page: { totalCount: 6 } })
  // An empty list of kinds doesn't restrict anything.
  const points = (await call(invoice.getPointInvoiceList, { ...filter, sc_consumeType: [] })).data.list
  expect(points[0]).toMatchObject({ pcr_pointsCountStatus: 2, pcr_pointsCount: 50, pcr_operatingBehavior: '扣除积分：兑换茶杯' })
  expect((await call(memberList.getGrowRecord, { memberId: regular, pageIndex: 1, pSize: 10 })).data.list.map(({ grr_change_value }) => grr_change_value)).toEqual([30, 300, 300])
})

test('coupons are unused, used or expired', async () => {
  // Gives back the state of each coupon found, so that one comparison checks both the filter and
  // the number of coupons.
  const states = async (status: number[], text = '') =>
    (await call(qvCoupon.couponCheckList, { currentMemberId: regular, status, text, pageIndex: 1, pSize: 20 })).data.list.map(({ cmd_status }) => cmd_status)
  // The member holds five coupons: one in state 2, one in state 3 and three in state 4.
  expect([await states([2]), await states([3]), await states([4])]).toEqual([[2], [3], [4, 4, 4]])
  const { code } = server.db.sql.get`SELECT code FROM held_coupons WHERE member = ${regular} AND state = 3`!
  // With all states allowed the code alone has to narrow five coupons down to one. The phone
  // number below belongs to the same member but is not among what the text is compared with, so it
  // finds none.
  expect(await states([1, 2, 3, 4], String(code))).toEqual([3])
  expect(await states([1, 2, 3, 4], '19900000003')).toEqual([])
})

test('an entry of the after-sale log keeps the answers to its form, and takes them with it', async () => {
  const { data: { track_config_from: formId } } = await call(track.getStatus, undefined)
  const { columnDefs } = (await call(formfield.getTemplateList, { formId, page: 1, pSize: 20 })).data
  expect(columnDefs![0]).toEqual({ headerName: '回访方式', field: 'way' })
  // The columns come from two calls, and both must describe the same form.
  expect((await call(formfield.getColumnDefs, formId)).data).toEqual(columnDefs)

  const answers = { way: '电话', likes: ['清香', '花香'], content: '满意', words: '' }
  // The form is filled in first, because the entry refers to the answers by the id that this
  // returns.
  const { data: filled } = await call(formfield.createForm, { memberId: 1, name: 'visit', fieldTemplateData: answers })
  const entry = { ptr_member_id: 1, ptr_title: '回访', ptr_detail: '一切都好', ptr_loop_image: [1, 2], prt_form_id: filled.id }
  const { data: { id } } = await call(memberInfo.setTrackData, entry)
  const shown = async () => (await call(memberInfo.getTrackListData, { member_id: 1, text: '', page: 1, pSize: 20 })).data.list
  // The answers appear as fields of the entry itself. Several choices are joined into one text,
  // and the picture ids come back as pictures.
  expect(await shown()).toMatchObject([{ ...entry, likes: '清香、花香', loopImage: [{ id: 1 }, { id: 2 }] }])
  const { data: stored } = await call(track.getItemData, id)
  // The entry is sent back as it was read, with a new title, so what reading adds must not hinder
  // saving.
  await call(memberInfo.setTrackData, { ...stored, ptr_title: '再访' })
  // The answers are changed by their own id, without touching the entry, and still the list shows
  // the new one beside the new title.
  await call(formfield.updateForm, { memberId: 1, name: 'visit', fieldTemplateData: { ...answers, id: filled.id, way: '到店' } })
  expect(await shown()).toMatchObject([{ ptr_title: '再访', way: '到店' }])
  expect((await call(memberInfo.setTrackData, { ...entry, ptr_member_id: 999 })).message).toBe('会员不存在')

  expect((await call(memberInfo.delTrack, { id })).code).toBe(200)
  expect(await shown()).toEqual([])
  // The template id is still known here, so an undefined formData shows that the answers were
  // deleted along with the entry.
  expect((await call(formfield.getFormFieldList, { formId, templateId: filled.id })).data.formData).toBeUndefined()
})
