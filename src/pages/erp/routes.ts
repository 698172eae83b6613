/*
 * Gives the ERP addresses their pages, with a few components serving many routes. The props object
 * of a route tells its component which trade or party it works for, so a purchase route and a sale
 * route to one component differ in path, name, title and props alone. Components are imported when
 * a route first needs them. The route names also stand as strings in the `pages` of sides and
 * party kinds, such as 'erpSales' in the sale side, so both places have to change together.
 */
import type { RouteRecordRaw } from 'vue-router'

// A purchase and a sale on account have the same pages, and so have suppliers and customers.
const entry = () => import('./TradeEntry.vue')
/**
 * Purchase and sale share this function and so resolve to one component. Vue may keep its instance
 * on the way from one route to the other, and then the props change without a new setup.
 */
const list = () => import('./TradeList.vue')
const detail = () => import('./TradeDetail.vue')
const giveBack = () => import('./TradeReturn.vue')
const returns = () => import('./TradeReturns.vue')
/**
 * The values of `trade` are the keys of `sides`.
 */
const [purchase, sale] = [{ trade: 'purchase' }, { trade: 'sale' }]
const parties = () => import('./PartyList.vue')
const editor = () => import('./PartyEditor.vue')
const groups = () => import('./GroupList.vue')
const payments = () => import('./PaymentList.vue')
const pay = () => import('./PaymentEntry.vue')
const [supplier, customer] = [{ kind: 'supplier' }, { kind: 'customer' }]
/**
 * Maps an action to the name of its right. The two can differ, as for supplier types, where `add`
 * goes with 'typeAdd'.
 */
const save = { save: 'save' }

/**
 * Names have to be unique, since vue-router drops an earlier route when another takes its name.
 * `other: true` goes into a copy of the party's object, because the list and editor routes share
 * the original and must not get it.
 */
export const erpPages: RouteRecordRaw[] = [
  { path: '/erp/in', name: 'erpIn', component: list, props: purchase, meta: { title: 'ERP购货' } },
  { path: '/erp/in/add', name: 'erpInGoods', component: entry, props: purchase, meta: { title: '新增购货' } },
  { path: '/erp/in/viewdetail', name: 'erpInViewDetail', component: detail, props: purchase, meta: { title: '查看订单详情' } },
  { path: '/erp/in/return', name: 'erpInReturn', component: giveBack, props: purchase, meta: { title: '购货退货' } },
  { path: '/erp/in/returnInvoice', name: 'erpReturnInvoice', component: returns, props: purchase, meta: { title: '购货退货详情' } },
  { path: '/erp/sales', name: 'erpSales', component: list, props: sale, meta: { title: '销货列表' } },
  { path: '/erp/sales/salesUse', name: 'erpSalesGoods', component: entry, props: sale, meta: { title: '销货管理' } },
  { path: '/erp/sales/viewdetail', name: 'erpSalesViewDetail', component: detail, props: sale, meta: { title: '查看订单详情' } },
  { path: '/erp/sales/returnSales', name: 'erpReturnSales', component: giveBack, props: sale, meta: { title: '销货退货' } },
  { path: '/erp/sales/outList', name: 'erpSalesOutList', component: returns, props: sale, meta: { title: '销货退货列表' } },
  { path: '/erp/supplier', name: 'erpSupplier', component: parties, props: supplier, meta: { title: '供应商管理' } },
  { path: '/erp/supplier/addSupplier', name: 'erpEditSupplier', component: editor, props: supplier, meta: { title: '编辑供应商管理' } },
  { path: '/erp/supplier/type', name: 'erpSupplierType', component: groups, props: supplier, meta: { title: '供应商分类管理', rights: { add: 'typeAdd', edit: 'typeEdit', del: 'typeDel' } } },
  { path: '/erp/payment', name: 'erpPayment', component: payments, props: supplier, meta: { title: '付款记录' } },
  { path: '/erp/payment/buyPay', name: 'erpBuyPay', component: pay, props: supplier, meta: { title: '入库付款', rights: save } },
  { path: '/erp/payment/otherPay', name: 'erpOtherPay', component: pay, props: { ...supplier, other: true }, meta: { title: '付款-其他付款', rights: save } },
  { path: '/erp/client', name: 'erpClient', component: parties, props: customer, meta: { title: '客户管理' } },
  { path: '/erp/client/addClient', name: 'erpEditClient', component: editor, props: customer, meta: { title: '新增客户' } },
  { path: '/erp/client/group', name: 'erpClientGroup', component: groups, props: customer, meta: { title: '客户分组' } },
  { path: '/erp/repayment', name: 'erpRepayment', component: payments, props: customer, meta: { title: '收款单' } },
  { path: '/erp/repayment/salesPay', name: 'erpSalesPay', component: pay, props: customer, meta: { title: '销货收款', rights: save } },
  { path: '/erp/repayment/salesOtherPay', name: 'erpSalesOtherPay', component: pay, props: { ...customer, other: true }, meta: { title: '收款-其他收款' } },
]
