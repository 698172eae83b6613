import { formatAmount } from '#shared/amount.ts'
import * as consumeOrder from '#store/consumeOrder.ts'
import type { Id } from '#store/operation.ts'
import { serve, type Context } from '../../http/serve.ts'
import type { Row } from '../../kit/database.ts'
import { list, text, whole } from '../../kit/input.ts'
import { allOf, lower } from '../../kit/lists.ts'
import { picture } from '../../kit/pictures.ts'
import { findRecord, recordsOf, type Stored } from '../../kit/records.ts'
import { refuse } from '../../kit/refuse.ts'
import { startOfDay } from '../../kit/times.ts'
import { articleOf } from '../goods/articles.ts'
import { openRows } from './orders.ts'

// Every article on sale is a dish, but for those that are sold by specification.

interface Group {
  id: number
  name: string
  /** Several of its options can be chosen. */
  multiple?: boolean
  options: { id: number; name: string; price?: number }[]
}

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

serve(consumeOrder.getFoodTypeData, (_, { db }) => {
  const types = db.sql.all`SELECT DISTINCT type FROM goods WHERE status = 1 AND specified = 0`.flatMap(({ type }) => findRecord(db, 'goodsType', type) ?? [])
  return types.toSorted((a, b) => Number(a.gt_sort) - Number(b.gt_sort) || b.id - a.id).map(({ id, gt_name }) => ({ id, gt_name }))
})

serve(consumeOrder.getOrderFoodList, ({ queryText, type }, context) => {
  const [matching, ...values] = allOf([
    ['status = 1 AND specified = 0'],
    ['instr(searched, ?)', lower(text(queryText, 50))],
    text(type) !== 'all' && whole(type) > 0 && ['type = ?', whole(type)],
  ])
  const dishes = new Map(recordsOf(context.db, 'dish', context.store).map((dish) => [dish.goods, dish]))
  return context.db.prepare(`SELECT * FROM goods WHERE ${matching} ORDER BY sort, id DESC`).all(...values).map((row: Row) => shown(row, dishes.get(row.id), context))
})

function shown(row: Row, dish: Stored<'dish'> | undefined, context: Context): consumeOrder.Dish {
  const { offer, options } = dish ?? {}
  const midnight = startOfDay(context.now)
  return {
    id: row.id, goo_name: row.name, goo_code: row.code, goo_listPrice: row.price / 100, goo_goodsOrService: row.kind, goo_size: options ? 1 : 0,
    coverImage: picture(context.db, JSON.parse(row.data).goo_cover_image),
    ...(offer && {
      fl_is_limit_time: 1, tld_discount_price: offer.price, tld_limit_quantity: offer.quantity,
      tld_time_start: midnight + offer.from, tld_time_end: midnight + offer.to, last_buy_quantity: offersLeft(row.id, context),
    }),
  }
}

serve(consumeOrder.getOrderFoodData, (id, context) => {
  const row: Row = context.db.sql.get`SELECT * FROM goods WHERE id = ${whole(id)} AND status = 1 AND specified = 0` ?? refuse('该菜品已下架')
  const dish = dishOf(row.id, context)
  const { options = [], attributes = [] } = dish ?? {}
  const first = (groups: Group[]) => Object.fromEntries(groups.map(({ id, multiple, options }) => [id, multiple ? [options[0]!.id] : options[0]!.id]))
  return {
    foodData: { ...shown(row, dish, context), foodAttributes: groupsOf(attributes, 0) },
    foodSpec: groupsOf(options, 1), selectedSpec: first(options), selectedAttributes: first(attributes),
  }
})

const groupsOf = (groups: Group[], fsm_required: 0 | 1): consumeOrder.OptionGroups => Object.fromEntries(groups.map(({ id, name, multiple, options }) => [id, {
  id, fsm_name: name, fsm_required, fsm_multiple: multiple ? 1 : 0,
  sonItem: Object.fromEntries(options.map(({ id, name, price = 0 }) => [id, { id, fss_name: name, fss_price: price }])),
}]))

/** What is ordered, with its options and their prices as they are now. */
export function orderedDish({ doc_food_id, selectedSpec, selectedAttributes }: consumeOrder.CartChange, context: Context) {
  const article = articleOf(context.db, whole(doc_food_id), 0) ?? refuse('该菜品不存在，或按规格销售')
  if (!article.isOnSale) refuse(`${article.name}已下架`)
  const dish = dishOf(article.goods, context)
  const options = chosenOf(dish?.options, selectedSpec, true)
  return {
    article, options, attributes: chosenOf(dish?.attributes, selectedAttributes),
    listPrice: dish?.options ? formatAmount(options.reduce((sum, { price }) => sum + price, 0)) : article.price,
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

/** How many are left today at the lower price, whatever the time: what has been paid for and what lies in carts at that price is not. */
function offersLeft(goods: number, context: Context) {
  const { db, store, now } = context
  const { offer } = dishOf(goods, context) ?? {}
  if (!offer) return 0
  const { sold } = db.sql.get`SELECT coalesce(sum(value), 0) sold FROM bills, json_each(bills.data, '$.offers')
    WHERE store = ${store} AND at >= ${startOfDay(now)} AND state <> 3 AND key = ${String(goods)}`!
  const ordered = openRows(context).reduce((sum, { data }) => sum + (data.isOffer && data.article.goods === goods ? data.quantity : 0), 0)
  return Math.max(formatAmount(offer.quantity - Number(sold) - ordered), 0)
}

/** The lower price that a dish has at this moment, and for how many. */
export function offerNow(goods: number, context: Context) {
  const { offer } = dishOf(goods, context) ?? {}
  const time = context.now - startOfDay(context.now)
  const left = offer && offer.from <= time && time < offer.to ? offersLeft(goods, context) : 0
  return { price: offer?.price ?? 0, left }
}
