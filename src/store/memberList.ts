import type { PaymentResult } from './components.ts'
import type { Printable } from './invoice.ts'
import type { MemberLevel } from './memberLevel.ts'
import type { MemberTag } from './memberTag.ts'
import { get, removeAll, save, view, type Id, type Paged } from './operation.ts'
import type { CardOpeningPackage } from './paidreg.ts'
import type { Picture } from './upload.ts'

export interface MemberCard {
  id: Id
  mem_memberCardNum: string
  mem_memberName: string
  mem_memberRealName?: string
  mem_memberMobile?: string
  /** 1 normal, 2 in the recycle bin, 3 locked. */
  mem_memberStatus?: Id
  mem_memberMoneyCount?: number | string
  mem_memberPointsCount?: number | string
  mem_memberNumberCount?: number | string
  mem_countCoupon?: number
  membercardlevel_id?: Id
  memberLevel?: Pick<MemberLevel, 'id' | 'mcl_level_name'> | null
  membertag?: { mtl_tag_name?: string }[]
  mem_memberPicture?: Id
  coverImage?: Picture | null
  /** The card's validity in Unix seconds; from 2147457847 on it never ends. */
  mem_specifiedStartTime?: number | string
  mem_specifiedEndTime?: number | string
  created_at?: number | string
  /** 0 not set, 1 male, 2 female, 3 unknown. */
  mem_memberSex?: Id
  /** 1 solar, 2 lunar. */
  mem_memberBirthdayType?: Id
  mem_memberBirthdayYear?: number | string
  mem_memberBirthdayMonth?: number | string
  mem_memberBirthdayDay?: number | string
  mem_memberWechat?: string
  mem_memberIdentityNum?: string
  mem_license_plate?: string
  mem_memberNote?: string
  /** What only some kinds of shops keep of her. */
  fieldCantivo?: { mfm_plate_number?: string }
  province?: string
  province_id?: Id
  city?: string
  city_id?: Id
  district?: string
  district_id?: Id
  mem_memberDetailAddress?: string
}

/** What a member's record is saved with beside its own fields. */
export interface MemberChange extends Partial<MemberCard> {
  birthday?: string
  changeOperate?: 'upgrade' | 'postpone'
  no_update_end_time?: Id
  memberTagData?: MemberTag[]
  /** The package that the card was opened with, and its payment. */
  paidregPayInfo?: { packageInfo: CardOpeningPackage; payInfo?: PaymentResult }
}

export interface GrowthRecord {
  grr_source_note: string
  /** 1 up, 2 down. */
  grr_change_type: Id
  grr_change_value: number | string
  created_at: number | string
}

export interface MemberFilter {
  text?: string
  levelId?: Id
  /** 1 active, 2 in the recycle bin, -1 not activated. */
  state?: Id
  /** 2 lists the members whose card has ended. */
  overtime?: Id
  selectMemberTagData?: Id
  page: number
  pSize: number
}

export const getListData = get<MemberFilter, Paged<MemberCard>>('v3/member')
/** Saving is refused with this code when the payment has opened a card before; the reply names whose. */
export const ALREADY_OPENED = 409
export const setData = save<MemberChange, MemberCard & Printable>('v3/member/')
export const getItemData = view<MemberCard>('v3/member/view')
export const delAll = removeAll('v3/member/alldel')
export const getMemberLevelData = get('v3/member-level/list')
export const delData = removeAll('v3/member/alldel')
export const getGrowRecord = get<{ memberId: Id; text?: string; pageIndex: number; pSize: number }, Paged<GrowthRecord>>('v3/member/get-grow-record')
