/*
 * Turns the filters of bill lists into SQL conditions, and rows of bills into the objects that are
 * sent to the pages. A condition is an SQL fragment followed by its values, and a filter that was
 * not given leaves a false, empty or zero entry instead. shownBill makes the short form for lists;
 * wholeBill spreads that same form and adds lines, returns, card changes, account changes and
 * coupons, read for the one bill. Nothing here writes to the database, and amounts in the bill
 * pass through yuan() on their way out.
 */
import { paymentMethods } from '#shared/paymentMethods.ts'
import { payStatusData, returnStatusData, type Bill, type BillFilter, type ReturnedLine, type SoldLine } from '#store/invoice.ts'
import type { Database, Row } from '../../kit/database.ts'
import { text, whole } from '../../kit/input.ts'
import { anyOf, lower, type Condition } from '../../kit/lists.ts'
import { yuan } from '../../ledger/amounts.ts'
import { nameOfKind } from '../../ledger/kinds.ts'
import { heldCoupon } from '../coupons/coupons.ts'
import { isFound } from '../members/memberSearch.ts'
import { balanceChange, cardChanges, countChange, pointsChange, timeChange } from './statements.ts'

/** Finds the bills of a member, and those that show the text as her card or name: she may have others since, or be deleted. */
export function isCustomer(sought: unknown): Condition {
  // instr() compares case exactly, so both sides are lowered: the text here, the columns within
  // the condition.
  const wanted = lower(text(sought, 50))
  // An empty text must give no condition, since instr() finds an empty string in whatever is
  // there. The line break between card and name keeps a match from running over the border: card
  // 12 with name 3a is not found by 123.
  return wanted !== '' && anyOf([isFound('bills.member', wanted), ['instr(lower(bills.card || char(10) || bills.name), ?)', wanted]])
}

/**
 * What the lists of bills and of changes are filtered by. A member's own lists show what she did in all stores, the others
 * what happened in this one; the table is the one that says where, when and for whom.
 */
export function billConditions(filter: Partial<BillFilter>, store: number, table: 'bills' | 'changes'): Condition[] {
  const { member_id, memberText, userId, searchSerm, consumePayType, payStatus, created_at, updated_at } = filter
  const member = whole(member_id)
  const operator = whole(userId)
  // These two fields carry the first and the last moment of the wanted period, both included; in a
  // filter they say nothing of creation or update.
  const [from, until] = [whole(created_at), whole(updated_at)]
  const number = text(searchSerm, 50)
  // A name that no payment method has leaves this undefined, and the list is then not narrowed by
  // payment.
  const way = paymentMethods.find(({ listName }) => listName === text(consumePayType, 50))
  const state = whole(payStatus)
  /** Changes are found by what is known of their bill. */
  const ofBill = (condition: string) => table === 'bills' ? condition : `changes.bill IN (SELECT id FROM bills WHERE ${condition})`
  // The fragment is parted from its values because ofBill has to wrap the fragment alone. Without
  // a customer isCustomer gives false, which cannot be destructured, hence the empty array.
  const [customer, ...named] = isCustomer(memberText) || []
  // The first entry is always a condition: a member's number takes the place of the store, it does
  // not add to it. For changes the customer is sought in two ways, through the bill and through
  // the member of the change, so a change without a bill can be found as well. The values stand in
  // the order of the question marks in their fragment.
  return [
    member ? [`${table}.member = ?`, member] : [`${table}.store = ?`, store],
    customer && anyOf([[ofBill(customer), ...named], table === 'changes' && isFound('changes.member', memberText)]),
    operator && [`${table}.operator = ?`, operator],
    from && [`${table}.at >= ?`, from],
    until && [`${table}.at <= ?`, until],
    number && [ofBill('instr(upper(bills.code), upper(?))'), number],
    way && [ofBill('EXISTS (SELECT 1 FROM payments WHERE document = bills.id AND method = ?)'), way.key],
    state && [ofBill('bills.state = ?'), state],
  ]
}

/** Everything went back the way it came. */
const isUndone = ({ state }: Row) => state === 3

/** What a bill is that has not been paid; nothing for the others. */
const unpaidLabel = ({ state }: Row) => [2, 4].includes(state) ? payStatusData.find(({ value }) => value === state)!.label : ''

/** A bill as the lists show it. What was paid in each way travels as text, the way the platform sends it. */
export function shownBill({ sql }: Database, row: Row): Bill {
  // This relies on one payment row at most for each method of a bill, as a second one would
  // replace the first in the map instead of adding to it.
  const paid = new Map(sql.all`SELECT method, amount FROM payments WHERE document = ${row.id}`.map(({ method, amount }) => [method, Number(amount)]))
  // The field of each payment method is present even if nothing was paid that way, because a
  // missing entry counts as 0. An undone bill (state 3) repeats its real amount as the returned
  // amount and has refund type 1; any other has 0 for both.
  return {
    id: row.id,
    sc_invoiceCode: row.code,
    sc_consumeType: row.kind,
    sc_consumeTypeName: nameOfKind(row.kind),
    created_at: row.at,
    sc_memberCardNum: row.card,
    sc_memberName: row.name,
    sc_handleMoneyCount: yuan(row.due),
    sc_realMoneyCount: yuan(row.real),
    sc_return_amount: isUndone(row) ? yuan(row.real) : 0,
    sc_rulePaymentCount: yuan(row.rule_discount),
    sc_couponPaymentCount: yuan(row.coupon_discount),
    sc_rounding_amount: yuan(row.rounding),
    ...Object.fromEntries(paymentMethods.map(({ key, field }) => [field, yuan(paid.get(key) ?? 0).toFixed(2)])),
    sc_real_payment_cash: yuan(row.cash_received),
    sc_change_amount: yuan(row.cash_returned),
    sc_note: row.note,
    sc_pay_status_label: unpaidLabel(row),
    sc_refund_type: isUndone(row) ? 1 : 0,
    sc_refund_type_label: isUndone(row) ? returnStatusData[0]!.text : '',
  }
}

