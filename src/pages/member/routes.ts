/*
 * Lists the routes of the member pages and guards those that work on one member. Such a page is
 * opened with the member's id in the query; the guard lets a number above 0 through and sends
 * everything else to `memberInfo`, replacing the refused address in the history. That target
 * itself must stay without the guard, or a visit without an id would be redirected to itself
 * without end. The lists, tags and levels are open without an id.
 */
import type { RouteLocationNormalized, RouteRecordRaw } from 'vue-router'

/** The pages of one member are opened with her id; without it, the member's page asks for her. */
const beforeEnter = ({ query }: RouteLocationNormalized) => Number(query.id) > 0 || { name: 'memberInfo', replace: true }

/**
 * One component stands behind eleven routes, and the keys of `memberRecords` are exactly the names
 * of those routes. A new kind of record therefore needs an entry there and a route here under the
 * same name, and renaming one means renaming the other.
 */
const records = () => import('./MemberRecords.vue')

/**
 * The router runs `beforeEnter` when a route is entered from another one, not when only the query
 * changes on the same page, so a page that can switch members in place doesn't pass the guard
 * again. The after-sale log is listed twice: under `memberinfo/tracking` it belongs to one member
 * and is guarded, while `memberRecordList` opens the same component without an id. The bill's
 * detail page has no guard either, because it is opened with `invId` in place of a member's id;
 * with the guard it would always be sent away.
 */
export const memberPages: RouteRecordRaw[] = [
  { path: '/service/memberinfo', name: 'memberInfo', component: () => import('./MemberInfo.vue'), meta: { title: '会员信息' } },
  { path: '/member/list', name: 'memberList', component: () => import('./MemberList.vue'), meta: { title: '会员列表' } },
  { path: '/member/list/addMember', name: 'addMember', component: () => import('./AddMember.vue'), meta: { title: '代客开卡' } },
  { path: '/service/memberinfo/changecard', name: 'changeMemberCard', component: () => import('./CardChange.vue'), meta: { title: '会员换卡' }, beforeEnter },
  { path: '/service/memberinfo/extension', name: 'memberExtension', component: () => import('./CardExtension.vue'), meta: { title: '会员延期' }, beforeEnter },
  { path: '/service/memberinfo/upgrade', name: 'memberUpgrade', component: () => import('./MemberUpgrade.vue'), meta: { title: '会员升级' }, beforeEnter },
  { path: '/service/memberinfo/modify', name: 'memberModify', component: () => import('./MemberModify.vue'), meta: { title: '会员编辑' }, beforeEnter },
  { path: '/service/memberinfo/tracking', name: 'trackingList', component: () => import('./AfterSaleLog.vue'), meta: { title: '售后日志' }, beforeEnter },
  { path: '/plugins/track/memberRecordList', name: 'memberRecordList', component: () => import('./AfterSaleLog.vue'), meta: { title: '售后日志' } },
  { path: '/service/memberinfo/tracking/edit', name: 'trackingEdit', component: () => import('./AfterSaleEntry.vue'), meta: { title: '售后日志编辑' } },
  { path: '/service/memberinfo/deductCount', name: 'memberDeductCount', component: records, meta: { title: '会员次卡' }, beforeEnter },
  { path: '/service/memberinfo/deductDuration', name: 'memberDeductDuration', component: records, meta: { title: '会员时卡' }, beforeEnter },
  { path: '/service/memberinfo/invoice/index', name: 'memberConsumeInvoice', component: records, meta: { title: '业务消费记录' }, beforeEnter },
  { path: '/service/memberinfo/invoice/detail', name: 'memberConsumeInvoiceDetail', component: () => import('#components/bill/BillPage.vue'), props: { costs: true }, meta: { title: '会员时卡' } },
  { path: '/service/memberinfo/invoice/countRecharge', name: 'memberCountRecharge', component: records, meta: { title: '充次记录' }, beforeEnter },
  { path: '/service/memberinfo/invoice/countConsumption', name: 'memberCountConsumption', component: records, meta: { title: '计次记录' }, beforeEnter },
  { path: '/service/memberinfo/invoice/timeRecharge', name: 'memberTimeRecharge', component: records, meta: { title: '充时记录' }, beforeEnter },
  { path: '/service/memberinfo/invoice/timeConsumption', name: 'memberTimeConsumption', component: records, meta: { title: '计时记录' }, beforeEnter },
  { path: '/service/memberinfo/invoice/balanceInvoice', name: 'memberBalanceInvoice', component: records, meta: { title: '储值记录' }, beforeEnter },
  { path: '/service/memberinfo/invoice/integralInvoice', name: 'memberIntegralInvoice', component: records, meta: { title: '积分记录' }, beforeEnter },
  { path: '/qvcoupon/couponList', name: 'qvcouponList', component: records, meta: { title: '优惠券记录' }, beforeEnter },
  { path: '/member/tag/index', name: 'memberTagList', component: () => import('./TagList.vue'), meta: { title: '会员标签列表' } },
  { path: '/member/tag/add', name: 'memberTagAdd', component: () => import('./TagEditor.vue'), meta: { title: '会员标签管理' } },
  { path: '/member/tag/memberList', name: 'tagMemberList', component: () => import('./TagMembers.vue'), meta: { title: '会员标签管理' } },
  { path: '/member/membertag', name: 'membertag', component: () => import('./MemberTags.vue'), meta: { title: '会员标签' }, beforeEnter },
  { path: '/member/tag/membertagCount', name: 'tagCount', component: () => import('./TagStatistics.vue'), meta: { title: '标签统计' } },
  { path: '/member/list/expiredMember', name: 'expiredMember', component: () => import('./ExpiredMembers.vue'), meta: { title: '过期会员' } },
  { path: '/member/list/memberRecycle', name: 'memberRecycle', component: () => import('./RecycledMembers.vue'), meta: { title: '会员回收站' } },
  { path: '/member/list/notRegMember', name: 'notRegMember', component: () => import('./InactiveMembers.vue'), meta: { title: '未激活会员' } },
  { path: '/member/level/index', name: 'memberCardLevel', component: () => import('./LevelList.vue'), meta: { title: '会员等级' } },
  { path: '/member/level/add', name: 'addVip', component: () => import('./LevelEditor.vue'), meta: { title: '会员等级管理' } },
  { path: '/member/reg/index', name: 'memberReg', component: () => import('./SignUpCode.vue'), meta: { title: '移动端开卡码' } },
  { path: '/service/memberinfo/invoice/memberGrowRecord', name: 'memberGrowRecord', component: records, meta: { title: '成长值变更记录' }, beforeEnter },
]
