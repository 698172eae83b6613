import type { PaymentResult } from '#store/components.ts'
import type { Printable } from '#store/invoice.ts'
import type { Operation } from '#store/operation.ts'
import { serve } from '../http/serve.ts'
import { bookSale } from './sale.ts'
import { addScene, type Scene } from './scenes.ts'

/** Sells something through the checkout. The operations make the bill of what was paid. */
export function sell(name: string, scene: Scene, ...bills: Operation<any, Printable>[]) {
  addScene(name, scene)
  for (const operation of bills) serve<Partial<PaymentResult>, Printable>(operation, (result, context) => bookSale(context, result, name))
}
