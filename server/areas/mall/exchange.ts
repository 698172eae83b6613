/*
 * Lets members exchange goods for points, money and stored value at the counter. The calls list
 * what is offered, keep a cart for each member and hand that cart to the checkout. Rows hold just
 * article, specification and quantity; `exchanged` joins them with the mall's entry and the price
 * for the member's level each time they are read. Limits and stock are therefore checked both when
 * goods enter the cart and again when the sale is made, both times by `checkWanted`.
 */
import { formatAmount, sumOf } from '#shared/amount.ts'
import { GOODS_REFUSED } from '#store/components.ts'
import * as jfExchange from '#store/jfExchange.ts'
import type { MallGoods } from '#store/mall.ts'
import { changeRow, customersCart, dropRows, editedIn, findRows, idsOf, rowsIn, rowsToPay, type CartRow } from '../../checkout/carts.ts'
import { otherSales, type Paying } from '../../checkout/holds.ts'
import type { Sold } from '../../checkout/scenes.ts'
import { sell } from '../../checkout/sell.ts'
import { reply, serve, type Context } from '../../http/serve.ts'
import { ids, text, whole } from '../../kit/input.ts'
import type { Condition } from '../../kit/lists.ts'
import { recordsOf, type Fields } from '../../kit/records.ts'
import { refuse, refuseAs } from '../../kit/refuse.ts'
import { totalOf } from '../../ledger/amounts.ts'
import type { LedgerMember } from '../../ledger/ledger.ts'
import { articleOf, articleWithCode } from '../goods/articles.ts'
import { billLines, checkStock, putGoods, quantityOf, type Chosen, type Priced } from '../goods/charged.ts'
import { withText } from '../goods/goods.ts'
import { entries, soldIn } from './goods.ts'
import { priceIn, type MallPrice } from './prices.ts'

// The points mall at the counter.

const scene = 'jfmall'

/** On sale in the mall and in the shop, and not without the specifications that it is sold by. */
const offered: Condition = [`CAST(data ->> 'jg_status' AS INTEGER) = 1 AND CAST(data ->> 'goods_id' AS INTEGER) IN (
  SELECT id FROM goods WHERE status = 1 AND (specified = 0 OR id IN (SELECT goods FROM specifications)))`]

serve(jfExchange.getGoodsList, (query, context) => {
  const { list, page } = entries[scene].page(query, {
    level_id: false, type: false,
    search: (wanted, column) => {
      // Searches the entry's own name as well as the article. The values must follow the order of
      // the placeholders, so the first one is given twice: once for `instr` and once for the
      // condition of `withText`.
      const [matching, ...values] = withText(wanted) as [string, ...string[]]
      return [`(instr(lower(${column('jg_name')}), ?) OR ${column('goods_id')} IN (SELECT id FROM goods WHERE ${matching}))`, values[0]!, ...values]
    },
  }, context, offered)
  // The level sets the prices shown; without one they are those for level 0.
  return { list: list.map((entry) => exchangeGoods(entry, whole(query.level_id), context)), page }
})

function exchangeGoods(entry: MallGoods, level: number, context: Context): jfExchange.ExchangeGoods {
  const { id, goods_id, jg_name, jg_price, coverImage } = entry
  const goods = entry.goods!
  // Relies on `offered`, which lets through only entries whose article exists and has
  // specifications if it is sold by them. Specification 0 stands for an article without any.
  const priceOf = (specification: number) => {
    const { money, points, saving } = priceIn(scene, entry, articleOf(context.db, Number(goods_id), specification)!, level, context)
    return { price: money, point: points, saving }
  }
  const children = (goods.children ?? []).map((each) => ({ ...each, ...priceOf(Number(each.id)) }))
  // An article with sizes shows the price of its first one: 明前龙井 appears at 60 and 900 points,
  // whatever its larger size costs.
  const { price, point, saving } = children[0] ?? priceOf(0)
  return { id, goods_id, jg_name, jg_price, coverImage, goods, children, gn_number: goods.gn_number!, price, point, saving }
}

