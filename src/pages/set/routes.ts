import type { RouteRecordRaw } from 'vue-router'

export const settingsPages: RouteRecordRaw[] = [
  { path: '/set/settings/index', name: 'baseSetting', component: () => import('./BaseSettings.vue'), meta: { title: '基础设置' } },
  { path: '/password', name: 'updatePassword', component: () => import('./PasswordPage.vue'), meta: { title: '修改密码' } },
  { path: '/bluetooth', name: 'bluetoothSet', component: () => import('./PrinterPage.vue'), meta: { title: '蓝牙打印机设置' } },
]
