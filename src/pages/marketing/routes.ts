/*
 * Lists the routes of the marketing pages, most of them a list, its editor and its records for one
 * kind of campaign. The table is plain data: each entry ties a path and a name to a component that
 * is imported when the route is first opened, and to the title kept in its meta. No entry has a
 * guard, so a page that needs something from the query has to cope without it.
 */
import type { RouteRecordRaw } from 'vue-router'

/**
 * The names are what other code navigates by, so they have to change together with their uses. One
 * such use is in this table: the bill page is shared with other areas and gets `mezsPayRecord`,
 * the name of the records route, as its `back` prop.
 */
export const marketingPages: RouteRecordRaw[] = [
  { path: '/plugins/paidreg/index', name: 'paidreg', component: () => import('./OpeningPackageList.vue'), meta: { title: '开卡营销' } },
  { path: '/plugins/paidreg/addPaidreg', name: 'addPaidregPackage', component: () => import('./OpeningPackageEditor.vue'), meta: { title: '开卡营销设置' } },
  { path: '/plugins/mezs/index', name: 'mezsConfig', component: () => import('./FullAmountList.vue'), meta: { title: '套餐设置' } },
  { path: '/plugins/mezs/addPackage', name: 'addMezsPackage', component: () => import('./FullAmountEditor.vue'), meta: { title: '套餐管理' } },
  { path: '/plugins/mezs/payRecord', name: 'mezsPayRecord', component: () => import('./GiftBillList.vue'), meta: { title: '赠送单据' } },
  { path: '/plugins/mezs/detail', name: 'mezsPayRecordDetail', component: () => import('#components/bill/BillPage.vue'), props: { back: 'mezsPayRecord' }, meta: { title: '单据详情' } },
  { path: '/plugins/kmjh/index', name: 'kmjhManage', component: () => import('./SecretRuleList.vue'), meta: { title: '卡密营销' } },
  { path: '/plugins/kmjh/addPackage', name: 'kmjhAddPackage', component: () => import('./SecretRuleEditor.vue'), meta: { title: '卡密激活规则' } },
  { path: '/plugins/kmjh/kmdj/index', name: 'memberKmdj', component: () => import('./SecretRegistration.vue'), meta: { title: '卡密登记' } },
  { path: '/plugins/checkin/index', name: 'checkinManage', component: () => import('./CheckinRuleList.vue'), meta: { title: '规则设置' } },
  { path: '/plugins/checkin/addRules', name: 'checkinAddRules', component: () => import('./CheckinRuleEditor.vue'), meta: { title: '规则添加' } },
  { path: '/plugins/checkin/checkinRecord', name: 'checkinRecord', component: () => import('./CheckinRecords.vue'), meta: { title: '签到记录' } },
  { path: '/plugins/hyryx/rule', name: 'hyryxRule', component: () => import('./MemberDayList.vue'), meta: { title: '营销规则' } },
  { path: '/plugins/hyryx/addRule', name: 'hyryxAddRule', component: () => import('./MemberDayEditor.vue'), meta: { title: '规则管理' } },
  { path: '/plugins/hyryx/record', name: 'hyryxRecord', component: () => import('./MemberDayRecords.vue'), meta: { title: '营销记录' } },
  { path: '/plugins/hyryx/charts', name: 'hyryxCharts', component: () => import('./MemberDayReport.vue'), meta: { title: '营销报表' } },
]
