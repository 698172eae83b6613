// Every page of the app, in the order in which names are looked up. A group of pages keeps its routes in its own folder.
import type { RouteRecordRaw } from 'vue-router'
import { erpPages } from './pages/erp/routes.ts'
import { goodsPages } from './pages/goods/routes.ts'
import { memberPages } from './pages/member/routes.ts'
import { oilPages } from './pages/oil/routes.ts'
import { reportPages } from './pages/reports/routes.ts'
import { servicePages } from './pages/service/routes.ts'
import { settingsPages } from './pages/set/routes.ts'
import { stockPages } from './pages/stock/routes.ts'
import { fullScreenPages, shellPages } from './shell/routes.ts'

const pages = [...shellPages, ...servicePages, ...memberPages, ...goodsPages, ...erpPages, ...stockPages, ...oilPages, ...reportPages, ...settingsPages]

export const routes: RouteRecordRaw[] = [
  { path: '/', component: () => import('./shell/ManageLayout.vue'), children: pages },
  ...fullScreenPages,
]
