import 'quasar/dist/quasar.css'
import './theme.css'
import { router } from '#base/router.ts'
import { device } from '#device/index.ts'
import { useTransport } from '#store/operation.ts'
import { app } from '#shell/app.ts'
import { followSwitches } from '#shell/frontendLog.ts'
import { send } from '#shell/http.ts'
import { routes } from './routes.ts'

for (const route of routes) router.addRoute(route)
app.use(router)
useTransport(send)
followSwitches(app)

// What index.html shows stays until the first page can take its place.
Promise.all([device.ready(), router.isReady().catch(() => {})]).then(() => app.mount('#app'))
