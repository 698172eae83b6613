import { formatAmount, sumOf } from '#shared/amount.ts'
import * as consumeOrder from '#store/consumeOrder.ts'
import type { Id } from '#store/operation.ts'
import { serve, type Context } from '../../http/serve.ts'
import type { Row } from '../../kit/database.ts'
import { list, text, whole } from '../../kit/input.ts'
import { allOf } from '../../kit/lists.ts'
import { picture } from '../../kit/pictures.ts'
import { findRecord, recordsOf, type Stored } from '../../kit/records.ts'
import { refuse } from '../../kit/refuse.ts'
import { startOfDay } from '../../kit/times.ts'
import { articleOf } from '../goods/articles.ts'
import { isComplete, specificationsOf, withText } from '../goods/goods.ts'
import { openRows, shelfFor } from './orders.ts'

// Every article on sale is a dish. Its specifications are the options of one group, in place of other options.

interface Group {
  id: number
  name: string
  /** Several of its options can be chosen. */
  multiple?: boolean
  options: { id: number; name: string; price?: number; stock?: number }[]
}

/** The group of specifications. */
const SIZES = 0

declare module '../../kit/records.ts' {
  interface Kinds {
    /** What goods have beside their price when they are ordered as a dish. */
    dish: {
      goods: number
      /** What it is made of: together they are its price. */
      options?: Group[]
      /** How it is served. */
      attributes?: Group[]
      /** A lower price for so many a day, between two times of the day (in seconds). */
      offer?: { price: number; quantity: number; from: number; to: number }
    }
  }
}

const dishOf = (goods: number, { db, store }: Context) => recordsOf(db, 'dish', store, { goods })[0]

const [onMenu] = allOf([['status = 1'], isComplete])

serve(consumeOrder.getFoodTypeData, (_, { db }) => {
  const types = db.prepare(`SELECT DISTINCT type FROM goods WHERE ${onMenu}`).all().flatMap(({ type }) => findRecord(db, 'goodsType', type) ?? [])
  return types.toSorted((a, b) => Number(a.gt_sort) - Number(b.gt_sort) || b.id - a.id).map(({ id, gt_name }) => ({ id, gt_name }))
})

serve(consumeOrder.getOrderFoodList, ({ queryText, type }, context) => {
  const { db, store } = context
  const code = text(queryText, 50)
  // What was scanned is found whichever type is on the screen, and its size is chosen.
  const isCode = db.sql.get`SELECT 1 FROM codes WHERE code = ${code}`
  const size = isCode && db.sql.get`SELECT id, goods FROM specifications WHERE code = ${code}`
  const [matching, ...values] = allOf([[onMenu], withText(queryText), !isCode && text(type) !== 'all' && whole(type) > 0 && ['type = ?', whole(type)]])
  const dishes = new Map(recordsOf(db, 'dish', store).map((dish) => [dish.goods, dish]))
  return db.prepare(`SELECT * FROM goods WHERE ${matching} ORDER BY sort, id DESC`).all(...values).map((row: Row) =>
    ({ ...shown(row, dishes.get(row.id), context), ...(size?.goods === row.id && { selectedSpec: { [SIZES]: Number(size!.id) } }) }))
})

function shown(row: Row, dish: Stored<'dish'> | undefined, context: Context): consumeOrder.Dish {
  const { offer, options } = dish ?? {}
  const midnight = startOfDay(context.now)
  const { price } = row.specified ? context.db.sql.get`SELECT min(price) price FROM specifications WHERE goods = ${row.id}` as Row : row
  return {
    id: row.id, goo_name: row.name, goo_code: row.code, goo_listPrice: price / 100, goo_goodsOrService: row.kind, goo_size: row.specified || options ? 1 : 0,
    coverImage: picture(context.db, JSON.parse(row.data).goo_cover_image),
    ...(offer && {
      fl_is_limit_time: 1, tld_discount_price: offer.price, tld_limit_quantity: offer.quantity,
      tld_time_start: midnight + offer.from, tld_time_end: midnight + offer.to, last_buy_quantity: offersLeft(row.id, context),
    }),
  }
}

