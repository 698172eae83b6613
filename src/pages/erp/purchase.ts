/*
 * Describes purchases for the pages they share with sales: words, page names, sums, the draft
 * list, and the requests for booking, listing and returning. Queries are renamed on their way out,
 * and stored rows are brought into the common form on their way back. What read loads is kept
 * whole beside what is shown, because giving goods back sends the stored records again.
 */
import { formatAmount } from '#shared/amount.ts'
import { purchaseLine, purchaseSums } from '#shared/purchase.ts'
import { goodsName } from '#blocks/goods.ts'
import * as erpIn from '#store/erpIn.ts'
import type { PurchaseLine } from '#store/erpIn.ts'
import { getSupplierList } from '#store/erpSupplier.ts'
import { pageOf, returnOf, shareOf, shownAs, tradeOf, type Side, type TradeQuery } from './side.ts'

/**
 * Whatever isn't renamed passes through as it is, so callers take the code out first and send it
 * under the name that their request expects.
 */
const queryOf = ({ party, page, ...query }: TradeQuery) => ({ ...query, supplierId: party, pageIndex: page })

/**
 * The price falls back to the total divided by the quantity when no discounted price is stored:
 * 100 for 8 pieces gives 12.5. An empty text counts as stored and is kept.
 */
const lineOf = (line: PurchaseLine) => ({
  id: line.id, name: goodsName(line.giid_goodsName, line.giid_specificationName), code: line.giid_goods_code, depot: line.depot?.ed_name,
  price: line.giid_discountAfterAmount ?? formatAmount(Number(line.giid_goodsCashAmount) / Number(line.giid_goodsNumber)), quantity: line.giid_goodsNumber, total: line.giid_goodsCashAmount,
  returned: line.retiredQuantity, refunded: line.totalReturnAmount,
})

export const purchase: Side<{ returnInvoice: erpIn.Purchase; dataItem: PurchaseLine[] }> = {
  words: { entry: '购货入库', trade: '购货', move: '入库', party: '供货商', depot: '入库仓库', price: '购货单价' },
  pages: { list: 'erpIn', entry: 'erpInGoods', detail: 'erpInViewDetail', giveBack: 'erpInReturn', returns: 'erpReturnInvoice', parties: 'erpSupplier' },
  parties: getSupplierList,
  nameField: 'gs_supplierName',

  line: purchaseLine,
  sums: purchaseSums,
  leastRate: 1,
  resetsRate: true,
  draft: {
    read: erpIn.getBufferList,
    add: erpIn.addBufferData,
    save: erpIn.addBufferData,
    remove: erpIn.delBufferData,
    // Wrapped so that nothing a caller passes reaches the request.
    clear: () => erpIn.delAll(),
  },
  ask: { title: '是否确认', message: '确认入库, 是否继续?' },
  askToClear: () => ({ title: '是否确认', message: '确定清空入库列表' }),
  // A supplier must have been chosen by now, as the party is passed on without a check.
  book: ({ party }, invoice, goodsInData) => erpIn.addInData({ ...invoice, goodssupplier_id: party!, goodsInData }),

  list: ({ code: inventoryCode, ...query }) =>
    pageOf(erpIn.getInMobileList({ ...queryOf(query), inventoryCode }), (row) => ({ ...tradeOf(row), party: row.supplier?.gs_supplierName })),
  // The stored reply goes along with the shown lines, in the same order, for giveBack to use.
  read: (id) => shownAs(erpIn.getThData(id), (stored) => ({
    trade: { ...tradeOf(stored.returnInvoice), party: stored.returnInvoice.supplier?.gs_supplierName }, lines: stored.dataItem.map(lineOf), stored,
  })),
  // The returned quantities and refunds are matched to the stored lines by position, so there must
  // be an entry for each line, in the order of dataItem; a shorter list throws.
  giveBack: ({ returnInvoice, dataItem }, returning, { quantity, refund }) => erpIn.editOutAdd({
    ...returnInvoice, gii_returnInvoiceId: returnInvoice.id, gii_inventoryErpInCode: returnInvoice.gii_inventoryInCode, gii_returnQuantity: quantity, gii_returnAmount: refund,
    goodsOutData: dataItem.map((line, index) => ({ ...line, giid_returnNumber: returning[index]!.quantity, returnAmount: returning[index]!.refund })),
  }),
  // The quantity and total of the common line are those of the purchase, so they are replaced by
  // what was returned, with 0 where no number is stored. The share is worked out from the unit
  // price, the returned number and the returned amount.
  returns: ({ code: text, ...query }) => pageOf(erpIn.getOutMobileList({ ...queryOf(query), text }), (row) => ({
    ...returnOf(row), party: row.supplier?.gs_supplierName,
    lines: row.outDetailData.map((line) => ({
      ...lineOf(line), quantity: line.giid_returnNumber ?? 0, total: line.giid_returnAmount,
      rate: line.giid_goodsDiscountRate, discount: line.giid_goodsFoldAmount, share: shareOf(lineOf(line).price, line.giid_returnNumber, line.giid_returnAmount),
    })),
  })),
  settle: erpIn.settleInvoice,
}
