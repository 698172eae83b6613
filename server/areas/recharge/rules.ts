/*
 * Connects recharging to the rest of the shop: it registers the sale with the checkout, keeps the
 * packages as plain records with filters and checks, and serves those that can be bought now.
 */
import * as rechargeMoney from '#store/rechargeMoney.ts'
import * as rechargePackages from '#store/rechargePackages.ts'
import { sell } from '../../checkout/sell.ts'
import { servePlain } from '../../http/plainRecords.ts'
import { serve } from '../../http/serve.ts'
import { whole } from '../../kit/input.ts'
import { postingsOf } from './postings.ts'
import { isRunning, mostInstalments, rechargeSale } from './recharge.ts'

sell('rechargeMoney', { sale: rechargeSale, needsMember: true, configured: true }, rechargeMoney.setData)

declare module '../../kit/records.ts' {
  interface Kinds {
    rechargePackage: rechargePackages.RechargePackage
  }
}

/**
 * The status may be stored as a number or as text, so the filter names both; a wanted status other
 * than 1 finds everything that isn't active.
 */
const packages = servePlain({
  kind: 'rechargePackage',
  list: rechargePackages.getData, read: rechargePackages.getItem, save: rechargePackages.setData,
  remove: rechargePackages.delData,
  filters: { packageName: ['rp_name'], packageStatus: (wanted, column) => [`${column('rp_status')} ${whole(wanted) === 1 ? '' : 'NOT'} IN (1, '1')`] },
  order: 'rp_sort',
  blank: { rp_status: '1', rp_sort: 0 },
  needs: { rp_name: '请填写套餐名称' },
  numbers: ['rp_sort', 'rp_money', 'rp_give_money', 'rp_give_points', 'rp_return_give_money_phase', 'rp_return_give_points_phase'],
  // The negated comparison also refuses times that aren't numbers, and equal ones. 1000
  // instalments pass, 1001 don't.
  wrong: ({ rp_start_time: start, rp_end_time: end, rp_return_give_money_phase: money, rp_return_give_points_phase: points }) =>
    !(Number(start) < Number(end)) && '结束时间必须晚于开始时间'
    || Math.max(Number(money ?? 0), Number(points ?? 0)) > mostInstalments && `分期上账最多${mostInstalments}期`,
})

// Status and time are tested as in rechargeSale, so a package listed here isn't refused there at
// the same moment.
serve(rechargePackages.getAllData, (_, context) =>
  packages.all({}, {}, context).filter((offer) => String(offer.rp_status) === '1' && isRunning(offer, context.now)))

serve(rechargePackages.getList, postingsOf)