serve(consumeOrder.getOrderFoodData, (id, context) => {
  const row: Row = context.db.prepare(`SELECT * FROM goods WHERE id = ? AND ${onMenu}`).get(whole(id)) ?? refuse('该菜品已下架')
  const dish = dishOf(row.id, context)
  const { attributes = [] } = dish ?? {}
  const options = row.specified ? [sizesOf(row, context)] : dish?.options ?? []
  const first = (groups: Group[]) => Object.fromEntries(groups.map(({ id, multiple, options }) => {
    const option = (options.find(({ stock }) => stock !== 0) ?? options[0]!).id
    return [id, multiple ? [option] : option]
  }))
  return {
    foodData: { ...shown(row, dish, context), foodAttributes: groupsOf(attributes, 0) },
    foodSpec: groupsOf(options, 1), selectedSpec: first(options), selectedAttributes: first(attributes),
  }
})

function sizesOf({ id, kind }: Row, context: Context): Group {
  const leftOf = shelfFor(0, context)
  return { id: SIZES, name: '规格', options: specificationsOf(id, context).map((size) =>
    ({ id: Number(size.id), name: size.sl_title, price: Number(size.sl_sellingPrice), ...(kind === 1 && { stock: leftOf({ goods: id, specification: Number(size.id) }) }) })) }
}

const groupsOf = (groups: Group[], fsm_required: 0 | 1): consumeOrder.OptionGroups => Object.fromEntries(groups.map(({ id, name, multiple, options }) => [id, {
  id, fsm_name: name, fsm_required, fsm_multiple: multiple ? 1 : 0,
  sonItem: Object.fromEntries(options.map(({ id, name, price = 0, stock }) => [id, { id, fss_name: name, fss_price: price, gn_number: stock }])),
}]))

/** What is ordered, with its options and their prices as they are now. */
export function orderedDish({ doc_food_id, selectedSpec, selectedAttributes }: consumeOrder.CartChange, context: Context) {
  const article = articleOf(context.db, whole(doc_food_id), whole(selectedSpec?.[SIZES])) ?? refuse('该菜品不存在，或没有选择规格')
  if (!article.isOnSale) refuse(`${article.name}已下架`)
  const dish = dishOf(article.goods, context)
  const options = article.specification ? [] : chosenOf(dish?.options, selectedSpec, true)
  return {
    article, options, attributes: chosenOf(dish?.attributes, selectedAttributes),
    listPrice: options.length ? sumOf(options.map(({ price }) => price)) : article.price,
  }
}

function chosenOf(groups: Group[] = [], choices: consumeOrder.Choices = {}, areNeeded = false) {
  return groups.flatMap(({ id, name, multiple, options }) => {
    const wanted = list(choices[id]).map((option) => text(option as Id))
    const chosen = options.filter((option) => wanted.includes(String(option.id)))
    if (chosen.length < wanted.length || (chosen.length > 1 && !multiple)) refuse(`${name}已变化，请重新选择`)
    if (areNeeded && !chosen.length) refuse(`请选择${name}`)
    return chosen.map(({ id, name, price = 0 }) => ({ id, name, price }))
  })
}

/** How many can still be had today at the lower price, also before its time: what has been paid for and what lies in carts at that price is not. */
function offersLeft(goods: number, context: Context) {
  const { db, store, now } = context
  const { offer } = dishOf(goods, context) ?? {}
  if (!offer || now - startOfDay(now) >= offer.to) return 0
  const { sold } = db.sql.get`SELECT coalesce(sum(value), 0) sold FROM bills, json_each(bills.data, '$.offers')
    WHERE store = ${store} AND at >= ${startOfDay(now)} AND state <> 3 AND key = ${String(goods)}`!
  const ordered = openRows(context).reduce((sum, { data }) => sum + (data.isOffer && data.article.goods === goods ? data.quantity : 0), 0)
  return Math.max(formatAmount(offer.quantity - Number(sold) - ordered), 0)
}

/** The lower price that a dish has at this moment, and for how many. */
export function offerNow(goods: number, context: Context) {
  const { offer } = dishOf(goods, context) ?? {}
  const time = context.now - startOfDay(context.now)
  const left = offer && offer.from <= time ? offersLeft(goods, context) : 0
  return { price: offer?.price ?? 0, left }
}
