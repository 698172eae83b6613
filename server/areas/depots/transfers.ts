/*
 * Moves goods between the depots of a store. Lines are gathered in a draft, edited there, and
 * booked together as one `erpTurn` document, which takes them out of the draft. Each account has a
 * separate draft for each source depot, so an operation must know the source, or go through the
 * drafts of several depots. A booked line remembers what both depots held before the transfer, and
 * the list of past transfers shows those numbers.
 */
import { formatAmount } from '#shared/amount.ts'
import * as erpDepot from '#store/erpDepot.ts'
import type { Edited } from '#store/operation.ts'
import { editedIn, type Cart } from '../../checkout/carts.ts'
import { conditionsOf, since, until } from '../../http/filters.ts'
import { serve, type Context } from '../../http/serve.ts'
import type { Row } from '../../kit/database.ts'
import { amount, text, whole } from '../../kit/input.ts'
import { pageOfRows } from '../../kit/lists.ts'
import { findRecord, recordsOf } from '../../kit/records.ts'
import { refuse } from '../../kit/refuse.ts'
import { yuan } from '../../ledger/amounts.ts'
import { homeDepot, onePiece, stockOf } from '../../ledger/stock.ts'
import { changeLine, draftLines, draftOf, dropLines, putGoods, raised, takeLines, usesDepots, type Drafted } from './drafts.ts'

interface Written extends Drafted {
  /** One for each time that the goods were read, unless somebody typed how many there are. */
  quantity: number
  /** The depot that gets them. */
  target?: number
  note?: string
}

/**
 * Looks within the current store, so the id of another store's depot finds nothing.
 */
const depotWith = (id: unknown, { db, store }: Context) => findRecord(db, 'depot', id, store)
const sourceWith = (id: unknown, context: Context) => depotWith(id, context) ?? refuse('请选择调出仓库')

/** What is to leave a depot waits in a draft of its own. */
function draftFrom(depot: number, context: Context): Cart {
  // The depot becomes part of the owner: account 7 taking from depot 3 gets the owner "account 7
  // depot 3". Goods gathered for two sources thus never share a line.
  const { scene, owner } = draftOf('erpTurn', context)
  return { scene, owner: `${owner} depot ${depot}` }
}

/**
 * An id of 0 stands for all depots of the store.
 */
const draftsFrom = (depot: unknown, context: Context) =>
  recordsOf(context.db, 'depot', context.store).filter(({ id }) => !whole(depot) || id === whole(depot)).map(({ id }) => draftFrom(id, context))

serve(erpDepot.getBufferListData, ({ depotId }, context) => {
  // As long as no known depot is chosen, the page gets an empty list and no refusal.
  const depot = depotWith(depotId, context)
  return depot ? draftLines<Written>(draftFrom(depot.id, context), context).map(({ id, data, article }) => ({
    id, depot_id: data.target, depot_number: data.target && stockOf(context.db, context.store, data.goods, data.specification, data.target), eb_goodsNote: data.note,
    eb_goodsName: article.name, eb_specificationName: article.specificationName, eb_goods_code: article.code, eb_goodsPrice: article.cost,
    out_depot_number: stockOf(context.db, context.store, data.goods, data.specification, depot.id),
    eb_returnNumber: data.quantity, eb_goodsCashAmount: formatAmount(article.cost * data.quantity),
  })) : []
})

serve(erpDepot.setTurnBuffer, ({ in_store_id, ...line }, context) => {
  const depot = sourceWith(in_store_id, context)
  // A line is sought only in the draft of the named source, so an id from the draft of another
  // depot is refused as no longer listed.
  if ('id' in line) return void changeLine<Written>(draftFrom(depot.id, context), line.id, context, ({ data }) => ({ ...data, ...changed(line, data, context) }))
  // A bar code comes with its other fields in `sent`. Picked goods come in `goodsData`, which is
  // spread into an object because `putGoods` looks for them under numbered names.
  const { goodsCode, goodsData, depot_id, ...sent } = line
  return putGoods<Written>(draftFrom(depot.id, context), goodsCode === undefined ? { ...goodsData } : { goodsCode, ...sent }, context, (article, before, more) => {
    const { goods, specification, name, specificationName } = article
    // Nothing can leave a depot that has none of it, so a stock of 0 refuses the article by name.
    const held = stockOf(context.db, context.store, goods, specification, depot.id) || refuse(`${depot.ed_name}没有${name}${specificationName}`)
    // As `before` is spread after `target`, a depot already chosen for the line survives another
    // reading of the goods. Each reading without a count adds 1, so a line of 2 becomes 3; a typed
    // 5 makes it 7, and -5 makes it 0. A new line without a count starts with what `onePiece`
    // gives for the stock held.
    return { target: depotWith(depot_id, context)?.id, ...before, goods, specification, quantity: before || more !== undefined ? raised(before?.quantity, more ?? 1) : onePiece(held) }
  })
})

