/*
 * Tests invoicing from the till's bills to the issued invoice, against one shop that the tests
 * share. Bills are booked, undone and returned through the ledger, while invoices and titles
 * mostly go through the served calls. Since nothing is reset in between, the tests pick out their
 * own bills by id, and newest relies on the latest invoice heading the list.
 */
import { expect, test } from 'vitest'
import { getInvoiceView } from '#store/invoice.ts'
import * as receipt from '#store/receipt.ts'
import { linesOf, returnedLines } from '../../ledger/trade.ts'
import { openTestShop } from '../../testShop.ts'
import { tillLedger } from '../../testing.ts'
import { invoiceBills } from './invoices.ts'

const { server, call } = await openTestShop()

const ledger = tillLedger(server.db)
const member = ledger.member(1)
/** Bills of the member, each paid in these ways. */
const sell = (...bills: Record<string, number>[]) => bills.map((paid) => ledger.book({
  kind: 'quickConsume', member, payments: Object.entries(paid).map(([key, value]) => ({ key, value })), ...(paid.rechargePay && { money: -paid.rechargePay }),
}).id)

const buyer = { pr_title_name: '林女士', pr_type: '1', pr_phone: '13800001111', pr_email: 'lin@example.com', pr_invoice_code_info: '033002300111', pr_invoice_number: '00123456' }
/**
 * Later fields replace those of the buyer, so a case names only what differs. The buyer's code and
 * number make it an issued invoice.
 */
const invoice = (bills: number[], fields: object = {}) => call(receipt.setRecordData, { itemData: { ...buyer, ...fields }, invoiceListData: bills })
const offered = async () => (await call(receipt.getInvoiceList, { member_id: 1, pSize: 1000 })).data.list
const newest = async () => (await call(receipt.getReceiptList, { pSize: 1 })).data.list[0]!

test('a bill stands on one invoice at most, with the money that came in with it', async () => {
  // The five cover cash alone, cash with stored money, a small sum, stored money alone, and a bill
  // that is undone right after.
  const [first, second, third, stored, undone] = sell({ cashPay: 20.1 }, { cashPay: 10, rechargePay: 5 }, { wxPay: 0.1 }, { rechargePay: 8 }, { cashPay: 7 })
  ledger.undo(undone!)
  const bills = await offered()
  // Bills that the shop already had have lower ids and are left out. The second shows 10 and not
  // 15, since the 5 of rechargePay came in earlier; the bill paid wholly that way and the undone
  // one are missing.
  expect(bills.filter(({ id }) => Number(id) >= first!).map(({ id, sc_realMoneyCount }) => [id, sc_realMoneyCount])).toEqual([[third, 0.1], [second, 10], [first, 20.1]])

  // Each row breaks one rule and has to be refused with its own message. Joining a good bill with
  // a bad one shows that a single bad bill stops the request, 20.11 is one hundredth above the
  // bill's 20.1, and 1e5 is a number to JavaScript but not a row of digits.
  for (const [chosen, fields, message] of [
    [[first!, stored!], {}, /已开过票或已撤单/], [[first!, undone!], {}, /已开过票或已撤单/], [[], {}, /请先选择/], [[first!], { pr_total_amount: '20.11' }, /不能超过/],
    [[first!], { pr_invoice_code_info: '1e5' }, /发票代码/], [[first!], { pr_invoice_number: '123456789' }, /发票号码/], [[first!], { pr_type: '2' }, /纳税人识别号/],
  ] as const) expect((await invoice([...chosen], fields)).message).toMatch(message)

  // The two bills bring 20.1 + 10 = 30.1, and an invoice may be made out for less, here 25. Both
  // amounts are kept.
  expect((await invoice([first!, second!], { pr_total_amount: '25' })).code).toBe(200)
  expect(await newest()).toMatchObject({ pr_status: 1, pr_invoice_amount: 30.1, pr_total_amount: 25, pr_invoice_number: '00123456' })
  // Another device had ticked one of them.
  const { sc_invoiceCode } = bills.find(({ id }) => id === second)!
  // The second bill is taken, so the third must not be invoiced either. The next call proves that
  // it was left free.
  expect((await invoice([second!, third!])).message).toBe(`单据${sc_invoiceCode}已开过票或已撤单，请先去掉`)
  expect((await invoice([third!])).code).toBe(200)
  const { record } = (await call(receipt.getRecordItemData, (await newest()).id)).data
  expect(record).toMatchObject([{ invoice: { id: third } }])
  expect((await call(receipt.getOpenInvoiceList, { searchSerm: sc_invoiceCode })).data.list).toMatchObject([{ id: second }])

  // Who looks for one of them hears why it isn't offered.
  const codeOf = (id?: number) => String(server.db.sql.get`SELECT code FROM documents WHERE id = ${id!}`!.code)
  // A search by code that finds nothing to offer gives an empty list with a reason, which differs
  // for an invoiced bill, one paid from stored money and an undone one.
  for (const [id, reason] of [[second, /已开过票/], [stored, /充值时开票/], [undone, /已撤单/]] as const) {
    expect((await call(receipt.getInvoiceList, { searchSerm: codeOf(id) })).data).toMatchObject({ list: [], reason: expect.stringMatching(reason) })
  }
})

