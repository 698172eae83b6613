import { Dialog } from 'quasar'
import './dialogs.ts'
import { router } from '#base/router.ts'
import { clearSessionKeys } from '#base/storage.ts'

let asking = false

/** The server no longer knows the session. Pages stay as they are until the user has seen why. */
export function askToSignIn() {
  if (asking) return
  asking = true
  Dialog.create({ dark: true, persistent: true, title: '重要提示', message: '您的登录信息过期，请重新登录！' })
    .onOk(() => {
      clearSessionKeys()
      router.replace({ name: 'oauth-Login' })
    })
    .onDismiss(() => (asking = false))
}
