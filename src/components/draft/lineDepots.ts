import { ref, watch } from 'vue'
import { readRecord } from '#base/storage.ts'
import { outcomeOf } from '#blocks/call.ts'
import { confirm, type Question } from '#blocks/confirm.ts'
import { useReading } from '#blocks/read.ts'
import { getDepotGoodsStock, getListData, type Depot } from '#store/erpDepot.ts'
import type { Id } from '#store/operation.ts'

/** Otherwise the store keeps one depot only, and there is none to choose. */
export const keepsDepots = () => Number(readRecord('app_store_local')?.storeErpConfig?.erp_depotStatus) !== 0

export const isOpen = ({ ed_status }: Depot) => Number(ed_status) !== 2

/** A closed depot can still be counted and emptied, unless it is known to be empty. */
async function readDepots() {
  const reply = await getListData({ page: 1, pSize: 1000 })
  return { ...reply, data: (reply.data?.list ?? []).filter((depot) => isOpen(depot) || depot.ed_contents !== '') }
}

interface Line {
  id: Id
  depot_id?: Id
  /** What lies there. */
  depot_number?: number | string
}

interface Options<Row> {
  draft: { cart: { readonly rows: Row[] }; write: (row: Row, change: Partial<Row>) => unknown; scannedIn: (row: Row) => Id | undefined }
  /** The lines say themselves what lies in their depot. */
  isStockKnown?: boolean
  /** The depot of new lines while none was chosen. */
  usual?: (depots?: Depot[]) => Id | undefined
  /** Put to the user before so many lines go from one depot to the other, too. Then none does with the first choice. */
  ask?: (lines: number, from: Id, to: Id) => Question
}

/** Each line has the depot that is chosen for all, unless another one was chosen for it. */
export function useLineDepots<Row extends Line>({ draft, isStockKnown, usual, ask }: Options<Row>) {
  const { cart } = draft
  const depots = useReading(readDepots)
  const chosen = ref<Id>()
  const known = new Set<string>()

  const keep = (row: Row, change: Line | Omit<Line, 'id'>) => draft.write(row, change as Partial<Row>)

  /** All at once: each change draws the lines anew. */
  async function readStock(rows: Row[]) {
    const answers = await Promise.all(rows.map(({ id, depot_id }) => outcomeOf(getDepotGoodsStock({ depotId: depot_id!, bufferId: id }))))
    for (const [index, { id, depot_id }] of rows.entries()) {
      const [answer, now] = [answers[index]!, cart.rows.find((row) => row.id === id && row.depot_id === depot_id)]
      if (answer.state !== 'done') known.delete(`${id} ${depot_id}`)
      else if (now) keep(now, { depot_number: answer.data?.id ? answer.data.edn_number : 0 })
    }
  }

  function complete() {
    chosen.value ??= usual?.(depots.data.value)
    for (const row of cart.rows.filter(({ depot_id }) => depot_id === undefined)) {
      const depot_id = draft.scannedIn(row) ?? chosen.value
      if (depot_id !== undefined) keep(row, { depot_id })
    }
    if (isStockKnown) return
    const unknown = cart.rows.filter(({ id, depot_id }) => depot_id && !known.has(`${id} ${depot_id}`))
    for (const { id, depot_id } of unknown) known.add(`${id} ${depot_id}`)
    if (unknown.length) readStock(unknown.map((row) => ({ ...row })))
  }
  if (keepsDepots()) watch(() => [depots.data.value, usual?.(depots.data.value), chosen.value, cart.rows.map(({ id, depot_id }) => `${id} ${depot_id}`).join()], complete)

  async function choose(depot: Id) {
    const before = chosen.value
    const lines = ask && before === undefined ? [] : cart.rows.filter(({ depot_id }) => String(depot_id || '') === String(before ?? ''))
    const withLines = !lines.length || !ask || await confirm(ask(lines.length, before!, depot))
    chosen.value = depot
    if (withLines) for (const row of lines) chooseFor(row, depot)
  }

  /** What lies there isn't known yet, or no longer. */
  function chooseFor(row: Row, depot_id: Id) {
    known.delete(`${row.id} ${depot_id}`)
    keep(row, { depot_id, depot_number: undefined })
  }

  return { depots, chosen, choose, chooseFor }
}
