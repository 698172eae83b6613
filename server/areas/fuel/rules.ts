/*
 * Connects guns to the checkout and to the pages: fuelSale prices a sale, releaseGun clears the
 * gun once it is booked, and og_entry, raised here at each save, tells them which filling is
 * meant.
 */
import * as serviceOilconsume from '#store/serviceOilconsume.ts'
import { sell } from '../../checkout/sell.ts'
import { servePlain } from '../../http/plainRecords.ts'
import { serve } from '../../http/serve.ts'
import { whole } from '../../kit/input.ts'
import { fuelPrice, fuelSale, gunWith, releaseGun } from './fuel.ts'

sell('oilConsume', { sale: fuelSale, booked: releaseGun }, serviceOilconsume.quickSetData)

declare module '../../kit/records.ts' {
  interface Kinds {
    oilGun: serviceOilconsume.OilGun & {
      og_sort?: number | string
      /** Grows with each amount that is entered: two customers may fill up for the same. */
      og_entry?: number
    }
    oilProduct: { op_name: string; owk_price: number | string; memberPrice?: OwnPrice; vehiclePrice?: OwnPrice }
    oilVehicle: { plate: string }
  }
}

/**
 * fuelPrice lays these over the uniform price, so a field left out keeps its default.
 */
type OwnPrice = Pick<serviceOilconsume.OilPrice, 'nowPriceTpe' | 'sellingPrice' | 'pointRebate'>

const guns = servePlain({
  kind: 'oilGun',
  all: serviceOilconsume.getOilGun,
  ownByStore: true,
  order: 'og_sort',
  blank: { og_sort: 0, og_currentMoney: 0, og_currentStatus: 0 },
  needs: { og_name: '请填写油枪名称' },
  numbers: ['og_currentMoney'],
})

serve(serviceOilconsume.setData, (gun, context) => {
  // The count is taken from the stored gun and set after the spread, so one sent by the page has
  // no effect. A new gun starts at 1.
  const { og_entry = 0 } = gun.id ? guns.find(gun.id, context) : {}
  return guns.save({ ...gun, og_entry: og_entry + 1 }, context)
})

serve(serviceOilconsume.getGundata, ({ id, member_id }, context) => {
  // A guest is 0 and skips the ledger.
  const member = whole(member_id)
  return fuelPrice(gunWith(id, context), member && context.ledger.member(member).id, context)
})
