import type * as fxzx from '#store/fxzx.ts'
import { memberCard } from '../../checkout/customers.ts'
import { conditionsOf, since, type Filter } from '../../http/filters.ts'
import { serve, type Context } from '../../http/serve.ts'
import type { Row } from '../../kit/database.ts'
import { ids, text } from '../../kit/input.ts'
import { anyOf, pageOfRows, type Condition } from '../../kit/lists.ts'
import { refuse } from '../../kit/refuse.ts'
import { findRecord } from '../../kit/records.ts'
import { moveRow, stateChanged } from '../../kit/rows.ts'
import { yuan } from '../../ledger/amounts.ts'
import { earningsOf, type Scheme } from '../../ledger/earnings.ts'
import { findMember } from '../members/members.ts'
import { isFound } from '../members/memberSearch.ts'
import { hasWeight } from './levels.ts'
import { testLevels } from './rising.ts'
import { schemes } from './schemes.ts'

interface Withdrawing {
  scheme: Scheme
  client: Pick<typeof fxzx, 'getTakeItemData' | 'setTakeAmountData'> & { takeRecords: typeof fxzx.getFxzxTakeRecordList }
  /** Those of whoever has a name, where it isn't the member's. */
  named?: (wanted: unknown) => Condition
  /** Those of a level; the column holds the id of the record that earns. */
  ofLevel: Filter<'earner'>
  /** Who asks, by the id of that record: her name where it isn't the member's, her level, what she has earned in all. */
  earner: (id: number, context: Context) => fxzx.WithdrawalDetail['fxzx'] & { name?: string }
}

/** Answers for what people ask to be paid of their earnings, in any scheme. Amount, member and times are those of the request, whatever a page sends back. */
export function serveWithdrawals({ scheme, client, named, ofLevel, earner }: Withdrawing) {
  serve(client.takeRecords, (query, context) => {
    const { rows, page } = pageOfRows(context.db, { from: 'withdrawals', order: 'id DESC' }, [['scheme = ?', scheme], ...conditionsOf(query, {
      takeStatus: 'state', memberInfo: (wanted) => anyOf([isFound('member', wanted), named?.(wanted)]), fxzxLevel: ofLevel, takeMode: 'way', startTime: since('asked'),
    }, context)], query)
    return {
      list: rows.map((row) => {
        const { name, level } = earner(row.earner, context)
        return { ...shown(row), mem_memberName: name ?? findMember(context.db, { id: row.member })?.called ?? '已删除会员', pfl_name: level?.pfl_name ?? '' }
      }),
      page,
    }
  })

  const find = (id: unknown, { db }: Context): Row =>
    db.sql.get`SELECT * FROM withdrawals WHERE id = ${ids(id)[0]!} AND scheme = ${scheme}` ?? refuse('提现申请不存在')

  serve(client.getTakeItemData, (id, context) => {
    const row = find(id, context)
    const member = context.db.sql.get`SELECT *, iif(status = 0, '已删除会员', name) name FROM members WHERE id = ${row.member}`!
    return { ...shown(row), fxzx: earner(row.earner, context), member: memberCard(context.db, member, context.now) }
  })

  serve(client.setTakeAmountData, ({ id, ftr_status }, context) => decide(find(id, context).id, Number(text(ftr_status)), context))
}

/** Approves a request (2), pays it (3), refuses it (4) or takes it back to be looked at again (1). Whoever comes second is refused. */
export function decide(id: number, to: number, { db, ledger, store, now }: Pick<Context, 'db' | 'ledger' | 'store' | 'now'>) {
  if (to === 3) {
    ledger.payOut(id)
    const { scheme, member } = db.sql.get`SELECT scheme, member FROM withdrawals WHERE id = ${id}` as { scheme: Scheme; member: number }
    if (scheme === 'fxzx' || scheme === 'market') testLevels(scheme, member, { db, store, now })
    return
  }
  const { from, ...columns } = { 1: { from: 2, checked: 0 }, 2: { from: 1, checked: now }, 4: { from: 1, checked: now, ended: now } }[to] ?? refuse(stateChanged)
  moveRow(db, 'withdrawals', id, { from, to }, columns)
}

for (const { scheme, client } of schemes) {
  serveWithdrawals({
    scheme, client,
    ofLevel: (wanted) => hasWeight(scheme, `(SELECT data ->> 'pfm_level_id' FROM records WHERE id = earner)`, wanted),
    earner(id, { db }) {
      const person = findRecord(db, `${scheme}Member`, id)
      return { level: findRecord(db, `${scheme}Level`, person?.pfm_level_id), pfm_total_fxzx_amount: earningsOf(db, scheme, id).credited }
    },
  })
}

function shown({ id, member, amount, way, state, asked, checked, ended, data }: Row): fxzx.Withdrawal {
  const { name = '', account = '' } = JSON.parse(data)
  return {
    id, ftr_member_id: member, ftr_amount: yuan(amount), ftr_take_mode: way, ftr_alipay_name: name, ftr_alipay_account: account,
    ftr_status: state, created_at: asked, ftr_check_time: checked || '', ftr_end_time: ended || '',
  }
}
