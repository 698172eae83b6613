/*
 * Lets one member pay from another's balance and points, within limits set on the link between
 * their cards. Requests bind two members, change the limits or end the link; the checkout asks
 * through whoLends what is still to be had. That is the limit less what the payments of the
 * current period add up to, so no running count is stored. Ending a link changes its status and
 * keeps the record, and just the links in AGREED lend anything.
 */
import { formatAmount } from '#shared/amount.ts'
import type { Id } from '#store/operation.ts'
import * as zfk from '#store/zfk.ts'
import { memberCard } from '../../checkout/customers.ts'
import { whoLends } from '../../checkout/mainCards.ts'
import { conditionsOf, since, until } from '../../http/filters.ts'
import { moveState, plainRecords } from '../../http/plainRecords.ts'
import { serve } from '../../http/serve.ts'
import type { Database } from '../../kit/database.ts'
import { ids, text, whole } from '../../kit/input.ts'
import { pageOfRows } from '../../kit/lists.ts'
import { recordsOf } from '../../kit/records.ts'
import { refuse } from '../../kit/refuse.ts'
import { startOfPeriod } from '../../kit/times.ts'
import { nameOfKind } from '../../ledger/kinds.ts'
import { isCustomer } from '../bills/bills.ts'
import { findMember, whenErased } from '../members/members.ts'
import { isFound } from '../members/memberSearch.ts'

declare module '../../kit/records.ts' {
  interface Kinds {
    cardLink: zfk.CardLink
  }
}

// A member with a sub card may pay with what the owner of the main card has.

const [AGREED, ENDED] = [2, 4]

/**
 * These are the values of a new link and also the list of fields that a request may set. A field
 * added here can be changed from outside at once.
 */
const shared = {
  zml_is_share_balance: 1, zml_limit_balance_time: 1, zml_balance_amount: '', zml_is_share_integral: 1, zml_limit_integral_time: 1, zml_integral_amount: '',
  zml_is_share_count: 1, zml_is_share_timing: 1, zml_is_share_coupon: 1,
}

const links = plainRecords({
  kind: 'cardLink',
  blank: { zml_status: AGREED, ...shared },
  numbers: ['zml_balance_amount', 'zml_integral_amount'],
  wrong,
  // Both members are taken to exist, which holds because erasing either of them deletes the link.
  show: ({ zml_member_id, zml_son_member_id }, { db }) => {
    const [main, son] = [zml_member_id, zml_son_member_id].map((id) => findMember(db, { id })!)
    return { mem_memberCardNum: main!.card ?? '', mem_memberName: main!.called, sonCardNum: son!.card ?? '', sonName: son!.called }
  },
})

/**
 * Gives the reason against saving, or false. Statuses above AGREED are final. Of the modes, -1
 * lends nothing, 1 lends without limit, and 2 needs both an amount and a period from 1 to 5.
 */
function wrong(link: zfk.CardLink) {
  if (Number(link.zml_status) > AGREED) return '该关联已解绑或被拒绝，不能修改'
  const isVague = (account: 'balance' | 'integral') => {
    const { mode, period, amount } = zfk.shareOf(link, account)
    return ![-1, 1, 2].includes(mode) || (mode === 2 && !(text(amount) && [1, 2, 3, 4, 5].includes(period)))
  }
  return (isVague('balance') || isVague('integral')) && '请填写共享的额度和日期限制'
}

const ofMember = (field: 'zml_member_id' | 'zml_son_member_id') => (wanted: unknown, column: (name: typeof field) => string) => isFound(column(field), wanted)

serve(zfk.getListData, (query, context) =>
  links.page(query, { memberInfo: ofMember('zml_member_id'), sonMemberInfo: ofMember('zml_son_member_id') }, context))

serve(zfk.getItemData, (payload, context) => {
  const link = links.read(payload, context)
  const card = (id: Id) => memberCard(context.db, findMember(context.db, { id })!, context.now)
  return { ...link, member: card(link.zml_member_id), sonMember: card(link.zml_son_member_id) }
})

