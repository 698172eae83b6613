import { formatAmount } from '#shared/amount.ts'
import type { Database } from '../kit/database.ts'
import { ids, list } from '../kit/input.ts'
import { refuse } from '../kit/refuse.ts'
import type { Context } from '../http/serve.ts'
import { checkReserved } from './holds.ts'

// Carts that wait at the counter until they are paid for: those of a member, of a held order, or of the guest at this till.

export interface Cart {
  scene: string
  /** 0 for a guest. */
  member: number
  /** The held order, if it is one. */
  held?: number
}

export interface CartRow<Data> {
  id: number
  member: number
  held: number
  data: Data
}

const read = <Data>({ id, member, held_order, data }: Record<string, unknown>): CartRow<Data> =>
  ({ id: Number(id), member: Number(member), held: Number(held_order), data: JSON.parse(String(data)) })

const tillOf = ({ member, held }: Cart, { session }: Context) => member || held ? null : session

export function rowsIn<Data>(cart: Cart, context: Context) {
  const { db, store } = context
  const { scene, member, held = 0 } = cart
  const rows = held
    ? db.sql.all`SELECT * FROM cart_rows WHERE store = ${store} AND scene = ${scene} AND held_order = ${held} ORDER BY id`
    : db.sql.all`SELECT * FROM cart_rows WHERE store = ${store} AND scene = ${scene} AND held_order = 0 AND member = ${member}
        AND session IS ${tillOf(cart, context)} ORDER BY id`
  return rows.map(read<Data>)
}

export const idsOf = (rows: { id: number }[]) => rows.map(({ id }) => id)
export const totalOf = (rows: { total: number }[]) => formatAmount(rows.reduce((sum, { total }) => sum + total, 0))

/** The rows with these ids, as far as they are within reach of this till. */
export function findRows<Data>(scene: string, wanted: number[], { db, store, session }: Context) {
  return db.sql.all`SELECT * FROM cart_rows WHERE store = ${store} AND scene = ${scene} AND (session IS NULL OR session = ${session})
    AND id IN (SELECT value FROM json_each(${JSON.stringify(wanted)})) ORDER BY id`.map(read<Data>)
}

/** What a customer is about to pay for, by the rows that the page shows or by their ids: all of it must still be there. */
export function rowsToPay<Data>(scene: string, shown: unknown, member: { id: number } | undefined, context: Context) {
  const wanted = list(shown).flatMap(ids)
  const rows = findRows<Data>(scene, wanted, context)
  const isWhole = rows.length > 0 && rows.length === new Set(wanted).size && rows.every((row) => row.member === (member?.id ?? 0))
  return isWhole ? rows : refuse('购物车已变化，请刷新后重新结账')
}

export function putIn<Data>(cart: Cart, data: Data, context: Context) {
  const { scene, member, held = 0 } = cart
  const { lastInsertRowid } = context.db.sql.run`INSERT INTO cart_rows (scene, store, member, session, held_order, data)
    VALUES (${scene}, ${context.store}, ${member}, ${tillOf(cart, context)}, ${held}, ${JSON.stringify(data)})`
  return Number(lastInsertRowid)
}

export function changeRow<Data>(id: number, data: Data, context: Context) {
  checkReserved({ rows: [id] }, context)
  context.db.sql.run`UPDATE cart_rows SET data = ${JSON.stringify(data)} WHERE id = ${id}`
}

export function moveRows(rows: { id: number }[], to: Cart, context: Context) {
  for (const { id } of rows) {
    context.db.sql.run`UPDATE cart_rows SET member = ${to.member}, held_order = ${to.held ?? 0}, session = ${tillOf(to, context)} WHERE id = ${id}`
  }
}

export function dropRows(dropped: number[], { sql }: Database) {
  return Number(sql.run`DELETE FROM cart_rows WHERE id IN (SELECT value FROM json_each(${JSON.stringify(dropped)}))`.changes)
}
