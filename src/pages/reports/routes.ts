import type { RouteRecordRaw } from 'vue-router'

export const reportPages: RouteRecordRaw[] = [
  { path: '/set/invoice/index', name: 'invoiceManage', component: () => import('./BillRegister.vue'), meta: { title: '单据列表' } },
  { path: '/set/invoice/detail', name: 'invoiceMangeDetail', component: () => import('#components/bill/BillPage.vue'), props: { allPayments: true, back: 'invoiceManage' }, meta: { title: '单据详情' } },
]
