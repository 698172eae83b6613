/*
 * Runs the waiting queue of a store: its settings, the list of numbers, drawing and moving a
 * number, and printing it. A number belongs to a store, a day, a period and a queue, with the
 * period kept as text such as 10:30-14:30. Settings can change while guests wait, so listing and
 * drawing both compare the stored periods with today's settings.
 */
import * as foodPaihao from '#store/foodPaihao.ts'
import { serveSingle } from '../../http/plainRecords.ts'
import { serve, type Context } from '../../http/serve.ts'
import { text, whole } from '../../kit/input.ts'
import { refuse } from '../../kit/refuse.ts'
import { moveRow } from '../../kit/rows.ts'
import { dateTime } from '../../kit/times.ts'

declare module '../../kit/records.ts' {
  interface Kinds {
    queueConfig: foodPaihao.QueueConfig
  }
}

export const queuesOf = serveSingle({
  kind: 'queueConfig', read: foodPaihao.getConfig, save: foodPaihao.setConfig,
  blank: {
    fpc_status: '1', fpc_max_people_number: 10, fpc_paihao_item: [], fpc_time_period: [], fpc_printer_bind: [], fpc_loop_image: [], fpc_description: '', fpc_printer_width: '',
  },
  lists: ['fpc_printer_bind'],
  pictures: { fpc_loop_image: 'loopImage' },
})

/**
 * Must give the same text for the same times, since rows are found by it. Without any times it is
 * empty, which stands for a queue without periods.
 */
const periodOf = ({ start, end }: Partial<foodPaihao.QueuePeriod>) => [start, end].map((time) => text(time, 5)).filter(Boolean).join('-')

/** Those of today's settings. Who waits since before they were changed belongs to each of them. */
const periodsOf = (context: Context) => queuesOf(context).fpc_time_period.map(periodOf)

const dateOf = (second: number) => dateTime(second).slice(0, 10)

/** The guests of a period that ends after midnight are those of the evening before. */
const dayOf = ({ start, end }: Partial<foodPaihao.QueuePeriod>, now: number) =>
  dateOf(text(start) > text(end) && new Date(now * 1000).getHours() < 12 ? now - 12 * 3600 : now)

serve(foodPaihao.getListData, (query, context) => {
  const { db, store, now } = context
  const asked = text(query.currentDate, 10) || dateOf(now)
  // For today the period decides the day: 22:00 to 01:30, asked at 01:00 on the 2nd, gives the
  // 1st. Any other date is taken as asked.
  const day = asked === dateOf(now) ? dayOf(query, now) : asked
  // Besides the period's own rows, this finds those in state 1 whose period has left the settings,
  // so that they don't vanish from the list.
  const numbers = db.sql.all`SELECT * FROM queue_numbers WHERE store = ${store} AND day = ${day}
    AND (period = ${periodOf(query)} OR state = 1 AND period NOT IN (SELECT value FROM json_each(${JSON.stringify(periodsOf(context))}))) ORDER BY id`
  const queues = queuesOf(context).fpc_paihao_item
  // Who waits in a queue that is no longer there must be seated all the same.
  const former = new Map(numbers.filter(({ queue, state }) => state === 1 && !queues.some(({ key }) => key === queue))
    .map(({ queue, title, prefix }) => [queue, { key: String(queue), title: String(title), prefix: String(prefix), min: '', max: '' }]))
  // Former queues come last, without a range of guests, as the rows keep only title and prefix.
  return [...queues, ...former.values()].map((queue) => ({
    ...queue,
    recordList: numbers.filter((row) => row.queue === queue.key).map(({ id, prefix, number, state, member, created }) => ({
      id: Number(id), fpr_number: `${prefix}${number}`, fpr_status: Number(state), fpr_member_id: Number(member), created_at: Number(created),
    })),
  }))
})

// With an id an existing number is moved to another state; without one a new number is drawn.
serve(foodPaihao.setData, ({ id, fpr_status, fpr_item_key, ...period }, context) => {
  const { db, store, now } = context
  if (whole(id)) {
    const state = whole(fpr_status)
    // States 2 and 3 name state 1 as the one to come from; any other passes an empty list.
    moveRow(db, 'queue_numbers', whole(id), { from: state === 2 || state === 3 ? 1 : [], to: state }, {}, store)
    return { id }
  }
  const { key, title, prefix } = queuesOf(context).fpc_paihao_item.find(({ key }) => key === fpr_item_key) ?? refuse('排号项已变化，请刷新后再试')
  const [day, span] = [dayOf(period, now), periodOf(period)]
  // Times must be among the settings, and leaving them out is accepted only if there are none.
  if (span ? !periodsOf(context).includes(span) : periodsOf(context).length) refuse('排号时间段已变化，请重新取号')
  // Rows of former periods count as well, because they are listed under every period. With A1 to
  // A4 from before a change the next is A5; with no rows the count starts from 0 and gives 1.
  const { last } = db.sql.get`SELECT coalesce(max(number), 0) last FROM queue_numbers WHERE store = ${store} AND day = ${day} AND queue = ${key}
    AND (period = ${span} OR period NOT IN (SELECT value FROM json_each(${JSON.stringify(periodsOf(context))})))`!
  const number = Number(last) + 1
  // Title and prefix are copied into the row, so it can still be listed once its queue is gone
  // from the settings.
  const { lastInsertRowid } = db.sql.run`INSERT INTO queue_numbers (store, day, period, queue, title, prefix, number, created)
    VALUES (${store}, ${day}, ${span}, ${key}, ${title}, ${prefix}, ${number}, ${now})`
  return { id: Number(lastInsertRowid), fpr_number: `${prefix}${number}` }
})

serve(foodPaihao.sendPrintBill, ({ recordId }, context) => {
  const { db, store } = context
  if (!db.sql.get`SELECT 1 FROM queue_numbers WHERE id = ${whole(recordId)} AND store = ${store}`) refuse('排号不存在')
  // Ends in a refusal either way; the settings only decide which message the till sees.
  refuse(queuesOf(context).fpc_printer_bind.length ? '本地服务器不连接云打印机' : '请先在排号设置中指定小票打印机')
})
