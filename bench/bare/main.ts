// The least that the app's framework can show: what the sign-in page and, with #/till, the till are measured against.
import { createApp, type Component } from 'vue'
import { createRouter, createWebHashHistory } from 'vue-router'
import { Quasar } from 'quasar'
import 'quasar/dist/quasar.css'
import BarePage from './BarePage.vue'

const router = createRouter({ history: createWebHashHistory(), routes: [{ path: '/', component: BarePage }] })
const show = (page: Component) => createApp(page).use(Quasar, {}).use(router).mount('#app')
if (location.hash === '#/till') import('./BareTill.vue').then(({ default: page }) => show(page))
else show(BarePage)
