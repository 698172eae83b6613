import { formatAmount } from '#shared/amount.ts'
import { priceFuel } from '#shared/fuel.ts'
import type { OilGun, OilPrice } from '#store/serviceOilconsume.ts'
import { patience, type Paying } from '../../checkout/holds.ts'
import type { Sold } from '../../checkout/scenes.ts'
import type { Context } from '../../http/serve.ts'
import { whole } from '../../kit/input.ts'
import { changeRecord, findRecord, recordsOf, type Fields, type Stored } from '../../kit/records.ts'
import { refuse } from '../../kit/refuse.ts'
import type { LedgerMember } from '../../ledger/ledger.ts'

export const gunWith = (id: unknown, { db, store }: Context) => findRecord(db, 'oilGun', whole(id), store) || refuse('油枪不存在')

/** What a gun's fuel costs a guest (0), a member (1) or a special vehicle (2). A product may have prices of its own for the latter two. */
export function fuelPrice(gun: OilGun, member: number, { db, store }: Context): OilPrice & { oilProduct: Stored<'oilProduct'> } {
  const oilProduct = findRecord(db, 'oilProduct', gun.oil_id) ?? refuse('该油枪没有设置油品')
  const { owk_price, memberPrice, vehiclePrice } = oilProduct
  const plate = member ? db.sql.get`SELECT data ->> 'mem_license_plate' plate FROM members WHERE id = ${member}`?.plate : undefined
  const isSpecial = Boolean(plate) && recordsOf(db, 'oilVehicle', store, { plate: String(plate) }).length > 0
  const own = isSpecial ? vehiclePrice ?? memberPrice : member ? memberPrice : undefined
  return {
    oilProduct, owk_price, consumeClass: isSpecial ? 2 : member ? 1 : 0,
    nowPriceTpe: 1, sellingPrice: owk_price, pointRebate: 0, ...own,
  }
}

/** The pump's amount is the one that was entered for the gun, once for each car. Whoever pays anew has hers, though the next customer has filled up since. */
export function fuelSale({ hiddenOilGun, handleMoneyCount }: Fields, context: Paying, member?: LedgerMember): Sold {
  const gun = gunWith(hiddenOilGun, context)
  const pumped = formatAmount(handleMoneyCount)
  const filled = `gun ${gun.id} ${pumped}`
  const held = heldEntry(filled, context)
  if (!held && (!pumped || pumped !== formatAmount(gun.og_currentMoney))) refuse('机显金额已变化，请核对后重新计价')
  const { og_entry: entry = 0 } = held ?? gun
  const price = fuelPrice(gun, member?.id ?? 0, context)
  if (!formatAmount(price.owk_price)) refuse('这种油品还没有统一售价')
  const { uniform, litres, discount, payable, pointRatio } = priceFuel(pumped, price)
  return {
    due: payable,
    once: `${filled} ${entry}`,
    data: { entry },
    pointRatio,
    lines: [{
      // Among the goods, its number is that of something else.
      goods: -price.oilProduct.id, name: price.oilProduct.op_name, specificationName: gun.og_name, quantity: litres,
      listPrice: uniform, price: discount ? formatAmount(payable / litres) : uniform, total: payable, note: `机显${pumped}，优惠${discount}`,
    }],
  }
}

const heldEntry = (filled: string, { db, now, sale = 0 }: Paying) => db.sql.get`SELECT data ->> '$.booking.data.entry' og_entry
  FROM snapshots WHERE id = ${sale} AND at > ${now - patience} AND data ->> '$.once' LIKE ${`${filled} %`}` as { og_entry: number } | undefined

/** The next customer begins at nothing, unless her amount has been entered already. */
export function releaseGun({ hiddenOilGun }: Fields, { db }: Context, { entry }: Fields) {
  const gun = findRecord(db, 'oilGun', hiddenOilGun)
  if (gun && (gun.og_entry ?? 0) === entry) changeRecord(db, 'oilGun', { id: gun.id, og_currentMoney: 0, og_currentStatus: 0 })
}
