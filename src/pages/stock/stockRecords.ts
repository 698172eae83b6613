/*
 * Describes the kinds of stock records as one array, each with a label, a request for a page of
 * rows and a function that turns a row into text. Whoever shows them needs no knowledge of the row
 * types, which differ from kind to kind. The rows of documents share the facts of time, operator
 * and goods, to which some kinds add lines of their own.
 */
import type { Fact } from '#blocks/Facts.vue'
import type { RecordText } from '#blocks/list.ts'
import { formatTime } from '#blocks/time.ts'
import * as erpNumber from '#store/erpNumber.ts'
import type { Paged, Reply } from '#store/operation.ts'
import { countText } from './stockTake.ts'

interface Records<Row> {
  label: string
  list: (query: erpNumber.GoodsQuery) => Promise<Reply<Paged<Row>>>
  text: (row: Row) => RecordText
}

/**
 * Returns its argument untouched: the call lets TypeScript infer Row, so that list and text must
 * agree on it, and then widens it so that unlike kinds fit into one array.
 */
const records = <Row>(description: Records<Row>): Records<any> => description

/** When, by whom and what of the goods. */
const facts = ({ created_at, user }: { created_at: number; user?: { username: string } }, name: string, specification?: string): Fact[] =>
  [['', formatTime(created_at, 'YYYY-MM-DD HH:mm')], ['操作员：', user?.username], ['', name], ['', specification]]

/**
 * The quantity names the field that the figure is read from, as purchases and their returns count
 * in different ones.
 */
const bought = (label: string, type: number, text: string, quantity: 'giid_goodsNumber' | 'giid_returnNumber') => records({
  label,
  // The type comes after the spread, so it wins over one in the query.
  list: (query) => erpNumber.getItem({ ...query, type }),
  text: (row) => ({ heading: row.gii_inventoryInCode, lines: facts(row, row.giid_goodsName, row.giid_specificationName), figure: `${text} ${row[quantity]}` }),
})

const sold = (label: string, type: number, text: string) => records({
  label,
  list: (query) => erpNumber.getSale({ ...query, type }),
  text: (row) => ({ heading: row.gii_inventoryInCode, lines: facts(row, row.goods_name, row.spe_name), figure: `${text} ${row.esd_quantity}` }),
})

/** The documents that moved an article, and where it lies. */
export const stockRecords: Records<any>[] = [
  bought('购货记录', 1, '购货', 'giid_goodsNumber'),
  bought('购货退货记录', 2, '退货', 'giid_returnNumber'),
  sold('销货记录', 5, '销货'),
  sold('销货退货记录', 6, '退货'),
  records({
    label: '盘点记录',
    list: erpNumber.getChange,
    text(row) {
      // The lines are taken out so that they can follow the facts instead of replacing them.
      const { lines = [], ...text } = countText(row)
      // The heading must come after the spread, or the goods' name from countText would stay in
      // place of the document's code.
      return { ...text, heading: row.gii_inventoryInCode, lines: [...facts(row, row.gic_name, row.gic_speName), ...lines] }
    },
  }),
  records({
    label: '销售记录',
    list: (query) => erpNumber.getConsum({ ...query, text: 'consume' }),
    text: (row) => ({
      heading: row.sc_invoiceCode, figure: `销售 ${row.cid_consumeNumber}`,
      lines: [...facts(row, row.cid_goo_name, row.cid_specificationName), ['', row.cid_goo_code], ['销售方式：', row.sc_consumeTypeName]],
    }),
  }),
  records({
    label: '顾客退货',
    list: (query) => erpNumber.getConsumeReturn({ ...query, text: 'returnGoods' }),
    text: (row) => ({
      heading: row.sc_invoiceCode, figure: `退货 ${row.rgd_return_quantity}`,
      lines: [...facts(row, row.rgd_goods_name, row.rgd_spe_name), ['', row.rgd_goods_code], ['退货方式：', row.sc_consumeTypeName]],
    }),
  }),
  records({
    label: '仓库库存',
    list: erpNumber.getGoodsDepotData,
    // This is stock at hand and no movement, so it goes without the facts of time and operator.
    text: (row) => ({ heading: row.depot.ed_name, lines: [['', row.goo_name], ['', row.sl_title]], figure: `库存 ${row.edn_number}` }),
  }),
]
