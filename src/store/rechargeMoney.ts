/*
 * Saves a PaymentResult as a recharge and types the answer as Printable.
 */
import type { PaymentResult } from './components.ts'
import type { Printable } from './invoice.ts'
import { save } from './operation.ts'

export const setData = save<PaymentResult, Printable>('v3/recharge-money/')
