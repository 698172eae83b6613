import { sumOf } from '#shared/amount.ts'
import { isForCheckout } from '#shared/settlement.ts'
import type { HeldCoupon, PayConfig } from '#store/components.ts'
import type { MemberDayRule } from '#store/hyryx.ts'
import type { PointsRule } from '#store/integralSet.ts'
import type { CouponGoods } from '#store/qvCoupon.ts'
import type { Database } from '../kit/database.ts'
import { findRecord, recordsOf, type Stored } from '../kit/records.ts'
import { setting, settingsOf } from '../kit/settings.ts'
import { birthdayWithin } from '../kit/times.ts'
import type { Line } from '../ledger/booking.ts'
import { couponsToUse } from '../ledger/coupons.ts'
import type { LedgerMember } from '../ledger/ledger.ts'
import { sceneOf } from './scenes.ts'

// What a customer may use at the checkout of a scene: the same lists are offered and accepted.

export interface Visit {
  db: Database
  store: number
  now: number
  scene: string
  member?: LedgerMember
  /** Coupons that she is just using at another till. */
  usedElsewhere?: number[]
  /** What she buys. */
  lines: () => Line[]
}

/** What stored value and points may pay, of all that a store sets for a scene. */
const paying = /^(moneyCash|pointCash|pointUseCash)/

/**
 * What stored value and points may do in a scene. Where the store can't set what they may pay, that is as at the till.
 * Paying gives points as the store converts money, unless the scene has a ratio of its own.
 */
export function payConfig({ db, store, scene }: Visit): PayConfig {
  const rulesOf = (name: string) => Object.entries(settingsOf(db, store, `consume_${name}`)).map(([rule, value]) => [rule.slice(`consume_${name}_`.length), value] as const)
  const atTheTill = sceneOf(scene).configured ? [] : rulesOf('consume').filter(([rule]) => paying.test(rule))
  const config: PayConfig = Object.fromEntries([...rulesOf(scene), ...atTheTill])
  const integralConvert = setting(db, store, 'consume_base_integralConvert')
  return { ...config, pointRatio: config.pointRatio || integralConvert, integralConvert }
}

export function discountRules({ db, store, now, scene, member }: Visit): PointsRule[] {
  const groups = member ? ['all', 'member', `level_${member.level}`] : ['all', 'guest']
  return recordsOf(db, 'discountRule', store, { ic_status: 1, ic_scenes_type: scene }).filter((rule) =>
    groups.includes(rule.ic_level)
    && (rule.ic_birthday_sign === 'all' || (member !== undefined && birthdayWithin(memberData(db, member), rule.ic_birthday_sign, now))))
    .toSorted((a, b) => paidUnder(a) - paidUnder(b) || Number(a.ic_sort) - Number(b.ic_sort))
}

/** The percentage that a customer pays in the end: 0 takes nothing off, either. */
const paidUnder = ({ ic_discount_ratio }: PointsRule) => Number(ic_discount_ratio) || 100

/** Stored value is money: a member day or a coupon would make it out of nothing. */
const isRecharge = (scene: string) => scene === 'rechargeMoney'

/** A rule, with the name that its level has by now. */
export const memberDayRule = (db: Database, rule: Stored<'memberDayRule'>) =>
  ({ ...rule, phr_level_name: findRecord(db, 'memberLevel', rule.phr_level_id)?.mcl_level_name ?? rule.phr_level_name })

/** How a member's points say that her day has brought them. */
export const byMemberDay = '会员日赠送'

export function memberDayRules({ db, store, now, scene, member }: Omit<Visit, 'lines'>): MemberDayRule[] {
  if (!member || isRecharge(scene)) return []
  const date = new Date(now * 1000)
  const today: Record<string, number> = { 1: date.getDay() || 7, 2: date.getDate() }
  return recordsOf(db, 'memberDayRule', store, { phr_status: 1, phr_level_id: member.level })
    .filter(({ phr_type, phr_day }) => Number(phr_day) === today[String(phr_type)])
    .map((rule) => memberDayRule(db, rule))
}

/** Those that take something off this sale, what ends first before the rest. */
export function usableCoupons({ db, now, scene, member, usedElsewhere, lines }: Visit): HeldCoupon[] {
  if (!member || isRecharge(scene)) return []
  let bought: Line[] | undefined
  return couponsToUse(db, member.id, now).flatMap(({ id, coupon: kind, name, terms }) => {
    const coupon = usedElsewhere?.includes(id) ? undefined : findRecord(db, 'coupon', kind)
    if (!coupon || !isForCheckout(coupon)) return []
    const { cou_quantity: _, cou_sort: __, cou_status: ___, ...worth } = coupon
    const goods = terms.bindProperty.goodsList
    const goodsAmount = goods.length ? sumOf((bought ??= lines()).filter(isAmong(goods)).map(({ total }) => total)) : undefined
    return goodsAmount === 0 ? [] : { id, cmd_type_name: name, coupon: { ...worth, ...terms }, goodsAmount }
  })
}

/** Goods that were bound without a specification are meant with all of them. */
const isAmong = (bound: CouponGoods[]) => ({ goods, specification = 0 }: Line) =>
  bound.some(({ goodsId, specId }) => Number(goodsId) === goods && (!Number(specId) || Number(specId) === specification))

/** Who may earn by a sale, where the store counts what staff earns in the scene. */
export function staffOf({ db, store, scene }: Visit) {
  const [settings] = recordsOf(db, 'rewardSettings', store, { mrc_status: '1' })
  if (!settings?.mrc_open_serve.includes(scene)) return []
  return recordsOf(db, 'staff', store, { pru_status: 1 }).map(({ id, pru_name }) => ({ id, pru_name: String(pru_name) }))
}

function memberData({ sql }: Database, { id }: LedgerMember) {
  return JSON.parse(String(sql.get`SELECT data FROM members WHERE id = ${id}`!.data))
}
