/*
 * Sets up the opening of a card as a sale, with openingSale working out the price, and serves the
 * packages that can be chosen for it.
 */
import * as paidreg from '#store/paidreg.ts'
import { sell } from '../../checkout/sell.ts'
import { serveGiftRule } from '../cards/giftRules.ts'
import type { GiftIds } from '../cards/gifts.ts'
import { openingSale } from './openings.ts'

sell('paidreg', { sale: openingSale, kind: 'Paidreg', plugin: true, opensCard: true })

declare module '../../kit/records.ts' {
  interface Kinds {
    cardPackage: paidreg.CardOpeningPackage & GiftIds
  }
}

// The blank status is '1', the only one with which openingWith accepts a package.
serveGiftRule({
  kind: 'cardPackage',
  nameOf: ({ pp_name }) => pp_name, level: 'pp_member_level',
  list: paidreg.getList, all: paidreg.getListData, read: paidreg.getItemData, part: 'package', save: paidreg.setData, remove: paidreg.delAll,
  filters: { name: ['pp_name'], status: 'pp_status' },
  blank: { pp_status: '1' },
  needs: { pp_name: '请填写套餐名称' },
  numbers: ['pp_selling_price', 'pp_give_balance', 'pp_give_integral'],
})
