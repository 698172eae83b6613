/*
 * Keeps the draft of a purchase or a sale on account and books it as a document. A Side holds what
 * differs between the two, and tradeDraft makes the read, add, change, drop and book functions
 * from it, which work on the draft found for that kind and context. Lines are stored as Written,
 * go to the page through `shown` and come back through `typed`. Amounts are not stored in the
 * draft but calculated from price, quantity and rate whenever they are needed.
 */
import type { purchaseLine, purchaseSums } from '#shared/purchase.ts'
import type { TradeDraftLine } from '#store/erpIn.ts'
import type { Id } from '#store/operation.ts'
import { editedIn } from '../../checkout/carts.ts'
import type { Context } from '../../http/serve.ts'
import { amount, text, whole } from '../../kit/input.ts'
import { findRecord } from '../../kit/records.ts'
import { refuse } from '../../kit/refuse.ts'
import { totalOf } from '../../ledger/amounts.ts'
import type { Line } from '../../ledger/booking.ts'
import { homeDepot, onePiece, stockOf } from '../../ledger/stock.ts'
import { changeLine, draftLines, draftOf, dropLines, putGoods, raised, takeLines, usesDepots, type Drafted, type DraftLine } from '../depots/drafts.ts'
import type { Article } from '../goods/articles.ts'

/**
 * What a draft line remembers. The depot is missing where the shop doesn't use depots.
 */
interface Written extends Drafted {
  depot?: number
  quantity: number
  price: number
  /** What of the price is charged, in whole percent. */
  rate: number
  note: string
}

interface Side {
  kind: 'erpIn' | 'erpSale'
  line: typeof purchaseLine
  sums: typeof purchaseSums
  priceOf: (article: Article) => number
  leastRate: number
  /** Goods leave their depot, which must have them. */
  takes?: boolean
}

interface Header {
  party: Id | undefined
  rate: unknown
  paid: unknown
  note: unknown
  lines: unknown
}

/** What of a price or an amount is charged, in whole percent. */
export function rateOf(sent: unknown, least: number) {
  // Both ends are allowed: with a least rate of 1, the rates 1 and 100 pass while 0 and 101 are
  // refused.
  const rate = whole(sent)
  return rate >= least && rate <= 100 ? rate : refuse(`折扣率应为${least}到100之间的整数`)
}

