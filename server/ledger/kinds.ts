import { billKinds, type BillKind } from '#shared/billKinds.ts'
import type { Customer } from '#store/erpCustomer.ts'
import type { Depot } from '#store/erpDepot.ts'
import type { Supplier } from '#store/erpSupplier.ts'
import type { Database } from '../kit/database.ts'
import { declareSettings, setting, words } from '../kit/settings.ts'
import { billStamp } from '../kit/times.ts'

declare module '../kit/records.ts' {
  interface Kinds {
    supplier: Supplier
    customer: Customer
    depot: Depot
  }
}

interface Kind {
  name: string
  /** What its numbers begin with, unless the store has chosen something else. */
  prefix: string
  /** With whom it is business on account: what is not paid at once is owed. */
  party?: 'supplier' | 'customer'
  /** What each line does to the stock: goods come into its depot, go out of it, move to its target, or become as many as were counted. */
  stock?: 'in' | 'out' | 'move' | 'count'
  /** The kind of the documents that it pays or takes goods back of. */
  of?: string
}

export const kinds: Record<string, Kind> = {}

/** Makes kinds of documents known. Each subject names its own; those of customers' bills have their names already. */
export function nameKinds(named: { [kind in BillKind]?: Omit<Kind, 'name'> } | Record<string, Kind>) {
  for (const [kind, described] of Object.entries(named)) {
    const { name, prefix } = kinds[kind] = { name: billKinds[kind as BillKind], ...described }
    declareSettings({ [`prefix_invoice_${kind}`]: words(prefix, 10, `${name}单据前缀`) })
  }
}

/** The number that a document bears. */
export const codeOf = (db: Database, { kind, id, store, now }: { kind: string; id: number; store: number; now: number }) =>
  `${setting(db, store, `prefix_invoice_${kind}`)}${billStamp(now)}${String(id % 10_000).padStart(4, '0')}`

// Business on account and stock.
nameKinds({
  erpIn: { name: '采购入库', prefix: 'CG', party: 'supplier', stock: 'in' },
  erpOut: { name: '采购退货', prefix: 'CT', party: 'supplier', stock: 'out', of: 'erpIn' },
  erpPayment: { name: '付款单', prefix: 'FK', party: 'supplier', of: 'erpIn' },
  erpSale: { name: '销货出库', prefix: 'XH', party: 'customer', stock: 'out' },
  erpSaleReturn: { name: '销货退货', prefix: 'XT', party: 'customer', stock: 'in', of: 'erpSale' },
  erpRepayment: { name: '收款单', prefix: 'SK', party: 'customer', of: 'erpSale' },
  erpTurn: { name: '仓库调拨', prefix: 'DB', stock: 'move' },
  erpCheck: { name: '库存盘点', prefix: 'PD', stock: 'count' },
})
nameKinds({ returnGoods: { prefix: 'TH', stock: 'in' } })
