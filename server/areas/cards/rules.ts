/*
 * Shows members' cards and takes uses or minutes from them. For a submitted list, every card is
 * judged by itself and yields either changes to book or a message; useUp books the changes
 * together and hands the messages back. Checking off by code deals with one card and refuses
 * outright instead. Minutes can also be timed: putnumber writes the start and the end into the
 * card, and a later addinvoice does the deducting.
 */
import * as deductCount from '#store/deductCount.ts'
import * as deductDuration from '#store/deductDuration.ts'
import { usableMember } from '../../checkout/customers.ts'
import { printable } from '../../checkout/receipt.ts'
import { serve, type Context } from '../../http/serve.ts'
import { text, whole } from '../../kit/input.ts'
import { refuse } from '../../kit/refuse.ts'
import type { CardChange } from '../../ledger/booking.ts'
import type { LedgerMember } from '../../ledger/ledger.ts'
import { isDropped, minutesTimed, takeMinutes, usesOf } from './overtime.ts'
import { cardName, cardsOf, cardWith, overLimit, rowsWithCards, whyClosed, whyNotUsable, type Card } from './useCards.ts'

// Using up what a member has paid for: uses by hand or by the card's code, minutes by hand or by the clock.

const countShown = (card: Card, context: Context): deductCount.CountCard & { mark_code: string } => ({
  id: card.id, mrc_goodsName: card.name, mrc_speName: card.specification_name, mrc_count: card.remaining, mrc_endTime: card.ends,
  mrc_limitTime: card.limit_period, mrc_limitCount: card.limit_count, mark_code: card.code, unusable: whyClosed(card, context),
})

// A card that hasn't started yet stays in the list in either case, with the reason in unusable.
serve(deductCount.getListData, ({ mId, type }, context) =>
  cardsOf(context.ledger.member(mId).id, 'count', context)
    // A member's own page shows her the uses that she has lost, too.
    .filter(({ ends }) => type !== 'manage' || ends > context.now)
    .map((card) => countShown(card, context)))

/** Books what could be taken from the member's cards, and tells why the rest could not. */
function useUp(kind: 'deductCount' | 'deductDuration', member: LedgerMember, taken: (CardChange[] | string)[], { print, context }: { print: unknown; context: Context }) {
  // Strings are reasons and arrays are changes, so one refused card doesn't hold up the others. If
  // no change is left, nothing is booked, and the bill number 0 leaves out the receipt below.
  const cards = taken.flatMap((each) => typeof each === 'string' ? [] : each)
  const bill = cards.length ? context.ledger.book({ kind, member, cards }).id : 0
  return { errorArray: taken.filter((each) => typeof each === 'string'), ...(bill && print !== false ? printable(context, bill) : {}) }
}

const changed = (card: Card) => `${cardName(card)}的余量已变为${card.remaining}${card.overtime ? `，另欠${card.overtime}分钟` : ''}，请核对后再扣`

serve(deductCount.addinvoice, ({ mId, deductCountList, printInvoiceStatus }, context) => {
  const member = usableMember(context, mId)
  // The filter comes after the cards are matched, so a foreign or repeated card refuses the whole
  // request even if its row deducts nothing.
  const rows = rowsWithCards<deductCount.CountCard>(deductCountList, 'count', member, context).filter(({ row }) => whole(row.mrc_deductcount))
  if (!rows.length) refuse('请选择扣除次数')
  const taken = rows.map(({ row, card }) => {
    // The page must have seen the present balance. If it showed 3 and another device has taken one
    // since, the card holds 2 and the member is told so instead of being charged.
    if (whole(row.mrc_count) !== card.remaining) return changed(card)
    const uses = whole(row.mrc_deductcount)
    const reason = whyNotUsable(card, uses, context)
    // Uses taken are booked as negative amounts; overLimit turns the sign round when it adds them
    // up.
    return reason ? `${cardName(card)}${reason}` : [{ card: card.id, amount: -uses }]
  })
  return useUp('deductCount', member, taken, { print: printInvoiceStatus, context })
})

serve(deductCount.getLimitCount, ({ record_id, currentCount }, context) => {
  const card = cardWith('id', whole(record_id), 'count', context) ?? refuse('次卡不存在')
  // With a limit of 2 in the period and 1 already used, asking for 2 gives a message and status 1,
  // while asking for 1 gives an empty answer.
  const msg = overLimit(card, whole(currentCount), context)
  return msg ? { status: 1, msg } : {}
})

