/*
 * Describes, for each page of a member's records, how its rows are fetched, filtered and turned
 * into text, so that one page component can show them all. The key is the route's name; `filters`
 * turns the member's id into the query, `list` fetches with it, and `text` makes a row
 * presentable. Count and time cards share the rule for an expired state, and their top-up and
 * usage records share one layout.
 */
import { now } from '#base/clock.ts'
import { router } from '#base/router.ts'
import { goodsName } from '#blocks/goods.ts'
import { allAtOnce, type Filters, type RecordText } from '#blocks/list.ts'
import { formatTime } from '#blocks/time.ts'
import { storeUnits } from '#blocks/units.ts'
import { expiry, useRule } from '#blocks/validity.ts'
import { balanceText, billChoices, billText, pointsText } from '#components/bill/records.ts'
import { issuedText } from '#components/gifts/gifts.ts'
import * as deductCount from '#store/deductCount.ts'
import * as deductDuration from '#store/deductDuration.ts'
import * as invoice from '#store/invoice.ts'
import { getGrowRecord } from '#store/memberList.ts'
import type { Paged, Reply } from '#store/operation.ts'
import { couponCheckList } from '#store/qvCoupon.ts'

interface Records<Query, Row> {
  /** Where it isn't that of the route. */
  title?: () => string
  /**
   * Lists that answer with everything at once are wrapped in `allAtOnce` to fit this paged shape,
   * and set `paged` to false as well.
   */
  list: (query: Query) => Promise<Reply<Paged<Row>>>
  /**
   * The lists name the member differently, such as `mId`, `member_id` or `currentMemberId`, so
   * each entry places the id itself.
   */
  filters: (member: string) => Filters<Exclude<Query, void>>
  /** What can be searched for. */
  search?: string
  /** False where all come at once. */
  paged?: boolean
  choices?: Record<string, { label: string; options: readonly object[]; multiple?: boolean }>
  text: (row: Row) => RecordText
  open?: (row: Row) => unknown
}

/**
 * Returns its argument unchanged. It is there for the types: Query and Row are inferred for each
 * entry, so `filters` and `text` are checked against `list`, and then widened to fit into one
 * table.
 */
const records = <Query, Row>(description: Records<Query, Row>): Records<any, any> => description

