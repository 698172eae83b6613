import type { Stored } from '../kit/records.ts'
import type { DocumentKind } from './kinds.ts'

// What a document is made of. Amounts are yuan.

export interface Payment {
  key: string
  value: number
  /** Points spent for it. */
  points?: number
  /** Whose stored value or points they are, if another member's. */
  from?: number
  order?: string
}

/** Something given, or with a negative amount taken, and why. */
export interface Change {
  amount: number
  source?: string
  note?: string
  /** Paid for, not a gift. */
  bought?: boolean
}

export interface Line {
  goods: number
  specification?: number
  name: string
  specificationName?: string
  code?: string
  quantity: number
  /** How much of that the shelf gives or gets, if not all; services are on none. */
  moved?: number
  listPrice: number
  price: number
  cost?: number
  total: number
  package?: { id: number; name: string; price: number; quantity: number }
  note?: string
  /** Whose stock business on account and of stock changes, and where a transfer puts the goods; unless given, the home depot. */
  depot?: number
  target?: number
  /** The line whose goods come back. */
  origin?: number
  /** What else its pages show. */
  data?: object
}

interface CardGoods {
  goods: number
  specification?: number
  name: string
  specificationName?: string
}

/** Uses or minutes that a member gets. */
export interface NewUses extends CardGoods {
  unit: 'count' | 'minute'
  amount: number
  price: number
  /** The first moment that they can be used at, if it isn't the present one. */
  starts?: number
  ends: number
  limit?: { period: number; count: number }
  byPackage?: boolean
  /** What she pays for them; nothing for a gift. */
  paid?: number
  note?: string
}

/** What she gets, or with the id of a card and a negative amount uses up. */
export type CardChange = NewUses | { card: number; amount: number; note?: string; /** Whatever is left of it, if less. */ atMost?: boolean }

/** How much of an earlier document a payment pays. */
export interface Settlement {
  document: number
  amount: number
}

/** What a bill gives the member. It waits until the bill is paid. */
export interface Gains {
  money?: number | Change[]
  points?: number | Change[]
  growth?: number | Change[]
  cards?: CardChange[]
  /** Coupons given, by the ids of their records, or as they were promised. */
  coupons?: (number | Stored<'coupon'>)[]
  instalments?: Instalment[]
}

/** A part of a gift. The first one is credited with the bill itself, the others later. */
export interface Instalment {
  account: 'money' | 'points'
  amount: number
  number: number
  total: number
  due: number
}

export interface Booking extends Gains {
  kind: DocumentKind
  member?: { id: number; card: string; name: string }
  /** The supplier or customer of business on account. */
  party?: number
  /** What it goes on with: the document whose goods come back, the recharge whose gift is credited. */
  origin?: number
  staff?: number
  note?: string
  /** What it costs before the discounts; unless given, what the lines add up to on account, and else the payments. */
  due?: number
  ruleDiscount?: number
  couponDiscount?: number
  dayDiscount?: number
  rounding?: number
  cashReceived?: number
  cashReturned?: number
  /** Payments from stored value and by points take them from the member. */
  payments?: Payment[]
  /** Her stored value and points that it costs beside the money, such as the price of a mall. */
  also?: { money?: number; points?: number }
  /** The payment service has promised the payment and will confirm it. */
  unpaid?: boolean
  /** What is paid at once of business on account. */
  paid?: number
  settles?: Settlement[]
  lines?: Line[]
  /** The coupon that the member gives for it. */
  usedCoupon?: number
  snapshot?: number
  data?: object
}
