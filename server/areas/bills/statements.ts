/*
 * Turns rows of changes into the records that lists and whole bills show, and holds the columns
 * and joins by which changes of cards are read. Points, money and growth are signed hundredths,
 * parted here into a size and a direction. Changes of cards are whole uses or minutes and just
 * lose their sign. The functions query nothing, so a row must already carry the code of its bill
 * and, for cards, the aliases set in cardChanges.
 */
import type { BalanceChange, CountRecord, PointsChange, TimeRecord } from '#store/invoice.ts'
import type { GrowthRecord } from '#store/memberList.ts'
import type { Row } from '../../kit/database.ts'

// What changed for a member, under the names that its pages read. The rows carry the number of their bill.

const direction = (amount: number) => amount > 0 ? 1 : 2
/**
 * The sign is told apart by direction(): -1250 becomes 12.5 with direction 2.
 */
const size = (amount: number) => Math.abs(amount) / 100
/**
 * When source or note is empty the other stands alone, without the colon.
 */
const told = ({ source, note }: Row) => [source, note].filter(Boolean).join('：')

/**
 * The two codes differ: sc_invoiceCode is that of the bill, pcr_invoiceCode the number of the
 * change itself.
 */
export const pointsChange = (row: Row): PointsChange => ({
  sc_invoiceCode: row.code, pcr_invoiceCode: String(row.id), pcr_operatingBehavior: told(row), pcr_pointsCountSource: row.source,
  pcr_pointsCount: size(row.amount), pcr_pointsCountStatus: direction(row.amount), created_at: row.at,
})

export const balanceChange = (row: Row): BalanceChange => ({
  sc_invoiceCode: row.code, mcr_invoiceCode: String(row.id), mcr_operatingBehavior: told(row), mcr_moneyCountSource: row.source,
  mcr_moneyCount: size(row.amount), mcr_moneyCountStatus: direction(row.amount), created_at: row.at,
})

export const growthChange = (row: Row): GrowthRecord =>
  ({ grr_source_note: told(row), grr_change_type: direction(row.amount), grr_change_value: size(row.amount), created_at: row.at })

/** The changes of cards with what their bills say of them. */
export const cardChanges = {
  columns: `card_changes.*, cards.unit, cards.name goods_name, cards.specification_name, cards.remaining left_now,
    bills.code, bills.card member_card, bills.name member_name, bills.state bill_state, bills.note bill_note`,
  from: 'card_changes JOIN cards ON cards.id = card_changes.card JOIN bills ON bills.id = card_changes.bill AND type < 4',
}

/**
 * Name and card number are those written on the bill, and the time is that of the card change.
 */
const mark = ({ code, member_name, member_card, at }: Row) => ({ sc_invoiceCode: code, sc_memberName: member_name, sc_memberCardNum: member_card, created_at: at })
const stands = ({ bill_state }: Row) => bill_state === 3 ? 2 : 1

/**
 * The amount is not divided by 100 as in size(), because uses are stored whole. A change without a
 * note of its own shows the note of the bill.
 */
export const countChange = (row: Row): CountRecord => ({
  ...mark(row), mrc_goodsName: row.goods_name, mrc_speName: row.specification_name, mrc_count: Math.abs(row.amount),
  mrc_order_status: stands(row), mrc_note: row.note || row.bill_note,
})

export const timeChange = (row: Row): TimeRecord => ({
  ...mark(row), rtd_goods_name: row.goods_name, rtd_spe_name: row.specification_name, rtd_duration_total: Math.abs(row.amount),
  rtd_order_status: stands(row), rtd_note: row.note || row.bill_note,
})
