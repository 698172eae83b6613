import { formatAmount } from '#shared/amount.ts'
import { otherCosts, type Checkout } from '#shared/checkout.ts'
import { choicesOf, hasOtherTerms, moneyPaid, obstacle, payCodeEntry, recount, Refusal, type Chosen } from '#shared/settlement.ts'
import { ALREADY_PAID, SALE_CHANGED, type PaymentEntry, type PaymentResult, type Settlement, type SettlementRequest, type Snapshot } from '#store/components.ts'
import type { Printable } from '#store/invoice.ts'
import type { Id } from '#store/operation.ts'
import type { Context } from '../http/serve.ts'
import type { Database, Row } from '../kit/database.ts'
import { whenDue } from '../kit/due.ts'
import { records, text, whole } from '../kit/input.ts'
import { picturePath } from '../kit/pictures.ts'
import { refuse, refuseAs, Refusal as Refused } from '../kit/refuse.ts'
import { setting, settingsOf } from '../kit/settings.ts'
import type { Booking, Change, Line } from '../ledger/booking.ts'
import { kinds } from '../ledger/kinds.ts'
import { openLedger } from '../ledger/ledger.ts'
import { piecesIn, takeBilled } from './carts.ts'
import { memberCard, usableMember } from './customers.ts'
import { checkReserved, checkUnbilled, purseOf, type Paying, type Reserved } from './holds.ts'
import { mainCardOf } from './mainCards.ts'
import { byMemberDay, discountRules, memberDayRules, payConfig, staffOf, usableCoupons, type Visit } from './offers.ts'
import { methods, pluginMethods } from './paymentMethods.ts'
import { closeCharge, settledOrder, type PayOrder } from './payOrders.ts'
import { printable } from './receipt.ts'
import { kindOf, sceneOf, type Sold } from './scenes.ts'
import { asFarAsLeft, linesLeft, type Earned } from './shortages.ts'

/** What is to be sold, and how it is to be paid. */
type Asked = Chosen & Pick<Snapshot, 'sc_consumeType' | 'member_id' | 'return_param'>

/** What a snapshot will become when its payment is complete. */
interface Prepared extends Omit<Reserved, 'store'> {
  /** What it was counted from, to be counted again. */
  chosen: Asked
  /** How many pieces of each row. */
  pieces?: (number | null)[]
  /** The newest document until then. */
  newest: number
  /** The part that is charged by the customer's code. */
  payCode?: { key: string; value: number }
}

/** The ways to pay and to save that the server offers for a sale. Unless what is sold is known, it is worked out where a coupon asks for it. */
export function settlementOf(paying: Paying, request: SettlementRequest, lines?: Line[]): Settlement {
  const { db, store, now, ledger } = paying
  const context = { ...paying, sale: whole(request.paidAnew) }
  const scene = text(request.consumeType)
  const { plugin } = sceneOf(scene)
  const id = whole(request.member_id)
  const member = id ? ledger.member(id) : undefined
  const purse = member && purseOf(member, context)
  const visit: Visit = { db, store, now, scene, member, usedElsewhere: purse?.coupons, lines: () => lines ?? soldBy(request, context).lines ?? [] }
  return {
    memberInfo: purse && {
      ...memberCard(db, db.sql.get`SELECT * FROM members WHERE id = ${id}`!, now),
      mem_memberMoneyCount: purse.money, mem_memberPointsCount: purse.points,
    },
    discount_rule_config: discountRules(visit),
    pay_config: payConfig(visit),
    other_settle_config: {
      couponList: usableCoupons(visit),
      userInfoList: staffOf(visit),
      zfkMainInfo: member && mainCardOf(member, context),
      hyryxRuleData: memberDayRules(visit),
    },
    payment: plugin ? pluginMethods : methods.map(({ key, name }) => ({ key, name, channel: '', iconImage: picturePath(db, `pay-${key}.svg`) })),
  }
}

/** What a customer is about to pay for. Whatever is wrong with it, she is told when the sale is prepared. */
function soldBy({ consumeType, member_id, return_param }: SettlementRequest, context: Paying) {
  const scene = sceneOf(consumeType)
  let sold: Partial<Sold> = {}
  try {
    const member = whole(member_id) ? context.ledger.member(member_id) : undefined
    if (member || !scene.needsMember) context.db.rehearse(() => void (sold = scene.sale(return_param ?? {}, context, member, 0)))
  } catch (error) {
    if (!(error instanceof Refused)) throw error
  }
  return sold
}

