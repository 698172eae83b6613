import { computed, inject, reactive, ref, shallowRef, toRaw, watch, type InjectionKey } from 'vue'
import type { Paged, Reply } from '#store/operation.ts'
import { outcomeOf } from '../call.ts'

/** What a list is asked for. The page and its size may be left out where they bear their usual names. */
export type Filters<Query> = Omit<Query, 'page' | 'pSize'> & { page?: number; pSize?: number }

/**
 * The rows that an operation gives for the filters, page by page. A changed filter or size begins at page 1.
 * The first load is made by the view that shows the rows, or by calling load.
 */
export function usePagedList<Query, Row>(
  operation: (query: Query) => Promise<Reply<Paged<Row>>>,
  filters: Filters<Exclude<Query, void>>,
) {
  const pageKey = 'pageIndex' in filters ? 'pageIndex' : 'page'
  const sizeKey = 'pageSize' in filters ? 'pageSize' : 'pSize'
  const start: Record<string, unknown> = { [pageKey]: 1, [sizeKey]: 10, ...filters }
  const query = reactive({ ...start })

  const rows = shallowRef<readonly Row[]>([])
  const total = ref(0)
  /** Which rows these are: other ones after another filter or page, the same when they were only read again. */
  const shown = ref('')
  const state = ref<'new' | 'loading' | 'ready' | 'failed'>('new')
  const reason = ref('')
  /** The keys of the rows that are unfolded. */
  const unfolded = ref(new Set<PropertyKey>())
  let newest = 0
  let sent = ''

  async function load() {
    const request = ++newest
    sent = JSON.stringify(query)
    state.value = 'loading'
    const outcome = await outcomeOf(operation({ ...toRaw(query) } as Query))
    if (request !== newest) return
    if (outcome.state !== 'done') {
      reason.value = outcome.message || '加载失败'
      state.value = 'failed'
      return
    }
    const found = outcome.data?.list ?? []
    total.value = Number.parseInt(String(outcome.data?.page?.totalCount), 10) || 0
    if (!found.length && total.value && list.page > list.lastPage) {
      list.page = list.lastPage
      return
    }
    rows.value = found
    reason.value = outcome.data?.reason ?? ''
    if (shown.value && shown.value !== sent) unfolded.value.clear()
    shown.value = sent
    state.value = 'ready'
  }

  const list = reactive({
    /** What is sent. */
    filters: query as Filters<Exclude<Query, void>>,
    rows,
    shown,
    total,
    unfolded,
    state,
    /** Why the rows could not be loaded, while those shown before are still there; or why there are none. */
    reason,
    page: computed({ get: () => Number(query[pageKey]), set: (page: number) => void (query[pageKey] = page) }),
    size: computed({
      get: () => Number(query[sizeKey]),
      set: (size: number) => void Object.assign(query, { [sizeKey]: size, [pageKey]: 1 }),
    }),
    lastPage: computed((): number => Math.ceil(total.value / Number(query[sizeKey])) || 1),
    /** The filters that differ from those which the list began with. */
    changed: computed(() => Object.keys(query).filter((key) =>
      key !== pageKey && key !== sizeKey && String(query[key] ?? '') !== String(start[key] ?? ''))),
    /** Gives these filters back what the list began with. */
    clear: (keys: string[]) => void Object.assign(query, Object.fromEntries(keys.map((key) => [key, start[key]]))),
    load,
    refresh: () => whenNobodyTypes(load),
  })

  watch(() => ({ ...query }), (now, before) => {
    if (state.value === 'new' || JSON.stringify(query) === sent) return
    const turned = now[pageKey] !== before[pageKey]
    if (turned || list.page === 1) load()
    else list.page = 1
  })

  return list
}

/** Makes a list of an operation that gives all rows at once. */
export function allAtOnce<Query, Row>(read: (query: Query) => Promise<Reply<Row[]>>) {
  return async (query: Query): Promise<Reply<Paged<Row>>> => {
    const reply = await read(query)
    const list = reply.data ?? []
    return { ...reply, data: { list, page: { totalCount: list.length } } }
  }
}

export type PagedList<Row = any> = Omit<ReturnType<typeof usePagedList<any, Row>>, 'filters'> & { filters: any }

/** The list that a part of a row, or a filter, belongs to; what a button in a view reads again. */
export const listOfRow: InjectionKey<Pick<PagedList, 'load' | 'refresh'>> = Symbol('list')

/** Those whose rows are on the screen. */
export const shownLists = new Set<Pick<PagedList, 'refresh'>>()

export function useListOfRow() {
  return inject(listOfRow, undefined)
}

/** New rows would take the field that somebody types in from under her fingers. */
function whenNobodyTypes(load: () => void) {
  const field = document.activeElement
  if (field instanceof HTMLInputElement && field.closest('.paged-rows')) field.addEventListener('blur', load, { once: true })
  else load()
}
