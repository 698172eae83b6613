/*
 * Carries mall orders from placing through payment to handing over or cancelling. An order is a
 * row whose state and bill are columns, while the rest is JSON in data, with names and prices
 * copied when it is placed. orderInMall writes it in state 1, payOrder books it in the ledger and
 * moves it to 2, and the staff's setData moves it further. These moves go through moveOrder, which
 * follows the moves table, records times and undoes the bill on cancelling. The handlers are set
 * up once for each mall and see only the orders of their own mall and store.
 */
import { formatAmount, sumOf } from '#shared/amount.ts'
import { malls, type MallName, type MallOrderDetail, type OrderState, type Shipment } from '#store/mall.ts'
import type { Id } from '#store/operation.ts'
import { conditionsOf } from '../../http/filters.ts'
import { serve, type Context } from '../../http/serve.ts'
import type { Row } from '../../kit/database.ts'
import { text, whole } from '../../kit/input.ts'
import { pageOfRows } from '../../kit/lists.ts'
import { picture } from '../../kit/pictures.ts'
import { findRecord } from '../../kit/records.ts'
import { refuse } from '../../kit/refuse.ts'
import { moveRow, saveRow, stateChanged } from '../../kit/rows.ts'
import { billStamp } from '../../kit/times.ts'
import { checkOffCode } from '../../ledger/balances.ts'
import { creditedBy } from '../../ledger/earnings.ts'
import { articleOf } from '../goods/articles.ts'
import { billLines } from '../goods/charged.ts'
import { invoiceOf } from '../invoices/invoices.ts'
import { whenErased } from '../members/members.ts'
import { priceIn, type MallPrice } from './prices.ts'

/**
 * A copy made when the order is placed, so that later changes to the goods don't alter what was
 * agreed. Only goods and specification lead back to the article, which payOrder looks up again.
 */
interface OrderedLine {
  goods: number
  specification: number
  name: string
  specificationName: string
  picture: Id
  quantity: number
  /** Of one. */
  price: MallPrice
  /**
   * For the whole line, not for one piece: it is summed without the quantity.
   */
  freight: number
}

/** What is kept of an order beside its state. */
type Order = Omit<MallOrderDetail, 'id' | 'jo_state' | 'member' | 'created_at' | 'orderDetail'> & { lines: OrderedLine[]; deliver_id?: Id }

type Step = 'jo_payment_time' | 'jo_delivery_time' | 'jo_outbound_time' | 'jo_success_time' | 'jo_cancel_time'
/**
 * The part of a request's context that placing and moving need, so that they also run outside a
 * request, as orderedIn does.
 */
type Place = Pick<Context, 'db' | 'ledger' | 'store' | 'now'>

/** What leads to a state, and which steps are done with it: of what is delivered, and of what is collected. */
const moves: Partial<Record<OrderState, { from: OrderState[]; done: [delivered: Step[], collected: Step[]] }>> = {
  2: { from: [1], done: [['jo_payment_time'], ['jo_payment_time']] },
  3: { from: [2], done: [['jo_delivery_time'], []] },
  4: { from: [3], done: [['jo_outbound_time'], ['jo_delivery_time']] },
  5: { from: [4], done: [['jo_success_time'], ['jo_outbound_time', 'jo_success_time']] },
  6: { from: [5], done: [[], []] },
  7: { from: [1, 2], done: [['jo_cancel_time'], ['jo_cancel_time']] },
  [-1]: { from: [6, 7], done: [[], []] },
}

/**
 * Needs a row that was selected with its data column.
 */
const readOrder = ({ data }: Row): Order => JSON.parse(data)

/** Moves an order on, together with what comes with it. Whoever comes second is refused, and changes nothing. */
export function moveOrder(id: number, state: OrderState, { db, ledger, store, now }: Place, more: Partial<Order> = {}, bill?: number) {
  const row: Row = db.sql.get`SELECT bill, data FROM orders WHERE id = ${id}`!
  const order = readOrder(row)
  // State 1 has no entry in moves, because an order starts there and nothing leads back to it.
  const { from, done } = moves[state]!
  // jo_type is 1 for delivered and 2 for collected, one more than the index into done. A collected
  // order going to 5 thus gets its outbound and success times together, both with the same now.
  const times = Object.fromEntries(done[order.jo_type - 1]!.map((step) => [step, now]))
  // Later spreads win: the times of this move replace the zeros kept since the order was placed.
  // The bill stays unless a new one is given, so a cancelled order still points to its own.
  moveRow(db, 'orders', id, { from, to: state }, { data: JSON.stringify({ ...order, ...more, ...times, updated_at: now }), bill: bill ?? row.bill }, store)
  // Comes after the move, so that a refused second cancelling doesn't undo the bill again. An
  // order cancelled from state 1 was never booked and has no bill.
  if (state === 7 && row.bill) ledger.undo(row.bill)
}

