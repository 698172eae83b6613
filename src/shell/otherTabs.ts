import { notify } from '#base/notify.ts'
import { router } from '#base/router.ts'
import { readPaymentsAgain } from '#base/unbooked.ts'

const note = 'changed-elsewhere'

/** All tabs share the session. When another one changes the store or the user, what is open here would go into the wrong books: the page begins anew. */
export function followOtherTabs() {
  if (sessionStorage.getItem(note)) {
    sessionStorage.removeItem(note)
    notify.fail('门店或账号已在另一个窗口更换', '本页已重新打开，请核对', { timeout: 24 * 3600_000 })
  }
  addEventListener('storage', ({ key, newValue }) => {
    if (key === 'app_unbooked_payments') readPaymentsAgain()
    if (key !== null && key !== 'app_header_local' && key !== 'app_user_info') return
    if (router.currentRoute.value.name === 'oauth-Login') {
      if (key === 'app_header_local' && newValue) router.replace('/')
      return
    }
    // Whoever signs out takes the records away.
    if (newValue) sessionStorage.setItem(note, 'yes')
    location.reload()
  })
}
