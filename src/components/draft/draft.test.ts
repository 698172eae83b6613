/*
 * Runs useDraft against a small server held in memory and checks what ends up in its lines, what
 * the user is told and what waits to be sent again. openDraft builds the draft with its server,
 * and a test cuts or delays the connection through isReached, isHeard and ready. Notices are
 * collected in one list, and records stands in for localStorage, so a second draft opened in the
 * same test finds what the first one left. Scans are sent in the background, hence the waiting for
 * a result before the next step. Both shared stores are emptied before each test.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import type { Reply } from '#store/operation.ts'
import { useDraft, type ScannedGoods } from './draft.ts'

/**
 * Title and caption go in as separate entries, so a test can look for either by its exact text.
 */
const notices: string[] = []
vi.mock('#blocks/keys.ts', () => ({ holdKeys() {} }))
// vi.mock is hoisted above the imports, so the factory may touch notices only inside create, which
// runs later.
vi.mock('quasar', () => ({ Notify: { create: ({ message, caption }: { message: string; caption: string }) => notices.push(message, caption) } }))
vi.mock('#blocks/pickers.ts', () => ({}))
// Gives the same text that read puts into eb_goodsName, so rowNamedAs can find a line by name when
// it carries no code.
vi.mock('./nameOfCode.ts', () => ({ nameOfCode: async (code: string) => code }))
/** While a question stands. */
let meanwhile = () => {}
vi.mock('#blocks/confirm.ts', () => ({
  async confirm() {
    meanwhile()
    return true
  },
}))

let records: Record<string, string> = {}
vi.stubGlobal('localStorage', { getItem: (key: string) => records[key] ?? null, setItem: (key: string, record: string) => (records[key] = record) })
vi.stubGlobal('addEventListener', () => {})

const reply = <Data>(data: Data, code = 200, message = ''): Reply<Data> => ({ code, message, data })

/** A server with a draft; one that keeps no numbers adds one piece, whatever else a page says. */
function openDraft(keepsNumbers: boolean, one: 0 | 1) {
  // The old records are spread last and win: unsent scans of a draft opened earlier in the test
  // survive, and so does its app_user_info.
  records = { app_user_info: JSON.stringify({ keeps_numbers: keepsNumbers }), ...records }
  // Keyed by the code, or by code and depot when the request names one: '1@26' is read back as
  // code '1' in depot '26', a string.
  const lines = new Map<string, number>()
  const server = { isReached: true, isHeard: true, asked: [] as unknown[], ready: Promise.resolve() }
  // Requests that were carried out though their answer was lost. The key is the whole request as
  // JSON, so only an exact repeat, countedAt included, is recognised, and only once.
  const unheard = new Set<string>()
  const place: { depot?: number } = {}
  const draft = useDraft<{ id: string; eb_goodsName: string; eb_goods_code?: string; pieces: number }>({
    name: () => 'draft',
    read: async () => reply([...lines].map(([id, pieces]) => {
      const [code, depot_id] = id.split('@') as [string, string?]
      // Lines carry their code only where a scan counts as 0. With 1, a line has to be found
      // without it.
      return { id, eb_goodsName: code, depot_id, pieces, ...(!one && { eb_goods_code: code }) }
    })),
    async add(goods) {
      // Noted before the connection is checked, so asked also holds the tries that failed.
      server.asked.push(goods)
      const { goodsCode, more = one, depot_id } = goods as ScannedGoods
      if (!server.isReached) throw new Error('网络连接失败')
      const request = JSON.stringify(goods)
      if (unheard.delete(request)) return reply(1)
      if (goodsCode === '99') return reply(0, 400, '没有这个条码的商品')
      // There are six of code 6: with 1 in the line, 39 more would make 40 and are refused, while
      // 5 more still fit.
      if (goodsCode === '6' && (lines.get('6') ?? 0) + more > 6) return reply(0, 400, '库存不足，只剩6')
      // Already resolved unless a test puts a pending promise here, which holds the request after
      // it has passed the checks.
      await server.ready
      const line = depot_id ? `${goodsCode}@${depot_id}` : goodsCode
      // An add is relative, while save below sets the whole number. Where a scan is 0, the first
      // add still creates the line, with 0 pieces.
      lines.set(line, (lines.get(line) ?? 0) + (keepsNumbers ? more : one))
      // Without isHeard the pieces are in the line by now and only the answer is lost, so a repeat
      // must not add them again.
      if (server.isHeard) return reply(1)
      unheard.add(request)
      throw new Error('网络连接失败')
    },
    async save({ id, pieces }) {
      if (!server.isReached) throw new Error('网络连接失败')
      if (id === '6' && pieces > 6) return reply(null, 400, '库存不足，只剩6')
      lines.set(id, pieces)
      return reply(null)
    },
    // The depot is read anew for each scan, so a test can walk to another one by changing place.
    depot: () => place.depot, remove: async () => reply(null), clear: async () => reply(null), quantity: 'pieces', one,
  })
  // The number is typed without waiting for the scan, which is then still on its way. addCode sets
  // scanned at once, so it can be used here.
  function scan(code: string, quantity?: number) {
    draft.addCode(code)
    if (quantity !== undefined) draft.setQuantity(draft.scanned!.scan, quantity)
  }
  return { draft, lines, server, place, scan }
}

