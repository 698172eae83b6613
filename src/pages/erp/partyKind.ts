import { formatAmount } from '#shared/amount.ts'
import type { paymentSums } from '#shared/purchase.ts'
import type { Fact } from '#blocks/Facts.vue'
import type { RecordText } from '#blocks/list.ts'
import { formatTime } from '#blocks/time.ts'
import type { OpenDocument } from '#store/erpRepayment.ts'
import type { Id, Paged, Reply } from '#store/operation.ts'
import type { Figure, Side, TradeQuery } from './side.ts'

// Suppliers and customers have the same pages, and so has the money that is paid to and by them. A kind is what these call,
// ask and work out for themselves, with the side of its purchases or sales.

export interface NewPayment {
  party: Id
  /** 1 for certain documents, 2 an amount without any. */
  type: Id
  due: Figure
  /** What is paid of it, in percent. */
  rate: Figure
  discount: Figure
  paid: Figure
  note: string
}

/** One for several documents has a row for each. */
export interface Payment extends NewPayment {
  id: Id
  code?: string
  partyName: string
  document?: string
  /** What it paid of the document, and what was left to pay. */
  settled: Figure
  left?: Figure
  at: number
  /** What an amount without a document has paid. */
  others?: { code?: string; settled: Figure; left: Figure }[]
}

export interface PaymentQuery extends TradeQuery {
  type?: Id
}

type Stored = Record<string, any>

export interface PartyKind {
  side: Side
  words: {
    title: string
    empty: string
    /** What is saved, in titles and notices. */
    noun: string
    saved: string
    number: string
    /** Money is paid to suppliers and received from customers: 付 or 收. */
    way: string
    /** What becomes of a document's debt. */
    settle: string
    note: string
  }
  pages: Record<'list' | 'editor' | 'payments' | 'pay' | 'payOther', string>

  /** What its records call the fields that both have. */
  fields: Record<'name' | 'number' | 'group' | 'payable' | 'prepaid' | 'address' | 'note', string>
  facts: (record: Stored) => readonly Fact[]
  blank: Stored
  list: (query: any) => Promise<Reply<Paged<Stored>>>
  read: (id: Id) => Promise<Reply<Stored>>
  save: (record: any) => Promise<Reply>
  remove: (id: Id) => Promise<Reply>

  /** What its records are sorted into. */
  groups: {
    noun: string
    page: string
    saved: string
    field: string
    label: string
    missing: string
    empty: string
    all: () => Promise<Reply<Stored[]>>
    list: (query: any) => Promise<Reply<Paged<Stored>>>
    save: (group: any) => Promise<Reply>
    remove: (id: Id) => Promise<Reply>
  }

  sums: typeof paymentSums
  /** The documents of which something is owed. */
  open: (query: Pick<TradeQuery, 'code' | 'party' | 'page' | 'pSize'>) => Promise<Reply<Paged<OpenDocument>>>
  payments: (query: PaymentQuery) => Promise<Reply<Paged<Payment>>>
  pay: (payment: NewPayment, documents?: (OpenDocument & { amount: string })[]) => Promise<Reply>
}

/** What a payment left of a document's debt; nothing where it was for none. */
export const leftOf = (before?: Figure, paid?: Figure) => (before ?? '') === '' ? undefined : formatAmount(Number(before) - Number(paid))

/** What a purchase or a sale says while something of it is owed. */
export const documentText = (document: OpenDocument): RecordText => ({
  heading: document.gii_inventoryInCode,
  lines: [['剩余欠款：', document.gii_foldClause], ['', formatTime(document.created_at, 'YYYY-MM-DD HH:mm')]],
  more: [
    ['总金额：', document.gii_total], ['已付金额：', document.gii_primarySupplement], ['折扣率：', document.gii_discountRate], ['折扣额：', document.gii_discountAmount],
    ['结款折扣：', document.laterDiscount || ''],
  ],
})
