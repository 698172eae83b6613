import * as reward from '#store/reward.ts'
import { plainRecords } from '../../http/plainRecords.ts'
import { serve, type Context } from '../../http/serve.ts'
import type { Database } from '../../kit/database.ts'
import { whole } from '../../kit/input.ts'
import { addRecord, findRecord, recordsOf, type Stored } from '../../kit/records.ts'
import { refuse } from '../../kit/refuse.ts'
import { yuan } from '../../ledger/amounts.ts'
import type { Books } from '../../ledger/ledger.ts'

type Figures = 'prr_open_card_number' | 'prr_open_card_reward_amount' | 'prr_consume_reward_amount'

declare module '../../kit/records.ts' {
  interface Kinds {
    /** Its figures are the sums of what it closed, its period the one that was asked for, `since` what the one before had left. */
    rewardSettlement: Omit<reward.Settlement, Figures | 'created_at'> & { since?: number }
  }
}

/** The period that a settlement closed: nothing after the moment when it was made. */
const closedBy = ({ prr_start_time, prr_end_time, since = prr_start_time, created_at }: Stored<'rewardSettlement'>) =>
  ({ prr_start_time: since, prr_end_time: Math.min(prr_end_time, created_at) })

const settlements = plainRecords({
  kind: 'rewardSettlement',
  ownByStore: true,
  show: (settlement, { db }) => {
    const { cards, opened, consumed } = db.sql.get`SELECT total(scheme = 'card') cards, total(iif(scheme = 'card', amount, 0)) opened,
      total(iif(scheme <> 'card', amount, 0)) consumed FROM earnings WHERE settlement = ${settlement.id}`!
    return { ...closedBy(settlement), prr_open_card_number: Number(cards), prr_open_card_reward_amount: yuan(opened), prr_consume_reward_amount: yuan(consumed) } satisfies Partial<reward.Settlement>
  },
})

/** What somebody's period was settled with. Settled anew since it was looked at, it may end later. */
export function settlementOf(earner: number, start: number, end: number, context: Context) {
  return settlements.all({}, {}, context, [`data ->> 'prr_reward_user_id' = ?`, earner])
    .filter(({ prr_start_time, prr_end_time }) => prr_start_time === start && prr_end_time >= end)
    .sort((one, other) => one.prr_end_time - other.prr_end_time)[0]
}

serve(reward.getRecordList, (query, context) => settlements.page(query, { memberText: ['prr_reward_user_name'] }, context))

serve(reward.setRecord, ({ position_id, startTime, endTime }, { db, ...desk }) => {
  const [start, end] = [whole(startTime), whole(endTime)]
  if (!start || !end) refuse('请选择开始和结束时间！')
  if (end < start) refuse('结束时间不能早于开始时间，请重新选择')
  settlePeriod({ position: whole(position_id), start, end }, { db, desk })
  return { prr_end_time: Math.min(end, desk.now) }
})

/**
 * Closes what the staff of a position earned in a period so far, as far as it is open. What they earn in the rest of it is closed
 * with the period that follows. The same period again is closed anew: what was undone since is void, and what was added counts.
 * Who has changed position since stays in the settlement that she was in, and brings along what it has left.
 */
export function settlePeriod({ position: id, start, end }: { position: number; start: number; end: number }, { db, desk: { store, now } }: Books) {
  const { sql } = db
  const { prp_name } = findRecord(db, 'position', id) ?? refuse('职位不存在或已被删除')
  const earlier = recordsOf(db, 'rewardSettlement', store, { prr_start_time: start, prr_end_time: end })
  const lastPeriods = JSON.stringify(periodsBefore(start, recordsOf(db, 'rewardSettlement', store)))
  const staff = [
    ...recordsOf(db, 'staff', store, { position_id: id }).map((each) => ({ id: each.id, name: each.pru_name })),
    ...earlier.filter(({ position }) => position?.id === id).map((each) => ({ id: Number(each.prr_reward_user_id), name: each.prr_reward_user_name })),
  ]
  let closed = 0
  for (const { id: earner, name } of new Map(staff.map((each) => [each.id, each])).values()) {
    const before = earlier.find(({ prr_reward_user_id }) => prr_reward_user_id === earner)
    const again = before ? reopen(before.id, db) : []
    if (before) closed++
    const open = sql.all`SELECT id, at FROM earnings WHERE earner = ${earner} AND scheme IN ('card', 'consume', 'label') AND state = 1
      AND (at BETWEEN ${start} AND ${Math.min(end, now)} OR id IN (SELECT value FROM json_each(${JSON.stringify(again)})) OR EXISTS (
        SELECT 1 FROM json_each(${lastPeriods}) WHERE at BETWEEN value ->> 'from' AND value ->> 'to' AND value ->> 'position' IN (${id}, earnings.data ->> 'position')
      )) ORDER BY at`
    if (!open.length) continue
    const settlement = addRecord(db, 'rewardSettlement', {
      prr_reward_user_id: earner, prr_reward_user_name: name, position: before?.position ?? { id, prp_name }, prr_start_time: start, prr_end_time: end,
      since: Math.min(start, Number(open[0]!.at)),
    }, { store, now })
    sql.run`UPDATE earnings SET state = 2, settlement = ${settlement} WHERE id IN (SELECT value FROM json_each(${JSON.stringify(open.map((earning) => earning.id))}))`
    closed++
  }
  if (!closed) refuse(end > now ? '到目前为止没有未结算的绩效，请在该时间段结束后重新生成' : '该时间段没有未结算的绩效')
}

/** Takes a settlement back, and gives what it had closed. What was undone since is void. */
function reopen(settlement: number, { sql }: Database) {
  const earnings = sql.all`UPDATE earnings SET settlement = NULL, state = iif((SELECT state FROM documents WHERE id = document) = 3, -1, 1)
    WHERE settlement = ${settlement} RETURNING id`
  sql.run`DELETE FROM records WHERE id = ${settlement}`
  return earnings.map(({ id }) => id)
}

/** The period that was settled last in each position. Some of it may be open: it wasn't over by then, or somebody has come from another position since. */
function periodsBefore(start: number, settlements: Stored<'rewardSettlement'>[]) {
  const periods = settlements.map(({ position, prr_start_time, prr_end_time }) => ({ position: position?.id, from: prr_start_time, to: Math.min(prr_end_time, start) }))
    .filter(({ from }) => from < start).sort((one, other) => one.to - other.to || other.from - one.from)
  return [...new Map(periods.map((period) => [period.position, period])).values()]
}
