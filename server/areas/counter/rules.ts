/*
 * Serves the cart at the counter, its payment, and orders put on hold. Rows belong to a cart,
 * either the open one of a guest or member or that of a held order, and holding or assigning them
 * moves them from one to another. A row stores what was chosen; its price is worked out at each
 * reading for the member given, unless one was set by hand. Adding goods and raising a quantity
 * check the stock, and payment goes through the functions handed to the checkout.
 */
import * as commonConsume from '#store/commonConsume.ts'
import { GOODS_REFUSED } from '#store/components.ts'
import type { Id } from '#store/operation.ts'
import * as quickConsume from '#store/quickConsume.ts'
import { abandonedCarts, changeRow, dropRows, editedIn, findRows, idsOf, moveRows, rowsIn, type Cart, type CartRow } from '../../checkout/carts.ts'
import { sell } from '../../checkout/sell.ts'
import { plainRecords } from '../../http/plainRecords.ts'
import { reply, serve, type Context } from '../../http/serve.ts'
import { amount, ids, list, text, whole } from '../../kit/input.ts'
import type { Condition } from '../../kit/lists.ts'
import { addRecord, changeRecord, findRecord } from '../../kit/records.ts'
import { refuse, refuseAs } from '../../kit/refuse.ts'
import { declareSettings, onOff } from '../../kit/settings.ts'
import { codeOf } from '../../ledger/kinds.ts'
import { articleOf, articleWithCode } from '../goods/articles.ts'
import { billLines, checkStock, priceRows, putGoods, quantityOf, type Chosen, type Priced } from '../goods/charged.ts'
import { asGoods } from '../restaurant/orders.ts'
import { cartNamed, consumeSale, endHeldOrder } from './consume.ts'

sell('consume', { sale: consumeSale, booked: endHeldOrder, configured: true }, commonConsume.addinvoice)

sell('quickConsume', {
  configured: true,
  // A quick sale has no cart and no lines, just an amount, and 0 is refused along with blank
  // input.
  sale: ({ consumeAmount }) => ({ due: amount(consumeAmount) || refuse('请输入正确的金额') }),
}, quickConsume.quickSetData)

declareSettings({ consume_consume_priceSwitch: onOff() })

declare module '../../kit/records.ts' {
  interface Kinds {
    heldOrder: Omit<commonConsume.HeldOrder, 'detail'> & { member_id: number }
  }
}

const scene = 'consume'

/**
 * The store is part of the search, so an order of another store counts as not found.
 */
const heldOrder = (id: unknown, { db, store }: Context) => findRecord(db, 'heldOrder', whole(id), store) || refuse('该挂单已结账或已删除')

/** The cart that a page names. */
function cartOf({ consumehangup_id, member_id }: Partial<commonConsume.CartKey>, context: Context) {
  // A 0 passes through without a search and stands for no order or no member. Any other number has
  // to be found first, so that a cart is never opened for an order that has ended.
  const held = whole(consumehangup_id) && heldOrder(consumehangup_id, context).id
  const member = whole(member_id) && context.ledger.member(member_id).id
  return cartNamed(held, member, context)
}

const shown = ({ id, goods, name, specification, specificationName, kind, price, charged, quantity, total }: Priced): commonConsume.CartRow => ({
  id, goods_id: goods, chud_goo_name: name, chud_specificationId: specification, chud_specificationName: specificationName, chud_goodsOrService: kind,
  chud_goo_price: price, chud_selling_price: charged, chud_consumeNumber: quantity, chud_totalPrice: total,
})

/**
 * The cart decides which rows appear, the member decides what they cost. That is why both are
 * passed, even for a held order.
 */
const contents = (cart: Cart, member: number, context: Context) => priceRows(rowsIn(cart, context), member, context).map(shown)

serve(commonConsume.getShoppingCartList, (key, context) => contents(cartOf(key, context), whole(key.member_id), context))

