/*
 * Builds the requests for packages of card codes, from setting up a package to redeeming a code. A
 * package is saved first, since setCardData needs its id to create codes. The secret of a code
 * then leads to what it gives through getMemberCardData, and setMemberData sends it with the
 * member's details.
 */
import type { MemberLevel } from './memberLevel.ts'
import type { MemberCard } from './memberList.ts'
import { ask, get, post, removeOne, save, type Id, type Paged } from './operation.ts'
import type { GiftData, Gifts } from './qvCoupon.ts'

/** What a code is for: it tops up a card, or puts its owner on a level. */
export const packageTypes = [{ value: 1, label: '卡密充值' }, { value: 2, label: '卡密激活' }]

export interface CardSecretPackage {
  id: Id
  pkp_name: string
  pkp_selling_price: number | string
  /**
   * May be text, and '1' === 1 is false, so convert it before comparing it with the values in
   * packageTypes.
   */
  pkp_type: number | string
  pkp_status: number | string
  pkp_member_level: Id
  pkp_is_level_equity: number | string
  pkp_give_balance: number | string
  pkp_give_integral: number | string
  level?: MemberLevel
}

export interface CardSecret {
  id?: Id
  pkl_card_secret: string
  pkl_status: number | string
  /** Who has redeemed it. */
  member?: MemberCard
  updated_at: number
}

export const getListData = get<{ packageName?: string; packageType?: Id; packageStatus?: Id; page?: number; pSize?: number }, Paged<CardSecretPackage & Gifts>>('kmjh/v1/package')
/**
 * Nests the package under its own key beside the gifts, whereas rows of getListData and the
 * payload of addData hold its fields flat. Unwrap it before saving.
 */
export const getItemData = get<{ id: Id }, Gifts & { package: CardSecretPackage }>('kmjh/v1/package/view')
export const addData = save<Partial<CardSecretPackage> & GiftData>('kmjh/v1/package/')
export const delAll = removeOne('kmjh/v1/package/alldel')

export const getCardListsData = get<{ packageId: Id; typeId?: Id; page?: number; pSize?: number }, Paged<CardSecret>>('kmjh/v1/package/card-lists')
export const setCardData = post<{ cardNumber: Id; pkl_package_id: Id; pkl_type: Id }>('kmjh/v1/package/create-card')
export const getCardData = ask('kmjh/v1/package/view-card')
export const setData = post('kmjh/v1/package/use-card')
export const getRecordData = get('kmjh/v1/package/record-lists')
export const getInvoiceView = get('kmjh/v1/package/view-invoice')

/** With a level comes the end of the card that gets it now. */
export const getMemberCardData = ask<{ cardSecret: string }, Gifts & { package: CardSecretPackage; ends?: number }>('kmjh/v1/package/view-card-one')
/**
 * The secret goes as pkl_card_secret here, but as cardSecret in getMemberCardData. The type
 * requires nothing else, so a call that names no member compiles too.
 */
export const setMemberData = post<{ pkl_card_secret: string; memberId?: Id; mem_memberMobile?: string; mem_memberName?: string }, { id: Id }>('kmjh/v1/package/create-member')
