import type { RouteRecordRaw } from 'vue-router'

export const settingsPages: RouteRecordRaw[] = [
]
