/*
 * Builds the calls to market/v1 from the operation builders: each export is a function that sends
 * one request and also carries its method and path. Where an operation is wrapped in `speaks`, the
 * caller's field names are turned into the server's on the way out, and the reply's are turned
 * back. Operations without that wrapper send and return fields under the names they have on the
 * wire. Many signatures are borrowed from fxzx.ts as types alone, so changing a type there changes
 * what may be passed here, while nothing of that module runs because of it.
 */
import type * as fxzx from './fxzx.ts'
import type { DistributionLevel } from './fxzx.ts'
import type { MemberLevel } from './memberLevel.ts'
import { ask, askAll, change, get, post, removeOne, save, type Id, type Paged } from './operation.ts'
import type { GiftData, Gifts } from './qvCoupon.ts'
import { speaking } from './twins.ts'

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
/**
 * Finds a label by its value: tagObject[7] gives '下线总人数'. Object keys are strings, so 7 and '7'
 * find the same entry, and a value outside 1 to 11 gives undefined.
 */
export const tagObject = Object.fromEntries(tagList.map(({ value, label }) => [value, label]))

/** Who gets what a package gives (the new member, or the agent one to three tiers above) and when. */
export type PackageList = `${'new' | 'one' | 'two' | 'three'}${'Bind' | 'FirstConsume' | 'Consume'}PackageData`

/** The packages that a level grants. */
type LevelPackages = Partial<Record<PackageList, (BenefitPackage & Gifts)[]>>

/**
 * Has the packages flat beside the level's own fields, under keys such as `oneBindPackageData`:
 * four receivers times three occasions make twelve possible keys, each optional. `setData` takes
 * this shape, whereas `getItemData` answers with the level's fields nested in `level`.
 */
export type CommissionLevel = DistributionLevel & LevelPackages

/**
 * The prefix pmp_ isn't in the table of `speaks` and stays as it is, but fxzx within a name is
 * exchanged: pmp_fxzx_amount travels as pmp_market_amount.
 */
export interface BenefitPackage {
  id: Id
  pmp_sort: number | string
  pmp_name: string
  pmp_fxzx_amount: number | string
  pmp_fxzx_proportion: number | string
  pmp_give_balance: number | string
  pmp_give_integral: number | string
}

/**
 * Comes from `getMarketOrderList`, which doesn't translate, so these are the wire's names. Convert
 * the amounts before adding them up: as strings, '5' + '1' is '51'.
 */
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

type Pages = { page?: number; pSize?: number }

/** Commission is distribution's twin: above the wire it has distribution's names, and a page serves both. */
const speaks = speaking({ pfc_: 'pmc_', pfl_: 'pml_', pfm_: 'pmm_', ftr_: 'mtr_', fml_: 'mml_', fxzx: 'market', Fxzx: 'Market', TimingData: 'timingData' })

export const getConfigData: typeof fxzx.getConfigData = speaks(get('market/v1/config'))
/**
 * The slash at the end matters, because `save` appends to it: with the id 5 this is a PUT to
 * market/v1/config/update?id=5, without an id a POST to market/v1/config/create.
 */
export const setConfigData: typeof fxzx.setConfigData = speaks(save('market/v1/config/'))

export const getListData: typeof fxzx.getListData = speaks(get('market/v1/level'))
export const getLevelList: typeof fxzx.getLevelList = speaks(askAll('market/v1/level/lists'))
/**
 * Wants an object with the id, not the bare id, since `get` sends its payload as the query.
 */
export const getItemData = speaks(get<{ id: Id }, { level: DistributionLevel } & LevelPackages>('market/v1/level/view'))
export const setData = speaks(save<Partial<CommissionLevel>>('market/v1/level/'))
/**
 * Takes one `{ id }` per call, in spite of its name. It needs no `speaks`, as `id` is the same on
 * both sides.
 */
export const delAll = removeOne('market/v1/level/alldel')
export const getLevelOption: typeof fxzx.getLevelOption = ask('market/v1/level/level-option')
export const getLevelRecordListData: typeof fxzx.getLevelRecordListData = speaks(get('market/v1/level/record'))
/** The levels of member cards. */
export const getLevelAll = askAll<void, MemberLevel>('v3/level/lists')

export const getPackageListData = speaks(get<Pages & { packageName?: string }, Paged<BenefitPackage & Gifts>>('market/v1/package'))
export const getPackageItemData = speaks(get<{ id: Id }, Gifts & { package: BenefitPackage }>('market/v1/package/view'))
export const setPackageData = speaks(save<Partial<BenefitPackage> & GiftData>('market/v1/package/'))
export const delPackageAll = removeOne('market/v1/package/alldel')

export const getMemberData: typeof fxzx.getMemberData = speaks(get('market/v1/member'))
/** The id is the member's. */
export const getMemberItemDatas: typeof fxzx.getMemberItemDatas = speaks(get('market/v1/member/view'))
export const getMemberItemData = get('market/v1/member/view-mobile')
export const getMemberItemUpgradeData = get('market/v1/member/view-upgrade')
export const setMemberData: typeof fxzx.setMemberData = speaks(save('market/v1/member/'))
/**
 * Built with `post`, so it is marked as not to be repeated, unlike the two updates below, which
 * may be sent again when no answer came.
 */
export const setMarketMember: typeof fxzx.setMarketMember = speaks(post('market/v1/member/set-market-member'))
export const updateMarketLevelData: typeof fxzx.updateFxzxLevelData = speaks(change('market/v1/member/update-level'))
export const updateParentMarketData: typeof fxzx.updateParentFxzxData = speaks(change('market/v1/member/update-parent'))
/**
 * Not translated: fields have to be given under the names the server uses. The same goes for
 * `marketBindMember`, although its type is distribution's.
 */
export const setParentMarketData = post('market/v1/member/create-parent')

export const getMarketSonMemberData: typeof fxzx.getFxzxSonMemberData = speaks(get('market/v1/member/son-member'))
export const marketBindMember: typeof fxzx.marketBindMember = post('market/v1/member/market-bind-member')
export const delSonBind: typeof fxzx.delSonBind = removeOne('market/v1/member/del-son-bind')

export const getMarketOrderList = get<Pages & { invoiceCode?: string; memberInfo?: string; amountStatus?: Id; typeStatus?: Id }, Paged<Commission>>('market/v1/member/market-record')
/**
 * The same function under a second name, so a change to its filters or row type reaches the users
 * of both.
 */
export { getMarketOrderList as getMarketRecordList }
export { getInvoiceView } from './invoice.ts'

export const getMarketTakeRecordList: typeof fxzx.getFxzxTakeRecordList = speaks(get('market/v1/member/take-record'))
export const getTakeItemData: typeof fxzx.getTakeItemData = speaks(get('market/v1/member/view-take'))
/**
 * Not repeatable: when no answer arrives, the caller can't tell whether it was carried out, and
 * should read the record again before asking once more.
 */
export const setTakeAmountData: typeof fxzx.setTakeAmountData = speaks(post('market/v1/member/take-amount'))