// Members order on their phones.

export interface Wanted {
  member: number
  /** Of the mall's goods. */
  goods: { entry: number; specification?: number; quantity: number; freight?: number }[]
  /** Unless she collects it. */
  address?: MallOrderDetail['memberAddress']
  /** Who collects it, and when. */
  collected?: Pick<MallOrderDetail, 'jo_name' | 'jo_mobile' | 'jo_pickup_time'>
}

/** Places an order at the prices of the member's level. It is still to be paid. */
export function orderInMall(mall: MallName, { member, goods, address, collected }: Wanted, { db, ledger, store, now }: Place) {
  // The level counts as it is at placing; the prices found with it are kept in the lines.
  const { level } = ledger.member(member)
  const lines = goods.map(({ entry: id, specification = 0, quantity, freight = 0 }): OrderedLine => {
    const entry = findRecord(db, `${mall}Goods`, id)
    // Specification 0 stands for the article without specifications. A missing entry leaves
    // article empty and is refused below just like goods that are off sale.
    const article = entry && articleOf(db, Number(entry.goods_id), specification)
    if (!article?.isOnSale) refuse('商品已下架')
    const { name, specificationName } = article
    return { goods: article.goods, specification, name, specificationName, picture: entry!.jg_cover_image, quantity, price: priceIn(mall, entry!, article, level, { db }), freight }
  })
  // Each line is multiplied and formatted before the sum, in the same way as the line totals in
  // payOrder, so that order and bill agree.
  const total = (kind: keyof MallPrice) => sumOf(lines.map(({ price, quantity }) => formatAmount(price[kind] * quantity)))
  const freight = sumOf(lines.map((line) => line.freight))
  // The order number ends in the count of orders so far, cut to four digits: 12 orders give 0012,
  // and 10003 give 0003. Whether there is an address decides the type, the pickup code and
  // address_id together. The empty contact fields must come before the spread of collected, which
  // fills them.
  const order: Order = {
    jo_order: `${billStamp(now)}${String(Number(db.sql.get`SELECT count(*) count FROM orders`!.count) % 10_000).padStart(4, '0')}`,
    jo_type: address ? 1 : 2, jo_shipping: freight, jo_money: formatAmount(total('money') + freight), jo_point: total('points'), jo_saving_money: total('saving'),
    jo_total: sumOf(lines.map(({ quantity }) => quantity)), jo_pickup_code: address ? '' : checkOffCode(), updated_at: now,
    jo_order_time: now, jo_payment_time: 0, jo_delivery_time: 0, jo_outbound_time: 0, jo_success_time: 0, jo_cancel_time: 0,
    jo_name: '', jo_mobile: '', jo_pickup_time: 0, ...collected, address_id: address ? 1 : 0, memberAddress: address, lines,
  }
  return saveRow(db, 'orders', undefined, { mall, store, member, state: 1, created: now, data: JSON.stringify(order) })
}

/** The member pays for her order, by which it becomes a bill. */
export function payOrder(id: number, place: Place) {
  const { db, ledger } = place
  const row: Row = db.sql.get`SELECT mall, member, data FROM orders WHERE id = ${id}`!
  // The sums are those fixed at placing; a price changed since then has no effect on what is paid.
  const { jo_money, jo_point, jo_saving_money, jo_shipping, lines } = readOrder(row)
  // Three purses are used at once: money through wxPay, points and stored value from the member's
  // balances. A price of 18 with 8 freight, 500 points and 50 stored value pays 26 by wxPay and
  // takes the 500 and the 50 through also.
  const { id: bill } = ledger.book({
    kind: row.mall, member: ledger.member(row.member), payments: [{ key: 'wxPay', value: Number(jo_money) }],
    also: { points: Number(jo_point), money: Number(jo_saving_money) }, data: { freight: jo_shipping },
    lines: lines.flatMap(({ goods, specification, quantity, price }) => {
      // Refused only if the article can't be found any more. Whether it is still on sale was asked
      // at placing and isn't asked again.
      const article = articleOf(db, goods, specification) ?? refuse('商品已下架')
      return billLines({ ...article, id: 0, quantity, charged: price.money, total: formatAmount(price.money * quantity) })
    }),
  })
  // Booking comes first because the row needs the bill's id, without which cancelling could not
  // give anything back. Keep both in one transaction, as orderedIn does, or a refused move would
  // leave a bill without its order.
  moveOrder(id, 2, place, {}, bill)
}

