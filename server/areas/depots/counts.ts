import { formatAmount } from '#shared/amount.ts'
import * as erpChange from '#store/erpChange.ts'
import type { Edited } from '#store/operation.ts'
import { editedIn } from '../../checkout/carts.ts'
import { conditionsOf } from '../../http/filters.ts'
import { serve, type Context } from '../../http/serve.ts'
import type { Row } from '../../kit/database.ts'
import { amount, text, whole } from '../../kit/input.ts'
import { pageOfRows } from '../../kit/lists.ts'
import { findRecord } from '../../kit/records.ts'
import { refuse } from '../../kit/refuse.ts'
import { yuan } from '../../ledger/amounts.ts'
import { stockOf } from '../../ledger/stock.ts'
import { changeLine, draftLines, draftOf, dropLines, notListed, putGoods, raised, takeLines, type Drafted } from './drafts.ts'

// Stock-takes. The shop goes on selling while it is counted: what was sold since an article was counted stays sold.

interface Counted extends Drafted {
  /** None until somebody has counted: that is no empty shelf. */
  number?: number
  /** The last movement of the goods before that. */
  after?: number
  /** The same for the first of several shelves that were added up. */
  since?: number
  /** Null: all that the store has is counted, by choice. */
  depot?: number | null
  type?: number
  reason?: string
}

const draft = (context: Context) => draftOf('erpCheck', context)

/** The last movement before a count, which may have been on its way for long. */
function momentOf({ goods, specification }: Drafted, countedAt: unknown, { db, store, now }: Context) {
  const movement = db.sql.get`SELECT max(id) id FROM stock_changes
    WHERE store = ${store} AND goods = ${goods} AND specification = ${specification} AND at <= ${whole(countedAt) || now}`!
  return Number(movement.id)
}

/** The moments of a line that gets one more shelf, which may have been on its way for longer. */
function withShelf(line: Counted, countedAt: unknown, context: Context): Pick<Counted, 'since' | 'after'> {
  const moment = momentOf(line, countedAt, context)
  const moments = line.number === undefined ? [moment] : [line.since ?? line.after!, line.after!, moment]
  return { since: Math.min(...moments), after: Math.max(...moments) }
}

/**
 * What the books say today about the moment of the count. Nobody knows whether what moved between two shelves was counted, nor
 * whether what other stock-takes have changed since was wrong already: of all that it can be, the books say what is closest to `number`.
 */
function bookedAt({ goods, specification, after, since = after }: Counted, depot: number | undefined, { db, store }: Context, number?: number) {
  const now = stockOf(db, store, goods, specification, depot)
  if (after === undefined) return now
  const { moved, came, went } = db.sql.get`SELECT coalesce(sum(amount) FILTER (WHERE isAfter), 0) moved,
      coalesce(sum(max(amount, 0)) FILTER (WHERE NOT isAfter), 0) came, coalesce(sum(max(-amount, 0)) FILTER (WHERE NOT isAfter), 0) went
    FROM (SELECT stock_changes.*, stock_changes.id > ${after} AND kind <> 'erpCheck' isAfter FROM stock_changes JOIN documents ON documents.id = document)
    WHERE id > ${since!} AND store = ${store} AND goods = ${goods} AND specification = ${specification}
      AND coalesce(depot = ${depot ?? null}, depot IN (SELECT depot FROM shelves WHERE store = ${store} AND goods = ${goods} AND specification = ${specification}))`!
  const booked = formatAmount(now - yuan(moved))
  return number === undefined ? booked : Math.min(Math.max(number, formatAmount(booked - yuan(came))), formatAmount(booked + yuan(went)))
}

const depotWith = (id: unknown, { db, store }: Context) => whole(id) ? findRecord(db, 'depot', id, store)?.id ?? refuse('仓库不存在或已被删除') : undefined

serve(erpChange.getBufferList, (_, context) => draftLines<Counted>(draft(context), context).map(({ id, data, article }) => {
  const { goods, specification, number, depot, type, reason } = data
  return {
    id, goods_id: goods, eb_specificationId: specification, eb_goods_code: article.code, eb_goodsName: article.name,
    eb_specificationName: article.specificationName, eb_goodsNumber: bookedAt(data, undefined, context, depot ? undefined : number),
    gic_number: number, gic_inventoryChangeType: type, gic_reason: reason, depot_id: depot === null ? '' : depot, depot_number: depot ? bookedAt(data, depot, context, number) : undefined,
  }
}))

serve(erpChange.addBufferData, (sent, context) => {
  if ('id' in sent) return void changeLine<Counted>(draft(context), sent.id, context, ({ data }) => ({ ...data, ...changed(sent, data, context) }))
  const { countedAt, depot_id, corrects } = Array.isArray(sent) ? {} : sent
  const depot = depot_id === undefined ? undefined : depotWith(depot_id, context) ?? null
  return putGoods<Counted>(draft(context), sent, context, ({ goods, specification }, before, more) => {
    const line = before ?? { goods, specification, depot }
    if (corrects && line.number === undefined) refuse(notListed)
    if (more === undefined) return line
    return { ...line, number: raised(line.number, more), ...withShelf(line, countedAt, context) }
  }, (line) => !line.depot || line.depot === depot)
})

