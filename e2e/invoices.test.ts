/*
 * Walks the invoicing pages in a browser while `call`, a second client signed in to the same
 * server, reads and changes the same bills and invoices. `server.next` decides how the next answer
 * to one request turns out, so that races and lost answers happen at a chosen moment. The outcome
 * is read back from the server or its database as well as from the screen.
 */
import { expect } from 'vitest'
import * as receipt from '#store/receipt.ts'
import { sumOf } from '#shared/amount.ts'
import { signIn } from '../server/testing.ts'
import { journey } from './app.ts'
import { press, Screen } from './screen.ts'

/**
 * These numbers go to the colleague's invoices. What is typed on the page ends in 2 or 3, so a
 * check can tell whose invoice was stored.
 */
const numbers = { pr_invoice_code_info: '033002300111', pr_invoice_number: '00000001' }

journey('invoices the bills of a company, but for the one that a colleague was faster with', async (app) => {
  const { server, page } = app
  const call = await signIn(server)
  // `code` is the bill's number under a short name for the row lookups. The fourth bill stays
  // unticked and later proves that the list has loaded.
  const [first, second, third, fourth] = (await call(receipt.getInvoiceList, {})).data.list.map((bill) => ({ ...bill, code: bill.sc_invoiceCode }))
  await app.open('/plugins/receipt')
  await call(receipt.setData, { prt_name: '林记茶行', prt_phone: '13800001111', prt_email: 'lin@example.com' })
  for (const { code } of [first!, second!, third!]) await app.row(code).tap('选择')
  await app.see('已选 3')
  await app.tap('开 票')

  const itemData = { ...numbers, pr_title_name: '林女士', pr_phone: '13800001111', pr_email: 'lin@example.com' }
  // The bill is already ticked on the page when the colleague invoices it, so the page's choice is
  // out of date without its knowing.
  expect((await call(receipt.setRecordData, { itemData, invoiceListData: [second!.id] })).code).toBe(200)
  const { promise: late, resolve: answer } = Promise.withResolvers<void>()
  server.next(receipt.getItemData, { after: late })
  // Has to be set up before the title is chosen, since it doesn't see a request that has already
  // gone out.
  const asked = page.waitForRequest(/title\/view/)
  await app.choose('选择发票抬头', '林记茶行')
  await app.choose('选择发票抬头', '浙江省茶文化研究会')
  // The second title's number must show while the answer for the first is still held back.
  // Released afterwards, that late answer must not replace the title, which the stored invoice
  // proves below.
  await expect.poll(() => app.field('纳税人识别号').inputValue()).toBe('51330000500000002U')
  answer()
  await (await asked).response()
  await app.tap('开票')
  await app.seeInWindow('请输入正确的发票代码,发票号码一般是10位或12位')
  await app.type('发票代码', '033002300111')
  await app.type('发票号码', '00000002')
  await app.tap('开票')
  await app.tap('确定')
  await app.see(`单据${second!.code}已开过票或已撤单，请先去掉`)
  await app.row(second!.code).tap('删除')
  server.next(receipt.setRecordData, 'drop')
  await app.tap('开票')
  await app.tap('确定')

  await app.row(fourth!.code).control('选择').waitFor()
  await app.see('已选 0')
  // `count` does not wait, so this check means something only because the fourth row has been
  // waited for.
  for (const { code } of [first!, second!, third!]) expect(await page.getByRole('listitem').filter({ hasText: code }).count()).toBe(0)
  const [invoice, earlier] = (await call(receipt.getReceiptList, {})).data.list
  // The newest invoice comes first. Had the lost answer led to a second copy, the colleague's
  // invoice would no longer be in second place.
  expect([invoice, earlier]).toMatchObject([{ pr_title_name: '浙江省茶文化研究会', pr_invoice_number: '00000002' }, { pr_title_name: '林女士' }])
  await app.open('/plugins/receipt/openRecord')
  for (const { code } of [first!, second!, third!]) await app.see(code)
  expect(server.check()).toEqual([])
})

journey('invoices the bills of several pages at once', async (app) => {
  const { server, page } = app
  const call = await signIn(server)
  const bills = (await call(receipt.getInvoiceList, { pSize: 11 })).data.list
  await app.open('/plugins/receipt')
  await app.tap('全选')
  await app.tap('下一页')
  // Index 10 is the eleventh bill, on the second page: the ticks of the first page and this one
  // make 11.
  await app.row(bills[10]!.sc_invoiceCode).tap('选择')
  await app.see('已选 11')
  const total = `¥${sumOf(bills.map((bill) => bill.sc_realMoneyCount))}`
  await app.see(total)
  await app.tap('开 票')
  await app.see(`开票总计金额 ${total}`)
  expect(await page.getByRole('listitem').count()).toBe(11)

  // One more look at the bills costs no tick.
  await app.tap('返回')
  await app.see('已选 11')
  await app.row(bills[10]!.sc_invoiceCode).act('查看详情')
  await app.see('账单详情')
  await app.tap('返回')
  await app.see('已选 11')

  // Other bills are for another invoice.
  await app.type('单据号', bills[0]!.sc_invoiceCode)
  await page.keyboard.press('Enter')
  await app.see('已选 0')
})

journey('issues an invoice that a member has asked for, once', async (app) => {
  const { server, page } = app
  const call = await signIn(server)
  const [waiting] = (await call(receipt.getReceiptList, { payStatus: 0 })).data.list
  await app.open('/plugins/receipt/receiptrecord')
  const row = app.row(waiting!.pr_invoice_code)
  await row.tap('开票')
  await app.type('发票代码', '033002300111')
  await app.type('发票号码', '00000003')
  // The dialog is open with 00000003 typed in when the colleague completes the same request with
  // 00000001. The dialog must then show the stored number.
  expect((await call(receipt.setRecordInfo, { ...waiting!, ...numbers })).code).toBe(200)
  await app.tap('开票')
  await app.tap('确定')
  await app.see('状态已变化，请刷新后再试')
  await new Screen(page.getByRole('dialog')).see('00000001')
  await press(page.getByRole('dialog').getByRole('button', { name: '关闭' }))
  await row.see('已开票')
  expect(await row.control('开票').count()).toBe(0)
  await press(page.getByText(waiting!.pr_invoice_code))
  await app.see('00000001')
  await app.see('包含单据(2)')
})

journey('keeps nothing of a company in the title of a person', async (app) => {
  await app.open('/plugins/receipt/receipttitle')
  await press(app.page.getByText('杭州云栖文化创意有限公司'))
  // Only the tax number is emptied by hand. That bank and address are empty in the stored record
  // has to come from the switch to a person.
  await app.type('纳税人识别号', '')
  await app.tap('个人/事业单位')
  await app.type('发票抬头', '云栖')
  await app.tap('保存')
  await app.see('修改发票抬头成功')
  const { data } = app.server.db.sql.get`SELECT data FROM records WHERE data ->> 'prt_name' = '云栖'`!
  expect(JSON.parse(String(data))).toMatchObject({ prt_type: '1', prt_identification_number: '', prt_bank: '', prt_address: '' })
})
