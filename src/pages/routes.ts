// Every page of the app, in the order in which names are looked up. A group of pages keeps its routes in its own folder.
import type { RouteRecordRaw } from 'vue-router'
import { fullScreenPages, shellPages } from '#shell/routes.ts'
import { memberPages } from './member/routes.ts'
import { oilPages } from './oil/routes.ts'
import { servicePages } from './service/routes.ts'

const pages = [...shellPages, ...servicePages, ...memberPages, ...oilPages]

export const routes: RouteRecordRaw[] = [
  { path: '/', component: () => import('#shell/ManageLayout.vue'), children: pages },
  ...fullScreenPages,
]

/** The names of the pages that exist. */
export const pageNames = new Set([...pages, ...fullScreenPages].map(({ name }) => name).filter(Boolean) as string[])
