/*
 * Checks how the answers to a store's own form fields are set up, which options are offered for
 * them, and when a required field counts as unanswered.
 */
import { expect, test } from 'vitest'
import type { FormField } from '#store/formfield.ts'
import { answersFor, optionsOf, whatIsMissing } from './customFields.ts'

/**
 * The kind serves as the field's name, too, so answers are keyed by it.
 */
const field = (kind: FormField['pff_field_attribute'], needed: number | string) =>
  ({ pff_field_attribute: kind, pff_field_name: kind, pff_field_label: '来源', pff_is_required: needed }) as FormField

test('begins with an empty answer for each field and keeps what is stored', () => {
  const fields = [field('input', 0), field('checkbox', 0), field('select', 0)]
  expect(answersFor(fields)).toEqual({ input: '', checkbox: [], select: '' })
  // A stored null becomes an empty list, and keys without a field, such as id, are kept.
  expect(answersFor(fields, { id: 7, input: '朋友', checkbox: null })).toEqual({ id: 7, input: '朋友', checkbox: [], select: '' })
})

test('a stored answer stays to be seen when the store has renamed its option', () => {
  // A stored answer may be a list or a single text; only what the options lack is added, after
  // them.
  const shown = (stored?: unknown) => optionsOf({ ...field('checkbox', 0), pff_field_param: ['电话', '上门'] }, { checkbox: stored }).map(({ label }) => label)
  expect(shown(['微信', '电话'])).toEqual(['电话', '上门', '微信'])
  expect(shown('微信')).toEqual(['电话', '上门', '微信'])
  expect(shown('')).toEqual(['电话', '上门'])
})

test.each(['input', 'textarea', 'select', 'checkbox', 'radio'] as const)('asks for a required %s', (kind) => {
  // Required comes as the text '1' here and not required as the number 0.
  const fields = [field(kind, '1')]
  expect(whatIsMissing(fields, answersFor(fields))).toBe('来源为必填项')
  expect(whatIsMissing(fields, { [kind]: kind === 'checkbox' ? ['老客'] : '老客' })).toBeUndefined()
  expect(whatIsMissing([field(kind, 0)], {})).toBeUndefined()
})
