/*
 * Runs goods of the points mall through `articlesOf` and reads the result as one line of text, so
 * that name, price and stock are checked together. The cases differ in which values the goods or
 * the specification bring themselves and which they take from elsewhere.
 */
import { expect, test } from 'vitest'
import type { ExchangeGoods } from '#store/jfExchange.ts'
import { articlesOf } from './articles.ts'
import { priceText } from './prices.ts'

const tea: ExchangeGoods = { id: 7, goods_id: 3, jg_name: '龙井', jg_price: 168, point: 900, saving: 0, gn_number: 40, goods: { goo_code: '691', goo_goodsOrService: 1 } }
const small = { id: 11, goods_id: 3, sl_title: '50克', sl_sellingPrice: 88, sl_barCode: '6911' }

// A specification's shop price of 88 wins over the goods' 168, as only its own `price` comes
// before it. A price of 0 is kept and not replaced, because `??` falls back on null and undefined
// alone.
test.each<[string, Partial<ExchangeGoods>, string]>([
  ['goods without specifications', {}, '龙井 ¥168 + 900积分 40'],
  ['goods at a price of their own', { price: 60, children: [] }, '龙井 ¥60 + 900积分 40'],
  ['goods for points alone', { price: 0 }, '龙井 900积分 40'],
  ['a specification', { price: 168, children: [small] }, '龙井 50克 ¥88 + 900积分 40'],
  ['a specification with prices of its own', { children: [{ ...small, price: 0, point: 500, saving: 5, gn_number: 2 }] }, '龙井 50克 500积分 + 5储值 2'],
])('%s can be exchanged', (_, told, shown) => {
  const [article] = articlesOf({ ...tea, ...told })
  const { goo_name, specificationName, gn_number } = article!
  expect([goo_name, specificationName, priceText(article!), gn_number].filter(Boolean).join(' ')).toBe(shown)
})