/** Whoever comes for what a colleague is just charging hears of it before she takes any money. */
export function offerAtTill(request: SettlementRequest, context: Context) {
  const paying = { ...context, sale: whole(request.paidAnew) }
  const { rows = [], once } = soldBy(request, paying)
  checkReserved({ rows, once }, paying)
  return settlementOf(context, request)
}

/** Seconds. A till that was put away may come back with a sale that it has not booked yet. */
const kept = 90 * 86_400

whenDue('snapshots', 'due IS NOT NULL', ({ id }, { sql }) => {
  if (sql.get`SELECT 1 FROM documents WHERE snapshot = ${id}`) sql.run`UPDATE snapshots SET data = '{}', due = NULL WHERE id = ${id}`
  else if (settledOrder({ sql }, id)) sql.run`UPDATE snapshots SET due = NULL WHERE id = ${id}`
  else {
    sql.run`DELETE FROM pay_orders WHERE snapshot = ${id}`
    sql.run`DELETE FROM snapshots WHERE id = ${id}`
  }
})

/** Keeps what the customer is about to pay, once the server has come to the same sum. Paid anew, it stays the same sale, and is charged once. */
export function prepareSale(snapshot: Asked & Pick<Snapshot, 'buffer_id'>, context: Context) {
  const { db, store, now, account, session } = context
  const scene = text(snapshot.sc_consumeType)
  const known = db.sql.get`SELECT id, data FROM snapshots WHERE id = ${whole(snapshot.buffer_id)} AND store = ${store} AND scene = ${scene}`
  const sale = Number(known?.id ?? 0)
  const bill = billOf(sale, db)
  if (bill || settledOrder(db, sale)) refusePaid(bill)
  if (known) checkUnbilled(JSON.parse(String(known.data)), db)
  const data = JSON.stringify(prepare(snapshot, { ...context, sale }))
  closeCharge(db, sale)
  if (sale) db.sql.run`UPDATE snapshots SET account = ${account.id}, session = ${session}, data = ${data}, at = ${now}, due = ${now + kept} WHERE id = ${sale}`
  const id = sale || db.sql.run`INSERT INTO snapshots (store, account, session, scene, data, at, due)
    VALUES (${store}, ${account.id}, ${session}, ${scene}, ${data}, ${now}, ${now + kept})`.lastInsertRowid
  return { id: Number(id) }
}

const billOf = (sale: number, { sql }: Database) => sql.get`SELECT id, code FROM documents WHERE snapshot = ${sale}`

const refusePaid = (bill?: Row) => refuse(`顾客已经付款${bill ? `，单据${bill.code}已生成` : ''}`, ALREADY_PAID)

function prepare(snapshot: Asked, context: Paying): Prepared {
  const { db, store, ledger } = context
  const name = text(snapshot.sc_consumeType)
  const scene = sceneOf(name)
  const memberId = whole(snapshot.member_id)
  const member = memberId ? usableMember(context, memberId) : undefined
  if (scene.needsMember && !member) refuse('请先读取会员')

  const asked = formatAmount(snapshot.sc_handleMoneyCount)
  const wanted = snapshot.return_param ?? {}
  const { rows = [], once, pointRatio = 0, ...sale } = soldAsShown(() => scene.sale(wanted, context, member, asked))
  const [shown, also] = [otherCosts(wanted), { money: 0, points: 0, ...sale.also }]
  if (sale.due !== asked || asked < 0 || shown.money !== also.money || shown.points !== also.points) refuse('应付金额已变化，请重新结账', SALE_CHANGED)
  checkReserved({ rows, once }, context)
  const checkout = countAgain(snapshot, asked, context, sale.lines)

  const kind = sale.kind ?? kindOf(name, scene)
  const booking: Booking = {
    ...reductionsOf(checkout), ...sale, kind, member,
    data: { ...sale.data, rule: checkout.discountRule && checkout.discountRule.ic_name, day: checkout.hyryxDiscountValue || undefined },
  }
  if (member) {
    booking.points = [...listOf(sale.points), ...pointsFor(checkout, pointRatio)]
    if (kinds[kind].consumption) booking.growth = growthFor(checkout, formatAmount(setting(db, store, 'member_level_growRate')))
  }
  // Whatever the books would refuse is refused now, before the customer pays; but guests pay for what they have eaten, whatever the shelf holds.
  db.rehearse(() => ledger.book({ ...booking, lines: linesLeft(booking, context).lines }))
  const payCode = payCodeEntry(checkout)
  const newest = Number(db.sql.get`SELECT max(id) id FROM documents`!.id)
  const { sc_consumeType, member_id, return_param } = snapshot
  return { chosen: { sc_consumeType, member_id, return_param, ...choicesOf(snapshot) }, booking, rows, pieces: piecesIn(rows, db), once, newest, payCode: payCode && { key: payCode.key, value: payCode.value } }
}

