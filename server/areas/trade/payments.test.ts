/*
 * Checks that payments to suppliers and from customers settle the right documents, in one shop
 * that the tests share. `owe` books purchases or sales straight into the ledger, `openPurchases`
 * and `openSales` read what is still owed through the served calls, and `pay` and `receive` send a
 * payment as a page would. The order of the tests matters: the last one needs the purchase of 80
 * that the second leaves open, and a customer who has paid everything by then.
 */
import { expect, test } from 'vitest'
import * as erpPayment from '#store/erpPayment.ts'
import * as erpRepayment from '#store/erpRepayment.ts'
import type { Id } from '#store/operation.ts'
import { addRecord, recordsOf } from '../../kit/records.ts'
import { debtOf } from '../../ledger/trade.ts'
import { openTestShop } from '../../testShop.ts'
import { tillLedger } from '../../testing.ts'

const { server: { db }, call } = await openTestShop({ members: 0 })
const now = Math.floor(Date.now() / 1000)
const ledger = tillLedger(db, now)
/**
 * Both partners are made here, so no other document adds to their debt and the tests can expect
 * exactly 0 in the end.
 */
const customer = addRecord(db, 'customer', { ecp_name: '南山咖啡', group_id: recordsOf(db, 'customerGroup')[0]!.id }, { store: 1, now })
const supplier = addRecord(db, 'supplier', { gs_supplierName: '南山烘焙', gs_supplierTypeId: recordsOf(db, 'supplierType')[0]!.id }, { store: 1, now })

const { id: goods } = db.sql.get`SELECT id FROM goods WHERE name = '桂花糕'` as { id: number }
/**
 * Books one document per total with nothing paid, so the whole total is owed. The order of the
 * totals is the order in which the documents age.
 */
const owe = (kind: 'erpIn' | 'erpSale', ...totals: number[]) => db.transaction(() => totals.map((total) => ledger.book({
  kind, party: kind === 'erpIn' ? supplier : customer, lines: [{ goods, name: '桂花糕', quantity: 1, listPrice: total, price: total, total }], data: { rate: 100 },
}).id))

const openPurchases = async () => (await call(erpPayment.getBuyList, { inventoryType: 1, supplierId: supplier })).data.list
const openSales = async () => (await call(erpRepayment.getSalesList, { inventoryType: 5, clientId: customer })).data.list

/**
 * Without `record` the payment is of type 2, for an amount alone. `receipt` is spread last so that
 * a test can replace any field, and `paid` is sent under the name this side reads, beside the open
 * amount that the page saw.
 */
const pay = (record: (erpRepayment.OpenDocument & { paid: Id })[] | undefined, receipt: object = {}) => call(erpPayment.setReceiptData, {
  receipt: { supplier_id: supplier, epr_type: record ? 1 : 2, epr_discount_rate: '100', epr_receivable: '', epr_discount_money: '', epr_money: '', epr_description: '', ...receipt },
  record: record?.map(({ paid: epr_pay_back, ...document }) => ({ ...document, epr_pay_back })),
})
const receive = (record: (erpRepayment.OpenDocument & { paid: Id })[] | undefined, receipt: object = {}) => call(erpRepayment.setReceiptData, {
  receipt: { client_id: customer, err_type: record ? 1 : 2, err_discount_rate: '100', err_receivable: '', err_discount_money: '', err_money: '', err_description: '', ...receipt },
  record: record?.map(({ paid: err_pay_back, ...document }) => ({ ...document, err_pay_back })),
})

