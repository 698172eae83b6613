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
export function articlesOf({ id, goods_id, jg_name, jg_price, price = jg_price, point, saving, gn_number, goods, children }: ExchangeGoods): MallArticle[] {
  const { goo_code, goo_pinYin, goo_nick, goo_goodsOrService } = goods
  const own = { id, goods_id, goo_name: jg_name, goo_pinYin, goo_nick, goo_goodsOrService, price, point, saving, gn_number }
  if (!children?.length) return [{ ...own, spe_id: 0, goo_code }]
  return children.map((each) => ({
    ...own, spe_id: each.id, specificationName: each.sl_title, goo_code: each.sl_barCode,
    price: each.price ?? each.sl_sellingPrice, point: each.point ?? point, saving: each.saving ?? saving, gn_number: each.gn_number ?? gn_number,
  }))
}
