import { dayOf, isOfNight } from '#shared/dayTimes.ts'
import type { Context } from '../../http/serve.ts'
import type { Database, Row } from '../../kit/database.ts'
import { whenDue } from '../../kit/due.ts'
import { text, whole } from '../../kit/input.ts'
import { refuse } from '../../kit/refuse.ts'
import { moveRow, saveRow, stateChanged } from '../../kit/rows.ts'
import { after, dateTime, startOfDay } from '../../kit/times.ts'
import { whenErased } from '../members/members.ts'

// What desks, the salon and projects have in common: somebody comes at a time, and the booking goes from state to state.

export interface Booking {
  id: number
  kind: 'desk' | 'salon' | 'project'
  at: number
  state: number
  /** The desk, staff member or project; 0 when it is given on arrival. */
  choice: number
  member: number
  name: string
  mobile: string
  note: string
  goods: { id: number; name: string }[]
  /** Why it was cancelled. */
  reason?: string
  /** Of a project: how many come, and for which of its times. */
  people?: number
  slot?: number
  ends?: number
  held: number
  bill: number
}

export function readBooking({ data, member, held, bill, ...row }: Row, { sql }: Database): Booking {
  // Once its bill is undone it can be paid for again.
  const stands = bill && sql.get`SELECT 1 FROM bills WHERE id = ${bill} AND state IN (1, 4)`
  return { goods: [], ...JSON.parse(data), ...row, member: member ?? 0, held: held ?? 0, bill: stands ? bill : 0 }
}

export function findBooking(id: unknown, { db, store }: Context) {
  const row = db.sql.get`SELECT * FROM bookings WHERE id = ${whole(id)} AND store = ${store}`
  return row ? readBooking(row, db) : refuse('预约不存在或已被删除')
}

/** Those of a day and its night, in the order in which they come. */
export function bookingsOn(kind: Booking['kind'], day: number, times: string[], { db, store }: Context) {
  return db.sql.all`SELECT * FROM bookings WHERE store = ${store} AND at >= ${day} AND at < ${after(day, 2, 5)} AND kind = ${kind} ORDER BY at, id`
    .map((row) => readBooking(row, db)).filter(({ at }) => dayOf(at, times) === day)
}

/** A time of day, such as 08:30. */
export const isTime = (value: unknown) => /^([01]\d|2[0-3]):[0-5]\d$/.test(text(value))

/** The second of a local date and time, such as 2026-05-01 and 18:30. After midnight it may be one of the times of that night. */
export function momentOf(date: unknown, time: unknown, times: string[] = []) {
  const written = `${text(date)} ${text(time)}`
  const at = Date.parse(written.replace(' ', 'T')) / 1000
  if (dateTime(at) !== written) refuse('请选择预约时间')
  return isOfNight(text(time), times) ? after(at, 1, 5) : at
}

/** Makes a booking, or changes one that is still to come. */
export function saveBooking({ id, kind, at, state, choice, member, name, mobile, note, held: _, bill: __, ...data }: Omit<Booking, 'id' | 'held' | 'bill'> & Partial<Booking>, { db, store }: Pick<Context, 'db' | 'store'>) {
  if (!name) refuse('请填写联系人')
  if (!mobile) refuse('请填写联系电话')
  if (![1, 2].includes(state)) refuse(stateChanged)
  // Who waits for a table may still come in the night.
  const due = kind === 'desk' ? null : after(startOfDay(at), 1, 5)
  return saveRow(db, 'bookings', id, { kind, store, at, state, due, choice, member: member || null, name, mobile, note, data: JSON.stringify(data) })
}

whenDue('bookings', 'state = 1', ({ id }, db) => moveRow(db, 'bookings', id, { from: 1, to: 5 }))

const before: Record<string, number[]> = { 2: [1], 3: [2], 4: [1, 2] }

/** Accepts a booking, completes or cancels it. */
export function moveBooking(id: unknown, state: unknown, { db, store }: Pick<Context, 'db' | 'store'>) {
  moveRow(db, 'bookings', whole(id), { from: before[text(state)] ?? refuse(stateChanged), to: whole(state) }, {}, store)
}

/** What was booked has been paid for, with the order that it had become at the till. */
export function billBooking(held: number, bill: number, { db }: Context) {
  db.sql.run`UPDATE bookings SET bill = ${bill}, held = NULL WHERE held = ${held}`
}

whenErased((member, { sql }) => void sql.run`DELETE FROM bookings WHERE member = ${member}`)
