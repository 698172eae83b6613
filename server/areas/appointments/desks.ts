/*
 * Serves table reservations to the staff: the settings, the lists by day and by filter, the free
 * desks, and saving or moving a reservation. Reservations are the bookings of kind desk,
 * translated on the way out by shown and on the way in by setData. The times in the settings go
 * into both directions, because they decide which hours after midnight still belong to the evening
 * before.
 */
import { dayOf } from '#shared/dayTimes.ts'
import * as reserveorder from '#store/reserveorder.ts'
import { conditionsOf, since, until } from '../../http/filters.ts'
import { serveSingle } from '../../http/plainRecords.ts'
import { serve, type Context } from '../../http/serve.ts'
import { ids, text, whole } from '../../kit/input.ts'
import { pageOfRows } from '../../kit/lists.ts'
import { findRecord, recordsOf } from '../../kit/records.ts'
import { refuse } from '../../kit/refuse.ts'
import { dateTime } from '../../kit/times.ts'
import { isFound } from '../members/memberSearch.ts'
import { bookingsOn, findBooking, isTime, momentOf, readBooking, saveBooking, type Booking } from './bookings.ts'
import { moveWithOrder } from './till.ts'

/**
 * Adds the settings to the known kinds of records, so that they are typed wherever records are
 * read.
 */
declare module '../../kit/records.ts' {
  interface Kinds {
    deskBookingConfig: reserveorder.DeskReservationConfig
  }
}

/** Their limits are for members: the staff book and cancel as they see fit. */
const settings = serveSingle({
  kind: 'deskBookingConfig', read: reserveorder.getListData, save: reserveorder.setConfigData,
  blank: {
    drc_status: '1', drc_today_limit: '1', drc_cancel_hour: '0', drc_week_limit: [], drc_time_period: [], drc_special_demand: [], drc_loop_image: [], drc_description: '',
  },
  lists: ['drc_week_limit'],
  pictures: { drc_loop_image: 'loopImage' },
  // An empty cancel hour passes, while -1 or 1.5 is refused. The result is false when nothing is
  // wrong, and an empty list of times is accepted.
  wrong: ({ drc_cancel_hour, drc_time_period }) => !/^\d*$/.test(text(drc_cancel_hour)) ? '撤销时间格式不对' : !drc_time_period.every(({ start }) => isTime(start)) && '请选择时间',
})

const timesOf = (context: Context) => settings(context).drc_time_period.map(({ start }) => start)

serve(reserveorder.getConfig, (_, context) => ({
  reserveConfigInfo: settings.saved(context),
  deskTypeDataList: recordsOf(context.db, 'deskType', context.store, {}, 'dt_sort'),
}))

/**
 * On the outside a missing desk is -1, inside it is 0. For a reservation at 00:30 that belongs to
 * the night, reserve_date is the evening's date while drr_start_date keeps the real second.
 */
function shown({ id, choice, at, name, mobile, note, state, reason, bill, goods }: Booking, context: Context): reserveorder.DeskReservation {
  const desk = findRecord(context.db, 'desk', choice, context.store)
  return {
    id, drr_desk_id: choice || -1, drr_desk_type_id: desk?.dp_type_id ?? -1, drr_start_date: at, drr_end_date: '', reserve_date: dateTime(dayOf(at, timesOf(context))).slice(0, 10),
    drr_people_name: name, drr_people_mobile: mobile, drr_remark: note, drr_status: state, prd_cancel_remark: reason, prd_settle_invoice_id: bill,
    desk, carRecord: goods.map((dish) => ({ rdi_goo_name: dish.name })),
  }
}

// The midnight is worked out without the store's times. Otherwise a bookable 00:00 would turn the
// start of the day into that of the next.
serve(reserveorder.getCurrentReserveDetail, ({ calendarDate }, context) =>
  bookingsOn('desk', momentOf(calendarDate, '00:00'), timesOf(context), context).map((booking) => shown(booking, context)))

serve(reserveorder.getRecordInfo, (id, context) => shown(findBooking(ids(id)[0], context), context))

serve(reserveorder.getReserveData, (query, context) => {
  // Store and kind are fixed conditions, and the filters narrow them further. The newest
  // reservations come first, by id and not by the time of the visit.
  const { rows, page } = pageOfRows(context.db, { from: 'bookings', order: 'id DESC' }, [['store = ?', context.store], [`kind = 'desk'`], ...conditionsOf(query, {
    deskId: 'choice', status: 'state', queryInfo: ['name', 'mobile'], queryText: (member) => isFound('member', member), startTime: since('at'), endTime: until('at'),
    // The type belongs to the desk, so the filter goes through the desk records. Reservations
    // without a desk match none of them.
    typeId: (type) => [`choice IN (SELECT id FROM records WHERE kind = 'desk' AND data ->> 'dp_type_id' = ?)`, whole(type)],
  }, context)], query)
  return { list: rows.map((row) => shown(readBooking(row, context.db), context)), page }
})

/** Whether nobody else comes to the desk at that time. */
const isFree = (choice: number, at: number, id: number | undefined, { db, store }: Context) =>
  !db.sql.get`SELECT 1 FROM bookings WHERE store = ${store} AND at = ${at} AND kind = 'desk' AND choice = ${choice} AND state < 3 AND id <> ${id ?? 0}`

serve(reserveorder.getReserveDeskPosition, ({ desk_type_id, reserve_date, reserve_time }, context) => {
  // Uses the same times as setData, so a desk is checked for the very second at which it would be
  // saved.
  const at = momentOf(reserve_date, reserve_time, timesOf(context))
  return recordsOf(context.db, 'desk', context.store, { dp_type_id: whole(desk_type_id) }, 'dp_sort')
    .map((desk) => ({ ...desk, lockStatus: isFree(desk.id, at, 0, context) }))
})

serve(reserveorder.setData, (sent, context) => {
  // Without an id this is a new reservation. An id that the store doesn't have is refused by
  // findBooking.
  const before = whole(sent.id) ? findBooking(sent.id, context) : undefined
  const at = momentOf(sent.reserve_date, sent.drr_start_date, timesOf(context))
  const choice = Number(sent.drr_desk_id) > 0 ? whole(sent.drr_desk_id) : 0
  // Checked just when the desk or the time changes, so a note can be edited without looking at the
  // desk again. A new reservation has nothing before it and is checked whenever it names a desk.
  if (choice && (choice !== before?.choice || at !== before.at)) {
    const { dp_name } = findRecord(context.db, 'desk', choice, context.store) ?? refuse('桌号不存在或已被删除')
    // Only the same start time collides: 18:00 and 19:00 at one desk can both be booked.
    if (!isFree(choice, at, before?.id, context)) refuse(`${dp_name}在该时间已被预约，请选择其他桌号`)
  }
  // The order of the spread matters. An existing reservation keeps its state, member and goods
  // whatever was sent, while the fields after it are replaced.
  saveBooking({
    goods: [], member: 0, state: whole(sent.drr_status) || 2, ...before, kind: 'desk', at, choice,
    name: text(sent.drr_people_name, 50, '姓名'), mobile: text(sent.drr_people_mobile, 20, '联系电话'), note: text(sent.drr_remark, 500, '备注'),
  }, context)
})

// Goes through the till's function instead of moveBooking, so that an order made from the
// reservation is dealt with too.
serve(reserveorder.changeRecordData, ({ id, drr_status }, context) => moveWithOrder(id, drr_status, context))
