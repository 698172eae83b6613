import { nextTick, watch } from 'vue'
import { onBeforeRouteLeave } from 'vue-router'
import type { PagedList } from './pagedList.ts'

/**
 * A list stands where it was left when one comes back to it. Its place is kept in the history entry, so that a visit
 * by another way begins anew.
 */
export function keepPlace(list: Pick<PagedList, 'filters' | 'shown'>) {
  const { hash } = location

  function keep(top: number) {
    // On the way back the address is already that of the other page.
    if (location.hash === hash) history.replaceState({ ...history.state, list: JSON.stringify({ hash, filters: list.filters, top }) }, '')
  }

  const kept = JSON.parse(history.state?.list ?? '{}')
  if (kept.hash === hash) {
    Object.assign(list.filters, kept.filters)
    const stop = watch(() => list.shown, async () => {
      stop()
      await nextTick()
      window.scrollTo({ top: kept.top })
    })
  }
  watch(() => list.filters, () => keep(0), { deep: true })
  onBeforeRouteLeave(() => keep(window.scrollY))
}
