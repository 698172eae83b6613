import type { RouteRecordRaw } from 'vue-router'

export const appointmentPages: RouteRecordRaw[] = [
]
