/*
 * Lists what was earned by orders: distribution orders line by line, a single order with its
 * earners, and the commissions of agents. The queries build on the same SQL pieces, earned for the
 * names of earners and number for the order number. Filters and paging are left to pageOfRows, and
 * sums pass through yuan on their way out. Nothing is written here; the earnings are read as they
 * were booked.
 */
import { sumOf } from '#shared/amount.ts'
import * as fxzx from '#store/fxzx.ts'
import * as market from '#store/market.ts'
import { conditionsOf } from '../../http/filters.ts'
import { serve } from '../../http/serve.ts'
import type { Database, Row } from '../../kit/database.ts'
import { whole } from '../../kit/input.ts'
import { anyOf, pageOfRows, type Condition } from '../../kit/lists.ts'
import { picture } from '../../kit/pictures.ts'
import { refuse } from '../../kit/refuse.ts'
import { yuan } from '../../ledger/amounts.ts'
import { isCustomer } from '../bills/bills.ts'
import { goodsWith } from '../goods/goods.ts'
import { isFound } from '../members/memberSearch.ts'
import { memberName } from '../reports/sums.ts'
import type { CommissionData } from './commission.ts'
import type { DistributionData } from './distribution.ts'
import { tierNames } from './earners.ts'

/**
 * Used for the view of a single order; the lists send the number itself.
 */
const states: Record<number, string> = { [-1]: '作废', 1: '待入账', 2: '已入账' }

/** What people have earned, with their names. */
const earned = `(SELECT earnings.*, iif(status = 0, '已删除会员', called) earner_name FROM earnings
  JOIN records ON records.id = earner JOIN members ON members.id = records.data ->> 'pfm_member_id') earned`

/** Whoever is looked for may have bought, or earn by it. */
const isAbout = (buyer: Condition, wanted: unknown) =>
  anyOf([buyer, isFound(`(SELECT data ->> 'pfm_member_id' FROM records WHERE id = earner)`, wanted)])

/** As the mall's own list of orders has it. */
const number = `coalesce(orders.data ->> 'jo_order', bills.code)`

// Grouped by line, so goods on which three tiers earn take one place on the page, not three. Bills
// without an order of the mall stay in by the LEFT JOIN and show their own code as number.
serve(fxzx.getFxzxOrderLists, (query, context) => {
  const { db } = context
  const { rows, page } = pageOfRows(db, {
    columns: `lines.*, ${number} number, bills.name buyer, bills.at, bills.state`, from: 'earnings JOIN lines ON lines.id = line JOIN bills ON bills.id = lines.document LEFT JOIN orders ON orders.bill = bills.id',
    group: 'line', order: 'earnings.at DESC, line DESC',
  }, [
    [`scheme = 'fxzx'`], ...conditionsOf(query, { invoiceCode: [number], memberInfo: (wanted) => isAbout(isCustomer(wanted), wanted), goodsName: ['lines.name'] }, context),
  ], query)
  return { list: rows.map((row) => orderLine(row, db)), page }
})

/**
 * Reads the earnings of the line anew, because the list has them grouped, and a search for one
 * earner would have left out the others. The status is the first of 1 and 2 that some earning has,
 * else -1: states 2 and 1 together give 1, so a line counts as booked only once nothing on it is
 * pending.
 */
