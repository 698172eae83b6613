/*
 * Routes for three neighbouring areas: distribution under `/plugin/fxzx`, commission under
 * `/plugin/market` and partners under `/plugins/partner`. Pages that serve several routes are held
 * as loader constants, and a fixed `scheme` or `kind` prop tells the shared component which
 * variant to show. That prop is the key under which the variant's operations and words are looked
 * up in the tables of schemes, payouts and kinds, so its spelling has to match them.
 */
import type { RouteRecordRaw } from 'vue-router'

// Distribution and commission share these.
const settings = () => import('./ReferralSettings.vue')
/**
 * Partners don't use this list or the editor below: their levels have pages of their own under
 * `./partners`.
 */
const levels = () => import('./LevelList.vue')
/**
 * The two schemes pass the id of a level under different keys in the address: `levelId` for
 * `fxzx`, `id` for `market`. A link to this page has to take the key from the scheme's `levelKey`.
 */
const level = () => import('./LevelEditor.vue')
/**
 * Both schemes have these people pages, and each scheme's `pages` entry holds the route names that
 * lead to them.
 */
const members = () => import('./MemberManage.vue')
/**
 * Reached as `fxzxAddMember` or `marketAddMember`, the `admission` entries of the two schemes.
 */
const admission = () => import('./MemberAdmission.vue')
/**
 * Shared more widely than the loaders above, since the partner area uses it too. There `scheme` is
 * `partner`, which is a key of `payouts` but not of `schemes`, so looking it up in `schemes` would
 * give undefined.
 */
const withdrawals = () => import('./WithdrawalList.vue')

/**
 * Serves three routes that differ only in `kind`, which selects the words and the level type:
 * `member` has levels of type 1, `staff` of type 2 and `partner` of type 3. Here `partner` means
 * shareholders alone, whereas as a `scheme` on the withdrawals route it stands for the whole
 * partner area.
 */
const partners = () => import('./partners/PartnerList.vue')

/**
 * Renaming a route here means changing `schemes` too, which refers by name to the settings, level
 * and member pages, for example `fxzxtConfig` and `marketAddLevel`. Where two routes share a
 * component, Vue can keep the same instance when moving between them and change only the prop,
 * unless the router view is keyed; a shared page therefore can't count on its setup running again.
 */
export const referralPages: RouteRecordRaw[] = [
  { path: '/plugin/fxzx/config', name: 'fxzxtConfig', component: settings, props: { scheme: 'fxzx' }, meta: { title: '分销基础设置', about: '分销' } },
  { path: '/plugin/fxzx/level', name: 'fxzxLevelManage', component: levels, props: { scheme: 'fxzx' }, meta: { title: '分销等级' } },
  { path: '/plugin/fxzx/level/AddLevel', name: 'fxzxAddLevel', component: level, props: { scheme: 'fxzx' }, meta: { title: '分销等级管理' } },
  { path: '/plugin/fxzx/member/index', name: 'fxzxMember', component: members, props: { scheme: 'fxzx' }, meta: { title: '分销商' } },
  { path: '/plugin/fxzx/member/add', name: 'fxzxAddMember', component: admission, props: { scheme: 'fxzx' }, meta: { title: '分销商管理' } },
  { path: '/plugin/fxzx/take/index', name: 'fxzxTakeManage', component: withdrawals, props: { scheme: 'fxzx' }, meta: { title: '分销提现', about: '分销' } },
  { path: '/plugin/fxzx/goods/index', name: 'fxzxGoodsManage', component: () => import('./DistributionGoodsList.vue'), meta: { title: '分销商品', about: '分销' } },
  { path: '/plugin/fxzx/goods/edit', name: 'fxzxGoodsEdit', component: () => import('./DistributionGoodsEditor.vue'), meta: { title: '分销商品管理' } },
  { path: '/plugin/fxzx/order/index', name: 'fxzxOrderManage', component: () => import('./DistributionOrders.vue'), meta: { title: '分销商品' } },
  { path: '/plugin/fxzx/charts/index', name: 'fxzxChartsManage', component: () => import('./DistributionReport.vue'), meta: { title: '分销等级管理' } },

  { path: '/plugin/market/config', name: 'marketConfig', component: settings, props: { scheme: 'market' }, meta: { title: '分佣基础设置', about: '分佣' } },
  { path: '/plugin/market/level', name: 'marketLevelManage', component: levels, props: { scheme: 'market' }, meta: { title: '分佣等级' } },
  { path: '/plugin/market/level/addLevel', name: 'marketAddLevel', component: level, props: { scheme: 'market' }, meta: { title: '分佣等级管理' } },
  { path: '/plugin/market/package', name: 'marketPackage', component: () => import('./PackageList.vue'), meta: { title: '分佣权益' } },
  { path: '/plugin/market/package/addPackage', name: 'marketAddPackage', component: () => import('./PackageEditor.vue'), meta: { title: '分佣权益管理' } },
  { path: '/plugin/market/member', name: 'marketMemberManage', component: members, props: { scheme: 'market' }, meta: { title: '分佣商管理' } },
  { path: '/plugin/market/member/add', name: 'marketAddMember', component: admission, props: { scheme: 'market' }, meta: { title: '分销商管理' } },
  { path: '/plugin/market/take', name: 'marketTake', component: withdrawals, props: { scheme: 'market' }, meta: { title: '分佣提现订单', about: '分佣' } },
  { path: '/plugin/market/order', name: 'marketOrderManage', component: () => import('./CommissionRecords.vue'), meta: { title: '分佣订单' } },

  { path: '/plugins/partner/config', name: 'partnerConfig', component: () => import('./partners/PartnerSettings.vue'), meta: { title: '基础设置', about: '合伙人' } },
  { path: '/plugins/partner/level', name: 'partnerLevelSet', component: () => import('./partners/PartnerLevelList.vue'), meta: { title: '合伙人等级' } },
  { path: '/plugins/partner/level/addLevel', name: 'partnerAddLevel', component: () => import('./partners/PartnerLevelEditor.vue'), meta: { title: '合伙人等级管理' } },
  { path: '/plugins/partner/member/index', name: 'partnerManage', component: partners, props: { kind: 'member' }, meta: { title: '会员合伙人管理' } },
  { path: '/plugins/partner/member/staffList', name: 'partnerStaffList', component: partners, props: { kind: 'staff' }, meta: { title: '员工合伙人管理' } },
  { path: '/plugins/partner/member/partnerList', name: 'partnerManageList', component: partners, props: { kind: 'partner' }, meta: { title: '股东合伙人管理' } },
  { path: '/plugins/partner/member/wait', name: 'partnerManageWait', component: () => import('./partners/PartnerApplications.vue'), meta: { title: '待审核合伙人管理' } },
  { path: '/plugins/partner/member/partnerInfo', name: 'partnerInfo', component: () => import('./partners/PartnerInfo.vue'), meta: { title: '合伙人信息管理' } },
  { path: '/plugins/partner/record', name: 'partnerRecord', component: () => import('./partners/PaidUpgrades.vue'), meta: { title: '付费订单' } },
  { path: '/plugins/partner/order', name: 'partnerOrderManage', component: () => import('./partners/DividendList.vue'), meta: { title: '分红订单' } },
  { path: '/plugins/partner/take', name: 'partnerTakeManage', component: withdrawals, props: { scheme: 'partner' }, meta: { title: '提现管理', about: '合伙人' } },
]
