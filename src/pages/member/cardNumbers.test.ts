/*
 * Stubs the stored configuration and matches each created number against a pattern, as its digits
 * are random.
 */
import { expect, test, vi } from 'vitest'
import { cardNumbers } from './cardNumbers.ts'

// `1e9999` gives one digit because parseInt stops at the e; -3 and 4000000000 lie outside 1 to 20
// and give 11.
test.each([
  [{}, /^\d{11}$/],
  [{ member_level_cardNumberLength: '6', member_level_cardNumberPrefix: 'VP' }, /^VP\d{6}$/],
  [{ member_level_cardNumberLength: '', member_level_cardNumberPrefix: '', member_level_cardNumberSuffix: 'S' }, /^\d{11}S$/],
  [{ member_level_cardNumberLength: '1e9999', member_level_cardNumberPrefix: null }, /^\d$/],
  [{ member_level_cardNumberLength: '-3' }, /^\d{11}$/],
  [{ member_level_cardNumberLength: '4000000000' }, /^\d{11}$/],
])('a card number as the store wants it: %o', (storeMemberConfig, pattern) => {
  vi.stubGlobal('localStorage', { getItem: () => JSON.stringify({ storeMemberConfig }) })
  expect(cardNumbers().create()).toMatch(pattern)
})
