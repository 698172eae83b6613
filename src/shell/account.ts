import { Loading } from 'quasar'
import { outcomeOf } from '#blocks/call.ts'
import { notify } from '#blocks/notify.ts'
import { getAppLocal } from '#store/jwt.ts'
import { router } from './router.ts'
import { clearSessionKeys, readRecord, refreshes, writeAppLocal } from './storage.ts'

export async function signOut() {
  clearSessionKeys()
  await wait('正在退出，请稍后...')
  router.replace({ name: 'oauth-Login' })
}

/** Reads again what signing in said of the store, the menus and the rights. */
export async function refreshCache() {
  await wait('正在更新缓存，请稍后...')
  const outcome = await outcomeOf(getAppLocal({ user_id: readRecord('app_user_info')?.user_id ?? '' }))
  if (outcome.state !== 'done') return notify.fail(outcome.message || '更新失败，请稍后重试！')
  writeAppLocal(outcome.data)
  refreshes.value++
  notify.ok('更新成功！', '', { position: 'top' })
}

async function wait(message: string) {
  Loading.show({ message })
  await new Promise((resolve) => setTimeout(resolve, 1500))
  Loading.hide()
}
