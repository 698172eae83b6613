import { expect, test, vi } from 'vitest'
import { cardNumbers } from './cardNumbers.ts'

test.each([
  [{}, /^\d{11}$/],
  [{ member_level_cardNumberLength: '6', member_level_cardNumberPrefix: 'VP' }, /^VP\d{6}$/],
  [{ member_level_cardNumberLength: '', member_level_cardNumberPrefix: '', member_level_cardNumberSuffix: 'S' }, /^\d{11}S$/],
])('a card number as the store wants it: %o', (storeMemberConfig, pattern) => {
  vi.stubGlobal('localStorage', { getItem: () => JSON.stringify({ storeMemberConfig }) })
  expect(cardNumbers().create()).toMatch(pattern)
})
