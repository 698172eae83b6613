import { watch, type Ref } from 'vue'
import { inTime, outcomeOf } from '#blocks/call.ts'
import { readRecord } from '#base/storage.ts'
import { getInvoiceList, getInvoiceView, type Bill, type BillFilter } from '#store/invoice.ts'
import type { Id } from '#store/operation.ts'

/** Finds a bill of which no answer told, among those that the cashier has made since the customer came. */
export function useNewBills(filter: () => Partial<BillFilter> | undefined, busy: Ref<boolean>) {
  /** The newest one until then; undefined while it isn't known. */
  let last: Id | undefined
  let newest = 0

  async function list() {
    const userId = readRecord('app_user_info')?.user_id
    const outcome = await outcomeOf(inTime(getInvoiceList({ ...filter(), userId, page: 1, pSize: 10 })))
    return outcome.state === 'done' ? (outcome.data?.list ?? []) : undefined
  }

  async function begin() {
    const turn = ++newest
    last = undefined
    const bills = filter() && (await list())
    // Once something was asked for, its bill may be among them.
    if (bills && turn === newest && !busy.value) last = bills[0]?.id ?? 0
  }
  watch(() => JSON.stringify(filter()), begin)

  async function find(isIt: (bill: Bill) => boolean): Promise<'one' | 'none' | 'others' | 'no answer'> {
    if (last === undefined) return 'others'
    const bills = await list()
    if (!bills) return 'no answer'
    const end = bills.findIndex(({ id }) => id === last)
    const since = end < 0 ? bills : bills.slice(0, end)
    for (const { id } of since) {
      const outcome = await outcomeOf(inTime(getInvoiceView({ id })))
      if (outcome.state === 'failed') return 'no answer'
      if (outcome.state === 'done' && outcome.data && isIt(outcome.data)) return 'one'
    }
    return since.length ? 'others' : 'none'
  }

  return { begin, find }
}
