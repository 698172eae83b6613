import { expect, test, vi } from 'vitest'
import type { Reply } from '#store/operation.ts'
import { useServerCart } from './serverCart.ts'

vi.mock('quasar', () => ({ Notify: { create: vi.fn() } }))

/** A cart on a server that answers when it is told to. */
function cartOf(...rows: string[]) {
  const asked: string[] = []
  const answers: Record<string, () => void> = {}
  function ask<Data>(name: string, data: Data, code = 200) {
    asked.push(name)
    return new Promise<Reply<Data>>((resolve) => (answers[name] = () => resolve({ code, message: '', data })))
  }
  let reads = 0
  const cart = useServerCart({ read: () => ask(`read ${++reads}`, [...rows]), empty: (): string[] => [] })
  return {
    cart,
    asked,
    add: (row: string) => cart.change((name: string) => ask(name, rows.push(name)), row),
    addNothing: () => cart.change(() => ask('refused', 0, 400), {}),
    async answer(...names: string[]) {
      for (const name of names) {
        await vi.waitFor(() => expect(answers).toHaveProperty([name]))
        answers[name]!()
      }
    },
  }
}

test('changes are sent one after another, and what is paid for is the cart that was read after them', async () => {
  const { cart, asked, add, answer } = cartOf()
  add('a')
  add('b')
  const finished = cart.finish(async () => asked.push(`pay ${cart.content}`))
  await answer('a', 'b', 'read 1')
  await finished
  expect(asked.slice(0, 4)).toEqual(['a', 'b', 'read 1', 'pay a,b'])
})

test('a reading that a change has overtaken is not shown', async () => {
  const { cart, asked, add, answer } = cartOf('old')
  cart.load()
  await vi.waitFor(() => expect(asked).toEqual(['read 1']))
  const added = add('new')
  await answer('new', 'read 2', 'read 1')
  await added
  expect(cart.content).toEqual(['old', 'new'])
})

test('nobody pays while something was refused', async () => {
  const { cart, addNothing, answer } = cartOf('a')
  const pay = vi.fn()
  const change = addNothing()
  const finished = cart.finish(pay)
  await answer('refused', 'read 1')
  await finished
  expect(await change).toBeUndefined()
  expect(pay).not.toHaveBeenCalled()
  expect(cart.content).toEqual(['a'])
})
