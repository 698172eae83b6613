/*
 * Answers two queries about bills on which a member day was used: a paged list of records, and a
 * report with totals, daily series and rankings. Both read the same columns under the same store
 * condition, and take the rule from the JSON kept in the bill. The list pages in the database,
 * while the report loads the matching bills at once and groups and sums them in memory.
 */
import * as hyryx from '#store/hyryx.ts'
import { byMemberDay } from '../../checkout/offers.ts'
import { conditionsOf, since, until } from '../../http/filters.ts'
import { serve } from '../../http/serve.ts'
import type { Row } from '../../kit/database.ts'
import { page } from '../../kit/input.ts'
import { allOf, pageOfRows, type Condition } from '../../kit/lists.ts'
import { settingsOf } from '../../kit/settings.ts'
import { startOfDay } from '../../kit/times.ts'
import { yuan } from '../../ledger/amounts.ts'
import { isCustomer } from '../bills/bills.ts'
import { daysOf } from '../reports/days.ts'
import { memberName } from '../reports/sums.ts'

// What members had of their days. Each bill keeps the rule as it was; those that don't stand don't count.

const uses = {
  columns: `bills.id, bills.code, bills.at, bills.member, bills.card, bills.name, phone, ${memberName} called, bills.due, bills.real, bills.day_discount discount,
    (SELECT total(amount) FROM changes WHERE bill = bills.id AND note = '${byMemberDay}') points, bills.data ->> '$.day' rule`,
  from: 'bills JOIN members ON members.id = bills.member',
  order: 'bills.at DESC, bills.id DESC',
}
/**
 * A bill without a member day has no day id in its data and drops out here, so ruleOf can parse
 * the rule of the rows that are left.
 */
const inStore = (store: number): Condition => [`bills.store = ? AND bills.state = 1 AND bills.data ->> '$.day.id' IS NOT NULL`, store]
const ruleOf = ({ rule }: Row): hyryx.MemberDayRule => JSON.parse(rule)

serve(hyryx.getRecordListData, (query, context) => {
  const filters = {
    memberInfo: isCustomer, startTime: since('bills.at'), endTime: until('bills.at'), recordRemarks: false as const,
  }
  const { rows, page } = pageOfRows(context.db, uses, [inStore(context.store), ...conditionsOf(query, filters, context)], query)
  return { list: rows.map(shownUse), page }
})

/**
 * Names and percentages come from the rule kept in the bill, so renaming a rule or changing its
 * discount leaves earlier records as they were.
 */
function shownUse(bill: Row) {
  const rule = ruleOf(bill)
  return {
    id: bill.id,
    hr_invoice_code: bill.code,
    mem_memberName: bill.name,
    mem_memberCardNum: bill.card,
    mem_memberMobile: bill.phone ?? '',
    hr_member_level_name: rule.phr_level_name,
    hr_handle_amount: yuan(bill.due),
    hr_real_amount: yuan(bill.real),
    hr_rule_name: rule.phr_name,
    hr_discount_proportion: rule.phr_discount_proportion,
    hr_discount_amount: yuan(bill.discount),
    hr_integral_multiple: rule.phr_integral_multiple,
    hr_give_integral: yuan(bill.points),
    created_at: bill.at,
  }
}

/** How many rows the rankings without pages have. */
const top = 10

