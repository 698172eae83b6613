import { router } from '#base/router.ts'
import { readRecord } from '#base/storage.ts'

/**
 * Whether a page offers a function. Where the rights say nothing of the page, it is offered and the server decides;
 * a strict function is offered only where it is granted.
 */
export function can(page: string, mark: string, { strict = false } = {}) {
  const granted = readRecord('app_auth_data')?.[page]
  return granted ? granted.includes(mark) : !strict
}

declare module 'vue-router' {
  interface RouteMeta {
    /** To what the page belongs, where others have the same title. */
    about?: string
    /** What the rights call the functions that this page offers only where they are granted; one of several is enough. */
    rights?: Record<string, string | string[]>
  }
}

/** The same for the page on the screen. */
export function canHere(mark: string) {
  const { name, meta } = router.currentRoute.value
  const own = meta.rights?.[mark]
  return [own ?? mark].flat().some((each) => can(String(name), each, { strict: own !== undefined }))
}
