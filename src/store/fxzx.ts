/*
 * Describes a distribution scheme, in which members earn on the orders of those below them, and
 * binds its operations under fxzx/v1, apart from the member card levels. Settings and levels shape
 * the scheme; distributors, goods, orders and withdrawals are its records, and a report sums them
 * up. A Distributor points to its member through pfm_member_id and to its level through
 * pfm_level_id. The operations differ in which of these ids they want, so check the input before
 * passing one on.
 */
import type { Column } from './formfield.ts'
import type { Goods } from './goodsManage.ts'
import type { BenefitPackage } from './market.ts'
import type { MemberLevel } from './memberLevel.ts'
import type { MemberCard } from './memberList.ts'
import { ask, askAll, change, get, post, removeAll, removeOne, save, type Fields, type Id, type Paged } from './operation.ts'
import type { Picture } from './upload.ts'

/** What a distributor must reach to rise to a level. */
export const tagList = [
  { value: 1, label: '分销订单总额' },
  { value: 2, label: '分销订单总数' },
  { value: 3, label: '一级分销订单总额' },
  { value: 4, label: '一级分销订单总数' },
  { value: 5, label: '自购分销订单总额' },
  { value: 6, label: '自购分销订单总数' },
  { value: 7, label: '下线总人数' },
  { value: 8, label: '下线分销商人数' },
  { value: 9, label: '一级下线人数' },
  { value: 10, label: '一级下线分销商' },
  { value: 11, label: '已提现佣金金额' },
  { value: 12, label: '自购指定商品' },
]
/**
 * Turns the list into a lookup from value to label, so 7 gives '下线总人数'. Object keys are strings,
 * so 7 and '7' find the same label.
 */
export const tagObject = Object.fromEntries(tagList.map(({ value, label }) => [value, label]))

export interface DistributionSettings {
  id: Id
  pfc_level: number | string
  pfc_one_name: string
  pfc_two_name: string
  pfc_three_name: string
  pfc_form_id: Id
  pfc_is_check: number | string
  pfc_upgrade_method: number | string
  pfc_in_buy_status: number | string
  pfc_settlement_mode: number | string
  pfc_settlement_days: number | string
  pfc_cover_image: string
  pfc_poster: string
  /**
   * The picture itself, beside pfc_cover_image, which is only a string; either picture may be
   * absent.
   */
  coverImage?: Picture
  posterImage?: Picture
}

export interface DistributionLevel {
  id: Id
  pfl_weights: number | string
  pfl_name: string
  pfl_type: number | string
  /** Levels to choose from may come without it. */
  pfl_status?: number | string
  pfl_one_fxzx_proportion?: number | string
  pfl_two_fxzx_proportion?: number | string
  pfl_three_fxzx_proportion?: number | string
  /** Read as text joined by commas, saved as a list; pfl_buy_goods_id likewise. */
  pfl_upgrade_property: string | number[]
  /**
   * The targets from here to pfl_buy_goods_id follow the order of tagList: 1 is pfl_order_amount,
   * 2 pfl_order_quantity, and so on to 12, the goods to buy. Keep the two in step when adding a
   * condition.
   */
  pfl_order_amount: number | string
  pfl_order_quantity: number | string
  pfl_one_order_amount: number | string
  pfl_one_order_quantity: number | string
  pfl_self_order_amount: number | string
  pfl_self_order_quantity: number | string
  pfl_son_member_quantity: number | string
  pfl_son_fxzx_quantity: number | string
  pfl_one_member_quantity: number | string
  pfl_one_fxzx_quantity: number | string
  pfl_take_fxzx_amount: number | string
  pfl_buy_goods_status: number | string
  pfl_buy_goods_id: string | number[]
  goodsData?: { goodsName: string; coverImage?: Picture }[]
  /** What agents of this level earn by, as far as the server says it. */
  commissionPackages?: BenefitPackage[]
}

/**
 * Picked from Goods, so renaming one of these fields there fails to compile here instead of
 * leaving a column empty.
 */
export type LevelGoods = Pick<Goods, 'id' | 'goo_name' | 'goo_code' | 'goo_pinYin' | 'goo_nick' | 'goo_price' | 'coverImage'> & { specificationName?: string }