beforeEach(() => {
  records = {}
  notices.length = 0
})

test.each([[true, 1], [true, 0], [false, 1], [false, 0]] as const)('the pieces of two boxes are added up, where the server keeps numbers: %s, and a scan is %d', async (keepsNumbers, one) => {
  const { draft, lines, scan } = openDraft(keepsNumbers, one)
  scan('1', 24)
  scan('2', 5)
  scan('1', 12)
  // Where a scan is 1, the 24 arrive as 1 and 23 more, and the 12 as 1 and 11 more, which makes
  // 36.
  await vi.waitFor(() => expect([...lines]).toEqual([['1', 36], ['2', 5]]))
  // The scan and the number typed for it both fail, but there may be only one notice: a refused
  // number is no news once its scan was refused.
  scan('99', 7)
  await vi.waitFor(() => expect(draft.scanned).toBeUndefined())
  expect(notices.filter((notice) => notice === '没有这个条码的商品')).toHaveLength(1)
})

test.each([true, false])('what was scanned without a connection is still there on the next page, until it is sent or dismissed, where the server keeps numbers: %s', async (keepsNumbers) => {
  const first = openDraft(keepsNumbers, 1)
  first.server.isReached = false
  first.scan('1', 24)
  first.scan('2', 5)
  first.scan('3')
  first.scan('4')
  const lost = [{ code: '1', quantity: 24 }, { code: '2', quantity: 5 }, { code: '3', quantity: 1 }, { code: '4', quantity: 1 }]
  await vi.waitFor(() => expect(first.draft.lost).toEqual(lost))

  // A new server without lines, but the same records and the same name, so this draft takes over
  // the four unsent codes.
  const { draft, lines } = openDraft(keepsNumbers, 1)
  expect(draft.lost).toEqual(lost)
  draft.dismiss('3')
  draft.sendAgain()
  // Asking twice must not count twice: code 1 has to end at 24, not at 48.
  draft.sendAgain()
  await vi.waitFor(() => expect([...lines]).toEqual([['1', 24], ['2', 5], ['4', 1]]))
  await vi.waitFor(() => expect(JSON.parse(records.app_unsent_scans!)).toEqual([]))
})

test('a count that is sent again is still as old as it was', async () => {
  // Only Date is faked, so that the clock can jump eight seconds while timers run on.
  vi.useFakeTimers({ now: 1_800_000_000_000, toFake: ['Date'] })
  const { draft, lines, server, scan } = openDraft(true, 0)
  server.isReached = false
  scan('1', 24)
  await vi.waitFor(() => expect(draft.lost).toHaveLength(1))
  vi.setSystemTime(1_800_000_008_000)
  server.isReached = true
  draft.sendAgain()
  await vi.waitFor(() => expect([...lines]).toEqual([['1', 24]]))
  const count = { goodsCode: '1', more: 24, countedAt: 1_800_000_000 }
  // The first two tries failed and the last two are their repeats. The count keeps its first
  // countedAt, though eight seconds have passed.
  expect(server.asked).toEqual([{ goodsCode: '1' }, count, { goodsCode: '1' }, count])
  vi.useRealTimers()
})

