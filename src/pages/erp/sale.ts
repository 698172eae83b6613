/*
 * Supplies what the shared trade pages need for sales on account: words, route names, sums and
 * calls to the sales store. Queries go out under the store's own parameter names, and answers come
 * back through `pageOf` and `shownAs` in the neutral shape of a trade. `read` also hands on the
 * stored document untouched, because `giveBack` builds the return from it and not from the shown
 * lines.
 */
import { formatAmount } from '#shared/amount.ts'
import { saleLine, saleSums } from '#shared/sale.ts'
import { goodsName } from '#blocks/goods.ts'
import { getClientList } from '#store/erpRepayment.ts'
import * as erpSales from '#store/erpSales.ts'
import type { SaleLine } from '#store/erpSales.ts'
import { pageOf, returnOf, shareOf, shownAs, tradeOf, type Side, type TradeQuery } from './side.ts'

const queryOf = ({ party, ...query }: TradeQuery) => ({ ...query, clientId: party })

const lineOf = (line: SaleLine) => ({
  id: line.id, name: goodsName(line.goods_name, line.spe_name), code: line.esd_goods_code, depot: line.depot?.ed_name,
  price: line.esd_discount_after_price, quantity: line.esd_quantity, total: line.esd_sale_price,
  returned: line.retiredQuantity, refunded: line.totalReturnAmount,
})

export const sale: Side<{ returnInvoice: erpSales.Sale; dataItem: SaleLine[] }> = {
  words: { entry: '销货出库', trade: '销货', move: '销货', party: '客户', depot: '出货仓库', price: '商品单价' },
  pages: { list: 'erpSales', entry: 'erpSalesGoods', detail: 'erpSalesViewDetail', giveBack: 'erpReturnSales', returns: 'erpSalesOutList', parties: 'erpClient' },
  parties: getClientList,
  nameField: 'ecp_name',

  line: saleLine,
  sums: saleSums,
  leastRate: 0,
  draft: {
    read: erpSales.getBufferList,
    add: (goods) => erpSales.addGoodsBuf({ eb_goodsCashAmount: 0, ...goods }),
    save: erpSales.addBufferData,
    remove: (id) => erpSales.delBufferData({ id }),
    clear: erpSales.delBufAll,
    // Converted first, as both may be strings: '10' against '9.5' is refused, 10 against 10
    // passes. Unknown stock becomes NaN, for which the comparison is false, so the line passes and
    // `goodsNumber!` is read only where it exists.
    lacks: ({ eb_goodsNumber, goodsNumber }) => Number(eb_goodsNumber) > Number(goodsNumber?.gn_number) && `销售数量不能大于现有库存${goodsNumber!.gn_number}`,
  },
  ask: { title: '确定', message: '确认销货？' },
  askToClear: (lines) => ({ title: '提示', message: `确定删除 ${lines} 条吗` }),
  forgets: true,
  asksForRights: true,
  // The amount sent is the total less the discount, so 200 with 20 off is booked as 180. `party!`
  // checks nothing at run time: a client has to be chosen before this call.
  book: ({ party }, invoice, goodsSaleData) => {
    const { gii_total, gii_discountAmount } = invoice
    return erpSales.addInData({ ...invoice, client_id: party!, salesAmount: formatAmount(Number(gii_total) - Number(gii_discountAmount)), goodsSaleData })
  },

  list: ({ code: inventoryInCode, ...query }) => pageOf(erpSales.getSalesList({ ...queryOf(query), inventoryInCode }), (row) => ({ ...tradeOf(row), party: row.client?.ecp_name })),
  read: (id) => shownAs(erpSales.getInItemData(id), (stored) => ({
    trade: { ...tradeOf(stored.returnInvoice), party: stored.returnInvoice.client?.ecp_name }, lines: stored.dataItem.map(lineOf), stored,
  })),
  asksIfSettled: true,
  // `returning` is matched to the stored lines by index, so it needs an entry for each line in the
  // same order, with zeros where nothing comes back. A missing entry throws.
  giveBack: ({ returnInvoice, dataItem }, returning, { quantity, refund }, isSettled) => erpSales.setOutData({
    gii_returnInvoiceId: returnInvoice.id, client_id: returnInvoice.client_id, gii_inventoryErpInCode: returnInvoice.gii_inventoryInCode,
    gii_returnQuantity: quantity, gii_returnAmount: refund, settleStatus: isSettled ? '1' : '0',
    goodsOutData: dataItem.map((line, index) => ({ ...line, esd_return_quantity: returning[index]!.quantity, esd_return_amount: returning[index]!.refund })),
  }),
  // Fields after the spread replace those of `lineOf`, so quantity and total are what came back.
  // `share` still starts from the discounted price: 2.4 × 3 less a refund of 6.48 gives 0.72.
  returns: ({ code: outInvoiceCode, ...query }) => pageOf(erpSales.getOutList({ ...queryOf(query), outInvoiceCode }), (row) => ({
    ...returnOf(row), party: row.client?.ecp_name,
    lines: row.erpSaleDetail.map((line) => ({
      ...lineOf(line), price: line.goods_price, quantity: line.esd_return_quantity ?? 0, total: line.esd_return_amount ?? 0,
      rate: line.esd_discount_ratio, discount: line.esd_discount_price, note: line.esd_remarks,
      share: shareOf(line.esd_discount_after_price, line.esd_return_quantity, line.esd_return_amount),
    })),
  })),
  settle: erpSales.settleInvoice,
}
