/*
 * Runs the app's own start, then adds the widget pages to its router within the usual layout.
 */
import '../../src/main.ts'
import { router } from '#base/router.ts'

router.addRoute({
  path: '/',
  component: () => import('#shell/ManageLayout.vue'),
  children: [
    { path: 'widgets', component: () => import('./WidgetsPage.vue') },
    { path: 'settings', component: () => import('./SettingsPage.vue') },
    { path: 'lists', component: () => import('./ListsPage.vue') },
    { path: 'tables', component: () => import('./TablesPage.vue') },
    { path: 'table', component: () => import('./TablePage.vue') },
    { path: 'exchange', component: () => import('./ExchangePage.vue') },
  ],
})
// The routes came after the start, so the address is matched again: '#/tables' becomes '/tables'.
router.replace(location.hash.slice(1))
