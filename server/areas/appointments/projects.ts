/*
 * Serves the bookable projects and turns a party's request for one into a booking. The request is
 * checked from the day down to the time and the number of people, and the first check that fails
 * ends it with a message. The booking is saved after all of them, with the project's id as its
 * choice and no goods.
 */
import * as reserve from '#store/reserve.ts'
import { servePlain } from '../../http/plainRecords.ts'
import type { Context } from '../../http/serve.ts'
import { text, whole } from '../../kit/input.ts'
import { refuse } from '../../kit/refuse.ts'
import { after, dateTime, startOfDay } from '../../kit/times.ts'
import { saveBooking } from './bookings.ts'

declare module '../../kit/records.ts' {
  interface Kinds {
    projectType: reserve.ReserveType
    project: reserve.ReserveProject
  }
}

servePlain({ kind: 'projectType', ownByStore: true, all: reserve.getReserveTypeList, order: 'id' })

export const projects = servePlain({
  kind: 'project', ownByStore: true, all: reserve.getReserveProjectList, filters: { type: 'prp_type' }, on: ['prp_status', '1'], order: 'id',
})

/** Books a project for a party, for one of its times or the whole day. */
export function bookProject(sent: Partial<reserve.Appointment>, context: Context) {
  const { id, events = [], reserveTime = [], prp_today_limit, prp_people_number } = projects.find(sent.prd_project_id, context)
  const day = startOfDay(whole(sent.prd_date))
  const today = startOfDay(context.now)
  if (day < today || !events.includes(dateTime(day).slice(0, 10).replaceAll('-', '/'))) refuse('该时间不在可预约时间范围内!')
  if (day === today && Number(prp_today_limit) === 2) refuse('当天不可预约')
  const slot = reserveTime.find((each) => String(each.id) === String(sent.prd_time_id))
  if (reserveTime.length && !slot) refuse('请选择预约时间段！')
  // A time is stored as a moment on a day of its own, so its distance from that day's midnight is
  // carried over to the booked day: 14:00 gives day + 50400. A project without times takes the
  // whole day.
  const [at, ends] = slot ? [slot.rpt_time_start, slot.rpt_time_end].map((time) => day + time - startOfDay(time)) as [number, number] : [day, after(day, 1, 5) - 1]
  // The end counts, not the start: a time from 14:00 to 15:00 can still be booked at 14:30.
  if (ends < context.now) refuse('该预约时间段不在可预约时间范围内!')
  const people = whole(sent.prd_people_number) || refuse('请选择预约人数')
  if (people > Number(prp_people_number)) refuse(`每次最多可预约${Number(prp_people_number)}人`)
  const member = whole(sent.prd_member_id)
  if (member) context.ledger.member(member)
  saveBooking({
    kind: 'project', at, ends, slot: slot && Number(slot.id), people, choice: id, state: 2, member, goods: [],
    name: text(sent.prd_people_name, 50, '预约人姓名'), mobile: text(sent.prd_people_mobile, 20, '预约人手机号'), note: text(sent.prd_remark, 500, '备注'),
  }, context)
}