/** Writes purchases or sales on account. */
export function tradeDraft({ kind, line: charge, sums, priceOf, leastRate, takes }: Side) {
  // Turns a line in the page's field names into its stored form. A depot that was sent must be
  // found in this store; without one, or where depots aren't used, depotFor decides.
  function typed({ eb_goodsNumber, eb_goodsPrice, eb_goodsDiscountRate, eb_goodsNote, depot_id }: Partial<TradeDraftLine>, article: Article, context: Context) {
    // The line may be older than the choice of depots.
    const depot = usesDepots(context) && whole(depot_id) ? findRecord(context.db, 'depot', depot_id, context.store)?.id ?? refuse('请选择仓库') : depotFor(article, context)
    return {
      depot, quantity: amount(eb_goodsNumber), price: amount(eb_goodsPrice), rate: rateOf(eb_goodsDiscountRate, leastRate), note: text(eb_goodsNote, 200, '备注'),
    }
  }

  function checked(written: Written, { name, specificationName }: Article, { db, store }: Context) {
    const { goods, specification, depot, quantity } = written
    const held = stockOf(db, store, goods, specification, depot)
    // Taking exactly what is held is fine: with 5 in the depot, 5 passes and 6 is refused. A side
    // without `takes` is never held back by stock.
    if (takes && quantity > held) refuse(`${findRecord(db, 'depot', depot)?.ed_name ?? ''}${name}${specificationName}库存不足，只剩${held}`)
    return written
  }

  /** Goods leave the home depot unless only another one has enough. */
  function depotFor({ goods, specification }: Article, context: Context) {
    if (!usesDepots(context)) return
    const { db, store } = context
    const home = homeDepot(db, store)
    // The search starts when the home depot has less than 1, and the fullest shelf of this store
    // wins. With 0 at home, 3 in one depot and 8 in another, the one with 8 is chosen. If no shelf
    // is found, the home depot stays.
    const other = takes && stockOf(db, store, goods, specification, home) < 1
      && db.sql.get`SELECT depot FROM shelves WHERE store = ${store} AND goods = ${goods} AND specification = ${specification} ORDER BY quantity DESC`
    return other ? Number(other.depot) : home
  }

  // depot_number is the stock of the line's own depot, whereas goodsNumber, sent for a side that
  // takes goods, is asked for without a depot.
  function shown({ id, data, article }: DraftLine<Written>, { db, store }: Context): TradeDraftLine {
    const { goods, specification, depot, quantity, price, rate, note } = data
    const { total, discount, discountedPrice } = charge(data)
    return {
      id, eb_goodsName: article.name, eb_specificationName: article.specificationName,
      depot_id: depot ?? '', depot_number: stockOf(db, store, goods, specification, depot),
      ...(takes && { goodsNumber: { gn_number: stockOf(db, store, goods, specification) } }),
      eb_goodsNumber: quantity, eb_goodsPrice: price, eb_goodsDiscountRate: rate, eb_goodsNote: note,
      eb_goodsCashAmount: total, eb_goodsFoldAmount: discount, eb_discountAfterAmount: discountedPrice,
    }
  }

  return {
    read: (context: Context) => draftLines<Written>(draftOf(kind, context), context).map((line) => shown(line, context)),

    add: (sent: object, context: Context) => putGoods<Written>(draftOf(kind, context), sent, context, (article, before, more) => {
      // The order of the spread matters: a line already in the draft overrides the defaults with
      // its own depot, price, rate and note, and the quantity comes last so that the raised one
      // counts.
      const { goods, specification } = article
      const depot = depotFor(article, context)
      // The first piece of goods that leave is sized by onePiece from the stock in the chosen
      // depot; otherwise the step is 1. An amount sent along goes before both.
      const one = takes && !before ? onePiece(stockOf(context.db, context.store, goods, specification, depot)) : 1
      return checked({ goods, specification, depot, price: priceOf(article), rate: 100, note: '', ...before, quantity: raised(before?.quantity, more ?? one) }, article, context)
    }),

    // The stored line is first written out as the page would see it, the edits are laid over it,
    // and the whole is parsed again. So a field that wasn't sent keeps its value, and a small edit
    // passes the same checks as a full line.
    change: (sent: Partial<TradeDraftLine>, context: Context) => changeLine<Written>(draftOf(kind, context), sent.id, context, (line) =>
      checked({ ...line.data, ...typed({ ...shown(line, context), ...editedIn(sent, { eb_goodsNumber: line.data.quantity }) }, line.article, context) }, line.article, context)),

    drop: (wanted: unknown, context: Context) => void dropLines(draftOf(kind, context), context, wanted),

    /** Makes the document of the lines as the page shows them. What they come to is worked out here. */
    book({ party, rate, paid, note, lines: shown }: Header, context: Context) {
      const lines = takeLines<Written>(draftOf(kind, context), shown, context).map(({ data, article, shown: sent }): Line => {
        // What the page sent replaces the draft's depot, quantity, price, rate and note, but its
        // totals are ignored.
        const line = { ...data, ...typed(sent, article, context) }
        const { total, discountedPrice } = charge(line)
        const { name, specificationName, code, cost } = article
        // listPrice keeps the price before the reduction and `price` the one after it. The rate is
        // saved in `data`, where termsOf reads it.
        return { ...line, name, specificationName, code, cost, listPrice: line.price, price: discountedPrice, total, data: { rate: line.rate } }
      })
      // The rate of the whole document may go down to 1, whatever leastRate demands of its lines.
      const header = { rate: rateOf(rate, 1), paid: amount(paid) }
      const { discount, paid: real } = sums(totalOf(lines), header)
      // sums can return less than was entered. Such a payment is refused, not quietly booked at
      // the smaller amount.
      if (real < header.paid) refuse('本次付款不能大于应付金额')
      context.ledger.book({ kind, party: whole(party), lines, ruleDiscount: discount, paid: real, note: text(note, 500, '备注'), data: { rate: header.rate } })
    },
  }
}