/** "After" names the level before the change and "before" the one after it. */
export interface LevelChange {
  /**
   * A rise from weight 1 to weight 2 thus has mlr_after_weights 1 and mlr_before_weights 2. Swap
   * the pairs when showing old and new.
   */
  mlr_after_name: string
  mlr_after_weights: number | string
  mlr_before_name: string
  mlr_before_weights: number | string
  mlr_mode: number | string
  created_at: number
}

export interface Distributor {
  id: Id
  /**
   * Not the same as id, which is the distributor's own record. getMemberItemDatas wants this one,
   * getLevelRecordListData the other.
   */
  pfm_member_id: Id
  pfm_level_id: Id
  /** The level's weight; below 0 an application that waits (-1), was refused (-2) or a cancelled distributor (-3). */
  pfm_weights: number | string
  pfm_form_id: Id
  pfm_total_fxzx_amount: number | string
  pfm_take_fxzx_amount: number | string
  pfm_become_time?: number
  pfm_apply_time?: number
  level?: DistributionLevel
  parentName?: string
  sonAllCount?: number
}

/** Carries the answers to the application form, too, each under its column's field. */
export interface DistributorRow extends Distributor {
  mem_memberName: string
  mem_memberCardNum: string
  mem_memberRealName: string
  mem_memberMobile: string
  /**
   * Lets any key through as any, so the compiler does not catch a misspelled field on a row, not
   * even one meant for the declared fields.
   */
  [answer: string]: any
}

export interface DistributorDetail extends Distributor {
  member?: MemberCard
  parentFxzxId?: Id
  sonFxzxAllCount?: number
  sonOneCount?: number
  sonFxzxOneCount?: number
  sonTwoCount?: number
  sonFxzxTwoCount?: number
  sonThreeCount?: number
  sonFxzxThreeCount?: number
  waitFxzxAmount: number | string
  recordCount?: number
  /**
   * Each column's field is a key of formFieldData: a column with field 'a' shows formFieldData.a
   * under its headerName. Both are optional, as a distributor may have no form.
   */
  formFieldName?: Column[]
  formFieldData?: Fields
}

export interface Downline {
  id: Id
  fml_level: number | string
  mem_memberName: string
  /** Who has brought her, as far as the server says it. */
  parentName?: string
  pfl_name?: string
  pfm_total_fxzx_amount: number | string
  pfm_take_fxzx_amount: number | string
  sonSonCount: number
  /** Of distributors only. */
  sonOrderCount?: number
  sonOrderAmount?: number | string
  pfm_become_time?: number
}

/**
 * Has two ids: id is the record of taking part, fgs_goods_id the goods themselves.
 */
export interface DistributionGoods {
  id: Id
  fgs_goods_id: Id
  fgs_is_fxzx: number | string
  fgs_amount_type: number | string
  goods?: { id: Id; goo_name: string }
}

export interface DistributionGoodsRow extends DistributionGoods {
  goo_name: string
  goo_code: string
  goo_status: number | string
  goo_pinYin: string
  /** The levels that earn nothing on goods with commissions of their own, as far as the server says it. */
  unpaidLevels?: string[]
}

/** What each of the three tiers earns on a goods whose seller has one level: a rate or a fixed amount. */
export interface GoodsCommission {
  fgm_level_id?: Id
  levelName: string
  /**
   * Each tier has a type, a proportion and an amount of its own, so one row can pay the first tier
   * a rate and the second a fixed amount.
   */
  fgm_one_fxzx_type: number | string
  fgm_two_fxzx_type: number | string
  fgm_three_fxzx_type: number | string
  fgm_one_proportion: number | string
  fgm_two_proportion: number | string
  fgm_three_proportion: number | string
  fgm_one_amount: number | string
  fgm_two_amount: number | string
  fgm_three_amount: number | string
}

export interface DistributionOrderLine {
  /**
   * An order with three goods can give three lines with this same id, so it does not identify a
   * row.
   */
  fgr_order_id: Id
  pfo_invoice_code: string
  pfo_member_name: string
  created_at: number
  coverImage?: Picture
  fgr_name: string
  fgr_selling_price: number | string
  fgr_quantity: number | string
  fxzxRecord?: { pfr_status: Id }
  /** The order was cancelled; what was credited stays. */
  isCancelled?: boolean
  /**
   * Spells out seven fields: a name for each of three tiers as text, then their three amounts and
   * the total, which may be numbers or text.
   */
  record?: Record<'oneFxzxMemberName' | 'twoFxzxMemberName' | 'threeFxzxMemberName', string> & Record<'oneFxzxMemberAmount' | 'twoFxzxMemberAmount' | 'threeFxzxMemberAmount' | 'totalFxzxAmount', number | string>
}

