import * as fxzx from '#store/fxzx.ts'
import * as market from '#store/market.ts'

/** Distribution and commission: the same levels, people and trees twice, each with its own name for those who earn. */
export const schemes = [
  { scheme: 'fxzx', client: fxzx, person: '分销商' },
  { scheme: 'market', client: market, person: '分佣商' },
] as const

export type Scheme = typeof schemes[number]['scheme']
