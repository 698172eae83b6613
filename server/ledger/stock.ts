import type { Database } from '../kit/database.ts'

/** What a store has, in one of its depots or in all. */
export function stockOf({ sql }: Database, store: number, goods: number, specification = 0, depot: number | null = null) {
  const { quantity } = sql.get`SELECT coalesce(sum(quantity), 0) quantity FROM stock
    WHERE store = ${store} AND goods = ${goods} AND specification = ${specification} AND depot = coalesce(${depot}, depot)`!
  return Number(quantity) / 100
}
