/*
 * Searches the books for figures that are kept twice and disagree, with SELECT statements that
 * change nothing. Running figures such as balances, cards and stock are held against the sums of
 * their change rows, and documents against their lines, payments and settlements. Money is
 * compared in whole hundredths, so freight and invoice amounts, kept in JSON, are multiplied by
 * 100 first. History must be unbroken too: a change of -200 with the balance 300 has to follow a
 * balance of 500, as 300 + 200 - 500 leaves no gap. checkLedger runs the statements in turn and
 * collects what they find.
 */
import type { Database } from '../kit/database.ts'
import { kindsMoving } from './kinds.ts'

/**
 * Turns directions of stock into a quoted list for IN, so that two kinds a and b become 'a','b'.
 * The list is part of the statement's text and no bound value, so the name of a kind must hold no
 * quote; it is built once, as the module loads. The direction settles what a line may have moved:
 * 'in' the full quantity, or 0 without a party; 'move' the negative quantity; 'out' the same, or
 * without a party anything from there up to 0. An 'out' line of 300 without a party passes with
 * -200, but with a party it needs -300.
 */
const moving = (...stock: Parameters<typeof kindsMoving>[0][]) => stock.flatMap(kindsMoving).map((kind) => `'${kind}'`).join()

// Each statement finds what doesn't add up; there must be nothing to find.
const checks = {
  'a balance is not the sum of its changes': `
    SELECT members.id, purse FROM members JOIN (SELECT 'money' purse UNION SELECT 'points' UNION SELECT 'growth')
    WHERE CASE purse WHEN 'money' THEN money WHEN 'points' THEN points ELSE growth END
      <> (SELECT coalesce(sum(amount), 0) FROM changes WHERE member = members.id AND account = purse)`,
  'a change does not lead from one balance to the next': `
    SELECT id FROM (SELECT id, balance - amount - lag(balance, 1, 0) OVER (PARTITION BY member, account ORDER BY id) gap FROM changes) WHERE gap <> 0`,
  'a bill is not what was paid and taken off': `
    SELECT id FROM bills WHERE real <> (SELECT coalesce(sum(amount), 0) FROM payments WHERE document = bills.id)`,
  'goods changed hands for something else than their lines and the freight say': `
    SELECT id FROM documents WHERE kind IN (${moving('in', 'out')})
      AND abs(due) <> (SELECT coalesce(sum(total), 0) FROM lines WHERE document = documents.id) + round(coalesce(data ->> 'freight', 0) * 100)`,
  'a debt was not settled by payments': `
    SELECT id FROM documents WHERE kind IN ('erpIn', 'erpSale') AND settled <> (SELECT coalesce(sum(amount), 0) FROM settlements WHERE document = documents.id)`,
  'a payment went further than its amount, or to somebody else': `
    SELECT payment.id FROM documents payment JOIN settlements ON payment = payment.id JOIN documents paid ON paid.id = document
      GROUP BY payment.id HAVING sum(amount) > payment.due OR max(paid.party <> payment.party)`,
  'more came back than there was': `
    SELECT sold.id FROM lines sold JOIN lines back ON back.origin = sold.id JOIN documents ON documents.id = back.document
      WHERE state <> 3 GROUP BY sold.id HAVING sum(back.quantity) > sold.quantity OR sum(back.total) > sold.total OR max(documents.origin <> sold.document)`,
  'a code was charged for something else than the bill says': `
    SELECT document, method FROM payments WHERE order_code <> '' AND NOT EXISTS
      (SELECT 1 FROM pay_orders WHERE code = order_code AND state IN ('paid', 'promised') AND pay_orders.amount = payments.amount)`,
  'stored value or points were paid with and not taken': `
    SELECT document, method FROM payments WHERE method IN ('rechargePay', 'pointPay')
      AND iif(method = 'rechargePay', amount, points) > (SELECT -coalesce(sum(amount), 0) FROM changes
        WHERE changes.bill = payments.document AND amount < 0 AND account = iif(method = 'rechargePay', 'money', 'points')
          AND member = coalesce(payer, (SELECT member FROM documents WHERE id = payments.document)))`,
  'a card does not hold the sum of its changes': `
    SELECT id FROM cards WHERE remaining <> (SELECT coalesce(sum(amount), 0) FROM card_changes WHERE card = cards.id)`,
  'the stock is not the sum of its changes': `
    SELECT store, goods, specification, depot FROM stock WHERE quantity <> (SELECT coalesce(sum(amount), 0) FROM stock_changes
      WHERE stock_changes.store = stock.store AND stock_changes.goods = stock.goods
        AND stock_changes.specification = stock.specification AND stock_changes.depot = stock.depot)`,
  'stock lies where no list shows it': `
    SELECT store, goods, specification FROM stock WHERE quantity > 0 AND NOT EXISTS
      (SELECT 1 FROM stocked WHERE stocked.store = stock.store AND stocked.goods = stock.goods AND stocked.specification = stock.specification)`,
  'stock lies where its store has no depot': `
    SELECT store, depot FROM stock WHERE NOT EXISTS (SELECT 1 FROM records WHERE id = depot AND kind = 'depot' AND records.store = stock.store)`,
  // A sale may find less on the shelf than was sold, and services are on none.
  'a line moved something else than it says': `
    SELECT lines.id, kind FROM documents JOIN lines ON document = documents.id WHERE CASE
      WHEN kind IN (${moving('in')}) THEN moved <> quantity AND (party IS NOT NULL OR moved <> 0)
      WHEN kind IN (${moving('out')}) THEN moved NOT BETWEEN -quantity AND iif(party IS NULL, 0, -quantity)
      WHEN kind IN (${moving('move')}) THEN moved <> -quantity
      ELSE moved <> 0 AND kind NOT IN (${moving('count')}) END`,
  'the stock did not change as the lines say': `
    SELECT document, goods, specification FROM (
      SELECT document, goods, specification, amount, iif(max(depot IS NULL) OVER article, NULL, depot) depot FROM (
        SELECT document, goods, specification, depot, moved amount FROM lines WHERE moved <> 0
        UNION ALL SELECT document, goods, specification, target, -moved FROM lines WHERE target IS NOT NULL
        UNION ALL SELECT document, goods, specification, depot, -amount FROM stock_changes)
      WINDOW article AS (PARTITION BY document, goods, specification))
    JOIN documents ON documents.id = document WHERE state <> 3
    GROUP BY document, goods, specification, depot HAVING sum(amount) <> 0`,
  'an invoice is not what came in with its bills': `
    SELECT id FROM records WHERE kind = 'invoiceRecord' AND round(100 * (data ->> 'pr_invoice_amount')) <> (SELECT coalesce(sum(amount), 0) FROM documents
      JOIN payments ON document = documents.id WHERE method NOT IN ('rechargePay', 'pointPay') AND (invoice = records.id
        OR kind = 'returnGoods' AND state = 1 AND at <= records.created AND origin IN (SELECT id FROM documents WHERE invoice = records.id)))`,
  'stored goods are not what was stored and taken out': `
    SELECT record FROM (SELECT record, after, before - lag(after, 1, before) OVER changes gap, lead(id) OVER changes next FROM storage_changes WINDOW changes AS (PARTITION BY record ORDER BY id))
      JOIN records ON records.id = record WHERE gap <> 0 OR (next IS NULL AND after <> data ->> 'phr_quantity')`,
  'an undone bill still gives or takes': `
    SELECT id FROM bills WHERE state = 3 AND (
      EXISTS (SELECT 1 FROM changes WHERE bill = bills.id GROUP BY member, account HAVING sum(amount) <> 0)
      OR EXISTS (SELECT 1 FROM card_changes WHERE bill = bills.id GROUP BY card HAVING sum(amount) <> 0)
      OR EXISTS (SELECT 1 FROM stock_changes WHERE document = bills.id GROUP BY goods, specification HAVING sum(amount) <> 0)
      OR EXISTS (SELECT 1 FROM held_coupons WHERE bill = bills.id OR given_by = bills.id)
      OR EXISTS (SELECT 1 FROM instalments WHERE bill = bills.id AND credited IS NULL)
      OR EXISTS (SELECT 1 FROM earnings WHERE document = bills.id AND state = 1)
      OR EXISTS (SELECT 1 FROM bills later WHERE later.origin = bills.id AND later.state = 1))`,
  'a gift was credited that nobody had promised, or twice': `
    SELECT id FROM bills WHERE kind = 'instalment' AND NOT EXISTS (SELECT 1 FROM instalments WHERE credited = bills.id)`,
  'a coupon was used without its bill': `
    SELECT id FROM held_coupons WHERE (state = 3) <> (bill IS NOT NULL)`,
  'somebody has asked for more than she has earned': `
    SELECT earner, scheme FROM withdrawals WHERE state < 4 GROUP BY earner, scheme
      HAVING sum(amount) > (SELECT coalesce(sum(amount), 0) FROM earnings WHERE state = 2 AND earnings.earner = withdrawals.earner AND earnings.scheme = withdrawals.scheme)`,
  'somebody\'s orders are not those that she has earned by': `
    SELECT earner FROM (SELECT earner, quantity, amount, direct_quantity, direct_amount FROM earned_orders
      UNION ALL SELECT earner, -count(DISTINCT document), -sum(base), -count(DISTINCT iif(above = 1, document, NULL)), -sum(iif(above = 1, base, 0))
        FROM earnings JOIN documents ON documents.id = document WHERE above > 0 AND documents.state = 1 GROUP BY earner)
    GROUP BY earner HAVING sum(quantity) <> 0 OR sum(amount) <> 0 OR sum(direct_quantity) <> 0 OR sum(direct_amount) <> 0`,
  'a withdrawal is not what its bill has paid': `
    SELECT id FROM withdrawals WHERE bill IS NOT NULL
      AND amount <> (SELECT coalesce(sum(amount), 0) FROM changes WHERE changes.bill = withdrawals.bill AND changes.member = withdrawals.member AND account = 'money')`,
}

/** What does not add up in the books: nothing. */
export function checkLedger(db: Database) {
  // LIMIT 5 is put behind the text, so a statement can't end with a semicolon or a limit of its
  // own. A check adds five lines at most, which makes the length of the result no count of the
  // errors. The key goes into the report as it stands, followed by the row as JSON, so a statement
  // has to select the columns by which the place can be found. If bill 7 differs from its
  // payments, the line reads: a bill is not what was paid and taken off: {"id":7}. An empty array
  // means that no check found a row.
  return Object.entries(checks).flatMap(([fault, statement]) =>
    db.prepare(`${statement} LIMIT 5`).all().map((row) => `${fault}: ${JSON.stringify(row)}`))
}
