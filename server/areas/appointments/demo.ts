/*
 * Fills a demo shop with booking settings, projects and a plausible set of salon and table
 * bookings. Opening it writes the settings and records of each store, and the history then draws
 * on them, so it has to come second. Each attempt picks a time, a customer and a state from the
 * shop's random source, and is dropped when the places are taken. Bookings are saved and moved
 * with the same functions that the running shop uses, so they obey the same rules on states.
 */
import type { ReserveProject } from '#store/reserve.ts'
import { picture, pictureAddress } from '../../kit/pictures.ts'
import { recordsOf } from '../../kit/records.ts'
import { after, dateTime, startOfDay } from '../../kit/times.ts'
import type { Demo, DemoShop } from '../demo.ts'
import { moveBooking, saveBooking, type Booking } from './bookings.ts'

/**
 * Bookings fall on days 0 to 13 counted from today, and projects open on days 0 to 14.
 */
const days = 14
const hours = ['10:00', '11:30', '13:30', '15:00', '16:30', '18:00', '19:30']
const meals = ['11:30', '12:00', '12:30', '17:30', '18:00', '18:30', '19:00', '19:30']
/**
 * Three of the seven are empty, so many bookings carry no note.
 */
const notes = ['', '', '', '带一位孩子', '请安排靠窗的位置', '第一次来', '会晚到十分钟左右']

const guests = ['林女士', '陈先生', '赵小姐', '周先生', '孙女士', '徐小姐', '高先生', '欧阳女士', '阿依古丽·买买提', '何太太']

/** What each position serves. */
const served: Record<string, string[]> = { 茶艺师: ['茶艺体验课', '肩颈舒缓', '现泡清茶'], 点心师: ['手工点心课'] }

/**
 * Here every is the distance between open days, and an empty list of times means that the project
 * runs all day.
 */
const projects: { type: string; name: string; shape: 'cake' | 'lotus' | 'house'; price: number; people: number; every: number; times: [string, string][]; sameDay?: boolean; text: string }[] = [
  { type: '手作课程', name: '中秋点心手作课', shape: 'cake', price: 128, people: 6, every: 2, times: [['10:00', '12:00'], ['15:00', '17:00']], text: '现场制作桂花糕与绿豆糕，材料与围裙由本店准备，成品可以带走。' },
  { type: '手作课程', name: '亲子茶艺体验', shape: 'lotus', price: 88, people: 4, every: 3, times: [['14:00', '15:30']], sameDay: true, text: '适合六岁以上的孩子，一位家长陪同。' },
  { type: '茶会', name: '春茶品鉴日', shape: 'house', price: 0, people: 20, every: 4, times: [], text: '二楼茶室全天开放，随到随品，每次可为二十位以内的客人留座。' },
]

/**
 * Cuts by position, so the time must be written with two digits each: 13:30 adds 13 * 3600 + 30 *
 * 60 = 48600 seconds.
 */
const timeOn = (day: number, time: string) => day + Number(time.slice(0, 2)) * 3600 + Number(time.slice(3)) * 60

export const appointments: Demo = {
  open(shop) {
    for (const store of shop.stores) {
      openSalon(shop, store)
      shop.ownTo(store, 'deskBookingConfig', {
        drc_status: '1', drc_today_limit: '1', drc_cancel_hour: '2', drc_week_limit: ['1', '2', '3', '4', '5', '6', '7'],
        drc_time_period: meals.map((start, index) => ({ id: index + 1, start, end: '' })), drc_special_demand: [{ value: '儿童座椅' }, { value: '生日布置' }],
        drc_loop_image: [], drc_description: '<p>座位保留十五分钟，包间请提前一天预约。</p>',
      })
    }
  },

  history(shop) {
    for (const store of shop.stores) {
      // These are attempts. Fewer bookings are kept, as full times are skipped.
      for (let count = 0; count < 100; count++) {
        bookSalon(shop, store)
        bookDesk(shop, store)
      }
    }
  },
}