serve(zfk.setData, ({ id, zml_member_id, zml_son_member_id, ...sent }, context) => {
  const { db, ledger } = context
  // Fields outside shared are dropped, so a zml_status sent along can't bring an ended link back
  // or end a running one.
  const rule = Object.fromEntries(Object.entries(sent).filter(([field]) => field in shared))
  // A change keeps the two members as they are; other members need a new link.
  if (whole(id)) return void links.save({ id, ...rule }, context)
  const [main, son] = [ledger.member(zml_member_id), ledger.member(zml_son_member_id)]
  if (main.id === son.id) refuse('主卡与副卡相同')
  // One agreed link per sub card is what linkOf relies on when it takes the first it finds. The
  // same member may still be the main card of several others.
  const other = linkOf(db, son.id)
  if (other) refuse(`${son.name}已是${ledger.member(other.zml_member_id).name}的副卡，请先解绑`)
  links.save({ ...rule, zml_member_id: main.id, zml_son_member_id: son.id }, context)
})

serve(zfk.delAll, (payload, context) => {
  // A link that has already ended is not in the from list, so ending it twice is refused.
  for (const id of ids(payload)) moveState('cardLink', id, 'zml_status', { from: [1, AGREED], to: ENDED }, context)
})

whenErased((member, { sql }) => void sql.run`DELETE FROM records WHERE kind = 'cardLink' AND ${member} IN (data ->> 'zml_member_id', data ->> 'zml_son_member_id')`)

/** The one link by which a member may pay with another's card. */
const linkOf = (db: Database, son: number) => recordsOf(db, 'cardLink', 0, { zml_son_member_id: son, zml_status: AGREED })[0]

whoLends(({ id: son }, { db, now }) => {
  const link = linkOf(db, son)
  // Without an agreed link there is no lender, and the member pays with her own means alone.
  if (!link) return
  const main = Number(link.zml_member_id)
  const lent = (account: 'balance' | 'integral') => {
    const { mode, period, amount } = zfk.shareOf(link, account)
    // Infinity stands for no limit of the link; it says nothing about how much the main card
    // holds. Below, a limit of 50 with 30 used gives 20, and one lowered to 10 after that gives 0
    // instead of -20.
    if (mode !== 2) return mode === 1 ? Infinity : 0
    // A link counts its periods from 1.
    return formatAmount(Math.max(Number(amount) - usedOf(db, { main, son, since: startOfPeriod(now, period + 1) })[account], 0))
  }
  return { from: main, money: lent('balance'), points: lent('integral') }
})

/** What she has taken, whichever link allowed it. */
const usedOf = ({ sql }: Database, { main, son, since }: { main: number; son: number; since: number }) =>
  sql.get`SELECT total(iif(method = 'rechargePay', amount, 0)) / 100 balance, total(points) / 100 integral
    FROM payments JOIN bills ON id = document WHERE payer = ${main} AND member = ${son} AND at >= ${since} AND state <> 3` as { balance: number; integral: number }

serve(zfk.getRecordListData, (query, context) => {
  const filters = {
    memberInfo: (wanted: unknown) => isFound('payer', wanted), sonMemberInfo: isCustomer,
    startTime: since('bills.at'), endTime: until('bills.at'),
  }
  // Grouping by bill makes one row of a bill paid with both balance and points. total yields a
  // floating number, so 2650 becomes 26.5 and loses nothing in the division. Cancelled bills stay
  // in this list with a mark, though usedOf no longer counts them.
  const { rows, page } = pageOfRows(context.db, {
    columns: `bills.*, main.card main_card, main.called main_name, total(iif(method = 'rechargePay', amount, 0)) / 100 balance, total(payments.points) / 100 integral`,
    from: 'payments JOIN bills ON bills.id = document JOIN members main ON main.id = payer', group: 'bills.id', order: 'bills.at DESC, bills.id DESC',
  }, [['payer IS NOT NULL'], ...conditionsOf(query, filters, context)], query)
  return {
    list: rows.map((row) => ({
      zcl_invoice_code: row.code, zcl_balance_amount: row.balance, zcl_integral_amount: row.integral,
      zcl_operating_behavior: nameOfKind(row.kind) + (row.state === 3 ? '（已撤单）' : ''),
      mem_memberCardNum: row.main_card ?? '', mem_memberName: row.main_name, sonCardNum: row.card, sonName: row.name, created_at: row.at,
    })),
    page,
  }
})