export interface DistributionOrder {
  pfo_invoice_code: string
  pfo_member_card: string
  pfo_member_name: string
  created_at: number
  goodsRecord: { fgr_name: string; fgr_selling_price: number | string; fgr_quantity: number | string; fgr_total_amount: number | string }[]
  fxzxMemberData: { fxzxMemberName: string; fxzxMemberLevel: string; fxzxAmount: number | string; fxzxAmountStatus: string }[]
}

export interface Withdrawal {
  id: Id
  ftr_member_id: Id
  ftr_amount: number | string
  ftr_take_mode: string
  ftr_alipay_name: string
  ftr_alipay_account: string
  ftr_status: number | string
  created_at: number
  /**
   * May be text, unlike created_at, so check it before formatting it as a time.
   */
  ftr_check_time: number | string
  ftr_end_time: number | string
}

export interface WithdrawalDetail extends Withdrawal {
  member?: MemberCard
  /** Who has earned it. */
  fxzx?: { level?: Pick<DistributionLevel, 'pfl_name'>; pfm_total_fxzx_amount: number | string }
}

export interface DistributionReport {
  /**
   * Partial makes each of the five series optional on its own; a chart must cope with one missing
   * while xAxisData is there.
   */
  analysisData?: { fxzxData?: { title: string; value: number | string }[]; xAxisData?: string[] } & Partial<Record<'orderQuantity' | 'orderAmount' | 'fxzxAmount' | 'fxzxTakeAmount' | 'fxzxWaitTakeAmount', number[]>>
  listQuantity?: { fgr_name: string; fgr_quantity: number | string }[]
  /**
   * Same name as a field of the request but another meaning: there pageQuantity is a page number,
   * here an object with the total. The two rankings page independently, so each has its own total.
   */
  pageQuantity?: { totalCount: number }
  listAmount?: { fgr_name: string; fgr_total_amount: number | string }[]
  pageAmount?: { totalCount: number }
}

type Pages = { page?: number; pSize?: number }

/**
 * Null is a possible answer, so a settings form must start from defaults.
 */
export const getConfigData = get<void, DistributionSettings | null>('fxzx/v1/config')
export const setConfigData = save<Partial<DistributionSettings>>('fxzx/v1/config/')

export const getListData = get<Pages & { levelName?: string }, Paged<DistributionLevel>>('fxzx/v1/level')
export const getLevelList = askAll<void, DistributionLevel>('fxzx/v1/level/lists')
export const getItemData = get<{ id: Id }, DistributionLevel>('fxzx/v1/level/view')
export const setData = save<Partial<DistributionLevel>>('fxzx/v1/level/')
export const delAll = removeAll('fxzx/v1/level/alldel')
/**
 * defaultLevel can be a boolean instead of an id, so test its type before selecting it. Options
 * with disable set are listed but not meant to be chosen.
 */
export const getLevelOption = ask<{ weights?: Id; default?: boolean }, { levelOptions: { label: string; value: Id; disable: boolean }[]; defaultLevel: Id | boolean }>('fxzx/v1/level/level-option')
/** The id is the distributor's record. */
export const getLevelRecordListData = get<Pages & { fxzxId: Id }, Paged<LevelChange>>('fxzx/v1/level/record')
/** Goods that a level may ask for. */
export const getGoodsListsData = get<Pages & { goodsName?: string }, Paged<LevelGoods>>('fxzx/v1/level/goods-lists')
/** The levels of member cards. */
export const getLevelAll = askAll<void, MemberLevel>('v3/level/lists')

export const getMemberData = get<Pages & { memberInfo?: string; fxzxLevel?: Id; becomeTime?: number; applyTime?: number; formId?: Id; fxzxId?: Id; fxzxMemberStatus?: 1 | -1 }, Paged<DistributorRow>>('fxzx/v1/member')
/** The id is the member's. */
export const getMemberItemDatas = get<{ id: Id }, DistributorDetail>('fxzx/v1/member/view')
export const getMemberItemData = get('fxzx/v1/member/view-mobile')
export const getMemberItemUpgradeData = get('fxzx/v1/member/view-upgrade')
export const setMemberData = save<Partial<Distributor>>('fxzx/v1/member/')
/**
 * The application's answers go along as fieldTemplateData with tableName, the form's table. Both
 * are optional separately, so the compiler does not insist that they come together.
 */
