import type { RouteRecordRaw } from 'vue-router'

// A purchase and a sale on account have the same pages.
const entry = () => import('./TradeEntry.vue')
const list = () => import('./TradeList.vue')
const detail = () => import('./TradeDetail.vue')
const giveBack = () => import('./TradeReturn.vue')
const returns = () => import('./TradeReturns.vue')
const [purchase, sale] = [{ trade: 'purchase' }, { trade: 'sale' }]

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
]
