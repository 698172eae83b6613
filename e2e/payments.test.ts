/*
 * Pays suppliers and collects from customers through the ERP pages, then keeps the lists of both.
 * The money journeys first read from the database what is owed, derive the amounts to type from
 * it, and afterwards check that the debt is gone and that each payment was booked once. Lost
 * answers and a colleague's payment come in between, so amounts on the page can be out of date.
 * The last journey covers deletion, contact data, limited rights and the link between a customer
 * and a member.
 */
import { expect } from 'vitest'
import { formatAmount } from '#shared/amount.ts'
import * as erpPayment from '#store/erpPayment.ts'
import * as erpRepayment from '#store/erpRepayment.ts'
import { tillLedger } from '../server/testing.ts'
import { journey, type App } from './app.ts'

/**
 * Amounts are whole hundredths in the database. Dividing by 100.0 keeps the decimals, which SQLite
 * would cut off when dividing by the integer 100.
 */
const paid = ({ server }: App, kind: string) => server.db.sql.all`SELECT due / 100.0 due, real / 100.0 paid FROM documents WHERE kind = ${kind} AND store = 1 ORDER BY id DESC`

interface Owed {
  id: number
  /**
   * Id of the supplier's or customer's record; a booking needs it, where the pages go by name.
   */
  party: number
  code: string
  /**
   * What is left to pay, in yuan. Documents with nothing left don't appear in the list at all.
   */
  open: number
}

/** What is still owed to a supplier or by a customer, the newest first. */
const owed = ({ server }: App, name: string) => server.db.sql.all`SELECT documents.id, party, code, open / 100.0 open FROM documents JOIN records ON records.id = party
  WHERE documents.store = 1 AND documents.kind IN ('erpIn', 'erpSale') AND ${name} IN (records.data ->> 'gs_supplierName', records.data ->> 'ecp_name') AND open > 0 ORDER BY documents.id DESC` as unknown as Owed[]

journey('pays deliveries in parts until nothing is owed for them, and each part once', async (app) => {
  const { server, page: { keyboard } } = app
  const payments = paid(app, 'erpPayment').length
  // The newest comes first in the list, so the older delivery is the second element.
  const [second, first] = owed(app, '丰禾干货商行') as [Owed, Owed]
  // What remains after the 100 paid here and the 50 that somebody else pays later. With 500 open,
  // rest is 350.
  const rest = formatAmount(first.open - 150)
  await app.open('/erp/payment')
  await app.tap('添加')
  await app.tap('新增购货付款')
  await app.choose('选择供货商', '丰禾干货商行')
  await app.tap('确认付款')
  await app.see('请选择单据！')
  await app.tap('选择单据')
  await app.row(first.code).root.getByRole('checkbox').check()
  await app.row(second.code).root.getByRole('checkbox').check()
  await app.tap('确认并关闭')
  // Closing the dialog puts the focus into the first chosen row. The keyboard types wherever the
  // focus is, so this has to be settled first.
  await app.row(first.code).field('本次还款金额').and(app.page.locator(':focus')).waitFor()
  await keyboard.type('100')
  await app.row(second.code).type('本次还款金额', String(second.open + 1))
  await app.tap('确认付款')
  await app.seeInWindow('还款金额不能大于欠款金额')
  await app.row(second.code).type('本次还款金额', String(second.open))
  await app.type('折扣率', '90')
  // The sum shown is the one before the discount: the rate of 90 doesn't lower it.
  await app.see(`本次应付：${second.open + 100}`)

  // The payment is made, and nobody hears of it.
  server.next(erpPayment.setReceiptData, 'drop')
  await app.tap('确认付款')
  await app.row(first.code).tap('更多')
  await app.row(first.code).see('本次还款：100')
  // The call was repeated after its answer was lost, yet one more payment exists, not two.
  expect(paid(app, 'erpPayment').length).toBe(payments + 1)

  await app.open('/erp/payment/buyPay')
  await app.choose('选择供货商', '丰禾干货商行')
  await app.tap('选择单据')
  await app.row(first.code).root.getByRole('checkbox').check()
  await app.tap('确认并关闭')
  // At this moment rest + 50 is the whole debt. The colleague's 50 makes it too much, so the
  // payment must be refused and the row brought up to date.
  await app.row(first.code).type('本次还款金额', String(formatAmount(rest + 50)))
  // Somebody else pays a part of it meanwhile.
  const other = tillLedger(server.db, 1)
  server.db.transaction(() => other.book({ kind: 'erpPayment', party: first.party, due: 50, paid: 50, settles: [{ document: first.id, amount: 50 }], data: { rate: 100, type: 1 } }))
  await app.tap('确认付款')
  await app.see(`单据${first.code}的欠款已变为`)
  await app.row(first.code).see(`剩余欠款：${rest}`)
  await app.row(first.code).type('本次还款金额', String(rest))
  await app.tap('确认付款')
  // The payment is still under way after the tap, hence the polling. A document leaves the list
  // once its open amount is 0.
  await expect.poll(() => owed(app, '丰禾干货商行').map(({ id }) => id)).not.toContain(first.id)
  expect(server.check()).toEqual([])
})