test('what was counted without a connection stays where it was counted, also when it is put right', async () => {
  const { draft, server, place, scan } = openDraft(true, 0)
  place.depot = 26
  server.isReached = false
  scan('1', 13)
  await vi.waitFor(() => expect(draft.lost).toHaveLength(1))
  server.isReached = true
  place.depot = 25
  draft.sendAgain()
  await draft.cart.settled()
  expect(draft.lost).toHaveLength(0)
  await draft.setQuantity(draft.scanned!.scan, 14)
  await draft.setQuantity(draft.scanned!.scan, 15)
  // Two tries that failed, the same two sent again, and one request for each correction: 14 - 13
  // and 15 - 14.
  expect(server.asked).toHaveLength(6)
  // The depot is kept with the scan, so the corrections go to 26 as well, although the user now
  // stands in 25.
  expect(server.asked.every((goods) => (goods as ScannedGoods).depot_id === 26)).toBe(true)
  // A colleague may have made the document meanwhile.
  expect(server.asked.slice(-2)).toMatchObject([{ more: 1, corrects: true }, { more: 1, corrects: true }])
})

test('a number that was dismissed is no part of the next one', async () => {
  const { draft, lines, server, scan } = openDraft(true, 0)
  server.isReached = false
  scan('1', 41)
  await vi.waitFor(() => expect(draft.lost).toHaveLength(1))
  draft.dismiss('1')
  server.isReached = true
  // dismiss forgets the last scan, so the code is scanned anew. Had the 41 stayed as the number to
  // start from, only 42 - 41 = 1 would be sent.
  if (draft.scanned) await draft.setQuantity(draft.scanned.scan, 42)
  else scan('1', 42)
  await vi.waitFor(() => expect([...lines]).toEqual([['1', 42]]))
})

test('a number can be dismissed once nothing of it is on its way, and whoever has done so hears when it arrives', async () => {
  vi.useFakeTimers({ toFake: ['setTimeout'] })
  const { draft, lines, server, scan } = openDraft(true, 0)
  server.isReached = false
  scan('1')
  await vi.waitFor(() => expect(draft.lost).toHaveLength(1))
  server.isReached = true
  let arrive = () => {}
  // Holds the request inside the server until arrive is called.
  server.ready = new Promise((resolve) => (arrive = resolve))
  void draft.setQuantity(draft.scanned!.scan, 41)
  expect(draft.lost).toHaveLength(0)
  // By now the number counts as lost, though the server still has the request and will carry it
  // out.
  await vi.advanceTimersByTimeAsync(10_000)
  expect(draft.lost).toEqual([{ code: '1', quantity: 41 }])
  draft.dismiss('1')
  arrive()
  vi.useRealTimers()
  await vi.waitFor(() => expect(notices).toContain('1 忽略前已经发送，请核对数量'))
  expect([...lines]).toEqual([['1', 41]])
})

test('what a colleague has counted in another depot is no part of what lies here', async () => {
  const { draft, lines, place, scan } = openDraft(true, 0)
  await draft.cart.settled()
  lines.set('1@26', 12)
  place.depot = 25
  scan('1')
  await vi.waitFor(() => expect(draft.scanned?.scan.before).toBeDefined())
  // The scan opened a line of its own for depot 25. Had lineOf taken the colleague's, before would
  // be 12.
  expect(draft.scanned).toMatchObject({ scan: { before: 0 }, row: { depot_id: '25' } })
})

test('who types more than there are hears how many of them stay', async () => {
  const { draft, lines, scan } = openDraft(true, 1)
  scan('6', 40)
  scan('1')
  // The scan itself was accepted as 1 and only the 39 more were refused, so 1 is what stays.
  await vi.waitFor(() => expect(notices).toContain('6 数量没有修改，仍为1'))
  expect(notices).toContain('库存不足，只剩6')
  expect([...lines]).toEqual([['6', 1], ['1', 1]])
  expect(draft.cart.rows).toHaveLength(2)
})

