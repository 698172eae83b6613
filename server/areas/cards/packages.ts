/*
 * Prices the packages in a cart and turns them into cards when they are paid for. The cart page
 * and packageSale both go through pricePackages, so they reckon alike from the current offer. At
 * checkout the rows to pay are picked and priced, their contents compared with what the page
 * showed, and the cards made and checked for their end before the sale is returned.
 */
import { formatAmount, sumOf } from '#shared/amount.ts'
import { customersCart, idsOf, rowsToPay, type CartRow } from '../../checkout/carts.ts'
import type { Sold } from '../../checkout/scenes.ts'
import type { Context } from '../../http/serve.ts'
import type { Database } from '../../kit/database.ts'
import { findRecord, type Fields } from '../../kit/records.ts'
import { refuse } from '../../kit/refuse.ts'
import { sharesOf, totalOf } from '../../ledger/amounts.ts'
import type { LedgerMember } from '../../ledger/ledger.ts'
import { cardsIn, countOffer, timeOffer, type Offer } from './offers.ts'

/** A package in the cart, and how many of it. */
export interface ChosenPackage {
  package: number
  sets: number
}

export interface PricedPackage extends ChosenPackage {
  /**
   * The cart row's id, not the package's.
   */
  id: number
  offer: Offer
  name: string
  /** Of one set. */
  price: number
  total: number
  /** Uses or minutes of all sets. */
  amount: number
}

/**
 * PackageScene is derived from these keys, so a new scene starts with an entry here.
 */
const offers = {
  addGroupCount(db: Database, id: unknown) {
    const found = findRecord(db, 'countPackage', id)
    return found && countOffer(found)
  },
  addGroupDuration(db: Database, id: unknown) {
    const found = findRecord(db, 'timePackage', id)
    return found && timeOffer(found)
  },
}

export type PackageScene = keyof typeof offers

export function offerOf(scene: PackageScene, id: unknown, { db }: Context) {
  const offer = offers[scene](db, id)
  // Compared as text, so a status of 1 passes as a number or as a string.
  return offer && String(offer.status) === '1' ? offer : undefined
}

/** Packages that are no longer sold are left out. */
export function pricePackages(scene: PackageScene, rows: CartRow<ChosenPackage>[], context: Context): PricedPackage[] {
  return rows.flatMap(({ id, data }) => {
    const offer = offerOf(scene, data.package, context)
    if (!offer) return []
    // Formatted before it is multiplied, so the total follows from the price shown: 398 for one
    // set, 796 for two.
    const price = formatAmount(offer.price)
    return [{ ...data, id, offer, name: offer.name, price, total: formatAmount(price * data.sets), amount: sumOf(offer.lines.map((line) => line.amount)) * data.sets }]
  })
}

export const packageSale = (scene: PackageScene) => ({ rechargeBufferData, uses: shown }: Fields, context: Context, member?: LedgerMember): Sold => {
  const rows = rowsToPay<ChosenPackage>(customersCart(scene, member!.id, context), rechargeBufferData, context)
  const priced = pricePackages(scene, rows, context)
  // The customer has been told what the page showed.
  if (shown !== undefined && formatAmount(shown) !== sumOf(priced.map(({ amount }) => amount))) refuse('购物车中套餐的内容已变化，请核对后重新结账')
  const cards = priced.flatMap(({ offer, sets, total }) => {
    const uses = cardsIn(offer, context.now, sets)
    // Each card weighs in with its price times its amount when the package's total is divided.
    // Shares are matched to cards by index, so both lists must keep the same order.
    const shares = sharesOf(total, uses.map(({ price, amount }) => price * amount))
    return uses.map((each, index) => ({ ...each, paid: shares[index] }))
  })
  // A card that ends at this very moment counts as over, as in whyClosed. One such card stops the
  // whole sale before anything is due.
  if (cards.some(({ ends }) => ends <= context.now)) refuse('购物车中有套餐的有效期已过，请删除后重新结账')
  return {
    due: totalOf(priced),
    cards,
    data: { packages: priced.map(({ name, price, sets, total }) => ({ name, price, sets, total })) },
    rows: idsOf(rows),
  }
}
