import type { Booking } from './booking.ts'
import { consumeSale, endHeldOrder } from './consume.ts'
import { fuelSale, releaseGun } from './fuel.ts'
import { amount } from './input.ts'
import type { LedgerMember } from './ledger.ts'
import { openingSale } from './openings.ts'
import { overtimeSale, settleOvertime } from './overtime.ts'
import { packageSale } from './packages.ts'
import { rechargeSale } from './recharge.ts'
import type { Fields } from './records.ts'
import type { Reserved } from './reservations.ts'
import { refuse, type Context } from './serve.ts'
import { topUpSale } from './topUps.ts'

/** What the customer has to pay and what she gets, with what nobody else may pay for meanwhile. */
export type Sold = { due: number } & Partial<Booking & Omit<Reserved, 'booking' | 'store'>>

export interface Scene {
  /** By the server's own records; what the app sends only says what is wanted. */
  sale(wanted: Fields, context: Context, member: LedgerMember | undefined, asked: number): Sold
  /** What is to be done once the bill exists and its rows are out of the cart. It must not refuse: the customer has paid. */
  booked?(wanted: Fields, context: Context, data: Fields): void
  /** The kind of the bill, where it isn't named like the scene. */
  kind?: string
  /** Paid at the slim checkout of the plug-ins. */
  plugin?: boolean
  needsMember?: boolean
  /** Whether the money spent makes the member grow. */
  grows?: boolean
}

const sellTime = topUpSale('addDuration', 'minute')

/** What is sold through the checkout. */
const scenes: Record<string, Scene> = {
  consume: { sale: consumeSale, booked: endHeldOrder, grows: true },
  quickConsume: { sale: ({ consumeAmount }) => ({ due: amount(consumeAmount) / 100 || refuse('请输入正确的金额') }), grows: true },
  rechargeMoney: { sale: rechargeSale, needsMember: true },
  addCount: { sale: topUpSale('addCount', 'count'), needsMember: true, grows: true },
  addDuration: {
    sale: (wanted, context, member) => wanted.deductTimeList ? overtimeSale(wanted.deductTimeList, context, member!) : sellTime(wanted, context, member),
    booked: (_, context, { overtime }) => overtime && settleOvertime(overtime, context),
    needsMember: true, grows: true,
  },
  addGroupCount: { sale: packageSale('addGroupCount'), needsMember: true, grows: true },
  addGroupDuration: { sale: packageSale('addGroupDuration'), needsMember: true, grows: true },
  oilConsume: { sale: fuelSale, booked: releaseGun, grows: true },
  paidreg: { sale: openingSale, kind: 'Paidreg', plugin: true },
}

export function sceneOf(name: string) {
  return Object.hasOwn(scenes, name) ? scenes[name]! : refuse('该业务暂不支持收银')
}
