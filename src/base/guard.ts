import type { RouteLocationNormalized } from 'vue-router'
import { notify } from './notify.ts'
import { isSessionValid } from './session.ts'
import { clearAllStorage, readRecord } from './storage.ts'

/** Whoever has no session sees the sign-in page and the agreements that it links to. */
export function guard({ name, query }: Pick<RouteLocationNormalized, 'name' | 'query'>) {
  if (name === 'blogContent' || name === 'oauth-Login') return true
  // A sign-in that broke off has left a token, but neither store nor rights.
  if (isSessionValid()) {
    if (readRecord('app_header_local')) return true
  } else {
    if (readRecord('app_user_info')) notify.fail('登录已过期，请重新登录')
    clearAllStorage()
  }
  return { name: 'oauth-Login', query }
}
