/*
 * Tests lending between cards through the real requests, from checkout to booking, with two tills
 * in different stores. The tests share one database and a clock that they set themselves, and they
 * run in order: the link and the purchases of one are the starting point of the next. Amounts
 * checked late in the file therefore depend on what was booked before.
 */
import { expect, test, vi } from 'vitest'
import { addCash, addPayment, stillDue, useMainCard } from '#shared/settlement.ts'
import * as components from '#store/components.ts'
import * as invoice from '#store/invoice.ts'
import * as quickConsume from '#store/quickConsume.ts'
import * as zfk from '#store/zfk.ts'
import type { Ledger } from '../../ledger/ledger.ts'
import { paid, settle, signIn, tillLedger } from '../../testing.ts'
import { openTestShop } from '../../testShop.ts'
import { eraseMember } from '../members/members.ts'

const { server, call } = await openTestShop()
const elsewhere = await signIn(server, { store: 2 })

const [main, sub, other] = [1, 2, 3]
/**
 * Only Date is faked; timers keep running, so awaited requests still finish.
 */
const setClock = (time: string) => vi.useFakeTimers({ now: Date.parse(time), toFake: ['Date'] })
const atTill = <Result>(work: (ledger: Ledger) => Result) => server.db.transaction(() => work(tillLedger(server.db)))

const bind = (son: number, rule: Partial<zfk.CardLink> = {}, owner = main) => call(zfk.setData, { zml_member_id: owner, zml_son_member_id: son, ...rule })
/**
 * Mode 2 sets a limit, period 3 is the month, and -1 lends no points at all.
 */
const monthly = (amount: number) => ({ zml_is_share_balance: 2, zml_limit_balance_time: 3, zml_balance_amount: amount, zml_is_share_integral: -1 })

/** What the checkout offers her of the main card. */
const lent = async (member: number) => (await elsewhere(components.checkout, { member_id: member, consumeType: 'quickConsume', return_param: {} })).data.other_settle_config?.zfkMainInfo
/** Pays with the main card as far as that goes, the rest in cash. */
const pay = (till: typeof call, member: number, amount: number) =>
  settle(till, { scene: 'quickConsume', amount, member, payload: { consumeAmount: amount } }, (checkout) => {
    // The card covers what it can and cash the rest: with 20 lent, a bill of 30 leaves 10 in cash.
    const partly = addPayment(useMainCard(checkout, 'zfkUseMainBalanceStatus', 1), checkout.paymentMethodData.find(({ key }) => key === 'rechargePay')!)
    return addCash(partly, stillDue(partly))
  })
const book = (till: typeof call, { data }: Awaited<ReturnType<typeof pay>>) => till(quickConsume.quickSetData, paid(data.id))

test('a sub card pays within its limit from two tills at once, and binding it anew frees nothing', async () => {
  setClock('2020-03-10T12:00')
  expect(await bind(sub, monthly(50))).toMatchObject({ code: 200 })
  expect(await lent(sub)).toEqual({ id: main, useBalance: 50, useIntegral: 0 })
  const first = await pay(call, sub, 30)
  // The first bill is not booked yet, but its open checkout already holds 30 of the 50.
  expect(await lent(sub)).toMatchObject({ useBalance: 20 })
  const second = await pay(elsewhere, sub, 30)
  expect([(await book(elsewhere, second)).code, (await book(call, first)).code]).toEqual([200, 200])
  // The card gave 30 and 20, the whole limit of 50; the other 10 of the second bill came in cash.
  expect(atTill((ledger) => ledger.member(main).money)).toBe(450)

  const { data } = await call(zfk.getRecordListData, { sonMemberInfo: '10002' })
  expect(data.list).toMatchObject([{ zcl_balance_amount: 30, sonName: '陆一鸣', mem_memberName: '沈清禾' }, { zcl_balance_amount: 20 }])
  const [bill] = server.db.sql.all`SELECT id FROM bills WHERE code = ${data.list[0]!.zcl_invoice_code}`
  expect((await call(invoice.getInvoiceView, { id: Number(bill!.id) })).data).toMatchObject({ sc_memberName: '陆一鸣', sc_main_card: '沈清禾 10001' })
  atTill((ledger) => ledger.undo(Number(bill!.id)))
  // Undoing the bill of 30 gives that back, while the 20 of the other bill stay used.
  expect(await lent(sub)).toMatchObject({ useBalance: 30 })

  const link = (await call(zfk.getListData, { sonMemberInfo: '10002' })).data.list[0]!
  expect((await bind(sub, {}, other)).message).toBe('陆一鸣已是沈清禾的副卡，请先解绑')
  expect([(await call(zfk.delAll, { id: link.id })).code, (await call(zfk.delAll, { id: link.id })).message]).toEqual([200, '状态已变化，请刷新后再试'])
  expect(await lent(sub)).toBeUndefined()
  await bind(sub, monthly(50))
  // Use is counted by the two members and not by the link, so the new link starts with 30 and not
  // with 50.
  expect(await lent(sub)).toMatchObject({ useBalance: 30 })
})

