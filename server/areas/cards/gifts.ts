import { formatAmount } from '#shared/amount.ts'
import type { Id } from '#store/operation.ts'
import type { Gifts } from '#store/qvCoupon.ts'
import type { Database, Row } from '../../kit/database.ts'
import { records } from '../../kit/input.ts'
import { findRecord, readRecord, recordsOf, type Field, type KindName, type Stored } from '../../kit/records.ts'
import { hasEnded } from '../coupons/coupons.ts'
import { cardsIn, countOffer, timeOffer } from './offers.ts'
import { endOf } from './validity.ts'

/** What a record gives beside stored value and points, by the ids: members get it as it is then. */
export interface GiftIds {
  coupon?: { id: Id }[]
  count?: { id: Id }[]
  timing?: { id: Id }[]
  /** What each gift and the level is for whoever has paid for it: by their ids, as they may change. */
  sold?: Record<string, object>
}

const idsOf = (gifts: unknown) => gifts === undefined ? undefined : records(gifts).map(({ id }) => ({ id: Number(id) }))

/** What is kept of the gifts that a page sends; a list that it doesn't send stays as it is. */
export const giftIds = ({ coupon, count, timing }: Gifts): GiftIds => ({ coupon: idsOf(coupon), count: idsOf(count), timing: idsOf(timing) })

/**
 * What a rule that is paid for before it gives anything is sold with: its gifts, its level, and maybe what that gives, each as it is now.
 * Only fixed dates aren't kept, as the store sets others once they have passed.
 */
export function soldGifts(db: Database, gifts: Omit<GiftIds, 'sold'>, levelId?: unknown, isLevelGiving = false) {
  const { coupon, count, timing } = giftRecords(db, gifts)
  const sold: Record<string, object> = {}
  for (const { id, bindProperty, cou_dateType, cou_startDay, cou_endDay } of coupon) {
    sold[id] = { bindProperty, ...(Number(cou_dateType) === 2 && { cou_dateType, cou_startDay, cou_endDay }) }
  }
  for (const { id, rechargeDetail, grp_timeType, grp_startTime, grp_endTime } of count) {
    sold[id] = { rechargeDetail, ...(Number(grp_timeType) !== 3 && { grp_timeType, grp_startTime, grp_endTime }) }
  }
  for (const { id, detail, gtg_time_type, gtg_time_start, gtg_time_end } of timing) {
    sold[id] = { detail, ...(Number(gtg_time_type) !== 3 && { gtg_time_type, gtg_time_start, gtg_time_end }) }
  }
  const level = findRecord(db, 'memberLevel', levelId)
  if (level) {
    const { mcl_time_type, mcl_start_time, mcl_end_time, mcl_gift_money, mcl_gift_point, coupon, count, timing } = level
    sold[level.id] = {
      ...(Number(mcl_time_type) !== 2 && { mcl_time_type, mcl_start_time, mcl_end_time }),
      ...(isLevelGiving && { mcl_gift_money, mcl_gift_point, coupon, count, timing, sold: soldGifts(db, { coupon, count, timing }) }),
    }
  }
  return sold
}

const givers = new Map<KindName, { nameOf: (giver: any) => string; level?: string }>()

/** Records of a kind give coupons and packages to members; one of its fields may name a level. */
export const declareGiver = <Kind extends KindName>(kind: Kind, nameOf: (giver: Stored<Kind>) => string, level?: Field<Kind>) => void givers.set(kind, { nameOf, level })

/** Why a coupon or a package can't be deleted, if so: members would get nothing. */
export function keptForGiver({ sql }: Database, gift: keyof GiftIds, id: number, name: string) {
  const giver: Row | undefined = sql.get`SELECT * FROM records WHERE kind IN (SELECT value FROM json_each(${JSON.stringify([...givers.keys()])}))
    AND EXISTS (SELECT 1 FROM json_tree(data) WHERE key = 'id' AND value = ${id} AND path GLOB ${`*.${gift}[[]*`}) LIMIT 1`
  return giver !== undefined && `【${givers.get(giver.kind)!.nameOf(readRecord(giver))}】赠送${name}，不能删除`
}

/** Why a level can't be deleted, if a rule gives it or is meant for it. */
export function keptForRule(db: Database, id: number) {
  for (const [kind, { nameOf, level }] of givers) {
    const [rule] = level ? recordsOf(db, kind, 0, { [level]: id }) : []
    if (rule) return `【${nameOf(rule)}】使用该级别，不能删除`
  }
  return false
}

/** The records that a rule or a package gives beside stored value and points, as they are now. */
export function giftRecords(db: Database, { coupon = [], count = [], timing = [], sold }: GiftIds) {
  const stored = <Kind extends KindName>(kind: Kind, gifts: { id: Id }[]) => gifts.flatMap(({ id }) => {
    const found = findRecord(db, kind, id)
    return found ? { ...found, ...sold?.[String(id)] } : []
  })
  return { coupon: stored('coupon', coupon), count: stored('countPackage', count), timing: stored('timePackage', timing) }
}

/** The same as a bill gives it to a member, without what has ended, which is named. */
export function giftsOf(db: Database, giver: GiftIds, now: number) {
  const { coupon, count, timing } = giftRecords(db, giver)
  const offers = [...count.map(countOffer), ...timing.map(timeOffer)]
  const isOver = ({ validity }: typeof offers[number]) => endOf(...validity, now) <= now
  return {
    gifts: {
      cards: offers.filter((offer) => !isOver(offer)).flatMap((offer) => cardsIn(offer, now)),
      coupons: coupon.filter((each) => !hasEnded(each, now)),
    },
    ended: [...offers.filter(isOver).map(({ name }) => name), ...coupon.filter((each) => hasEnded(each, now)).map(({ cou_title }) => cou_title)],
  }
}

interface Amounts {
  money: unknown
  points: unknown
  /** How the member's records name it. */
  source?: string
  note: string
}

/** What a bill gives by a rule: so much stored value, so many points, and the gifts that have not ended. */
export const gainsBy = (db: Database, rule: GiftIds, { money, points, ...why }: Amounts, now: number) => ({
  money: [{ amount: formatAmount(money), ...why }],
  points: [{ amount: formatAmount(points), ...why }],
  ...giftsOf(db, rule, now).gifts,
})

type Given = Partial<ReturnType<typeof gainsBy>>

/** Whether that is anything at all. */
export const isEmpty = ({ money = [], points = [], cards = [], coupons = [] }: Given) =>
  ![...money, ...points].some(({ amount }) => formatAmount(amount)) && !cards.length && !coupons.length

/** What a bill gives by several rules. */
export const together = (...given: Given[]) => ({
  money: given.flatMap(({ money = [] }) => money),
  points: given.flatMap(({ points = [] }) => points),
  cards: given.flatMap(({ cards = [] }) => cards),
  coupons: given.flatMap(({ coupons = [] }) => coupons),
})
