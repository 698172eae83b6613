// Every page behind the sign-in, in the order in which names are looked up. A group of pages keeps its routes in its own folder.
import type { RouteRecordRaw } from 'vue-router'
import { appointmentPages } from './pages/appointments/routes.ts'
import { couponPages } from './pages/coupons/routes.ts'
import { erpPages } from './pages/erp/routes.ts'
import { goodsPages } from './pages/goods/routes.ts'
import { mallPages } from './pages/mall/routes.ts'
import { marketingPages } from './pages/marketing/routes.ts'
import { memberPages } from './pages/member/routes.ts'
import { officePages } from './pages/office/routes.ts'
import { oilPages } from './pages/oil/routes.ts'
import { referralPages } from './pages/referral/routes.ts'
import { reportPages } from './pages/reports/routes.ts'
import { restaurantPages } from './pages/restaurant/routes.ts'
import { salonPages } from './pages/salon/routes.ts'
import { servicePages } from './pages/service/routes.ts'
import { settingsPages } from './pages/set/routes.ts'
import { stockPages } from './pages/stock/routes.ts'
import { fullScreenPages, shellPages } from './shell/routes.ts'

/**
 * Pages that are drawn inside the layout. A group's routes take effect only once its array is
 * spread here, as nothing collects them from the folders.
 */
const pages = [
  ...shellPages, ...servicePages, ...memberPages, ...goodsPages, ...erpPages, ...stockPages, ...oilPages, ...reportPages, ...settingsPages,
  ...restaurantPages, ...appointmentPages, ...salonPages, ...couponPages, ...mallPages, ...referralPages, ...marketingPages, ...officePages,
]

/**
 * The layout is the parent record, so it stays mounted while one moves between its children, and
 * it has to hold the router view in which they appear. The full-screen pages stand beside it as
 * records of their own and are therefore drawn without it.
 */
export const routes: RouteRecordRaw[] = [
  { path: '/', component: () => import('./shell/ManageLayout.vue'), children: pages },
  ...fullScreenPages,
]
