import * as rechargeMoney from '#store/rechargeMoney.ts'
import * as rechargePackages from '#store/rechargePackages.ts'
import { sell } from '../../checkout/sell.ts'
import { servePlain } from '../../http/plainRecords.ts'
import { nameKinds } from '../../ledger/kinds.ts'
import { isRunning, rechargeSale } from './recharge.ts'

sell('rechargeMoney', { name: '会员充值', prefix: 'CZ', sale: rechargeSale, needsMember: true, configured: true }, rechargeMoney.setData)
nameKinds({ instalment: { name: '充值分期赠送', prefix: 'FQ' } })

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
