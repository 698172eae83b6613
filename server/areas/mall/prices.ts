/*
 * Keeps what members of each level pay for goods in a mall, and answers which price applies.
 * Prices stand in mall_prices, one row for each mall, goods, specification, level and kind, and a
 * row exists only where a price was set. priceIn turns them into the price of an order, falling
 * back to the article's own price, while setPrice replaces or clears single rows. The loop at the
 * end serves the same four operations for every kind in both malls, and the writing ones first
 * check that the goods are still offered.
 */
import { isMallPrice } from '#shared/mallPrices.ts'
import { malls, priceKinds, type MallGoods, type MallName, type PriceKind } from '#store/mall.ts'
import type { Id } from '#store/operation.ts'
import { serve, type Context } from '../../http/serve.ts'
import type { Row } from '../../kit/database.ts'
import { text, whole } from '../../kit/input.ts'
import { findRecord, hasRecord, recordsOf } from '../../kit/records.ts'
import { refuse } from '../../kit/refuse.ts'
import { setting } from '../../kit/settings.ts'
import { hundredths } from '../../ledger/amounts.ts'
import { articleOf, type Article } from '../goods/articles.ts'
import { specificationsOf } from '../goods/goods.ts'

/**
 * The sorting decides the order of levels in the lists and of the cells within each specification.
 */
const levels = ({ db }: Context) => recordsOf(db, 'memberLevel', 0, {}, 'mcl_sort')

/**
 * Prices are stored in hundredths; dividing by 100.0 instead of 100 keeps the fraction, so 450 is
 * read as 4.5 and not as 4. Rows of all levels and kinds come back, and the callers filter them.
 */
const pricesOf = (mall: MallName, goods: number, { db }: Pick<Context, 'db'>): Row[] =>
  db.sql.all`SELECT id, specification, level, kind, price / 100.0 price FROM mall_prices WHERE mall = ${mall} AND goods = ${goods}`

/** What one costs in a mall, in money, points and stored value together. */
export interface MallPrice {
  money: number
  points: number
  saving: number
}

/** What a member of a level pays for an article in a mall. Where nothing is set for her, she pays what the shop asks. */
export function priceIn(mall: MallName, entry: MallGoods, { goods, specification, price }: Article, level: number, context: Pick<Context, 'db'>): MallPrice {
  // Specifications must match exactly: a price set for specification 0 doesn't serve the others.
  const own = pricesOf(mall, goods, context).filter((each) => each.specification === specification && each.level === level)
  // A set price counts only while the entry has its kind switched on. With an article at 6 and a
  // member price of 4.5, she pays 4.5 when it is on and 6 when it is off. A set price of 0 holds,
  // since only a missing one gives way to the fallback.
  const priced = (kind: PriceKind, otherwise: number) =>
    Number(entry[priceKinds[kind].isOn]) === 1 ? own.find((each) => each.kind === kind)?.price ?? otherwise : otherwise
  // Without a price of their own, points and stored value cost nothing, while money falls back to
  // the article's price.
  return { money: priced('member', price), points: priced('point', 0), saving: priced('saving', 0) }
}

/** The member prices of goods by level, for each specification. */
export function memberPricesOf(mall: MallName, goods: number, context: Context) {
  // Read once, so that the returned function can be called for many specifications without asking
  // for the prices again.
  const own = pricesOf(mall, goods, context).filter(({ kind }) => kind === 'member')
  return (specification: number) => levels(context).flatMap(({ id, mcl_level_name }) => {
    const set = own.find((each) => each.level === id && each.specification === specification)
    // Levels without a price of their own are left out, not listed with the article's price.
    return set ? [{ level: mcl_level_name, jmp_price: set.price as number }] : []
  })
}

/**
 * Clears all kinds, levels and specifications of the goods in this mall; the other mall keeps its
 * prices.
 */
export const dropPrices = (mall: MallName, goods: number, { db }: Context) => void db.sql.run`DELETE FROM mall_prices WHERE mall = ${mall} AND goods = ${goods}`

