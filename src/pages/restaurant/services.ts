import { onScopeDispose } from 'vue'
import { readForNext, type GuestCart } from '#components/checkout/leftGoods.ts'
import * as consumeOrder from '#store/consumeOrder.ts'
import * as fastfood from '#store/fastfood.ts'
import type { Id } from '#store/operation.ts'

// Dishes are ordered, corrected and paid for alike at a table and at the counter.

interface Service {
  store: Pick<typeof consumeOrder, 'getDeskCarList' | 'setDeskCarData' | 'delAllDeskCar' | 'clearCart' | 'getDeskSettleDetail' | 'orderSetData'>
  scene: string
  /** What the cart of the counter is called; a table's has the table's id. */
  counter?: Id
  /** The names of its pages. */
  pages: { home: string; ordering: string; cart: string; bill: string }
  titles: { ordering: string; bill: string }
}

const dineIn: Service = {
  store: consumeOrder,
  scene: 'consumeorder',
  pages: { home: 'consumeOrder', ordering: 'consumeAddOrder', cart: 'consumeShoppingCart', bill: 'consumeOrderSettle' },
  titles: { ordering: '堂食点单', bill: '堂食结账' },
}

const fastFood: Service = {
  store: fastfood,
  scene: 'fastfood',
  counter: '-2',
  pages: { home: 'fastFoodAddOrder', ordering: 'fastFoodAddOrder', cart: 'fastFoodCart', bill: 'fastFoodSettle' },
  titles: { ordering: '快餐点单', bill: '快餐结账' },
}

interface Dishes<Content> extends Pick<GuestCart<Content, consumeOrder.CartLine>, 'read' | 'rows'> {
  shown: () => consumeOrder.CartLine[]
}

/** Gives the way to read what was ordered. A table waits for its guests; at the counter, the next ones order. */
export function useDishes<Content>({ store, scene, counter }: Service, { shown, ...cart }: Dishes<Content>) {
  let isLeft = false
  onScopeDispose(() => (isLeft = true))
  // Once this page was left, the next one is selling from the cart.
  const putAside = async () => isLeft || store.clearCart({ deskId: counter! })
  return () => counter ? readForNext({ ...cart, shown: shown(), scene, putAside }) : cart.read()
}

export const services = { dineIn, fastFood }
export type ServiceName = keyof typeof services
