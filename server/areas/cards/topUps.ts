import { formatAmount } from '#shared/amount.ts'
import type { CountLine } from '#store/addCount.ts'
import type { TimeLine } from '#store/addDuration.ts'
import { customersCart, idsOf, rowsToPay, type CartRow } from '../../checkout/carts.ts'
import type { Sold } from '../../checkout/scenes.ts'
import type { Context } from '../../http/serve.ts'
import { text, whole } from '../../kit/input.ts'
import type { Fields } from '../../kit/records.ts'
import { refuse } from '../../kit/refuse.ts'
import { totalOf } from '../../ledger/amounts.ts'
import type { NewUses } from '../../ledger/booking.ts'
import type { LedgerMember } from '../../ledger/ledger.ts'
import { articleOf, type Article } from '../goods/articles.ts'
import { endOf } from './validity.ts'

/** Uses or minutes in the cart. */
export interface TopUp {
  goods: number
  specification: number
  amount: number
  /** Valid for ever (1), for a number of periods of a kind (2), or until a moment that stands in the place of the kind (3). */
  validity: [kind: number, number: number, period: number]
  limit?: { period: number; count: number }
  /** How the minutes were worked out; only the page needs it. */
  calculator?: Pick<TimeLine, 'rtb_duration_type' | 'rtb_time_compute_model' | 'rtb_time_compute_number'>
}

export interface PricedTopUp extends TopUp {
  id: number
  article: Article
  total: number
}

export function priceTopUps(rows: CartRow<TopUp>[], { db }: Context): PricedTopUp[] {
  return rows.flatMap(({ id, data }) => {
    const article = articleOf(db, data.goods, data.specification)
    return article ? [{ ...data, id, article, total: formatAmount(article.price * data.amount) }] : []
  })
}

export function countWanted(line: CountLine): TopUp {
  const period = whole(line.mrc_limitTime) || 1
  return {
    goods: whole(line.goods_id), specification: whole(line.spe_id), amount: whole(line.mrc_count),
    validity: [whole(line.mrc_expiryTimeType) || 1, whole(line.mrc_timeRuleOne), whole(line.mrc_timeRuleTwo)],
    limit: { period, count: period === 1 ? 0 : whole(line.mrc_limitCount) },
  }
}

export const countShown = ({ id, article, amount, total, limit, validity: [kind, number, period] }: PricedTopUp, member: number): CountLine => ({
  id, recharge_type: 1, member_id: member,
  goods_id: article.goods, mrc_goodsName: article.name, spe_id: article.specification, mrc_speName: article.specificationName,
  mrc_count: amount, mrc_price: article.price, mrc_totalPrice: total,
  mrc_limitTime: String(limit!.period), mrc_limitCount: limit!.count,
  mrc_expiryTimeType: String(kind), mrc_timeRuleOne: String(number), mrc_timeRuleTwo: String(period),
})

export const timeWanted = (line: TimeLine): TopUp => ({
  goods: whole(line.rtb_goods_id), specification: whole(line.rtb_spe_id), amount: whole(line.rtb_duration_total),
  validity: [whole(line.rtb_expiry_time_type) || 1, whole(line.rtb_time_rule_start), whole(line.rtb_time_rule_end)],
  calculator: {
    rtb_duration_type: text(line.rtb_duration_type, 10) || '1',
    rtb_time_compute_model: text(line.rtb_time_compute_model, 10), rtb_time_compute_number: text(line.rtb_time_compute_number, 20),
  },
})

export const timeShown = ({ id, article, amount, total, calculator, validity: [kind, start, end] }: PricedTopUp, member: number): TimeLine => ({
  id, rtb_recharge_type: 1, rtb_member_id: member,
  rtb_goods_id: article.goods, rtb_goods_name: article.name, rtb_spe_id: article.specification, rtb_spe_name: article.specificationName,
  rtb_duration_total: amount, rtb_selling_price: article.price, rtb_subtotal_price: total, ...calculator!,
  rtb_expiry_time_type: String(kind), rtb_time_rule_start: String(start), rtb_time_rule_end: String(end),
})

export function checkAmount(unit: 'count' | 'minute', name: string, amount: number, limit?: TopUp['limit']) {
  if (!amount) refuse(`请填写${name}的${unit === 'count' ? '次数' : '时长'}`)
  if (limit && limit.period !== 1 && !limit.count) refuse(`请填写${name}的限制次数`)
}

/** What the member gets for a line. */
function cardOf(unit: 'count' | 'minute', { article, amount, validity, limit, total }: PricedTopUp, now: number): NewUses {
  const { goods, specification, name, specificationName, price } = article
  checkAmount(unit, name, amount, limit)
  const ends = endOf(...validity, now)
  if (ends <= now) refuse(`${name}的有效期已过，请重新选择`)
  return { unit, goods, specification, name, specificationName, amount, price, ends, limit, paid: total }
}

export const topUpSale = (scene: string, unit: 'count' | 'minute') => ({ goodsData }: Fields, context: Context, member?: LedgerMember): Sold => {
  const rows = rowsToPay<TopUp>(customersCart(scene, member!.id, context), goodsData, context)
  const priced = priceTopUps(rows, context)
  return {
    due: totalOf(priced),
    cards: priced.map((row) => cardOf(unit, row, context.now)),
    rows: idsOf(rows),
  }
}
