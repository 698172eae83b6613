/*
 * Fetches a page of the stock in one depot and recasts each row as goods that can be picked. The
 * depot is bound first, and the function this gives back takes the search text and the page.
 */
import type { PickedGoods } from '#blocks/goods.ts'
import { getDepotGoods, type DepotGoods } from '#store/erpNumber.ts'
import type { Id } from '#store/operation.ts'

/** Reads what lies in a depot, to choose from. */
export const goodsIn = (depotId: Id) => async ({ text, page, pageSize }: { text?: string; page?: number; pageSize?: number }) => {
  const reply = await getDepotGoods({ depotId, text, pageIndex: page, pSize: pageSize })
  // A reply without data passes through as it is, while data without a list gets an empty one.
  return { ...reply, data: reply.data && { ...reply.data, list: (reply.data.list ?? []).map(picked) } }
}

function picked(row: DepotGoods): PickedGoods {
  const { goods_id, sepc_id, goo_name, goo_pinYin, goo_nick, goo_goodsOrService = 1 } = row
  // A specification price of 0 or one that is no number gives way to that of the goods: '0.00' and
  // 12 make 12.
  const price = Number(row.sl_sellingPrice) || Number(row.goo_price) || 0
  const cost = Number(Number(sepc_id) > 0 ? row.sl_warehousingPrice : row.goo_purchasePrice) || 0
  return {
    id: sepc_id || 0, goods_id, main_goods_id: goods_id, goo_name, specificationName: row.sl_title, goo_code: row.sl_barCode || row.goo_code, goo_pinYin, goo_nick,
    goo_goodsOrService, goo_type: 1, goo_price: price, totalCost: price, originalPrice: price, storagePrice: cost, purchaseAmount: cost, gn_number: row.edn_number,
    frequency: 1, limitTimes: 0, limitStatus: true, limitCycle: '1', discount: 100, discountAmount: 0, quantity: 0,
  }
}
