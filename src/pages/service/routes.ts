/*
 * Maps the addresses for selling, topping up and deducting to pages that are loaded when first
 * opened. The list goes into `routes` as children of the layout at the root, after the shell's
 * pages and before those for members and oil. The names also end up in `pageNames`, so a page
 * without one would not count there as existing.
 */
import type { RouteRecordRaw } from 'vue-router'

/**
 * The paths start with a slash, which makes vue-router take them as they stand instead of
 * appending them to the parent's path.
 */
export const servicePages: RouteRecordRaw[] = [
  { path: '/service/consume', name: 'consume', component: () => import('./Consume.vue'), meta: { title: '消费收银' } },
  { path: '/service/deductpoint', name: 'deductPoint', component: () => import('./DeductPoint.vue'), meta: { title: '积分操作' } },
  { path: '/service/quickconsume', name: 'quickConsume', component: () => import('./QuickConsume.vue'), meta: { title: '快速消费' } },
  { path: '/service/addcount', name: 'addCount', component: () => import('./AddCount.vue'), meta: { title: '增加计次' } },
  { path: '/service/deductmoney', name: 'deductMoney', component: () => import('./DeductMoney.vue'), meta: { title: '储值扣费' } },
  { path: '/service/deductcount', name: 'deductCount', component: () => import('./DeductCount.vue'), meta: { title: '计次消费' } },
  { path: '/service/addgroupcount', name: 'addGroupCount', component: () => import('./AddGroupCount.vue'), meta: { title: '套餐充次' } },
  { path: '/service/rechargemoney', name: 'rechargemoney', component: () => import('./RechargeMoney.vue'), meta: { title: '会员充值' } },
  { path: '/service/addduration', name: 'addDuration', component: () => import('./AddDuration.vue'), meta: { title: '增加计时' } },
  { path: '/service/addgroupduration', name: 'addGroupDuration', component: () => import('./AddGroupDuration.vue'), meta: { title: '套餐充时' } },
  { path: '/service/deductduration', name: 'deductDuration', component: () => import('./DeductDuration.vue'), meta: { title: '计时消费' } },
  { path: '/service/check', name: 'countCheck', component: () => import('./CountCheck.vue'), meta: { title: '次卡核销' } },
]
