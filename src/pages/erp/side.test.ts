/*
 * Checks two calculations at their edges: the discount share missing from a refund, and the stock
 * limit on a sale.
 */
import { expect, test } from 'vitest'
import { sale } from './sale.ts'
import { shareOf } from './side.ts'

// 2.4 × 3 − 6.48 leaves 0.72, more than 3 / 100, so it counts. 0.17 × 3 − 0.5 leaves 0.01, less
// than 0.03, and becomes 0.
test.each([
  ['a tenth off the whole document', 2.4, 3, 6.48, 0.72],
  ['nothing but rounding', 0.17, 3, 0.5, 0],
  ['half a piece', 20, 0.5, 9, 1],
])('a refund lacks the share of %s', (_, price, quantity, refund, share) => expect(shareOf(price, quantity, refund)).toBe(share))

test('no more is sold on account than there is, as far as that is known', () => {
  const line = { id: 1, eb_goodsName: '桂花糕', eb_goods_code: '1', depot_id: '', eb_goodsPrice: 8, eb_goodsDiscountRate: 100, eb_goodsFoldAmount: 0, eb_goodsCashAmount: 40, eb_discountAfterAmount: 8 }
  const lacks = (eb_goodsNumber: number | string, gn_number?: number | string) =>
    Boolean(sale.draft.lacks!({ ...line, eb_goodsNumber, ...(gn_number !== undefined && { goodsNumber: { gn_number } }) }))
  // Compared as text, '10' would come before '9.5' and slip through.
  expect([lacks('10', '9.5'), lacks(10, 10), lacks(10)]).toEqual([true, false, false])
})
