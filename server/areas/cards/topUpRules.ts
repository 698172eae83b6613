/*
 * Serves the carts for single uses and for minutes with one set of handlers, and registers the
 * sale of both. The scenes differ in a pair of translators between a page's line and the TopUp
 * that the cart stores. No price is stored: priceTopUps looks the article up on each reading. The
 * addDuration sale has a second task, taking payment for overtime.
 */
import * as addCount from '#store/addCount.ts'
import * as addDuration from '#store/addDuration.ts'
import * as deductDuration from '#store/deductDuration.ts'
import type { Id, Operation } from '#store/operation.ts'
import { changeRow, customersCart, dropRows, editedIn, findRows, putIn, rowsIn } from '../../checkout/carts.ts'
import { sell } from '../../checkout/sell.ts'
import { serve } from '../../http/serve.ts'
import { ids, records } from '../../kit/input.ts'
import { refuse } from '../../kit/refuse.ts'
import { articleOf } from '../goods/articles.ts'
import { overtimeSale, settleOvertime } from './overtime.ts'
import { countShown, countWanted, priceTopUps, timeShown, timeWanted, topUpSale, type PricedTopUp, type TopUp } from './topUps.ts'

const sellTime = topUpSale('addDuration', 'minute')

sell('addCount', { sale: topUpSale('addCount', 'count'), needsMember: true, configured: true }, addCount.addinvoice)

sell('addDuration', {
  needsMember: true, configured: true,
  // A deductTimeList marks a payment for overtime, which doesn't touch the cart. The overtime in
  // that sale is what booked settles afterwards.
  sale: (wanted, context, member) => wanted.deductTimeList ? overtimeSale(wanted.deductTimeList, context, member!) : sellTime(wanted, context, member),
  booked: (_, context, { overtime }) => overtime && settleOvertime(overtime, context),
}, addDuration.addinvoice, deductDuration.addinvoiced)

interface Pages<Line> {
  scene: string
  /** The lines as their page sends and shows them. */
  wanted: (line: Line) => TopUp
  /**
   * Has to give back all that wanted reads, because putnumber sends a stored row through shown and
   * then wanted.
   */
  shown: (line: PricedTopUp, member: number) => Line
  operations: {
    getListData: Operation<{ mId: Id }, Line[]>
    addShoppingCart: Operation<{ mId: Id; goodsData: Line[] }, any>
    putnumber: Operation<{ shoppingCartProductInfo: Line }, any>
    delList: Operation<{ type: Id; id: Id }, any>
  }
}

function serveCart<Line extends { id?: Id }>({ scene, wanted, shown, operations }: Pages<Line>) {
  serve(operations.getListData, ({ mId }, context) => {
    const member = context.ledger.member(mId).id
    return priceTopUps(rowsIn(customersCart(scene, member, context), context), context).map((line) => shown(line, member))
  })

  serve(operations.addShoppingCart, ({ mId, goodsData }, context) => {
    const { db, ledger } = context
    const cart = customersCart(scene, ledger.member(mId).id, context)
    // wanted drops the price that the page sends.
    const lines = records<Line>(goodsData).map(wanted)
    for (const line of lines) {
      const { name, isOnSale } = articleOf(db, line.goods, line.specification) ?? refuse('商品不存在，或没有选择规格')
      if (!isOnSale) refuse(`${name}已下架`)
      putIn(cart, line, context)
    }
    return lines.length || refuse('请选择商品')
  })

  serve(operations.putnumber, ({ shoppingCartProductInfo: line }, context) => {
    // A row whose article can't be found any more is left out by the pricing, so it is refused
    // like one that is gone.
    const [row] = priceTopUps(findRows(scene, ids(line), context), context)
    if (!row) refuse('该商品已不在购物车中')
    const { id, goods, specification } = row
    // Edited fields are laid over the stored row, so changes from two devices can both last. Goods
    // and specification come last, so an edit can't swap the article. The member is 0 because
    // wanted doesn't read it.
    changeRow(id, { ...wanted({ ...shown(row, 0), ...editedIn(line) }), goods, specification }, context)
    return 1
  })

  serve(operations.delList, ({ id }, context) => {
    dropRows(findRows(scene, ids(id), context).map((row) => row.id), context)
  })
}

// The scene must be the one given to topUpSale, or checkout would look in another cart.
serveCart({ scene: 'addCount', wanted: countWanted, shown: countShown, operations: addCount })
serveCart({ scene: 'addDuration', wanted: timeWanted, shown: timeShown, operations: addDuration })
