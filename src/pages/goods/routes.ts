/*
 * Gives the goods addresses their pages, each imported when it is first visited. Some pages make
 * sense only for goods or a tag that already exists, so a guard looks for an id in the query
 * before they open and otherwise leads to the matching list. The guards name routes of this same
 * table, so renaming 'goodsManage' or 'goodsTag' means changing them as well.
 */
import type { RouteLocationNormalized, RouteRecordRaw } from 'vue-router'

/**
 * A missing id or one that is no number becomes NaN, which is not above 0, so the tag list opens
 * instead; `id=7` passes. `replace` keeps the refused address out of the history, so Back does not
 * run into the guard again.
 */
const ofTag = ({ query }: RouteLocationNormalized) => Number(query.id) > 0 || { name: 'goodsTag', replace: true }

/**
 * Works as `ofTag` does, but falls back to the goods list. As a `beforeEnter` guard it runs on
 * entering a route, not when only the query changes on a page that is already open.
 */
const ofGoods = ({ query }: RouteLocationNormalized) => Number(query.id) > 0 || { name: 'goodsManage', replace: true }

/**
 * The recycle bin is the goods list with `recycled` set. The editors and 'goodsInfo' have no
 * guard, so they also open without an id. Only the price and specification pages and the tag's
 * goods list depend on one.
 */
export const goodsPages: RouteRecordRaw[] = [
  { path: '/goods/manage', name: 'goodsManage', component: () => import('./GoodsList.vue'), meta: { title: '商品列表' } },
  { path: '/goods/goodsRecycle', name: 'goodsRecycle', component: () => import('./GoodsList.vue'), props: { recycled: true }, meta: { title: '商品回收站' } },
  { path: '/goods/goodsInfo', name: 'goodsInfo', component: () => import('./GoodsInfo.vue'), meta: { title: '商品信息' } },
  { path: '/goods/goodsSpec', name: 'goodsSpec', component: () => import('./GoodsSpecifications.vue'), meta: { title: '价格/规格' }, beforeEnter: ofGoods },
  { path: '/goods/goodsDiscount', name: 'goodsDiscount', component: () => import('./LevelPrices.vue'), meta: { title: '价格/规格' }, beforeEnter: ofGoods },
  { path: '/goods/goodsPrice', name: 'goodsPrice', component: () => import('./GoodsPrice.vue'), meta: { title: '商品价格' }, beforeEnter: ofGoods },
  { path: '/goods/unit', name: 'goodsUnit', component: () => import('./UnitList.vue'), meta: { title: '计量单位' } },
  { path: '/goods/unit/addUnit', name: 'goodsUnitEdit', component: () => import('./UnitEditor.vue'), meta: { title: '编辑计量单位' } },
  { path: '/goods/type', name: 'goodsType', component: () => import('./TypeList.vue'), meta: { title: '商品分类' } },
  { path: '/goods/type/add', name: 'addGoodsType', component: () => import('./TypeEditor.vue'), meta: { title: '编辑商品分类' } },
  { path: '/goods/count', name: 'goodsCount', component: () => import('./CountPackageList.vue'), meta: { title: '充次套餐' } },
  { path: '/goods/count/add', name: 'addGoodsCount', component: () => import('./CountPackageEditor.vue'), meta: { title: '编辑充次套餐' } },
  { path: '/goods/timing', name: 'goodsTiming', component: () => import('./TimePackageList.vue'), meta: { title: '充时套餐' } },
  { path: '/goods/timing/addtiming', name: 'addGoodsTiming', component: () => import('./TimePackageEditor.vue'), meta: { title: '编辑充时套餐' } },
  { path: '/goods/package', name: 'goodsPackage', component: () => import('./GoodsPackageList.vue'), meta: { title: '商品套餐' } },
  { path: '/goods/package/add', name: 'addGoodPackage', component: () => import('./GoodsPackageEditor.vue'), meta: { title: '编辑商品套餐' } },
  { path: '/goods/tag', name: 'goodsTag', component: () => import('./TagList.vue'), meta: { title: '商品标签' } },
  { path: '/goods/tag/addgoodstag', name: 'addGoodsTag', component: () => import('./TagEditor.vue'), meta: { title: '编辑商品标签' } },
  { path: '/goods/tag/bindList', name: 'goodsTagBind', component: () => import('./TagGoods.vue'), meta: { title: '商品标签绑定' }, beforeEnter: ofTag },
]
