/*
 * Tests the general handlers for records with two kinds made up here: outings, of which a store
 * has many, and wishes, of which it has one. Their operations are registered before the shop
 * opens, and the tests call them as the app would. The tests share one shop, so the list test has
 * to come first: it expects its own three outings and no others.
 */
import { expect, test } from 'vitest'
import { change, get, save, view, type Id, type Paged } from '#store/operation.ts'
import { isFound } from '../areas/members/memberSearch.ts'
import { openTestShop } from '../testShop.ts'
import { since } from './filters.ts'
import { moveState, servePlain, serveSingle } from './plainRecords.ts'
import { serve } from './serve.ts'

interface Outing {
  id: Id
  place: string
  rank?: Id
  state?: Id
  stops?: { id?: Id; name: string }[]
  guide?: Id
  created_at?: number
}

interface Wishes {
  greeting: string
  price?: number
}

/**
 * Makes both kinds known to the type checker; it does nothing at run time.
 */
declare module '../kit/records.ts' {
  interface Kinds {
    outing: Outing
    wishes: Wishes
  }
}

const list = get<{ placeName?: string; state?: Id | Id[]; from?: number; longerThan?: number; guideName?: string; page?: number }, Paged<Outing>>('test/outing')
const read = view<Outing>('test/outing/view')
const store = save<Partial<Outing>>('test/outing/')
const end = change<{ id: Id; state: Id }, Outing>('test/outing/end')

servePlain({
  kind: 'outing',
  list, read, save: store,
  filters: {
    placeName: ['place'], state: 'state', from: since('created_at'),
    // A condition of its own, with the number bound to the `?`. It counts the entries of `stops`
    // inside the record's JSON.
    longerThan: (wanted, column) => [`json_array_length(data, '$.stops') > ? AND ${column('place')} <> ''`, Number(wanted)],
    guideName: (wanted, column) => isFound(column('guide'), wanted),
  },
  order: 'rank',
  blank: { rank: 0, state: 1, stops: [] },
  needs: { place: '请填写地点' },
  numbers: ['rank'],
})
// State 2 is reached from 1, state 3 from 1 or 2. Nothing leads out of 3, and a state without an
// entry, such as 9, has no way in.
serve(end, ({ id, state }, context) => moveState('outing', id, 'state', { from: { 2: [1], 3: [1, 2] }[Number(state)], to: state }, context))

const readWishes = get<void, Wishes | null>('test/wishes')
const saveWishes = save<Partial<Wishes>>('test/wishes/')
/**
 * The function returned reads the wishes on the server and falls back to `blank`, where the read
 * operation answers `null`.
 */
const wishesOf = serveSingle({ kind: 'wishes', read: readWishes, save: saveWishes, blank: { greeting: '您好', price: 3 }, numbers: ['price'] })

const { server, call } = await openTestShop()

test('a list is sorted, and narrowed by each filter in its own way', async () => {
  // Ranks come as text and as numbers on purpose: compared as text, '10' would sort before '9'.
  const places = [['西湖', '10', '1', []], ['湖州', 9, 2, [{ name: '码头' }]], ['Moganshan', '9', 2, [{ name: '竹林' }, { name: '山顶' }]]] as const
  for (const [place, rank, guide, stops] of places) await call(store, { place, rank, guide, stops: [...stops] })
  const found = async (query: Parameters<typeof list>[0]) => (await call(list, query)).data.list.map(({ place }) => place)
  // Both with rank 9 come before the one with 10, and of these two the one saved later is first.
  expect(await found({})).toEqual(['Moganshan', '湖州', '西湖'])
  expect(await found({ placeName: '湖' })).toEqual(['湖州', '西湖'])
  expect(await found({ placeName: 'GAN' })).toEqual(['Moganshan'])
  // No state was sent, so the 1 comes from `blank`. Only one outing has more than one stop.
  expect(await found({ state: '1', longerThan: 1 })).toEqual(['Moganshan'])
  expect(await found({ guideName: '沈清禾' })).toEqual(['西湖'])
  expect(await found({ state: [2, 3] })).toEqual([])
  // Counted in seconds; a minute ahead, nothing has been created yet.
  expect(await found({ from: Math.floor(Date.now() / 1000) + 60 })).toEqual([])
  // A place of nothing but spaces counts as missing.
  expect((await call(store, { place: ' ' })).message).toBe('请填写地点')
})

test('lines keep their ids when others come and go', async () => {
  const { data: { id } } = await call(store, { place: '绍兴', stops: [{ name: '乌篷船' }, { name: '老街' }] })
  const { stops } = (await call(read, id)).data
  expect(stops).toEqual([{ id: 1, name: '乌篷船' }, { id: 2, name: '老街' }])
  // The first stop is dropped, the second sent back with its id and a new one put before it. The
  // new one gets 3, not the 1 that became free, and the order is the one sent. The place isn't
  // sent and stays.
  await call(store, { id, stops: [{ name: '酒厂' }, stops![1]!] })
  expect((await call(read, id)).data).toMatchObject({ place: '绍兴', stops: [{ id: 3, name: '酒厂' }, { id: 2, name: '老街' }] })
})

test('a state is left once', async () => {
  const { data: { id } } = await call(store, { place: '千岛湖' })
  expect((await call(end, { id, state: 2 })).code).toBe(200)
  expect(await call(end, { id, state: 3 })).toMatchObject({ code: 200, data: { id, place: '千岛湖', state: 3 } })
  // The outing is in state 3 by now, which isn't among the states that 3 may be reached from, so
  // even repeating the last step is refused.
  for (const state of [2, 3, 9]) expect((await call(end, { id, state })).message).toMatch('状态已变化')
})

test('what a store has only one of is changed, however often it is made', async () => {
  expect((await call(readWishes, undefined)).data).toBeNull()
  // Parsed from text, the body gets past the type checker with fields that wishes don't have. The
  // blank values read next show that nothing was saved.
  expect((await call(saveWishes, JSON.parse('{"id":99,"member_id":1}'))).message).toBe('提交的内容不正确')
  const wishes = () => wishesOf({ db: server.db, store: 1 })
  expect(wishes()).toEqual({ greeting: '您好', price: 3 })
  await call(saveWishes, { price: 5 })
  // Only the price was saved; the greeting is filled in from `blank`.
  expect(wishes()).toMatchObject({ greeting: '您好', price: 5 })
  await call(saveWishes, { greeting: '欢迎' })
  // The second save leaves the price of the first in place, and the count below shows that both
  // went into one record.
  expect((await call(readWishes, undefined)).data).toMatchObject({ greeting: '欢迎', price: 5 })
  expect(server.db.sql.get`SELECT count(*) count FROM records WHERE kind = 'wishes'`).toEqual({ count: 1 })
})
