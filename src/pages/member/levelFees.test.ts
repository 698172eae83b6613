/*
 * Checks that a draft becomes either a fee with the right text or the right reason for refusal.
 * Each case changes a few fields of a blank fee, and "today" is passed in, so the results don't
 * depend on the day of the run.
 */
import { expect, test, vi } from 'vitest'
import { blankFee, feeOf, feeText, type FeeDraft } from './levelFees.ts'

vi.stubGlobal('localStorage', { getItem: () => null })
/**
 * Months count from 0, so 3 is April: this is noon on 15 April 2025.
 */
const april = new Date(2025, 3, 15, 12)
const at = (...moment: [number, number, number, number]) => new Date(...moment).getTime() / 1000

// The yearly case skips 2025, 2026 and 2027, where the date would roll over to 1 March, and
// settles on 2028.
test.each<[Partial<FeeDraft>, string]>([
  [{ at: at(2025, 4, 1, 9) }, '2025-05-01 09:00, 扣除储值10元'],
  [{ cycle: '2', time: '10:30' }, '每天 10:30, 扣除储值10元'],
  [{ cycle: '3', week: '7', time: '10:30', deduction: '2' }, '每星期日 10:30, 扣除积分10积分'],
  // April has no 31st, and the year no 29th of February.
  [{ cycle: '4', day: '31', time: '10:30', deduction: '3', amount: '' }, '每月31日 10:30, 储值清零'],
  [{ cycle: '5', month: '2', day: '29', time: '00:00', deduction: '4', amount: '' }, '每年02月29日 00:00, 积分清零'],
])('a fee is what was chosen: %o', (chosen, text) => {
  const fee = feeOf({ ...blankFee(), amount: '10', ...chosen }, april)
  expect(typeof fee === 'string' ? fee : feeText(fee)).toBe(text)
})

// 30 February exists in no year, so the search for a date runs out and the answer is the same as
// for no time at all.
test.each<[Partial<FeeDraft>, string]>([
  [{}, '请选择具体时间！'],
  [{ cycle: '2' }, '请选择具体时间！'],
  [{ cycle: '5', month: '2', day: '30', time: '10:30' }, '请选择具体时间！'],
  [{ at: at(2025, 3, 15, 11) }, '具体时间不得大于当前时间,请重新选择'],
  [{ cycle: '2', time: '10:30', amount: '0' }, '扣除的应大于0！'],
  [{ cycle: '2', time: '10:30', amount: '1.234' }, '扣除金额为非负两位以内小数'],
  [{ cycle: '2', time: '10:30', amount: '-1', deduction: '2' }, '扣除积分为非负两位以内小数'],
])('is refused: %o', (chosen, reason) => {
  expect(feeOf({ ...blankFee(), amount: '10', ...chosen }, april)).toBe(reason)
})
