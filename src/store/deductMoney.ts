/*
 * Saves a money deduction for a member and replies with printable data.
 */
import type { Printable } from './invoice.ts'
import { save, type Id } from './operation.ts'

export const setData = save<{ id?: Id; member_id: Id; sc_rechargePaymentCount: number | string; sc_note?: string; printInvoiceStatus?: boolean }, Printable>('v3/deduct-money/')