journey('takes money from a café until it owes nothing, also when the connection breaks for longer', async (app) => {
  const { server } = app
  const receipts = paid(app, 'erpRepayment').length
  const [sale, ...others] = owed(app, '学府书店') as [Owed]
  expect(others).toEqual([])
  await app.open('/erp/repayment/salesPay')
  await app.choose('选择客户', '学府书店')
  await app.tap('选择单据')
  await app.row(sale.code).root.getByRole('checkbox').check()
  await app.tap('确认并关闭')
  await app.type('本次收款金额', '.6')
  await app.tap('确认收款')
  await app.see('本次收款：0.6')

  await app.tap('添加')
  await app.tap('新增其他收款')
  // The first receipt took 0.6, so this is exactly the remainder. A plain subtraction may leave
  // traces of binary fractions, as 0.7 - 0.6 does.
  await app.type('应收金额', String(formatAmount(sale.open - 0.6)))
  await app.choose('选择客户', '学府书店')
  server.next(erpRepayment.setReceiptData, 'drop')
  server.next(erpRepayment.setReceiptData, 'drop')
  await app.tap('确认收款')
  await app.see('没有收到服务器的回答')
  await app.tap('确认收款')
  // No document was chosen for this receipt; it has to find the open sale by itself.
  await app.row('其他收款').see(`销货单据号：${sale.code}`)
  // Three attempts at the second receipt booked it once: with the first that makes two, and
  // nothing is left open.
  expect([paid(app, 'erpRepayment').length - receipts, owed(app, '学府书店')]).toEqual([2, []])
  expect(server.check()).toEqual([])
}, { width: 1280, height: 800 })

journey('keeps suppliers and customers, and lets none go who has documents', async (app) => {
  await app.open('/erp/supplier')
  await app.row('丰禾干货商行').act('删除')
  await app.tap('确定')
  await app.see(/丰禾干货商行有单据【\w+】，不能删除/)
  await app.tap('添加')
  await app.type('名称', '西湖区龙井路半山腰茶叶加工合作社')
  await app.tap('一键生成编号')
  await app.type('联系地址', '龙井路1-2号')
  await app.choose('供货商分类', '茶叶')
  await app.choose('省', '浙江省')
  await app.choose('市', '杭州市')
  await app.tap('新增联系人')
  await app.type('联系人姓名', '小周')
  await app.type('联系人手机号', '14200000000')
  await app.tap('保 存')
  await app.seeInWindow('手机号不正确')
  await app.type('联系人手机号', '13800000000')
  await app.tap('保 存')
  await app.see('新增ERP供货商成功')
  const supplier = app.row('西湖区龙井路半山腰茶叶加工合作社')
  await supplier.tap('更多')
  // No district was chosen, so its place between the two hyphens is empty.
  await supplier.see('浙江省-杭州市--龙井路1-2号')
  await supplier.tap(/西湖区/)
  expect(await app.field('联系地址').inputValue()).toBe('龙井路1-2号')
  await app.tap('返回')
  await supplier.act('删除')
  await app.tap('确定')
  await app.gone('西湖区龙井路半山腰茶叶加工合作社')

  // Whoever may only edit the types.
  await app.page.evaluate(() => (localStorage.app_auth_data = JSON.stringify({ erpSupplierType: ['typeEdit'] })))
  await app.open('/erp/supplier/type')
  await app.see('供货商分类')
  await app.row('糕点').tap(/糕点/)
  expect([await app.control('添加').count(), await app.control('删除').count()]).toEqual([0, 0])
  await app.type('名称', '点心')
  await app.tap('保存')
  await app.row('点心').tap('更多')
  await app.row('点心').control('修改').waitFor()

  await app.open('/erp/client')
  await app.row('半山民宿').tap(/半山民宿/)
  await app.tap('绑定')
  await app.type('可搜索：昵称，姓名，手机号，卡号', '10001')
  await app.page.keyboard.press('Enter')
  // Waits until the search has narrowed the list, so that the tap below meets the result and not a
  // row about to move.
  await app.gone('史芳')
  await app.row('10001').tap(/10001/)
  await app.tap('保 存')
  await app.see('修改客户成功')
  await app.row('半山民宿').tap(/半山民宿/)
  await expect.poll(() => app.field('绑定会员').inputValue()).not.toBe('')
})
