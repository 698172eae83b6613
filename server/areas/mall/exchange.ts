import type { MallGoods } from '#store/mall.ts'
import * as jfExchange from '#store/jfExchange.ts'
import { serve, type Context } from '../../http/serve.ts'
import { whole } from '../../kit/input.ts'
import type { Condition } from '../../kit/lists.ts'
import { articleOf } from '../goods/articles.ts'
import { withText } from '../goods/goods.ts'
import { entries } from './goods.ts'
import { priceIn } from './prices.ts'

/** On sale in the mall and in the shop, and not without the specifications that it is sold by. */
const offered: Condition = [`CAST(data ->> 'jg_status' AS INTEGER) = 1 AND CAST(data ->> 'goods_id' AS INTEGER) IN (
  SELECT id FROM goods WHERE status = 1 AND (specified = 0 OR id IN (SELECT goods FROM specifications)))`]

/** What a member of a level pays for one. */
function priceOf(entry: MallGoods, specification: number, level: number, { db }: Context): jfExchange.ExchangePrice {
  const { money, points, saving } = priceIn('jfmall', entry, articleOf(db, Number(entry.goods_id), specification)!, level, { db })
  return { price: money, point: points, saving }
}

function exchangeGoods(entry: MallGoods, level: number, context: Context): jfExchange.ExchangeGoods {
  const { id, goods_id, jg_name, jg_price } = entry
  const goods = entry.goods!
  const children = (goods.children ?? []).map((each) => ({ ...each, ...priceOf(entry, Number(each.id), level, context) }))
  const { price, point, saving } = children[0] ?? priceOf(entry, 0, level, context)
  return { id, goods_id, jg_name, jg_price, goods, children, gn_number: goods.gn_number!, price, point, saving }
}

serve(jfExchange.getGoodsList, (query, context) => {
  const { list, page } = entries.jfmall.page(query, {
    level_id: false, type: false,
    search: (wanted, column) => {
      const [matching, ...values] = withText(wanted) as [string, ...string[]]
      return [`(instr(lower(${column('jg_name')}), ?) OR ${column('goods_id')} IN (SELECT id FROM goods WHERE ${matching}))`, values[0]!, ...values]
    },
  }, context, offered)
  return { list: list.map((entry) => exchangeGoods(entry, whole(query.level_id), context)), page }
})
