import type { MemberCard, MemberFilter } from '#store/memberList.ts'
import { memberCard } from '../../checkout/customers.ts'
import type { Database, Row } from '../../kit/database.ts'
import { text, whole } from '../../kit/input.ts'
import { pageOfRows, type Condition } from '../../kit/lists.ts'
import { refuse } from '../../kit/refuse.ts'
import { saveRow } from '../../kit/rows.ts'
import { indexMember, searchedMembers, searchFor } from './memberSearch.ts'

/** The fields of a member that have columns of their own. */
const columns = {
  mem_memberCardNum: 'card',
  mem_memberMobile: 'phone',
  mem_memberIdentityNum: 'identity',
  mem_memberName: 'name',
  mem_memberRealName: 'real_name',
  mem_memberStatus: 'status',
  membercardlevel_id: 'level',
  mem_specifiedEndTime: 'ends',
} satisfies Partial<Record<keyof MemberCard, string>>

/** What pages send back with her, though it follows from the books or from other records. */
type Derived = 'id' | 'created_at' | 'mem_memberMoneyCount' | 'mem_memberPointsCount' | 'mem_memberNumberCount' | 'mem_countCoupon'
  | 'memberLevel' | 'membertag' | 'coverImage' | 'fieldCantivo'

/** What else is kept of her. */
const particulars = Object.keys({
  mem_memberSex: true, mem_memberBirthdayType: true, mem_memberBirthdayYear: true, mem_memberBirthdayMonth: true, mem_memberBirthdayDay: true,
  mem_memberWechat: true, mem_license_plate: true, mem_memberNote: true, mem_memberPicture: true, mem_memberDetailAddress: true, mem_specifiedStartTime: true,
  province: true, province_id: true, city: true, city_id: true, district: true, district_id: true,
} satisfies Record<Exclude<keyof MemberCard, keyof typeof columns | Derived>, true>) as (keyof MemberCard)[]

const numeric = ['status', 'level', 'ends']
/** What messages call them. */
const labels: Record<string, string> = { card: '卡号', phone: '手机号', identity: '身份证号', name: '昵称', real_name: '真实姓名' }
/** Where the phone number is the card number, too, messages speak of the phone. */
const unique = ['phone', 'card']

/** Writes the given fields of a member, a new one without an id, and leaves the others as they are. */
export function saveMember(db: Database, id: number | undefined, fields: Partial<MemberCard>, { store, now }: { store: number; now: number }) {
  const { sql } = db
  const values: Record<string, string | number | null> = {}
  for (const [field, column] of Object.entries(columns) as [keyof MemberCard, string][]) {
    if (!(field in fields)) continue
    if (numeric.includes(column)) values[column] = Number(text(fields[field], 20)) || 0
    else values[column] = text(fields[field], 50, labels[column]) || (column === 'name' || column === 'real_name' ? '' : null)
  }
  for (const column of unique) if (values[column]) checkNumber(db, column, String(values[column]), id)

  const known = id ? JSON.parse(String(sql.get`SELECT data FROM members WHERE id = ${id}`!.data)) : {}
  const others = particulars.filter((field) => field in fields).map((field) => [field, text(fields[field])])
  const row = { ...values, data: JSON.stringify({ ...known, ...Object.fromEntries(others) }), ...(!id && { store, created: now }) }
  const member = saveRow(db, 'members', id, row)
  indexMember(db, member)
  return member
}

/** A member is read by her card or by her phone: either number leads to her alone. */
function checkNumber({ sql }: Database, column: string, number: string, id = 0) {
  const holder = sql.get`SELECT * FROM members WHERE (card = ${number} OR phone = ${number}) AND id <> ${id}`
  if (!holder) return
  const other = column === 'card' ? 'phone' : 'card'
  const how = holder.status === 2 ? '，持有人在会员回收站中' : holder[column] === number ? '' : `，是其他会员的${labels[other]}`
  refuse(`该${labels[column]}已被使用${how}`)
}

type Forget = (member: number, db: Database) => void

const forgetting: Forget[] = []

/** Lets a subject delete what it keeps of a member who is deleted for good. */
export const whenErased = (forget: Forget) => void forgetting.push(forget)

/** Leaves of a member what the books need. */
export function eraseMember(db: Database, id: number) {
  const { sql } = db
  sql.run`UPDATE members SET status = 0, card = NULL, phone = NULL, identity = NULL, name = '', real_name = '', data = '{}' WHERE id = ${id}`
  sql.run`DELETE FROM member_pieces WHERE rowid = ${id}`
  sql.run`DELETE FROM member_tags WHERE member = ${id}`
  sql.run`DELETE FROM held_coupons WHERE member = ${id} AND state <> 3`
  sql.run`DELETE FROM instalments WHERE credited IS NULL AND bill IN (SELECT id FROM bills WHERE member = ${id})`
  for (const forget of forgetting) forget(id, db)
}

/** Why a tag or a level can't be deleted, if members have it. Its list doesn't show all of them. */
export function usedByMembers(db: Database, noun: string, condition: string, value: number) {
  const users = db.prepare(`SELECT listed, count(*) count FROM members WHERE status <> 0 AND ${condition} GROUP BY listed ORDER BY listed = 1 DESC, listed DESC`).get(value)
  if (!users) return false
  if (users.listed === 1) return `${noun}使用中，不能删除`
  return `${users.listed === 2 ? '回收站' : '未激活会员'}中还有${users.count}位会员使用，不能删除`
}

/** By card number, phone number, identity number, or the member's own id. */
export function findMember({ sql }: Database, { card_number, id }: { card_number?: unknown; id?: unknown }): Row | undefined {
  if (text(id)) return sql.get`SELECT * FROM members WHERE id = ${whole(id)} AND status <> 0`
  const written = text(card_number, 50)
  const [member, other] = written ? sql.all`SELECT * FROM members WHERE (card = ${written} OR phone = ${written} OR identity = ${written}) AND status <> 0 ORDER BY status = 2` : []
  const isAnother = other && (other.status !== 2 || member!.status === 2)
  return isAnother ? refuse('有多位会员登记了该身份证号，请用卡号或手机号查找') : member
}

/** A page of members, the newest first. */
export function listMembers(db: Database, filter: Partial<MemberFilter> & { currentTagId?: unknown }, now: number) {
  const list = Number(text(filter.state)) || 1
  const level = whole(filter.levelId)
  const tag = whole(filter.selectMemberTagData) || whole(filter.currentTagId)
  const [found, ...exactly] = searchFor(filter.text, list)
  const further: Condition[] = [
    ...exactly,
    tag && ['members.id IN (SELECT member FROM member_tags WHERE tag = ?)', tag],
    text(filter.overtime) === '2' && ['ends <= ?', now],
  ]
  // What the index alone can tell of long lists needs no visit to their members.
  const from = !found ? 'members' : level || further.some(Boolean) ? searchedMembers : 'member_pieces'
  const id = found ? 'member_pieces.rowid' : 'id'
  const { rows, page } = pageOfRows(db, { columns: `${id} id`, from, order: `${id} DESC` }, [found ?? ['listed = ?', list], level && ['level = ?', level], ...further], filter)
  return { list: rows.map(({ id }) => memberCard(db, db.sql.get`SELECT * FROM members WHERE id = ${id}`!, now)), page }
}
