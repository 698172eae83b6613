import type { RouteRecordRaw } from 'vue-router'

/** Pages of the shell inside the layout. */
export const shellPages: RouteRecordRaw[] = [
  { path: '/', name: 'manageIndex', component: () => import('./HomePage.vue'), meta: { title: '首页' } },
  { path: '/all-apply', name: 'allApply', component: () => import('./MenuPage.vue'), meta: { title: '全部应用' } },
  { path: '/goods-erp', name: 'erpCate', component: () => import('./MenuPage.vue'), meta: { title: 'ERP库管' } },
  { path: '/member', name: 'memberCate', component: () => import('./MenuPage.vue'), meta: { title: '会员中心' } },
  { path: '/fast-apply', name: 'fastApply', component: () => import('./QuickMenuPage.vue'), meta: { title: '常用应用' } },
  { path: '/my', name: 'moblieMyCate', component: () => import('./AccountPage.vue'), meta: { title: '商家管理-我的' } },
]

/** Pages that fill the whole screen. */
export const fullScreenPages: RouteRecordRaw[] = [
  { path: '/tabstore', name: 'Tab-Store', component: () => import('./StoreSwitchPage.vue') },
  { path: '/test', name: 'oauth-Test', component: () => import('./DeviceTestPage.vue') },
  { path: '/:anywhere(.*)*', component: () => import('./NotFoundPage.vue') },
]
