/*
 * Maps the addresses of reviews, articles and staff performance to pages that are loaded on first
 * opening. Positions, staff, settlements and earnings are reachable under two prefixes, /meiye and
 * /plugins, with the same components behind both. Staff alone is told the difference, by the
 * `plugin` prop; the other three get no props from their route.
 */
import type { RouteRecordRaw } from 'vue-router'

/**
 * These four importers are shared by two routes each, so a change to one of the components shows
 * under both prefixes.
 */
const positions = () => import('./PositionList.vue')
const staff = () => import('./StaffList.vue')
const settlements = () => import('./SettlementList.vue')
const earnings = () => import('./StaffEarnings.vue')

/**
 * Names are matched letter by letter, so a changed spelling breaks whatever navigates by it. They
 * must also be unique, since vue-router drops an earlier route when a later one takes its name.
 * Two of the /plugins routes have no name and can be opened by path only.
 */
export const salonPages: RouteRecordRaw[] = [
  { path: '/meiye/comment/config', name: 'commentConfig', component: () => import('./CommentSettings.vue'), meta: { title: '评价设置' } },
  { path: '/meiye/comment/record', name: 'commentRecordManage', component: () => import('./CommentList.vue'), meta: { title: '评价记录' } },
  { path: '/meiye/comment/chart', name: 'commentChart', component: () => import('./CommentStatistics.vue'), meta: { title: '评价统计' } },
  { path: '/meiye/pattern/tag', name: 'patternTag', component: () => import('./ArticleTagList.vue'), meta: { title: '文章分类、标签列表' } },
  { path: '/meiye/pattern/edit-tag', name: 'patterEditTag', component: () => import('./ArticleTagEditor.vue'), meta: { title: '编辑分类、标签' } },
  { path: '/meiye/pattern/article', name: 'patternArticle', component: () => import('./ArticleList.vue'), meta: { title: '文章列表' } },
  { path: '/meiye/pattern/edit-article', name: 'patterEditArticle', component: () => import('./ArticleEditor.vue'), meta: { title: '编辑文章' } },
  { path: '/meiye/reward/position', name: 'rewardPosition', component: positions, meta: { title: '职位管理' } },
  { path: '/meiye/reward/userManage', name: 'rewardUserManage', component: staff, meta: { title: '员工管理' } },
  { path: '/meiye/reward/record', name: 'rewardRecordManage', component: settlements, meta: { title: '绩效汇总' } },
  { path: '/meiye/reward/recordDetail', name: 'rewardRecordDetail', component: earnings, meta: { title: '绩效详情' } },
  { path: '/meiye/reward/Config', name: 'rewardConfig', component: () => import('./PerformanceSettings.vue'), meta: { title: '功能设置' } },
  { path: '/meiye/reward/label/labelSet', name: 'labelSet', component: () => import('./LabelList.vue'), meta: { title: '绩效标签' } },
  { path: '/meiye/reward/label/labelRecord', name: 'labelRecord', component: () => import('./LabelEarnings.vue'), meta: { title: '绩效记录' } },
  // The same for stores of any trade.
  { path: '/plugins/reward/position', name: 'position', component: positions, meta: { title: '职位管理' } },
  { path: '/plugins/reward/userManage', component: staff, props: { plugin: true }, meta: { title: '员工管理' } },
  { path: '/plugins/reward/record', name: 'rewardRecord', component: settlements, meta: { title: '绩效汇总' } },
  { path: '/plugins/reward/recordDetail', component: earnings, meta: { title: '绩效汇总' } },
]
