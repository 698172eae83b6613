import type { RouteRecordRaw } from 'vue-router'

export const restaurantPages: RouteRecordRaw[] = [
  { path: '/canyin/paihao/record', name: 'cyPaihaoManage', component: () => import('./QueuePage.vue'), meta: { title: '排号管理' } },
  { path: '/canyin/paihao/set', name: 'cyPaihaoSet', component: () => import('./QueueSettings.vue'), meta: { title: '排号设置' } },
]
