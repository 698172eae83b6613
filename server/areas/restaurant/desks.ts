import * as consumeOrder from '#store/consumeOrder.ts'
import type { Id } from '#store/operation.ts'
import { plainRecords, servePlain } from '../../http/plainRecords.ts'
import { serve, type Context } from '../../http/serve.ts'
import { recordsOf } from '../../kit/records.ts'

declare module '../../kit/records.ts' {
  interface Kinds {
    deskType: consumeOrder.DeskType & { dt_sort?: number }
    /** A table. Whether it is free says its seating. */
    desk: Pick<consumeOrder.Desk, 'dp_name' | 'dp_dine_people_number'> & { dp_type_id: Id; dp_sort: number }
    /** The guests at a table, until they have paid or the table is cleared. */
    seating: consumeOrder.DeskLink & { dol_desk_id: number }
  }
}

servePlain({ kind: 'deskType', ownByStore: true, order: 'dt_sort', all: consumeOrder.getTypeList })

export const seatingAt = (desk: number, { db, store }: Context) => recordsOf(db, 'seating', store, { dol_desk_id: desk })[0]

/** The tables, each with its guests. */
export const desks = plainRecords({
  kind: 'desk', ownByStore: true, order: 'dp_sort',
  show({ id }, context): Pick<consumeOrder.Desk, 'dp_status' | 'orderLink'> {
    const orderLink = seatingAt(id, context)
    return { dp_status: orderLink ? 2 : 1, orderLink }
  },
})

serve(consumeOrder.getDeskList, (query, context) => desks.all(query, { deskType: 'dp_type_id' }, context))
serve(consumeOrder.getDeskItemData, desks.read)
