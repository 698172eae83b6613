/*
 * Turns two kinds of stored records, salon appointments and desk reservations, into the one form
 * in which bookings are shown, and passes changes back under the records' own field names. The row
 * that read replies with is what view and edit take, while move needs just the id and the new
 * state. Ids and states go through Number before they are compared, so text and numbers count
 * alike.
 */
import { openDialog } from '#blocks/dialog.ts'
import { formatDate, formatTime, parseTime } from '#blocks/time.ts'
import * as reserve from '#store/reserve.ts'
import * as reserveorder from '#store/reserveorder.ts'
import AppointmentEditor from './AppointmentEditor.vue'
import { onArrival, type BookingKind } from './booking.ts'
import DeskBookingEditor from './DeskBookingEditor.vue'
import { dateOf, readAppointment, timeOf } from './salon.ts'

export const salonBookings: BookingKind<reserve.Appointment> = {
  // The day must be there, since the appointment is first looked up among those of its day and the
  // date is split into parts. The view below puts it into each booking it makes.
  read: ({ id, day }) => readAppointment(id, day!),
  move: (id, prd_status) => reserve.setDetailData({ id, prd_status }),
  // The form gets its date from the stored year, month and day, not from the start in seconds.
  edit: (booked) => openDialog(AppointmentEditor, { id: booked.id, date: dateOf(booked) }),
  goodsTitle: '服务项',
  settings: 'reserveManageSet',
  view(row) {
    // A missing project id becomes NaN, which is not above 0, so such a row counts as an
    // appointment with staff.
    const isProject = Number(row.prd_project_id) > 0
    // A start of 0, or none, falls back to the stored parts: 2026, 5, 1 with 9 and 0 are read as
    // "2026-05-01 09:00". What can't be parsed becomes 0.
    const at = Number(row.prd_time_start) || (parseTime(`${dateOf(row)} ${timeOf(row)}`) ?? 0)
    // Of a project only its seconds may be there.
    const [day, time] = isProject ? [formatDate(at), formatTime(at, 'HH:mm')] : [dateOf(row), timeOf(row)]
    // Without a staff name, an id above 0 leaves the place empty, as somebody is assigned; without
    // such an id it is settled on arrival.
    const place = isProject ? row.project?.prp_name ?? '' : row.user?.pru_name ?? (Number(row.prd_user_id) > 0 ? '' : onArrival)
    // States 1 and 2 can still be edited, projects never. An invoice id of null counts as 0 and
    // allows paying, but an undefined one becomes NaN and doesn't. In the details the date of the
    // start is compared with the day as text, so both must be written alike: a start on 2026-05-02
    // in the calendar of 2026-05-01 is marked as the next day.
    return {
      id: row.id, day, at, state: Number(row.prd_status), place, member: row.prd_member_id,
      name: row.prd_people_name, mobile: row.prd_people_mobile, note: row.prd_remark, goods: (row.detailItem ?? []).map(({ rdi_goo_name }) => rdi_goo_name),
      canEdit: !isProject && Number(row.prd_status) < 3, canPay: Boolean(row.detailItem?.length) && Number(row.prd_settle_invoice_id) <= 0,
      details: [
        ['预约日期', formatTime(parseTime(day), 'YYYY年MM月DD日')],
        ['预约时间', isProject ? `${time}-${formatTime(row.prd_time_end, 'HH:mm')}` : `${formatDate(at) > day ? '次日 ' : ''}${time}`],
        ['会员', Number(row.prd_member_id) > 0 ? `${row.prd_member_name}（${row.prd_member_card_number}）` : ''],
        ['联系人', row.prd_people_name],
        ['联系电话', row.prd_people_mobile],
        ['预约人数', row.prd_people_number],
        ['备注', row.prd_remark],
        ['取消备注', Number(row.prd_status) === 4 ? row.prd_cancel_remark : ''],
        [isProject ? '项目' : '员工', place],
      ],
    }
  },
}

export const deskBookings: BookingKind<reserveorder.DeskReservation> = {
  // The id is enough here, and the view below gives no day.
  read: ({ id }) => reserveorder.getRecordInfo(id),
  move: (id, drr_status) => reserveorder.changeRecordData({ id, drr_status }),
  edit: ({ id }) => openDialog(DeskBookingEditor, { id }),
  goodsTitle: '菜单',
  settings: 'cyReserveSet',
  view(row) {
    // A desk id above 0 means that a table is assigned; its name may still be absent, and then the
    // place stays empty instead of promising one on arrival.
    const isGiven = Number(row.drr_desk_id) > 0
    return {
      id: row.id, at: Number(row.drr_start_date), state: Number(row.drr_status), place: isGiven ? row.desk?.dp_name ?? '' : onArrival,
      name: row.drr_people_name, mobile: row.drr_people_mobile, note: row.drr_remark, goods: (row.carRecord ?? []).map(({ rdi_goo_name }) => rdi_goo_name),
      canEdit: Number(row.drr_status) < 3, canPay: Boolean(row.carRecord?.length) && Number(row.prd_settle_invoice_id) <= 0,
      details: [
        ['预约时间', formatTime(row.drr_start_date, 'YYYY-MM-DD HH:mm')],
        ['联系人', row.drr_people_name],
        ['联系电话', row.drr_people_mobile],
        ['备注', row.drr_remark],
        ['取消备注', Number(row.drr_status) === 4 ? row.prd_cancel_remark : ''],
        ['桌号', row.desk?.dp_name ?? onArrival],
      ],
    }
  },
}
