import type { Printable } from './invoice.ts'
import { post, type Id } from './operation.ts'

/** Adds points (type 1) or takes them off (type 2). */
export const setPointsData = post<{ member_id: Id; type: Id; pointInput: number | string; printInvoiceStatus?: boolean }, Printable>('v3/point/create')
