import type { RouteRecordRaw } from 'vue-router'

export const salonPages: RouteRecordRaw[] = [
  { path: '/meiye/comment/config', name: 'commentConfig', component: () => import('./CommentSettings.vue'), meta: { title: '评价设置' } },
  { path: '/meiye/comment/record', name: 'commentRecordManage', component: () => import('./CommentList.vue'), meta: { title: '评价记录' } },
  { path: '/meiye/comment/chart', name: 'commentChart', component: () => import('./CommentStatistics.vue'), meta: { title: '评价统计' } },
]
