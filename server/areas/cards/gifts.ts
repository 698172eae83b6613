import type { CountPackage } from '#store/goodsCount.ts'
import type { TimePackage } from '#store/goodsTiming.ts'
import type { Id } from '#store/operation.ts'
import type { Database } from '../../kit/database.ts'
import { findRecord, type KindName } from '../../kit/records.ts'
import type { NewUses } from '../../ledger/booking.ts'
import { endOf } from './validity.ts'

/** The uses that a count package holds, as cards for a member. */
export function cardsOfCountPackage(offer: CountPackage, now: number, sets = 1): NewUses[] {
  const ends = endOf(offer.grp_timeType, offer.grp_startTime, offer.grp_endTime, now)
  return (offer.rechargeDetail ?? []).map((line) => ({
    unit: 'count', goods: Number(line.goods_id), specification: Number(line.spe_id) || 0,
    name: line.grc_goodsName, specificationName: line.grc_speName ?? '',
    amount: Number(line.grc_count) * sets, price: Number(line.grc_originalPrice) || 0, ends,
    limit: { period: Number(line.grc_limitTime) || 1, count: Number(line.grc_limitCount) || 0 }, byPackage: true,
  }))
}

/** The minutes that a time package holds, as cards for a member. */
export function cardsOfTimePackage(offer: TimePackage, now: number, sets = 1): NewUses[] {
  const ends = endOf(offer.gtg_time_type, offer.gtg_time_start, offer.gtg_time_end, now)
  return (offer.detail ?? []).map((line) => ({
    unit: 'minute', goods: Number(line.tgd_goods_id), specification: Number(line.tgd_spe_id) || 0,
    name: line.tgd_goods_name, specificationName: line.tgd_spe_name ?? '',
    amount: Number(line.tgd_time_compute_duration) * sets, price: Number(line.tgd_subtotal_price) || 0, ends, byPackage: true,
  }))
}

/** What a record gives beside stored value and points. */
export interface GiftIds {
  coupon?: { id: Id }[]
  count?: { id: Id }[]
  timing?: { id: Id }[]
}

/** Who gives a package to members: those would get nothing once it is gone. */
export function giverOf({ sql }: Database, gift: keyof GiftIds, id: number) {
  const giver = sql.get`SELECT coalesce(data ->> 'mcl_level_name', data ->> 'pp_name') name FROM records
    WHERE kind IN ('memberLevel', 'cardPackage') AND EXISTS (SELECT 1 FROM json_each(data, ${`$.${gift}`}) WHERE value ->> 'id' = ${id}) LIMIT 1`
  return giver && String(giver.name)
}

/** The records that a rule or a package gives beside stored value and points, as they are now. */
export function giftRecords(db: Database, { coupon = [], count = [], timing = [] }: GiftIds) {
  const stored = <Kind extends KindName>(kind: Kind, gifts: { id: Id }[]) => gifts.flatMap(({ id }) => findRecord(db, kind, id) ?? [])
  return { coupon: stored('coupon', coupon), count: stored('countPackage', count), timing: stored('timePackage', timing) }
}

/** The same as a bill gives it to a member. */
export function giftsOf(db: Database, giver: GiftIds, now: number) {
  const { coupon, count, timing } = giftRecords(db, giver)
  return {
    cards: [...count.flatMap((offer) => cardsOfCountPackage(offer, now)), ...timing.flatMap((offer) => cardsOfTimePackage(offer, now))],
    coupons: coupon.map(({ id }) => id),
  }
}
