/*
 * Lists the coupon pages, from managing and sending to checking codes and looking up their use.
 */
import type { RouteRecordRaw } from 'vue-router'

/**
 * Titles repeat, as managing, editing and sending share one, so a page can be told apart by its
 * name or path but not by its title.
 */
export const couponPages: RouteRecordRaw[] = [
  { path: '/plugins/qvcoupon/index', name: 'qvcouponManage', component: () => import('./CouponManage.vue'), meta: { title: '优惠券管理' } },
  { path: '/plugins/qvcoupon/manage/addCoupon', name: 'addCoupon', component: () => import('./CouponEditor.vue'), meta: { title: '优惠券管理' } },
  { path: '/plugins/qvcoupon/sendCoupon', name: 'sendCouponsIndex', component: () => import('./SendCoupons.vue'), meta: { title: '优惠券管理' } },
  { path: '/plugins/qvcoupon/CardInfo', name: 'cardInfo', component: () => import('./CouponCodes.vue'), meta: { title: '卡券记录' } },
  { path: '/plugins/qvcoupon/record', name: 'qvcouponRecord', component: () => import('./CouponRecords.vue'), meta: { title: '使用记录' } },
  { path: '/plugins/qvcoupon/check', name: 'qvcouponCheck', component: () => import('./CouponCheck.vue'), meta: { title: '卡券核销' } },
]