serve(commonConsume.addShoppingCart, (change, context) => {
  if (change.number_type === 'update') return changeChosen(change, context)
  const { goods, specification, name, isOnSale } = articleWanted(change, context)
  // Refusals in here go out under their own code, so the page can tell goods that can't be sold
  // from bad input. An unknown barcode is refused earlier and keeps the general code.
  refuseAs(GOODS_REFUSED, () => {
    if (!isOnSale) refuse(`${name}已下架`)
    // The goods are put into the cart first, because the check reads the row back by its id and so
    // sees the full quantity. With 2 in the row and 1 scanned, it checks 3 and not 1.
    checkRow(putGoods({ goods, specification, quantity: quantityOf(change.chud_consumeNumber ?? 1) }, cartOf(change, context), context), context)
  })
})

function articleWanted({ bar_code, goods_id, chud_specificationId }: commonConsume.CartChange, { db }: Context) {
  // Without a barcode field the goods were picked by id. A barcode that is sent but empty is
  // refused instead of being looked up.
  if (bar_code === undefined) return articleOf(db, whole(goods_id), whole(chud_specificationId)) ?? refuse('商品不存在，或没有选择规格')
  const code = text(bar_code, 50) || refuse('请输入条码')
  return articleWithCode(db, code) ?? refuse('没有这个条码的商品')
}

/**
 * Stock doesn't depend on the price, so pricing for a guest is enough here.
 */
const checkRow = (id: number, context: Context) => checkStock(priceRows(findRows(scene, [id], context), 0, context).flatMap(billLines), context)

function changeChosen({ buffer_id, member_id, ...sent }: commonConsume.CartChange, context: Context) {
  const [row] = findRows<Chosen>(scene, ids(buffer_id), context)
  if (!row) refuse('该商品已不在购物车中')
  const { chud_consumeNumber, chud_selling_price } = editedIn(sent, { chud_consumeNumber: row.data.quantity })
  // Remembered now, because the row's data is changed in place below.
  const before = row.data.quantity
  if (chud_selling_price !== undefined) {
    const price = amount(chud_selling_price)
    // Prices the row as if none had been set by hand, to learn what this customer pays anyway. If
    // that is 150, sending 150 clears the set price, while 140 is stored and stays.
    const [usual] = priceRows([{ ...row, data: { ...row.data, price: undefined } }], whole(member_id), context)
    // What this customer pays anyway goes on following the member.
    row.data.price = price === usual?.charged ? undefined : price
  }
  if (chud_consumeNumber !== undefined) row.data.quantity = quantityOf(chud_consumeNumber)
  changeRow(row.id, row.data, context)
  // A smaller quantity or a new price asks nothing more of the shelf, so such changes go through
  // even when stock has run short.
  if (row.data.quantity > before) checkRow(row.id, context)
}

serve(commonConsume.delData, (wanted, context) => {
  const { buff_id, ...cart } = wanted as Partial<commonConsume.CartKey & { buff_id: Id }>
  // With ids, just those rows are dropped; without them, the whole cart that the page names.
  const rows = buff_id === undefined ? rowsIn(cartOf(cart, context), context) : findRows(scene, ids(buff_id), context)
  return reply(200, String(dropRows(idsOf(rows), context)))
})

/** What was chosen before the member was read is hers, and so is what the page brings along from the cart of a wrong card. */
serve(commonConsume.setShoppingCartList, ({ consumehangup_id, member_id, buffer_data }, context) => {
  const id = whole(member_id)
  const member = id ? context.ledger.member(id) : undefined
  // A held order changes its holder and keeps its rows, since its cart isn't tied to a member.
  // Without a member it becomes a guest's again.
  if (whole(consumehangup_id)) changeRecord(context.db, 'heldOrder', { id: heldOrder(consumehangup_id, context).id, ...holderOf(member) })
  else if (member) {
    // The guest's rows and those named by the page are gathered together. What the wrong member
    // had chosen earlier isn't named and stays where it is.
    const rows = [...rowsIn(cartNamed(0, 0, context), context), ...findRows(scene, list(buffer_data).flatMap(ids), context)]
    moveRows(rows, cartNamed(0, id, context), context)
  }
})

/**
 * Without a member the three fields are still written, so a former holder's name and card don't
 * linger on the order.
 */
