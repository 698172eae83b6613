/*
 * Puts mall orders into words for lists and detail pages. An `OrderKind` holds the calls and
 * wording of one list; `orderText` combines it with an order's costs, state and goods into a list
 * entry, while `receiverOf` and `stepsOf` serve the details. Nearly all of it turns on
 * `isDelivered`, since a collected order has other state names, other steps and a pickup code.
 */
import { formatAmount, sumOf } from '#shared/amount.ts'
import type { Fact } from '#blocks/Facts.vue'
import { goodsName } from '#blocks/goods.ts'
import type { RecordText } from '#blocks/list.ts'
import { memberName } from '#blocks/member.ts'
import { formatTime } from '#blocks/time.ts'
import { malls, type Mall, type MallOrder, type MallOrderDetail, type MallOrderLine } from '#store/mall.ts'
import { pricesOf } from './prices.ts'

// What members have ordered: in a mall, or one of them in the points mall.

export interface OrderKind {
  orders: Mall['orders']
  title: string
  empty: string
  isHers?: boolean
  /** What its list calls states otherwise. */
  states: Record<number, string>
  cancel: string
  handOver: [question: string, done: string]
}

/**
 * `satisfies` checks the parts without widening them, so `handOver` stays a pair and can be spread
 * into a full `OrderKind`.
 */
const common = { empty: '暂无信息', states: { 1: '待支付' }, cancel: '是否要取消订单', handOver: ['是否核销订单', '订单核销成功！'] } satisfies Partial<OrderKind>

export const orderKinds = {
  jfmall: { ...common, orders: malls.jfmall.orders, title: '积分商城订单' },
  wxmall: { ...common, orders: malls.wxmall.orders, title: '会员商城订单' },
  member: {
    orders: malls.jfmall.orders, title: '我的订单', empty: '暂无订单', isHers: true, states: { 3: '待出库' }, cancel: '是否取消订单', handOver: ['是否确认收货', '收货成功！'],
  },
} satisfies Record<string, OrderKind>

/**
 * -1 is no integer key to JavaScript, so `Object.entries` lists it after 1 to 7, and
 * `stateOptions` ends with the deleted orders.
 */
const states: Record<string, [name: string, color?: 'positive' | 'negative']> = {
  1: ['待付款'], 2: ['待确认'], 3: ['待发货'], 4: ['待收货'], 5: ['待评价', 'positive'], 6: ['已完成', 'positive'], 7: ['已取消', 'negative'], [-1]: ['已删除', 'negative'],
}
const statesOfCollected: Record<string, string> = { 3: '待打包', 4: '待自取' }

export const stateOptions = Object.entries(states).map(([value, [label]]) => ({ value, label }))

export const isDelivered = ({ jo_type }: Pick<MallOrder, 'jo_type'>) => Number(jo_type) === 1

/**
 * The words for collected orders come first, then the list's own, then the common ones. In state 3
 * a member's list says 待打包 for a collected order and 待出库 for a delivered one. The colour comes
 * from the common table in each case, and a state that is nowhere listed gives an empty name.
 */
export function stateOf(order: MallOrder, own: Record<number, string> = {}): [name: string, color?: 'positive' | 'negative'] {
  const [name, color] = states[order.jo_state] ?? ['']
  return [(!isDelivered(order) && statesOfCollected[order.jo_state]) || own[order.jo_state] || name, color]
}

export const costsOf = ({ jo_money, jo_point, jo_saving_money }: MallOrder) => pricesOf({ price: jo_money, point: jo_point, saving: jo_saving_money })

export const lineName = ({ goods_name, goods_specification, goodsSpecification }: MallOrderLine) =>
  goodsName(goods_name, goods_specification || goodsSpecification?.sl_title)

const piecesIn = ({ orderDetail }: MallOrder) => sumOf((orderDetail ?? []).map(({ goods_number }) => goods_number))

/** What was ordered, as far as the order tells it, and unless that is too much. */
export function goodsIn(order: MallOrder, most = Infinity) {
  const goods = (order.orderDetail ?? []).map((line) => `${lineName(line)}×${line.goods_number}`)
  // The count is of all pieces, not of those left out. Without a limit, `slice` to Infinity keeps
  // each line and nothing is added.
  return goods.slice(0, most).join('，') + (goods.length > most ? ` 等${piecesIn(order)}件` : '')
}

/** What a list says of an order. */
export function orderText(order: MallOrder, { isHers, states }: OrderKind): RecordText {
  // The first cost becomes the figure and the rest follow as 另付: 26 in money with 600 points shows
  // the money large and 600积分 beside it.
  const [figure, ...others] = costsOf(order)
  const text = { figure, state: stateOf(order, states) }
  const besides = ['另付 ', others.join('，')] as const
  if (isHers) {
    // Only an order that is ready to be collected shows its pickup code; otherwise the line holds
    // the time of ordering.
    const isWaiting = !isDelivered(order) && Number(order.jo_state) === 4
    const moment = isWaiting ? ['取货码 ', order.jo_pickup_code] as const : ['', formatTime(order.created_at, 'YYYY-MM-DD HH:mm')] as const
    return { ...text, heading: goodsIn(order, 3), lines: [besides, moment, ['', `共 ${order.jo_total ?? piecesIn(order)} 件商品`]] }
  }
  return {
    ...text,
    heading: order.member ? memberName(order.member) : order.jo_order,
    lines: [['', goodsIn(order, 3)], besides, ['', order.jo_order]],
    more: [
      ['是否自取：', isDelivered(order) ? '否' : '是'], ['运费：', formatAmount(order.jo_shipping) > 0 ? order.jo_shipping : ''],
      ['下单时间：', formatTime(order.created_at)], ['更新时间：', formatTime(order.updated_at)],
    ],
  }
}

/** To whom it goes, or who comes for it. */
export function receiverOf(order: MallOrderDetail): Fact[] {
  if (!isDelivered(order)) return [['取货人', order.jo_name], ['联系电话', order.jo_mobile], ['到店时间', formatTime(order.jo_pickup_time)]]
  // Without an address, or with an `address_id` of 0, there is nothing to show.
  const { memberAddress: to } = order
  return to && Number(order.address_id)
    ? [['收货人', to.ma_name], ['联系电话', to.ma_telephone], ['配送地址', `${[to.province, to.city, to.district].filter(Boolean).join('-')} ${to.ma_address}`]]
    : []
}

/** How far an order has got. What is collected is packed once it waits for the member, and fetched once that is over. */
export function stepsOf(order: MallOrderDetail) {
  const state = Number(order.jo_state)
  // `later` moves the two middle steps one state back for collected orders. A step is done once
  // the state exceeds its number, which is 0, 1, 2, 3, 4 for delivery and 0, 1, 3, 4, 4 for
  // collection, so state 5 completes 自取 and 交易成功 together.
  const [prepare, hand, later] = isDelivered(order) ? ['配货', '出库', 0] as const : ['打包', '自取', 1] as const
  const steps = [
    ['下单', order.jo_order_time, 0], ['付款', order.jo_payment_time, 1], [prepare, order.jo_delivery_time, 2 + later],
    [hand, order.jo_outbound_time, 3 + later], ['交易成功', order.jo_success_time, 4],
  ] as const
  if (state === 7 || state === -1) return []
  // A finished order drops steps without a time, as all would count as done in state 6. Before
  // that all five stay, with an empty time where none is known.
  return steps.filter(([, time]) => state !== 6 || Number(time) > 0)
    .map(([title, time, before]) => ({ title, time: Number(time) > 0 ? formatTime(time) : '', isDone: state > before }))
}
