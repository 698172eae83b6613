/*
 * Drives usePagedList with a hand-held operation: numbers records each query and keeps its promise
 * open, so a test decides when and in which order answers arrive. Changes to the list reach its
 * watcher only on Vue's next flush, hence the nextTick after each of them where a request has to
 * follow.
 */
import { nextTick } from 'vue'
import { expect, test } from 'vitest'
import type { Paged, Reply } from '#store/operation.ts'
import { usePagedList } from './pagedList.ts'

interface Query {
  text?: string
  page: number
  pSize: number
}

/** A list of numbers from 1 up to the total. Its answers wait until they are sent. */
function numbers(total: number) {
  const asked: Query[] = []
  const answers: ((reply: Reply<Paged<number>> | Error) => void)[] = []
  const list = usePagedList((query: Query) => {
    asked.push(query)
    return new Promise<Reply<Paged<number>>>((resolve, reject) => {
      answers.push((reply) => reply instanceof Error ? reject(reply) : resolve(reply))
    })
  }, { text: '' })

  // Reads total when the answer is given, so shrinkTo also affects requests already under way.
  // Page 3 of 25 at size 10 is slice(20, 30), the numbers 21 to 25.
  const rowsOf = ({ page, pSize }: Query) => Array.from({ length: total }, (_, row) => row + 1).slice((page - 1) * pSize, page * pSize)
  async function answer(request = asked.length - 1, reply?: Reply<any> | Error) {
    answers[request]!(reply ?? { code: 200, message: '', data: { list: rowsOf(asked[request]!), page: { totalCount: total } } })
    // A timer runs after the pending promise callbacks, so load has finished and a request that
    // its result set off is already in asked.
    await new Promise((resolve) => setTimeout(resolve))
  }
  return { list, asked, answer, shrinkTo: (rest: number) => (total = rest) }
}

async function loaded(total: number, change: { page?: number; size?: number } = {}) {
  const all = numbers(total)
  Object.assign(all.list, change)
  all.list.load()
  await all.answer()
  return all
}

test('a changed filter or size begins at page 1, with one request', async () => {
  // Setting the size puts the page back to 1, so the first request is for page 1 despite the 3
  // given before it.
  const { list, asked } = await loaded(100, { page: 3, size: 20 })
  list.page = 3
  await nextTick()
  list.filters.text = 'a'
  await nextTick()
  list.page = 3
  await nextTick()
  list.size = 50
  await nextTick()
  expect(asked.slice(1)).toEqual([
    { text: '', page: 3, pSize: 20 },
    { text: 'a', page: 1, pSize: 20 },
    { text: 'a', page: 3, pSize: 20 },
    { text: 'a', page: 1, pSize: 50 },
  ])
})

test('when a page has no rows any more, the last one that has is shown', async () => {
  const { list, asked, answer, shrinkTo } = await loaded(25, { page: 3 })
  shrinkTo(12)
  list.load()
  // Page 3 comes back empty with a total of 12, so the last page is 2 and the list asks again by
  // itself.
  await answer()
  expect(asked.at(-1)).toMatchObject({ page: 2 })
  await answer()
  expect([list.page, list.rows]).toEqual([2, [11, 12]])
})

test('only the answer to the newest request counts', async () => {
  const { list, answer } = await loaded(30)
  list.page = 2
  await nextTick()
  list.page = 3
  await nextTick()
  await answer(2)
  // Page 2 answers last, but its request number is no longer the newest.
  await answer(1)
  expect([list.state, list.rows[0]]).toEqual(['ready', 21])
})

test.each([
  [{ code: 400, message: '正在盘点', data: null }, '正在盘点'],
  [new Error('网络连接失败'), '网络连接失败'],
])('a refused or failed request leaves the rows and says why', async (reply, reason) => {
  const { list, answer } = await loaded(30)
  list.load()
  await answer(1, reply)
  expect([list.state, list.reason, list.rows.length, list.total]).toEqual(['failed', reason, 10, 30])
})

test('an answer without data is an empty list', async () => {
  const { list, answer } = await loaded(30)
  list.load()
  await answer(1, { code: 200, message: '', data: null })
  expect([list.state, list.rows, list.total]).toEqual(['ready', [], 0])
})

test('the page number travels under the name that the operation gives it', async () => {
  const asked: unknown[] = []
  const list = usePagedList(async (query: { pageIndex: number; pSize: number }) => {
    asked.push(query)
    return { code: 200, message: '', data: { list: [], page: { totalCount: 0 } } }
  }, { pageIndex: 1 })
  list.page = 2
  // Called before the watcher runs, which then finds this query already sent and adds no second
  // request.
  await list.load()
  expect(asked).toEqual([{ pageIndex: 2, pSize: 10 }])
})
