/*
 * Times the list of members under several filters and searches, in a shop of 500 and in a large
 * one, each filled by `startShop`.
 */
import { getListData, type MemberFilter } from '#store/memberList.ts'
import { startShop } from '../server/testing.ts'
import { compareShops, type Measured } from './shops.ts'

const lists: Record<string, Partial<MemberFilter>> = {
  'first page of the members': {},
  'page in the middle': { page: 0 },
  'of a level': { levelId: 1 },
  'with a tag': { selectMemberTagData: 5 },
  'expired': { overtime: 2 },
  'recycle bin': { state: 2 },
  'one character of a name': { text: '雨' },
  'two characters': { text: '思琪' },
  'a whole name': { text: '王雨欣' },
  'end of a phone number': { text: '0123' },
  'a whole phone number': { text: '19900000123' },
  'what every phone number has': { text: '199' },
}

const requests = Object.entries(lists).map(([name, filter]): [string, Measured] => [name, {
  // A filter's own `state` replaces the 1, while its page of 0 gives way to the middle one: 1,250
  // of 2,500 pages for 50,000 members.
  request: (till, members) => till(getListData, { state: 1, ...filter, page: filter.page === 0 ? Math.ceil(members / 40) : 1, pSize: 20 }),
}])

await compareShops([500, Number(process.env.MEMBERS || 50_000)], (members, database) => startShop({ members, database }), Object.fromEntries(requests))
