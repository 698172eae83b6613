/*
 * Brings packages of uses and of minutes, whose fields have different names, into one shape, and
 * turns that shape into the cards a member gets. Amounts and ids become numbers on the way, so
 * that cardsIn can multiply without knowing the kind. The validity stays as the package has it
 * until then, as its end is worked out from the moment of giving.
 */
import type { CountPackage } from '#store/goodsCount.ts'
import type { Id } from '#store/operation.ts'
import type { TimePackage } from '#store/goodsTiming.ts'
import type { NewUses } from '../../ledger/booking.ts'
import { endOf, startOf } from './validity.ts'

/** A package of uses or of minutes: they are alike, but for the names of their fields. */
export interface Offer {
  id: number
  name: string
  price: number | string
  status: Id | undefined
  validity: [kind: Id, start: number | string, end: number | string]
  /** What one set holds. */
  lines: Omit<NewUses, 'ends'>[]
}

/**
 * A line without a specification gets 0, and one without limits gets period 1 and count 0, so a
 * card of uses comes with both numbers.
 */
export const countOffer = (offer: CountPackage): Offer => ({
  id: Number(offer.id), name: offer.grp_name, price: offer.grp_packagePrice, status: offer.grp_status,
  validity: [offer.grp_timeType, offer.grp_startTime, offer.grp_endTime],
  lines: (offer.rechargeDetail ?? []).map((line) => ({
    unit: 'count', goods: Number(line.goods_id), specification: Number(line.spe_id) || 0,
    name: line.grc_goodsName, specificationName: line.grc_speName ?? '',
    amount: Number(line.grc_count), price: Number(line.grc_originalPrice) || 0,
    limit: { period: Number(line.grc_limitTime) || 1, count: Number(line.grc_limitCount) || 0 },
  })),
})

export const timeOffer = (offer: TimePackage): Offer => ({
  id: Number(offer.id), name: offer.gtg_name, price: offer.gtg_selling_price, status: offer.gtg_status,
  validity: [offer.gtg_time_type, offer.gtg_time_start, offer.gtg_time_end],
  lines: (offer.detail ?? []).map((line) => ({
    unit: 'minute', goods: Number(line.tgd_goods_id), specification: Number(line.tgd_spe_id) || 0,
    name: line.tgd_goods_name, specificationName: line.tgd_spe_name ?? '',
    amount: Number(line.tgd_time_compute_duration), price: Number(line.tgd_subtotal_price) || 0,
  })),
})

/** The uses or minutes of so many sets, as cards for a member. */
export function cardsIn({ validity, lines }: Offer, now: number, sets = 1): NewUses[] {
  // Worked out once, so all lines of a package start and end together. Sets multiply the amount
  // alone: 3 sets of 10 uses give 30, with the same limit per period.
  const [starts, ends] = [startOf(validity[0], validity[1]), endOf(...validity, now)]
  return lines.map((line) => ({ ...line, amount: line.amount * sets, starts, ends, byPackage: true }))
}
