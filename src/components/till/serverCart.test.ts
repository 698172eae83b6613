/*
 * Drives useServerCart against a server that answers by hand. Requests are logged in asked under a
 * readable name, and their promises stay open until the test passes that name to answer, so a test
 * decides in which order answers arrive. The server's rows change when a request is sent, not when
 * it is answered, which lets a reading be out of date by the time it comes. Promises of the cart
 * are therefore kept first and awaited after the answers they depend on.
 */
import { expect, test, vi } from 'vitest'
import type { Reply } from '#store/operation.ts'
import { useServerCart } from './serverCart.ts'

vi.mock('#blocks/keys.ts', () => ({ holdKeys() {} }))
vi.mock('quasar', () => ({ Notify: { create: vi.fn() } }))
// Drops the listeners; the test about pointerdown and keydown puts in a version that collects
// them.
vi.stubGlobal('addEventListener', () => {})

interface Row {
  id: string
  price: number
  number: number
  total: number
  note?: string
}

const rowOf = (id: string): Row => ({ id, price: 6, number: 1, total: 6 })

/** A cart on a server that answers when it is told to. */
function cartOf(...names: string[]) {
  const stored = names.map(rowOf)
  const asked: string[] = []
  // By name, so a second request with the same name replaces the first one's entry.
  const answers: Record<string, () => void> = {}
  function ask<Data>(name: string, data: Data, code = 200) {
    asked.push(name)
    return new Promise<Reply<Data>>((resolve) => (answers[name] = () => resolve({ code, message: '', data })))
  }
  let reads = 0
  const cart = useServerCart<Row>({
    // Copies the rows at the moment of asking: a reading answered late shows the cart as it was
    // then.
    read: () => ask(`read ${++reads}`, stored.map((row) => ({ ...row, total: row.price * row.number }))),
    save({ edited, ...row }) {
      // A price of 100 or more is refused with code 400, and the stored row stays as it was.
      const isRight = row.price < 100
      const before = stored.find(({ id }) => id === row.id)!
      // Writes just the edited fields, so what a colleague changed in the others survives.
      if (isRight) Object.assign(before, Object.fromEntries(Object.entries(row).filter(([field]) => edited.includes(field))))
      return ask(`${row.id} ${row.number} × ${row.price}`, 0, isRight ? 200 : 400)
    },
    // What the cart shows until the server's own total is read: 3 pieces at 7 give 21.
    amounts: ({ price, number }) => ({ total: price * number }),
    quantity: 'number',
  })
  return {
    cart,
    stored,
    asked,
    shown: () => cart.rows.map(({ id, number, total, note }) => [id, number, total, ...(note ? [note] : [])].join(' ')),
    add: (name: string) => cart.change((name: string) => ask(name, stored.push(rowOf(name))), name),
    async answer(...names: string[]) {
      for (const name of names) {
        // A queued request may not have been sent yet, so this waits for it. The array makes the
        // whole name one key instead of a path.
        await vi.waitFor(() => expect(answers).toHaveProperty([name]))
        answers[name]!()
      }
    },
  }
}

test('changes are sent one after another, and what is paid for is the cart that was read after them', async () => {
  const { asked, add, answer, cart, shown } = cartOf()
  add('a')
  add('b')
  const finished = cart.finish(async () => asked.push(`pay ${shown()}`))
  await answer('a', 'b', 'read 1')
  await finished
  // One reading serves both changes, and it comes before the payment.
  expect(asked.slice(0, 4)).toEqual(['a', 'b', 'read 1', 'pay a 1 6,b 1 6'])
})

test('it is known which row the last code has raised, and quick ones before it wait for nothing', async () => {
  const { asked, cart, stored, answer } = cartOf('a', 'b')
  async function raise(id: string) {
    const row = stored.find((row) => row.id === id)
    // Answers at once and isn't logged, so asked holds nothing but readings in this test.
    return { code: 200, message: '', data: row ? row.number++ : stored.push(rowOf(id)) }
  }
  const loaded = cart.load()
  await answer('read 1')
  await loaded
  for (const id of ['c', 'b', 'a', 'b']) cart.put(`code of ${id}`, () => raise(id), undefined)
  await answer('read 2', 'read 3')
  await vi.waitFor(() => expect(cart.newest?.id).toBe('b'))
  // Four codes took two readings after the first. With a single one, a, b and c would all have
  // grown since read 1, and nothing would tell which was last.
  expect([asked.length, stored.map(({ number }) => number), cart.rowOf('code of b')?.id]).toEqual([3, [2, 3, 1], 'b'])

  // A colleague has put in something, too.
  stored.push(rowOf('d'))
  cart.put('code of a', () => raise('a'), undefined)
  await answer('read 4')
  await vi.waitFor(() => expect(cart.rows).toHaveLength(4))
  // Row a has grown and d is new, and it isn't known yet which of them the code belongs to.
  expect(cart.newest).toBeUndefined()
  stored.push(rowOf('e'))
  cart.put('code of b', () => raise('b'), undefined)
  await answer('read 5')
  // Row e is new as well, but the code of b was tied to its row before, which decides it.
  await vi.waitFor(() => expect(cart.newest?.id).toBe('b'))

  const refused = cart.put('code of a', async () => ({ code: 400, message: '库存不足', data: null }), undefined)
  await answer('read 6')
  await refused
  expect(cart.newest?.id).toBe('b')
})

