/*
 * Plays the move of a guest's cart to a member against a running test server, through a transport
 * that interferes. The bulk move is refused each time, so the rows have to be brought over singly,
 * and one request per case loses its answer. A second arrival must then finish the work without
 * doubling or dropping goods.
 */
import { expect, test, vi } from 'vitest'
import { addShoppingCart, delData, getShoppingCartList, setShoppingCartList } from '#store/commonConsume.ts'
import { useTransport } from '#store/operation.ts'
import { send } from '../../../server/testing.ts'
import { openTestShop } from '../../../server/testShop.ts'
import { useTakingAlong } from './takeAlong.ts'

vi.mock('quasar', () => ({ Notify: { create: () => () => {} } }))

const { server, call: { headers } } = await openTestShop()
const guest = { member_id: 0, consumehangup_id: 0 }
const hers = { ...guest, member_id: 1 }
const read = async (key: typeof guest) => (await getShoppingCartList(key)).data

// The last column tells whether the server carried out the request before its answer was lost. The
// page can't tell the two apart by the error.
test.each([
  ['the other cart', getShoppingCartList.path, false],
  ['goods that were put in', addShoppingCart.path, true],
  ['goods that were not put in', addShoppingCart.path, false],
  ['goods that were taken out', delData.path, true],
  ['goods that were not taken out', delData.path, false],
])('where the server moves nothing, goods go with her card once, though the answer about %s is lost', async (_, path, isDone) => {
  let lost = ''
  useTransport(async (request) => {
    // `chosen` is still empty here, as moveTo fills it only after this request, so this arrival
    // must bring nothing.
    if (request.path === setShoppingCartList.path) {
      // The page reads the cart again, such as after a late bill.
      await along.arrive(rows, guest)
      return { code: 400, message: '参数错误', data: null }
    }
    const isLost = request.path === lost
    // Only the first matching request is lost; the repeated one gets through.
    if (isLost) lost = ''
    const reply = isLost && !isDone ? undefined : await send(server.url, headers, request)
    if (isLost) throw new Error('网络连接失败')
    return reply!
  })
  for (const bar_code of ['6910000070', '6910000080']) await addShoppingCart({ bar_code, ...guest })
  const rows = await read(guest)
  const along = useTakingAlong({ rows, state: 'ready', load: async () => {}, settled: async () => {} }, () => guest)
  await along.moveTo({ id: hers.member_id })
  const before = await read(hers)
  // Set only after her cart was read, or that reading would use up the loss in the first case.
  lost = path
  await expect(along.arrive(before, hers)).rejects.toThrow()
  await along.arrive(await read(hers), hers)
  expect(await read(guest)).toEqual([])
  // Goods that were put in twice would not read 1 here.
  expect((await read(hers)).map((row) => `${row.chud_goo_name} ${Number(row.chud_consumeNumber)}`).sort()).toEqual(['桂花糕 1', '绿豆糕 1'])
  // The cases share one server, so her cart has to be empty for the next.
  await delData(hers)
})
