/*
 * Describes suppliers to the pages that they share with customers: words, route names, field names
 * and calls to the stores. The pages speak of `party`, `code` and `page`; the functions here
 * rename these to what each store call expects and turn receipts back into neutral rows. Whatever
 * has to do with the documents themselves comes from the purchase side.
 */
import { paymentSums } from '#shared/purchase.ts'
import * as erpPayment from '#store/erpPayment.ts'
import * as erpSupplier from '#store/erpSupplier.ts'
import * as erpSupplierType from '#store/erpSupplierType.ts'
import { showAddress } from './address.ts'
import { leftOf, type PartyKind } from './partyKind.ts'
import { purchase } from './purchase.ts'
import { pageOf } from './side.ts'

/**
 * `fields` translates neutral names into those of the stored record, and `blank` uses the stored
 * names directly, so a renamed field has to change in both, and in `facts` if it is shown there.
 */
export const supplier: PartyKind = {
  side: purchase,
  words: {
    title: '供货商管理', empty: '暂无供应商信息', noun: '供货商', saved: 'ERP供货商', number: '编号',
    way: '付', settle: '还款', note: '还款说明',
  },
  pages: { list: 'erpSupplier', editor: 'erpEditSupplier', payments: 'erpPayment', pay: 'erpBuyPay', payOther: 'erpOtherPay' },

  fields: {
    name: 'gs_supplierName', number: 'gs_supplierNumber', group: 'gs_supplierTypeId', payable: 'gs_supplierPayable', prepaid: 'gs_supplierPrepayments',
    address: 'gs_supplierAddress', note: 'gs_supplierNote',
  },
  facts: ({ gs_supplierNumber, gs_supplierAddress }) => [['编号：', gs_supplierNumber], ['地址：', showAddress(gs_supplierAddress)]],
  blank: {
    gst_name: '', gs_supplierName: '', gs_supplierNumber: '', gs_supplierTypeId: '', gs_supplierPayable: '0', gs_supplierPrepayments: '0',
    gs_supplierAppreciationTax: '0', gs_supplierNote: '', contacts: [],
  },
  // Only the page number is renamed; the other filters pass through as they are.
  list: ({ page: pageIndex, ...query }) => erpSupplier.getListData({ ...query, pageIndex }),
  read: erpSupplier.getItemData,
  save: erpSupplier.setData,
  remove: (id) => erpSupplier.delAll({ id }),

  groups: {
    noun: '供货商分类', page: 'erpSupplierType', saved: '供货商分类', field: 'gst_name', label: '名称', missing: '请设置分类名称', empty: '暂无供货商分类信息',
    all: erpSupplierType.getListTypeData,
    list: ({ page: pageIndex, ...query }) => erpSupplierType.getData({ ...query, pageIndex }),
    save: erpSupplierType.setData,
    remove: (id) => erpSupplierType.delAll({ id }),
  },

  sums: paymentSums,
  // `inventoryType` comes after the spread, so no filter from the page can replace it.
  open: ({ code: searchQuery, party: supplierId, ...query }) => erpPayment.getBuyList({ ...query, searchQuery, supplierId, inventoryType: 1 }),
  // `party` is the supplier's id and `partyName` the text to show. A missing `epr_pay_back` is
  // shown as 0, while `leftOf` receives the raw value.
  payments: ({ code: receipt, party: supplierId, type: payTypeId, ...query }) =>
    pageOf(erpPayment.getReceiptList({ ...query, receipt, supplierId, payTypeId }), (row) => ({
      id: row.id, code: row.receipt_code, party: row.supplier_id, partyName: row.gs_supplierName, type: row.epr_type, document: row.gii_inventoryInCode,
      settled: row.epr_pay_back || 0, left: leftOf(row.epr_last_remainder, row.epr_pay_back),
      due: row.epr_receivable, rate: row.epr_discount_rate, discount: row.epr_discount_money, paid: row.epr_money, note: row.epr_description, at: row.created_at,
    })),
  // One call carries the receipt and the documents it settles. Each document keeps its other
  // fields, and its `amount` travels as `epr_pay_back`. A payment without documents leaves
  // `record` undefined.
  pay: ({ party, type, due, rate, discount, paid, note }, documents) => erpPayment.setReceiptData({
    receipt: {
      receipt_code: '', supplier_id: party, epr_type: type, epr_receivable: due, epr_discount_rate: rate, epr_discount_money: discount, epr_money: paid, epr_description: note,
    },
    record: documents?.map(({ amount, ...document }) => ({ ...document, epr_pay_back: amount })),
  }),
}
