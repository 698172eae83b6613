/*
 * Checks that a specificationsMaker remembers lines between calls.
 */
import { expect, test } from 'vitest'
import { specificationsMaker, type ValueGroup } from './goodsSpecifications.ts'

test('what was typed stays while groups are added and taken out again', () => {
  const make = specificationsMaker([])
  const colours: ValueGroup = { mainValue: '颜色', layoutItem: [{ id: -1, itemValue: '蓝' }, { id: -2, itemValue: '白' }] }
  const sizes: ValueGroup = { mainValue: '尺码', layoutItem: [{ id: -3, itemValue: '大' }] }
  // This writes into the very object that the maker keeps, so later calls see it.
  Object.assign(make([colours])[0]!.own, { standardBarCode: '88011', standardSellingPrice: '59' })
  const shown = (groups: ValueGroup[]) => make(groups).map(({ values, own }) => [values.map(({ itemValue }) => itemValue).join(''), own.standardBarCode, own.standardSellingPrice])
  // The sizes have fewer values and come first. 大蓝 is new: it inherits the price of 蓝 but not its
  // bar code.
  expect(shown([colours, sizes])).toEqual([['大蓝', undefined, '59'], ['大白', undefined, undefined]])
  expect(shown([colours])).toEqual([['蓝', '88011', '59'], ['白', undefined, undefined]])
})