function orderLine({ id, document, number, buyer, at, goods, name, specification_name, price, quantity, state }: Row, db: Database): fxzx.DistributionOrderLine {
  const earnings: Row[] = db.prepare(`SELECT * FROM ${earned} WHERE document = ? AND line = ? ORDER BY tier`).all(document, id)
  // Just for the picture, which is left out if the goods isn't found. Name, price and quantity
  // come from the line of the bill, so later changes to the goods don't alter them.
  const row = goodsWith(db, goods)
  return {
    fgr_order_id: document, pfo_invoice_code: number, pfo_member_name: buyer, created_at: at,
    coverImage: row && picture(db, JSON.parse(row.data).goo_cover_image),
    fgr_name: `${name} ${specification_name}`.trim(), fgr_selling_price: yuan(price), fgr_quantity: yuan(quantity),
    fxzxRecord: { pfr_status: [1, 2].find((state) => earnings.some((each) => each.state === state)) ?? -1 },
    isCancelled: state === 3,
    record: Object.fromEntries([
      ...earnings.flatMap(({ tier, earner_name, amount }) => {
        // The tier makes the names of the fields, so two earnings of the same tier would share
        // them and the later would stand. The total below adds up the amounts of the line whatever
        // their state.
        const which = tierNames[tier as keyof typeof tierNames]
        return [[`${which}FxzxMemberName`, earner_name], [`${which}FxzxMemberAmount`, yuan(amount)]]
      }),
      ['totalFxzxAmount', sumOf(earnings.map(({ amount }) => yuan(amount)))],
    ]),
  }
}

serve(fxzx.getFxzxOrderView, ({ id }, { db }) => {
  // Bills of another kind are refused like missing ones, even if the id exists.
  const bill: Row = db.prepare(`SELECT bills.*, ${number} number FROM bills LEFT JOIN orders ON orders.bill = bills.id WHERE bills.id = ? AND kind = 'wxmall'`).get(whole(id)) ?? refuse('订单不存在')
  // Adds up by earner and state over the lines of the bill: 3 and 2 pending for one person become
  // a row of 5, while 4 already booked for her stays a row of its own. The sum is named amount and
  // comes after the star, to take the place of the single amount.
  const earnings: Row[] = db.prepare(`SELECT *, sum(amount) amount FROM ${earned} WHERE document = ? AND scheme = 'fxzx' GROUP BY earner, state ORDER BY tier`).all(bill.id)
  return {
    pfo_invoice_code: bill.number, pfo_member_card: bill.card, pfo_member_name: bill.name, created_at: bill.at,
    goodsRecord: db.sql.all`SELECT * FROM lines WHERE document = ${bill.id} ORDER BY id`.map((line: Row) => ({
      fgr_name: `${line.name} ${line.specification_name}`.trim(), fgr_selling_price: yuan(line.price), fgr_quantity: yuan(line.quantity), fgr_total_amount: yuan(line.total),
    })),
    fxzxMemberData: earnings.map(({ earner_name, state, data, amount }) => ({
      fxzxMemberName: earner_name, fxzxMemberLevel: (JSON.parse(data) as DistributionData).level, fxzxAmount: yuan(amount), fxzxAmountStatus: states[state]!,
    })),
  }
})

// A row for each earning here, not for each line. An earning may have no bill, hence the LEFT
// JOIN, and then code and id go out as '' and 0. The id in the order settles which comes first
// among earnings of the same moment, so that pages don't overlap.
serve(market.getMarketOrderList, (query, context) => {
  const { rows, page } = pageOfRows(context.db, {
    columns: `earned.*, code, ${memberName} buyer`, from: `${earned} JOIN members ON members.id = earned.member LEFT JOIN bills ON bills.id = document`, order: 'earned.at DESC, earned.id DESC',
  }, [
    [`scheme = 'market'`], ...conditionsOf(query, {
      invoiceCode: ['code'], memberInfo: (wanted) => isAbout(isFound('earned.member', wanted), wanted), amountStatus: 'earned.state', typeStatus: `earned.data ->> 'occasion'`,
    }, context),
  ], query)
  return {
    list: rows.map(({ document, code, tier, state, base, amount, at, data, buyer, earner_name }): market.Commission => {
      // Rate and occasion were kept with the earning, so a later change to the package doesn't
      // alter what is shown. The typeStatus filter reads the same occasion within the SQL.
      const { rate, occasion }: CommissionData = JSON.parse(data)
      return {
        pmr_invoice_code: code ?? '', pmr_invoice_id: document ?? 0, pmr_level: tier, pmr_type: occasion, pmr_status: state, pmr_real_amount: yuan(base),
        pmr_proportion: rate, pmr_amount: yuan(amount), created_at: at, mem_memberName: buyer, parentName: earner_name,
      }
    }),
    page,
  }
})
