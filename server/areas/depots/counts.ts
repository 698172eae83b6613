import { formatAmount } from '#shared/amount.ts'
import * as erpChange from '#store/erpChange.ts'
import { conditionsOf } from '../../http/filters.ts'
import { serve, type Context } from '../../http/serve.ts'
import type { Row } from '../../kit/database.ts'
import { amount, text, whole } from '../../kit/input.ts'
import { pageOfRows } from '../../kit/lists.ts'
import { findRecord } from '../../kit/records.ts'
import { refuse } from '../../kit/refuse.ts'
import { yuan } from '../../ledger/amounts.ts'
import { stockOf } from '../../ledger/stock.ts'
import { draftLines, draftOf, dropLines, putGoods, takeLines, type Drafted } from './drafts.ts'

// Stock-takes. What was counted stands on the page only, until all of it is booked.

const draft = (context: Context) => draftOf('erpCheck', context)

serve(erpChange.getBufferList, (_, context) => draftLines<Drafted>(draft(context), context).map(({ id, data, article }) => ({
  id, goods_id: data.goods, eb_specificationId: data.specification, eb_goods_code: article.code, eb_goodsName: article.name,
  eb_specificationName: article.specificationName, eb_goodsNumber: stockOf(context.db, context.store, data.goods, data.specification),
})))

serve(erpChange.addBufferData, (sent, context) => putGoods<Drafted>(draft(context), sent, context, ({ goods, specification }) => ({ goods, specification })))
serve(erpChange.delBufferData, (id, context) => void dropLines(draft(context), context, id))
serve(erpChange.delAll, (_, context) => void dropLines(draft(context), context))

serve(erpChange.addChangeData, ({ id, checkData }, context) => {
  if (whole(id)) refuse('已入账的盘点不能修改')
  const { db, store, ledger } = context
  const lines = takeLines<Drafted>(draft(context), checkData, context).map(({ article, shown }) => {
    const { goods, specification, name, specificationName, code, cost } = article
    const { gic_oldNumber, gic_number, gic_inventoryChangeType, gic_reason, depot_id, depot_number } = shown as Partial<erpChange.StockTakeLine>
    const depot = whole(depot_id) ? findRecord(db, 'depot', depot_id, store)?.id ?? refuse('仓库不存在或已被删除') : undefined
    const quantity = text(gic_number) ? amount(gic_number) : refuse(`请填写${name}${specificationName}的盘点数量`)
    const type = whole(gic_inventoryChangeType)
    if (type < 1 || type > 6) refuse('请选择盘点类型')
    const all = stockOf(db, store, goods, specification)
    const before = depot && stockOf(db, store, goods, specification, depot)
    // What was sold since the count would lie on the shelf again.
    const [read, now] = depot ? [text(depot_number), before!] : [text(gic_oldNumber), all]
    if (read && amount(read) !== now) refuse(`${name}${specificationName}的库存已变为${now}，请核对盘点数量后再提交`)
    return {
      goods, specification, name, specificationName, code, cost, quantity, listPrice: cost, price: cost, total: formatAmount(cost * quantity),
      depot, note: text(gic_reason, 200, '原因'), data: { type, all, before },
    }
  })
  ledger.book({ kind: 'erpCheck', lines })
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
