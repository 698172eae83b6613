import { billKinds } from '#shared/billKinds.ts'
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
  /** Customers' bills have their names in the lists of bills. */
  name?: string
  /** What its numbers begin with, unless the store has chosen something else. */
  prefix: string
  /** What each line does to the stock: goods come into its depot, go out of it, move to its target, or become as many as were counted. */
  stock?: 'in' | 'out' | 'move' | 'count'
  /** A customer consumes: she grows by it, and others may earn. */
  consumption?: true
  /** With whom it is business on account: what is not paid at once is owed. */
  party?: 'supplier' | 'customer'
  /** The kind of the documents that it pays or takes goods back of. */
  of?: string
}

const described = {
  consume: { prefix: 'XF', stock: 'out', consumption: true },
  quickConsume: { prefix: 'KS', consumption: true },
  addCount: { prefix: 'JC', consumption: true },
  addGroupCount: { prefix: 'TC', consumption: true },
  addDuration: { prefix: 'JS', consumption: true },
  addGroupDuration: { prefix: 'TS', consumption: true },
  oilConsume: { prefix: 'YP', consumption: true },
  consumeorder: { prefix: 'TD', stock: 'out', consumption: true },
  fastfood: { prefix: 'KCD', stock: 'out', consumption: true },
  wxmall: { prefix: 'SC', stock: 'out' },
  jfmall: { prefix: 'JF', stock: 'out' },
  returnGoods: { prefix: 'TH', stock: 'in' },
  rechargeMoney: { prefix: 'CZ' },
  instalment: { prefix: 'FQ' },
  Paidreg: { prefix: 'KK' },
  // Nothing is paid with it, and most members rise by what they consume.
  memberUpgrade: { name: '会员升级', prefix: 'SJ' },
  deductMoney: { prefix: 'KF' },
  addPoints: { prefix: 'ZJ' },
  deductPoint: { prefix: 'KJF' },
  deductCount: { prefix: 'KC' },
  deductDuration: { prefix: 'KJ' },
  Kmjh: { prefix: 'KM' },
  checkin: { prefix: 'QD' },
  Market: { prefix: 'FY' },
  couponCheck: { prefix: 'HX' },
  take: { prefix: 'TX' },
  partnerPay: { prefix: 'HH' },

  erpIn: { name: '采购入库', prefix: 'CG', party: 'supplier', stock: 'in' },
  erpOut: { name: '采购退货', prefix: 'CT', party: 'supplier', stock: 'out', of: 'erpIn' },
  erpPayment: { name: '付款单', prefix: 'FK', party: 'supplier', of: 'erpIn' },
  erpSale: { name: '销货出库', prefix: 'XH', party: 'customer', stock: 'out' },
  erpSaleReturn: { name: '销货退货', prefix: 'XT', party: 'customer', stock: 'in', of: 'erpSale' },
  erpRepayment: { name: '收款单', prefix: 'SK', party: 'customer', of: 'erpSale' },
  erpTurn: { name: '仓库调拨', prefix: 'DB', stock: 'move' },
  erpCheck: { name: '库存盘点', prefix: 'PD', stock: 'count' },

  // Books nothing: held orders only have a number.
  consumeHangUp: { name: '消费挂单', prefix: 'GD' },
} satisfies Record<string, Kind>

/** Customers' bills, business on account and of stock. */
export type DocumentKind = keyof typeof described

/** What each kind of document is called and does. Several subjects may book the same. */
export const kinds = Object.fromEntries(Object.entries<Kind>(described).map(([kind, words]) =>
  [kind, { name: billKinds[kind as keyof typeof billKinds], ...words }])) as Record<DocumentKind, Kind & { name: string }>

/** What a stored document is called. */
export const nameOfKind = (kind: unknown) => kinds[kind as DocumentKind].name

for (const [kind, { name, prefix }] of Object.entries(kinds)) declareSettings({ [`prefix_invoice_${kind}`]: words(prefix, 10, `${name}单据前缀`) })

/** The kinds whose lines do this to the stock. */
export const kindsMoving = (stock: Kind['stock']) => (Object.keys(kinds) as DocumentKind[]).filter((kind) => kinds[kind].stock === stock)

/** The kinds by which customers grow. */
export const consumptionKinds = (Object.keys(kinds) as DocumentKind[]).filter((kind) => kinds[kind].consumption)

/** The number that a document bears. */
export const codeOf = (db: Database, { kind, id, store, now }: { kind: DocumentKind; id: number; store: number; now: number }) =>
  `${setting(db, store, `prefix_invoice_${kind}`)}${billStamp(now)}${String(id % 10_000).padStart(4, '0')}`
