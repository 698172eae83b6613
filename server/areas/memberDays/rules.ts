/*
 * Makes member day rules a kind of plain record: servePlain lists, reads, saves and removes them,
 * using the checks given here. They are shown through memberDayRule of the checkout's offers, and
 * declared as givers along with the field that holds their level.
 */
import * as hyryx from '#store/hyryx.ts'
import { memberDayRule } from '../../checkout/offers.ts'
import { servePlain } from '../../http/plainRecords.ts'
import { text } from '../../kit/input.ts'
import { findRecord } from '../../kit/records.ts'
import { declareGiver } from '../cards/gifts.ts'

declare module '../../kit/records.ts' {
  interface Kinds {
    memberDayRule: hyryx.MemberDayRule
  }
}

/** Of a week, and of a month. */
const lastDay: Record<string, number> = { 1: 7, 2: 31 }

/**
 * Digits alone pass, so 1.5 is refused. An unknown type has no last day, and a comparison with
 * undefined is false, so it is refused too.
 */
function isDay({ phr_type, phr_day }: hyryx.MemberDayRule) {
  const day = text(phr_day)
  return /^\d+$/.test(day) && Number(day) > 0 && Number(day) <= lastDay[phr_type]!
}

servePlain({
  kind: 'memberDayRule',
  list: hyryx.getRuleListData, all: hyryx.getHyryxRuleLists, read: hyryx.getRuleItemData, save: hyryx.setRuleData, remove: hyryx.delRuleAll,
  filters: { ruleName: ['phr_name'], memberLevel: 'phr_level_id', ruleType: 'phr_type', ruleStatus: 'phr_status' },
  blank: { phr_status: '1', phr_type: '1' },
  needs: { phr_name: '规则名称不能为空', phr_integral_multiple: '请输入正确的数字' },
  numbers: ['phr_discount_proportion', 'phr_integral_multiple'],
  // The first check that fails gives the message. Text that is no number becomes NaN, fails the
  // range and is refused.
  wrong: (rule, { db }) =>
    !findRecord(db, 'memberLevel', rule.phr_level_id) ? '会员级别不能为空'
    : !isDay(rule) ? '请输入正确的日期'
    : !(Number(rule.phr_discount_proportion) > 0 && Number(rule.phr_discount_proportion) <= 100) && '请输入正确的折扣百分比格式',
  show: (rule, { db }) => memberDayRule(db, rule),
})

declareGiver('memberDayRule', ({ phr_name }) => phr_name, 'phr_level_id')
