import { expect, test } from 'vitest'
import { press } from './keys.ts'

test.each([
  ['1 2 delete 3', '13'],
  ['delete', ''],
  ['0 0 7', '007'],
  ['1 clear 2', '2'],
  ['.', '0.'],
  ['1 . 5 . 2', '1.52'],
])('the keys %s give "%s"', (keys, text) => {
  expect(keys.split(' ').reduce(press, '')).toBe(text)
})
