import '#base/oldBrowsers.ts'
import 'quasar/dist/quasar.css'
import './theme.css'
import { router } from '#base/router.ts'
import { recoverPayments } from '#base/unbooked.ts'
import { device } from '#device/index.ts'
import { useTransport } from '#store/operation.ts'
import { app } from '#shell/app.ts'
import { followSwitches } from '#shell/frontendLog.ts'
import { send } from '#shell/http.ts'
import { followOtherTabs } from '#shell/otherTabs.ts'
import { routes } from './routes.ts'

for (const route of routes) router.addRoute(route)
useTransport(send)
app.use(router)
followSwitches(app)

// What index.html shows stays until the first page can take its place.
Promise.all([device.ready(), router.isReady()]).then(() => {
  app.mount('#app')
  followOtherTabs()
  return recoverPayments()
}, console.error)