serve(hyryx.getHyryxChartsData, (query, context) => {
  const { db, store } = context
  const days = daysOf(query)
  // Level and rule are matched against what the bill kept, not against the member's present level.
  // The two times are false because the range is set by the first condition below.
  const filters = { memberLevelId: `bills.data ->> '$.day.phr_level_id'`, ruleId: `bills.data ->> '$.day.id'`, startTime: false as const, endTime: false as const }
  // The range is half open: a bill at the very end of the last day is left out. The values must
  // stay in the order of the placeholders in the joined text.
  const [matching, ...values] = allOf([
    ['bills.at >= ? AND bills.at < ?', days[0]!.start, days.at(-1)!.end], inStore(store), ...conditionsOf(query, filters, context),
  ])
  const bills: Row[] = db.prepare(`SELECT ${uses.columns} FROM ${uses.from} WHERE ${matching} ORDER BY ${uses.order}`).all(...values)

  // The keys must be the same numbers as the starts that daysOf gives, or the lookup below finds
  // nothing. A day without bills gets an empty list and so a figure of 0.
  const byDay = groupsOf(bills, ({ at }) => startOfDay(at))
  const onEach = <Figure>(figure: (bills: Row[]) => Figure) => days.map(({ start }) => figure(byDay.get(start) ?? []))
  // Here id is the number of her bills, not the member's id. Grouping goes by the member's id, so
  // two members of the same name stay apart.
  const members = [...groupsOf(bills, ({ member }) => member).values()]
    .map((hers) => ({ hr_member_name: hers[0]!.called, id: hers.length, hr_discount_amount: discountOf(hers), hr_give_integral: pointsOf(hers) }))
  // Bills come newest first, so a level is shown by the name it had on its latest bill. A member
  // whose bills were made on two levels counts in both.
  const levels = [...groupsOf(bills, (bill) => ruleOf(bill).phr_level_id).values()]
    .map((theirs) => ({ memberLevelName: ruleOf(theirs[0]!).phr_level_name, memberLevelQuantity: membersIn(theirs) }))
  // Paging applies to the ranking by number of bills. A member listed there has at least one, so
  // ranked drops nobody and the count of members fits the pages.
  const { size, skip } = page(query)
  const units = settingsOf(db, store, 'consume_base')
  const money = (amount: number) => `${units.consume_base_moneySymbol}${amount}`
  return {
    analysisData: {
      totalData: [
        { title: '参与会员人数', amount: membersIn(bills) },
        { title: '实收交易总额', amount: money(paidWith(bills)) },
        { title: '折扣总额', amount: money(discountOf(bills)) },
        { title: `赠送${units.consume_base_integralUnit}总额`, amount: pointsOf(bills) },
      ],
      xAxisData: days.map(({ label }) => label),
      memberQuantityData: onEach(membersIn), realAmountData: onEach(paidWith), discountAmountData: onEach(discountOf), giveIntegralData: onEach(pointsOf),
    },
    listMemberJoin: ranked(members, 'id').slice(skip, skip + size),
    pageMemberJoin: { totalCount: members.length },
    listLevel: ranked(levels, 'memberLevelQuantity'),
    listDiscount: ranked(members, 'hr_discount_amount').slice(0, top),
    listIntegral: ranked(members, 'hr_give_integral').slice(0, top),
  }
})

/**
 * A Map keeps the order in which keys first appear, and the sort in ranked is stable, so of
 * members with equal figures the one with the latest bill comes first. Groups are never empty,
 * which lets callers read the first bill.
 */
function groupsOf<Key>(bills: Row[], keyOf: (bill: Row) => Key) {
  const groups = new Map<Key, Row[]>()
  for (const bill of bills) {
    const group = groups.get(keyOf(bill))
    if (group) group.push(bill)
    else groups.set(keyOf(bill), [bill])
  }
  return groups
}

const membersIn = (bills: Row[]) => new Set(bills.map(({ member }) => member)).size
/**
 * Adds up the stored amounts and converts the sum once. Points pass through the same conversion as
 * money. No bills give 0.
 */
const totalOf = (column: string) => (bills: Row[]) => yuan(bills.reduce((sum, bill) => sum + bill[column], 0))
const paidWith = totalOf('real')
const discountOf = totalOf('discount')
const pointsOf = totalOf('points')

/** The largest first, without those that have none. */
const ranked = <Name extends string, Ranked extends Record<Name, number>>(rows: Ranked[], figure: Name) =>
  rows.filter((row) => row[figure] > 0).toSorted((a, b) => b[figure] - a[figure])
