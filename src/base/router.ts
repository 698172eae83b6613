import { createRouter, createWebHashHistory } from 'vue-router'
import { LoadingBar } from 'quasar'
import { guard } from './guard.ts'
import { notify } from './notify.ts'
import { windowTitle } from './windowTitle.ts'

export const router = createRouter({
  history: createWebHashHistory(),
  // The start adds the pages: what leads to a page needn't know them.
  routes: [],
  scrollBehavior: () => ({ left: 0, top: 0 }),
})

router.beforeEach(guard)

const begun = 'begun-anew'

// The code of a page is fetched with the first visit. One that isn't known yet is looked up again.
router.beforeEach(({ matched }) => {
  if (matched.length) LoadingBar.start()
})
router.afterEach(() => {
  LoadingBar.stop()
  document.title = windowTitle()
  sessionStorage.removeItem(begun)
})
router.onError(async (_error, to) => {
  await beginAnew(router.resolve(to).href)
  LoadingBar.stop()
  // Before the first page, index.html offers to try again.
  const start = document.querySelector('.starting')
  if (start) {
    start.classList.add('failed')
    // The link alone would lead to the first page.
    start.addEventListener('click', (event) => {
      event.preventDefault()
      location.reload()
    })
  } else notify.fail('页面打开失败', '请检查网络后重试')
})

/** A release takes away the files of the one before. The app is then loaded anew at the wanted page; only when that can't help, or didn't, does this end. */
async function beginAnew(href: string) {
  const isThere = sessionStorage.getItem(begun) !== href
    && await fetch(location.pathname, { method: 'HEAD', cache: 'no-store' }).then(({ ok }) => ok, () => false)
  if (!isThere) return
  sessionStorage.setItem(begun, href)
  if (href !== location.hash) history.pushState(null, '', href)
  location.reload()
  await new Promise(() => {})
}