test.each([true, false])('what is typed after a refusal is what the line then has, where the server keeps numbers: %s', async (keepsNumbers) => {
  const { draft, lines, scan } = openDraft(keepsNumbers, 1)
  // The notices are counted from the start of the test, so times is a running total.
  const refused = async (times: number) => {
    await vi.waitFor(() => expect(notices.filter((notice) => notice === '库存不足，只剩6')).toHaveLength(times))
    await draft.cart.settled()
  }
  scan('6', 40)
  await refused(1)
  await vi.waitFor(() => expect(draft.scanned!.scan.quantity).toBe(1))
  await draft.setQuantity(draft.scanned!.scan, 5)
  await vi.waitFor(() => expect(lines.get('6')).toBe(5))
  scan('6')
  // The line has 6 now, of which this scan brought 1, so 5 were there before.
  await vi.waitFor(() => expect(draft.scanned!.scan.before).toBe(5))
  // Quick taps on + in the line share one answer.
  for (const number of [7, 8, 9]) void draft.count(draft.scanned!.row!, number)
  await refused(2)
  // Back to 6 - 5 = 1 after the refusal. Typing 0 then takes that one away and leaves 5.
  await vi.waitFor(() => expect(draft.scanned!.scan.quantity).toBe(1))
  await draft.setQuantity(draft.scanned!.scan, 0)
  await vi.waitFor(() => expect(lines.get('6')).toBe(5))
})

test.each([[true, 0, 'isReached'], [true, 1, 'isReached'], [true, 1, 'isHeard'], [false, 0, 'isReached']] as const)('so it is after an answer was lost, where the server keeps numbers: %s, and has got %d scans, as no longer %s', async (keepsNumbers, scans, lost) => {
  const { draft, lines, server, scan } = openDraft(keepsNumbers, 1)
  lines.set('6', 1)
  await draft.cart.load()
  if (scans) {
    scan('6')
    // A short interval, so that the connection goes as soon as the server has counted the scan.
    await vi.waitFor(() => expect(lines.get('6')).toBe(2), { interval: 1 })
    server[lost] = false
    void draft.setQuantity(draft.scanned!.scan, 3)
  } else {
    server[lost] = false
    scan('6', 3)
  }
  await vi.waitFor(() => expect(draft.lost).toHaveLength(1))
  await draft.cart.settled()
  server[lost] = true
  draft.sendAgain()
  // One was there and three were scanned. With isHeard off the server had reached 4 already, and
  // the repeat must leave it so.
  await vi.waitFor(() => expect(lines.get('6')).toBe(4))
  await draft.cart.settled()
  // 6 instead of 3 means 3 more, which makes 7 and is refused, so the number falls back to 4 - 1 =
  // 3. 5 then adds 2, which gives 6.
  await draft.setQuantity(draft.scanned!.scan, 6)
  await vi.waitFor(() => expect(draft.scanned!.scan.quantity).toBe(3))
  await draft.setQuantity(draft.scanned!.scan, 5)
  await vi.waitFor(() => expect(lines.get('6')).toBe(6))
})

test.each([true, false])('and after a number was refused only when it was sent again, where the server keeps numbers: %s', async (keepsNumbers) => {
  const { draft, lines, server, scan } = openDraft(keepsNumbers, 1)
  server.isReached = false
  scan('6', 40)
  await vi.waitFor(() => expect(draft.lost).toHaveLength(1))
  server.isReached = true
  // send gets no handler here. Where numbers are kept, it finds the one stored in refusals under
  // the number of the request, which sets the quantity back.
  draft.sendAgain()
  await vi.waitFor(() => expect(notices).toContain('库存不足，只剩6'))
  await vi.waitFor(() => expect(draft.scanned!.scan.quantity).toBe(1))
  await draft.setQuantity(draft.scanned!.scan, 5)
  await vi.waitFor(() => expect(lines.get('6')).toBe(5))
})

