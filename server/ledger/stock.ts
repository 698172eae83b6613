import { formatAmount } from '#shared/amount.ts'
import type { Database } from '../kit/database.ts'
import { addRecord, findRecord } from '../kit/records.ts'
import { refuse } from '../kit/refuse.ts'
import { declareSettings, onOff, setting } from '../kit/settings.ts'
import { hundredths, yuan } from './amounts.ts'
import type { Line } from './booking.ts'
import { kinds, type DocumentKind } from './kinds.ts'
import type { Books } from './ledger.ts'

declareSettings({
  erp_erp_depotStatus: onOff(),
  erp_erp_defaultDepot: { initial: '', wrong: (depot, db, store) => !findRecord(db, 'depot', depot, store) && '仓库不存在或已被删除' },
})

/** What a store has, in one of its depots or in all. */
export function stockOf({ sql }: Database, store: number, goods: number, specification = 0, depot: number | null = null) {
  const { quantity } = sql.get`SELECT coalesce(sum(quantity), 0) quantity FROM stock
    WHERE store = ${store} AND goods = ${goods} AND specification = ${specification} AND depot = coalesce(${depot}, depot)`!
  return yuan(quantity)
}

/** The depot that counts where none is named: the one that the store has chosen, else its first. A store without any gets it with its first goods. */
export function homeDepot(db: Database, store: number) {
  const chosen = Number(setting(db, store, 'erp_erp_defaultDepot')) || 0
  const depot = db.sql.get`SELECT id FROM records WHERE kind = 'depot' AND store = ${store} ORDER BY id = ${chosen} DESC, id LIMIT 1`
  if (depot) return Number(depot.id)
  return addRecord(db, 'depot', { ed_code: '1', ed_name: '门店仓库', ed_place: '门店', ed_status: 1 }, { store, now: Math.floor(Date.now() / 1000) })
}

interface StockChange {
  name?: string
  goods: number
  specification?: number
  /** Unless given, the home depot gives what it holds, and the others the rest. */
  depot?: number
  amount: number
}

export function changeStock(books: Books, { name = '商品', goods, specification = 0, depot, amount }: StockChange, document: number) {
  const { db, desk: { store } } = books
  const difference = hundredths(amount)
  const named = depot === undefined ? undefined : findRecord(db, 'depot', depot, store) ?? refuse('仓库不存在')
  if (difference > 0) write(books, { goods, specification, depot: named?.id ?? homeDepot(db, store), difference }, document)
  if (difference >= 0) return

  let missing = -difference
  const holding = db.sql.all`SELECT depot, quantity FROM stock WHERE store = ${store} AND goods = ${goods} AND specification = ${specification}
    AND quantity > 0 AND depot = coalesce(${named?.id ?? null}, depot) ORDER BY depot` as { depot: number; quantity: number }[]
  const home = holding.length > 1 && homeDepot(db, store)
  for (const { depot: from, quantity } of holding.toSorted((a, b) => Number(b.depot === home) - Number(a.depot === home))) {
    const taken = Math.min(quantity, missing)
    if (taken) write(books, { goods, specification, depot: from, difference: -taken }, document)
    missing -= taken
  }
  if (missing) refuse(`${named ? `${named.ed_name}的` : ''}${name}库存不足，只剩${yuan(-difference - missing)}`)
}

interface Written {
  goods: number
  specification: number
  depot: number
  difference: number
}

function write({ db: { sql }, desk: { store, account, now } }: Books, { goods, specification, depot, difference }: Written, document: number) {
  if (difference > 0) sql.run`INSERT INTO stock (store, goods, specification, depot, quantity) VALUES (${store}, ${goods}, ${specification}, ${depot}, 0) ON CONFLICT DO NOTHING`
  const { quantity } = sql.get`UPDATE stock SET quantity = quantity + ${difference}
    WHERE store = ${store} AND goods = ${goods} AND specification = ${specification} AND depot = ${depot} RETURNING quantity`!
  sql.run`INSERT INTO stock_changes (store, goods, specification, depot, amount, quantity, document, operator, at)
    VALUES (${store}, ${goods}, ${specification}, ${depot}, ${difference}, ${quantity!}, ${document}, ${account.id}, ${now})`
}

export const articleName = ({ name, specificationName }: Pick<Line, 'name' | 'specificationName'>) => [name, specificationName].filter(Boolean).join(' ')

/** What the lines of a sale take off the shelf, each article once. */
export function piecesOf(lines: Line[]) {
  const pieces = new Map<string, { goods: number; specification: number; name: string; quantity: number }>()
  for (const line of lines) {
    const { goods, specification = 0, quantity, moved = quantity } = line
    const key = `${goods} ${specification}`
    if (moved) pieces.set(key, { goods, specification, name: articleName(line), quantity: formatAmount((pieces.get(key)?.quantity ?? 0) + moved) })
  }
  return [...pieces.values()]
}

/** Does to the stock what a line of this kind of document says. Gives what that changed in the line's depot. */
export function moveGoods(books: Books, kind: DocumentKind, line: Line, document: number) {
  const { depot, target, quantity, moved = quantity } = line
  const change = (amount: number, to = depot) => {
    changeStock(books, { ...line, name: articleName(line), depot: to, amount }, document)
    return amount
  }
  switch (kinds[kind].stock) {
    case 'in': return change(moved)
    case 'out': return change(-moved)
    case 'move':
      change(-moved)
      change(moved, target)
      return -moved
    case 'count': return change(quantity - stockOf(books.db, books.desk.store, line.goods, line.specification, depot))
    default: return 0
  }
}
