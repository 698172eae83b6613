/*
 * Keeps the rules that reward a large bill, applies them whenever a bill is paid, and lists the
 * bills that were rewarded. The gift and the list meet in the bill's fullAmount entry, which the
 * first writes and the second looks for.
 */
import { formatAmount } from '#shared/amount.ts'
import * as mezs from '#store/mezs.ts'
import { serve } from '../../http/serve.ts'
import { pageOfRows } from '../../kit/lists.ts'
import { recordsOf } from '../../kit/records.ts'
import { yuan } from '../../ledger/amounts.ts'
import { whenPaid } from '../../ledger/ledger.ts'
import { billConditions, shownBill } from '../bills/bills.ts'
import { serveGiftRule } from '../cards/giftRules.ts'
import { gainsBy, isEmpty, type GiftIds } from '../cards/gifts.ts'

declare module '../../kit/records.ts' {
  interface Kinds {
    fullAmountGift: mezs.FullAmountGift & GiftIds
  }
}

serveGiftRule({
  kind: 'fullAmountGift',
  nameOf: ({ pmp_name }) => pmp_name, level: 'pmp_level_id',
  list: mezs.getListData, read: mezs.getItemData, part: 'package', save: mezs.setData, remove: mezs.delAll,
  filters: { name: ['pmp_name'], status: 'pmp_status' },
  blank: { pmp_status: 1, pmp_level_id: '' },
  needs: { pmp_name: '请输入名称' },
  numbers: ['pmp_min_limit_amount', 'pmp_max_limit_amount', 'pmp_give_balance', 'pmp_give_integral'],
  // Equal limits are refused as well: 100 to 100 fails, 100 to 100.01 passes.
  wrong: (rule) => lowest(rule) >= formatAmount(rule.pmp_max_limit_amount) && '最小值不得大于等于最大值',
})

const lowest = (rule: mezs.FullAmountGift) => formatAmount(rule.pmp_min_limit_amount)

/** Of several rules that a bill fulfils and that have something to give, the one that asks for the highest amount counts. */
whenPaid(({ id, member, level, real, consumption }, { db, ledger, now }) => {
  if (!member || !consumption) return
  // An empty level becomes 0 and fits members of all levels. Gains are worked out before one rule
  // is picked, so that a rule whose gifts come to nothing gives way to the next lower one.
  const [earned] = recordsOf(db, 'fullAmountGift', 0, { pmp_status: 1 })
    .filter((each) => [0, level].includes(Number(each.pmp_level_id)) && lowest(each) <= real && real <= formatAmount(each.pmp_max_limit_amount))
    .toSorted((a, b) => lowest(b) - lowest(a))
    .map((rule) => ({ rule, gains: gainsBy(db, rule, { money: rule.pmp_give_balance, points: rule.pmp_give_integral, source: '满额赠送', note: rule.pmp_name }, now) }))
    .filter(({ gains }) => !isEmpty(gains))
  // The name is kept with the bill, so the list shows it without looking up the rule.
  if (earned) ledger.give(id, earned.gains, { fullAmount: { id: earned.rule.id, name: earned.rule.pmp_name } })
})

serve(mezs.getRecordList, (filter, { db, store }) => {
  // The mapping below reads fullAmount.name and would throw on a bill without it.
  const conditions = [...billConditions(filter, store, 'bills'), ["data ->> 'fullAmount' IS NOT NULL"] as [string]]
  const { rows, page } = pageOfRows(db, { from: 'bills', order: 'at DESC, id DESC' }, conditions, filter)
  return {
    list: rows.map((row) => ({
      ...shownBill(db, row), pmr_real_pay_amount: yuan(row.real), package: { pmp_name: JSON.parse(row.data).fullAmount.name },
    })),
    page,
  }
})
