/*
 * Builds the route table of the two malls from one set of page components. Each mall is a pair of
 * props and a menu text, and `page` folds that pair into a route, so a component learns from its
 * `name` prop which mall it serves. The price pages get a `kind` prop besides. The order list
 * serves a third case, the orders of one member, which is the route here with a guard.
 */
import type { RouteRecordRaw } from 'vue-router'
import type { PriceKind } from '#store/mall.ts'

// Both malls have the same pages.
const points = { props: { name: 'jfmall' }, about: '积分商城' }
const online = { props: { name: 'wxmall' }, about: '微信商城' }

/**
 * The props are a fixed object, which the router hands to the component as it is. The cast is
 * there because the route type is a union that a literal with a possibly absent component doesn't
 * fit.
 */
const page = (path: string, name: string, title: string, component: RouteRecordRaw['component'], { props, about }: typeof points): RouteRecordRaw =>
  ({ path, name, component, props, meta: { title, about } } as RouteRecordRaw)

/**
 * These are functions, so a page's code is loaded when its route is first opened, and both malls
 * share what was loaded.
 */
const adverts = () => import('./AdvertList.vue')
const advertEditor = () => import('./AdvertEditor.vue')
const goods = () => import('./GoodsList.vue')
const goodsEditor = () => import('./GoodsEditor.vue')
const goodsPrices = () => import('./GoodsPrices.vue')
const settings = () => import('./MallSettings.vue')
const orders = () => import('./OrderList.vue')

/** The page of one kind of prices. */
const prices = (mall: typeof points, kind: PriceKind) => ({ ...mall, props: { ...mall.props, kind } })

export const mallPages: RouteRecordRaw[] = [
  page('/jfmall/goods', 'jfmallGoods', '积分商城商品', goods, points),
  page('/jfmall/goods/edit', 'jfmallGoodsEdit', '积分商城商品基础信息', goodsEditor, points),
  page('/jfmall/goods/jmallMemberPrice', 'jfmallMemberPrice', '积分商城商品会员价', goodsPrices, prices(points, 'member')),
  page('/jfmall/goods/jfmallPointPrice', 'jfmallPointPrice', '积分商城商品积分价', goodsPrices, prices(points, 'point')),
  page('/jfmall/goods/jfmallSavePrice', 'JfmallSavePrice', '积分商城商品储值价', goodsPrices, prices(points, 'saving')),
  page('/jfmall/jfmallAd', 'jfmallAd', '积分商城广告', adverts, points),
  page('/jfmall/addJfmallAdData', 'addJfmallAdData', '积分商城广告管理', advertEditor, points),
  { path: '/jfmall/exchange', name: 'jfmallExchange', component: () => import('./PointsExchange.vue'), meta: { title: '积分兑换' } },
  page('/jfmall/setting', 'jfmallSetting', '积分商城基础设置', settings, points),
  page('/wxmall/goods', 'wxmallGoods', '微信商城商品', goods, online),
  page('/wxmall/goods/edit', 'wxmallGoodsEdit', '微信商城商品基础信息', goodsEditor, online),
  page('/wxmall/goods/wxmallMemberPrice', 'wxmallMemberPrice', '微信商城商品会员价', goodsPrices, prices(online, 'member')),
  page('/wxmall/goods/wxmallPointPrice', 'wxmallPointPrice', '微信商城商品积分价', goodsPrices, prices(online, 'point')),
  page('/wxmall/goods/wxmallSavePrice', 'wxmallSavePrice', '微信商城商品储值价', goodsPrices, prices(online, 'saving')),
  page('/wxmall/wxmallAd', 'wxmallAd', '微信商城广告', adverts, online),
  page('/wxmall/addWxmallAdData', 'addwxmallAdData', '微信商城广告管理', advertEditor, online),
  page('/wxmall/setting', 'wxmallSetting', '微信商城基础设置', settings, online),
  page('/jfmall/jforder', 'jforder', '积分商城订单记录', orders, { ...points, about: '' }),
  page('/wxmall/wxorder', 'wxorder', '微信商城订单记录', orders, online),
  {
    ...page('/jfmall/record', 'memberJfmallRecord', '商城订单', orders, { ...points, props: { name: 'member' } }),
    // A missing id becomes NaN, which is not above 0, so it is turned away like 0 or a word;
    // `?id=12` passes. Replacing keeps the refused address out of the history, so going back
    // doesn't run into this guard again.
    beforeEnter: ({ query }) => Number(query.id) > 0 || { name: 'memberInfo', replace: true },
  },
]