test('purchases are paid in parts, a discount leaves no debt, and a page that is out of date pays nothing', async () => {
  owe('erpIn', 100, 50.5)
  // The newest document comes first, so the one of 50.5 is `second` and the one of 100 is `first`.
  const [second, first] = await openPurchases() as [erpRepayment.OpenDocument, erpRepayment.OpenDocument]
  expect(await pay([{ ...first, paid: '100' }, { ...second, paid: ' .5 ' }], { epr_discount_rate: '90', epr_description: '月结' })).toMatchObject({ code: 200 })
  // `second` still says that 50.5 is open, but 0.5 of it has been paid, so the request is refused
  // although 50 is exactly what is owed.
  expect((await pay([{ ...second, paid: '50' }])).message).toBe(`单据${second.gii_inventoryInCode}的欠款已变为50，请核对后再提交`)
  // Of the 0.50 that it paid, 0.45 was money.
  expect(await openPurchases()).toMatchObject([{ id: second.id, gii_foldClause: 50, gii_primarySupplement: 0.45, laterDiscount: 0.05 }])

  const { data: { list } } = await call(erpPayment.getReceiptList, { supplierId: supplier, payTypeId: '1' })
  // 100 and 0.5 make 100.5 due; at a rate of 90, 90.45 of it is money and 10.05 discount. Both
  // rows repeat these totals because one payment covers both purchases.
  const both = { gs_supplierName: '南山烘焙', epr_type: 1, epr_receivable: 100.5, epr_money: 90.45, epr_discount_money: 10.05, epr_discount_rate: 90, epr_description: '月结' }
  expect(list).toMatchObject([
    { ...both, gii_inventoryInCode: first.gii_inventoryInCode, epr_pay_back: 100, epr_last_remainder: 100 },
    { ...both, gii_inventoryInCode: second.gii_inventoryInCode, epr_pay_back: 0.5, epr_last_remainder: 50.5 },
  ])
  expect((await call(erpPayment.getReceiptList, { receipt: second.gii_inventoryInCode })).data.list).toHaveLength(1)

  expect((await pay([{ ...second, gii_foldClause: 50, paid: 50 }])).code).toBe(200)
  expect([debtOf(db, supplier, 0), await openPurchases()]).toEqual([0, []])
})

test('money without a document pays no purchase, but the oldest sales', async () => {
  owe('erpIn', 80)
  owe('erpSale', 30, 40, 50)
  // Without a document a rate of 0 is allowed: all 80 count as discount, no money is paid, and the
  // purchase stays open.
  expect((await pay(undefined, { epr_receivable: '80', epr_discount_rate: '0' })).code).toBe(200)
  expect(await openPurchases()).toMatchObject([{ gii_foldClause: 80 }])
  expect((await call(erpPayment.getReceiptList, { payTypeId: 2, supplierId: supplier })).data.list).toMatchObject([{ epr_type: 2, epr_receivable: 80, epr_money: 0, epr_discount_money: 80 }])

  const [, partly, oldest] = await openSales() as erpRepayment.OpenDocument[]
  // The 45 pay the oldest sale of 30 in full and leave 15 for the one of 40, of which 25 stay
  // open. The sale of 50 is not touched.
  expect((await receive(undefined, { err_receivable: '45', err_discount_rate: '90' })).code).toBe(200)
  expect((await openSales()).map(({ gii_foldClause }) => gii_foldClause)).toEqual([50, 25])
  const { data: { list: [receipt] } } = await call(erpRepayment.getReceiptList, { receipt: partly!.gii_inventoryInCode })
  expect(receipt).toMatchObject({
    err_type: 2, err_pay_back: 45, err_money: 40.5, repaymentRecord: [
      { invoice: { gii_inventoryInCode: oldest!.gii_inventoryInCode }, err_pay_back: 30, err_last_remainder: 0 }, { err_pay_back: 15, err_last_remainder: 25 },
    ],
  })
  expect((await receive((await openSales()).map((sale) => ({ ...sale, paid: sale.gii_foldClause })))).code).toBe(200)
  expect(debtOf(db, customer, 0)).toBe(0)
})

test('what is not owed, not said or not one\'s own is refused', async () => {
  owe('erpSale', 20)
  const [sale] = await openSales() as [erpRepayment.OpenDocument]
  const [purchase] = await openPurchases() as [erpRepayment.OpenDocument]
  // The requests stand in the order of the messages below. Two parts of 10 fail although they add
  // up to the 20 owed, because a document may appear only once, and the purchase fails because it
  // is not a sale.
  const refusals = await Promise.all([
    receive([{ ...sale, paid: 20.01 }]), receive([{ ...sale, paid: 10 }, { ...sale, paid: 10 }]), receive([{ ...sale, paid: '' }]), receive([]), receive([{ ...purchase, paid: 1 }]),
    receive([{ ...sale, paid: 5 }], { client_id: recordsOf(db, 'customer', 1)[0]!.id }), receive([{ ...sale, paid: 5 }], { err_discount_rate: 0 }),
    receive(undefined, { err_receivable: '0' }), pay(undefined, { epr_receivable: '5', supplier_id: customer }), pay(undefined, { epr_receivable: '-5' }),
  ])
  expect(refusals.map(({ message }) => message)).toEqual([
    '还款金额不能大于欠款金额', '单据不存在或重复', `请输入单据${sale.gii_inventoryInCode}的还款金额`, '请选择单据！', '单据不存在或重复',
    '原单据不存在', '折扣率应为1到100之间的整数', '请输入金额', '供货商不存在', '请输入正确的金额',
  ])
  expect(await openSales()).toEqual([sale])
})
