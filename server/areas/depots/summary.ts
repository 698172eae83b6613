/*
 * Gathers the figures of the stock overview in one answer: what is held now, how many warnings
 * there are, what customers and suppliers owe or are owed, and what came in and went out since the
 * start of the current period.
 */
import { sumOf } from '#shared/amount.ts'
import { getTotal } from '#store/erpNumber.ts'
import { serve } from '../../http/serve.ts'
import { recordsOf } from '../../kit/records.ts'
import { startOfPeriod } from '../../kit/times.ts'
import { yuan } from '../../ledger/amounts.ts'
import { debtOf } from '../../ledger/trade.ts'
import { warningsUnder } from './warnings.ts'

serve(getTotal, (_, context) => {
  const { db, store, now } = context
  // `total` gives 0 where `sum` would give NULL, so a store without stock needs no special case.
  const kept = db.sql.get`SELECT count(DISTINCT goods) kinds, total(held) pieces FROM stocked WHERE store = ${store}`!
  // What goes over the counter is one business, whatever the bills are called.
  const month = new Map(db.sql.all`SELECT iif(kind GLOB 'erp*' OR kind = 'returnGoods', kind, 'retail') business, total(quantity) pieces,
      round(total(lines.total * iif(party IS NULL, 1, 1 - 1.0 * rule_discount / due))) amount
    FROM documents JOIN lines ON document = documents.id WHERE documents.store = ${store} AND at >= ${startOfPeriod(now, 4)} AND state = 1 GROUP BY business`
    .map(({ business, pieces, amount }) => [business, { pieces: yuan(pieces), amount: yuan(amount) }]))
  // A business without documents in the period has no group in the result and counts as zeros.
  // Bills that are neither `erp*` nor `returnGoods` fall under `retail`. Lines of a document with
  // a party bear their share of its rule discount: at 1000 off a due of 10000, a line of 2000
  // counts as 1800.
  const of = (business: string) => month.get(business) ?? { pieces: 0, amount: 0 }
  // Without a rule, each article is measured by its own limits.
  return {
    goodsCount: Number(kept.kinds), goodsNumber: yuan(kept.pieces), ...warningsUnder(undefined, context),
    clientMoney: sumOf(recordsOf(db, 'customer', store).map(({ id, ecp_should_fee, ecp_preparatory_fee }) => debtOf(db, id, Number(ecp_should_fee) - Number(ecp_preparatory_fee)))),
    supplierMoney: sumOf(recordsOf(db, 'supplier', store).map(({ id, gs_supplierPayable, gs_supplierPrepayments }) => debtOf(db, id, Number(gs_supplierPayable) - Number(gs_supplierPrepayments)))),
    inNumber: of('erpIn').pieces, inMoney: of('erpIn').amount,
    saleNumber: of('erpSale').pieces, saleMoney: of('erpSale').amount,
    comsumeNumber: of('retail').pieces, consumeMoney: of('retail').amount,
    comsumeReturnNumber: of('returnGoods').pieces, returnMoney: of('returnGoods').amount,
  }
})
