import type { RouteRecordRaw } from 'vue-router'

export const officePages: RouteRecordRaw[] = [
  {
    path: '/plugins/hyjc/index', name: 'hyjc', component: () => import('./StoredGoods.vue'),
    meta: { title: '会员寄存', rights: { add: ['addRecord', 'addType'], del: ['record', 'type'] } },
  },
  { path: '/plugins/hyjc/addRecord', name: 'hyjcAddRecord', component: () => import('./StoredGoodsEditor.vue'), meta: { title: '新增寄存记录' } },
  { path: '/plugins/hyjc/inOut', name: 'hyjcInOut', component: () => import('./StoredGoodsMove.vue'), meta: { title: '存取' } },
  { path: '/plugins/hyjc/detail', name: 'hyjcDetail', component: () => import('./StoredGoodsHistory.vue'), meta: { title: '寄存详情' } },
  { path: '/plugins/hyjc/addType', name: 'hyjcAddType', component: () => import('./StorageTypeEditor.vue'), meta: { title: '新增寄存分类' } },
]