const cartOf = ({ id }: LedgerMember, context: Context) => customersCart(scene, id, context)

/**
 * `checkNew` allows an article in a mall only once, so the first match is the one.
 */
const entryOf = (goods: number, { db, store }: Context) => recordsOf(db, 'jfmallGoods', store, { goods_id: goods })[0]

/** Goods in a member's cart, at what she pays for them in the mall. */
interface Exchanged extends Priced {
  /**
   * The mall's record for the article, which holds its limits and status.
   */
  entry: MallGoods
  /**
   * What one piece costs in money, points and saving. The money is also `charged`, while the other
   * two are collected by `costIn`.
   */
  each: MallPrice
}

/** Without those that the mall has no longer. */
const exchanged = (rows: CartRow<Chosen>[], { level }: LedgerMember, context: Context) => rows.flatMap(({ id, data }): Exchanged[] => {
  const { goods, specification, quantity } = data
  const [article, entry] = [articleOf(context.db, goods, specification), entryOf(goods, context)]
  if (!article || !entry) return []
  const each = priceIn(scene, entry, article, level, context)
  // `total` covers the money alone. Two at 28 with 500 points each give 56 here, and the 1000
  // points come from `costIn`.
  return [{ ...article, id, quantity, charged: each.money, total: formatAmount(each.money * quantity), entry, each }]
})

/**
 * Each row is rounded before the sum is formed, in the same way as `total` in `exchanged`.
 */
const costIn = (account: 'points' | 'saving', goods: Exchanged[]) => sumOf(goods.map(({ each, quantity }) => formatAmount(each[account] * quantity)))

/** Refuses what is no longer offered, more than a member may have, and what the shelf lacks. */
function checkWanted(wanted: Exchanged[], { id }: LedgerMember, context: Paying) {
  for (const { goods, name, isOnSale, entry } of wanted) {
    if (!isOnSale || Number(entry.jg_status) !== 1) refuse(`${name}已下架`)
    // Limits hold for the article, not for a size: one of 50克 and two of 100克 count as three.
    const quantity = sumOf(wanted.filter((other) => other.goods === goods).map((other) => other.quantity))
    const [one, all] = [Number(entry.jg_one_limit_number), Number(entry.jg_total_limit_number)]
    // A limit of 0 means none, and then nothing is counted at all. With a limit of 5 and 3 already
    // exchanged, 2 more pass and 3 are refused.
    const has = one && soldIn(scene, goods, context.db, id)
    if (one && quantity + has > one) refuse(`${name}每人限购${one}件，该会员已兑换${has}件`)
    // Unlike the limit for one member, this one also counts payments in progress, so two tills
    // cannot both give away the last piece.
    const gone = all && soldIn(scene, goods, context.db) + beingPaid(goods, context)
    if (all && quantity + gone > all) refuse(`${name}总共限购${all}件，已兑换${gone}件`)
  }
  // Stock is checked on the lines of the bill and for all goods together, so rows that draw on the
  // same article are added up.
  const lines = wanted.flatMap(billLines)
  checkStock(lines, context)
  return lines
}

/** What others are just paying for counts, too. */
const beingPaid = (wanted: number, context: Paying) => sumOf(otherSales(context).flatMap(({ booking: { kind, lines = [] } }) =>
  lines.filter((line) => kind === scene && line.goods === wanted && !line.package).map(({ quantity }) => quantity)))

