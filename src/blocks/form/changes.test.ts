/*
 * Checks followChanges with literal records, so neither a form nor a server takes part. Each row
 * of the table has four versions of one record: `read` goes to followChanges, `hers` and `now` go
 * to the function it returns, and the result must equal `saved`. The last test calls one returned
 * function twice instead, because that function remembers what earlier calls were given.
 */
import { expect, test } from 'vitest'
import { followChanges } from './changes.ts'

// What was read, what she made of it, what another has stored meanwhile, and what is saved.
test.each<[string, Record<'read' | 'hers' | 'now' | 'saved', Record<string, unknown>>]>([
  ['fields are saved one by one, and hers count', {
    read: { name: '年卡', price: 880, status: '1', note: '' },
    hers: { name: '茶友年卡', price: '900', status: '1', note: null },
    now: { name: '年卡', price: 980, status: '2', note: '限本人', sold: 1 },
    saved: { name: '茶友年卡', price: '900', status: '2', note: '限本人', sold: 1 },
  }],
  ['what makes sense only together is not mixed', {
    read: { city: '苏州', street: '平江路1号', cycle: 'day', number: 1 },
    hers: { city: '苏州', street: '观前街2号', cycle: 'day', number: 1 },
    now: { city: '杭州', street: '南山路3号', cycle: 'week', number: 2 },
    saved: { city: '苏州', street: '观前街2号', cycle: 'week', number: 2 },
  }],
  ['pictures that a field reports when it opens were not changed', {
    read: { cover: 3, details: '4,5', others: '' },
    hers: { cover: '3', details: [4, 5], others: [] },
    now: { cover: 6, details: '4,7', others: '8' },
    saved: { cover: 6, details: ['4', '7'], others: ['8'] },
  }],
  ['tags that two people tick are both there, and what one of them took out is not', {
    read: { tags: [1, 2, 3], staff: '4,5', days: [] },
    hers: { tags: ['3', '1', '6'], staff: ['4', '5', '7'], days: ['1'] },
    now: { tags: [2, 3, 6, 8], staff: '5,9', days: ['2'] },
    saved: { tags: ['3', '6', 8], staff: ['5', '7', '9'], days: ['1', '2'] },
  }],
  ['a row keeps the fields that each has changed, a changed one comes back, and one that she took out stays out', {
    read: { lines: [{ id: 1, uses: 5, limit: 1 }, { id: 2, uses: 5 }, { id: 3, uses: 5 }, { id: 4, uses: 5 }] },
    hers: { lines: [{ id: 1, uses: '6', limit: 1 }, { id: 2, uses: 7 }, { id: 3, uses: 5 }] },
    now: { lines: [{ id: 1, uses: 5, limit: 2 }, { id: 4, uses: 8 }, { id: 5, uses: 9 }] },
    saved: { lines: [{ id: 1, uses: '6', limit: 2 }, { id: 5, uses: 9 }, { id: 2, uses: 7 }] },
  }],
  ['without ids, rows are known by what they refer to', {
    read: { levels: [{ level_id: 2, discount: 90 }, { level_id: 3, discount: 80 }] },
    hers: { levels: [{ level_id: 2, discount: 90 }, { level_id: 3, discount: '75' }] },
    now: { levels: [{ level_id: 3, discount: 80 }, { level_id: 2, discount: 85 }, { level_id: 4, discount: '' }] },
    saved: { levels: [{ level_id: 3, discount: '75' }, { level_id: 2, discount: 85 }, { level_id: 4, discount: '' }] },
  }],
  ['a row whose saving was never answered is not added twice', {
    read: { lines: [], contacts: [{ id: 1, name: '王' }] },
    hers: { lines: [{ id: '', goods_id: '7', spe_id: 0, uses: 5 }], contacts: [{ id: 1, name: '王' }, { id: 0, name: '李' }] },
    now: { lines: [{ id: 1, goods_id: 7, spe_id: 0, uses: 5, total: 90 }], contacts: [{ id: 1, name: '王' }, { id: 2, name: '李' }, { id: 3, name: '张' }] },
    saved: { lines: [{ id: 1, goods_id: '7', spe_id: 0, uses: 5, total: 90 }], contacts: [{ id: 1, name: '王' }, { id: 2, name: '李' }, { id: 3, name: '张' }] },
  }],
  ['of a gift that is given twice one can be taken out', {
    read: { gifts: [{ id: 9 }, { id: 9 }] },
    hers: { gifts: [{ id: 9 }] },
    now: { gifts: [{ id: 9 }, { id: 9 }, { id: 8 }] },
    saved: { gifts: [{ id: 9 }, { id: 8 }] },
  }],
])('%s', (_, { read, hers, now, saved }) => {
  // Every row gets the same two groups; they only matter where a record has these fields. In the
  // second row just the street differs from `read`, which makes the city hers too: 苏州 stays
  // although `now` has 杭州, while the untouched cycle and number come from `now` as week and 2.
  expect(followChanges(read, [['city', 'street'], ['cycle', 'number']])(hers, now)).toEqual(saved)
})

test('what was changed back after an answer got lost is saved as it was, whether the first try was stored or not', () => {
  const read = { price: 16, lines: [{ id: 1, uses: 5 }, { id: 2, uses: 5 }] }
  const tried = { price: 18, lines: [{ id: 1, uses: 6 }, { id: 0, uses: 9 }] }
  const hers = { price: 16, lines: [{ id: 1, uses: 5 }, { id: 0, uses: 8 }] }
  // In the first round nothing of the first try was stored. In the second all of it was, and the
  // new row has got id 3.
  for (const now of [read, { price: 18, lines: [{ id: 1, uses: 6 }, { id: 3, uses: 9 }] }]) {
    const withChanges = followChanges(read)
    // Only called to add `tried` to the stages, so its result is dropped. Without that stage her
    // 16 would equal the 16 first read, and a stored 18 would stay.
    withChanges(tried, read)
    // In both rounds the row with 9 uses gives way to hers with 8, and row 2 stays out.
    expect(withChanges(hers, now)).toEqual({ price: 16, lines: [{ id: 1, uses: 5 }, { id: expect.any(Number), uses: 8 }] })
  }
})
