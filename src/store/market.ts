import type { Column } from './formfield.ts'
import type { CountPackage } from './goodsCount.ts'
import type { TimePackage } from './goodsTiming.ts'
import type { MemberLevel } from './memberLevel.ts'
import type { MemberCard } from './memberList.ts'
import { ask, change, get, post, save, type Fields, type Id, type Paged } from './operation.ts'
import type { Coupon, Gifts } from './qvCoupon.ts'
import type { Picture } from './upload.ts'

/** What a commission agent must reach to rise to a level. */
export const tagList = [
  { value: 1, label: '分佣订单总额' },
  { value: 2, label: '分佣订单总数' },
  { value: 3, label: '一级分佣订单总额' },
  { value: 4, label: '一级分佣订单总数' },
  { value: 5, label: '自购分佣订单总额' },
  { value: 6, label: '自购分佣订单总数' },
  { value: 7, label: '下线总人数' },
  { value: 8, label: '下线分佣商人数' },
  { value: 9, label: '一级下线人数' },
  { value: 10, label: '一级下线分佣商' },
  { value: 11, label: '已提现佣金金额' },
]
export const tagObject = Object.fromEntries(tagList.map(({ value, label }) => [value, label]))

export interface CommissionSettings {
  id: Id
  pmc_level: number | string
  pmc_one_name: string
  pmc_two_name: string
  pmc_three_name: string
  pmc_form_id: Id
  pmc_is_check: number | string
  pmc_upgrade_method: number | string
  pmc_in_buy_status: number | string
  pmc_settlement_mode: number | string
  pmc_settlement_days: number | string
  pmc_cover_image: string
  pmc_poster: string
  coverImage?: Picture
  posterImage?: Picture
}

/** The packages that a level grants, by who gets them (the new member, or the agent one to three tiers above) and when. */
type LevelPackages = Partial<Record<`${'new' | 'one' | 'two' | 'three'}${'Bind' | 'FirstConsume' | 'Consume'}PackageData`, (BenefitPackage & Gifts)[]>>

export interface CommissionLevel extends LevelPackages {
  id: Id
  pml_name: string
  pml_weights: number | string
  pml_type: number | string
  pml_status: number | string
  /** Read as text joined by commas, saved as a list. */
  pml_upgrade_property: string | number[]
  pml_order_amount: number | string
  pml_order_quantity: number | string
  pml_one_order_amount: number | string
  pml_one_order_quantity: number | string
  pml_self_order_amount: number | string
  pml_self_order_quantity: number | string
  pml_son_member_quantity: number | string
  pml_son_market_quantity: number | string
  pml_one_member_quantity: number | string
  pml_one_market_quantity: number | string
  pml_take_market_amount: number | string
}

/** "After" names the level before the change and "before" the one after it. */
export interface LevelChange {
  mlr_after_name: string
  mlr_after_weights: number | string
  mlr_before_name: string
  mlr_before_weights: number | string
  mlr_mode: number | string
  created_at: number
}

export interface BenefitPackage {
  id: Id
  pmp_sort: number | string
  pmp_name: string
  pmp_market_amount: number | string
  pmp_market_proportion: number | string
  pmp_give_balance: number | string
  pmp_give_integral: number | string
}

export interface Agent {
  id: Id
  pmm_member_id: Id
  pmm_level_id: Id
  /** The level's weight; below 0 an application that waits (-1), was refused (-2) or a cancelled agent (-3). */
  pmm_weights: number | string
  pmm_become_time: number
  pmm_total_market_amount: number | string
  pmm_take_market_amount: number | string
  level?: CommissionLevel
  parentName?: string
  sonAllCount?: number
}

/** Carries the answers to the application form, too, each under its column's field. */
export interface AgentRow extends Agent {
  mem_memberName: string
  mem_memberCardNum: string
  mem_memberRealName: string
  mem_memberMobile: string
  [answer: string]: any
}

export interface AgentDetail extends Agent {
  member?: MemberCard
  parentMarketId?: Id
  sonMarketAllCount?: number
  sonOneCount?: number
  sonMarketOneCount?: number
  sonTwoCount?: number
  sonMarketTwoCount?: number
  sonThreeCount?: number
  sonMarketThreeCount?: number
  waitMarketAmount: number | string
  recordCount?: number
  formFieldName?: Column[]
  formFieldData?: Fields
}

export interface Downline {
  id: Id
  mml_level: number | string
  mem_memberName: string
  pml_name?: string
  pmm_total_market_amount: number | string
  pmm_take_market_amount: number | string
  sonSonCount: number
  pmm_become_time: number
}