/** What is kept of a member, by the names of the pages that list it. */
export const memberRecords: Record<string, Records<any, any>> = {
  memberDeductCount: records({
    list: allAtOnce(({ mId }: { mId: string }) => deductCount.getListData({ mId })),
    filters: (mId) => ({ mId }),
    paged: false,
    text: (card: deductCount.CountCard) => ({
      heading: goodsName(card.mrc_goodsName, card.mrc_speName),
      lines: [['', useRule(card.mrc_limitTime, card.mrc_limitCount)], ['到期 ', expiry(card.mrc_endTime, 'YYYY-MM-DD HH:mm')]],
      figure: `${card.mrc_count}/次`,
      state: cardState(card, card.mrc_endTime),
    }),
  }),

  memberDeductDuration: records({
    list: allAtOnce(({ mId }: { mId: string }) => deductDuration.getListData({ mId })),
    filters: (mId) => ({ mId }),
    paged: false,
    text: (card: deductDuration.TimeCard) => ({
      heading: goodsName(card.mtr_goods_name, card.mtr_spe_name),
      lines: [['到期 ', expiry(card.mtr_end_time, 'YYYY-MM-DD HH:mm')]],
      figure: `${card.mtr_duration}/分钟`,
      state: cardState(card, card.mtr_end_time),
    }),
  }),

  memberConsumeInvoice: records({
    list: invoice.getInvoiceList,
    filters: (member_id) => ({ searchSerm: '', member_id, noMember: 1 }),
    choices: { ...billChoices, sc_consumeType: { ...billChoices.sc_consumeType, multiple: true } },
    text: billText,
    // The bill's id goes under `invId`, since `id` in these pages' queries is the member's.
    open: ({ id }) => router.push({ name: 'memberConsumeInvoiceDetail', query: { invId: id } }),
  }),

  memberBalanceInvoice: records({
    // A function, so that the unit's name is read when the title is shown and not once when the
    // module loads.
    title: () => `${storeUnits().balance}记录`,
    list: invoice.getMoneyInvoiceList,
    filters: (member_id) => ({ searchSerm: '', sc_consumeType: 'moneyRecord', member_id, noMember: 1 }),
    text: balanceText,
  }),

  memberIntegralInvoice: records({
    title: () => `${storeUnits().points}记录`,
    list: invoice.getPointInvoiceList,
    filters: (member_id) => ({ searchSerm: '', member_id, noMember: 1 }),
    text: pointsText,
  }),

  memberGrowRecord: records({
    list: getGrowRecord,
    filters: (memberId) => ({ memberId, text: '', pageIndex: 1, pSize: 20 }),
    // The amount comes without a direction: type 1 is shown as a gain and any other type as a
    // loss, with figure and colour set together.
    text: (change) => ({
      heading: change.grr_source_note,
      lines: [['', formatTime(change.created_at, 'YYYY-MM-DD HH:mm')]],
      ...(Number(change.grr_change_type) === 1
        ? { figure: `+ ${change.grr_change_value}`, color: 'positive' }
        : { figure: `-${change.grr_change_value}`, color: 'negative' }),
    }),
  }),

  memberCountRecharge: counts([1, 2], 20),
  memberCountConsumption: counts(3, 10),
  memberTimeRecharge: times([1, 2]),
  memberTimeConsumption: times(3),

  qvcouponList: records({
    list: couponCheckList,
    filters: (currentMemberId) => ({ text: '', status: [1, 2, 3, 4], currentMemberId, pageIndex: 1, pSize: 20 }),
    search: '可搜索:核销码',
    text: issuedText,
  }),
}

/**
 * A given reason in `unusable` goes before the date. Only when it is null or undefined is the end
 * compared with the clock, both in seconds; a card that is still valid yields false instead of a
 * text.
 */
const cardState = ({ unusable }: { unusable?: string }, end: number | string): RecordText['state'] =>
  [unusable ?? (Number(end) < now() && '已过期'), 'negative']

// Uses and minutes: 1 topped up singly, 2 with a package, 3 used.

function counts(recharge_type: number | number[], pSize: number) {
  // The type is one number or a list, so one page can cover both ways of topping up: [1, 2] for
  // top-ups, 3 for use.
  return records({
    list: invoice.getCountData,
    filters: (member_id) => ({ searchSerm: '', goodsText: '', member_id, recharge_type, pSize }),
    search: '请输入单据号',
    text: (row) => cardText(row, goodsName(row.mrc_goodsName, row.mrc_speName), `${row.mrc_count}次`, row.mrc_order_status, row.mrc_note),
  })
}

/**
 * This and `counts` have to stay function declarations: the table above calls them while the
 * module is still loading, when a const down here would not be initialised yet. `cardState` can be
 * a const because it is called only when a row is shown.
 */
function times(rtd_recharge_type: number | number[]) {
  return records({
    list: invoice.getTimeData,
    filters: (member_id) => ({ searchSerm: '', goodsText: '', member_id, rtd_recharge_type, pSize: 20 }),
    search: '请输入单据号',
    text: (row) => cardText(row, row.rtd_goods_name, `${row.rtd_duration_total}分钟`, row.rtd_order_status, row.rtd_note),
  })
}

/**
 * Both kinds of record have the time, the bill's code and a note in common; what their fields name
 * differently is passed in by the caller. A status other than 1, as number or as text, marks the
 * bill as withdrawn.
 */
function cardText(bill: invoice.CountRecord | invoice.TimeRecord, heading: string, figure: string, status: unknown, note?: string): RecordText {
  return {
    heading,
    lines: [['', formatTime(bill.created_at, 'YYYY-MM-DD HH:mm')], ['', bill.sc_invoiceCode]],
    more: [['', note]],
    figure,
    state: [Number(status) !== 1 && '已撤单', 'negative'],
  }
}
