/*
 * Serves the discount rules of a store as plain records and checks them before they are saved. For
 * one business type, customer level and birthday condition, a second rule is refused.
 */
import * as integralSet from '#store/integralSet.ts'
import { servePlain } from '../../http/plainRecords.ts'
import type { Context } from '../../http/serve.ts'
import { recordsOf } from '../../kit/records.ts'

declare module '../../kit/records.ts' {
  interface Kinds {
    discountRule: integralSet.PointsRule
  }
}

servePlain({
  kind: 'discountRule',
  list: integralSet.getData, save: integralSet.setData, remove: integralSet.delData,
  ownByStore: true,
  filters: { text: ['ic_name'] },
  order: 'ic_sort',
  blank: { ic_sort: '0', ic_status: '1', ic_level: 'all', ic_level_id: 0, ic_birthday_sign: 'all' },
  needs: { ic_name: '请填写规则名称', ic_scenes_type: '请选择业务类型' },
  numbers: ['ic_sort', 'ic_discount_ratio', 'ic_integral_ratio'],
  // The first message found is the answer. The search for a rule with the same customers is made
  // for new rules only, as an edited one would find itself.
  wrong: (rule, context) => Number(rule.ic_discount_ratio) > 100 && '折扣百分比最大为100'
    || Number(rule.ic_integral_ratio) > 100 && '换算比例最大为100'
    || !rule.id && sameCustomers(rule, context),
})

function sameCustomers({ ic_scenes_type, ic_level, ic_birthday_sign }: integralSet.PointsRule, { db, store }: Context) {
  // The status is not compared, so a rule that is switched off still stands in the way of a new
  // one. Finding none gives undefined, which is no objection.
  const [rule] = recordsOf(db, 'discountRule', store, { ic_scenes_type, ic_level, ic_birthday_sign })
  return rule && `规则【${rule.ic_name}】已用于相同的业务类型、会员级别和生日条件，请直接修改该规则`
}
