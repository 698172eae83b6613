/*
 * Turns the stored row of a member into the card that the pages show, and decides whether that
 * card may be used at the counter. The row's own columns are joined by sums, tags and coupons read
 * at that moment. The check for use needs just status and end, so it also serves callers that want
 * the reason without a refusal.
 */
import type { MemberCard } from '#store/memberList.ts'
import type { Context } from '../http/serve.ts'
import type { Database } from '../kit/database.ts'
import { picture } from '../kit/pictures.ts'
import { findRecord } from '../kit/records.ts'
import { refuse } from '../kit/refuse.ts'
import { couponsToUse } from '../ledger/coupons.ts'
import { owedTo } from '../ledger/earnings.ts'

/** A member as the pages know her. */
export function memberCard(db: Database, row: Record<string, any>, now: number): MemberCard {
  const { id, data, card, phone, identity, name, real_name, status, level, ends, created, money, points } = row
  const others: Partial<MemberCard> = JSON.parse(data)
  // Expired cards and those that count minutes are left out; without a card the sum is null, which
  // coalesce turns into 0.
  const uses = db.sql.get`SELECT coalesce(sum(remaining), 0) count FROM cards WHERE member = ${id} AND unit = 'count' AND ends > ${now}`!
  // The free fields come first, so that the columns below win over fields of the same name.
  return {
    ...others,
    id,
    mem_memberCardNum: card ?? '',
    mem_memberMobile: phone ?? '',
    mem_memberIdentityNum: identity ?? '',
    mem_memberName: name,
    mem_memberRealName: real_name,
    mem_memberStatus: status,
    mem_specifiedEndTime: ends,
    mem_memberMoneyCount: money / 100,
    mem_memberPointsCount: points / 100,
    mem_memberNumberCount: Number(uses.count),
    // Asked for before she is deleted.
    ...(status === 2 || status === -1) && { commission: owedTo(db, id) },
    mem_countCoupon: couponsToUse(db, id, now).length,
    membercardlevel_id: level,
    memberLevel: findRecord(db, 'memberLevel', level) ?? null,
    membertag: db.sql.all`SELECT data ->> 'mti_name' name FROM member_tags JOIN records ON records.id = tag WHERE member = ${id}`
      .map(({ name }) => ({ mtl_tag_name: String(name) })),
    coverImage: picture(db, others.mem_memberPicture) ?? null,
    fieldCantivo: { mfm_plate_number: others.mem_license_plate ?? '' },
    created_at: created,
  }
}

/**
 * A status that is not listed here is no obstacle.
 */
const unusable: Record<number, string> = { 2: '该会员卡已冻结', 3: '该会员卡已禁用', [-1]: '该会员卡尚未激活' }

/** The member, if her card can be used at the counter. */
export function usableMember({ ledger, now }: Context, id: unknown) {
  const member = ledger.member(id)
  const reason = whyUnusable(member, now)
  return reason ? refuse(reason) : member
}

/** Why a card can't be used at the counter. */
export function whyUnusable({ status, ends }: { status: number; ends: number }, now: number) {
  // The status comes before the date: a card that is both frozen and expired is reported as
  // frozen. One that ends this very second has expired.
  return unusable[status] ?? (ends <= now ? '该会员卡已过期' : undefined)
}
