/*
 * Gives the oil till its route and loads its page lazily.
 */
import type { RouteRecordRaw } from 'vue-router'

export const oilPages: RouteRecordRaw[] = [
  { path: '/youka/oilconsume', name: 'oilConsume', component: () => import('./OilConsume.vue'), meta: { title: '油品收银' } },
]