/** What is to be changed in a line. */
function changed(sent: Edited<erpDepot.TransferDraftLine>, { quantity }: Written, context: Context): Partial<Written> {
  // Only fields that were sent enter the result, since it is spread over the stored line and an
  // undefined quantity would wipe the old one. A `depot_id` that matches no depot does clear the
  // target.
  const { eb_returnNumber, depot_id, eb_goodsNote } = editedIn(sent, { eb_returnNumber: quantity })
  return {
    ...(eb_returnNumber !== undefined && { quantity: amount(eb_returnNumber) }),
    ...(depot_id !== undefined && { target: depotWith(depot_id, context)?.id }),
    ...(eb_goodsNote !== undefined && { note: text(eb_goodsNote, 200, '备注') }),
  }
}

serve(erpDepot.delBuffer, (id, context) => {
  // The id alone does not tell the source depot, so each draft is tried; `dropLines` drops just
  // the rows it finds in that draft.
  for (const draft of draftsFrom(0, context)) dropLines(draft, context, id)
})

serve(erpDepot.cleanBufferData, ({ depotId }, context) => {
  for (const draft of draftsFrom(depotId, context)) dropLines(draft, context)
})

serve(erpDepot.setTurnData, ({ dtd_out_depot, detailData }, context) => {
  const { db, store, ledger } = context
  const source = sourceWith(dtd_out_depot, context)
  // Target, quantity and note are booked as the page shows them, not as the draft stored them. The
  // article itself, with its cost, comes from the draft line.
  const lines = takeLines<Written>(draftFrom(source.id, context), detailData, context).map(({ article, shown }) => {
    const { goods, specification, name, specificationName, code, cost } = article
    const { depot_id, eb_returnNumber, eb_goodsNote } = shown as Partial<erpDepot.TransferDraftLine>
    // In a store that does not choose depots, the goods go to the home depot, whatever the page
    // sent.
    const target = depotWith(usesDepots(context) ? depot_id : homeDepot(db, store), context) ?? refuse(`请选择${name}${specificationName}的调入仓库`)
    if (target.id === source.id) refuse(`${name}${specificationName}已在${source.ed_name}，请选择其他仓库`)
    // An amount of 0 is refused like a missing one.
    const quantity = amount(eb_returnNumber) || refuse(`请输入${name}${specificationName}的调拨数量`)
    // Must be read before `ledger.book` below, as the line is to keep what both depots held until
    // then.
    const before = (depot: number) => stockOf(db, store, goods, specification, depot)
    // A transfer is valued at cost: 4 pieces at 2.5 give a total of 10, and list price and price
    // are the cost as well.
    return {
      goods, specification, name, specificationName, code, cost, quantity, listPrice: cost, price: cost, total: formatAmount(cost * quantity),
      depot: source.id, target: target.id, note: text(eb_goodsNote, 200, '备注'), data: { from: before(source.id), to: before(target.id) },
    }
  })
  ledger.book({ kind: 'erpTurn', lines })
})

serve(erpDepot.getTurnListData, (query, context) => {
  const { db, store } = context
  const depot = whole(query.depotId)
  // 1 lists what came into the depot and 2 what left it. Another value gives undefined, and lines
  // match with the depot on either side. Without a depot, the direction is ignored.
  const direction = { 1: 'target = ?', 2: 'lines.depot = ?' }[whole(query.inModel)]
  const { rows, page } = pageOfRows(db, { columns: 'lines.*, at', from: 'lines JOIN documents ON documents.id = document', order: 'lines.id DESC' }, [
    ['documents.kind = ? AND documents.store = ?', 'erpTurn', store],
    depot > 0 && (direction ? [direction, depot] : ['(lines.depot = ? OR target = ?)', depot, depot]),
    ...conditionsOf(query, { text: ['lines.name', 'lines.code'], startTime: since('at'), endTime: until('at'), depotId: false, inModel: false }, context),
  ], query)
  return { list: rows.map((line) => transferLine(line, context)), page }
})

function transferLine(line: Row, context: Context): erpDepot.TransferLine {
  // Written by `setTurnData`: the stock before that transfer, not the present one.
  const { from, to } = JSON.parse(line.data)
  return {
    id: line.id, dtd_goods_name: line.name, dtd_spe_name: line.specification_name, dtd_goods_code: line.code, dtd_goods_price: yuan(line.price),
    dtd_turn_number: yuan(line.quantity), dtd_total_price: yuan(line.total), dtd_goods_note: line.note, created_at: line.at,
    dtd_out_depot: line.depot, outDepot: depotWith(line.depot, context), dtd_out_depot_number: from,
    dtd_in_depot: line.target, inDepot: depotWith(line.target, context), dtd_in_depot_number: to,
  }
}
