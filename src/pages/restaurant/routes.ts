/*
 * Maps the restaurant's addresses to pages that are loaded when they are first opened. Tables and
 * the counter share the components for ordering, cart and bill; the `service` prop tells them
 * which of the two they work for. The names have to agree with `pages` in services.ts, because
 * useOrder pushes by those names.
 */
import type { RouteRecordRaw } from 'vue-router'

const ordering = () => import('./OrderingPage.vue')
const cart = () => import('./CartPage.vue')
const bill = () => import('./BillPage.vue')
/**
 * Both values are keys of `services`. Route props aren't checked against ServiceName, so renaming
 * a key there gives no type error here.
 */
const [dineIn, fastFood] = [{ service: 'dineIn' }, { service: 'fastFood' }]

export const restaurantPages: RouteRecordRaw[] = [
  { path: '/canyin/consume-order/index', name: 'consumeOrder', component: () => import('./TableBoard.vue'), meta: { title: '堂食点单' } },
  { path: '/canyin/consume-order/add-order', name: 'consumeAddOrder', component: ordering, props: dineIn, meta: { title: '堂食点单' } },
  { path: '/canyin/consume-order/shopping-cart', name: 'consumeShoppingCart', component: cart, props: dineIn, meta: { title: '堂食购物车' } },
  { path: '/canyin/consume-order/order-settle', name: 'consumeOrderSettle', component: bill, props: dineIn, meta: { title: '堂食结账' } },
  { path: '/canyin/fastfood/add-order', name: 'fastFoodAddOrder', component: ordering, props: fastFood, meta: { title: '快餐点单' } },
  { path: '/canyin/fastfood/shopping-cart', name: 'fastFoodCart', component: cart, props: fastFood, meta: { title: '快餐购物车' } },
  { path: '/canyin/fastfood/order-settle', name: 'fastFoodSettle', component: bill, props: fastFood, meta: { title: '快餐结账' } },
  { path: '/canyin/paihao/record', name: 'cyPaihaoManage', component: () => import('./QueuePage.vue'), meta: { title: '排号管理' } },
  { path: '/canyin/paihao/set', name: 'cyPaihaoSet', component: () => import('./QueueSettings.vue'), meta: { title: '排号设置' } },
]
