import { nextTick, ref } from 'vue'
import { expect, test, vi } from 'vitest'
import { setData } from '#store/deductMoney.ts'
import { useTransport, type Reply } from '#store/operation.ts'
import { useBooking } from './booking.ts'

vi.mock('quasar', () => ({ Notify: { create: vi.fn() } }))
vi.mock('#components/print/printing.ts', () => ({ printReceipts: async () => {} }))

/** A till that deducts 10 from a member whose earlier bills were of 10, too. */
async function till() {
  const bills = [{ id: 7, sc_rechargePaymentCount: 10 }]
  const requests: string[] = []
  /** Whether the next requests arrive, and whether their answers do. */
  const network = { lost: false, silent: false, down: false }
  useTransport(async ({ method, path, query }) => {
    const reply = (data: unknown): Reply => ({ code: 200, message: '', data })
    if (network.down) throw new Error('网络连接失败')
    if (path === 'v3/invoice') return reply({ list: bills.toReversed() })
    if (path === 'v3/invoice/view') return reply(bills.find(({ id }) => id === query!.id))
    requests.push(method)
    if (!network.lost) bills.push({ id: bills.length + 7, sc_rechargePaymentCount: 10 })
    if (network.lost || network.silent) throw new Error('网络连接失败')
    return reply({})
  })
  const member = ref<number>()
  const onBooked = vi.fn()
  const { book } = useBooking({ bills: () => member.value ? { member_id: member.value } : undefined, onBooked })
  member.value = 1
  await nextTick()
  await new Promise((resolve) => setTimeout(resolve))
  const deduct = () => book(() => setData({ member_id: 1, sc_rechargePaymentCount: 10 }), { done: '', isIt: ({ sc_rechargePaymentCount }) => sc_rechargePaymentCount === 10 })
  return { bills, requests, network, deduct, onBooked }
}

test('without an answer the bill itself tells that it was made', async () => {
  const { network, deduct, onBooked, requests } = await till()
  network.silent = true
  await deduct()
  expect([requests.length, onBooked.mock.calls.length]).toEqual([1, 1])
})

test('an earlier bill of the same amount is not taken for it', async () => {
  const { network, deduct, onBooked, bills } = await till()
  network.lost = true
  await deduct()
  expect(onBooked).not.toHaveBeenCalled()
  network.lost = false
  await deduct()
  expect([onBooked.mock.calls.length, bills.length]).toEqual([1, 2])
})

test('what may have been carried out since is looked for before it is asked for again', async () => {
  const { network, deduct, onBooked, bills, requests } = await till()
  network.lost = true
  await deduct()
  network.down = true
  await deduct()
  expect(requests.length).toBe(1)
  network.down = false
  bills.push({ id: 8, sc_rechargePaymentCount: 10 })
  await deduct()
  expect([requests.length, onBooked.mock.calls.length]).toEqual([1, 1])
})
