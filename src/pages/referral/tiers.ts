import { written } from '#blocks/form.ts'

/** How far above the buyer somebody stands who earns. */
export const tiers = [
  { name: 'one', number: 1, label: '一级' },
  { name: 'two', number: 2, label: '二级' },
  { name: 'three', number: 3, label: '三级' },
] as const
export type Tier = typeof tiers[number]

export const rate = written('支持0到99.9', /^\d{1,2}(\.\d)?$/, 'decimal')
