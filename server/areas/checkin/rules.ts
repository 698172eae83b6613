/*
 * Serves the switch for check-ins, the rules for what they give, and the list of those made. The
 * rules use the shared gift rule operations, with a check of type and days added here. The list
 * has no records of its own: it is read from the store's bills of the kind 'checkin', joined with
 * members for the phone number.
 */
import * as checkin from '#store/checkin.ts'
import { conditionsOf, since, until } from '../../http/filters.ts'
import { serve } from '../../http/serve.ts'
import { text, whole } from '../../kit/input.ts'
import { pageOfRows } from '../../kit/lists.ts'
import { refuse } from '../../kit/refuse.ts'
import { declareSettings, onOff, saveSettings, setting } from '../../kit/settings.ts'
import { isCustomer } from '../bills/bills.ts'
import { serveGiftRule } from '../cards/giftRules.ts'
import type { GiftIds } from '../cards/gifts.ts'

declare module '../../kit/records.ts' {
  interface Kinds {
    checkinRule: checkin.CheckinRule & GiftIds
  }
}

// Members check in on their phones; each time is a bill, whether it gives something or not.

declareSettings({ checkin_checkin_checkin: onOff() })
serve(checkin.getStatus, (_, { db, store }) => ({ checkin_checkin_checkin: setting(db, store, 'checkin_checkin_checkin') }))
// The text '0' is not empty and passes; a blank value is refused.
serve(checkin.setStatus, ({ checkin_checkin_checkin }, { db, store }) =>
  saveSettings(db, store, { checkin_checkin_checkin: text(checkin_checkin_checkin) || refuse('请选择开启或关闭') }))

/** How many days the rules need that count days. */
const leastDays: Record<string, number> = { 3: 2, 4: 1 }

serveGiftRule({
  kind: 'checkinRule',
  nameOf: checkin.ruleName,
  list: checkin.getList, read: checkin.getItem, part: 'checkinRuleInfo', save: checkin.setRule, remove: checkin.delRule,
  filters: { text: 'cr_type' },
  order: 'cr_sort',
  blank: { cr_sort: 0, cr_day: 2 },
  numbers: ['cr_sort', 'cr_give_points', 'cr_give_money'],
  // Type 3 needs 2 days and type 4 needs 1, so '3' with 1 day is refused and '4' with 1 passes.
  // Types without an entry fall back to 0.
  wrong: ({ cr_type, cr_day }) =>
    !checkin.rulesType.some(({ value }) => value === String(cr_type)) ? '请选择规则类型'
    : whole(cr_day) < (leastDays[cr_type] ?? 0) && '请输入正确的天数',
})

serve(checkin.getCheckinList, (query, context) => {
  const { db, store } = context
  const filters = { startTime: since('bills.at'), endTime: until('bills.at'), search: isCustomer }
  // The id settles the order of bills booked in the same second, so that rows don't swap between
  // pages.
  const { rows, page } = pageOfRows(
    db, { columns: 'bills.*, phone', from: 'bills JOIN members ON members.id = bills.member', order: 'bills.at DESC, bills.id DESC' },
    [['bills.store = ?', store], ["kind = 'checkin'"], ...conditionsOf(query, filters, context)], query,
  )
  return {
    list: rows.map(({ id, card, name, phone, at }) => ({ id, mem_memberCardNum: card, mem_memberName: name, mem_memberMobile: phone ?? '', created_at: at })),
    page,
  }
})
