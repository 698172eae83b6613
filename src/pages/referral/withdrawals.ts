import { storeUnits } from '#blocks/units.ts'
import * as fxzx from '#store/fxzx.ts'
import * as market from '#store/market.ts'
import type { Reply } from '#store/operation.ts'
import * as partner from '#store/partner.ts'
import { levelsByWeight } from './schemes.ts'

type TakeQuery = Parameters<typeof fxzx.getFxzxTakeRecordList>[0]

export interface Payouts {
  client: Pick<typeof fxzx, 'getTakeItemData' | 'setTakeAmountData'>
  list: (query: TakeQuery) => ReturnType<typeof fxzx.getFxzxTakeRecordList>
  /** What they earned. */
  earned: string
  /** The levels that the list can be narrowed to. */
  levels: () => Promise<Reply<{ value: number | string; label: string }[]>>
}

/** Who withdraws what she has earned, by the scheme that the route names. */
export const payouts = {
  fxzx: { client: fxzx, list: inAnyState(fxzx.getFxzxTakeRecordList), earned: '佣金', levels: () => levelsByWeight(fxzx) },
  market: { client: market, list: inAnyState(market.getMarketTakeRecordList), earned: '佣金', levels: () => levelsByWeight(market) },
  partner: { client: partner, list: partner.getPartnerTakeRecordList, earned: '分红', levels: partnerLevels },
} satisfies Record<string, Payouts>

/** Without a choice, these two are asked for all states by name. */
function inAnyState(list: typeof fxzx.getFxzxTakeRecordList) {
  return (query: TakeQuery) => list({ ...query, takeStatus: query.takeStatus || states.map(({ value }) => value) })
}

async function partnerLevels() {
  const reply = await partner.getLevelList()
  return { ...reply, data: reply.data.map(({ id, ppl_name }) => ({ value: id, label: ppl_name })) }
}

export const states = [
  { value: 1, label: '待审核', color: 'negative' },
  { value: 2, label: '待打款', color: 'negative' },
  { value: 3, label: '已打款', color: 'positive' },
  { value: 4, label: '无效', color: 'muted' },
] as const

/** What can be done with a withdrawal: from which state it leads to which. */
export const payoutSteps = {
  approve: { from: 1, to: 2, label: '通过', question: '确定通过审核吗', main: true },
  refuse: { from: 1, to: 4, label: '拒绝', question: '确定不通过审核吗', color: 'negative' },
  pay: { from: 2, to: 3, label: '打款', question: '确定打款吗', main: true },
  reopen: { from: 2, to: 1, label: '重新审核', question: '确定重新审核吗' },
} as const

export const waysOfPayout = () => [
  { value: 'balance', label: storeUnits().balance },
  { value: 'wxpay', label: '微信' },
  { value: 'alipay', label: '支付宝' },
]

export const wayOf = ({ ftr_take_mode }: fxzx.Withdrawal) => waysOfPayout().find(({ value }) => value === ftr_take_mode)?.label
