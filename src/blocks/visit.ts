import type { InjectionKey, Ref } from 'vue'
import { desk } from '#base/storage.ts'

/** The tabs that are open on a page, from the outermost in. What stands in them is kept by their names. */
export const openTabs: InjectionKey<Readonly<Ref<string>>> = Symbol('open tabs')

/**
 * What a page keeps in its history entry: it then stands as it was left when one comes back to it, while a visit by
 * another way, for another store or by somebody else begins anew.
 */
export function thisVisit() {
  const here = () => `${desk()} ${location.hash}`
  const place = here()
  const kept = (): Record<string, string> => (history.state?.visit?.place === place ? history.state.visit : { place })

  return {
    recall: (name: string) => JSON.parse(kept()[name] ?? 'null'),
    keep(name: string, value: unknown) {
      // On the way back the address is already that of the other page.
      if (here() === place) history.replaceState({ ...history.state, visit: { ...kept(), [name]: JSON.stringify(value) } }, '')
    },
  }
}
