import * as rechargeMoney from '#store/rechargeMoney.ts'
import * as rechargePackages from '#store/rechargePackages.ts'
import { sell } from '../../checkout/sell.ts'
import { servePlain } from '../../http/plainRecords.ts'
import { whole } from '../../kit/input.ts'
import { serve } from '../../http/serve.ts'
import { nameKinds } from '../../ledger/kinds.ts'
import { isRunning, rechargeSale } from './recharge.ts'

sell('rechargeMoney', { name: '会员充值', prefix: 'CZ', sale: rechargeSale, needsMember: true, configured: true }, rechargeMoney.setData)
nameKinds({ instalment: { name: '充值分期赠送', prefix: 'FQ' } })

declare module '../../kit/records.ts' {
  interface Kinds {
    rechargePackage: rechargePackages.RechargePackage
  }
}

const packages = servePlain({
  kind: 'rechargePackage',
  list: rechargePackages.getData, read: rechargePackages.getItem, save: rechargePackages.setData,
  remove: rechargePackages.delData,
  filters: { packageName: ['rp_name'], packageStatus: (wanted, column) => [`${column('rp_status')} ${whole(wanted) === 1 ? '' : 'NOT'} IN (1, '1')`] },
  order: 'rp_sort',
  blank: { rp_status: '1', rp_sort: 0 },
  needs: { rp_name: '请填写套餐名称' },
  numbers: ['rp_sort', 'rp_money', 'rp_give_money', 'rp_give_points'],
})

serve(rechargePackages.getAllData, (_, context) =>
  packages.all({}, {}, context).filter((offer) => String(offer.rp_status) === '1' && isRunning(offer, context.now)))
