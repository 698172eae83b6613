import { formatAmount } from '#shared/amount.ts'
import { idsOf, rowsToPay, totalOf, type CartRow } from '../../checkout/carts.ts'
import type { LedgerMember } from '../../ledger/ledger.ts'
import { findRecord, type Fields, type Stored } from '../../kit/records.ts'
import type { Sold } from '../../checkout/scenes.ts'
import { refuse } from '../../kit/refuse.ts'
import type { Context } from '../../http/serve.ts'
import { cardsOfCountPackage, cardsOfTimePackage } from './gifts.ts'

/** A package in the cart, and how many of it. */
export interface ChosenPackage {
  package: number
  sets: number
}

export interface PricedPackage extends ChosenPackage {
  id: number
  member: number
  offer: Stored
  name: string
  /** Of one set. */
  price: number
  total: number
  /** Uses or minutes of all sets. */
  amount: number
}

/** Packages of uses and packages of minutes are alike, but for the names of their fields. */
const packageKinds = {
  addGroupCount: {
    record: 'countPackage', name: 'grp_name', price: 'grp_packagePrice', status: 'grp_status', lines: 'rechargeDetail', amount: 'grc_count',
    cards: cardsOfCountPackage,
  },
  addGroupDuration: {
    record: 'timePackage', name: 'gtg_name', price: 'gtg_selling_price', status: 'gtg_status', lines: 'detail', amount: 'tgd_time_compute_duration',
    cards: cardsOfTimePackage,
  },
}

export type PackageScene = keyof typeof packageKinds

export function offerOf(scene: PackageScene, id: unknown, { db }: Context) {
  const { record, status } = packageKinds[scene]
  const offer = findRecord(db, record, id)
  return offer && String(offer[status]) === '1' ? offer : undefined
}

/** Packages that are no longer sold are left out. */
export function pricePackages(scene: PackageScene, rows: CartRow<ChosenPackage>[], context: Context): PricedPackage[] {
  const fields = packageKinds[scene]
  return rows.flatMap(({ id, member, data }) => {
    const offer = offerOf(scene, data.package, context)
    if (!offer) return []
    const price = formatAmount(offer[fields.price])
    const uses = (offer[fields.lines] ?? []).reduce((sum: number, line: Fields) => sum + Number(line[fields.amount]), 0)
    return [{ ...data, id, member, offer, name: offer[fields.name], price, total: formatAmount(price * data.sets), amount: uses * data.sets }]
  })
}

export const packageSale = (scene: PackageScene) => ({ rechargeBufferData }: Fields, context: Context, member?: LedgerMember): Sold => {
  const rows = rowsToPay<ChosenPackage>(scene, rechargeBufferData, member, context)
  const priced = pricePackages(scene, rows, context)
  const cards = priced.flatMap(({ offer, sets }) => packageKinds[scene].cards(offer, context.now, sets))
  if (cards.some((card) => 'ends' in card && card.ends <= context.now)) refuse('购物车中有套餐的有效期已过，请删除后重新结账')
  return {
    due: totalOf(priced),
    cards,
    data: { packages: priced.map(({ name, price, sets, total }) => ({ name, price, sets, total })) },
    rows: idsOf(rows),
  }
}
