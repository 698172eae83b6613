/*
 * Offers both parties by key; the type demands that neither is missing.
 */
import { customer } from './customer.ts'
import type { Party } from './party.ts'
import { supplier } from './supplier.ts'

export const parties: Record<'supplier' | 'customer', Party> = { supplier, customer }