const holderOf = (member?: { id: number; name: string; card: string }) =>
  ({ member_id: member?.id ?? 0, chu_memberName: member?.name || '非会员', chu_memberCardNum: member?.card ?? '' })

serve(commonConsume.addhang, ({ member_id, chu_hangUpNote, buffer_data }, context) => {
  // Rows may have been sold or deleted at another till since the page was read, so what is found
  // counts, not what was sent.
  const rows = findRows(scene, list(buffer_data).flatMap(ids), context)
  if (!rows.length) refuse('没有可以挂单的商品')
  hold(rows, text(chu_hangUpNote, 500), context, whole(member_id))
  return rows.length
})

/**
 * Puts rows into a held order, new or old, and needs at least one. The first row's owner decides
 * for the rest: 'held 12' means that they go back to order 12, and any other owner starts a new
 * order.
 */
function hold(rows: CartRow<unknown>[], note: string, context: Context, holder = 0) {
  const { db, store, now, ledger } = context
  // An order that was taken up goes back under its number.
  const [kind, owner] = rows[0]!.owner.split(' ')
  const held = kind === 'held' ? whole(owner) : addRecord(db, 'heldOrder', {}, { store, now })
  // Read after adding, because the code is made from the id. An order that comes back keeps its
  // code, and also its note when no new one is given.
  const order = findRecord(db, 'heldOrder', held)!
  changeRecord(db, 'heldOrder', {
    id: held, ...holderOf(holder ? ledger.member(holder) : undefined),
    chu_hangUpCode: order.chu_hangUpCode ?? codeOf(db, { kind: 'consumeHangUp', id: held, store, now }),
    chu_hangUpNote: note || (order.chu_hangUpNote ?? ''),
  })
  moveRows(rows, cartNamed(held, 0, context), context)
}

const heldOrders = plainRecords({
  kind: 'heldOrder',
  // Prices are worked out for the order's present holder, so the list shows what would be due now.
  show: (order, context) => ({ detail: contents(cartNamed(order.id, 0, context), order.member_id, context) }),
})

/** An order whose goods were all taken out is worked on at some till, or forgotten. */
const isFilled: Condition = [`EXISTS (SELECT 1 FROM cart_rows WHERE cart_rows.store = records.store AND scene = ? AND owner = 'held ' || records.id)`, scene]

// Reading the list also writes: carts left by signed-out tills are first turned into held orders,
// so that they appear in this very answer. No holder is passed for them, so they are listed as a
// guest's.
serve(commonConsume.getHangUpList, (query, context) => {
  // What guests had chosen at tills that have signed out since.
  for (const cart of abandonedCarts(scene, context)) hold(rowsIn(cart, context), '退出登录时还没有结账', context)
  // Rows from the fast food scene are turned into goods first, as a held order is priced and paid
  // as a cart of the counter.
  for (const cart of abandonedCarts('fastfood', context)) hold(asGoods(rowsIn(cart, context), context.db), '快餐点单，退出登录时还没有结账', context)
  return heldOrders.page(query, {
    remarks: ['chu_hangUpNote'],
    // A member id of 0 sets no condition, so the orders of guests and members are listed together.
    member_id: (member, column) => whole(member) > 0 && [`${column('member_id')} = ?`, whole(member)],
  }, context, isFilled)
})

serve(commonConsume.delhang, ({ id }, context) => {
  const order = heldOrder(id, context)
  // The rows go before the record, since without the order nothing would lead to them any more.
  dropRows(idsOf(rowsIn(cartNamed(order.id, 0, context), context)), context)
  heldOrders.remove(order, context)
})

serve(commonConsume.getPackage, ({ goods_id }, { db }) => {
  // A package is looked up as goods without a specification, hence the 0.
  const { parts } = articleOf(db, whole(goods_id), 0) ?? refuse('套餐不存在')
  return parts.map(({ name, code, specificationName, quantity }) =>
    ({ gpd_goodsName: name, gpd_goodsBarcode: code, specificationName, gpd_goodsNumber: quantity }))
})
