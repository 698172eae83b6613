// Adds dialogs, the waiting overlay and the framework's icons. The sign-in page does without them, so that it can be typed into sooner.
import { Dialog, IconSet, Loading } from 'quasar'
import icons from 'quasar/icon-set/svg-material-icons'
import { router } from '#base/router.ts'
import { watchKeys } from '#blocks/lead.ts'
import { isOwnStep } from '#blocks/navigate.ts'
import { watchTaps } from '#blocks/taps.ts'
import { app } from './app.ts'

const context = { parentApp: app, $q: app.config.globalProperties.$q }
for (const plugin of [Dialog, Loading]) (plugin as unknown as { install(to: typeof context): void }).install(context)
IconSet.set(icons)

const covers = '.q-dialog:not([aria-modal=false]), .q-menu:not([class*=leave]), .q-drawer__backdrop:not(.hidden)'

// The device's way back leads out of an open dialog, menu or drawer, not away from the page under it, which may hold half a form.
let { position } = history.state
router.beforeEach(() => {
  if (isOwnStep() || history.state.position >= position || !document.querySelector(covers)) return
  addEventListener('popstate', pressEscape, { once: true })
  return false
})
router.afterEach((_to, _from, failure) => {
  if (!failure) position = history.state.position
})

function pressEscape() {
  for (const type of ['keydown', 'keyup']) window.dispatchEvent(new KeyboardEvent(type, { keyCode: 27 }))
}

watchTaps()
watchKeys()
