import { isOfNight } from '#shared/dayTimes.ts'
import type { Fact } from '#blocks/Facts.vue'
import type { RecordText } from '#blocks/list.ts'
import { formatTime } from '#blocks/time.ts'
import type { Id, Reply } from '#store/operation.ts'

// Tables and appointments, as calendars, lists and the dialog with the details show them.

export interface Booking {
  id: Id
  /** In whose calendar it stands. */
  day?: string
  /** Unix seconds. */
  at: number
  /** 1 waiting, 2 accepted, 3 done, 4 cancelled, 5 expired. */
  state: number
  name: string
  mobile: string
  note?: string
  /** Whose card was read for it. */
  member?: Id
  /** The table, the staff member or the project. */
  place: string
  details: Fact[]
  goods: string[]
  canEdit: boolean
  /** It has goods and no bill yet. */
  canPay: boolean
}

export interface BookingKind<Row = any> {
  read: (booking: Booking) => Promise<Reply<Row>>
  view: (row: Row) => Booking
  /** Opens its form; gives something when it was saved. */
  edit: (row: Row) => Promise<unknown>
  move: (id: Id, state: number) => Promise<Reply>
  goodsTitle: string
  /** The page that says which times can be booked. */
  settings: string
}

export const onArrival = '到店分配'

export const stateNames: Record<number, RecordText['state']> = {
  1: ['未接单', 'negative'], 2: ['已接单'], 3: ['已完成', 'positive'], 4: ['已撤销', 'muted'], 5: ['已过期', 'muted'],
}

export const stateOptions = (states: number[]) => states.map((value) => ({ value, label: stateNames[value]![0] }))

/** What a list says of a booking. */
export const bookingText = ({ name, mobile, note, place, state, at }: Booking): RecordText =>
  ({ heading: name, state: stateNames[state], lines: [['', formatTime(at, 'YYYY-MM-DD HH:mm')], ['', place], ['', mobile], ['', note]] })

/** The times of a day to choose from; those after midnight say so. */
export const timeLabel = (time: string, times: string[]) => `${isOfNight(time, times) ? '次日 ' : ''}${time}`

export const sameDayRules = [{ value: '1', label: '可预约当天' }, { value: '2', label: '不可预约当天' }]
