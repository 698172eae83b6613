/*
 * Serves two lists of issued coupons, and looks up or checks off a single one by its code. Both
 * lists page through held_coupons newest first, and each row gets its page form from show. Looking
 * up and checking off both begin with codeToCheck, so what refuses a code there refuses it for
 * both. Checking off then also refuses coupons meant for the checkout, and books the rest in the
 * ledger.
 */
import { formatAmount } from '#shared/amount.ts'
import { isForCheckout } from '#shared/settlement.ts'
import type { Id, Operation, Paged } from '#store/operation.ts'
import * as qvCoupon from '#store/qvCoupon.ts'
import { memberCard, usableMember } from '../../checkout/customers.ts'
import { purseOf } from '../../checkout/holds.ts'
import { conditionsOf, since, until, type Filter, type Filters } from '../../http/filters.ts'
import { serve, type Context } from '../../http/serve.ts'
import type { Row } from '../../kit/database.ts'
import { list, text, whole, type PageQuery } from '../../kit/input.ts'
import { allOf, pageOfRows } from '../../kit/lists.ts'
import { findRecord } from '../../kit/records.ts'
import { refuse } from '../../kit/refuse.ts'
import { dateTime } from '../../kit/times.ts'
import { isFound } from '../members/memberSearch.ts'
import { heldCoupon } from './coupons.ts'

// Coupons that were given out, each with its code.

const status: Filter<string> = (states, _, { now }) =>
  ['iif(state < 3 AND ends <= ?, 4, state) IN (SELECT value FROM json_each(?))', now, JSON.stringify(list(states).map(whole))]

/**
 * A coupon may have been issued without a member. No holder is found then, and member stays empty
 * instead of becoming a card.
 */
const show = (row: Row, { db, now }: Context): qvCoupon.IssuedCoupon => {
  const holder = db.sql.get`SELECT * FROM members WHERE id = ${row.member}`
  return { ...heldCoupon(db, row, now), member: holder && memberCard(db, holder, now) }
}

const serveCodes = <Query extends PageQuery>(operation: Operation<Query, Paged<qvCoupon.IssuedCoupon>>, filtersFor: (query: Query) => Filters<Query>) =>
  serve(operation, (query, context) => {
    const { rows, page } = pageOfRows(context.db, { from: 'held_coupons', order: 'created DESC, id DESC' }, conditionsOf(query, filtersFor(query), context), query)
    return { list: rows.map((row) => show(row, context)), page }
  })

serveCodes(qvCoupon.getSendLists, () => ({ cardId: 'coupon', status, code: ['code'], couponsType: false }))

serveCodes(qvCoupon.couponCheckList, ({ currentMemberId }) => ({
  status,
  currentMemberId: 'member',
  startTime: since('received'),
  endTime: until('received'),
  // Within the coupons of one member, her phone number tells none apart.
  text: whole(currentMemberId) ? ['code'] : (wanted) => {
    const [ofMember, ...values] = allOf([isFound('member', wanted)])
    // The code's own placeholder stands first in the clause, so the searched text has to lead the
    // values and those of the member search follow.
    return [`(instr(code, ?) OR ${ofMember})`, text(wanted, 50), ...values]
  },
}))

serve(qvCoupon.inquireCoupon, ({ check }, context) => show(codeToCheck(check, context), context))

serve(qvCoupon.couponCheck, ({ check }, context) => {
  const { db, ledger } = context
  const held = codeToCheck(check, context)
  const coupon = findRecord(db, 'coupon', held.coupon) ?? refuse('这张卡券已被删除')
  if (isForCheckout(coupon)) refuse('请在收银时使用')
  // Gives an entry only if the coupon's type is the one asked for. Type 6 with cou_give_integral
  // 50 books one entry of points and an empty list of money; a type that is neither 6 nor 7 books
  // two empty lists and is merely used up.
  const gives = (kind: number, amount: Id) => Number(coupon.cou_type) === kind ? [{ amount: formatAmount(amount), note: coupon.cou_title }] : []
  ledger.book({
    kind: 'couponCheck', member: ledger.member(held.member), usedCoupon: held.id, points: gives(6, coupon.cou_give_integral), money: gives(7, coupon.cou_give_balance),
  })
})

/** The coupon with a code, if its owner can use it now. */
function codeToCheck(check: string, context: Context): Row {
  const { db, now } = context
  const code = text(check, 50) || refuse('请填写卡券核销码')
  // The order of the refusals decides what is said: a used coupon that has also ended is reported
  // as used. The end itself is already too late, while the start is good. The owner must be known
  // before her purse can be asked for.
  const row: Row = db.sql.get`SELECT * FROM held_coupons WHERE code = ${code}` ?? refuse('没有找到这张卡券，请核对核销码')
  if (row.state === 3) refuse(`这张卡券已在${dateTime(row.used)}使用`)
  if (row.ends <= now) refuse(`这张卡券已在${dateTime(row.ends)}过期`)
  if (!row.member) refuse('这张卡券还没有人领取')
  if (row.starts > now) refuse(`这张卡券从${dateTime(row.starts)}起才能使用`)
  if (purseOf(usableMember(context, row.member), context).coupons.includes(row.id)) refuse('这张卡券正在另一台收银机使用')
  return row
}
