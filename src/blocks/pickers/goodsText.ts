/*
 * Turns one goods row into the heading, price and lines of an entry to choose from; the price is
 * `false` unless it is above zero.
 */
import type { Goods } from '#store/goodsManage.ts'
import { formatAmount } from '#shared/amount.ts'
import { goodsName, stockOf } from '../goods.ts'
import type { RecordText } from '../list/RecordLines.vue'
import { showMoney } from '../units.ts'

/**
 * Only name, kind and price are required, so rows without the other fields fit, too.
 */
type Offered = Pick<Goods, 'goo_name' | 'goo_goodsOrService' | 'goo_price'> &
  Partial<Pick<Goods, 'goo_code' | 'goo_pinYin' | 'goo_nick' | 'gn_number'>> & { specificationName?: string }

/** What tells goods apart in a list to choose from. */
export const goodsText = (goods: Offered, category?: string): RecordText => ({
  heading: goodsName(goods.goo_name, goods.specificationName),
  figure: formatAmount(goods.goo_price) > 0 && showMoney(goods.goo_price),
  lines: [['库存 ', stockOf(goods)], ['', goods.goo_code]],
  more: [['', category], ['', goods.goo_pinYin], ['', goods.goo_nick]],
})
