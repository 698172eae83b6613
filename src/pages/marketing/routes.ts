import type { RouteRecordRaw } from 'vue-router'

export const marketingPages: RouteRecordRaw[] = [
]