function openSalon({ db, desk, ownTo, picture: draw, services }: DemoShop, store: number) {
  ownTo(store, 'salonSettings', {
    prp_status: '1', prp_today_limit: '1', prp_cancel_hour: '3', prp_period: hours.map((time_hour_minute, index) => ({ id: index + 1, time_hour_minute, limit_people_number: '3' })),
    prp_cancel_reason: [{ reason: '临时有事' }, { reason: '改约其他时间' }], prp_fast_phrase: [{ phrase: '请提前十分钟到店' }],
  })
  for (const { id, position_id } of recordsOf(db, 'staff', store)) {
    const position = recordsOf(db, 'position').find((each) => each.id === position_id)!.prp_name
    // A position that serves nothing gets an empty list, and bookSalon leaves such staff out.
    ownTo(store, 'served', { staff: id, goods: services.filter(({ name }) => served[position]?.includes(name)).map(({ goods }) => goods) })
  }
  const today = startOfDay(desk.now)
  // Remembers the type records already made, so that projects of one type share it. The first
  // project of a type lends it its picture.
  const types = new Map<string, number>()
  for (const { type, name, shape, price, people, every, times, sameDay, text } of projects) {
    const image = pictureAddress(picture(db, draw(shape, '#8fb573', '#5d8f45'))!.path)
    if (!types.has(type)) types.set(type, ownTo(store, 'projectType', { prt_name: type, prt_cover_image: image }))
    // With every at 4 this gives the days 0, 4, 8 and 12.
    const open = Array.from({ length: days + 1 }, (_, day) => day).filter((day) => day % every === 0)
    ownTo(store, 'project', {
      prp_type: types.get(type), prp_name: name, prp_cover_image: image, prp_price: price, prp_people_number: people, prp_detail: `<p>${text}</p>`,
      prp_status: '1', prp_today_limit: sameDay ? '1' : '2', prp_time_end: after(today, days + 1, 5) - 1,
      events: open.map((day) => dateTime(after(today, day, 5)).slice(0, 10).replaceAll('-', '/')),
      reserveTime: times.map(([start, end], index) => ({ id: index + 1, rpt_time_start: timeOn(today, start), rpt_time_end: timeOn(today, end) })),
    } satisfies Partial<ReserveProject>)
  }
}

/**
 * Takes the random source first and the list afterwards. The list must not be empty, or the result
 * is undefined despite its type.
 */
const picking = (random: () => number) => <Item>(list: Item[]) => list[Math.floor(random() * list.length)]!

/** A member or, as often, somebody new. */
function customer({ db, members, random }: DemoShop): Pick<Booking, 'member' | 'name' | 'mobile' | 'note'> {
  const pick = picking(random)
  // Gives false for a newcomer, which skips the query below and is stored as member 0.
  const member = random() < 0.5 && pick(members())
  const row = member ? db.sql.get`SELECT called, phone FROM members WHERE id = ${member}` : undefined
  // The random part is padded to four digits, so 42 becomes 0042 and the number keeps its length.
  return {
    member: member || 0, name: String(row?.called ?? pick(guests)), mobile: String(row?.phone ?? `1990018${String(Math.floor(random() * 10000)).padStart(4, '0')}`),
    note: pick(notes),
  }
}

/** Comes within the next two weeks, unless others have taken the places. */
function book({ db, desk, random, ...shop }: DemoShop, store: number, places: number, times: string[], booked: Pick<Booking, 'kind' | 'choice' | 'goods'>) {
  const at = timeOn(after(startOfDay(desk.now), Math.floor(random() * days), 5), picking(random)(times))
  // Can be true for times earlier today, as day 0 is among the days drawn.
  const isOver = at < desk.now
  // A quarter of those still to come wait for acceptance. Past ones start as accepted, because
  // only an accepted booking can be completed below.
  const state = !isOver && random() < 0.25 ? 1 : 2
  const who = customer({ db, desk, random, ...shop })
  const isCancelled = random() < 0.1
  // Salon bookings share the places of a time whoever serves them, while tables are counted desk
  // by desk. Bookings without a desk have choice 0 and are counted together.
  const { taken } = db.sql.get`SELECT count(*) taken FROM bookings WHERE store = ${store} AND at = ${at} AND kind = ${booked.kind} AND (kind = 'salon' OR choice = ${booked.choice})`!
  if (Number(taken) >= places) return
  const id = saveBooking({ ...booked, ...who, at, state }, { db, store })
  // Cancelling comes first when both apply, so a past booking ends up either cancelled or
  // completed.
  if (isOver || isCancelled) moveBooking(id, isCancelled ? 4 : 3, { db, store })
}

function bookSalon(shop: DemoShop, store: number) {
  const { db, random, services } = shop
  const pick = picking(random)
  // Staff without services are left out, since there would be nothing to pick from.
  const { staff, goods } = pick(recordsOf(db, 'served', store).filter((each) => each.goods.length))
  const wanted = pick(goods)
  const service = services.find((each) => each.goods === wanted)!
  // The 3 places match the limit that openSalon sets for each time. One booking in five leaves the
  // staff member open.
  book(shop, store, 3, hours, { kind: 'salon', choice: random() < 0.8 ? staff : 0, goods: [{ id: wanted, name: service.name }] })
}

/** Some have chosen their dishes already. */
function bookDesk(shop: DemoShop, store: number) {
  const { db, random, wares } = shop
  const pick = picking(random)
  const dish = pick(wares.filter(({ specification }) => !specification))
  const isGiven = random() < 0.7
  const desk = pick(recordsOf(db, 'desk', store)).id
  // A given desk takes one party at a time, while up to nine parties may come at the same time
  // without one.
  book(shop, store, isGiven ? 1 : 9, meals, { kind: 'desk', choice: isGiven ? desk : 0, goods: random() < 0.2 ? [{ id: dish.goods, name: dish.name }] : [] })
}
