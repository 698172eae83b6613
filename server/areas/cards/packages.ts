import { formatAmount } from '#shared/amount.ts'
import { customersCart, idsOf, rowsToPay, type CartRow } from '../../checkout/carts.ts'
import type { Sold } from '../../checkout/scenes.ts'
import type { Context } from '../../http/serve.ts'
import type { Database } from '../../kit/database.ts'
import { findRecord, type Fields } from '../../kit/records.ts'
import { refuse } from '../../kit/refuse.ts'
import { sharesOf, totalOf } from '../../ledger/amounts.ts'
import type { NewUses } from '../../ledger/booking.ts'
import type { LedgerMember } from '../../ledger/ledger.ts'
import { cardsOfCountPackage, cardsOfTimePackage } from './gifts.ts'

/** A package in the cart, and how many of it. */
export interface ChosenPackage {
  package: number
  sets: number
}

export interface PricedPackage extends ChosenPackage {
  id: number
  offer: Offer
  name: string
  /** Of one set. */
  price: number
  total: number
  /** Uses or minutes of all sets. */
  amount: number
}

/** Packages of uses and packages of minutes are alike, but for the names of their fields. */
interface Offer {
  id: number
  name: string
  price: number | string
  status: unknown
  /** Uses or minutes of each of its lines. */
  amounts: (number | string)[]
  cards: (now: number, sets: number) => NewUses[]
}

const offers = {
  addGroupCount(db: Database, id: unknown): Offer | undefined {
    const offer = findRecord(db, 'countPackage', id)
    return offer && {
      id: offer.id, name: offer.grp_name, price: offer.grp_packagePrice, status: offer.grp_status,
      amounts: (offer.rechargeDetail ?? []).map(({ grc_count }) => grc_count), cards: (now, sets) => cardsOfCountPackage(offer, now, sets),
    }
  },
  addGroupDuration(db: Database, id: unknown): Offer | undefined {
    const offer = findRecord(db, 'timePackage', id)
    return offer && {
      id: offer.id, name: offer.gtg_name, price: offer.gtg_selling_price, status: offer.gtg_status,
      amounts: (offer.detail ?? []).map(({ tgd_time_compute_duration }) => tgd_time_compute_duration), cards: (now, sets) => cardsOfTimePackage(offer, now, sets),
    }
  },
}

export type PackageScene = keyof typeof offers

export function offerOf(scene: PackageScene, id: unknown, { db }: Context) {
  const offer = offers[scene](db, id)
  return offer && String(offer.status) === '1' ? offer : undefined
}

/** Packages that are no longer sold are left out. */
export function pricePackages(scene: PackageScene, rows: CartRow<ChosenPackage>[], context: Context): PricedPackage[] {
  return rows.flatMap(({ id, data }) => {
    const offer = offerOf(scene, data.package, context)
    if (!offer) return []
    const price = formatAmount(offer.price)
    const uses = offer.amounts.reduce<number>((sum, each) => sum + Number(each), 0)
    return [{ ...data, id, offer, name: offer.name, price, total: formatAmount(price * data.sets), amount: uses * data.sets }]
  })
}

export const packageSale = (scene: PackageScene) => ({ rechargeBufferData }: Fields, context: Context, member?: LedgerMember): Sold => {
  const rows = rowsToPay<ChosenPackage>(customersCart(scene, member!.id, context), rechargeBufferData, context)
  const priced = pricePackages(scene, rows, context)
  const cards = priced.flatMap(({ offer, sets, total }) => {
    const uses = offer.cards(context.now, sets)
    const shares = sharesOf(total, uses.map(({ price, amount }) => price * amount))
    return uses.map((each, index) => ({ ...each, paid: shares[index] }))
  })
  if (cards.some(({ ends }) => ends <= context.now)) refuse('购物车中有套餐的有效期已过，请删除后重新结账')
  return {
    due: totalOf(priced),
    cards,
    data: { packages: priced.map(({ name, price, sets, total }) => ({ name, price, sets, total })) },
    rows: idsOf(rows),
  }
}
