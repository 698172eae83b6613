/*
 * Binds the cart, checkout and desk operations of two ways of ordering, one with a cart for a desk
 * and one with a counter cart. A shared function registers the same handlers for both, and what
 * differs between them is handed in: how a cart is found, how it is emptied and what follows a
 * payment. The handlers fetch rows, let `priced` work out the amounts from the stored data, and
 * write changes back through the cart functions. The desk alone also has the step of placing an
 * order, which records how much of a row was ordered, and the clearing of the desk.
 */
import { formatAmount, sumOf } from '#shared/amount.ts'
import * as consumeOrder from '#store/consumeOrder.ts'
import * as fastfood from '#store/fastfood.ts'
import { changeRow, customersCart, dropRows, editedIn, findRows, idsOf, leaveRows, moveRows, putIn, rowFor, rowsIn, type Cart } from '../../checkout/carts.ts'
import type { Scene } from '../../checkout/scenes.ts'
import { sell } from '../../checkout/sell.ts'
import { serve, type Context } from '../../http/serve.ts'
import { amount, ids, list, text, whole } from '../../kit/input.ts'
import type { Fields } from '../../kit/records.ts'
import { refuse } from '../../kit/refuse.ts'
import { totalOf } from '../../ledger/amounts.ts'
import { onePiece } from '../../ledger/stock.ts'
import { cartOfDesk, endSeating, staffWith } from './desks.ts'
import { offerNow, orderedDish } from './menu.ts'
import { checkShelf, linesOf, priced, shelfFor, type Ordered, type OrderedRow } from './orders.ts'

interface Service {
  scene: 'consumeorder' | 'fastfood'
  /**
   * The names are picked from `consumeOrder`, so `fastfood` has to export operations of the same
   * types to be accepted here.
   */
  operations: Pick<typeof consumeOrder, 'setDeskCarData' | 'getDeskCarList' | 'delAllDeskCar' | 'clearCart' | 'getDeskSettleDetail' | 'orderSetData'>
  cartOf: (desk: unknown, context: Context) => Cart
  clear: (rows: OrderedRow[], context: Context) => unknown
  booked?: Scene['booked']
}

/** Dishes are ordered and paid for alike at a table and at the counter. */
function serveOrders({ scene, operations, cartOf, clear, booked }: Service) {
  serve(operations.getDeskCarList, ({ deskId }, context) => rowsIn<Ordered>(cartOf(deskId, context), context).map((row) => lineOf(row, scene)))

  // One operation does two jobs: without `carFoodId` it adds a dish to the desk's cart, with it
  // the row of that id is changed, looked up within the scene and not by desk.
  serve(operations.setDeskCarData, (sent, context) => {
    if (sent.carFoodId === undefined) return add(sent, cartOf(sent.doc_desk_id, context), context)
    change(findRows<Ordered>(scene, ids(sent.carFoodId), context)[0] ?? refuse('该菜品已不在购物车中'), sent, context)
  })

  serve(operations.delAllDeskCar, (wanted, context) => void dropRows(idsOf(findRows(scene, ids(wanted), context)), context))

  serve(operations.clearCart, ({ deskId }, context) => void clear(rowsIn<Ordered>(cartOf(deskId, context), context), context))

  serve(operations.getDeskSettleDetail, ({ currentDeskId, memberId }, context) => {
    const level = whole(memberId) ? context.ledger.member(memberId).level : undefined
    const rows = rowsIn<Ordered>(cartOf(currentDeskId, context), context)
    const dishes = rows.map((row) => priced(row, level))
    // The higher of list and charged price counts as the full price, so a price raised by hand is
    // no negative discount. With 20 listed, 18 charged and 2 pieces, 40 goes into the full sum;
    // with 25 charged it is 50.
    const [real, should] = [totalOf(dishes), sumOf(dishes.map(({ price, charged, quantity }) => formatAmount(Math.max(price, charged) * quantity)))]
    return {
      carDetailData: rows.map((row) => lineOf(row, scene, level)),
      shouldPayMoney: should, discountMoney: formatAmount(should - real), realPayMoney: real, foodsQuantity: sumOf(dishes.map(({ quantity }) => quantity)),
    }
  })

  sell(scene, {
    sale({ deskId, carFoodIds }, context, member) {
      // Also of guests whose table was cleared while they were paying.
      const wanted = list(carFoodIds).flatMap(ids)
      // Without `carFoodIds` the whole cart is paid for. With them, finding fewer rows than were
      // asked for means that some are gone, and the sale is refused.
      const rows = carFoodIds === undefined ? rowsIn<Ordered>(cartOf(deskId, context), context) : findRows<Ordered>(scene, wanted, context)
      if (rows.length < wanted.length) refuse('菜品已变化，请核对后重新结账')
      if (!rows.length) refuse('没有可结账的菜品')
      const offers: Record<number, number> = {}
      // The same goods can lie in several rows, for instance with different remarks, so quantities
      // at the offer price are added up: rows of 1 and 2 give 3.
      for (const { data: { isOffer, article, quantity } } of rows) if (isOffer) offers[article.goods] = formatAmount((offers[article.goods] ?? 0) + quantity)
      // Amount and lines are priced with the same member level, so that they belong together.
      // `rows[0]` exists because an empty list was refused above.
      return {
        due: totalOf(rows.map((row) => priced(row, member?.level))),
        lines: rows.flatMap((row) => linesOf(row, member?.level)),
        rows: idsOf(rows),
        data: { cart: rows[0]!.owner, offers },
      }
    },
    booked,
    discounted: true,
  }, operations.orderSetData)
}

