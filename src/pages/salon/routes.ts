import type { RouteRecordRaw } from 'vue-router'

export const salonPages: RouteRecordRaw[] = [
]
