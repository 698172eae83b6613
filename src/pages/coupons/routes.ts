import type { RouteRecordRaw } from 'vue-router'

export const couponPages: RouteRecordRaw[] = [
]