export const setMarketMember = post<{ pfm_member_id: Id; pfm_level_id: Id; pfm_weights: Id; pfm_form_id?: Id; tableName?: string; fieldTemplateData?: Fields }>('fxzx/v1/member/set-market-member')
/**
 * fxzxId is the distributor's, while an id among the level's fields is the level's; mixing them up
 * still compiles.
 */
export const updateFxzxLevelData = change<{ fxzxId: Id } & Partial<DistributionLevel>>('fxzx/v1/member/update-level')
export const updateParentFxzxData = change<{ fxzxId: Id } & Partial<DistributorRow>>('fxzx/v1/member/update-parent')
export const setParentFxzxData = post('fxzx/v1/member/create-parent')

export const getFxzxSonMemberData = get<Pages & { fxzxMemberId: Id; memberInfo?: string; fxzxLinkLevel?: Id }, Paged<Downline>>('fxzx/v1/member/son-member')
/**
 * Both are member ids, not distributor ids: memberId is the one placed below parentMemberId.
 */
export const marketBindMember = post<{ memberId: Id; parentMemberId: Id }>('fxzx/v1/member/market-bind-member')
export const delSonBind = removeOne('fxzx/v1/member/del-son-bind')

/**
 * Pages by pageIndex, not page, which is why Pages is not used here.
 */
export const getFxzxGoodsList = get<{ status?: Id; nameParams?: string; pageIndex?: number; pSize?: number }, Paged<DistributionGoodsRow>>('fxzx/v1/goods/goods-list')
export const getFxzxItemData = get<{ fxGoodsId: Id }, { goodsItem: DistributionGoods; amountData: GoodsCommission[] }>('fxzx/v1/goods/view-item')
/** Refuses a goods that already takes part; here the id is the goods' own. */
export const verifyGoods = get<{ fxGoodsId: Id }>('fxzx/v1/goods/verify-goods')
/**
 * Takes no input, so its rows belong to no particular goods; getFxzxItemData brings those of one.
 */
export const getFxzxGoodsAmountData = askAll<void, GoodsCommission>('fxzx/v1/goods/goods-amount')
/**
 * Commissions are read as amountData but sent as fxzxAmountData, so rename them when saving what
 * getFxzxItemData gave.
 */
export const setFxzxData = save<Partial<DistributionGoods> & { fxzxAmountData?: GoodsCommission[] }>('fxzx/v1/goods/')
export const delGoodsAll = removeAll('fxzx/v1/goods/alldel')

export const getFxzxOrderLists = get<Pages & { invoiceCode?: string; memberInfo?: string; goodsName?: string }, Paged<DistributionOrderLine>>('fxzx/v1/order')
export const getFxzxOrderView = get<{ id: Id }, DistributionOrder>('fxzx/v1/order/view')
export const getFxzxOrderList = get('fxzx/v1/order/moblie-lists')
export const getWaitFxzxAmountList = get('fxzx/v1/order/wait-lists')
export const getFxzxRecordList = get('fxzx/v1/member/fxzx-record')

/**
 * takeStatus takes one status or several, and startTime may be null as well as left out. Rows
 * carry the member's and level's names directly, whereas getTakeItemData nests them.
 */
export const getFxzxTakeRecordList = get<Pages & { takeStatus?: Id | Id[]; memberInfo?: string; fxzxLevel?: Id; takeMode?: string; startTime?: number | null }, Paged<Withdrawal & { mem_memberName: string; pfl_name: string }>>('fxzx/v1/member/take-record')
export const getTakeItemData = get<{ id: Id }, WithdrawalDetail>('fxzx/v1/member/view-take')
/**
 * Only id is required; the other fields of the withdrawal may be left out.
 */
export const setTakeAmountData = post<Partial<Withdrawal> & { id: Id }>('fxzx/v1/member/take-amount')

/** The period's ends are dates such as 2024-05-31. */
export const getFxzxchartsData = ask<{ startTime: string; endTime: string; pageQuantity: number; pSizeQuantity: number; pageAmount: number; pSizeAmount: number }, DistributionReport>('fxzx/v1/charts/charts')
