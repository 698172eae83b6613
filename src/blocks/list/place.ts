import { inject, nextTick, onBeforeUnmount, onMounted, ref, watch } from 'vue'
import { onBeforeRouteLeave } from 'vue-router'
import { openTabs, thisVisit } from '../visit.ts'
import type { PagedList } from './pagedList.ts'

/** A list stands where it was left when one comes back to it, from another page or from another tab. Its title tells it from others. */
export function keepPlace(list: PagedList, title: string) {
  const visit = thisVisit()
  const tab = inject(openTabs, ref(''))
  const place = () => `list${tab.value}/${title}`
  let name = place()

  const keep = (top: number) => visit.keep(name, { filters: list.filters, top, unfolded: [...list.unfolded] })

  const kept = visit.recall(name)
  if (kept) {
    const scroll = () => nextTick(() => window.scrollTo({ top: kept.top }))
    if (list.state === 'new') {
      Object.assign(list.filters, kept.filters)
      list.unfolded = new Set(kept.unfolded)
    }
    if (list.rows.length) onMounted(scroll)
    else watch(() => list.shown, scroll, { once: true })
  }

  watch(() => list.filters, () => {
    // The open tab may itself be a filter.
    name = place()
    keep(0)
  }, { deep: true })
  onBeforeUnmount(() => keep(window.scrollY))
  onBeforeRouteLeave(() => keep(window.scrollY))
}
