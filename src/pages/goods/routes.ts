import type { RouteRecordRaw } from 'vue-router'

export const goodsPages: RouteRecordRaw[] = [
]
