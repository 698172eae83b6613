/*
 * Checks that kindsIn tells goods apart by code, name and specification: the first two of the four
 * lines coincide, which leaves three.
 */
import { expect, test } from 'vitest'
import type { StockTakeLine } from '#store/erpChange.ts'
import { kindsIn } from './stockTake.ts'

test('goods in two depots are one kind, others of the same name are another', () => {
  const lines = [['1', '月饼'], ['1', '月饼'], ['2', '月饼'], ['2', '月饼', '大盒']]
  expect(kindsIn(lines.map(([gic_goods_code, gic_name, gic_speName]) => ({ gic_goods_code, gic_name, gic_speName }) as StockTakeLine))).toBe(3)
})
