import { formatAmount } from '#shared/amount.ts'
import { NEVER } from '#shared/time.ts'
import type { MemberLevel } from '#store/memberLevel.ts'
import type { Database } from '../../kit/database.ts'
import { findRecord, recordsOf, type Stored } from '../../kit/records.ts'
import { refuse } from '../../kit/refuse.ts'
import { declareSettings, figure, onOff, setting } from '../../kit/settings.ts'
import type { Booking } from '../../ledger/booking.ts'
import { whenPaid, type Ledger } from '../../ledger/ledger.ts'
import { giftsOf, type GiftIds } from '../cards/gifts.ts'
import { endOf } from '../cards/validity.ts'

type Level = Stored<'memberLevel'>

declareSettings({ member_level_upgradeStatus: onOff(), member_level_growRate: figure('1') })

/** Levels number the kinds of validity in an order of their own. */
export const validityOf = ({ mcl_time_type, mcl_start_time, mcl_end_time }: MemberLevel) =>
  [{ 1: 1, 2: 3, 3: 2 }[Number(mcl_time_type)], mcl_start_time, mcl_end_time] as const

/** Only levels that are sold end. */
function endOfLevel(level: Level, now: number) {
  const ends = isSold(level) ? endOf(...validityOf(level), now) : NEVER
  return ends > now ? ends : refuse(`${level.mcl_level_name}的有效期已过，请选择其他级别`)
}

/** The level of a new card, and when that ends; maybe as it was when it was sold. */
export function levelWith(db: Database, id: unknown, now: number, sold: GiftIds['sold'] = {}) {
  const level = findRecord(db, 'memberLevel', id)
  return level && { id: level.id, ends: endOfLevel({ ...level, ...sold[level.id] }, now) }
}

/** What a member gets for reaching a level; the bill tells that she had it. */
export function giftsOfLevel(db: Database, level: Level, now: number) {
  const note = `升级为${level.mcl_level_name}`
  return {
    money: [{ amount: formatAmount(level.mcl_gift_money), source: '升级奖励', note }],
    points: [{ amount: formatAmount(level.mcl_gift_point), source: '升级奖励', note }],
    ...giftsOf(db, level, now).gifts,
    data: { giftsOfLevel: level.id },
  } satisfies Partial<Booking>
}

const isSold = (level: Level | undefined) => level?.mcl_type === 'pay'
const growthFor = ({ mcl_grow_rate }: Level) => formatAmount(mcl_grow_rate)

interface Desk {
  db: Database
  store: number
  ledger: Pick<Ledger, 'member' | 'book'>
  now: number
}

/** Puts a member on a level, whose validity begins now. Between levels that never end, her card keeps the end that it was given. */
export function setLevel({ db, now }: Desk, member: number, level: Level) {
  const before = db.sql.get`SELECT level, ends FROM members WHERE id = ${member}`!
  const ends = isSold(level) || isSold(findRecord(db, 'memberLevel', before.level)) ? endOfLevel(level, now) : before.ends!
  db.sql.run`UPDATE members SET level = ${level.id}, ends = ${ends} WHERE id = ${member}`
}

/** Moves a member to a level, perhaps because of a purchase. She gets its gifts, but only once, and not on the way down. */
export function promote(desk: Desk, id: number, level: Level, purchase?: number) {
  const { db, ledger, now } = desk
  const member = ledger.member(id)
  const before = findRecord(db, 'memberLevel', member.level)
  const isLower = before && !isSold(before) && !isSold(level) && growthFor(level) < growthFor(before)
  const gifts = isLower ? {} : firstGiftsOf(db, id, level, now)
  setLevel(desk, id, level)
  ledger.book({ kind: 'memberUpgrade', member, note: `${isLower ? '变更' : '升级'}为${level.mcl_level_name}`, ...gifts, data: { ...gifts.data, purchase } })
}

const hadGifts = ({ sql }: Database, member: number, level: Level) =>
  Boolean(sql.get`SELECT 1 FROM bills WHERE member = ${member} AND state IN (1, 4) AND data ->> 'giftsOfLevel' = ${level.id}`)

/** What a level gives a member who has not had it before. */
export const firstGiftsOf = (db: Database, member: number, level: Level, now: number): Partial<ReturnType<typeof giftsOfLevel>> =>
  hadGifts(db, member, level) ? {} : giftsOfLevel(db, level, now)

/** What has ended of that, by name. */
export const endedGiftsOf = (db: Database, member: number, level: Level, now: number) => hadGifts(db, member, level) ? [] : giftsOf(db, level, now).ended

/** What is sold stands above what growth reaches. */
const rankOf = (level: Level) => [Number(isSold(level)), isSold(level) ? formatAmount(level.mcl_card_price) : growthFor(level)] as const

/** Puts a member on a level that she was given, unless her own is higher, or the same and ends no sooner. */
export function raise(desk: Desk, id: number, level: Level) {
  const { level: held, ends } = desk.ledger.member(id)
  const before = findRecord(desk.db, 'memberLevel', held)
  const [sold, worth] = rankOf(level)
  const [wasSold, wasWorth] = before ? rankOf(before) : [0, 0]
  const isHigher = wasSold > sold || (wasSold === sold && wasWorth > worth)
  if (!isHigher && !(held === level.id && ends >= endOfLevel(level, desk.now))) setLevel(desk, id, level)
}

/** The level of a new member, unless she gets another one. */
export const firstLevel = (db: Database) => recordsOf(db, 'memberLevel').filter((level) => !isSold(level)).toSorted((a, b) => growthFor(a) - growthFor(b))[0]

/** Where the store wants it, members rise to the level that their growth has reached; who has bought a level keeps it, and so does who was given one that needs no growth. */
whenPaid(({ id, member, gains }, desk) => {
  const { db, store } = desk
  if (!member || !gains.growth || setting(db, store, 'member_level_upgradeStatus') !== '1') return
  const found = db.sql.get`SELECT level, growth / 100.0 growth FROM members WHERE id = ${member} AND status <> 0`
  if (!found) return
  const { level, growth } = found
  const first = firstLevel(db)?.id
  const ladder = recordsOf(db, 'memberLevel').filter((each) => !isSold(each) && (each.id === first || growthFor(each) > 0))
    .toSorted((a, b) => growthFor(b) - growthFor(a))
  const reached = ladder.find((each) => growthFor(each) <= Number(growth))
  const hers = ladder.find(({ id }) => id === level)
  if (reached && hers && growthFor(reached) > growthFor(hers)) promote(desk, member, reached, id)
})
