/*
 * Joins both sides under the keys that routes pass as `trade`.
 */
import { purchase } from './purchase.ts'
import { sale } from './sale.ts'
import type { Side } from './side.ts'

export const sides: Record<'purchase' | 'sale', Side> = { purchase, sale }
