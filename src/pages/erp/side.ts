import { formatAmount } from '#shared/amount.ts'
import type { purchaseLine, purchaseSums } from '#shared/purchase.ts'
import type { Question } from '#blocks/confirm.ts'
import type { PickedGoods } from '#blocks/goods.ts'
import type { Purchase, PurchaseReturn, TradeDraftLine } from '#store/erpIn.ts'
import type { Id, Paged, Reply } from '#store/operation.ts'

// Purchases and sales on account have the same pages. A side is what they call, ask and work out for themselves.

export type Figure = number | string

export interface Trade {
  id: Id
  code: string
  party?: string
  total: Figure
  discount: number
  paid: Figure
  laterDiscount?: number
  /** Still. */
  owed?: Figure
  pieces: Figure
  note?: string
  at: number
}

export interface TradeLine {
  id: Id
  name: string
  code?: string
  depot?: string
  price: Figure
  quantity: Figure
  total: Figure
}

export interface WholeTrade {
  trade: Trade
  /** With what came back of each before. */
  lines: (TradeLine & { returned: Figure; refunded: Figure })[]
}

/** What comes back now, for each line. */
export interface ReturningLine {
  quantity: number
  refund: number
}

export interface TradeReturn {
  id: Id
  code: string
  /** The number of the document whose goods came back. */
  origin?: string
  party?: string
  total: Figure
  pieces: Figure
  isSettled: boolean
  at: number
  lines: (TradeLine & { rate: Figure; discount: Figure; share: number; note?: string })[]
}

export interface TradeQuery {
  code?: string
  party?: Id
  startTime?: Id
  endTime?: Id
  page: number
  pSize: number
}

/** What a document says beside its lines. */
export interface Header {
  party: Id | null
  rate: number
  /** Unless somebody has typed it, all that is due. */
  paid?: number
  note: string
}

/** `Stored` is a document as the server gives it. */
export interface Side<Stored = any> {
  words: {
    entry: string
    /** What is done, what happens to the goods, and with whom. */
    trade: string
    move: string
    party: string
    depot: string
    price: string
  }
  pages: Record<'list' | 'entry' | 'detail' | 'giveBack' | 'returns' | 'parties', string>
  parties: () => Promise<Reply<any[]>>
  /** The field with a party's name. */
  nameField: string

  line: typeof purchaseLine
  sums: typeof purchaseSums
  /** The least that may be charged of a line's price, in percent. */
  leastRate: number
  draft: {
    read: () => Promise<Reply<TradeDraftLine[]>>
    add: (goods: { goodsCode: string } | PickedGoods[]) => Promise<Reply<number | null>>
    save: (row: TradeDraftLine) => Promise<Reply>
    remove: (id: Id) => Promise<Reply>
    clear: (ids: Id[]) => Promise<Reply>
    /** What keeps a line out of a document. */
    lacks?: (row: TradeDraftLine) => string | false
  }
  /** Put to the user before the document is made, and before its lines are deleted. */
  ask: Question
  askToClear: (lines: number) => Question
  /** A discount holds for the lines that it was given for. */
  resetsRate?: boolean
  /** Whoever deletes a line chooses the party anew. */
  forgets?: boolean
  /** Choosing goods and making the document need rights of their own. */
  asksForRights?: boolean
  book: (header: Header, invoice: Partial<Purchase>, lines: TradeDraftLine[]) => Promise<Reply>

  list: (query: TradeQuery) => Promise<Reply<Paged<Trade>>>
  read: (id: Id) => Promise<Reply<WholeTrade & { stored: Stored }>>
  /** Whether a refund can be paid at once. */
  asksIfSettled?: boolean
  giveBack: (stored: Stored, returning: ReturningLine[], sums: ReturningLine, isSettled: boolean) => Promise<Reply>
  returns: (query: TradeQuery) => Promise<Reply<Paged<TradeReturn>>>
  settle: (ids: Id[]) => Promise<Reply>
}

/** What both kinds of documents say, and both kinds of returns. */
export const tradeOf = (invoice: Omit<Purchase, 'goodssupplier_id' | 'supplier'>): Trade => ({
  id: invoice.id, code: invoice.gii_inventoryInCode, total: invoice.gii_total, discount: formatAmount(invoice.gii_discountAmount), paid: invoice.gii_primarySupplement,
  laterDiscount: invoice.laterDiscount, owed: invoice.gii_foldClause, pieces: invoice.gii_totalPurchaseNum, note: invoice.gii_note, at: invoice.created_at,
})

export const returnOf = (invoice: Omit<PurchaseReturn, 'supplier' | 'outDetailData'>): Omit<TradeReturn, 'lines'> => ({
  id: invoice.id, code: invoice.gii_inventoryInCode, origin: invoice.gii_inventoryErpInCode, total: invoice.gii_returnAmount, pieces: invoice.gii_returnQuantity,
  isSettled: Number(invoice.gii_settle_status) === 1, at: invoice.created_at,
})

/** What the discount on the whole document has taken off a refund. Less than a cent a piece is only rounding. */
export function shareOf(price: Figure, quantity: Figure | undefined, refund: Figure | undefined) {
  const share = formatAmount(Number(price) * Number(quantity) - Number(refund))
  return share > Number(quantity) / 100 ? share : 0
}

/** Answers with the same in another form. */
export async function shownAs<Stored, Shown>(request: Promise<Reply<Stored>>, show: (stored: Stored) => Shown): Promise<Reply<Shown>> {
  const reply = await request
  return { ...reply, data: reply.data && show(reply.data) as any }
}

export const pageOf = <Row, Shown>(request: Promise<Reply<Paged<Row>>>, show: (row: Row) => Shown) =>
  shownAs(request, (page) => ({ ...page, list: (page.list ?? []).map(show) }))
