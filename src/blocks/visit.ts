import type { InjectionKey, Ref } from 'vue'

/** The tabs that are open on a page, from the outermost in. What stands in them is kept by their names. */
export const openTabs: InjectionKey<Readonly<Ref<string>>> = Symbol('open tabs')

/**
 * What a page keeps in its history entry: it then stands as it was left when one comes back to it, while a visit by
 * another way begins anew.
 */
export function thisVisit() {
  const { hash } = location
  const kept = (): Record<string, string> => (history.state?.visit?.hash === hash ? history.state.visit : { hash })

  return {
    recall: (name: string) => JSON.parse(kept()[name] ?? 'null'),
    keep(name: string, value: unknown) {
      // On the way back the address is already that of the other page.
      if (location.hash === hash) history.replaceState({ ...history.state, visit: { ...kept(), [name]: JSON.stringify(value) } }, '')
    },
  }
}
