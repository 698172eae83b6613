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

/** The same for the page on the screen. */
export const canHere = (mark: string) => can(String(router.currentRoute.value.name), mark)
