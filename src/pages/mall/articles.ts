import type { ExchangeGoods, ExchangePrice } from '#store/jfExchange.ts'
import type { Id } from '#store/operation.ts'

/** Goods of the points mall, or one of their specifications, at what the member pays. */
export interface MallArticle extends ExchangePrice {
  /** The mall's goods; the same for all of their specifications. */
  id: Id
  /** The shop's goods. */
  goods_id: Id
  /** 0 for goods without specifications. */
  spe_id: Id
  goo_name: string
  specificationName?: string
  goo_code?: string
  goo_pinYin?: string
  goo_nick?: string
  goo_goodsOrService: Id
  gn_number?: number | string
}

/** A row for each specification, or one for goods without any. */
export function articlesOf({ id, goods_id, jg_name, goods, children, ...own }: ExchangeGoods): MallArticle[] {
  const { goo_code, goo_pinYin, goo_nick, goo_goodsOrService } = goods
  const common = { id, goods_id, goo_name: jg_name, goo_pinYin, goo_nick, goo_goodsOrService }
  if (!children.length) return [{ ...common, ...own, spe_id: 0, goo_code }]
  return children.map(({ id: spe_id, sl_title, sl_barCode, gn_number, price, point, saving }) =>
    ({ ...common, spe_id, specificationName: sl_title, goo_code: sl_barCode, gn_number, price, point, saving }))
}