test('a reading that a change has overtaken is not shown', async () => {
  const { cart, asked, add, answer, shown } = cartOf('old')
  cart.load()
  await vi.waitFor(() => expect(asked).toEqual(['read 1']))
  const added = add('new')
  // Read 1 was asked when there was only the old row. Coming last, it would take the new row off
  // the screen if it were shown.
  await answer('new', 'read 2', 'read 1')
  await added
  expect(shown()).toEqual(['old 1 6', 'new 1 6'])
})

test('an edited row shows its amount at once, and quick edits go as one', async () => {
  const { cart, asked, answer, shown } = cartOf('a')
  const loaded = cart.load()
  await answer('read 1')
  await loaded
  cart.edit(cart.rows[0]!, { number: 2 })
  // The first edit has to be under way, so that the two after it wait and are sent together.
  await vi.waitFor(() => expect(asked).toContain('a 2 × 6'))
  cart.edit(cart.rows[0]!, { number: 3 })
  const edited = cart.edit(cart.rows[0]!, { price: 7 })
  expect(shown()).toEqual(['a 3 21'])
  await answer('a 2 × 6', 'a 3 × 7', 'read 2')
  await edited
  // Four requests: two readings and two saves for three edits.
  expect([asked.length, shown()]).toEqual([4, ['a 3 21']])
})

test('what is typed after more pieces were put in is sent after them', async () => {
  const { cart, asked, add, answer } = cartOf('a')
  const loaded = cart.load()
  await answer('read 1')
  await loaded
  add('b')
  cart.edit(cart.rows[0]!, { number: 4 })
  add('c')
  cart.edit(cart.rows[0]!, { number: 4 })
  await answer('b', 'read 2', 'a 4 × 6', 'c')
  // The two edits are alike but not merged, as c was put in between them. Readings are left out,
  // since the order of the changes is what counts.
  await vi.waitFor(() => expect(asked.filter((each) => !each.startsWith('read'))).toEqual(['b', 'a 4 × 6', 'c', 'a 4 × 6']))
})

test('an edit leaves alone what was changed elsewhere, and is sent with the prices of the customer whose cart is being read', async () => {
  const { cart, asked, add, answer, stored, shown } = cartOf('a')
  const loaded = cart.load()
  await answer('read 1')
  await loaded
  stored[0]!.price = 5
  const edited = cart.edit(cart.rows[0]!, { number: 2 })
  await answer('a 2 × 6', 'read 2')
  await edited
  // The request named the old price of 6, but only the number was edited, so the colleague's 5
  // stays.
  expect(stored).toMatchObject([{ number: 2, price: 5 }])

  stored[0]!.price = 4
  cart.load()
  await vi.waitFor(() => expect(asked).toContain('read 3'))
  cart.edit(cart.rows[0]!, { number: 3 })
  const added = add('b')
  // The edit made during read 3 waits for it and goes out with the price of 4 that it brings.
  await answer('read 3', 'a 3 × 4', 'b', 'read 4')
  await added
  expect(shown()).toEqual(['a 3 12', 'b 1 6'])

  cart.edit(cart.rows[0]!, { number: 4 })
  cart.clear()
  // Clearing the cart doesn't drop an edit already made: it is still sent.
  await answer('a 4 × 4')
})

test('a server that only knows the new number of a row gets it for what is there now, unless it was typed over another one', async () => {
  const { cart, asked, answer, stored, shown } = cartOf('a')
  const loaded = cart.load()
  await answer('read 1')
  await loaded
  // A colleague takes two more, the cashier one, and at once another one.
  stored[0]!.number = 3
  cart.count(cart.rows[0]!)(2, { by: 1 })
  const raised = cart.count(cart.rows[0]!)(3, { by: 1 })
  // The two steps are added up and put on what read 2 finds: 3 + 1 + 1 = 5, in one save.
  await answer('read 2', 'a 5 × 6', 'read 3')
  await raised
  expect(shown()).toEqual(['a 5 30'])

  stored[0]!.number = 6
  const typed = cart.count(cart.rows[0]!)(1, { from: 5 })
  await answer('read 4', 'read 5')
  await typed
  // The 1 was typed over a 5, but read 4 finds 6, so no save is sent: five readings and one save
  // make six.
  expect([asked.length, shown()]).toEqual([6, ['a 6 36']])
})

