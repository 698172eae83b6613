/*
 * Binds the calls for partners and their dividends: settings, levels, the partners, the members
 * linked to them, their income and their withdrawals. The payload's shape follows from the
 * builder: `view` wants a bare id, `removeAll` a list of ids, `get` and `removeOne` an object.
 * Fields go out under the server's names, except in the three withdrawal operations at the end,
 * which take distribution's types and translate in both directions.
 */
import type * as fxzx from './fxzx.ts'
import type { MemberCard } from './memberList.ts'
import { ask, askAll, get, post, removeAll, removeOne, save, view, type Id, type Paged } from './operation.ts'
import { speaking } from './twins.ts'
import type { Picture } from './upload.ts'

/**
 * Both pictures are optional although the two text fields for them aren't, so code that shows a
 * picture has to cope with its absence.
 */
export interface PartnerSettings {
  id: Id
  ppc_form_id: Id
  ppc_is_apply: number | string
  ppc_is_check: number | string
  ppc_is_bind: number | string
  ppc_cover_image: string
  ppc_poster: string
  coverImage?: Picture
  posterImage?: Picture
}

export interface PartnerLevel {
  id: Id
  ppl_name: string
  ppl_type: number | string
  ppl_status: number | string
  ppl_upgrade_property: number | string
  ppl_all_member_quantity: number | string
  ppl_pay_member_quantity: number | string
  ppl_one_consume_full_amount: number | string
  ppl_one_recharge_full_amount: number | string
  ppl_member_pay_amount: number | string
  ppl_pay_amount?: number | string
  ppl_partner_amount: number | string
  ppl_partner_proportion: number | string
  /**
   * The bands are read under this name but saved as `staffItem`, see `setData`. An edit form has
   * to move them from one to the other.
   */
  levelBind?: DividendBand[]
}

/** The dividend rate of staff whose performance lies between two amounts. */
export interface DividendBand {
  id?: Id
  ppc_type: 'staff'
  /**
   * Convert both limits to numbers before comparing them with a performance: as text, '1000' sorts
   * before '200'.
   */
  ppc_staff_min_amount: number | string
  ppc_staff_max_amount: number | string
  ppc_staff_proportion: number | string
}

/** A shareholder's kind is "partner". */
export type PartnerKind = 'member' | 'staff' | 'partner'

/**
 * What belongs to a member is optional here, as are the level's record and the end time. Code for
 * partners of any kind must not take them for granted; `ppi_type` and `ppi_level_id` are required.
 */
export interface Partner {
  id: Id
  ppi_type: PartnerKind
  ppi_partner_name: string
  ppi_member_mobile: string
  ppi_level_id: Id
  level?: PartnerLevel
  member_id?: Id
  ppi_member_name?: string
  ppi_member_card_num?: string
  ppi_status: number | string
  ppi_form_id: Id
  ppi_partner_end_time?: number | string
  ppi_member_proportion?: number | string
  ppi_total_partner_amount: number | string
  ppi_take_partner_amount: number | string
  created_at: number
  store?: { name: string }
}

/** Carries the answers to the partner form, too, each under its column's field. */
export interface PartnerRow extends Partner {
  mem_memberName?: string
  mem_memberCardNum?: string
  /**
   * Lets any field name through as `any`: a mistyped one compiles and gives undefined at run time.
   * The fields declared above and in `Partner` keep their own types.
   */
  [answer: string]: any
}

/** A member whose consumption earns a partner dividends. */
export interface PartnerMember {
  id: Id
  mem_memberCardNum: string
  mem_memberMobile: string
  mem_memberName: string
  sonOrderCount: number
  /** An amount, in spite of its name. */
  sonSonCount: number | string
  sonConsumeAmount: number | string
  created_at: number
}

export interface Dividend {
  pmi_invoice_code: string
  pmi_member_card_num: string
  pmi_member_name: string
  pmi_member_mobile: string
  pmi_real_consume_amount: number | string
  pmi_income_amount: number | string
  pmi_income_ratio: number | string
  created_at: number
  store?: { name: string }
  /** With the level that she had then. */
  partner?: Pick<Partner, 'ppi_partner_name' | 'ppi_member_mobile' | 'ppi_type'> & { level?: Pick<PartnerLevel, 'ppl_name'> }
}

/** The bill of a level that was reached by paying. */
export interface PaidUpgrade {
  sc_invoiceCode: string
  pmi_member_card_num: string
  sc_memberName: string
  sc_handleMoneyCount: number | string
  sc_realMoneyCount: number | string
  /** 3 and 4 are refunds. */
  sc_pay_status: number | string
  sc_pay_status_label: string
  sc_consumePayType: string
  sc_refund_type_label: string
  sc_wechatPaymentCount: number | string
  store?: { name: string }
  created_at: number
}

type Pages = { page?: number; pSize?: number }

/**
 * The data may be null, so check it before reading a field.
 */