/**
 * Shared by the preview and the deduction, so both find and judge the card alike. The member is
 * the card's owner, as the request names just the code.
 */
function cardToCheckOff(code: unknown, uses: number, context: Context) {
  const card = cardWith('code', text(code, 50), 'count', context) ?? refuse('没有这个核销码的次卡')
  const member = usableMember(context, card.member)
  // An empty card needs its own test: cardWith finds it too, and the preview asks for 0 uses,
  // which is never more than the 0 remaining.
  const reason = card.remaining ? whyNotUsable(card, uses, context) : '已用完'
  return reason ? refuse(`${cardName(card)}${reason}`) : { card, member }
}

serve(deductCount.getCheckCountCard, ({ mark_code }, context) => {
  const { card, member } = cardToCheckOff(mark_code, 0, context)
  return { ...countShown(card, context), member: member.name }
})

serve(deductCount.timecardcheck, ({ mark_code, deductcount }, context) => {
  const uses = whole(deductcount) || refuse('请填写扣除次数')
  const { card, member } = cardToCheckOff(mark_code, uses, context)
  context.ledger.book({ kind: 'deductCount', member, cards: [{ card: card.id, amount: -uses, note: '凭码核销' }] })
})

/**
 * The card's price is in hundredths, so 9800 goes out as 98.
 */
const timeShown = (card: Card, context: Context): deductDuration.TimeCard => ({
  id: card.id, mtr_goods_name: card.name, mtr_spe_name: card.specification_name, mtr_duration: card.remaining, mtr_end_time: card.ends,
  mtr_selling_price: card.price / 100, mtr_deduct_duration: minutesTimed(card), mtr_owed_duration: card.overtime,
  mrt_start_counting: card.timer_start, mrt_end_counting: card.timer_end, unusable: whyClosed(card, context),
})

serve(deductDuration.getListData, ({ mId }, context) => cardsOf(context.ledger.member(mId).id, 'minute', context).map((card) => timeShown(card, context)))

serve(deductDuration.putnumber, ({ id, mrt_end_counting }, context) => {
  const { db, now } = context
  const card = cardWith('id', whole(id), 'minute', context) ?? refuse('时卡不存在')
  // Stopping skips the checks on the member and the card's dates, so a running session can be
  // ended after the card has expired.
  if (text(mrt_end_counting)) {
    if (!card.timer_start) refuse('该时卡还没有开始计时')
    // A timer_end of 0 means not stopped yet. The condition keeps the first stop when the request
    // comes twice.
    db.sql.run`UPDATE cards SET timer_end = ${now} WHERE id = ${card.id} AND timer_end = 0`
  } else {
    usableMember(context, card.member)
    // A stopped session keeps its times until it is deducted; a new start has to wait for that.
    if (card.timer_end) refuse('上次计时还没有扣时')
    if (!card.remaining) refuse('该时卡的时长已用完')
    const closed = whyClosed(card, context)
    if (closed) refuse(`该时卡${closed}`)
    // Starting again while the timer runs changes nothing, so the first start counts.
    db.sql.run`UPDATE cards SET timer_start = ${now} WHERE id = ${card.id} AND timer_start = 0`
  }
})

serve(deductDuration.addinvoice, ({ mId, deductTimeList, printInvoiceStatus }, context) => {
  const member = usableMember(context, mId)
  // A row stays if it has minutes to deduct, if isDropped holds for it, if something is taken, or
  // if the minutes beyond the card differ from the overtime it already has.
  const uses = usesOf(deductTimeList, member, context)
    .filter(({ row, card, taken, beyond }) => whole(row.mtr_deduct_duration) || isDropped(card, row) || taken || beyond !== card.overtime)
  if (!uses.length) refuse('请填写扣除时间')
  const taken = uses.map((use) => {
    const { card, row, stale, used, beyond } = use
    // Comes first, because the figures for this use rest on a balance that has changed since.
    if (stale) return changed(stale)
    // Unless other cards give what was used.
    const closed = !isDropped(card, row) && beyond === used && whyClosed(card, context)
    return closed ? cardName(card) + closed : takeMinutes(use, context)
  })
  return useUp('deductDuration', member, taken, { print: printInvoiceStatus, context })
})
