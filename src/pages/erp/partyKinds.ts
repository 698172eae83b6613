/*
 * Lets shared pages pick the supplier or customer kind by key.
 */
import { customer } from './customer.ts'
import type { PartyKind } from './partyKind.ts'
import { supplier } from './supplier.ts'

export const partyKinds: Record<'supplier' | 'customer', PartyKind> = { supplier, customer }