// What the staff does with them.

function findOrder(mall: MallName, id: unknown, { db, store }: Context): Row {
  // Mall and store are part of the search, so an order from elsewhere gets the same answer as one
  // that doesn't exist.
  return db.sql.get`SELECT orders.*, card, called FROM orders JOIN members ON members.id = member
    WHERE orders.id = ${whole(id)} AND mall = ${mall} AND orders.store = ${store}` ?? refuse('订单不存在或已被删除')
}

function shownOrder(row: Row, { db }: Context): MallOrderDetail {
  const { lines, ...order } = readOrder(row)
  return {
    ...order, id: row.id, jo_state: row.state, created_at: row.created,
    ...(row.state === 2 && { credited: creditedBy(db, row.bill), invoice: invoiceOf(db, row.bill) }),
    member: { id: row.member, mem_memberCardNum: row.card ?? '', mem_memberName: row.called },
    orderDetail: lines.map(({ specification, name, specificationName, price, quantity, freight, picture: image }) => {
      const coverImage = picture(db, image)
      return {
        goods_name: name, goods_specification: specificationName, goodsSpecification: specification ? { id: specification, sl_title: specificationName } : null,
        goods_selling_price: price.money, goods_selling_point: price.points, goods_selling_saving: price.saving, goods_number: quantity, goods_shipping: freight,
        coverImage, goods: { coverImage },
      }
    }),
  }
}

/** What comes with a parcel. */
function shipped({ jol_courier_number, jol_courier_company, deliver_id }: Partial<Shipment>, { db }: Context): Partial<Order> {
  // Both are required, and this is called before the order is moved, so an incomplete waybill
  // leaves the state as it was.
  const [number, company] = [text(jol_courier_number, 50, '快递单号'), text(jol_courier_company, 50, '快递公司')]
  if (!number || !company) refuse('请填写完整物流信息')
  // The deliverer is optional, but one that is given has to exist.
  if (text(deliver_id) && !findRecord(db, 'deliverer', deliver_id)) refuse('派送员不存在或已被删除')
  return { orderLogistics: { jol_courier_number: number, jol_courier_company: company, jol_content: [] }, deliver_id: text(deliver_id) }
}

for (const mall of ['jfmall', 'wxmall'] as const) {
  const { orders } = malls[mall]

  serve(orders.getData, (query, context) => {
    const { rows, page } = pageOfRows(
      context.db, { columns: 'orders.*, card, called', from: 'orders JOIN members ON members.id = member', order: 'orders.created DESC, orders.id DESC' },
      [['mall = ?', mall], ['orders.store = ?', context.store], ...conditionsOf(query, {
        // A part of the order number is enough, whereas a pickup code must be given whole. The
        // text is listed twice, once for each question mark.
        text: (wanted) => ["(instr(orders.data ->> 'jo_order', ?) OR orders.data ->> 'jo_pickup_code' = ?)", text(wanted), text(wanted)],
        state: 'state', currentMemberId: 'member',
      }, context)], query,
    )
    return { list: rows.map((row) => shownOrder(row, context)), page }
  })

  serve(orders.getItem, (id, context) => shownOrder(findOrder(mall, id, context), context))

  serve(orders.setData, ({ id, state, ...shipment }, context) => {
    const order = findOrder(mall, id, context)
    const isDelivered = readOrder(order).jo_type === 1
    const to = Number(text(state)) as OrderState
    // What is delivered is received by the member.
    const isOurs = [3, 4, 7].includes(to) || (to === 5 && !isDelivered)
    // isOurs has to be asked first: a state without an entry in moves, such as 1 or NaN, would
    // fail at the lookup of from.
    if (!isOurs || !moves[to]!.from.includes(order.state)) refuse(stateChanged)
    // Only a delivered order going to 4 needs a waybill; a collected one goes to 4 without it, and
    // anything sent along is ignored.
    moveOrder(order.id, to, context, to === 4 && isDelivered ? shipped(shipment, context) : {})
    // Read again, because the row found above still has the old state and times.
    return shownOrder(findOrder(mall, id, context), context)
  })
}

// Who is still to get something gets it.
whenErased((member, { sql }) => void sql.run`DELETE FROM orders WHERE member = ${member} AND state NOT IN (2, 3, 4)`)
