import * as paidreg from '#store/paidreg.ts'
import { sell } from '../../checkout/sell.ts'
import { servePlain } from '../../http/plainRecords.ts'
import { giftRecords } from '../cards/gifts.ts'
import { openingSale } from './openings.ts'

sell('paidreg', { name: '开卡营销', prefix: 'KK', sale: openingSale, kind: 'Paidreg', plugin: true })

servePlain({
  kind: 'cardPackage',
  list: paidreg.getList, all: paidreg.getListData, read: paidreg.getItemData, save: paidreg.setData, remove: paidreg.delAll,
  search: ['pp_name'],
  filters: { status: 'pp_status' },
  blank: { pp_status: '1', coupon: [], count: [], timing: [] },
  needs: { pp_name: '请填写套餐名称' },
  numbers: ['pp_selling_price', 'pp_give_balance', 'pp_give_integral'],
  take: ({ couponData, countData, TimingData, ...fields }) =>
    ({ ...fields, ...(couponData && { coupon: couponData }), ...(countData && { count: countData }), ...(TimingData && { timing: TimingData }) }),
  show: (record, { db }) => giftRecords(db, record),
  shape: ({ coupon, count, timing, ...item }) => ({ package: item, coupon, count, timing }),
})
