import type { DistributionLevel } from '#store/fxzx.ts'
import { schemes, type SchemeName } from './schemes.ts'

export const levelNames = ['默认', '一级', '二级', '三级', '四级', '五级', '六级', '七级', '八级', '九级', '十级']

export interface Condition {
  code: number
  label: string
  /** Where its threshold stands; the last condition has goods instead. */
  field?: Extract<keyof DistributionLevel, `pfl_${string}_${'amount' | 'quantity'}`>
  /** What is counted; otherwise it is money. */
  unit?: string
  help: string
}

const byCode: Record<number, Omit<Condition, 'code' | 'label'>> = {
  1: { field: 'pfl_order_amount', help: '分销商通过引导下级消费或自购消费等方式产生的分销订单总额，大于等于设置金额，即满足条件。' },
  2: { field: 'pfl_order_quantity', unit: '单', help: '分销商通过引导下级消费或自购消费等方式产生的分销订单总数，大于等于设置数量，即满足条件。' },
  3: { field: 'pfl_one_order_amount', help: '所属分销商一级会员消费产生的分销订单总额，大于等于设置金额，即满足条件。' },
  4: { field: 'pfl_one_order_quantity', unit: '单', help: '所属分销商一级会员消费产生的分销订单总数，大于等于设置总数，即满足条件。' },
  5: { field: 'pfl_self_order_amount', help: '分销商自身消费产生的分销订单总额，大于等于设置总额，即满足条件。' },
  6: { field: 'pfl_self_order_quantity', unit: '单', help: '分销商自身消费产生的分销订单总数，大于等于设置总数，即满足条件。' },
  7: { field: 'pfl_son_member_quantity', unit: '人', help: '分销商下线（不区分一级、二级、三级）的会员，大于等于设置总数，即满足条件。' },
  8: { field: 'pfl_son_fxzx_quantity', unit: '人', help: '分销商下线（不区分一级、二级、三级）的分销商，大于等于设置总数，即满足条件。' },
  9: { field: 'pfl_one_member_quantity', unit: '人', help: '分销商一级下线的会员，大于等于设置总数，即满足条件。' },
  10: { field: 'pfl_one_fxzx_quantity', unit: '人', help: '分销商一级下线的分销商，大于等于设置总数，即满足条件。' },
  11: { field: 'pfl_take_fxzx_amount', help: '分销商通过分销产生的佣金，申请提现并成功到账金额，大于等于设置总额，即满足条件。' },
  12: { help: '分销商购买设置指定商品（不区分数量、价钱），即满足条件。' },
}

/** What somebody must reach to rise to a level. */
export function conditionsOf(scheme: SchemeName): Condition[] {
  const { client, word } = schemes[scheme]
  return client.tagList.map(({ value, label }) => ({ ...byCode[value]!, code: value, label, help: byCode[value]!.help.replaceAll('分销', word) }))
}

/** The codes of a level's conditions, which are read as a text and saved as a list. */
export const codesOf = (codes: DistributionLevel['pfl_upgrade_property'] | undefined) =>
  (Array.isArray(codes) ? codes : String(codes ?? '').split(',').filter(Boolean)).map(Number)