export interface Commission {
  pmr_invoice_code: string
  pmr_invoice_id?: Id
  pmr_level: number | string
  pmr_type: number | string
  pmr_status: number | string
  pmr_real_amount: number | string
  pmr_proportion: number | string
  pmr_amount: number | string
  created_at: number
  mem_memberName: string
  parentName: string
}

export interface Withdrawal {
  id: Id
  mtr_member_id: Id
  mtr_amount: number | string
  mtr_take_mode: string
  mtr_alipay_name: string
  mtr_alipay_account: string
  mtr_status: number | string
  created_at: number
  mtr_check_time: number | string
  mtr_end_time: number | string
}

type Pages = { page?: number; pSize?: number }

export const getConfigData = get<void, CommissionSettings | null>('market/v1/config')
export const setConfigData = save<Partial<CommissionSettings>>('market/v1/config/')

export const getListData = get<Pages & { levelName?: string }, Paged<CommissionLevel>>('market/v1/level')
export const getLevelList = ask<void, CommissionLevel[]>('market/v1/level/lists')
export const getItemData = get<{ id: Id }, CommissionLevel>('market/v1/level/view')
export const setData = save<Partial<CommissionLevel>>('market/v1/level/')
export const delAll = change<Id[]>('market/v1/level/alldel')
export const getLevelOption = ask<Fields, { levelOptions: { label: string; value: Id; disable: boolean }[]; defaultLevel: Id | boolean }>('market/v1/level/level-option')
export const getLevelRecordListData = get<Pages & { marketId: Id }, Paged<LevelChange>>('market/v1/level/record')
/** The levels of member cards. */
export const getLevelAll = ask<void, MemberLevel[]>('v3/level/lists')

export const getPackageListData = get<Pages & Fields, Paged<BenefitPackage>>('market/v1/package')
export const getPackageItemData = get<{ id: Id }, Gifts & { package: BenefitPackage }>('market/v1/package/view')
export const setPackageData = save<Partial<BenefitPackage> & { couponData?: Coupon[]; countData?: CountPackage[]; timingData?: TimePackage[] }>('market/v1/package/')
export const delPackageAll = change<Id[]>('market/v1/package/alldel')

export const getMemberData = get<Pages & { memberInfo?: string; marketLevel?: Id; memberLevel?: Id; becomeTime?: number; applyTime?: number; formId?: Id; marketId?: Id; marketMemberStatus?: 1 | -1 }, Paged<AgentRow>>('market/v1/member')
/** The id is the member's. */
export const getMemberItemDatas = get<{ id: Id }, AgentDetail>('market/v1/member/view')
export const getMemberItemData = get('market/v1/member/view-mobile')
export const getMemberItemUpgradeData = get('market/v1/member/view-upgrade')
export const setMemberData = save<Partial<Agent>>('market/v1/member/')
export const setMarketMember = post<{ pmm_member_id: Id; pmm_level_id: Id; pmm_weights: Id; pmm_form_id?: Id; tableName?: string; fieldTemplateData?: Fields }>('market/v1/member/set-market-member')
export const updateMarketLevelData = change<{ marketId: Id } & Partial<CommissionLevel>>('market/v1/member/update-level')
export const updateParentMarketData = change<{ marketId: Id } & Partial<AgentRow>>('market/v1/member/update-parent')
export const setParentMarketData = post('market/v1/member/create-parent')

export const getMarketSonMemberData = get<Pages & { marketMemberId: Id; memberInfo?: string }, Paged<Downline>>('market/v1/member/son-member')
export const marketBindMember = post<{ memberId: Id; parentMemberId: Id }>('market/v1/member/market-bind-member')
export const delSonBind = change<{ id: Id }>('market/v1/member/del-son-bind')

export const getMarketOrderList = get<Pages & { invoiceCode?: string; memberInfo?: string; amountStatus?: Id; typeStatus?: Id }, Paged<Commission>>('market/v1/member/market-record')
export const getMarketRecordList = getMarketOrderList
export { getInvoiceView } from './invoice.ts'

export const getMarketTakeRecordList = get<Pages & { takeStatus?: Id | Id[]; memberInfo?: string; marketLevel?: Id; takeMode?: string; startTime?: number | null }, Paged<Withdrawal & { mem_memberName: string; pml_name: string }>>('market/v1/member/take-record')
export const getTakeItemData = get<{ id: Id }, Withdrawal & { member: MemberCard; market: Agent }>('market/v1/member/view-take')
export const setTakeAmountData = post<Partial<Withdrawal> & { id: Id }>('market/v1/member/take-amount')
