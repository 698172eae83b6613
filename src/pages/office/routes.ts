import type { RouteRecordRaw } from 'vue-router'

export const officePages: RouteRecordRaw[] = [
]
