/*
 * Checks that menus and rights with gaps, or with lists sent as numbered maps, are read as whole
 * entries.
 */
import { expect, test } from 'vitest'
import { authData, menuEntries } from './records.ts'

const home = { mark: 'manageIndex', icon: 'home', name: '首页' }

test.each([
  [[home], [home]],
  [{ 0: home }, [home]],
  [[null, 'x', { mark: 'my' }], [{ mark: 'my', icon: '', name: '' }]],
  [[{ ...home, children: { 1: { name: '收银', children: [null, home] } } }], [{ ...home, children: [{ mark: '', icon: '', name: '收银', children: [home] }] }]],
  ['x', []],
])('the menu %j is kept as %j', (sent, kept) => expect(menuEntries(sent)).toEqual(kept))

test('rights are lists or texts of marks', () => {
  // A null among the marks stays as an empty text, whereas the menu drops an entry that is no
  // record.
  expect(authData({ my: { 0: 'cache' }, hyjc: ['type', null], consume: 'add,edit', gone: null }))
    .toEqual({ my: ['cache'], hyjc: ['type', ''], consume: 'add,edit', gone: '' })
})
