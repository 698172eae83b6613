/*
 * Lists the credited parts of recharge gifts, page by page. `postingsOf` finds the bills that
 * credited something, and `shown` adds the figures of the whole gift to each of them from the
 * instalments of its recharge.
 */
import type { Paged } from '#store/operation.ts'
import type { getList, Instalment } from '#store/rechargePackages.ts'
import type { Context } from '../../http/serve.ts'
import type { Database, Row } from '../../kit/database.ts'
import { text } from '../../kit/input.ts'
import { pageOfRows } from '../../kit/lists.ts'

/**
 * A later posting points to its recharge by `origin`; the recharge has none and is joined to
 * itself.
 */
const postings = {
  columns: 'posting.id, posting.code, posting.at, recharge.id recharge, recharge.code rechargeCode, recharge.member, recharge.card, recharge.name',
  from: 'bills posting JOIN bills recharge ON recharge.id = coalesce(posting.origin, posting.id)',
  order: 'posting.id DESC',
}

/** The parts of gifts that were credited in this store, each with the recharge that gave it. */
export function postingsOf({ receiptNum, cardNum, ...query }: Parameters<typeof getList>[0], { db, store }: Context): Paged<Instalment> {
  const number = text(receiptNum, 50)
  const card = text(cardNum, 50)
  // The receipt number may be part of either bill's code, while the card must match in full. An
  // empty search adds no condition of its own.
  const { rows, page } = pageOfRows(db, postings, [
    ['posting.id IN (SELECT credited FROM instalments)'],
    ['posting.state = 1 AND posting.store = ?', store],
    number && ['(instr(upper(posting.code), upper(?)) OR instr(upper(recharge.code), upper(?)))', number, number],
    card && ['recharge.card = ?', card],
  ], query)
  return { list: rows.map((row) => shown(row, db)), page }
}

function shown({ id, code, at, recharge, rechargeCode, member, card, name }: Row, { sql }: Database): Instalment {
  // One row for each account: `gift` adds up all parts, credited or not, while `now` and `number`
  // look at this posting alone. For 20 in three parts, the second posting has gift 2000, total 3,
  // now 667 and number 2.
  const parts = new Map(sql.all`SELECT account, sum(amount) gift, max(total) total, sum(iif(credited = ${id}, amount, 0)) now, max(iif(credited = ${id}, number, 0)) number
    FROM instalments WHERE bill = ${recharge} GROUP BY account`.map((row) => [row.account, row]))
  // An account the gift doesn't touch has no row and counts as 0.
  const figure = (account: 'money' | 'points', field: string) => Number(parts.get(account)?.[field] ?? 0)
  return {
    invoice_code: rechargeCode,
    member: member && { id: member, mem_memberCardNum: card, mem_memberName: name },
    rpd_give_money: figure('money', 'gift') / 100,
    rpd_give_money_period: figure('money', 'total'),
    rpd_give_points: figure('points', 'gift') / 100,
    rpd_give_points_period: figure('points', 'total'),
    rpr_invoice_code: code,
    rpr_give_money: figure('money', 'now') / 100,
    rpr_give_money_period: figure('money', 'number'),
    rpr_give_points: figure('points', 'now') / 100,
    rpr_give_points_period: figure('points', 'number'),
    addTime: at,
  }
}
