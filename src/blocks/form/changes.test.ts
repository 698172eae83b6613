import { expect, test } from 'vitest'
import { changesOf } from './changes.ts'

const stored: Record<string, unknown> = { id: 7, name: '充100送20', money: '100', gift: 20, cycle: 'day', number: '1', pictures: [3, 4] }

test('what was changed on another device meanwhile is not saved again as it was', () => {
  expect(changesOf({ ...stored, name: '充100送二十', gift: '20' }, stored)).toEqual({ id: 7, name: '充100送二十' })
  expect(changesOf({ ...stored, pictures: [3], money: '' }, stored)).toEqual({ id: 7, pictures: [3], money: '' })
  expect(changesOf({ ...stored, number: '2' }, stored, [['cycle', 'number']])).toEqual({ id: 7, cycle: 'day', number: '2' })
})

test('a new record is saved whole', () => {
  const { id: _, ...blank } = stored
  expect(changesOf(blank, blank)).toEqual(blank)
})
