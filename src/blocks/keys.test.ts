/*
 * Checks what a pad's text becomes key by key, and that waiting for something leaves no listeners
 * behind when it fails.
 */
import { expect, test, vi } from 'vitest'
import { holdKeys, press } from './keys.ts'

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

test('the keyboard is given back when what it waits for fails', async () => {
  const heard = new Set<string>()
  vi.stubGlobal('addEventListener', (type: string) => heard.add(type))
  vi.stubGlobal('removeEventListener', (type: string) => heard.delete(type))
  // The rejection still reaches the caller, but only after `giveBack` has removed the listeners.
  const held = holdKeys(Promise.reject(new Error('lost')))
  expect(heard).toContain('keydown')
  await expect(held).rejects.toThrow('lost')
  expect([...heard]).toEqual([])
})
