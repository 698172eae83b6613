/*
 * Declares the operation test/exchange, through which the exchange journeys sell.
 */
import type { PaymentResult } from '#store/components.ts'
import type { Printable } from '#store/invoice.ts'
import { post } from '#store/operation.ts'

export const exchange = post<PaymentResult, Printable>('test/exchange')
