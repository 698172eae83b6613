// The least that the app's framework can show: what the sign-in page is measured against.
import { createApp } from 'vue'
import { createRouter, createWebHashHistory } from 'vue-router'
import { Quasar } from 'quasar'
import 'quasar/dist/quasar.css'
import BarePage from './BarePage.vue'

const router = createRouter({ history: createWebHashHistory(), routes: [{ path: '/', component: BarePage }] })
createApp(BarePage).use(Quasar, {}).use(router).mount('#app')
