/*
 * Checks the tree of divisions by its size and its last entry, and the way from a code to its
 * province and city.
 */
import { expect, test } from 'vitest'
import { divisionsIn, named, placeOf, provinces } from './divisions.ts'

test('lists the 34 provinces and the places abroad, each with its cities', () => {
  expect(provinces).toHaveLength(35)
  expect(provinces.flatMap(divisionsIn)).toHaveLength(369)
  expect(provinces.at(-1)).toEqual({ value: '海外', code: '900000' })
  expect(divisionsIn(provinces.at(-1))).toEqual([])
  expect(divisionsIn(named('苏州市', divisionsIn(named('江苏省', provinces)))).map(({ value }) => value)).toContain('姑苏区')
})

// 320508 is cut to 320000 and 320500. For 440000 the city looked for is 440000 itself, which is no
// city, so only the province is found.
test.each([
  ['110105', '北京市', '北京市'],
  ['320508', '江苏省', '苏州市'],
  ['441904', '广东省', '东莞市'],
  ['441900', '广东省', '东莞市'],
  ['440000', '广东省', undefined],
  ['', undefined, undefined],
])('finds the province and the city of %s', (code, province, city) => {
  const place = placeOf(code)
  expect([place.province?.value, place.city?.value]).toEqual([province, city])
})
