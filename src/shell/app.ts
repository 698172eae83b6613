/*
 * Creates the Vue app with the few Quasar parts needed from the start; dialogs.ts later installs
 * more into the exported app.
 */
import { createApp } from 'vue'
import { LoadingBar, Notify, Quasar, type QuasarIconSet } from 'quasar'
import { matCancel, matCheckCircle, matError, matWarning } from '@quasar/extras/material-icons'
import chinese from 'quasar/lang/zh-CN'
import App from './App.vue'

/** What notices and fields need. The framework's other icons come with its dialogs. */
const icons = { type: { positive: matCheckCircle, negative: matWarning }, field: { clear: matCancel, error: matError } } as QuasarIconSet

/**
 * With skipHijack the bar ignores requests by itself and moves only on explicit start and stop
 * calls.
 */
export const app = createApp(App)
  .use(Quasar, {
    plugins: { LoadingBar, Notify },
    lang: chinese,
    iconSet: icons,
    config: { loadingBar: { color: 'light-blue-4', size: '4px', position: 'top', skipHijack: true } },
  })
