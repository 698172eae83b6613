import type { Booking } from '../ledger/booking.ts'
import { consumeSale, endHeldOrder } from '../areas/counter/consume.ts'
import { fuelSale, releaseGun } from '../areas/fuel/fuel.ts'
import { amount } from '../kit/input.ts'
import type { LedgerMember } from '../ledger/ledger.ts'
import { openingSale } from '../areas/openings/openings.ts'
import { overtimeSale, settleOvertime } from '../areas/cards/overtime.ts'
import { packageSale } from '../areas/cards/packages.ts'
import { rechargeSale } from '../areas/recharge/recharge.ts'
import type { Fields } from '../kit/records.ts'
import { refuse } from '../kit/refuse.ts'
import type { Context } from '../http/serve.ts'
import { topUpSale } from '../areas/cards/topUps.ts'
import type { Reserved } from './holds.ts'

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
