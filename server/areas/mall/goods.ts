/*
 * Keeps the goods of both malls: entries that link an article of the shop to a mall, with status,
 * limits and texts of their own. The managing calls are the same for each mall and work on its
 * record set in `entries`, which the counter uses for its list, too. The article itself is joined
 * in when an entry is shown and never saved with it. Member prices are stored apart, by mall and
 * article, and so have to be dropped together with an entry.
 */
import { getOnSale, malls, type MallGoods, type MallName } from '#store/mall.ts'
import { plainRecords } from '../../http/plainRecords.ts'
import { serve, type Context } from '../../http/serve.ts'
import { byIndex, text, whole } from '../../kit/input.ts'
import { findRecord, hasRecord, type Stored } from '../../kit/records.ts'
import { refuse } from '../../kit/refuse.ts'
import { yuan } from '../../ledger/amounts.ts'
import { goodsWith, shownGoods, specificationsOf } from '../goods/goods.ts'
import { dropPrices, memberPricesOf } from './prices.ts'

declare module '../../kit/records.ts' {
  interface Kinds {
    jfmallGoods: MallGoods
    wxmallGoods: MallGoods
  }
}

/** How many were sold in a mall, in all or to one member, on bills that stand. A package is on them with its parts. */
export function soldIn(mall: MallName, goods: number, { sql }: Context['db'], member: number | null = null) {
  // The inner query gives one number for each bill. A plain article adds up its lines. A package
  // is worked out from its parts: a part with quantity 600 at 200 for each package gives 600 × 100
  // / 200 = 300, thus 3 packages after `yuan`. `max` takes one part's result, as adding them up
  // would count the package once for each part. Lines of an article that was sold inside a package
  // do not count for the article. Without a member, `member` is compared with itself, and `IS`
  // keeps bills that have none.
  const { sold } = sql.get`SELECT total(sold) sold FROM (
    SELECT iif(package, max(quantity * 100 / package_quantity), total(quantity)) sold FROM lines JOIN documents ON documents.id = document
    WHERE goods IN (SELECT ${goods} UNION SELECT goods FROM package_parts WHERE package = ${goods}) AND iif(package, package, goods) = ${goods}
    AND kind = ${mall} AND state = 1 AND member IS coalesce(${member}, member) GROUP BY document)`!
  return yuan(sold)
}

const entriesOf = (mall: MallName) => plainRecords({
  kind: `${mall}Goods` as const,
  order: 'jg_sort',
  pictures: { jg_cover_image: 'coverImage', jg_loop_image: 'loopImage' },
  blank: {
    jg_tag: '4', jg_status: '1', jg_sort: 0, jg_fake_sell_number: 0, jg_total_limit_number: 0, jg_one_limit_number: 0, jg_if_free_haul: '2',
    jg_description: '', jg_content: '', jg_cover_image: '', jg_loop_image: [], jg_is_member_price: 1, jg_is_point_price: 2, jg_is_save_price: 2,
  },
  needs: { jg_name: '商城商品名称是必填的', goods_id: '请先保存商品信息' },
  numbers: ['jg_fake_sell_number', 'jg_total_limit_number', 'jg_one_limit_number'],
  lists: ['jg_loop_image'],
  show(entry, context) {
    // An entry can outlive its article. It is then shown with `goods` as null, but still with the
    // number sold.
    const row = goodsWith(context.db, entry.goods_id)
    return { goods: row ? shownGoods(row, context) : null, jg_sell_number: soldIn(mall, Number(entry.goods_id), context.db) }
  },
})

/**
 * Built once and shared, so that lists at the counter and in the management show an entry in the
 * same way.
 */
export const entries = { jfmall: entriesOf('jfmall'), wxmall: entriesOf('wxmall') }

/** An article is in a mall once. */
function checkNew(mall: MallName, goods: unknown, { db }: Context) {
  // Also refuses an article that does not exist, as its status is then undefined.
  if (goodsWith(db, goods)?.status !== 1) refuse('商品不存在或已下架')
  if (hasRecord(db, `${mall}Goods`, { goods_id: whole(goods) })) refuse('商品已存在')
}

/** An entry stays with its article, unless that is gone. */
function checkArticle(mall: MallName, entry: Stored<'jfmallGoods'> | undefined, goods: unknown, context: Context) {
  // Saving without `goods_id`, or with the same one, is no change of article. A different one is
  // refused while the old article exists; once that is gone, the new one has to pass the same
  // check as for a new entry.
  if (entry && (goods === undefined || Number(entry.goods_id) === whole(goods))) return
  if (entry && goodsWith(context.db, entry.goods_id)) refuse('已绑定的商品不能更换')
  checkNew(mall, goods, context)
}

// The status may be stored as a number or as a string, and SQLite does not treat the two as equal
// here, so both are listed.
serve(getOnSale, (query, context) => entries.wxmall.page(byIndex(query), { search: ['jg_name'] }, context, [`data ->> 'jg_status' IN (1, '1') AND data ->> 'goods_id' IN (SELECT id FROM goods WHERE status = 1)`]))

for (const mall of ['jfmall', 'wxmall'] as const) {
  const { goods } = malls[mall]
  const own = entries[mall]

  serve(goods.getManageLists, (query, context) => {
    const page = own.page(query, { status: 'jg_status', nameParams: ['jg_name'] }, context)
    return {
      ...page,
      list: page.list.map((entry) => {
        // Fetched once for the article and then asked for each specification. `price` has two
        // shapes: a list by specification if the article has sizes, otherwise the prices for
        // specification 0 alone.
        const prices = memberPricesOf(mall, Number(entry.goods_id), context)
        return {
          ...entry,
          goo_size: entry.goods?.goo_size ?? 0,
          gn_number: entry.goods?.gn_number,
          price: whole(entry.goods?.goo_size)
            ? specificationsOf(Number(entry.goods_id), context).map(({ id, sl_title, gn_number = 0 }) => ({ speName: sl_title, gn_number, priceLevl: prices(Number(id)) }))
            : prices(0),
        }
      }),
    }
  })

  serve(goods.getItem, own.read)
  // The field has this name for both malls; which one is searched depends on `mall`.
  serve(goods.verifyGoods, ({ jfmallGoodsId }, context) => checkNew(mall, jfmallGoodsId, context))

  // `goods` and `jg_sell_number` are worked out by `show` and come back with an edited entry. They
  // are taken out here, or stale copies would be stored.
  serve(goods.setData, ({ goods: _, jg_sell_number: __, freightGoods, ...sent }, context) => {
    const stored = whole(sent.id) ? own.find(sent.id, context) : undefined
    checkArticle(mall, stored, sent.goods_id, context)
    // Of the freight settings only the template's id is kept. An empty one passes, but one that is
    // named has to exist.
    const template = text(freightGoods?.fgb_template_id)
    if (template && !findRecord(context.db, 'freightTemplate', template)) refuse('运费模板不存在或已被删除')
    // Article and freight are passed on only if they were sent, so a call that just switches the
    // status does not overwrite them with blanks.
    return own.save({
      ...sent,
      ...(sent.goods_id !== undefined && { goods_id: whole(sent.goods_id) }),
      ...(freightGoods && { freightGoods: { fgb_template_id: template } }),
    }, context)
  })

  serve(goods.delData, (named, context) => {
    // Takes one entry or a list. All are looked up before the first is removed, because their
    // `goods_id` is needed afterwards to find the prices.
    for (const { id, goods_id } of [named].flat().map((id) => own.find(id, context))) {
      own.remove(id, context)
      dropPrices(mall, Number(goods_id), context)
    }
  })
}
