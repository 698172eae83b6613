import * as fxzx from '#store/fxzx.ts'
import * as market from '#store/market.ts'

/** Distribution and commission: the same levels, people and trees twice, each with its own name for those who earn and for some operations. */
export const schemes = [
  {
    scheme: 'fxzx', person: '分销商',
    client: {
      ...fxzx, sonMembers: fxzx.getFxzxSonMemberData, takeRecords: fxzx.getFxzxTakeRecordList,
      updateLevel: fxzx.updateFxzxLevelData, updateParent: fxzx.updateParentFxzxData,
    },
  },
  {
    scheme: 'market', person: '分佣商',
    client: {
      ...market, sonMembers: market.getMarketSonMemberData, takeRecords: market.getMarketTakeRecordList,
      updateLevel: market.updateMarketLevelData, updateParent: market.updateParentMarketData,
    },
  },
] as const

export type Scheme = typeof schemes[number]['scheme']
