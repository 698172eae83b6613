/*
 * Checks how goods become lines: one for the goods themselves, or one for each specification, with
 * prices, stock and code from whichever the line stands for.
 */
import { expect, test } from 'vitest'
import type { Goods } from '#store/goodsManage.ts'
import { pickedGoods } from './goods.ts'

const tea: Goods = {
  id: 13, goo_name: '桂花乌龙', goo_code: '691', goo_pinYin: 'GHWL', goo_nick: '桂花', goo_goodsOrService: 1,
  goo_price: 16, goo_purchasePrice: '5.20', gn_number: 8,
}

test('goods without specifications are one line, priced like the goods', () => {
  // The purchase price stays the text '5.20' in `storagePrice`, while `purchaseAmount` is the
  // number 5.2.
  expect(pickedGoods(tea)).toEqual([expect.objectContaining({
    id: 0, goods_id: 13, main_goods_id: 13, goo_type: 1, goo_price: 16, totalCost: 16, storagePrice: '5.20', purchaseAmount: 5.2, gn_number: 8,
  })])
  // The key itself must be absent without a goods type; one holding undefined would fail here.
  expect(pickedGoods(tea)[0]).not.toHaveProperty('gt_name')
})

test('each specification is a line of its own', () => {
  const sizes = [{ id: 14, sl_title: '中杯', sl_sellingPrice: 16 }, { id: 15, sl_title: '大杯', sl_sellingPrice: 20 }]
  const children = sizes.map((size) => ({ ...size, goods_id: 13, sl_barCode: `691${size.id}`, sl_markedPrice: 22, sl_warehousingPrice: 6, gn_number: 3 }))
  const lines = pickedGoods({ ...tea, children, goodsType: { id: 11, gt_name: '鲜茶饮', gt_goods_type: 1 } })
  expect(lines.map(({ id, specificationName, goo_price, goo_code }) => [id, specificationName, goo_price, goo_code])).toEqual([
    [14, '中杯', 16, '69114'],
    [15, '大杯', 20, '69115'],
  ])
  // The marked price 22 goes to `totalCost` and `originalPrice`, the selling price 16 only to
  // `goo_price`.
  expect(lines[0]).toMatchObject({ goods_id: 13, goo_type: 2, totalCost: 22, originalPrice: 22, storagePrice: 6, gn_number: 3, gt_name: '鲜茶饮' })
})
