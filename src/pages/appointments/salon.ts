import { memberName } from '#blocks/member.ts'
import type { MemberCard } from '#store/memberList.ts'
import type { Id, Reply } from '#store/operation.ts'
import * as reserve from '#store/reserve.ts'
import type { Appointment, ReserveProject } from '#store/reserve.ts'

const twoDigits = (part: unknown) => String(part).padStart(2, '0')

export const dateOf = ({ prd_time_year, prd_time_month, prd_time_day }: Appointment) => [prd_time_year, prd_time_month, prd_time_day].map(twoDigits).join('-')
export const timeOf = ({ prd_time_hour, prd_time_minute }: Partial<Appointment>) => `${twoDigits(prd_time_hour)}:${twoDigits(prd_time_minute)}`

/** The day, as the server is asked for it and as a booking keeps it. */
export function partsOf(date: string) {
  const [year, month, day] = date.split('-') as [string, string, string]
  return { year, month: String(Number(month)), day }
}

export const readDay = (date: string) => reserve.getCurrentReserveDetail(partsOf(date))

/** An appointment as its day has it: only there every server says who serves her, and what. Projects stand in no calendar. */
export async function readAppointment(id: Id, date: string): Promise<Reply<Appointment>> {
  const reply = await readDay(date)
  const data = reply.data.find((each) => String(each.id) === String(id))
  return reply.code === 200 && !data ? reserve.getDetailItemData(id) : { ...reply, data: data! }
}

/** The places that a time has left; none are counted where it has no limit. */
export function placesLeft({ time_hour_minute, limit_people_number }: ReserveProject['prp_period'][number], booked: Appointment[]) {
  const limit = Number(limit_people_number)
  return limit > 0 ? limit - booked.filter((each) => timeOf(each) === time_hour_minute && Number(each.prd_status) < 4).length : undefined
}

const contactOf = (read: MemberCard) => ({ prd_people_name: read.mem_memberRealName || memberName(read), prd_people_mobile: read.mem_memberMobile })

/** Gives whom to call about a booking: the member who is read, unless somebody else was typed. Of a wrong card nothing stays. */
export function useContact() {
  let filled: Partial<Appointment> = {}
  return ({ prd_people_name: name, prd_people_mobile: mobile }: Partial<Appointment>, read: MemberCard) => {
    const { prd_people_name, prd_people_mobile } = filled
    filled = contactOf(read)
    return {
      prd_people_name: name && name !== prd_people_name ? name : filled.prd_people_name,
      prd_people_mobile: mobile && mobile !== prd_people_mobile ? mobile : filled.prd_people_mobile,
    }
  }
}
