/*
 * Checks, on fake timers, that setUses judges a number only once typing has rested.
 */
import { Notify } from 'quasar'
import { expect, test, vi } from 'vitest'
import type { CountCard } from '#store/deductCount.ts'
import { setUses } from './uses.ts'

vi.mock('quasar', () => ({ Notify: { create: vi.fn() } }))

test('the first digits of a scanned code are not checked as a number of uses', async () => {
  vi.useFakeTimers()
  const card = { mrc_count: 5, mrc_limitTime: 1, mrc_deductcount: 2 } as CountCard
  setUses(card, 6)
  // The code was taken out of the field.
  setUses(card, 2)
  // The call with 6 finds 2 on the card and stops; 2 is within the 5 held.
  await vi.runAllTimersAsync()
  expect(card.mrc_deductcount).toBe(2)
  expect(Notify.create).not.toHaveBeenCalled()

  setUses(card, 6)
  await vi.runAllTimersAsync()
  // 6 exceeds the 5 held.
  expect(card.mrc_deductcount).toBe(0)
  expect(Notify.create).toHaveBeenCalledOnce()
})