/** An emptied price is none. */
function setPrice({ mall, goods, specification, level, kind, price }: Record<'mall' | 'kind', string> & Record<'goods' | 'specification' | 'level', number> & { price: string }, { db }: Context) {
  // Deleting first makes this serve for setting, changing and emptying alike, and keeps a second
  // row for the same combination from arising. A changed price gets a new row.
  db.sql.run`DELETE FROM mall_prices WHERE mall = ${mall} AND goods = ${goods} AND specification = ${specification} AND level = ${level} AND kind = ${kind}`
  // The price is still text here, so '0' counts as written and is stored, while '' leaves nothing
  // behind.
  if (price) {
    db.sql.run`INSERT INTO mall_prices (mall, goods, specification, level, kind, price)
      VALUES (${mall}, ${goods}, ${specification}, ${level}, ${kind}, ${hundredths(Number(price))})`
  }
}

/** What the store calls what is asked for. */
const wordOf = (kind: PriceKind, { db, store }: Context) =>
  ({ member: '价格', point: setting(db, store, 'consume_base_integralUnit'), saving: '金额' })[kind]

for (const mall of ['jfmall', 'wxmall'] as const) {
  /** Deleted goods would come back with a price that was typed too late. */
  const checkOffered = (goods_id: number, { db }: Context) => hasRecord(db, `${mall}Goods`, { goods_id }) || refuse('商品已从商城删除')

  for (const kind of ['member', 'point', 'saving'] as const) {
    const { getLevelList, getList, setData, setAll } = malls[mall].prices[kind]
    // The names under which this kind is sent and shown: for member prices the field is jmp_price,
    // for points jpp_price.
    const { price: field, entry } = priceKinds[kind]
    const pricesFor = (goods: Id, context: Context) => pricesOf(mall, whole(goods), context).filter((each) => each.kind === kind)

    // An empty price passes, because it clears the one that was set. Anything else must suit the
    // kind, and the refusal names it in the store's own word.
    const checked = (written: unknown, context: Context) => {
      const price = text(written, 20)
      return !price || isMallPrice(kind, price) ? price : refuse(`请输入正确的${wordOf(kind, context)}`)
    }

    serve(getLevelList, ({ goods_id }, context) => {
      // This list is for the article without specifications; prices of single specifications are
      // shown by getList.
      const own = pricesFor(goods_id, context).filter(({ specification }) => !specification)
      // An article that can't be found shows as 0 instead of failing.
      const { price = 0 } = articleOf(context.db, whole(goods_id), 0) ?? {}
      return levels(context).map(({ id, mcl_level_name }) => {
        const set = own.find(({ level }) => level === id)
        return { id, mcl_level_name, goo_price: price, [entry]: { id: set?.id ?? 0, [field]: set?.price } }
      })
    })

    serve(getList, ({ goods_id }, context) => {
      const own = pricesFor(goods_id, context)
      const offered = levels(context)
      const rows = specificationsOf(whole(goods_id), context)
      return {
        list: rows.map(({ id, sl_title }) => ({ spe_id: id, spe: sl_title })),
        level: offered.map(({ id, mcl_level_name }) => ({ id, mcl_level_name })),
        columnDefData: rows.flatMap(({ id: spe_id, sl_sellingPrice }) => offered.map(({ id, mcl_level_name }) => ({
          spe_id, id, mcl_level_name, sl_sellingPrice, value: own.find((each) => each.level === id && each.specification === spe_id)?.price,
        }))),
      }
    })

    serve(setData, ({ goods_id, level_id, spe_id, [field]: written }, context) => {
      const [goods, level, specification] = [goods_id, level_id, spe_id].map(whole) as [number, number, number]
      checkOffered(goods, context)
      // Specification or level may have gone since the page was opened; a price for them would
      // belong to nothing.
      if (!articleOf(context.db, goods, specification) || !findRecord(context.db, 'memberLevel', level)) refuse('商品或会员级别已变化，请刷新后再试')
      setPrice({ mall, goods, specification, level, kind, price: checked(written, context) }, context)
    })

    serve(setAll, ({ goods_id, level_id, [field]: written }, context) => {
      const goods = whole(goods_id)
      checkOffered(goods, context)
      const level = findRecord(context.db, 'memberLevel', level_id) ?? refuse('请选择会员等级')
      // Checked once before the loop, so a wrong price is refused before any specification has
      // been changed.
      const price = checked(written, context)
      for (const { id } of specificationsOf(goods, context)) {
        setPrice({ mall, goods, specification: Number(id), level: level.id, kind, price }, context)
      }
    })
  }
}
