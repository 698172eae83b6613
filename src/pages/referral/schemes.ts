import * as fxzx from '#store/fxzx.ts'
import * as market from '#store/market.ts'
import type { Id, Reply } from '#store/operation.ts'

type Client = Pick<typeof fxzx,
  | 'getLevelRecordListData'
  | 'tagList' | 'getConfigData' | 'setConfigData' | 'getListData' | 'getLevelList' | 'getLevelOption' | 'setData'
  | 'getMemberData' | 'getMemberItemDatas' | 'setMemberData' | 'setMarketMember' | 'marketBindMember' | 'delSonBind'> & {
  sonMembers: typeof fxzx.getFxzxSonMemberData
  updateLevel: typeof fxzx.updateFxzxLevelData
  updateParent: typeof fxzx.updateParentFxzxData
}

export interface Scheme {
  client: Client
  /** What texts call it: its people are 分销商, its levels 分销等级. */
  word: string
  /** What it means for a member to be bound to somebody. */
  binding: string
  pages: Record<'levels' | 'level' | 'members' | 'admission', string>
  /** What the address of a level's page calls its id. */
  levelKey: string
  /** The page that switches its tiers on. */
  settings: string
  readLevel: (id: Id) => Promise<Reply<fxzx.DistributionLevel>>
  deleteLevel: (id: Id) => Promise<Reply>
  /** What the list of its levels calls one that is off. */
  off: number
}

/** Distribution and commission have the same pages, and some operations under other names. Their routes name the scheme. */
export const schemes = {
  fxzx: {
    client: { ...fxzx, sonMembers: fxzx.getFxzxSonMemberData, updateLevel: fxzx.updateFxzxLevelData, updateParent: fxzx.updateParentFxzxData },
    word: '分销',
    binding: '该会员以后在微信商城下单，会为上级产生佣金。',
    pages: { levels: 'fxzxLevelManage', level: 'fxzxAddLevel', members: 'fxzxMember', admission: 'fxzxAddMember' },
    levelKey: 'levelId',
    settings: 'fxzxtConfig',
    readLevel: (id) => fxzx.getItemData({ id }),
    deleteLevel: (id) => fxzx.delAll([id]),
    off: 2,
  },
  market: {
    client: { ...market, sonMembers: market.getMarketSonMemberData, updateLevel: market.updateMarketLevelData, updateParent: market.updateParentMarketData },
    word: '分佣',
    binding: '该会员以后到店消费，会为上级产生佣金。首次绑定的奖励会立即发放。',
    pages: { levels: 'marketLevelManage', level: 'marketAddLevel', members: 'marketMemberManage', admission: 'marketAddMember' },
    levelKey: 'id',
    settings: 'marketConfig',
    async readLevel(id) {
      const reply = await market.getItemData({ id })
      const { level, ...packages } = reply.data ?? {}
      return { ...reply, data: { ...level!, ...packages } }
    },
    deleteLevel: (id) => market.delAll({ id }),
    off: -1,
  },
} satisfies Record<string, Scheme>

export type SchemeName = keyof typeof schemes

/** The levels that take somebody new: all that don't say that they are off. */
export async function openLevels({ getLevelList }: Pick<Client, 'getLevelList'>) {
  const reply = await getLevelList()
  return { ...reply, data: reply.data.filter(({ pfl_status = 1 }) => Number(pfl_status) === 1) }
}

/** Lists are asked for people of a level by its weight, and by 11 for the lowest, whose weight is 0. */
export async function levelsByWeight({ getLevelList }: Pick<Client, 'getLevelList'>): Promise<Reply<{ value: number; label: string }[]>> {
  const reply = await getLevelList()
  return { ...reply, data: reply.data.map(({ pfl_name, pfl_weights }) => ({ value: Number(pfl_weights) || 11, label: pfl_name })) }
}

/** Her name and number, where they aren't those that she is listed by. */
export const contactOf = ({ mem_memberName, mem_memberRealName, mem_memberCardNum, mem_memberMobile }: fxzx.DistributorRow) => [
  ['', mem_memberRealName === mem_memberName ? '' : mem_memberRealName], ['', mem_memberMobile === mem_memberCardNum ? '' : mem_memberMobile],
] as const
