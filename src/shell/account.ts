import { Loading } from 'quasar'
import { notify } from '#base/notify.ts'
import { router } from '#base/router.ts'
import { keepsNumbers } from '#base/session.ts'
import { clearSessionKeys, desk, readRecord, refreshes, writeAppLocal } from '#base/storage.ts'
import { windowTitle } from '#base/windowTitle.ts'
import { outcomeOf } from '#blocks/call.ts'
import { getAppLocal, logout } from '#store/jwt.ts'

export async function signOut() {
  // Elsewhere, or without a connection, the session lapses on its own.
  if (keepsNumbers()) outcomeOf(logout())
  clearSessionKeys()
  await cover('正在退出，请稍后...', Promise.resolve())
  router.replace({ name: 'oauth-Login' })
}

/** Reads again what signing in said of the store, the menus and the rights. */
export async function refreshCache() {
  const page = router.currentRoute.value
  const asked = desk()
  const reading = outcomeOf(getAppLocal({ user_id: readRecord('app_user_info')?.user_id ?? '' }))
  const outcome = await cover('正在更新缓存，请稍后...', reading)
  if (outcome.state !== 'done') return notify.fail(outcome.message || '更新失败，请稍后重试！')
  // What was asked for another store or user would put the next sales into their books.
  if (desk() !== asked) return
  writeAppLocal(outcome.data)
  document.title = windowTitle()
  // Whoever has gone on to another page may be typing there.
  if (router.currentRoute.value === page) refreshes.value++
  notify.ok('更新成功！', '', { timeout: 5000, position: 'top' })
}

/** Covers the page until the work is done, and long enough to be read. */
async function cover<Result>(message: string, work: Promise<Result>) {
  Loading.show({ message })
  await new Promise((resolve) => setTimeout(resolve, 1500))
  const result = await work
  Loading.hide()
  return result
}
