import type { Database } from '../kit/database.ts'

// Each statement finds what doesn't add up; there must be nothing to find.
const checks = {
  'a balance is not the sum of its changes': `
    SELECT members.id, purse FROM members JOIN (SELECT 'money' purse UNION SELECT 'points' UNION SELECT 'growth')
    WHERE CASE purse WHEN 'money' THEN money WHEN 'points' THEN points ELSE growth END
      <> (SELECT coalesce(sum(amount), 0) FROM changes WHERE member = members.id AND account = purse)`,
  'a change does not lead from one balance to the next': `
    SELECT id FROM (SELECT id, balance - amount - lag(balance, 1, 0) OVER (PARTITION BY member, account ORDER BY id) gap FROM changes) WHERE gap <> 0`,
  'a document is not what was paid and taken off': `
    SELECT id FROM documents WHERE due <> real + rule_discount + coupon_discount + day_discount + rounding
      OR real <> (SELECT coalesce(sum(amount), 0) FROM payments WHERE document = documents.id)`,
  'goods were sold for something else than their lines say': `
    SELECT id FROM bills WHERE kind = 'consume' AND due <> (SELECT coalesce(sum(total), 0) FROM lines WHERE document = bills.id)`,
  'a code was charged for something else than the bill says': `
    SELECT document, method FROM payments WHERE order_code <> '' AND NOT EXISTS
      (SELECT 1 FROM pay_orders WHERE code = order_code AND state IN ('paid', 'promised') AND pay_orders.amount = payments.amount)`,
  'stored value or points were paid with and not taken': `
    SELECT document, method FROM payments WHERE method IN ('rechargePay', 'pointPay')
      AND iif(method = 'rechargePay', amount, points) > (SELECT -coalesce(sum(amount), 0) FROM changes
        WHERE changes.bill = payments.document AND amount < 0 AND account = iif(method = 'rechargePay', 'money', 'points'))`,
  'a card does not hold the sum of its changes': `
    SELECT id FROM cards WHERE remaining <> (SELECT coalesce(sum(amount), 0) FROM card_changes WHERE card = cards.id)`,
  'the stock is not the sum of its changes': `
    SELECT store, goods, specification, depot FROM stock WHERE quantity <> (SELECT coalesce(sum(amount), 0) FROM stock_changes
      WHERE stock_changes.store = stock.store AND stock_changes.goods = stock.goods
        AND stock_changes.specification = stock.specification AND stock_changes.depot = stock.depot)`,
  'members are not as many as their lists say': `
    SELECT * FROM member_counts WHERE count <> (SELECT count(*) FROM members WHERE members.listed = member_counts.listed AND members.level = member_counts.level)`,
  'a coupon was used without its bill': `
    SELECT id FROM held_coupons WHERE (state = 3) <> (bill IS NOT NULL)`,
}

/** What does not add up in the books: nothing. */
export function checkLedger(db: Database) {
  return Object.entries(checks).flatMap(([fault, statement]) =>
    db.prepare(`${statement} LIMIT 5`).all().map((row) => `${fault}: ${JSON.stringify(row)}`))
}
