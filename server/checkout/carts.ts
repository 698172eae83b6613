import { recounted, recountedElsewhere } from '#shared/recount.ts'
import type { Context } from '../http/serve.ts'
import type { Database } from '../kit/database.ts'
import { whenDue } from '../kit/due.ts'
import { ids, list } from '../kit/input.ts'
import { refuse } from '../kit/refuse.ts'
import { checkReserved, otherSales, type Paying } from './holds.ts'

/** What waits on the server until it is paid for or booked. */
export interface Cart {
  /** In which it will be. */
  scene: string
  /** One of any kind: `member 5`, `held 12`, `till …` for its guests, a table, an account with its draft. */
  owner: `${string} ${string | number}`
}

export interface CartRow<Data> {
  id: number
  owner: string
  data: Data
}

const read = <Data>({ id, owner, data }: Record<string, unknown>): CartRow<Data> =>
  ({ id: Number(id), owner: String(owner), data: JSON.parse(String(data)) })

/** The open cart of a member or, without one, of the guests at this till. */
export const customersCart = (scene: string, member: number, { session }: Context): Cart =>
  ({ scene, owner: member ? `member ${member}` : `till ${session}` })

/** Those of guests at tills whose session has ended. */
export function abandonedCarts(scene: string, { db, store, now }: Context) {
  return db.sql.all`SELECT DISTINCT owner FROM cart_rows WHERE store = ${store} AND scene = ${scene}
    AND session NOT IN (SELECT token FROM sessions WHERE expires > ${now})`.map(({ owner }) => ({ scene, owner }) as Cart)
}

/** The rows of a cart, or those of them with these ids. A sale that is paid anew finds its own wherever they were put meanwhile. */
export function rowsIn<Data>({ scene, owner }: Cart, { db, store, sale = 0 }: Paying, wanted?: number[]) {
  const rows = db.sql.all`SELECT * FROM cart_rows WHERE id IN (SELECT id FROM cart_rows WHERE store = ${store} AND scene = ${scene} AND owner = ${owner}
    UNION ALL SELECT value FROM snapshots, json_each(data, '$.rows') WHERE snapshots.id = ${sale} AND store = ${store} AND scene = ${scene}) ORDER BY id`.map(read<Data>)
  return wanted ? rows.filter(({ id }) => wanted.includes(id)) : rows
}

export const idsOf = (rows: { id: number }[]) => rows.map(({ id }) => id)

/** The rows with these ids in any cart of the scene, but for those of other tills' guests. */
export function findRows<Data>(scene: string, wanted: number[], { db, store, session }: Context) {
  return db.sql.all`SELECT * FROM cart_rows WHERE store = ${store} AND scene = ${scene} AND (session IS NULL OR session = ${session})
    AND id IN (SELECT value FROM json_each(${JSON.stringify(wanted)})) ORDER BY id`.map(read<Data>)
}

/** What a customer is about to pay for, by the rows that the page shows or by their ids: all of it must still be in the cart. */
export function rowsToPay<Data>(cart: Cart, shown: unknown, context: Paying, changed = '购物车已变化，请核对后重新结账') {
  const wanted = list(shown).flatMap(ids)
  const rows = rowsIn<Data>(cart, context, wanted)
  return rows.length > 0 && rows.length === new Set(wanted).size ? rows : refuse(changed)
}

/** The row that more of the same goes into: none that a customer is paying for by code or at another till. */
export function rowFor<Data>(cart: Cart, context: Context, isSame: (data: Data) => boolean) {
  const paid = otherSales(context).flatMap(({ rows }) => rows)
  return rowsIn<Data>(cart, context).findLast(({ id, data }) => isSame(data) && !paid.includes(id))
}

export function putIn<Data>({ scene, owner }: Cart, data: Data, { db, store }: Context) {
  return Number(db.sql.run`INSERT INTO cart_rows (scene, store, owner, data) VALUES (${scene}, ${store}, ${owner}, ${JSON.stringify(data)})`.lastInsertRowid)
}

export function changeRow<Data>(id: number, data: Data, context: Context) {
  checkReserved({ rows: [id] }, context)
  context.db.sql.run`UPDATE cart_rows SET data = ${JSON.stringify(data)} WHERE id = ${id}`
}

/**
 * What is to be changed in a row: of one that says which of its fields were edited, only those. Others may have changed how many
 * there are now since its user saw it.
 */
export function editedIn<Row extends object>({ edited, recount, ...row }: Row & { edited?: unknown; recount?: unknown }, now: { [Field in keyof Row]?: number } = {}) {
  const change = (edited === undefined ? row : Object.fromEntries(Object.entries(row).filter(([name]) => list(edited).includes(name)))) as Partial<Row>
  for (const [field, number] of Object.entries(now)) {
    if (field in change && recount) Object.assign(change, { [field]: recounted(number, change[field as keyof Row] as number, recount) ?? refuse(recountedElsewhere(number)) })
  }
  return change
}

/** Also of what is being paid for: its customer has stepped aside. */
export function moveRows(rows: { id: number }[], { owner }: Cart, { db }: Context) {
  for (const { id } of rows) db.sql.run`UPDATE cart_rows SET owner = ${owner} WHERE id = ${id}`
}

/** Seconds, as long as a sale is kept that is not booked yet. */
const kept = 90 * 86_400

/** No page shows them any more, but a customer who has stepped aside may still pay for them. */
export function leaveRows(rows: { id: number }[], { db, now }: Context) {
  for (const { id } of rows) db.sql.run`UPDATE cart_rows SET due = ${now + kept} WHERE id = ${id}`
}

whenDue('cart_rows', 'due IS NOT NULL', ({ id }, { sql }) => void sql.run`DELETE FROM cart_rows WHERE id = ${id}`)

export function dropRows(dropped: number[], context: Context) {
  checkReserved({ rows: dropped }, context)
  return takeRows(dropped, context.db)
}

/** How many pieces there are of each row; null where it holds none. */
export const piecesIn = (rows: number[], { sql }: Database) =>
  rows.map((id) => sql.get`SELECT data ->> '$.quantity' pieces FROM cart_rows WHERE id = ${id}`!.pieces as number | null)

/** What is billed leaves its cart. Pieces that were added since it was made ready are still to be paid for, and new to the kitchen. */
export function takeBilled(rows: number[], pieces: (number | null)[], db: Database) {
  for (const [index, id] of rows.entries()) {
    const billed = pieces[index] ?? null
    const { changes } = db.sql.run`UPDATE cart_rows SET data = json_replace(data,
      '$.quantity', round(data ->> '$.quantity' - ${billed}, 2), '$.ordered', max(round(data ->> '$.ordered' - ${billed}, 2), 0))
      WHERE id = ${id} AND data ->> '$.quantity' > ${billed}`
    if (!changes) takeRows([id], db)
  }
}

function takeRows(dropped: number[], { sql }: Database) {
  return Number(sql.run`DELETE FROM cart_rows WHERE id IN (SELECT value FROM json_each(${JSON.stringify(dropped)}))`.changes)
}
