import { createRouter, createWebHashHistory } from 'vue-router'
import { LoadingBar } from 'quasar'
import { notify } from './notify.ts'
import { guard } from './guard.ts'
import { windowTitle } from './windowTitle.ts'

export const router = createRouter({
  history: createWebHashHistory(),
  // The start adds the pages: what leads to a page needn't know them.
  routes: [],
  scrollBehavior: () => ({ left: 0, top: 0 }),
})

router.beforeEach(guard)

// The code of a page is fetched with the first visit.
router.beforeEach(() => void LoadingBar.start())
router.afterEach(() => {
  LoadingBar.stop()
  document.title = windowTitle()
})
router.onError(() => {
  LoadingBar.stop()
  notify.fail('页面打开失败', '请检查网络后重试')
})