test('what a customer has got back for goods is not invoiced', async () => {
  const cake = { goods: 1, name: '桂花糕', quantity: 3, moved: 0, listPrice: 8, price: 8, total: 24 }
  // Both bills are for 3 × 8 = 24. Bringing back one cake leaves 24 − 8 = 16 to invoice; bringing
  // back three leaves 0, so the second bill isn't offered.
  const bills = [1, 3].map((quantity) => {
    const { id } = ledger.book({ kind: 'consume', member, payments: [{ key: 'cashPay', value: 24 }], lines: [cake] })
    // A return refers to the line as it was booked, so the line's id is read back from the ledger
    // first.
    const lines = returnedLines(server.db, id, [{ id: Number(linesOf(server.db, id)[0]!.id), quantity }])
    ledger.book({ kind: 'returnGoods', origin: id, lines, payments: [{ key: 'cashPay', value: -8 * quantity }] })
    return id
  })
  const shown = (await offered()).filter(({ id }) => bills.includes(Number(id)))
  expect(shown.map(({ id, sc_realMoneyCount }) => [id, sc_realMoneyCount])).toEqual([[bills[0], 16]])
  // The limit is what is left after the return, not the 24 first paid.
  expect((await invoice([bills[0]!], { pr_total_amount: '24' })).message).toBe('发票金额不能超过单据金额16')
  expect((await invoice([bills[0]!])).code).toBe(200)
  expect(await newest()).toMatchObject({ pr_invoice_amount: 16 })
  // The view keeps the 3 that were sold and shows the 1 brought back beside them, without netting
  // the two.
  expect((await call(getInvoiceView, { id: bills[0]! })).data).toMatchObject({ consumeInvoiceDetail: [{ cid_consumeNumber: 3 }], returnGoodsDetail: [{ rgd_goods_name: '桂花糕', rgd_return_quantity: 1 }] })
})

test('an invoice that was asked for is issued once', async () => {
  // The invoices made so far were issued at once, so this waiting one comes with the test shop.
  const waiting = (await call(receipt.getReceiptList, { payStatus: 0 })).data.list[0]!
  // The 9999 is sent on purpose: issuing must not take a new total from the request, which the
  // last check compares with the total from before.
  const issue = (pr_invoice_number: string) => call(receipt.setRecordInfo, { ...waiting, pr_total_amount: 9999, pr_invoice_code_info: '0123456789', pr_invoice_number, pr_status: 1 })
  // The refused number must leave the invoice waiting, or the next call couldn't issue it.
  expect((await issue('0')).message).toMatch('发票号码')
  expect((await issue('00000007')).code).toBe(200)
  // The status is no longer 0, so a second try is refused and the first number stays.
  expect((await issue('00000008')).message).toBe('状态已变化，请刷新后再试')
  expect((await call(receipt.getRecordItemData, waiting.id)).data).toMatchObject({ pr_status: 1, pr_invoice_number: '00000007', pr_total_amount: waiting.pr_total_amount })
})

