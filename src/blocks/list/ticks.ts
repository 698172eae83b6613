import { computed, reactive, shallowReactive } from 'vue'
import type { PagedList } from './pagedList.ts'

export type Ticks<Row = any> = ReturnType<typeof useTicks<Row>>

/** Rows that are ticked stay so while one searches for more or turns the page. */
export function useTicks<Row>(list: PagedList<Row>, keyOf: (row: Row) => PropertyKey = (row: any) => row.id) {
  const ticked = shallowReactive(new Map<PropertyKey, Row>())

  return reactive({
    /** As they were last read. */
    rows: computed(() => {
      const shown = new Map(list.rows.map((row) => [keyOf(row), row]))
      return Array.from(ticked, ([key, row]) => shown.get(key) ?? row)
    }),
    has: (row: Row) => ticked.has(keyOf(row)),
    toggle(row: Row) {
      if (!ticked.delete(keyOf(row))) ticked.set(keyOf(row), row)
    },
    clear: () => ticked.clear(),
  })
}
