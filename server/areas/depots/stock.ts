/*
 * Serves the stock of a store by article and by depot, and sets the limits at which an article is
 * warned of. Quantities, floors and prices are stored in hundredths: `hundredths` converts on the
 * way in and `yuan` on the way out. The lists share `withText` for their search, and both depot
 * lists are made by `serveDepot`.
 */
import * as erpNumber from '#store/erpNumber.ts'
import { conditionsOf } from '../../http/filters.ts'
import { serve } from '../../http/serve.ts'
import type { Database, Row } from '../../kit/database.ts'
import { amount, records, text, whole } from '../../kit/input.ts'
import { lower, pageOfRows, type Condition } from '../../kit/lists.ts'
import { findRecord } from '../../kit/records.ts'
import { refuse } from '../../kit/refuse.ts'
import { hundredths, yuan } from '../../ledger/amounts.ts'
import { articleOf } from '../goods/articles.ts'
import { ofType } from '../goods/goods.ts'

// What there is of each article, and when to warn of it.

/** A part of the name, short name, initials or bar code, or the whole bar code of a specification. */
function withText(wanted: unknown): Condition {
  // The same words serve twice: in lower case as a part of `searched`, and unchanged as the whole
  // `code`. A bar code with capitals must match exactly there.
  const sought = text(wanted, 50)
  return ['(instr(searched, ?) OR code = ?)', lower(sought), sought]
}

serve(erpNumber.getListData, (query, context) => {
  const { db, store } = context
  // Articles to warn of come first: the bracketed test gives 1 or 0, sorted downwards. With 300
  // held and a floor of 500, that is 3 pieces of 5, the article moves to the top. A `due` of 0 is
  // no date and must not count as past.
  const { rows, page } = pageOfRows(db, { from: 'stocked', order: 'held < floor OR (due > 0 AND due < unixepoch()) DESC, sort, goods DESC, specification' }, [
    ['store = ?', store], ...conditionsOf(query, { text: withText, goodsTypeId: ofType, inType: false }, context),
  ], query)
  return {
    list: rows.map((row): erpNumber.StockNumber => {
      const { goods, specification } = row
      // The first row is the depot that holds the most. An article without stock rows has none, so
      // its depot name stays undefined and the number is 0.
      const most = db.sql.get`SELECT depot, quantity FROM stock WHERE store = ${store} AND goods = ${goods} AND specification = ${specification} ORDER BY quantity DESC`
      return {
        main_goods_id: goods, main_spe_id: specification, goo_name: row.name, sl_title: row.title, goo_code: row.code, goo_price: yuan(row.price),
        gt_name: findRecord(db, 'goodsType', row.type)?.gt_name, gn_number: yuan(row.held),
        depotName: findRecord(db, 'depot', most?.depot)?.ed_name, depotNumber: yuan(most?.quantity ?? 0),
        gn_count_warning: yuan(row.floor), gn_maturity_time: row.due,
      }
    }),
    page,
  }
})

interface Limits {
  floor: number
  /** Unix seconds. */
  due?: number
}

/** Warns of an article from now on when there are fewer than the floor, or when it is due; 0 is no limit. */
export function setLimits({ sql }: Database, store: number, { goods, specification }: { goods: number; specification: number }, { floor, due = 0 }: Limits) {
  // Both limits are written together, so leaving out `due` resets it to 0 and does not keep the
  // earlier date. A floor of 5 is stored as 500, to be compared with `held` directly.
  sql.run`INSERT OR REPLACE INTO stock_limits (store, goods, specification, floor, due) VALUES (${store}, ${goods}, ${specification}, ${hundredths(floor)}, ${due})`
}

serve(erpNumber.setNumber, ({ gn_count_warning, gn_maturity_time, numberData }, { db, store }) => {
  // One pair of limits goes to each article in the list.
  const limits = { floor: amount(gn_count_warning), due: whole(gn_maturity_time) }
  for (const { main_goods_id, main_spe_id } of records<erpNumber.StockNumber>(numberData)) {
    // Looks the article up first, so that no limits are stored for goods that do not exist.
    setLimits(db, store, articleOf(db, whole(main_goods_id), whole(main_spe_id)) ?? refuse('商品不存在或已被删除'), limits)
  }
})

/** What lies in a depot. */
function serveDepot(operation: typeof erpNumber.getDepotGoods, further?: Condition) {
  // Without `further`, rows with a quantity of 0 are listed too.
  serve(operation, (query, context) => {
    const { rows, page } = pageOfRows(context.db, { from: 'stock JOIN stocked USING (store, goods, specification)', order: 'sort, goods DESC, specification' }, [
      ['stock.store = ? AND depot = ?', context.store, whole(query.depotId)], further, ...conditionsOf(query, { text: withText, depotId: false }, context),
    ], query)
    return { list: rows.map(lyingGoods), page }
  })
}

/**
 * For goods without specifications, `row.specification` is 0: the `goo_` fields then carry the
 * code and prices, while the `sl_` ones are empty or 0. With a specification, both carry the same
 * values.
 */
const lyingGoods = (row: Row): erpNumber.DepotGoods => ({
  goods_id: row.goods, sepc_id: row.specification, goo_name: row.name, sl_title: row.title, goo_nick: row.nickname, goo_pinYin: row.initials,
  goo_code: row.code, sl_barCode: row.specification ? row.code : '', goo_goodsOrService: 1, edn_number: yuan(row.quantity),
  goo_price: yuan(row.price), sl_sellingPrice: row.specification ? yuan(row.price) : 0,
  goo_purchasePrice: yuan(row.cost), sl_warehousingPrice: row.specification ? yuan(row.cost) : 0,
})

serveDepot(erpNumber.getDepotGoodsData)
// This one leaves out what the depot has run out of.
serveDepot(erpNumber.getDepotGoods, ['quantity > 0'])
