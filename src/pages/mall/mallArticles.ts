import { pickOne, pickSeveral } from '#blocks/pickers.ts'
import type { ExchangePrice } from '#store/jfExchange.ts'
import type { Id } from '#store/operation.ts'
import MallArticlePicker from './MallArticlePicker.vue'

/** Goods of the points mall, or one of their specifications. */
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

/** Of what is on sale in the points mall. */
export const pickMallArticle = () => pickOne<MallArticle>(MallArticlePicker)

/** At the prices of a member's level. */
export const pickMallArticles = (options: { level: Id; take: (rows: MallArticle[]) => unknown }) => pickSeveral<MallArticle>(MallArticlePicker, options)
