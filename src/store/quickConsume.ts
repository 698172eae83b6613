/*
 * Posts a PaymentResult as a quick sale and types the answer as Printable.
 */
import type { PaymentResult } from './components.ts'
import type { Printable } from './invoice.ts'
import { post } from './operation.ts'

export const quickSetData = post<PaymentResult, Printable>('v3/quick-consume/create')
