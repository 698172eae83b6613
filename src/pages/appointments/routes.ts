/*
 * Lists the pages for table reservations, salon appointments and bookable projects, each with its
 * address, name and title. The components are imported by functions, so the code of a page is
 * fetched when it is first opened.
 */
import type { RouteRecordRaw } from 'vue-router'

/**
 * The settings of the booking kinds hold 'cyReserveSet' and 'reserveManageSet' as plain text, so
 * these two names must change in both places together.
 */
export const appointmentPages: RouteRecordRaw[] = [
  { path: '/canyin/reserve/calendar', name: 'cyReserveCalendar', component: () => import('./DeskCalendar.vue'), meta: { title: '预约管理' } },
  { path: '/canyin/reserve/record', name: 'cyReserveManage', component: () => import('./DeskRecords.vue'), meta: { title: '预约列表' } },
  { path: '/canyin/reserve/set', name: 'cyReserveSet', component: () => import('./DeskSettings.vue'), meta: { title: '预约设置' } },
  { path: '/meiye/reserve/calendar', name: 'reserveManageCalendar', component: () => import('./SalonCalendar.vue'), meta: { title: '预约管理' } },
  { path: '/meiye/reserve/record', name: 'reserveManageRecord', component: () => import('./SalonRecords.vue'), meta: { title: '预约记录' } },
  { path: '/meiye/reserve/set', name: 'reserveManageSet', component: () => import('./SalonSettings.vue'), meta: { title: '预约设置' } },
  { path: '/plugins/reserve', name: 'reserveManage', component: () => import('./ProjectList.vue'), meta: { title: '一键预约商家' } },
  { path: '/plugins/reserve/detail', name: 'detailManage', component: () => import('./ProjectDays.vue'), meta: { title: '预约详情商家' } },
  { path: '/plugins/reserve/manage/content', name: 'contentManage', component: () => import('./ProjectBooking.vue'), meta: { title: '预约明细商家' } },
]
