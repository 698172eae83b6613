import type { RouteRecordRaw } from 'vue-router'

export const restaurantPages: RouteRecordRaw[] = [
]