test('an invoice that was asked for leaves out what was cancelled or brought back since', async () => {
  const [cancelled] = sell({ cashPay: 20 })
  const cakes = { goods: 1, name: '桂花糕', quantity: 3, moved: 0, listPrice: 5, price: 5, total: 15 }
  const { id: kept } = ledger.book({ kind: 'consume', member, payments: [{ key: 'cashPay', value: 15 }], lines: [cakes] })
  // Whole seconds, as the 60 added below has to mean a minute.
  const now = Math.floor(Date.now() / 1000)
  // Calls invoiceBills directly to get an invoice with status 0, which waits while its bills
  // change.
  const ask = (bills: number[]) => invoiceBills(server.db, { store: 1, now }, bills, { ...buyer, pr_status: 0 })
  const issue = (id: number) => call(receipt.setRecordInfo, { ...buyer, id })
  const id = ask([cancelled!, kept])
  ledger.undo(cancelled!)
  const lines = returnedLines(server.db, kept, [{ id: Number(linesOf(server.db, kept)[0]!.id), quantity: 1 }])
  // The return gets a time one minute past the request, so that it clearly comes after it.
  tillLedger(server.db, now + 60).book({ kind: 'returnGoods', origin: kept, lines, payments: [{ key: 'cashPay', value: -5 }] })
  // Asked for at 20 + 15 = 35. The undone bill takes away 20 and the returned cake 5, so 10 is
  // left, and the waiting invoice already shows it before it is issued.
  expect((await call(receipt.getRecordItemData, id)).data).toMatchObject({ pr_status: 0, pr_total_amount: 10 })
  expect((await issue(id)).code).toBe(200)
  expect(await newest()).toMatchObject({ id, pr_status: 1, pr_total_amount: 10 })

  const [only] = sell({ cashPay: 5 })
  const gone = ask([only!])
  ledger.undo(only!)
  // With its only bill undone nothing is left to invoice, so issuing is refused and the status
  // stays 0.
  expect((await issue(gone)).message).toBe('单据已撤单或退货，不能开票')
  expect(await newest()).toMatchObject({ id: gone, pr_status: 0 })
})

test('offers a member her own titles and those that are nobody\'s', async () => {
  // Member 0 stands for a title that belongs to nobody.
  for (const [prt_name, prt_member_id] of [['她的', 2], ['别人的', 3], ['公用的', 0]] as const) {
    await call(receipt.setData, { prt_name, prt_member_id, prt_phone: '13800001111', prt_email: 'lin@example.com' })
  }
  // The names given above end in the same character, which filters out titles the shop had before.
  const names = async (query: object) => (await call(receipt.getTitleList, query)).data.map(({ prt_name }) => prt_name).filter((name) => name.endsWith('的'))
  // The nomember flag adds the titles of nobody to the member's own; those of member 3 stay out
  // either way.
  expect(await names({ member_id: 2, nomember: 1 })).toEqual(['公用的', '她的'])
  expect(await names({ member_id: 2 })).toEqual(['她的'])
  const [hers] = (await call(receipt.getListData, { name: '10002' })).data.list
  expect(hers).toMatchObject({ prt_name: '她的', mem_memberCardNum: '10002' })
  // The listed row is sent back with its card number still in it. Once the title belongs to
  // nobody, no member's name may come back with it.
  await call(receipt.setData, { ...hers, prt_member_id: 0 })
  expect((await call(receipt.getItemData, hers!.id)).data).not.toHaveProperty('mem_memberName')
})
