import { computed, reactive, watch } from 'vue'
import { useRoute } from 'vue-router'
import { formatAmount, sumOf } from '#shared/amount.ts'
import { notify } from '#base/notify.ts'
import { router } from '#base/router.ts'
import { keepsNumbers } from '#base/session.ts'
import { unbookedPayments } from '#base/unbooked.ts'
import { call } from '#blocks/call.ts'
import { confirm } from '#blocks/confirm.ts'
import { openDialog } from '#blocks/dialog.ts'
import { backTo } from '#blocks/navigate.ts'
import { useOnce } from '#blocks/once.ts'
import { keepFresh, useReading } from '#blocks/read.ts'
import { showMoney } from '#blocks/units.ts'
import { isLeftIn } from '#components/checkout/leftGoods.ts'
import { useServerCart } from '#components/till/serverCart.ts'
import { clearDesk, getDeskLinkData, type CartChange, type CartLine, type Choices, type Dish } from '#store/consumeOrder.ts'
import type { Id } from '#store/operation.ts'
import PlaceOrder from './PlaceOrder.vue'
import { services, useDishes, type ServiceName } from './services.ts'

export interface ChosenOptions {
  /** Of one dish with them. */
  price: number
  selectedSpec: Choices
  selectedAttributes: Choices
}

const offerFields = ['doc_is_limit_time', 'doc_limit_quantity', 'doc_limit_time_start', 'doc_limit_time_end'] as const

export type Order = ReturnType<typeof useOrder>

export const savedOn = ({ doc_list_price, doc_quantity, doc_subtotal_amount }: CartLine) =>
  formatAmount(formatAmount(Number(doc_list_price) * Number(doc_quantity)) - formatAmount(doc_subtotal_amount))