/**
 * At the counter the status is 1 from the start. At a desk it is 1 once the whole quantity is
 * ordered: 3 pieces with 2 ordered give -1, and a row never ordered counts as 0 ordered.
 */
function lineOf(row: OrderedRow, scene: Service['scene'], level?: unknown): consumeOrder.CartLine {
  const { article, options, attributes, remarks, ordered = 0, isOffer } = row.data
  const { quantity, price, selling, hers, optionPrices, total } = priced(row, level)
  return {
    id: row.id, doc_food_id: article.goods, doc_food_name: article.name, doc_food_code: article.code, doc_goods_service: article.kind,
    doc_status: scene === 'fastfood' || quantity <= ordered ? 1 : -1, doc_quantity: quantity, doc_remarks: remarks, doc_is_limit_time: isOffer ? 1 : 0,
    doc_list_price: price, doc_selling_price: selling, doc_member_level_price: hers, doc_subtotal_amount: total,
    spec: article.specification ? [{ ocs_son_spec_name: article.specificationName, ocs_price: price, ocs_member_level_price: hers }]
      : options.map(({ name, price }, index) => ({ ocs_son_spec_name: name, ocs_price: price, ocs_member_level_price: optionPrices[index] ?? 0 })),
    foodAttribute: attributes.map(({ name }) => ({ ocs_son_spec_name: name, ocs_price: 0 })),
  }
}

/** Whatever is the same in everything goes into one row, until somebody places the order. */
function add(sent: consumeOrder.CartChange, cart: Cart, context: Context) {
  const dish = orderedDish(sent, context)
  const { price, left } = offerNow(dish.article.goods, context)
  // The offer price needs at least one whole piece left and has to be below the list price.
  // Otherwise neither `price` nor `isOffer` is set, and the comparison below sees a plain dish.
  const one: Ordered = { ...dish, quantity: 1, remarks: '', ...(left >= 1 && price < dish.listPrice && { price, isOffer: true }) }
  // Rows are compared as JSON text with the quantity evened out to 1, so the order of the keys
  // matters. A row that was already ordered carries `ordered` and never matches, which gives the
  // new piece a row of its own.
  const same = rowFor<Ordered>(cart, context, (data) => JSON.stringify({ ...data, quantity: 1 }) === JSON.stringify(one))
  const data = { ...one, quantity: same ? formatAmount(same.data.quantity + 1) : onePiece(shelfFor(0, context)(dish.article)) }
  if (same) changeRow(same.id, data, context)
  // `putIn` runs only if no equal row was found. The row is stored first because the check needs
  // its id.
  checkShelf({ id: same?.id ?? putIn(cart, data, context), owner: cart.owner, data }, context)
}