/** The bill with everything that it sold, gave and took. */
export function wholeBill(db: Database, row: Row, now: number): Bill {
  const { sql } = db
  const { id, kind, day_discount } = row
  // Freight lives in the JSON of the row and is sent as it stands, without yuan(). If it is absent
  // the comparison with 0 below fails, and the field is left out.
  const { freight } = JSON.parse(row.data)
  const lines: Row[] = sql.all`SELECT * FROM lines WHERE document = ${id} ORDER BY id`
  const isReturn = kind === 'returnGoods'
  // A return shows its own lines as what came back. Any other bill gathers the lines of the
  // returns that name it as their origin, and state = 1 leaves out those that were undone.
  const back: Row[] = isReturn ? lines : sql.all`SELECT lines.* FROM documents JOIN lines ON document = documents.id
    WHERE documents.origin = ${id} AND kind = 'returnGoods' AND state = 1 ORDER BY lines.id`
  const returnGoodsDetail = back.map(returnedLine)
  // The text put into the statement is constant and comes from cardChanges, while the number of
  // the bill is bound. The join in cardChanges also drops changes of type 4 and above.
  const cards: Row[] = db.prepare(`SELECT ${cardChanges.columns} FROM ${cardChanges.from} WHERE bills.id = ? ORDER BY card_changes.id`).all(id)
  // The code is joined in because pointsChange and balanceChange read it from the row.
  const changes: Row[] = sql.all`SELECT changes.*, code FROM changes JOIN bills ON bills.id = bill WHERE bill = ${id} ORDER BY changes.id`
  // Spreading false adds nothing, so freight, hyryx and invoice appear just when they apply. A
  // return has an empty consumeInvoiceDetail and carries its goods twice, at the top and under
  // invoice. What countDetail and timeDetail tell is what the card has left now, not what it had
  // after this bill.
  return {
    ...shownBill(db, row),
    user: { username: String(sql.get`SELECT name FROM accounts WHERE id = ${row.operator}`?.name ?? '') },
    ...(freight > 0 && { sc_freight: freight }),
    sc_main_card: sql.get`SELECT called || ' ' || members.card main FROM payments JOIN members ON members.id = payer WHERE document = ${id}`?.main as string | undefined,
    ...(day_discount > 0 && { hyryx: { id, hr_discount_amount: yuan(day_discount) } }),
    consumeInvoiceDetail: isReturn ? [] : lines.map(soldLine),
    returnGoodsDetail,
    ...(isReturn && { invoice: { returnGoodsDetail } }),
    memberRechargeCountDetail: cards.filter(({ unit }) => unit === 'count').map((card) => ({ ...countChange(card), countDetail: { mrc_count: card.left_now } })),
    rechargeTimeDetail: cards.filter(({ unit }) => unit === 'minute').map((card) => ({ ...timeChange(card), timeDetail: { mtr_duration: card.left_now } })),
    pointsCountRecord: changes.filter(({ account }) => account === 'points').map(pointsChange),
    moneyCountRecord: changes.filter(({ account }) => account === 'money').map(balanceChange),
    marketAmount: sql.all`SELECT called parentName, amount / 100.0 pmr_amount, at created_at FROM earnings
      JOIN records ON records.id = earner JOIN members ON members.id = records.data ->> 'pfm_member_id'
      WHERE document = ${id} AND scheme = 'market' AND earnings.state > 0 ORDER BY earnings.id` as unknown as Bill['marketAmount'],
    couponActivityRecord: sql.all`SELECT * FROM held_coupons WHERE given_by = ${id} ORDER BY id`.map((held) => heldCoupon(db, held, now)),
  }
}

/**
 * Quantities go through yuan() like the prices, so they must be stored in the same scale. The
 * package fields are left out together for goods that were not sold in a package.
 */
const soldLine = (line: Row): SoldLine => ({
  id: line.id,
  cid_goo_name: line.name,
  cid_specificationName: line.specification_name,
  cid_goo_code: line.code,
  cid_consumeNumber: yuan(line.quantity),
  cid_goo_price: yuan(line.list_price),
  cid_sellingPrice: yuan(line.price),
  cid_cost_price: yuan(line.cost),
  cid_totalPrice: yuan(line.total),
  ...(line.package > 0 && {
    cid_packageId: line.package, cid_packageName: line.package_name, cid_packagePrice: yuan(line.package_price), cid_package_number: yuan(line.package_quantity),
  }),
})

/**
 * Serves both kinds of source in wholeBill: the lines of a return itself, and those of the returns
 * made of a sale.
 */
const returnedLine = (line: Row): ReturnedLine => ({
  rgd_goods_name: line.name,
  rgd_spe_name: line.specification_name,
  rgd_return_quantity: yuan(line.quantity),
  rgd_selling_price: yuan(line.price),
  rgd_return_subtotal_price: yuan(line.total),
  rgd_remarks: line.note,
})