/** What a table or the counter has ordered, on each of its pages. Colleagues order for the same table. */
export function useOrder(name: ServiceName) {
  const service = services[name]
  const { store, counter } = service
  const deskId = counter ?? String(useRoute().query.deskId)
  const table = counter ? undefined : useReading(() => getDeskLinkData({ deskId }))

  const cart = useServerCart<CartLine>({
    read: useDishes<CartLine[]>(service, { read: () => store.getDeskCarList({ deskId }), rows: (lines) => lines, shown: (): CartLine[] => cart.rows }),
    save({ id: carFoodId, edited, recount, ...line }) {
      const sent = edited.includes('doc_quantity') ? [...edited, ...offerFields] : edited
      return store.setDeskCarData({ carFoodId, recount, ...Object.fromEntries(Object.entries(line).filter(([field]) => sent.includes(field))) })
    },
    saved: { done: '更改成功' },
    quantity: 'doc_quantity',
    amounts: ({ doc_selling_price, doc_quantity }) => ({ doc_subtotal_amount: formatAmount(Number(doc_selling_price) * Number(doc_quantity)) }),
  })
  cart.load()
  keepFresh(cart.load)
  // What was paid for late is no longer on the table.
  watch(() => unbookedPayments().length, cart.load)

  const total = computed(() => sumOf(cart.rows.map((line) => line.doc_subtotal_amount)))
  const isOrdered = (line: CartLine) => Number(line.doc_status) !== -1

  const countOf = (dish: Id) => sumOf(cart.rows.filter((line) => String(line.doc_food_id) === String(dish)).map((line) => line.doc_quantity))
  const clearing = useOnce()
  const taps = reactive(new Map<Id, Taps>())

  async function add(dish: Dish, options?: ChosenOptions) {
    // Not among what an earlier guest is still paying for.
    if (counter && isLeftIn(service.scene) && !(await cart.isWhole())) return
    if (!taps.has(dish.id)) taps.set(dish.id, { ...useOnce({ byContent: true }), waiting: 0, expected: 0 })
    const tapped = taps.get(dish.id)!
    if (!tapped.waiting++) tapped.expected = countOf(dish.id)
    const line = { ...newLine(dish, options), doc_desk_id: deskId, doc_status: counter ? 1 : -1 }
    // Where the server knows no numbers, the cart alone tells whether it was done.
    const send = keepsNumbers() ? (line: CartChange) => tapped.once(() => store.setDeskCarData(line)) : store.setDeskCarData
    const done = await cart.change(send, line, { done: '添加购物车成功' })
    tapped.waiting--
    if (done) tapped.expected++
    // Its answer was lost, but the cart shows it: the next tap is for another one.
    else if (countOf(dish.id) > tapped.expected) tapped.forget()
  }

  /** Colleagues may have ordered while she was asked, and not every server compares. */
  async function isStill(before: number, action: string) {
    await cart.load()
    if (total.value !== before) notify.fail(`桌上的菜品已变化，请核对后再${action}`)
    return total.value === before
  }

  return reactive({
    service, table, cart, total, add,
    /** Dishes that the kitchen doesn't know of. */
    hasNew: computed(() => !cart.rows.every(isOrdered)),
    quantity: computed(() => sumOf(cart.rows.map((line) => line.doc_quantity))),
    /** How many of a dish are in the cart, with those that were tapped just now. */
    count: (dish: Id) => countOf(dish) + (taps.get(dish)?.waiting ?? 0),

    // What was tapped just now has to arrive first: the next page would not show it.
    openCart: () => cart.finish(() => router.push({ name: service.pages.cart, query: counter ? {} : { deskId } })),
    openBill: () => cart.finish(() => router.push({
      name: service.pages.bill, query: counter ? {} : { deskId, dp_name: table!.data.value?.dp_name },
      // The way back from a table that is paid for leads to the board.
      replace: !counter,
      state: { isForNext: Boolean(counter) },
    })),

    remove: ({ id }: CartLine) => cart.change(store.delAllDeskCar, [id], { done: '成功删除菜品!' }),

    async clear() {
      const ordered = sumOf(cart.rows.filter(isOrdered).map((line) => line.doc_subtotal_amount))
      const message = `确定清空购物车吗？${!counter && ordered ? `已下单的 ${showMoney(ordered)} 也不再收款。` : ''}`
      const before = total.value
      if (!(await confirm({ title: '提示', message, danger: true })) || !(await isStill(before, '清空'))) return
      cart.change(store.clearCart, { deskId }, { done: '清空购物车成功' })
    },

    place: () => cart.finish(async () => {
      if (cart.rows.every(isOrdered)) return notify.fail(cart.rows.length ? '没有新点的菜品' : '请选择菜品')
      if (await openDialog<boolean>(PlaceOrder, { deskId, principal: table!.data.value?.dol_principal_id })) backTo(service.pages.home)
    }),

    /** The guests have gone. What colleagues have ordered for them meanwhile counts, too. */
    clearTable() {
      cart.load()
      return cart.finish(async () => {
        const unpaid = total.value
        const sure = await confirm({
          title: `确定清空 ${table!.data.value!.dp_name} 的桌位吗？`, figure: unpaid ? showMoney(unpaid) : '', danger: unpaid > 0, ok: '清台',
          message: unpaid ? '还没有付款，清台后不再收款。' : '没有未付款的菜品。',
        })
        if (!sure) return
        if (!(await isStill(unpaid, '清台'))) return
        if (await call(clearing.once(() => clearDesk({ deskId, unpaid })), { done: '清台成功' })) backTo(service.pages.home)
      })
    },
  })
}

/** Taps on a dish that the cart doesn't show yet. */
type Taps = ReturnType<typeof useOnce> & { waiting: number; expected: number }

function newLine({ id, goo_name, goo_code, goo_goodsOrService, goo_listPrice, ...dish }: Dish, { price = Number(goo_listPrice), ...choices }: Partial<ChosenOptions> = {}): CartChange {
  const isOffered = Number(dish.fl_is_limit_time) === 1 && Number(dish.last_buy_quantity) > 0
  return {
    doc_food_id: id, doc_food_name: goo_name, doc_food_code: goo_code, doc_goods_service: goo_goodsOrService, doc_quantity: 1,
    doc_list_price: price, doc_selling_price: price, ...choices,
    ...(isOffered && {
      doc_selling_price: dish.tld_discount_price, doc_time_limit_discount_price: dish.tld_discount_price, doc_is_limit_time: dish.fl_is_limit_time,
      doc_limit_quantity: dish.tld_limit_quantity, doc_limit_time_start: dish.tld_time_start, doc_limit_time_end: dish.tld_time_end,
    }),
  }
}
