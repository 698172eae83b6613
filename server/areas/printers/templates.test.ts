/*
 * Checks the print templates from saving to the finished receipt: a template is stored, a sale is
 * made, and the printed text is compared. The tests share one shop, so the template saved by the
 * first one also holds for the sales after it.
 */
import { expect, test } from 'vitest'
import { fieldsOf } from '#shared/receipt.ts'
import * as cloudprinter from '#store/cloudprinter.ts'
import * as deductMoney from '#store/deductMoney.ts'
import type { Printable } from '#store/invoice.ts'
import * as invoice from '#store/invoice.ts'
import * as quickConsume from '#store/quickConsume.ts'
import { paid, settle, tillLedger } from '../../testing.ts'
import { openTestShop, receiptOf } from '../../testShop.ts'

const { server: { db }, call } = await openTestShop()

/**
 * Starts from the standard fields of the kind; `others` comes last and can replace anything, even
 * the kind, which the refused cases rely on.
 */
const template = (pct_model: string, fields: object = {}, others: object = {}) =>
  ({ pct_model, pct_quantity: 1, pct_page_width: '', pct_content: { ...fieldsOf(pct_model), ...fields }, ...others }) as Partial<cloudprinter.PrintTemplate>

/**
 * A sale takes two calls: settling gives the id that the payment must name.
 */
async function sell(member = 1) {
  const { data: { id } } = await settle(call, { scene: 'quickConsume', amount: 20, member, payload: { consumeAmount: 20 } })
  return call(quickConsume.quickSetData, paid(id))
}

test('a template holds for its kind of bill, in its order, width and copies', async () => {
  // Sort 2 moves the foot up behind the cashier, status 0 hides date and telephone, and value 0
  // prints the card number in full.
  const { title, foot, date, memberNumber, telephone } = fieldsOf('quickConsume')
  await call(cloudprinter.saveTemplate, template('quickConsume', {
    title: { ...title, value: '山月' }, foot: { ...foot, sort: '2', value: '凭小票换茶点' }, date: { ...date, status: 0 },
    memberNumber: { ...memberNumber, value: 0 }, telephone: { ...telephone, status: 0 },
  }, { pct_quantity: 2, pct_page_width: '80mm' }))

  const sale = await sell()
  // Both copies arrive as one text, so it is split at the gap between them.
  const [first, second] = receiptOf(sale).join('\n').split('\n \n \n \n \n\n')
  expect(second).toBe(first)
  expect(first).toMatch(/^山月\n收银员 : 林晚\n凭小票换茶点\n单据号 : KS\d+\n消费方式 : 快速消费\n应收金额 : ¥20.00/)
  expect(first).toMatch(/会员卡号 : 10001\n储值 : /)
  expect(first).not.toMatch(/日期|电话/)
  expect(first).toContain(`\n${'-'.repeat(36)}\n`)
  expect((sale.data as Printable).printTemplateData).toMatchObject([{ pageWidth: '80mm', print_params: { cp_bluetooth_uuid: '' } }])
  // Another kind of bill keeps the standard template: shop name on top, the date, and the card
  // number as 1000* instead of 10001.
  expect(receiptOf(await call(deductMoney.setData, { member_id: 1, sc_rechargePaymentCount: 5 })).join('\n')).toMatch(/^山月茶点铺\n[^]*日期[^]*扣除储值 : 5\n[^]*会员卡号 : 1000\*/)
})

test('printed again, a receipt tells what the member had after that bill', async () => {
  const sale = await sell()
  const { id } = db.sql.get`SELECT max(id) id FROM bills`!
  // Changes the member's balance after the sale; a receipt worked out from today's balance would
  // now differ from the first one.
  db.transaction(() => {
    const ledger = tillLedger(db)
    ledger.book({ kind: 'addPoints', member: ledger.member(1), points: 500, money: 70 })
  })
  expect(receiptOf(await call(invoice.getInvoicePrint, { id: Number(id) }) as never)).toEqual(receiptOf(sale))
})

// Every object inherits `constructor`, so this name would slip through a plain lookup among the
// templates.
test.each([
  ['of an unknown kind', { pct_model: 'constructor' }],
  ['without copies', { pct_quantity: 0 }],
  ['with more copies than a till should print', { pct_quantity: 1000 }],
  ['with something else for its fields', { pct_content: '标题' }],
  ['whose order is no number', { pct_content: { title: { sort: 'a' } } }],
])('a template %s is refused, and the stored one stays', async (_, wrong) => {
  const stored = async () => (await call(cloudprinter.getTemplate, { templatModel: 'quickConsume' })).data
  const before = await stored()
  expect((await call(cloudprinter.saveTemplate, template('quickConsume', {}, wrong))).code).toBe(400)
  expect(await stored()).toEqual(before)
})
