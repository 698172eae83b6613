import '#base/oldBrowsers.ts'
import 'quasar/dist/quasar.css'
import './theme.css'
import { router } from '#base/router.ts'
import { recoverPayments } from '#base/unbooked.ts'
import { awaitPage, holdKeys, pageCame } from '#blocks/keys.ts'
import { watchTyping } from '#blocks/typing.ts'
import { device } from '#device/index.ts'
import { useTransport } from '#store/operation.ts'
import { app } from '#shell/app.ts'
import { followSwitches } from '#shell/frontendLog.ts'
import { send, watchLeaving } from '#shell/http.ts'
import { followOtherTabs } from '#shell/otherTabs.ts'

router.addRoute({ path: '/login', name: 'oauth-Login', component: () => import('#shell/LoginPage.vue') })
router.addRoute({
  path: '/blog',
  component: () => import('#shell/ManageLayout.vue'),
  children: [{ path: '', name: 'blogContent', component: () => import('#shell/ArticlePage.vue'), meta: { title: '文章内容' } }],
})

// All other pages are made known before the first of them opens, so that nobody waits for them to sign in.
router.beforeEach(async ({ matched, fullPath }) => {
  if (matched.length) return
  const { routes } = await import('./routes.ts')
  if (!router.hasRoute('manageIndex')) for (const route of routes) router.addRoute(route)
  return fullPath
})

// What is scanned while a page is being fetched is for that page.
router.beforeEach(awaitPage)
router.afterEach(pageCame)
router.onError(pageCame)

watchTyping()
useTransport(send)
watchLeaving()
app.use(router)
followSwitches(app)

// What index.html shows stays until the first page can take its place. What is scanned until then is for that page.
const opened = Promise.all([device.ready(), router.isReady()]).then(() => {
  app.mount('#app')
  return true
})
holdKeys(opened)
opened.then(() => {
  followOtherTabs()
  return recoverPayments()
}, console.error)