export const getData = get<void, PartnerSettings | null>('partner/v1/config')
export const getConfigData = get('partner/v1/config/configset')
export const setConfigData = save<Partial<PartnerSettings>>('partner/v1/config/')

export const getListData = get<Pages & { status?: Id; type?: Id; levelName?: string }, Paged<PartnerLevel>>('partner/v1/level')
/**
 * Can be called with nothing at all, and gives an empty array when the server sends null.
 */
export const getLevelList = askAll<{ type?: Id } | void, PartnerLevel>('partner/v1/level/lists')
/**
 * Wants `{ id }`, whereas `getMemberItem` below wants the id itself.
 */
export const getItemData = get<{ id: Id }, PartnerLevel>('partner/v1/level/view')
export const setData = save<Partial<PartnerLevel> & { staffItem?: DividendBand[] }>('partner/v1/level/')
export const delAll = removeOne('partner/v1/level/alldel')

export const getMember = get<Pages & { pageIndex?: number; name?: string; type?: PartnerKind; level?: Id; status?: Id | Id[]; formId?: Id; time?: number | null; applyTime?: number | null; selectStoreData?: Id[] }, Paged<PartnerRow>>('partner/v1/member')
/**
 * The id is parsed and put into the address: '7' gives partner/v1/member/view?id=7. Something that
 * is no number becomes id=0 instead of raising an error.
 */
export const getMemberItem = view<Partner & { member?: MemberCard }>('partner/v1/member/view')
export const getMemberTotal = view<{ memberNumberTotal?: number; incomeTotal?: number | string; /** What decides the band of staff, as far as the server says it. */ performance?: number }>('partner/v1/member/total')
export const getMemberItemData = get('partner/v1/member/view-mobile')
export const getMemberInfoData = get('partner/v1/member/view-info')
export const getMemberItemUpgradeData = get('partner/v1/member/view-upgrade')
/**
 * Counts as reading even though it is a POST, so it may be sent again when no answer came.
 */
export const cardReader = ask('partner/v1/member/read')
/** Refuses a member who can't be bound to a partner. */
export const checkMemberrData = ask<{ member_id: Id }>('partner/v1/member/check')
export const setMemberData = save<Partial<Partner>>('partner/v1/member/')
/**
 * The body is the list of ids itself, such as [3, 4], while `delAll` for levels sends one `{ id
 * }`.
 */
export const delMemberrData = removeAll('partner/v1/member/deleteall')

export const getMemberLink = get<{ name?: string; pml_partner_id: Id; pageIndex?: number; pSize?: number }, Paged<PartnerMember>>('partner/v1/link')
export const getLinkItemData = get('partner/v1/link/view')
/** Refuses a member who can't be linked to a partner. */
export const checkMemberLinkData = ask<{ member_id: Id }>('partner/v1/link/check')
/**
 * To change the status of a link, pass the link's own `id`, not the partner's or the member's.
 * Without it the request is a POST to create, which asks for a further link.
 */
export const setMemberLinkData = save<{ id?: Id; pml_partner_id: Id; pml_member_id: Id; pml_status: Id }>('partner/v1/link/')
/**
 * Deletes one link, named by `{ id }`, although the path speaks of all.
 */
export const delMemberLinkData = removeOne('partner/v1/link/deleteall')

export const getIncome = get<Pages & { pageIndex?: number; partner_id?: Id; name?: string; invoiceCode?: string; amountStatus?: Id; typeStatus?: Id; selectStoreData?: Id[] }, Paged<Dividend>>('partner/v1/income')
/**
 * The same function as `getIncome`, not a copy: a new filter there is accepted here as well.
 */
export const getPartnerRecordList = getIncome
export const getRecordList = get<{ userId?: Id; searchSerm?: string; payStatus?: Id; created_at?: number; updated_at?: number; pageIndex?: number; pSize?: number }, Paged<PaidUpgrade>>('partner/v1/config/record')

/** Withdrawals have distribution's names above the wire, so that one page serves all three. */
export const getPartnerTakeRecordList: typeof fxzx.getFxzxTakeRecordList = speaking({ mem_memberName: 'ppi_partner_name', ftr_: 'ptr_', pfl_: 'ppl_', fxzx: 'partner' })(get('partner/v1/member/take-record'))
/**
 * A second table, because here ppi_ stands for pfm_ as a whole: ppi_total_partner_amount arrives
 * as pfm_total_fxzx_amount. The list above instead maps the one field ppi_partner_name to
 * mem_memberName. It has to be defined before the two operations below, which call it while the
 * module loads.
 */
const speaks = speaking({ ftr_: 'ptr_', pfl_: 'ppl_', pfm_: 'ppi_', fxzx: 'partner' })
export const getTakeItemData: typeof fxzx.getTakeItemData = speaks(get('partner/v1/member/view-take'))
/**
 * Built with `post`, so it is marked as not to be repeated. After a missing answer, look the
 * withdrawal up before sending it again.
 */
export const setTakeAmountData: typeof fxzx.setTakeAmountData = speaks(post('partner/v1/member/take-amount'))
