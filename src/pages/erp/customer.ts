/*
 * Describes customers for the pages they share with suppliers: the words, the page names, the
 * stored field names and the requests. Queries and payments arrive under neutral names such as
 * code and party and are renamed here for the server, and rows of payments are renamed on the way
 * back. The side it belongs to is that of sales.
 */
import { repaymentSums } from '#shared/sale.ts'
import * as erpCustomer from '#store/erpCustomer.ts'
import * as erpRepayment from '#store/erpRepayment.ts'
import { showAddress } from './address.ts'
import { leftOf, type PartyKind } from './partyKind.ts'
import { sale } from './sale.ts'
import { pageOf } from './side.ts'

export const customer: PartyKind = {
  side: sale,
  words: {
    title: '客户管理', empty: '暂无客户信息', noun: '客户信息', saved: '客户', number: '客户编号',
    way: '收', settle: '收款', note: '收款备注',
  },
  pages: { list: 'erpClient', editor: 'erpEditClient', payments: 'erpRepayment', pay: 'erpSalesPay', payOther: 'erpSalesOtherPay' },

  fields: {
    name: 'ecp_name', number: 'ecp_number', group: 'group_id', payable: 'ecp_should_fee', prepaid: 'ecp_preparatory_fee', address: 'ecp_address', note: 'ecp_remarks',
  },
  // An address stored as bare hyphens is shown as empty.
  facts: ({ ecp_number, ecp_address, ecp_remarks }) => [['客户编号：', ecp_number], ['客户地址：', showAddress(ecp_address)], ['客户备注：', ecp_remarks]],
  blank: { ecp_name: '', group_id: '', ecp_number: '', member_id: 0, member: { mem_memberName: '' }, ecp_preparatory_fee: '0', ecp_should_fee: '0', ecp_remarks: '' },
  list: erpCustomer.getClientList,
  read: erpCustomer.getItemData,
  save: erpCustomer.setClientData,
  remove: erpCustomer.delClientData,

  groups: {
    noun: '客户分组', page: 'erpClientGroup', saved: '客户分组成功', field: 'ecg_name', label: '分组名称', missing: '分组名称是必须填的', empty: '暂无分组信息',
    all: erpCustomer.getListGroupData,
    list: erpCustomer.getGroupList,
    save: erpCustomer.setGroupData,
    remove: erpCustomer.delGroupData,
  },

  sums: repaymentSums,
  // Code and party are taken out before the rest is spread, so that they go out just once, under
  // the server's names.
  open: ({ code: inventoryCode, party: clientId, ...query }) => erpRepayment.getSalesList({ ...query, inventoryCode, clientId, inventoryType: 5 }),
  // What is left is worked out from the debt before the payment: 100 with 30 paid leaves 70. Where
  // no earlier debt is stored it stays undefined, while a missing settled amount becomes 0. The
  // other documents a payment covered bring their own remainder, which is taken as stored.
  payments: ({ code: receipt, party: clientId, type: payTypeId, ...query }) =>
    pageOf(erpRepayment.getReceiptList({ ...query, receipt, clientId, payTypeId }), (row) => ({
      id: row.id, code: row.receipt_code, party: row.client_id, partyName: row.ecp_name, type: row.err_type, document: row.gii_inventoryInCode,
      settled: row.err_pay_back || 0, left: leftOf(row.err_last_remainder, row.err_pay_back),
      due: row.err_receivable, rate: row.err_discount_rate, discount: row.err_discount_money, paid: row.err_money, note: row.err_description, at: row.created_at,
      others: row.repaymentRecord?.map(({ invoice, err_pay_back, err_last_remainder }) => ({ code: invoice?.gii_inventoryInCode, settled: err_pay_back, left: err_last_remainder })),
    })),
  // Each document goes back with all its stored fields, except that its amount is sent as
  // err_pay_back. A payment without documents leaves the record undefined.
  pay: ({ party, type, due, rate, discount, paid, note }, documents) => erpRepayment.setReceiptData({
    receipt: { receipt_code: '', client_id: party, err_type: type, err_receivable: due, err_discount_rate: rate, err_discount_money: discount, err_money: paid, err_description: note },
    record: documents?.map(({ amount, ...document }) => ({ ...document, err_pay_back: amount })),
  }),
}
