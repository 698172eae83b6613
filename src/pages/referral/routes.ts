import type { RouteRecordRaw } from 'vue-router'

// Distribution and commission share these.
const withdrawals = () => import('./WithdrawalList.vue')

export const referralPages: RouteRecordRaw[] = [
  { path: '/plugin/fxzx/take/index', name: 'fxzxTakeManage', component: withdrawals, props: { scheme: 'fxzx' }, meta: { title: '分销提现' } },

  { path: '/plugin/market/take', name: 'marketTake', component: withdrawals, props: { scheme: 'market' }, meta: { title: '分佣提现订单' } },
]
