// What a bill is made of. Amounts are yuan.

export interface Payment {
  key: string
  value: number
  /** Points spent for it. */
  points?: number
  order?: string
}

/** Something given, or with a negative amount taken, and why. */
export interface Change {
  amount: number
  source?: string
  note?: string
}

export interface Line {
  goods: number
  specification?: number
  name: string
  specificationName?: string
  code?: string
  quantity: number
  listPrice: number
  price: number
  cost?: number
  total: number
  package?: { id: number; name: string; price: number; quantity: number }
  note?: string
}

interface CardGoods {
  goods: number
  specification?: number
  name: string
  specificationName?: string
}

/** Uses or minutes bought, or with the id of a card and a negative amount used up. */
export type CardChange =
  | { card: number; amount: number; note?: string; /** Whatever is left of it, if less. */ atMost?: boolean }
  | CardGoods & {
    unit: 'count' | 'minute'
    amount: number
    price: number
    ends: number
    limit?: { period: number; count: number }
    byPackage?: boolean
    note?: string
  }

export interface StockChange {
  name?: string
  goods: number
  specification?: number
  depot?: number
  amount: number
}

/** What a bill gives the member. It waits until the bill is paid. */
export interface Gains {
  money?: number | Change[]
  points?: number | Change[]
  growth?: number | Change[]
  cards?: CardChange[]
  /** Coupons given, by the ids of their records. */
  coupons?: number[]
  instalments?: Instalment[]
}

/** A gift that is credited later. */
export interface Instalment {
  account: 'money' | 'points'
  amount: number
  number: number
  total: number
  due: number
}

export interface Booking extends Gains {
  kind: string
  member?: { id: number; card: string; name: string }
  staff?: number
  note?: string
  /** What it costs before the discounts; unless given, what the payments add up to. */
  due?: number
  ruleDiscount?: number
  couponDiscount?: number
  dayDiscount?: number
  rounding?: number
  cashReceived?: number
  cashReturned?: number
  /** Payments from stored value and by points take them from the member. */
  payments?: Payment[]
  /** The payment service has promised the payment and will confirm it. */
  unpaid?: boolean
  lines?: Line[]
  stock?: StockChange[]
  /** The coupon that the member gives for it. */
  usedCoupon?: number
  snapshot?: number
  data?: object
}
