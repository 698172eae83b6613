/*
 * Keeps the carts of the two package scenes and registers their checkout. A cart row stores just a
 * package id and a number of sets. Prices, names and contents are looked up again through
 * pricePackages on each reading, so a changed offer shows at once. The scene name picks the cart,
 * the offer table and the sale, and has to match in all three.
 */
import { formatAmount, sumOf } from '#shared/amount.ts'
import * as addGroupCount from '#store/addGroupCount.ts'
import * as addGroupDuration from '#store/addGroupDuration.ts'
import type { Id } from '#store/operation.ts'
import { changeRow, customersCart, dropRows, putIn, rowsIn } from '../../checkout/carts.ts'
import { sell } from '../../checkout/sell.ts'
import { serve, type Context } from '../../http/serve.ts'
import { whole } from '../../kit/input.ts'
import { findRecord } from '../../kit/records.ts'
import { refuse } from '../../kit/refuse.ts'
import { offerOf, packageSale, pricePackages, type ChosenPackage, type PackageScene, type PricedPackage } from './packages.ts'

// packageSale reads the member's id without a test, so needsMember has to stay true in both
// registrations.
sell('addGroupCount', { sale: packageSale('addGroupCount'), needsMember: true, configured: true }, addGroupCount.addinvoice)
sell('addGroupDuration', { sale: packageSale('addGroupDuration'), needsMember: true, configured: true }, addGroupDuration.addinvoice)

const cartOf = (scene: PackageScene, member: unknown, context: Context) => customersCart(scene, context.ledger.member(member).id, context)
const rowsOf = (scene: PackageScene, member: unknown, context: Context) => rowsIn<ChosenPackage>(cartOf(scene, member, context), context)

function read(scene: PackageScene, member: unknown, context: Context) {
  const rows = pricePackages(scene, rowsOf(scene, member, context), context)
  const sum = (field: 'total' | 'amount') => sumOf(rows.map((row) => row[field]))
  // The names cross over here: a row's total is money and becomes totalAmount, while its amount is
  // uses or minutes and becomes total. Two sets of 5 uses at 398 give totalAmount 796 and total
  // 10.
  return { rows, totalAmount: sum('total'), total: sum('amount') }
}

/**
 * id is the cart row and package_id the package; checkout picks rows by the former.
 */
const common = ({ id, offer, name }: PricedPackage, member: Id) => ({ id, member_id: member, package_id: offer.id, package_name: name })

serve(addGroupCount.getListData, ({ mId }, context) => {
  const { rows, totalAmount, total } = read('addGroupCount', mId, context)
  const shown = rows.map((row) => {
    // The record must exist, because pricePackages kept this row only after finding it in the same
    // table.
    const rechargePackage = findRecord(context.db, 'countPackage', row.package)!
    return { ...common(row, mId), mrc_packageName: row.name, cpb_quantity: row.sets, rechargePackage, rechargeCount: rechargePackage.rechargeDetail ?? [] }
  })
  return { goodsData: shown, totalAmount, totalCount: total }
})

serve(addGroupDuration.getListData, ({ mId }, context) => {
  const { rows, totalAmount, total } = read('addGroupDuration', mId, context)
  const shown = rows.map((row) => {
    const rechargePackage = findRecord(context.db, 'timePackage', row.package)!
    // The stored price is for one unit and is multiplied by the line's duration: 0.5 for 60 goes
    // out as 30. The spread makes a new line, so the record found keeps its own value.
    const rechargeCount = (rechargePackage.detail ?? []).map((line) =>
      ({ ...line, tgd_subtotal_price: formatAmount(Number(line.tgd_subtotal_price) * Number(line.tgd_time_compute_duration)) }))
    return { ...common(row, mId), tpb_quantity: row.sets, rechargePackage, rechargeCount }
  })
  return { goodsData: shown, totalAmount, totalTimeCount: total }
})

/** The quantity is the new number of sets, also of a package that is in the cart already. */
const put = (scene: PackageScene) => ({ packageId, member_id, quantity }: { packageId: Id; member_id: Id; quantity: number }, context: Context) => {
  const offer = offerOf(scene, whole(packageId), context) ?? refuse('该套餐已停售')
  // Zero is refused and doesn't remove the package; that is left to delList.
  const chosen = { package: offer.id, sets: whole(quantity) || refuse('购买数量不得小于1') }
  // Looking for the row first keeps a package to one row, so choosing 1 and then 2 leaves 2 sets,
  // not 3.
  const row = rowsOf(scene, member_id, context).find(({ data }) => data.package === offer.id)
  if (row) changeRow(row.id, chosen, context)
  else putIn(cartOf(scene, member_id, context), chosen, context)
}
serve(addGroupCount.addShoppingCart, put('addGroupCount'))
serve(addGroupDuration.addShoppingCart, put('addGroupDuration'))

serve(addGroupCount.delList, ({ mId, id }, context) => {
  // This page sends the package's id, the one for minutes the cart row's. Both search the member's
  // own rows, so an id from another cart matches nothing.
  dropRows(rowsOf('addGroupCount', mId, context).filter(({ data }) => data.package === whole(id)).map((row) => row.id), context)
})

serve(addGroupDuration.delList, ({ mId, shoppingCarId }, context) => {
  dropRows(rowsOf('addGroupDuration', mId, context).filter(({ id }) => id === whole(shoppingCarId)).map(({ id }) => id), context)
})
