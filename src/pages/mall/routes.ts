import type { RouteRecordRaw } from 'vue-router'

export const mallPages: RouteRecordRaw[] = [
]
