/*
 * Gives tests an order in a mall without a request, by placing it with orderInMall and, unless
 * told otherwise, paying it with payOrder.
 */
import type { MallName } from '#store/mall.ts'
import type { Database } from '../../kit/database.ts'
import { openLedger } from '../../ledger/ledger.ts'
import { orderInMall, payOrder } from './orders.ts'

export const address = { ma_name: '沈清禾', ma_telephone: '19900000001', province: '浙江省', city: '杭州市', district: '西湖区', ma_address: '山月路22号' }

/** The member 10001 has just ordered one piece in a mall. */
export function orderedIn(db: Database, mall: MallName, { collected = false, paid = true, name = '手剥山核桃' } = {}) {
  // Times are in whole seconds, hence the division.
  const desk = { store: 1, account: { id: 1 }, now: Math.floor(Date.now() / 1000) }
  const place = { db, ledger: openLedger(db, desk), ...desk }
  const entry = Number(db.sql.get`SELECT id FROM records WHERE kind = ${`${mall}Goods`} AND data ->> 'jg_name' = ${name}`!.id)
  // Placing and paying share a transaction, so a payment that fails leaves no unpaid order behind.
  const id = db.transaction(() => {
    // Without an address the order counts as collected: it gets a pickup code, and no freight is
    // asked here. A delivered one has 8 freight.
    const id = orderInMall(mall, { member: 1, goods: [{ entry, quantity: 1, freight: collected ? 0 : 8 }], ...(!collected && { address }) }, place)
    if (paid) payOrder(id, place)
    return id
  })
  const { number, code } = db.sql.get`SELECT data ->> 'jo_order' number, data ->> 'jo_pickup_code' code FROM orders WHERE id = ${id}`!
  return { id, number: String(number), code: String(code) }
}
