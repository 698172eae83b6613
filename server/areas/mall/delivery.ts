/*
 * Answers two lookups of the mall, freight templates and deliverers, with the records found for
 * the store of the request.
 */
import { getDelivery, getFreightData } from '#store/mall.ts'
import { serve } from '../../http/serve.ts'
import { recordsOf } from '../../kit/records.ts'

declare module '../../kit/records.ts' {
  interface Kinds {
    freightTemplate: { wft_name: string }
    deliverer: { dm_name: string }
  }
}

serve(getFreightData, (_, { db, store }) => recordsOf(db, 'freightTemplate', store))
serve(getDelivery, (_, { db, store }) => recordsOf(db, 'deliverer', store))
