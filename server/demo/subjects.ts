/*
 * Runs one named part of the demo for the listed areas, in the order of the table. An area without
 * that part is passed over. They share one desk, whose former fields are set again after each
 * area, while each has a random source of its own.
 */
import { afterSale } from '../areas/afterSale/demo.ts'
import { appointments } from '../areas/appointments/demo.ts'
import { articles } from '../areas/articles/demo.ts'
import { cardSecrets } from '../areas/cardSecrets/demo.ts'
import { checkin } from '../areas/checkin/demo.ts'
import { comments } from '../areas/comments/demo.ts'
import { coupons } from '../areas/coupons/demo.ts'
import type { Demo, DemoShop } from '../areas/demo.ts'
import { fullAmount } from '../areas/fullAmount/demo.ts'
import { invoices } from '../areas/invoices/demo.ts'
import { mainCards } from '../areas/mainCards/demo.ts'
import { mall } from '../areas/mall/demo.ts'
import { memberDays } from '../areas/memberDays/demo.ts'
import { partners } from '../areas/partners/demo.ts'
import { performance } from '../areas/performance/demo.ts'
import { speakers } from '../areas/printers/demo.ts'
import { queue } from '../areas/queue/demo.ts'
import { referral } from '../areas/referral/demo.ts'
import { restaurant } from '../areas/restaurant/demo.ts'
import { storage } from '../areas/storage/demo.ts'
import { transfers } from '../areas/transfers/demo.ts'
import { dice } from './dice.ts'

/**
 * The order here is the order of running, and a key is also what the area's random source is made
 * from, so a renamed key gets other random data.
 */
const subjects: Record<string, Demo> = {
  afterSale,
  queue,
  restaurant,
  appointments,
  comments,
  articles,
  storage,
  invoices,
  performance,
  speakers,
  coupons,
  fullAmount,
  cardSecrets,
  checkin,
  mall,
  memberDays,
  mainCards,
  transfers,
  referral,
  partners,
}

/** Lets every subject add its part. */
export function subjectsOf(shop: Omit<DemoShop, 'random'>) {
  // Read in base 36, a name gives its own start for the dice: `mall` becomes 1040169. Adding or
  // moving an area therefore leaves the numbers of the others as they were.
  const each = Object.entries(subjects).map(([name, demo]) => ({ demo, shop: { ...shop, random: dice(Number.parseInt(name, 36)) } }))
  return (part: keyof Demo, member = 0) => {
    const { desk } = shop
    const before = { ...desk }
    for (const { demo, shop } of each) {
      demo[part]?.(shop, member)
      Object.assign(desk, before)
    }
  }
}
