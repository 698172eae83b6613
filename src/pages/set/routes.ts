/*
 * Maps the addresses of the shop's settings to pages that are loaded when first opened. Discount
 * rules, recharge packages and news each have a list and an editor under separate routes. The
 * paths follow no common prefix: besides /set there are /direr, /password and /bluetooth, so the
 * list can't be recognised by its addresses.
 */
import type { RouteRecordRaw } from 'vue-router'

/**
 * Only the payment rules get props from their route. vue-router hands such an object to the
 * component unchanged, but doesn't pass it `meta`, so the `title` in the props and the one in
 * `meta` are separate texts, and changing one leaves the other as it was.
 */
export const settingsPages: RouteRecordRaw[] = [
  { path: '/set/settings/index', name: 'baseSetting', component: () => import('./BaseSettings.vue'), meta: { title: '基础设置' } },
  { path: '/password', name: 'updatePassword', component: () => import('./PasswordPage.vue'), meta: { title: '修改密码' } },
  { path: '/bluetooth', name: 'bluetoothSet', component: () => import('./PrinterPage.vue'), meta: { title: '蓝牙打印机设置' } },
  { path: '/set/fixed/index', name: 'fixed', component: () => import('./FixedAmountList.vue'), meta: { title: '固定金额' } },
  { path: '/set/integralset/index', name: 'integralset', component: () => import('./DiscountRuleList.vue'), meta: { title: '积分折扣设置' } },
  { path: '/set/add-integral-set', name: 'addIntegralSet', component: () => import('./DiscountRuleEditor.vue'), meta: { title: '积分折扣设置' } },
  { path: '/set/rechargepackages/index', name: 'rechargepackages', component: () => import('./RechargePackageList.vue'), meta: { title: '充值套餐' } },
  { path: '/set/addRechargePackage', name: 'addRechargePackage', component: () => import('./RechargePackageEditor.vue'), meta: { title: '充值套餐设置' } },
  { path: '/set/storenews/index', name: 'manageStoreNews', component: () => import('./NewsList.vue'), meta: { title: '商家公告管理' } },
  { path: '/set/addStoreNews', name: 'addStoreNews', component: () => import('./NewsEditor.vue'), meta: { title: '公告管理' } },
  { path: '/direr/activepay', name: 'collectQrocde', component: () => import('./CollectCode.vue'), meta: { title: '收款码' } },
  { path: '/direr/quota', name: 'collectQuotaManage', component: () => import('./CollectAmountList.vue'), meta: { title: '定额收款' } },
  {
    path: '/direr/set', name: 'collectPaySet', component: () => import('./PaymentRules.vue'), meta: { title: '收款码支付设置' },
    props: { title: '支付码支付设置', back: 'allApply', scene: 'collectQrcode', example: '快速消费', explained: true },
  },
]
