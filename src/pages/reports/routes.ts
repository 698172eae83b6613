/*
 * Routes for the bill register with its detail page, and for the reports. The business and goods
 * reports have components of their own, while the remaining reports share one ranking page.
 */
import type { RouteRecordRaw } from 'vue-router'

/**
 * The routes that use this loader pass no props, so the route name is what tells one ranking from
 * another.
 */
const ranking = () => import('./RankingReport.vue')

/**
 * The name of each ranking route has to equal a key of `rankings()`: `chartsAddCount` finds its
 * description there, and a renamed route would find none. Titles here are fixed texts, such as 积分,
 * whereas the descriptions insert the store's own word for points. The bill detail names
 * `invoiceManage` as its `back` prop, so that has to follow the list's route name.
 */
export const reportPages: RouteRecordRaw[] = [
  { path: '/set/invoice/index', name: 'invoiceManage', component: () => import('./BillRegister.vue'), meta: { title: '单据列表' } },
  { path: '/set/invoice/detail', name: 'invoiceMangeDetail', component: () => import('#components/bill/BillPage.vue'), props: { allPayments: true, back: 'invoiceManage' }, meta: { title: '单据详情' } },
  { path: '/set/charts/service', name: 'chartsService', component: () => import('./BusinessReport.vue'), meta: { title: '业务消费报表' } },
  { path: '/set/charts/goods', name: 'chartsGoods', component: () => import('./GoodsReport.vue'), meta: { title: '商品销售报表' } },
  { path: '/set/charts/addCount', name: 'chartsAddCount', component: ranking, meta: { title: '会员充次报表' } },
  { path: '/set/charts/deductCount', name: 'chartsDeductCount', component: ranking, meta: { title: '会员扣次报表' } },
  { path: '/set/charts/addTiming', name: 'chartsAddTiming', component: ranking, meta: { title: '会员充时报表' } },
  { path: '/set/charts/deductTiming', name: 'chartsDeductTiming', component: ranking, meta: { title: '会员扣时报表' } },
  { path: '/set/charts/addIntegral', name: 'chartsAddIntegral', component: ranking, meta: { title: '会员获得积分报表' } },
  { path: '/set/charts/consumeIntegral', name: 'chartsConsumeIntegral', component: ranking, meta: { title: '会员积分消费报表' } },
  { path: '/set/charts/consumeBalance', name: 'chartsConsumeBalance', component: ranking, meta: { title: '会员消费储值报表' } },
  { path: '/set/charts/giveBalance', name: 'chartsGiveBalance', component: ranking, meta: { title: '赠送会员储值报表' } },
  { path: '/set/charts/rechargeMoney', name: 'chartsRechargeMoney', component: ranking, meta: { title: '会员充值报表' } },
]
