/*
 * Lays edits over one stored member and checks that only the id and real changes remain; a new
 * street brings its unchanged city along, while '1' equals 1.
 */
import { expect, test } from 'vitest'
import { changesOfMember } from './changes.ts'

const stored = { id: 7, mem_memberName: '沈清禾', mem_memberSex: 1, mem_memberMoneyCount: 209, city: '苏州市', mem_memberDetailAddress: '平江路1号' }

test.each([
  [{}, {}],
  [{ mem_memberName: '', mem_memberSex: '1' }, { mem_memberName: '' }],
  [{ mem_memberDetailAddress: '观前街2号' }, { city: '苏州市', mem_memberDetailAddress: '观前街2号' }],
])('of a member only what was changed is saved, never her balance: %o', (changes, saved) => {
  expect(changesOfMember({ ...stored, ...changes }, stored)).toEqual({ id: 7, ...saved })
})
