/*
 * A plain table that ties the stock pages' paths and names to their components. src/routes.ts
 * spreads it into the children of its layout route, so these pages are drawn inside that layout.
 * Each component sits behind a dynamic import and is loaded when its route is first visited.
 */
import type { RouteRecordRaw } from 'vue-router'

/**
 * The paths begin with a slash because vue-router then takes them from the root and not from the
 * parent. None has a parameter, so a page about one depot or record must learn which by other
 * means, such as the query.
 */
export const stockPages: RouteRecordRaw[] = [
  { path: '/erp/depot', name: 'erpDepot', component: () => import('./DepotList.vue'), meta: { title: '仓库管理' } },
  { path: '/erp/depot/addDepot', name: 'erpEditDepot', component: () => import('./DepotEditor.vue'), meta: { title: '编辑仓库管理' } },
  { path: '/erp/depot/depotDetail', name: 'erpEditDepotDetail', component: () => import('./DepotStock.vue'), meta: { title: '库存详情' } },
  { path: '/erp/depot/DepotTurn', name: 'erpEditDepotTurn', component: () => import('./TransferEntry.vue'), meta: { title: '仓库调拨' } },
  { path: '/erp/depot/turnDetail', name: 'erpDepotTurnDetail', component: () => import('./TransferRecords.vue'), meta: { title: '调拨记录' } },
  { path: '/erp/number', name: 'erpNumber', component: () => import('./StockList.vue'), meta: { title: '库存管理' } },
  { path: '/erp/number/view-data', name: 'erpNumberViewData', component: () => import('./StockRecords.vue'), meta: { title: '库存记录' } },
  { path: '/erp/summary', name: 'erpSummary', component: () => import('./StockSummary.vue'), meta: { title: '统计汇总' } },
  { path: '/erp/change', name: 'erpChangeList', component: () => import('./StockTakeList.vue'), meta: { title: 'ERP库存盘点' } },
  { path: '/erp/change/edite', name: 'erpChangeEdit', component: () => import('./StockTakeEntry.vue'), meta: { title: '盘点操作' } },
  { path: '/erp/change/seeDetail', name: 'erpChangeDetail', component: () => import('./StockTakeDetail.vue'), meta: { title: '盘点详情' } },
  { path: '/erp/warning', name: 'erpWarning', component: () => import('./WarningRuleList.vue'), meta: { title: '预警设置' } },
  { path: '/erp/warning/addWarning', name: 'erpEditWarning', component: () => import('./WarningRuleEditor.vue'), meta: { title: '预警设置编辑' } },
]
