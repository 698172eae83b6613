/*
 * Answers the pages that keep the store's packages of uses and of minutes. Lists, reading and
 * removal follow from the descriptions handed to servePlain, while saving has operations of its
 * own, which first bring the sent fields into the shape of an Offer and check its lines. Faulty
 * lines thus refuse a package before it is saved. A package that a rule or a level still gives
 * can't be deleted.
 */
import * as goodsCount from '#store/goodsCount.ts'
import * as goodsTiming from '#store/goodsTiming.ts'
import { servePlain } from '../../http/plainRecords.ts'
import { serve, type Context } from '../../http/serve.ts'
import { records, whole } from '../../kit/input.ts'
import { refuse } from '../../kit/refuse.ts'
import { articleOf } from '../goods/articles.ts'
import { keptForGiver } from './gifts.ts'
import { countOffer, timeOffer, type Offer } from './offers.ts'
import { checkAmount } from './topUps.ts'
import { validityFault } from './validity.ts'

declare module '../../kit/records.ts' {
  interface Kinds {
    countPackage: goodsCount.CountPackage
    timePackage: goodsTiming.TimePackage
  }
}

const countPackages = servePlain({
  kind: 'countPackage',
  list: goodsCount.getData, all: goodsCount.getAllData, read: goodsCount.getItem, remove: [goodsCount.delData, goodsCount.delAll],
  filters: { text: ['grp_name'], mode: 'grp_status', grp_property: 'grp_property' },
  on: ['grp_status', '1'],
  pictures: { grp_coverImage: 'coverImage' },
  blank: { grp_status: '1', grp_property: 0, rechargeDetail: [] },
  needs: { grp_name: '请填写套餐名称', grp_packagePrice: '套餐售价是必填的' },
  numbers: ['grp_packagePrice'],
  wrong: (offer) => validityFault(offer.grp_timeType, offer.grp_startTime, offer.grp_endTime),
  // The word 'count' has to be the name of the list in GiftIds, as keptForGiver searches the
  // givers' data for paths such as $.count[0].
  kept: ({ id, grp_name }, { db }) => keptForGiver(db, 'count', id, grp_name),
})

serve(goodsCount.setData, ({ id, recPackageInfo, specNewsData }, context) => {
  checkLines(countOffer({ ...recPackageInfo, rechargeDetail: records(specNewsData) } as goodsCount.CountPackage), context)
  // The id stands after the spread, so it wins over one inside recPackageInfo.
  return countPackages.save({ ...recPackageInfo, id, rechargeDetail: specNewsData }, context)
})
// Saves the status directly, as setData would refuse a package sent without lines.
serve(goodsCount.setDataMode, ({ id, grp_status }, context) => countPackages.save({ id, grp_status }, context))

const timePackages = servePlain({
  kind: 'timePackage',
  list: goodsTiming.getListData, all: goodsTiming.getAllData, read: goodsTiming.getItemData, remove: goodsTiming.deleteAll,
  filters: { groupName: ['gtg_name'], groupStatus: 'gtg_status' },
  on: ['gtg_status', '1'],
  pictures: { gtg_cover_image: 'coverImage' },
  blank: { gtg_status: '1', detail: [] },
  needs: { gtg_name: '请填写套餐名称', gtg_selling_price: '套餐售价是必填的' },
  numbers: ['gtg_selling_price'],
  wrong: (offer) => validityFault(offer.gtg_time_type, offer.gtg_time_start, offer.gtg_time_end),
  kept: ({ id, gtg_name }, { db }) => keptForGiver(db, 'timing', id, gtg_name),
})

// A new status comes without the lines.
serve(goodsTiming.setData, ({ detailData, ...fields }, context) => {
  // Lines are checked when they are sent or when the package is new. An empty list counts as sent
  // and is refused; a known package that sends just its status passes.
  if (detailData || !whole(fields.id)) {
    checkLines(timeOffer({ ...fields, detail: records(detailData) } as goodsTiming.TimePackage), context)
  }
  return timePackages.save({ ...fields, detail: detailData }, context)
})

/**
 * Works on the common shape, so one check does for both kinds; for minutes the limit is undefined.
 */
function checkLines({ lines }: Offer, { db }: Context) {
  if (!lines.length) refuse('请选择商品！')
  for (const { unit, goods, specification, name, amount, limit } of lines) {
    if (!articleOf(db, whole(goods), whole(specification))) refuse(`${name}不存在，或没有选择规格`)
    checkAmount(unit, name, whole(amount), limit)
  }
}
