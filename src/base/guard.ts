import type { RouteLocationNormalized } from 'vue-router'
import { isSessionValid } from './session.ts'
import { clearAllStorage } from './storage.ts'

/** Whoever has no session sees the sign-in page and the agreements that it links to. */
export function guard({ name, query }: Pick<RouteLocationNormalized, 'name' | 'query'>) {
  if (name === 'blogContent' || name === 'oauth-Login' || isSessionValid()) return true
  clearAllStorage()
  return { name: 'oauth-Login', query }
}
