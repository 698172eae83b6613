/*
 * Keeps a store's tables and the guests who sit at them. A table holds no status of its own: it is
 * worked out from its seating record and from the rows in that seating's cart. Opening a table
 * adds the seating, ordering finds the cart through it, and ending it frees the table.
 */
import * as consumeOrder from '#store/consumeOrder.ts'
import type { Id } from '#store/operation.ts'
import { rowsIn, type Cart } from '../../checkout/carts.ts'
import { plainRecords, servePlain } from '../../http/plainRecords.ts'
import { serve, type Context } from '../../http/serve.ts'
import { whole } from '../../kit/input.ts'
import { addRecord, findRecord, recordsOf } from '../../kit/records.ts'
import { refuse } from '../../kit/refuse.ts'
import type { Ordered } from './orders.ts'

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

const seatingAt = (desk: number, { db, store }: Context) => recordsOf(db, 'seating', store, { dol_desk_id: desk })[0]

/**
 * The cart belongs to the seating and not to the table, so the next guests at the same table start
 * with an empty one. The SQL in endSeating and openRows builds the same 'seating ' plus id, so the
 * three must change together.
 */
const cartOf = (seating: number): Cart => ({ scene: 'consumeorder', owner: `seating ${seating}` })

/** The tables, each with its guests. */
const desks = plainRecords({
  kind: 'desk', ownByStore: true, order: 'dp_sort',
  show({ id }, context): Pick<consumeOrder.Desk, 'dp_status' | 'orderLink'> {
    const orderLink = seatingAt(id, context)
    const isOrdered = orderLink && rowsIn<Ordered>(cartOf(orderLink.id), context).some(({ data }) => data.ordered)
    // 1 is free, 2 is seated, and 3 means that at least one row has a count the kitchen knows of.
    // Rows that were ordered but not yet placed leave the table at 2.
    return { dp_status: isOrdered ? 3 : orderLink ? 2 : 1, orderLink }
  },
})

serve(consumeOrder.getDeskList, (query, context) => desks.all(query, { deskType: 'dp_type_id' }, context))

serve(consumeOrder.getUserList, (_, { db, store }) => recordsOf(db, 'staff', store, { pru_status: 1 }).map(({ id, pru_name }) => ({ id, pru_name })))

export const staffWith = (id: unknown, { db, store }: Context) => findRecord(db, 'staff', whole(id), store)

serve(consumeOrder.setDeskLinkData, ({ dol_desk_id, dol_principal_id, dol_people_number }, context) => {
  const { id: desk, dp_name } = desks.find(dol_desk_id, context)
  // Keeps a table to one seating at a time, which seatingAt relies on when it takes the first it
  // finds.
  if (seatingAt(desk, context)) refuse(`${dp_name}已经开台`)
  // A principal may be left out and is then stored as ''; one that is given has to be found among
  // this store's staff.
  const principal = whole(dol_principal_id) && (staffWith(dol_principal_id, context)?.id ?? refuse('该负责人已离职，请重新选择'))
  return { id: addRecord(context.db, 'seating', {
    dol_desk_id: desk, dol_principal_id: principal || '', dol_people_number: whole(dol_people_number) || refuse('请输入就餐人数'), dol_status: '1',
  }, context) }
})

/** The guests who sit at a table now. */
function seatedAt(desk: unknown, context: Context) {
  const { id, dp_name } = desks.find(desk, context)
  // The id in the result is that of the seating, not of the table, and cartOfDesk builds the
  // cart's owner from it.
  return { ...seatingAt(id, context) ?? refuse(`${dp_name}没有开台，可能已经结账`), dp_name }
}

serve(consumeOrder.getDeskLinkData, ({ deskId }, context) => seatedAt(deskId, context))

/** What they have ordered. */
export const cartOfDesk = (desk: unknown, context: Context) => cartOf(seatedAt(desk, context).id)

/**
 * Joining binds tighter than comparing in SQLite, so this compares 'seating 7' as a whole with the
 * owner. If that seating is already gone, nothing is deleted.
 */
export const endSeating = ({ owner }: Cart, { db }: Context) => void db.sql.run`DELETE FROM records WHERE kind = 'seating' AND 'seating ' || id = ${owner}`
