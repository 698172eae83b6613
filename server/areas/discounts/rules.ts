import * as fixedMoney from '#store/fixedMoney.ts'
import * as hyryx from '#store/hyryx.ts'
import * as integralSet from '#store/integralSet.ts'
import * as paidreg from '#store/paidreg.ts'
import * as rechargePackages from '#store/rechargePackages.ts'
import { servePlain } from '../../http/plainRecords.ts'
import { giftRecords } from '../cards/gifts.ts'
import { isRunning } from '../recharge/recharge.ts'

servePlain({
  kind: 'rechargePackage',
  list: rechargePackages.getData, all: rechargePackages.getAllData, read: rechargePackages.getItem, save: rechargePackages.setData,
  remove: rechargePackages.delData,
  search: ['rp_name'],
  filters: { packageStatus: 'rp_status' },
  order: 'rp_sort',
  on: ['rp_status', '1'],
  runs: isRunning,
  blank: { rp_status: '1', rp_sort: 0 },
  needs: { rp_name: '请填写套餐名称' },
  numbers: ['rp_sort', 'rp_money', 'rp_give_money', 'rp_give_points'],
})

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

servePlain({
  kind: 'discountRule',
  list: integralSet.getData, read: integralSet.getItem, save: integralSet.setData, remove: integralSet.delData,
  ownByStore: true,
  search: ['ic_name'],
  order: 'ic_sort',
  blank: { ic_sort: '0', ic_status: '1', ic_level: 'all', ic_level_id: 0, ic_birthday_sign: 'all' },
  needs: { ic_name: '请填写规则名称' },
  numbers: ['ic_sort', 'ic_discount_ratio', 'ic_integral_ratio'],
})

servePlain({
  kind: 'memberDayRule',
  list: hyryx.getRuleListData, all: hyryx.getHyryxRuleLists, read: hyryx.getRuleItemData, save: hyryx.setRuleData, remove: hyryx.delRuleAll,
  search: ['phr_name'],
  filters: { memberLevel: 'phr_level_id', ruleType: 'phr_type', ruleStatus: 'phr_status' },
  on: ['phr_status', '1'],
  blank: { phr_status: '1', phr_type: '1' },
  needs: { phr_name: '请填写规则名称' },
  numbers: ['phr_discount_proportion', 'phr_integral_multiple'],
})

servePlain({
  kind: 'fixedAmount',
  list: fixedMoney.getListData, read: fixedMoney.getItemData, save: fixedMoney.addData, remove: fixedMoney.delData,
  ownByStore: true,
  search: ['fm_parameter'],
  filters: { type: 'fm_type' },
  order: 'fm_order',
  blank: { fm_order: 0 },
  needs: { fm_parameter: '请填写金额' },
  numbers: ['fm_order', 'fm_parameter'],
})
