/*
 * Lists what staff have earned: rewards for cards, bills with what they brought, and label
 * earnings as totals and one by one. `earnedBy` turns a staff member, and for the first two lists
 * a settled period, into SQL conditions; the handlers add their filters, page through `earnings`
 * joined with members or bills, and rename the columns for the client.
 */
import * as reward from '#store/reward.ts'
import { conditionsOf, since, until } from '../../http/filters.ts'
import { serve, type Context } from '../../http/serve.ts'
import type { Row } from '../../kit/database.ts'
import { whole } from '../../kit/input.ts'
import { pageOfRows, type Condition } from '../../kit/lists.ts'
import { yuan } from '../../ledger/amounts.ts'
import { nameOfKind } from '../../ledger/kinds.ts'
import { isFound } from '../members/memberSearch.ts'
import type { LabelEarning } from './earning.ts'
import { settlementOf } from './settlements.ts'
import { staff } from './staff.ts'

/** What a staff member of this store has earned, in all or in one settled period. */
function earnedBy({ user_id, startTime, endTime }: { user_id: unknown; startTime?: unknown; endTime?: unknown }, context: Context) {
  const earner = staff.find(user_id, context).id
  const [start, end] = [whole(startTime), whole(endTime)]
  // The start has to match exactly, while the settlement may end later than asked.
  const settlement = start || end ? settlementOf(earner, start, end, context) : undefined
  // If no settlement matches, id 0 gives an empty list instead of everything. Without a period,
  // open (1) and settled (2) earnings count, and void ones (-1) don't.
  const conditions: Condition[] = start || end ? [['settlement = ?', settlement?.id ?? 0]] : [['earner = ?', earner], ['earnings.state > 0']]
  return { settlement, conditions }
}

serve(reward.openCardRecord, (query, context) => {
  const { settlement, conditions } = earnedBy(query, context)
  // The inner join leaves out a card reward that has no member.
  const { rows, page } = pageOfRows(context.db, { columns: 'members.*, amount, at', from: 'earnings JOIN members ON members.id = member', order: 'earnings.id DESC' }, [
    [`scheme = 'card'`], ...conditions, isFound('member', query.member),
  ], query)
  return {
    list: rows.map(({ card, called, phone, amount, at }: Row) => ({
      omr_member_card_num: card ?? '', omr_member_name: called, omr_member_mobile: phone ?? '', omr_amount: yuan(amount), created_at: at,
    })),
    page,
    settlement,
  }
})

serve(reward.consumRecord, (query, context) => {
  const { settlement, conditions } = earnedBy(query, context)
  // A bill can give several earnings, one for what was paid and more for its labelled lines.
  // Grouping by bill adds them up: 4 and 10 show as 14.
  const { rows, page } = pageOfRows(context.db, {
    columns: 'bills.*, sum(amount) earned', from: 'earnings JOIN bills ON bills.id = document', group: 'document', order: 'bills.at DESC, document DESC',
  }, [
    [`scheme IN ('consume', 'label')`], ...conditions,
    ...conditionsOf({ kind: query.consumeTypeData, code: query.searchSerm, who: query.memberText }, { kind: 'bills.kind', code: ['code'], who: ['card', 'name'] }, context),
  ], query)
  return {
    list: rows.map(({ code, kind, name, card, earned, due, real, at }: Row) => ({
      sc_invoiceCode: code, rcr_consume_type_name: nameOfKind(kind), rcr_member_name: name, rcr_member_card_num: card,
      rcr_amount: yuan(earned), rcr_handle_amount: yuan(due), sc_realMoneyCount: yuan(real), created_at: at,
    })),
    page,
    settlement,
  }
})

serve(reward.getUserLabelList, (query, context) => {
  const { list, page } = staff.page(query, { name: ['pru_name', 'pru_telephone'], position_id: 'position_id' }, context)
  return { page, list: list.map(({ id, pru_name, pru_telephone, position }) => ({ id, prr_reward_user_name: pru_name, pru_telephone, position, ...labelTotals(id, context) })) }
})

function labelTotals(earner: number, { db }: Context) {
  // Open earnings have no settlement, so an inner join would lose them. `last` looks at all
  // schemes, which gives a time to somebody who never earned by a label.
  const { open, settled, last } = db.sql.get`SELECT total(iif(scheme = 'label' AND state = 1, amount, 0)) open, total(iif(scheme = 'label' AND state = 2, amount, 0)) settled,
    max(records.created) last FROM earnings LEFT JOIN records ON records.id = settlement WHERE earner = ${earner}`!
  // Without earnings `total` gives 0, and `max` gives NULL, which `Number` turns into 0.
  return { prr_open_card_reward_amount: yuan(Number(open) + Number(settled)), notSettleAmount: yuan(open), alreadyAmount: yuan(settled), lastSettleTime: Number(last) }
}

// Here the period is a plain filter on the time of the earning and needs no settlement; `earnedBy`
// gets only the user.
serve(reward.getUserLabelRecord, ({ userId, startTime, endTime, name, ...query }, context) => {
  const { rows, page } = pageOfRows(context.db, { columns: 'earnings.*, code', from: 'earnings JOIN bills ON bills.id = document', order: 'earnings.id DESC' }, [
    [`scheme = 'label'`], ...earnedBy({ user_id: userId }, context).conditions,
    ...conditionsOf({ startTime, endTime, name }, { startTime: since('earnings.at'), endTime: until('earnings.at'), name: [`earnings.data ->> 'name'`] }, context),
  ], query)
  return {
    list: rows.map(({ code, amount, at, data }: Row) => {
      // This copy was stored with the earning, so a label that is renamed or repriced later
      // doesn't change the row.
      const sold: LabelEarning = JSON.parse(data)
      // `rate` is an amount in mode 1 and a percentage otherwise, so it fills one of two fields
      // and leaves the other blank.
      return {
        invoice: { sc_invoiceCode: code }, rlr_goods_name: sold.name, rlr_goods_selling_price: sold.price, rlr_quantity: sold.quantity,
        rlr_label_name: sold.label, rlr_label_mode: sold.mode, rlr_label_single_price: sold.mode === 1 ? sold.rate : '', rlr_label_proportion: sold.mode === 1 ? '' : sold.rate,
        rlr_label_total_price: yuan(amount), created_at: at,
      }
    }),
    page,
  }
})
