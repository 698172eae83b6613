/*
 * Serves the salon's calendar: its settings, what can be chosen for a booking, the bookings
 * themselves and every change to them. Stored bookings pass through one function that gives them
 * the field names of the client. A change takes one of three ways: a mere change of state goes to
 * the till's code, a project to its own checks, and the rest is built, checked and saved here. The
 * times in the settings decide both to which calendar day a late booking belongs and how many
 * places a time has.
 */
import { dayOf } from '#shared/dayTimes.ts'
import * as reserve from '#store/reserve.ts'
import { conditionsOf } from '../../http/filters.ts'
import { serveSingle } from '../../http/plainRecords.ts'
import { serve, type Context } from '../../http/serve.ts'
import { ids, list, text, whole } from '../../kit/input.ts'
import { pageOfRows } from '../../kit/lists.ts'
import { picture } from '../../kit/pictures.ts'
import { findRecord, recordsOf } from '../../kit/records.ts'
import { refuse } from '../../kit/refuse.ts'
import { dateTime, startOfDay } from '../../kit/times.ts'
import { articleOf } from '../goods/articles.ts'
import { bookingsOn, findBooking, isTime, momentOf, readBooking, saveBooking, type Booking } from './bookings.ts'
import { bookProject, projects } from './projects.ts'
import { changeOrder, moveWithOrder } from './till.ts'

declare module '../../kit/records.ts' {
  interface Kinds {
    salonSettings: reserve.ReserveProject
    /** What a staff member serves, by the ids of the goods. Whom nobody has linked with any serves them all. */
    served: { staff: number; goods: number[] }
  }
}

const settings = serveSingle({
  kind: 'salonSettings',
  blank: {
    prp_status: '1', prp_today_limit: '1', prp_cancel_hour: '0', prp_period: [], prp_cancel_reason: [], prp_fast_phrase: [],
    prp_user_id: '', prp_people_number: '', prp_time_start: '', prp_time_end: '', prp_detail: '',
  },
  save: reserve.setData,
  // An empty number of hours passes, '1.5' does not. False means that nothing is wrong.
  wrong: ({ prp_cancel_hour, prp_period }) => !/^\d*$/.test(text(prp_cancel_hour)) ? '撤销时间格式不对'
    : !prp_period.every(({ time_hour_minute }) => isTime(time_hour_minute)) && '请选择时间',
})

/** With an id a project, without one the salon, of which nothing may be saved. */
serve(reserve.getConfig, ({ id }, context) => whole(id) ? projects.read(id, context) : settings.saved(context)!)

const timesOf = (context: Context) => settings(context).prp_period.map(({ time_hour_minute }) => time_hour_minute)

serve(reserve.getReserveConfigData, (_, context) => {
  const { db, store } = context
  const goods = db.sql.all`SELECT id, name goo_name FROM goods WHERE status = 1 AND kind = 2 AND specified = 0 ORDER BY sort, id DESC` as unknown as reserve.ReserveOptions['allGoodsData']
  // A missing entry and an empty one differ below: get gives undefined for staff without a record,
  // which ?? true turns into all goods, while a record with an empty list leaves none.
  const served = new Map(recordsOf(db, 'served', store).map((record) => [record.staff, record.goods]))
  return {
    reserveConfig: settings.saved(context),
    allGoodsData: goods,
    userData: recordsOf(db, 'staff', store, { pru_status: '1' }).map(({ id, pru_name, pru_avatar }) =>
      ({ id, pru_name, coverImage: picture(db, pru_avatar), goodsLinkArray: goods.filter((each) => served.get(id)?.includes(Number(each.id)) ?? true) })),
  }
})

function shown({ id, kind, at, state, choice, member, name, mobile, note, goods, reason = '', people, slot, ends, bill }: Booking, context: Context): reserve.Appointment {
  const { db } = context
  // After midnight it stands in the calendar of the day before.
  const [prd_time_year, month, prd_time_day] = dateTime(kind === 'salon' ? dayOf(at, timesOf(context)) : at).split(/\D/) as [string, string, string]
  // The clock time comes from the real moment, though the date above may be the day before: 00:30
  // on 8 May can show as the 7th with hour 00 and minute 30. When such a booking is saved again,
  // momentOf gets the salon's times to find the moment.
  const [prd_time_hour, prd_time_minute] = dateTime(at).slice(-5).split(':') as [string, string]
  const who = member ? db.sql.get`SELECT called, phone, card FROM members WHERE id = ${member}` : undefined
  // The choice is a staff id for the salon and a project id for a project, so the kind decides
  // where to look. False or undefined adds no fields when it is spread below.
  const user = kind === 'salon' && findRecord(db, 'staff', choice)
  const project = kind === 'project' && findRecord(db, 'project', choice)
  // Name and mobile are those written down with the booking, while the prd_member fields show what
  // the member's row says now. The month loses its leading zero ('05' becomes '5'), but the day
  // keeps it.
  return {
    id, prd_time_year, prd_time_month: String(Number(month)), prd_time_day, prd_time_hour, prd_time_minute, prd_time_second: '',
    prd_people_name: name, prd_people_mobile: mobile, prd_remark: note, prd_cancel_remark: reason, prd_status: state, prd_settle_invoice_id: bill,
    prd_member_id: member, prd_member_name: String(who?.called ?? ''), prd_member_mobile: String(who?.phone ?? ''), prd_member_card_number: String(who?.card ?? ''),
    prd_user_id: kind === 'salon' ? choice : 0, ...user && { user: { id: user.id, pru_name: user.pru_name } },
    detailItem: goods.map((each) => ({ rdi_goods_id: each.id, rdi_goo_name: each.name })),
    prd_date: project ? startOfDay(at) : '', prd_time_start: at, prd_time_end: ends ?? '',
    ...project && { prd_project_id: choice, prd_time_id: slot, prd_people_number: people, project: { id: project.id, prp_name: project.prp_name } },
  }
}

