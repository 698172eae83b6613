/*
 * Tells the shared mall pages which store and which page names belong to the mall they are
 * showing. A page picks its entry by the mall's name and needs no cases of its own. `limitsOf`
 * turns purchase limits into facts, where a limit that is 0, missing or no number becomes an empty
 * value.
 */
import type { Fact } from '#blocks/Facts.vue'
import { malls, type MallGoods, type MallName } from '#store/mall.ts'

/** What the pages of a mall need to know of theirs. */
export interface MallPages {
  mall: (typeof malls)[MallName]
  goodsId: 'jfmallGoodsId' | 'wxmallGoodsId'
  pages: Record<'goods' | 'goodsEditor' | 'memberPrice' | 'pointPrice' | 'savingPrice' | 'orders' | 'adverts' | 'advertEditor', string>
}

/**
 * The `Record` type demands an entry for each `MallName`, so a new mall in the store does not
 * compile until its pages are named here.
 */
export const mallPages: Record<MallName, MallPages> = {
  jfmall: {
    mall: malls.jfmall,
    goodsId: 'jfmallGoodsId',
    pages: {
      goods: 'jfmallGoods', goodsEditor: 'jfmallGoodsEdit', memberPrice: 'jfmallMemberPrice', pointPrice: 'jfmallPointPrice', savingPrice: 'JfmallSavePrice',
      orders: 'jforder', adverts: 'jfmallAd', advertEditor: 'addJfmallAdData',
    },
  },
  wxmall: {
    mall: malls.wxmall,
    goodsId: 'wxmallGoodsId',
    pages: {
      goods: 'wxmallGoods', goodsEditor: 'wxmallGoodsEdit', memberPrice: 'wxmallMemberPrice', pointPrice: 'wxmallPointPrice', savingPrice: 'wxmallSavePrice',
      orders: 'wxorder', adverts: 'wxmallAd', advertEditor: 'addwxmallAdData',
    },
  },
}

/** How many may be bought, where that is limited. */
export const limitsOf = ({ jg_total_limit_number, jg_one_limit_number }: Partial<MallGoods>): Fact[] =>
  [['总限购：', Number(jg_total_limit_number) || ''], ['单人限购：', Number(jg_one_limit_number) || '']]
