import type { CountPackage } from '#store/goodsCount.ts'
import type { TimePackage } from '#store/goodsTiming.ts'
import type { Id } from '#store/operation.ts'
import type { Gifts } from '#store/qvCoupon.ts'
import type { Database, Row } from '../../kit/database.ts'
import { records } from '../../kit/input.ts'
import { findRecord, readRecord, type KindName, type Stored } from '../../kit/records.ts'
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

/** What a record gives beside stored value and points, by the ids: members get it as it is then. */
export interface GiftIds {
  coupon?: { id: Id }[]
  count?: { id: Id }[]
  timing?: { id: Id }[]
}

const idsOf = (gifts: unknown) => gifts === undefined ? undefined : records(gifts).map(({ id }) => ({ id: Number(id) }))

/** What is kept of the gifts that a page sends; a list that it doesn't send stays as it is. */
export const giftIds = ({ coupon, count, timing }: Gifts): GiftIds => ({ coupon: idsOf(coupon), count: idsOf(count), timing: idsOf(timing) })

const givers = new Map<string, (giver: any) => string>()

/** Records of a kind give coupons and packages to members. */
export const declareGiver = <Kind extends KindName>(kind: Kind, nameOf: (giver: Stored<Kind>) => string) => void givers.set(kind, nameOf)

/** Why a coupon or a package can't be deleted, if so: members would get nothing. */
export function keptForGiver({ sql }: Database, gift: keyof GiftIds, id: number, name: string) {
  const giver: Row | undefined = sql.get`SELECT * FROM records WHERE kind IN (SELECT value FROM json_each(${JSON.stringify([...givers.keys()])}))
    AND EXISTS (SELECT 1 FROM json_each(data, ${`$.${gift}`}) WHERE value ->> 'id' = ${id}) LIMIT 1`
  return giver !== undefined && `【${givers.get(giver.kind)!(readRecord(giver))}】赠送${name}，不能删除`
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
