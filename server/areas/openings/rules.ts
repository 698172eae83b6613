import * as paidreg from '#store/paidreg.ts'
import { sell } from '../../checkout/sell.ts'
import { servePlain } from '../../http/plainRecords.ts'
import { serve } from '../../http/serve.ts'
import { giftRecords, type GiftIds } from '../cards/gifts.ts'
import { openingSale } from './openings.ts'

sell('paidreg', { sale: openingSale, kind: 'Paidreg', plugin: true })

declare module '../../kit/records.ts' {
  interface Kinds {
    cardPackage: paidreg.CardOpeningPackage & GiftIds
  }
}

const packages = servePlain({
  kind: 'cardPackage',
  list: paidreg.getList, all: paidreg.getListData, remove: paidreg.delAll,
  filters: { name: ['pp_name'], status: 'pp_status' },
  blank: { pp_status: '1', coupon: [], count: [], timing: [] },
  needs: { pp_name: '请填写套餐名称' },
  numbers: ['pp_selling_price', 'pp_give_balance', 'pp_give_integral'],
  show: (record, { db }) => giftRecords(db, record),
})

serve(paidreg.getItemData, (id, context) => {
  const { coupon, count, timing, ...item } = packages.read(id, context)
  return { package: item, coupon, count, timing }
})

serve(paidreg.setData, ({ couponData, countData, TimingData, ...fields }, context) =>
  packages.save({ ...fields, coupon: couponData, count: countData, timing: TimingData }, context))
