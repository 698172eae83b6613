// Adds dialogs, the waiting overlay and the framework's icons. The sign-in page does without them, so that it can be typed into sooner.
import { Dialog, IconSet, Loading } from 'quasar'
import icons from 'quasar/icon-set/svg-material-icons'
import { router } from '#base/router.ts'
import { app } from './app.ts'

const context = { parentApp: app, $q: app.config.globalProperties.$q }
for (const plugin of [Dialog, Loading]) (plugin as unknown as { install(to: typeof context): void }).install(context)
IconSet.set(icons)

// The device's way back leads out of an open dialog, not away from the page under it, which may hold half a form.
let { position } = history.state
router.beforeEach(() => {
  if (history.state.position >= position || !document.querySelector('.q-dialog:not([aria-modal=false])')) return
  addEventListener('popstate', pressEscape, { once: true })
  return false
})
router.afterEach((_to, _from, failure) => {
  if (!failure) position = history.state.position
})

function pressEscape() {
  for (const type of ['keydown', 'keyup']) window.dispatchEvent(new KeyboardEvent(type, { keyCode: 27 }))
}
