import type { RouteRecordRaw } from 'vue-router'

export const marketingPages: RouteRecordRaw[] = [
  { path: '/plugins/paidreg/index', name: 'paidreg', component: () => import('./OpeningPackageList.vue'), meta: { title: '开卡营销' } },
  { path: '/plugins/paidreg/addPaidreg', name: 'addPaidregPackage', component: () => import('./OpeningPackageEditor.vue'), meta: { title: '开卡营销设置' } },
]
