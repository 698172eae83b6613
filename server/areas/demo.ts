// What a subject brings to the demonstration shop: an object of this shape in the `demo.ts` beside its rules, listed in server/demo/subjects.ts.
import type { Writer } from '../kit/writer.ts'
import type { Desk, Ledger } from '../ledger/ledger.ts'

export interface Demo {
  /** What the shop has before the first customer. */
  open?: (shop: DemoShop) => void
  /** What becomes of a member who has just joined, such as her referrer. */
  join?: (shop: DemoShop, member: number) => void
  /**
   * What members have done so far, and rules that give them something with their bills: earlier, those would change what all have.
   * What the known members have, and what a bill gives them, is tested to the cent: such rules are for other levels, and bills for `members`.
   */
  history?: (shop: DemoShop) => void
}

export interface DemoShop extends Writer {
  ledger: Ledger
  /** Where and when things happen: with a member there and then, else in the first store and now. A subject may set it for what it writes. */
  desk: Desk
  /** An hour of the day that many days ago. */
  at: (daysAgo: number, hour: number) => number
  /** Dice of the subject's own: what it throws changes nothing of the others. */
  random: () => number
  /** The member with a card that demonstrations and tests know, such as 10003. */
  known: (card: string) => number
  /** All others who can use their cards; in a small shop there are few or none. */
  members: () => number[]
  stores: number[]
  levels: number[]
  tags: number[]
  coupons: number[]
  countPackages: { id: number }[]
  timePackage: { id: number }
  wares: OnSale[]
  services: OnSale[]
}

/** What goes over the counter, with the ids of its records. */
export interface OnSale {
  goods: number
  specification: number
  name: string
  sizeName: string
  code: string
  type: string
  price: number
  cost: number
}