/** What is wrong with the goods themselves can be put right on the page only, not at the checkout. */
const soldAsShown = <Sale>(read: () => Sale) => refuseAs(SALE_CHANGED, read)

/** Looks again whether everything is still there: a code is charged next, and is held as long as that. */
export function prepareAgain(sale: number, context: Context) {
  const { data } = context.db.sql.get`SELECT data FROM snapshots WHERE id = ${sale}`!
  prepareSale({ ...(JSON.parse(String(data)) as Prepared).chosen, buffer_id: sale }, context)
}

function countAgain(snapshot: Asked, due: number, context: Paying, lines: Line[] = []) {
  const nowPaymentMethod = records<PaymentEntry>(snapshot.nowPaymentMethod)
  const { member_id, sc_consumeType: consumeType, return_param } = snapshot
  const sale = { scene: consumeType, amount: due, member: member_id, payload: return_param }
  const settlement = settlementOf(context, { member_id, consumeType, return_param, paidAnew: context.sale }, lines)
  const units = settingsOf(context.db, context.store, 'consume_base')
  const kind = sceneOf(consumeType).plugin ? 'plugin' : 'cashier'
  try {
    const checkout = recount({ ...snapshot, nowPaymentMethod }, sale, settlement, units, kind)
    if (Number(snapshot.useCouponId) && !checkout.selectCoupon) refuse('优惠券已使用或已过期，或正在另一台收银机使用')
    // She may have spent them at another till.
    if (formatAmount(snapshot.useDiscountPoint) > checkout.totalAvailableAmount) refuse('积分支付超出可用金额')
    if (hasOtherTerms(snapshot, checkout)) refuse('优惠规则已变化，请重新选择')
    if (Number(snapshot.personnel_id) && !checkout.personnel_id) refuse('所选员工已停用或不参与该业务的绩效，请重新选择')
    const problem = obstacle(checkout) ?? (checkout.sc_change_amount < 0 ? '实收现金不足' : undefined)
    return problem ? refuse(problem) : checkout
  } catch (error) {
    if (error instanceof Refusal) refuse(error.message)
    throw error
  }
}

function reductionsOf(checkout: Checkout): Partial<Booking> {
  const lent = { rechargePay: checkout.zfkUseMainBalanceStatus, pointPay: checkout.zfkUseMainIntegralStatus }
  // None, when it has stopped lending: then it pays nothing.
  const mainCard = Number(checkout.zfkMainInfo.id)
  return {
    ruleDiscount: checkout.sc_rulePaymentCount,
    couponDiscount: checkout.sc_couponPaymentCount,
    dayDiscount: checkout.hyryxPaymentCount,
    rounding: checkout.sc_rounding_amount,
    cashReceived: checkout.sc_real_payment_cash,
    cashReturned: checkout.sc_change_amount,
    usedCoupon: Number(checkout.useCouponId) || undefined,
    staff: whole(checkout.personnel_id),
    note: text(checkout.sc_note, 500),
    payments: checkout.nowPaymentMethod.map(({ key, value }) => ({
      key, value, ...(key === 'pointPay' && { points: checkout.useDiscountPoint }), ...(mainCard && lent[key as keyof typeof lent] && { from: mainCard }),
    })),
  }
}