serve(reserve.getDetailItemData, (id, context) => shown(findBooking(ids(id)[0], context), context))

serve(reserve.getCurrentReserveDetail, ({ year, month, day }, context) => {
  // Year 2025, month 5 and day 7 give '2025-05-07'.
  const date = [text(year), text(month).padStart(2, '0'), text(day).padStart(2, '0')].join('-')
  return bookingsOn('salon', momentOf(date, '00:00'), timesOf(context), context).map((booking) => shown(booking, context))
})

serve(reserve.getReserveDetailData, (query, context) => {
  const { rows, page } = pageOfRows(context.db, { from: 'bookings', order: 'id DESC' }, [
    ['store = ?', context.store], [`kind <> 'desk'`], ...conditionsOf(query, { status: 'state', text: ['name', 'mobile'] }, context),
  ], query)
  return { list: rows.map((row) => shown(readBooking(row, context.db), context)), page }
})

/** Moves a booking to another state when nothing else is sent, or else saves the whole of it. */
serve(reserve.setDetailData, (sent, context) => {
  // The keys must be exactly these two. With a remark sent along, for example, the request counts
  // as a whole save, and the state of an existing booking stays as it is.
  if (whole(sent.id) && Object.keys(sent).toSorted().join() === 'id,prd_status') return moveWithOrder(sent.id, sent.prd_status, context)
  if (whole(sent.prd_project_id)) return bookProject(sent, context)
  const before = whole(sent.id) ? findBooking(sent.id, context) : undefined
  if (before && before.kind !== 'salon') refuse('该预约不能修改')
  const { prd_time_year, prd_time_month, prd_time_day, prd_time_hour, prd_time_minute } = sent
  // An existing booking keeps its state whatever prd_status says. A new one takes the state sent,
  // or 2 when there is none.
  const booking = {
    id: before?.id, kind: 'salon' as const, state: before?.state ?? (whole(sent.prd_status) || 2),
    at: momentOf([prd_time_year, text(prd_time_month).padStart(2, '0'), prd_time_day].join('-'), `${text(prd_time_hour)}:${text(prd_time_minute)}`, timesOf(context)),
    choice: whole(sent.prd_user_id), member: whole(sent.prd_member_id),
    name: text(sent.prd_people_name, 50, '联系人'), mobile: text(sent.prd_people_mobile, 20, '联系电话'), note: text(sent.prd_remark, 500, '备注'),
    goods: bookedGoods(sent.reserveItemData, before, context),
  }
  // Staff are looked up only when the choice changes, so a booking can still be edited after its
  // staff member was deleted. Zero means that nobody was chosen.
  if (booking.choice !== before?.choice && booking.choice && !findRecord(context.db, 'staff', booking.choice, context.store)) refuse('员工不存在')
  if (booking.member) context.ledger.member(booking.member)
  // An unchanged moment isn't checked again. Otherwise a new remark would be refused once booking
  // is switched off or the time is full.
  if (booking.at !== before?.at) checkPlaces(booking, context)
  saveBooking(booking, context)
  // This needs the booking as it was read before saving: the order at the till is changed by the
  // difference between the old goods and the new ones, and a booking read afresh would show none.
  if (before) changeOrder(before, booking, context)
})

function bookedGoods(wanted: unknown, before: Booking | undefined, { db }: Context) {
  // Goods already in the booking keep their entry with its old name, even if they were deleted
  // since. Others must exist without a specification (0), or the save ends here.
  return list(wanted).flatMap(ids).map((id) =>
    before?.goods.find((each) => each.id === id) ?? { id, name: articleOf(db, id, 0)?.name ?? refuse('服务项不存在或已被删除') })
}

function checkPlaces({ id, at }: { id?: number; at: number }, context: Context) {
  const { prp_status, prp_today_limit, prp_period } = settings(context)
  if (Number(prp_status) !== 1) refuse('未开启预约功能')
  const times = timesOf(context)
  const day = dayOf(at, times)
  // Who is booked for today may still come at another time.
  if (!id && Number(prp_today_limit) === 2 && day === dayOf(context.now, times)) refuse('已设置不可预约当天')
  // A time may stand in the settings more than once, and then the largest limit counts. What isn't
  // a number counts as 0.
  const limits = prp_period.filter(({ time_hour_minute }) => time_hour_minute === dateTime(at).slice(-5)).map(({ limit_people_number }) => Number(limit_people_number) || 0)
  // States from 4 on, which include cancelled, free their place. The booking itself is left out,
  // so that it doesn't compete with its own old entry.
  const taken = bookingsOn('salon', day, times, context).filter((other) => other.at === at && other.state < 4 && other.id !== id).length
  // Without a limit a time takes no new bookings, but who is booked may move there.
  const isMove = id && limits.some((limit) => limit <= 0)
  // With a limit of 2, one other booking leaves room and two do not. A time that isn't in the
  // settings has no limits, so the maximum is 0 and even 0 taken is refused, also for a move.
  if (!isMove && taken >= Math.max(0, ...limits)) refuse('当前时间段可预约人数已满,不可预约')
}