test('the cart of the customer before does not come back, though an edit still waited for it', async () => {
  const { cart, asked, answer, shown } = cartOf('a')
  const loaded = cart.load()
  await answer('read 1')
  await loaded
  cart.load()
  await vi.waitFor(() => expect(asked).toContain('read 2'))
  cart.edit(cart.rows[0]!, { number: 3 })
  cart.clear()
  await answer('read 2', 'a 3 × 6')
  expect(shown()).toEqual([])
})

test('what was typed into a row stays while other rows come and are saved, until the row is saved itself', async () => {
  const { cart, add, answer, shown } = cartOf('a', 'b')
  const loaded = cart.load()
  await answer('read 1')
  await loaded
  cart.keep(cart.rows[0]!, { note: '破损' })
  cart.keep(cart.rows[1]!, { number: 4 })
  const added = add('c')
  await answer('c', 'read 2')
  await added
  // The server still has one piece of b; the typed 4 is laid over the reading and its amount
  // follows, 4 × 6 = 24.
  expect(shown()).toEqual(['a 1 6 破损', 'b 4 24', 'c 1 6'])
  const edited = cart.edit(cart.rows[0]!, { number: 2 })
  await answer('a 2 × 6', 'read 3')
  await edited
  expect(shown()).toEqual(['a 2 12 破损', 'b 4 24', 'c 1 6'])
})

test.each(['pointerdown', 'keydown'])('who goes on by %s while something typed turns out to be wrong, or is refused, does not pay yet', async (event) => {
  const listeners: ((event: object) => void)[] = []
  // Has to be in place before cartOf, or the cart's listeners would go to the stub above.
  vi.stubGlobal('addEventListener', (type: string, listener: (event: object) => void) => type === event && listeners.push(listener))
  const pressAt = (timeStamp: number) => listeners.forEach((listen) => listen({ timeStamp, key: 'Enter' }))
  // Fixes the moment of both refusals at 1000, against which the times of the presses are
  // measured.
  vi.spyOn(performance, 'now').mockReturnValue(1000)
  const { cart, answer, shown } = cartOf('a')
  const pay = vi.fn(async () => {})
  const loaded = cart.load()
  await answer('read 1')
  await loaded
  cart.edit(cart.rows[0]!, { price: 100 })
  const finished = cart.finish(pay)
  await answer('a 1 × 100', 'read 2')
  await finished
  expect(shown()).toEqual(['a 1 6'])
  cart.refuse()
  // Twice at once.
  pressAt(1200)
  await cart.finish(pay)
  expect(pay).not.toHaveBeenCalled()
  // 1200 ms after the refusal this counts as going on knowingly; the press after 200 ms did not.
  pressAt(2200)
  await cart.finish(pay)
  expect(pay).toHaveBeenCalledOnce()
})

test('what is typed into the documents of two windows is still there when both are opened again', async () => {
  const records: Record<string, string> = {}
  vi.stubGlobal('localStorage', { getItem: (key: string) => records[key] ?? null, setItem: (key: string, record: string) => (records[key] = record) })
  async function open(id: string) {
    const cart = useServerCart<Row>({ read: async () => ({ code: 200, message: '', data: [rowOf(id)] }), lasting: true })
    await cart.load()
    return cart
  }
  // Both are open before either keeps anything, so the second must not write over what the first
  // has stored meanwhile.
  const [first, second] = [await open('a'), await open('b')]
  first.keep(rowOf('a'), { number: 3 })
  second.keep(rowOf('b'), { number: 4 })
  const again = [await open('a'), await open('b')]
  // The server gives one piece for each row, so 3 and 4 can only come from the storage.
  expect(again.map(({ rows }) => rows[0]!.number)).toEqual([3, 4])
  first.forget(['a'])
  expect((await open('b')).rows[0]!.number).toBe(4)
})

test('what was put in without an answer is shown once that comes', async () => {
  vi.useFakeTimers()
  const { cart, stored, shown, answer } = cartOf()
  const late = Promise.withResolvers<Reply<number>>()
  const added = cart.change(() => late.promise, undefined)
  await vi.advanceTimersByTimeAsync(10_000)
  await answer('read 1')
  // After 10 seconds the change ends without a result, and read 1 finds the cart still empty.
  expect([await added, shown()]).toEqual([undefined, []])
  // The row gets into the cart only here, so it takes another reading, set off by the late answer,
  // to show it.
  late.resolve({ code: 200, message: '', data: stored.push(rowOf('a')) })
  await answer('read 2')
  await cart.settled()
  expect(shown()).toEqual(['a 1 6'])
  vi.useRealTimers()
})