/** What is to be changed in a line. */
function changed(sent: Partial<Edited<erpChange.StockTakeLine>>, line: Counted, context: Context): Partial<Counted> {
  const { gic_number, gic_inventoryChangeType, gic_reason, depot_id } = editedIn(sent, { gic_number: line.number ?? 0 })
  // One more or less is no new count, but like another shelf: it lay behind a box, was counted twice, or has been sold since.
  const isStep = sent.countedAt === undefined || sent.recount?.by !== undefined
  const moments = isStep ? withShelf(line, sent.steppedAt, context) : { since: undefined, after: momentOf(line, sent.countedAt, context) }
  return {
    ...(gic_number !== undefined && { number: amount(gic_number), ...moments }),
    ...(gic_inventoryChangeType !== undefined && { type: typeOf(gic_inventoryChangeType) }),
    ...(gic_reason !== undefined && { reason: text(gic_reason, 200, '原因') }),
    ...(depot_id !== undefined && { depot: depotWith(depot_id, context) ?? null }),
  }
}

function typeOf(sent: unknown) {
  const type = whole(sent)
  return type >= 1 && type <= 6 ? type : refuse('请选择盘点类型')
}

serve(erpChange.delBufferData, (id, context) => void dropLines(draft(context), context, id))
serve(erpChange.delAll, (_, context) => void dropLines(draft(context), context))

serve(erpChange.addChangeData, ({ id, checkData }, context) => {
  if (whole(id)) refuse('已入账的盘点不能修改')
  const lines = takeLines<Counted>(draft(context), checkData, context).map(({ data, article, shown }) => {
    const { goods, specification, name, specificationName, code, cost } = article
    const { gic_number, gic_inventoryChangeType, gic_reason, depot_id, countedAt } = shown as Partial<erpChange.StockTakeLine>
    const quantity = text(gic_number) ? amount(gic_number) : refuse(`请填写${name}${specificationName}的盘点数量`)
    const isKept = data.number !== undefined && text(countedAt) === ''
    if (isKept && data.number !== quantity) refuse('清单已变化，请核对后再提交')
    const depot = depotWith(depot_id, context)
    const counted = isKept ? data : { goods, specification, after: momentOf(data, countedAt, context) }
    const booked = bookedAt(counted, depot, context, quantity)
    // What was not there can't have been sold since.
    const moved = Math.max(formatAmount(quantity - booked), -stockOf(context.db, context.store, goods, specification, depot))
    const before = formatAmount(quantity - moved)
    return {
      goods, specification, name, specificationName, code, cost, quantity, moved, listPrice: cost, price: cost, total: formatAmount(cost * quantity), depot,
      note: text(gic_reason, 200, '原因'),
      data: { type: typeOf(gic_inventoryChangeType), ...(depot ? { all: bookedAt(counted, undefined, context), before } : { all: before }) },
    }
  })
  const twice = lines.find((line, index) => lines.some((other, at) => at > index && other.goods === line.goods && other.specification === line.specification
    && (!other.depot || !line.depot || other.depot === line.depot)))
  if (twice) refuse(`${twice.name}盘点了两次，请为每行选择不同的仓库，或删除一行`)
  context.ledger.book({ kind: 'erpCheck', lines })
})

const linesOf = 'lines JOIN documents ON documents.id = document'
const ofStore = ({ store }: Context): [string, string, number] => ['documents.kind = ? AND documents.store = ?', 'erpCheck', store]

/** A line of a stock-take as all pages read it. */
export function countedLine(line: Row, { db, store }: Context): erpChange.StockTakeLine {
  const { type, all, before } = JSON.parse(line.data)
  return {
    id: line.id, goods_id: line.goods, spe_id: line.specification, gic_goods_code: line.code, gic_name: line.name, gic_speName: line.specification_name,
    gic_oldNumber: all, gic_number: yuan(line.quantity), gic_inventoryChangeType: type, gic_reason: line.note,
    depot: findRecord(db, 'depot', line.depot, store), gic_old_depot_number: before,
  }
}

const header = ({ id, code, at }: Row) => ({ id, gii_inventoryInCode: code, created_at: at })

serve(erpChange.getMobileLists, (query, context) => {
  const { rows, page } = pageOfRows(context.db, { from: 'documents', order: 'id DESC' }, [ofStore(context), ...conditionsOf(query, { text: ['code'] }, context)], query)
  const counted = (id: number) => context.db.sql.all`SELECT * FROM lines WHERE document = ${id} ORDER BY id`.map((line) => countedLine(line, context))
  return { list: rows.map((row) => ({ ...header(row), changeDetailData: counted(row.id) })), page }
})

serve(erpChange.getItemData, ({ id, ...query }, context) => {
  const { rows, page } = pageOfRows(context.db, { columns: 'lines.*', from: linesOf, order: 'lines.id' }, [ofStore(context), ['document = ?', whole(id)]], query)
  return { list: rows.map((line) => countedLine(line, context)), page }
})

serve(erpChange.getViewone, (id, { db, store }) =>
  header(db.sql.get`SELECT * FROM documents WHERE id = ${whole(id)} AND kind = 'erpCheck' AND store = ${store}` ?? refuse('盘点单不存在')))
