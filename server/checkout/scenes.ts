import type { Context } from '../http/serve.ts'
import type { Fields } from '../kit/records.ts'
import { refuse } from '../kit/refuse.ts'
import { declareSettings, figure, onOff } from '../kit/settings.ts'
import type { Booking } from '../ledger/booking.ts'
import { kinds, type DocumentKind } from '../ledger/kinds.ts'
import type { LedgerMember } from '../ledger/ledger.ts'
import type { Paying, Reserved } from './holds.ts'

/** What the customer has to pay and what she gets, with what nobody else may pay for meanwhile. */
export type Sold = { due: number } & Partial<Booking & Omit<Reserved, 'booking' | 'store'> & {
  /** Points for each yuan that she pays, beside what the store gives in the scene. */
  pointRatio: number
}>

export interface Scene {
  /** By the server's own records; what the app sends only says what is wanted. Goods that must be on the shelf are tested here (`checkStock`). */
  sale(wanted: Fields, context: Paying, member: LedgerMember | undefined, asked: number): Sold
  /** What is to be done once the bill exists and its rows are out of the cart. What fails is undone and logged, and the bill stands: the customer has paid. */
  booked?(wanted: Fields, context: Context, data: Fields, bill: number): void
  /** Its bill waits for the form of the new member. */
  opensCard?: boolean
  /** The kind of the bill, where it isn't named like the scene. */
  kind?: DocumentKind
  /** Paid at the slim checkout of the plug-ins. */
  plugin?: boolean
  needsMember?: boolean
  /** Whether the store sets for it what stored value and points may do. */
  configured?: boolean
  /** Whether the store can give discounts in it all the same. */
  discounted?: boolean
}

const scenes = new Map<string, Scene>()

/** Stored value and points would buy themselves, with a gift on top. */
const boughtWithMoney = { initial: '0', wrong: (value: string) => value !== '0' && '会员充值不能用储值或积分支付' }

/** Scenes in which paying gives points only as they say themselves. */
const givingTheirOwn = ['rechargeMoney', 'oilConsume']

/** What a store may set for a scene: what stored value and points are worth, and what they give. */
export function declarePaymentSettings(scene: string) {
  const share = figure('', { min: 1, max: 100 })
  const ratio = figure('', { min: 1 })
  const mayPay = scene === 'rechargeMoney' ? boughtWithMoney : onOff()
  declareSettings(Object.fromEntries(Object.entries({
    moneyCashSwitch: mayPay,
    moneyCashRatio: share,
    moneyGivePointSwitch: onOff(),
    moneyGivePointRatio: ratio,
    pointCashSwitch: mayPay,
    pointCashRatio: share,
    pointUseCashSwitch: onOff(),
    pointUseCashSRatio: ratio,
    pointSwitch: onOff(givingTheirOwn.includes(scene) ? '0' : '1'),
    pointRatio: ratio,
    levelSwitch: onOff(),
  }).map(([name, setting]) => [`consume_${scene}_${name}`, setting])))
}

export const kindOf = (name: string, { kind }: Scene) => kind ?? name as DocumentKind

export function addScene(name: string, scene: Scene) {
  scenes.set(name, scene)
  declarePaymentSettings(name)
}

export const sceneOf = (name: string) => scenes.get(name) ?? refuse('该业务暂不支持收银')

const scenesWith = (fits: (scene: Scene, name: string) => unknown) =>
  [...scenes].filter(([name, scene]) => fits(scene, name)).map(([value, scene]) => ({ value, name: kinds[kindOf(value, scene)].name }))

/** The scenes in which the store can give discounts. */
export const discountedScenes = () => scenesWith(({ configured, discounted }) => configured || discounted)

/** The scenes in which staff can earn: by consumption and by opened cards. */
export const earningScenes = () => scenesWith((scene, name) => scene.opensCard || kinds[kindOf(name, scene)].consumption)
