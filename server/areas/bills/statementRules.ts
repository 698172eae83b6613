/*
 * Serves the lists of what changed for members: points, money and growth out of changes, uses and
 * minutes out of the changes of cards. The first three are read by changesOf, which fixes the
 * account; the other two by serveCards, which fixes the unit. Both sort newest first and hand the
 * rows to a function from statements.ts. The helpers are called once per list while the module
 * loads, and that registers the operations.
 */
import * as invoice from '#store/invoice.ts'
import * as memberList from '#store/memberList.ts'
import type { Operation, Paged } from '#store/operation.ts'
import { serve, type Context } from '../../http/serve.ts'
import type { Row } from '../../kit/database.ts'
import { list, text, whole } from '../../kit/input.ts'
import { pageOfRows, type Condition } from '../../kit/lists.ts'
import { billConditions } from './bills.ts'
import { balanceChange, cardChanges, countChange, growthChange, pointsChange, timeChange } from './statements.ts'

function changesOf(account: 'money' | 'points' | 'growth', conditions: Condition[], query: object, { db }: Context) {
  // The code comes from a subquery and not from a join: a change without a bill stays in the list
  // with null for its code, and plain names such as member, at and id remain unambiguous in the
  // conditions.
  const table = { columns: '*, (SELECT code FROM bills WHERE id = bill) code', from: 'changes', order: 'at DESC, id DESC' }
  return pageOfRows(db, table, [['account = ?', account], ...conditions], query)
}

function serveChanges<Shown>(operation: Operation<invoice.BillFilter, Paged<Shown>>, account: 'money' | 'points', shown: (row: Row) => Shown) {
  serve(operation, (filter, context) => {
    const { rows, page } = changesOf(account, billConditions(filter, context.store, 'changes'), filter, context)
    return { list: rows.map(shown), page }
  })
}

serveChanges(invoice.getPointInvoiceList, 'points', pointsChange)
serveChanges(invoice.getMoneyInvoiceList, 'money', balanceChange)

// Growth is sought by member alone, whatever the store, so billConditions has no part in it.
serve(memberList.getGrowRecord, (filter, context) => {
  const wanted = text(filter.text, 50)
  const { rows, page } = changesOf('growth', [
    ['member = ?', whole(filter.memberId)],
    wanted && ['instr(source || note, ?)', wanted],
  ], filter, context)
  return { list: rows.map(growthChange), page }
})

/** Uses or minutes that were topped up singly (1) or with a package (2), or used (3). */
function serveCards<Filter extends invoice.CardRecordFilter, Shown>(
  operation: Operation<Filter, Paged<Shown>>, unit: 'count' | 'minute', typesOf: (filter: Filter) => unknown, shown: (row: Row) => Shown,
) {
  serve(operation, (filter, { db, store }) => {
    const types = list(typesOf(filter)).map(whole)
    const goods = text(filter.goodsText, 50)
    // cardChanges joins bills, which is why conditions written for that table fit here. Store,
    // operator and period are thus those of the bill, while the order follows the time of the card
    // change.
    const { rows, page } = pageOfRows(db, { ...cardChanges, order: 'card_changes.at DESC, card_changes.id DESC' }, [
      ...billConditions(filter, store, 'bills'),
      ['unit = ?', unit],
      types.length && ['type IN (SELECT value FROM json_each(?))', JSON.stringify(types)],
      goods && ['instr(cards.name, ?)', goods],
    ], filter)
    return { list: rows.map(shown), page }
  })
}

// The two filters name their type field differently, so each list passes its own way to read it.
serveCards(invoice.getCountData, 'count', ({ recharge_type }) => recharge_type, countChange)
serveCards(invoice.getTimeData, 'minute', ({ rtd_recharge_type }) => rtd_recharge_type, timeChange)