test('whoever counts many goods is told of which the number was not saved', async () => {
  const { draft, lines, server, scan } = openDraft(false, 1)
  scan('1')
  // The scan has to be through before the connection goes, so that only the save of 24 fails.
  await vi.waitFor(() => expect(draft.scanned?.row).toBeDefined())
  server.isReached = false
  draft.setQuantity(draft.scanned!.scan, 24)
  await vi.waitFor(() => expect(notices).toContain('1 修改没有确认'))
  expect([...lines]).toEqual([['1', 1]])
})

test.each([true, false])('how many there are can also be typed when a colleague has put in something, too, where the server keeps numbers: %s', async (keepsNumbers) => {
  const { draft, lines, scan } = openDraft(keepsNumbers, 1)
  scan('1')
  // Both lines turn up in the same read and neither carries a code, so being new doesn't tell
  // which one was scanned.
  lines.set('2', 1)
  await vi.waitFor(() => expect(draft.cart.rows).toHaveLength(2))
  draft.setQuantity(draft.scanned!.scan, 12)
  await vi.waitFor(() => expect(lines.get('1')).toBe(12))
})

test.each([[true, 1], [true, 0], [false, 1], [false, 0]] as const)('a number that was put right in its line can be typed once more where it was scanned, where the server keeps numbers: %s, and a scan is %d', async (keepsNumbers, one) => {
  const { draft, lines, scan } = openDraft(keepsNumbers, one)
  scan('1', 5)
  await vi.waitFor(() => expect(draft.scanned?.row?.pieces).toBe(5))
  scan('1', 300)
  await vi.waitFor(() => expect(draft.scanned?.row?.pieces).toBe(305))
  // 305 are made up of 5 before and 300 scanned. With 35 in all, 30 of them belong to the scan;
  // with 3 in all none do, and before drops from 5 to 3. Typing that same number again changes
  // nothing.
  for (const [all, last] of [[35, 30], [3, 0]] as const) {
    await draft.count(draft.scanned!.row!, all)
    await vi.waitFor(() => expect(lines.get('1')).toBe(all))
    expect(draft.scanned!.scan.quantity).toBe(last)
    await draft.setQuantity(draft.scanned!.scan, last)
    expect(lines.get('1')).toBe(all)
  }
  // 3 were there before, so 4 make 7.
  await draft.setQuantity(draft.scanned!.scan, 4)
  await vi.waitFor(() => expect(lines.get('1')).toBe(7))
})

test('the goods that were read last are those to count, though there are no more of them than before', async () => {
  const { draft, lines, scan } = openDraft(true, 0)
  for (const code of ['1', '2', '1']) {
    // In the third round a new line appears together with the repeated scan, and the scanned one
    // must still be the newest.
    if (lines.size === 2) lines.set('of a colleague', 0)
    scan(code)
    await vi.waitFor(() => expect(draft.cart.newest?.id).toBe(code))
  }
})

test('what a colleague scans while one is asked whether to make the document is not lost with it', async () => {
  const { draft, lines, scan } = openDraft(true, 1)
  scan('1', 3)
  await vi.waitFor(() => expect(draft.scanned?.row?.pieces).toBe(3))
  const question = () => ({ message: '确认销货？' })
  expect(await draft.ask(question)).toBe(true)
  meanwhile = () => lines.set('1', 4)
  // The lines are read once more after the question was answered, and 4 instead of 3 stops the
  // document.
  expect(await draft.ask(question)).toBe(false)
  expect(notices).toContain('清单已变化，请核对后再提交')
})

test.each([[true, 1], [false, 0]] as const)('after an error the lines stay where the document can be asked for again without a second one: %s', async (keepsNumbers, left) => {
  const { draft, lines, scan } = openDraft(keepsNumbers, 1)
  scan('1')
  await vi.waitFor(() => expect(draft.cart.rows).toHaveLength(1))
  // It was made before the server broke down.
  lines.clear()
  await draft.make(Promise.resolve(reply(null, 500)))
  // Where one line is to stay, the check below would pass at once, so whatever the cart is still
  // doing has to end first.
  await draft.cart.settled()
  await vi.waitFor(() => expect(draft.cart.rows).toHaveLength(left))
})
