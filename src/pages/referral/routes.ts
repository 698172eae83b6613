import type { RouteRecordRaw } from 'vue-router'

export const referralPages: RouteRecordRaw[] = [
]
