import { formatAmount } from '#shared/amount.ts'
import type { Depot } from '#store/erpDepot.ts'
import type { Database, Row } from '../kit/database.ts'
import { addRecord, findRecord } from '../kit/records.ts'
import { refuse } from '../kit/refuse.ts'
import { declareSettings, onOff, setting } from '../kit/settings.ts'
import { hundredths, sharesOf, yuan } from './amounts.ts'
import type { Line } from './booking.ts'
import { kinds, type DocumentKind } from './kinds.ts'
import type { Books } from './ledger.ts'

declareSettings({
  erp_erp_depotStatus: onOff(),
  erp_erp_defaultDepot: { initial: '', wrong: (depot, db, store) => !findRecord(db, 'depot', depot, store) && '仓库不存在或已被删除' },
})

/** What a store has, in one of its depots or in all that are open. */
export function stockOf({ sql }: Database, store: number, goods: number, specification = 0, depot?: number) {
  const { quantity } = depot
    ? sql.get`SELECT sum(quantity) quantity FROM stock WHERE store = ${store} AND goods = ${goods} AND specification = ${specification} AND depot = ${depot}`!
    : sql.get`SELECT sum(quantity) quantity FROM shelves WHERE store = ${store} AND goods = ${goods} AND specification = ${specification}`!
  return yuan(quantity ?? 0)
}

/** What one takes of goods by naming them: one, or all that is left of the last one. */
export const onePiece = (left: number) => left > 0 && left < 1 ? left : 1

/** The open depot that counts where none is named: the one that the store has chosen, else its first. */
export function usualDepot(db: Database, store: number) {
  const chosen = Number(setting(db, store, 'erp_erp_defaultDepot')) || 0
  const depot = db.sql.get`SELECT id FROM records WHERE kind = 'depot' AND store = ${store} AND data ->> 'ed_status' IN (1, '1')
    ORDER BY id = ${chosen} DESC, id LIMIT 1`
  return depot && Number(depot.id)
}

/** The usual depot. A store without any gets it with its first goods. */
export const homeDepot = (db: Database, store: number) => usualDepot(db, store)
  ?? addRecord(db, 'depot', { ed_code: '1', ed_name: '门店仓库', ed_place: '门店', ed_status: 1 }, { store, now: Math.floor(Date.now() / 1000) })

interface StockChange {
  name?: string
  goods: number
  specification?: number
  /** Unless given, the home depot gives what it holds, and the others that are open the rest. */
  depot?: number
  amount: number
}

type Arrival = (goods: { goods: number; specification: number; name: string }, db: Database) => void

const arrivals: Arrival[] = []

/** Lets a subject refuse goods before they come onto a shelf, or prepare for them. */
export const whenStocked = (prepare: Arrival) => void arrivals.push(prepare)

export function changeStock(books: Books, { name = '商品', goods, specification = 0, depot, amount }: StockChange, document: number) {
  const { db, desk: { store } } = books
  const difference = hundredths(amount)
  const named = depot === undefined ? undefined : findRecord(db, 'depot', depot, store) ?? refuse('仓库不存在')
  if (difference > 0) {
    for (const prepare of arrivals) prepare({ goods, specification, name }, db)
    write(books, { goods, specification, depot: named?.id ?? homeDepot(db, store), difference }, document)
  }
  if (difference >= 0) return

  const holding = (named
    ? db.sql.all`SELECT depot, quantity FROM stock WHERE store = ${store} AND goods = ${goods} AND specification = ${specification} AND depot = ${named.id}`
    : db.sql.all`SELECT depot, quantity FROM shelves WHERE store = ${store} AND goods = ${goods} AND specification = ${specification} ORDER BY depot`) as Row[] as Holding[]
  const home = holding.length > 1 && homeDepot(db, store)
  const from = takenFrom(holding.toSorted((a, b) => Number(b.depot === home) - Number(a.depot === home)), -difference, `${named ? `${named.ed_name}的` : ''}${name}`)
  for (const { depot, quantity } of from) write(books, { goods, specification, depot, difference: -quantity }, document)
}

interface Holding {
  depot: number
  quantity: number
}

/** What each depot gives, the first ones as much as they hold. */
function takenFrom(holding: Holding[], wanted: number, name: string) {
  let missing = wanted
  const taken = holding.map(({ depot, quantity }) => {
    const given = Math.min(quantity, missing)
    missing -= given
    return { depot, quantity: given }
  })
  return missing ? refuse(`${name}库存不足，只剩${yuan(wanted - missing)}`) : taken.filter(({ quantity }) => quantity)
}

const isClosed = ({ ed_status }: Pick<Depot, 'ed_status'>) => Number(ed_status) === 2

/** Where customers' goods come back to: the depot that they were in, or the home depot where nothing is sold from that any more. */
export const openDepot = ({ db, desk: { store } }: Books, depot: number) => isClosed(findRecord(db, 'depot', depot, store)!) ? homeDepot(db, store) : depot

/**
 * What is returned on account comes from where it lies by now: from the depot of its line and, as far as that lacks it, from
 * the others, with a line for each that gives.
 */
export function linesByDepot(books: Books, kind: DocumentKind, line: Line): Line[] {
  const { db, desk: { store } } = books
  const { goods, specification = 0, depot, origin, quantity, total } = line
  const own = origin && findRecord(db, 'depot', depot, store)
  if (!own) return [line]
  if (kinds[kind].stock === 'in') return [{ ...line, depot: openDepot(books, own.id) }]
  const holding = db.sql.all`SELECT depot, quantity FROM stock WHERE store = ${store} AND goods = ${goods} AND specification = ${specification}
    ORDER BY depot = ${own.id} DESC, depot = ${homeDepot(db, store)} DESC, depot` as Row[] as Holding[]
  const from = takenFrom(holding, hundredths(quantity), articleName(line))
  const totals = sharesOf(total, from.map(({ quantity }) => quantity))
  return from.map(({ depot, quantity }, index) => ({ ...line, depot, quantity: yuan(quantity), moved: yuan(quantity), total: totals[index]! }))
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
  const checkOpen = (id: number | undefined) => {
    const named = findRecord(books.db, 'depot', id)
    if (named && isClosed(named)) refuse(`${named.ed_name}已关闭，请选择其他仓库`)
  }
  switch (kinds[kind].stock) {
    case 'in':
      checkOpen(depot)
      return change(moved)
    case 'out':
      // What goes back to its supplier may come from there.
      if (!line.origin) checkOpen(depot)
      return change(-moved)
    case 'move':
      checkOpen(target)
      change(-moved)
      change(moved, target)
      return -moved
    case 'count': return change(line.moved ?? quantity - stockOf(books.db, books.desk.store, line.goods, line.specification, depot))
    default: return 0
  }
}