const pointsFor = (checkout: Checkout, ownRatio: number): Earned[] => [
  { amount: formatAmount(checkout.consumeGivePoint + moneyPaid(checkout) * ownRatio), note: '消费赠送', earnedBy: 'money' },
  { amount: checkout.useMoneyGivePoint, note: '储值支付赠送', earnedBy: 'balance' },
  { amount: checkout.ruleGiveIntegral, note: '商家优惠赠送', earnedBy: 'all' },
  { amount: checkout.hyryxGiveIntegral, note: byMemberDay, earnedBy: 'all' },
]

const growthFor = (checkout: Checkout, rate: number): Earned[] => [{ amount: checkout.sc_realMoneyCount * rate, earnedBy: 'all' }]

const listOf = (changes: number | Change[] = []) => typeof changes === 'number' ? [{ amount: changes }] : changes

/** A request that comes late finds that the cashier has given the sale up, and the money back. */
export function saleWith(id: number, { db, store }: Context) {
  const sale = db.sql.get`SELECT account, scene, data, at FROM snapshots WHERE id = ${id} AND store = ${store}` ?? refuse('结账信息不存在，请重新结账')
  return sale.at ? sale : refuse('这笔收款已放弃，请重新结账')
}

/** A sale that the server has prepared for this store and that is paid, or has been promised to be. */
export function paidSale(context: Context, result: Partial<PaymentResult>, scene: string) {
  const { db } = context
  const id = whole(result.buffer_id)
  const row = saleWith(id, context)
  if (row.scene !== scene) refuse('结账信息不存在，请重新结账')
  const { chosen = {} as Asked, booking, rows, pieces = [], newest, payCode }: Prepared = JSON.parse(String(row.data))
  const bill = billOf(id, db)
  if (payCode && !bill) {
    const order = settledOrder(db, id) ?? refuse('付款尚未完成，请稍后再试')
    booking.payments = booking.payments!.map((payment) => payment.key === payCode.key ? { ...payment, key: order.method, order: order.code } : payment)
    booking.unpaid = order.state === 'promised'
  }
  return { cashier: Number(row.account), wanted: chosen.return_param, rows, pieces, newest, booking: { ...booking, snapshot: id }, print: chosen.printInvoiceStatus, billed: bill && Number(bill.id) }
}

/** Makes the bill of a paid snapshot. However often it is asked for, there is one bill and one receipt. */
export function bookSale(context: Context, result: Partial<PaymentResult>, scene: string): Printable {
  const sale = paidSale(context, result, scene)
  const bill = sale.billed || makeBill(sale, scene, context)
  return sale.print ? printable(context, bill) : {}
}

/** It bears the name of who has taken the payment, whoever is at the till when the customer confirms. */
function makeBill({ cashier, wanted, rows, pieces, newest, booking }: ReturnType<typeof paidSale>, scene: string, context: Context) {
  checkUnbilled({ rows, newest }, context.db)
  const { id } = openLedger(context.db, { ...context, account: { id: cashier } }).book(asFarAsLeft(booking, context))
  takeBilled(rows, pieces, context.db)
  context.db.attempt(() => sceneOf(scene).booked?.(wanted, context, booking.data ?? {}, id))
  return id
}

/** Makes the bill as soon as the code is paid, whatever becomes of the till. Should that fail, the payment stands, and the till asks for the bill. */
export function bookCharged({ snapshot, state }: PayOrder, context: Context) {
  const scene = String(context.db.sql.get`SELECT scene FROM snapshots WHERE id = ${snapshot}`!.scene)
  if (state === 'pending' || sceneOf(scene).opensCard) return
  context.db.attempt(() => {
    const sale = paidSale(context, { buffer_id: snapshot }, scene)
    if (!sale.billed) makeBill(sale, scene, context)
  })
  return billOf(snapshot, context.db)?.id as number | undefined
}

/** The cashier gives a sale up: nobody can pay for it any more, and what it would have taken is free. */
export function giveUp({ buffer_id, isKnown }: { buffer_id: Id; isKnown?: boolean }, { db, store }: Context) {
  const sale = whole(buffer_id)
  if (!db.sql.run`UPDATE snapshots SET at = 0 WHERE id = ${sale} AND store = ${store}`.changes) return
  const bill = billOf(sale, db)
  if (bill || (!isKnown && settledOrder(db, sale))) refusePaid(bill)
  closeCharge(db, sale)
}