sell(scene, {
  needsMember: true,
  sale({ goodsData }: Fields, context: Paying, payer): Sold {
    const member = payer!
    // The till names the rows to pay, and their price is worked out here from the cart and not
    // taken from what was sent.
    const rows = rowsToPay<Chosen>(cartOf(member, context), goodsData, context)
    const goods = exchanged(rows, member, context)
    // `exchanged` silently drops rows whose article or entry is gone. That is fine for showing a
    // cart, but here it would take payment for less than the customer saw.
    if (goods.length < rows.length) refuse('购物车中有商品已不在积分商城，请核对后重新结账')
    const lines = checkWanted(goods, member, context)
    // `due` is the part in money, which can be paid by any method the checkout offers. Points and
    // saving are owed besides it, from the member's own accounts.
    return { due: totalOf(goods), also: { points: costIn('points', goods), money: costIn('saving', goods) }, lines, rows: idsOf(rows) }
  },
}, jfExchange.addinvoice)

serve(jfExchange.getShoppingCartList, ({ member_id }, context) => {
  const member = context.ledger.member(member_id)
  // `main_goods_id` is the article and `goods_id` the mall's entry for it. Adding to the cart
  // takes the former.
  return exchanged(rowsIn(cartOf(member, context), context), member, context).map(({ id, goods, specification, specificationName, quantity, entry, each }) => ({
    id, main_goods_id: goods, goods_id: entry.id, spe_id: specification,
    jc_unit_price: each.money, jc_unit_point: each.points, jc_unit_saving: each.saving, jc_number: quantity,
    goods: { jg_name: entry.jg_name }, goodsSpecification: specification ? { sl_title: specificationName } : null,
  }))
})

// A row that exists is changed by its `id`; without one, or with 0, goods are added.
serve(jfExchange.setData, (change, context) => whole(change.id) ? changeNumber(change, context) : add(change, context))

function add(change: jfExchange.ExchangeChange, context: Context) {
  const member = context.ledger.member(change.member_id)
  const { goods, specification, name } = articleWanted(change, context)
  refuseAs(GOODS_REFUSED, () => {
    if (!entryOf(goods, context)) refuse(`${name}不是积分商城的商品`)
    // Put first and checked afterwards, so that the check sees the whole cart with the new piece
    // in it. A refusal must therefore undo the put as well.
    putGoods({ goods, specification, quantity: quantityOf(change.jc_number ?? 1) }, cartOf(member, context), context)
    checkGoods(goods, member, context)
  })
}

function articleWanted({ bar_code, main_goods_id, spe_id }: jfExchange.ExchangeChange, { db }: Context) {
  // Only a missing code leads to the ids. An empty one is a scan without content and is refused
  // below.
  if (bar_code === undefined) return articleOf(db, whole(main_goods_id), whole(spe_id)) ?? refuse('商品不存在，或没有选择规格')
  const code = text(bar_code, 50) || refuse('请输入条码')
  return articleWithCode(db, code) ?? refuse('没有这个条码的商品')
}

function changeNumber({ id, ...sent }: jfExchange.ExchangeChange, context: Context) {
  const [row] = findRows<Chosen>(scene, ids(id), context)
  if (!row) refuse('该商品已不在购物车中')
  const { goods, quantity: before } = row.data
  const quantity = quantityOf(editedIn(sent, { jc_number: before }).jc_number)
  changeRow(row.id, { ...row.data, quantity }, context)
  // Fewer pieces are accepted without a check, so a member can still reduce a row after a limit
  // was lowered or the article withdrawn. The member is read from the row's owner, not from what
  // the till sent.
  if (quantity > before) checkGoods(goods, context.ledger.member(row.owner.split(' ')[1]), context)
}

/** There are more of them in the cart now, perhaps in several specifications. */
function checkGoods(goods: number, member: LedgerMember, context: Context) {
  // Only this article is checked, so another one in the cart that is no longer offered does not
  // block the change.
  const rows = rowsIn<Chosen>(cartOf(member, context), context).filter(({ data }) => data.goods === goods)
  checkWanted(exchanged(rows, member, context), member, context)
}

serve(jfExchange.delData, ({ buff_id }, context) => reply(200, String(dropRows(idsOf(findRows(scene, ids(buff_id), context)), context))))