test('who has taken too long to pay gets no more than is still lent', async () => {
  setClock('2020-03-11T12:00')
  // Of the 30 left this month the card is to give all, and 5 come in cash.
  const partly = await pay(await signIn(server), sub, 35)
  setClock('2020-03-11T12:10')
  // Ten minutes later the first checkout no longer holds its share, so this one can plan the same
  // 30.
  const wholly = await pay(call, sub, 30)
  setClock('2020-03-11T12:20')
  await book(elsewhere, await pay(elsewhere, sub, 20))
  // The 20 booked in between leave 10, too little for a bill that was to be paid by the card
  // alone.
  expect((await book(call, wholly)).message).toBe('主卡可用额度不足')
  expect((await book(call, partly)).code).toBe(200)
  // With 5 already in cash the other bill goes through: it takes the last 10, making 15, and notes
  // the missing 20.
  expect(server.db.sql.get`SELECT real, note FROM bills WHERE id = (SELECT max(id) FROM bills)`).toEqual({ real: 1500, note: '储值或积分不足，少收20' })
  expect(await lent(sub)).toMatchObject({ useBalance: 0 })
})

test('what is billed after the cards were unbound takes nothing from the main card', async () => {
  setClock('2020-04-10T12:00')
  // A new month opens the full 50: the first bill plans 30, the second the remaining 20 and 15 in
  // cash.
  const [wholly, partly] = [await pay(call, sub, 30), await pay(await signIn(server), sub, 35)]
  const before = atTill((ledger) => ledger.member(main).money)
  await call(zfk.delAll, (await call(zfk.getListData, { sonMemberInfo: '10002' })).data.list[0]!)
  expect([(await book(call, wholly)).message, (await book(call, partly)).code]).toEqual(['主卡可用额度不足', 200])
  // Nothing is lent any more, so the 15 in cash are all that counts.
  expect(server.db.sql.get`SELECT real, note FROM bills WHERE id = (SELECT max(id) FROM bills)`).toEqual({ real: 1500, note: '储值或积分不足，少收20' })
  expect(atTill((ledger) => ledger.member(main).money)).toBe(before)
  // The cashier had chosen the main card before, and takes cash instead.
  expect((await book(call, await pay(call, sub, 10))).code).toBe(200)
})

test('a limit counts from the beginning of its year, quarter, month, week or day', async () => {
  for (const [index, time] of ['2019-12-31T23:59:59', '2020-06-30T12:00', '2020-07-31T12:00', '2020-08-16T12:00', '2020-08-18T23:59:59', '2020-08-19T00:00'].entries()) {
    setClock(time)
    // Powers of two, 1 to 32, make each sum tell exactly which purchases were counted. They are
    // booked before the link exists, which shows that earlier use counts too.
    const value = 2 ** index
    const payments = [{ key: 'rechargePay', value, from: main }, { key: 'pointPay', value: 1, points: value, from: main }]
    atTill((ledger) => ledger.book({ kind: 'quickConsume', member: ledger.member(other), payments }))
  }
  setClock('2020-08-19T12:00')
  await bind(other)
  const link = (await call(zfk.getListData, { sonMemberInfo: '10003' })).data.list[0]!
  const left = async (period: number) => {
    await call(zfk.setData, {
      id: link.id, zml_is_share_balance: 2, zml_limit_balance_time: period, zml_balance_amount: 100, zml_is_share_integral: 2, zml_limit_integral_time: period, zml_integral_amount: 100,
    })
    const { useBalance, useIntegral } = (await lent(other))!
    return [useBalance, useIntegral]
  }
  // Periods 1 to 5 are year, quarter, month, week and day. The year drops the 1 of December: 100 -
  // 62 = 38. The week begins on Monday the 17th, so the 8 of Sunday are out: 100 - 48 = 52. The
  // day has the 32 of midnight alone, which leaves 68.
  for (const [index, rest] of [38, 40, 44, 52, 68].entries()) expect(await left(index + 1)).toEqual([rest, rest])

  eraseMember(server.db, other)
  // A link left behind would show up here with an empty card number.
  expect((await call(zfk.getListData, {})).data.list.map(({ sonCardNum }) => sonCardNum)).not.toContain('')
})