function change({ id, owner, data: before }: OrderedRow, sent: consumeOrder.CartChange, context: Context) {
  const { doc_remarks, doc_selling_price, doc_quantity } = editedIn(sent, { doc_quantity: before.quantity })
  // A copy, since the old quantity is still needed to tell how much was added.
  const data = { ...before }
  if (doc_remarks !== undefined) data.remarks = text(doc_remarks, 200)
  if (doc_selling_price !== undefined) {
    const price = amount(doc_selling_price)
    // The list price is kept as no price at all. A price set by hand also ends the offer, so the
    // row no longer counts among the offers of a sale.
    data.price = price === data.listPrice ? undefined : price
    data.isOffer = undefined
  }
  if (doc_quantity !== undefined) data.quantity = amount(doc_quantity) || refuse('数量必须大于0，不要的菜品请删除')
  const more = formatAmount(data.quantity - before.quantity)
  if (more > 0 && data.isOffer) {
    // The row's present pieces are not in question, just the added ones. From 2 to 6 with 3 left,
    // 4 is more than 3, and the message names 2 + 3 = 5 as the most.
    const { left } = offerNow(data.article.goods, context)
    if (more > left) refuse(`限时价只剩${formatAmount(before.quantity + left)}份，其余请从菜单添加`)
  }
  // What is taken back and wanted again is new to the kitchen.
  if (data.ordered) data.ordered = Math.min(data.ordered, data.quantity)
  changeRow(id, data, context)
  // Taking pieces back skips the check, so a row can be reduced whatever the shelf holds.
  if (more > 0) checkShelf({ id, owner, data }, context)
}

serveOrders({
  scene: 'consumeorder',
  operations: consumeOrder,
  cartOf: cartOfDesk,
  clear: (rows, context) => dropRows(idsOf(rows), context),
  booked: freeTable,
})

serveOrders({
  scene: 'fastfood',
  operations: fastfood,
  cartOf: (_, context) => customersCart('fastfood', 0, context),
  // A guest who has stepped aside may still pay for it.
  clear(rows, context) {
    // The scene stays the same because a sale finds rows by their ids within it; only the owner
    // changes, which takes them out of the counter's cart.
    moveRows(rows, { scene: 'fastfood', owner: `left ${context.session}` }, context)
    leaveRows(rows, context)
  },
})

serve(consumeOrder.placeAnOrder, ({ doc_desk_id, doc_principal_id }, context) => {
  const orderedBy = staffWith(doc_principal_id, context)?.id ?? refuse('请选择下单人')
  // The update takes rows with more pieces than were ordered and sets `ordered` to the full
  // quantity: 3 with 1 ordered becomes 3 of 3. Placing the order again at once changes no row and
  // is refused.
  const { scene, owner } = cartOfDesk(doc_desk_id, context)
  // Also what somebody is just paying for: it stays the same for her.
  const { changes } = context.db.sql.run`UPDATE cart_rows SET data = json_set(data, '$.ordered', data ->> 'quantity', '$.orderedBy', ${orderedBy})
    WHERE store = ${context.store} AND scene = ${scene} AND owner = ${owner} AND data ->> 'quantity' > coalesce(data ->> 'ordered', 0)`
  if (!changes) refuse('没有新点的菜品')
})

serve(consumeOrder.clearDesk, ({ deskId, unpaid: shown }, context) => {
  const cart = cartOfDesk(deskId, context)
  const rows = rowsIn<Ordered>(cart, context)
  // Priced without a member level, so the sum sent along has to be the one without a member's
  // prices. If none is sent, the comparison is skipped.
  const unpaid = totalOf(rows.map((row) => priced(row)))
  if (shown !== undefined && amount(shown) !== unpaid) refuse('桌上的菜品已变化，请核对后再清台')
  // What somebody is just paying for stays, for the bill.
  leaveRows(rows, context)
  endSeating(cart, context)
})

/** Unless something was ordered meanwhile. Others may sit there by now. */
function freeTable(_: Fields, context: Context, { cart: owner }: Fields) {
  const cart: Cart = { scene: 'consumeorder', owner }
  if (!rowsIn(cart, context).length) endSeating(cart, context)
}
