/*
 * Checks that stored addresses survive reading and writing.
 */
import { expect, test } from 'vitest'
import { readAddress, writeAddress } from './address.ts'

// The hyphen in 1-2号 must stay in the detail, and three bare hyphens give four empty parts.
test.each([
  ['浙江省-杭州市-西湖区-文三路1-2号', { province: '浙江省', city: '杭州市', district: '西湖区', detail: '文三路1-2号' }],
  ['---', { province: '', city: '', district: '', detail: '' }],
])('%s is read and written back as it was', (text, address) => {
  expect(readAddress(text)).toEqual(address)
  expect(writeAddress(readAddress(text))).toBe(text)
})
